// Where the snow of each corridor would come to rest, by the law that moves it. Nothing lies there:
// this answers whoever wants to set something there, or keep it away.
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import {
  type BlocAvalanche,
  blocsDansLaPente,
  creeBloc,
  plaqueBlocs,
} from '../avalanches/avalanche-blocs';
import { COULOIRS } from '../avalanches/avalanche-couloirs';
import { pasBloc } from '../avalanches/avalanche-ecoulement';

export const DEPOTS = {
  /** Blocks followed in each corridor, and the length of their steps in seconds. */
  N: 26,
  DT: 0.08,
  PAS_MAX: 900,
  /** A block rests after so many steps in a row below this speed. */
  V_ARRET: 0.6,
  ARRET_N: 6,
  /** Share of its size by which it sinks into the snow. */
  ENFONCE: 0.3,
  /** Size beside a flowing block's, and the largest in metres. */
  T_MUL: 0.85,
  T_MAX: 2.4,
};

export interface Depot {
  /** Metres from the summit; `y` is where its middle lies. */
  x: number;
  y: number;
  z: number;
  u: number;
  v: number;
  taille: number;
  /** Index of its corridor, and the name of the corridor's square. */
  i: number;
  rep: string;
  /** Seconds for which it flowed. */
  course: number;
}

/** Lets a block flow to its end; answers how many steps it took. */
export function coule(H: (u: number, v: number) => number, W: number, b: BlocAvalanche): number {
  let lents = 0;
  for (let k = 0; k < DEPOTS.PAS_MAX; k++) {
    pasBloc(H, W, b, DEPOTS.DT);
    lents = b.v < DEPOTS.V_ARRET ? lents + 1 : 0;
    if (lents === DEPOTS.ARRET_N) return k;
  }
  return DEPOTS.PAS_MAX;
}

/** Armed or not, every corridor's snow, released at its break point. */
export function depotsCalcule(H = hDessine, W = worldMeters): Depot[] {
  const dedans = (c: number): boolean => c > 0.02 && c < 0.98;
  return COULOIRS.flatMap((c, i) => {
    const blocs = Array.from({ length: DEPOTS.N }, creeBloc);
    plaqueBlocs(c, H, W, blocs);
    blocsDansLaPente(H, W, blocs);
    return blocs.flatMap((b) => {
      const pas = coule(H, W, b);
      const [u, v] = [enCarte(b.x, W), enCarte(b.z, W)];
      if (!dedans(u) || !dedans(v)) return [];
      const taille = Math.min(DEPOTS.T_MAX, b.taille * DEPOTS.T_MUL);
      const y = H(u, v) - taille * DEPOTS.ENFONCE;
      const course = Number((pas * DEPOTS.DT).toFixed(1));
      return [{ x: b.x, y, z: b.z, u, v, taille, i, rep: c.rep, course }];
    });
  });
}

/** What lies on the mountain: nothing, unless one asks about `liste`. */
export function depotsEtat(liste: readonly Depot[] = []) {
  const par_couloir: Record<string, number> = {};
  for (const { rep } of liste) par_couloir[rep] = (par_couloir[rep] ?? 0) + 1;
  const tailles = liste.map((d) => d.taille).sort((a, b) => a - b);
  const part = (p: number): number => {
    const rang = Math.min(tailles.length - 1, Math.floor(p * tailles.length));
    return tailles.length ? Number(tailles[rang].toFixed(2)) : 0;
  };
  return {
    blocs: liste.length,
    lots: 0,
    couloirs: Object.keys(par_couloir).length,
    par_couloir,
    taille_med_m: part(0.5),
    taille_max_m: part(0.999),
    liste,
  };
}
