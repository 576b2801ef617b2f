// What releases avalanches while the fragile slabs are off: a rider who comes near, or one whose way
// the snow can meet. A corridor's flow is then followed once, by the blocks' own law.
import { arrondi } from '../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { COULOIRS } from './avalanche-couloirs';
import { PENTE_PAS_M, pasBloc, penteEn } from './avalanche-ecoulement';
import type { JoueurAvalanche } from './avalanche-pierres';
import { AVAL } from './avalanche-reglages';

interface PointTrajet {
  x: number;
  z: number;
  t: number;
  v: number;
}

interface Croisement {
  /** Metres ahead of the rider and beside his line. */
  devant: number;
  cote: number;
  point: PointTrajet;
}

const trajets = new Map<number, PointTrajet[]>();

/** Way of the middle of a corridor's flow. */
export function traj(i: number): PointTrajet[] {
  const connu = trajets.get(i);
  if (connu) return connu;
  const { u, v } = COULOIRS[i];
  const [gx, gz] = penteEn(hDessine, u, v, PENTE_PAS_M, worldMeters);
  const n = Math.hypot(gx, gz) || 1;
  const b = { x: wX(u), z: wZ(v), dx: -gx / n, dz: -gz / n, v: 1 };
  const trajet: PointTrajet[] = [];
  for (let k = 1; k <= AVAL.TRAJ_MAX; k++) {
    pasBloc(hDessine, worldMeters, b, AVAL.TRAJ_PAS);
    const t = k * AVAL.TRAJ_PAS;
    trajet.push({ x: b.x, z: b.z, t, v: b.v });
    if (b.v < 0.35 && t > 0.5) break;
  }
  trajets.set(i, trajet);
  return trajet;
}

/** Where a corridor's flow comes nearest to the rider's line. */
function croise(i: number, j: JoueurAvalanche): Croisement | null {
  let choix: Croisement | null = null;
  const trajet = traj(i);
  for (let k = 0; k < trajet.length; k += AVAL.TRAJ_ECH) {
    const point = trajet[k];
    const ex = point.x - j.x;
    const ez = point.z - j.z;
    const devant = ex * j.dx + ez * j.dz;
    const cote = Math.abs(ez * j.dx - ex * j.dz);
    if (devant < AVAL.INT_MIN || devant > AVAL.INT_MAX || cote > AVAL.INT_LARG) continue;
    if (!choix || cote < choix.cote) choix = { devant, cote, point };
  }
  return choix;
}

const ecart = ({ devant, point }: Croisement, v: number): number => Math.abs(devant / v - point.t);

/** Would a corridor's flow reach the rider's line when he does? */
export function rendezVous(i: number, j: JoueurAvalanche): boolean {
  if (!AVAL.INT_ON || !(j.v > AVAL.INT_VMIN)) return false;
  const c = croise(i, j);
  return !!c && ecart(c, j.v) < AVAL.INT_FEN;
}

/** Snow that breaks under the rider, where it is steep enough to go. */
function _sousLeLugeur({ x, z }: JoueurAvalanche): { x: number; z: number } | undefined {
  const [u, v] = [enCarte(x), enCarte(z)];
  const pente = Math.atan(Math.hypot(...penteEn(hDessine, u, v, PENTE_PAS_M, worldMeters)));
  return AVAL.SOUS_MOI && pente >= (AVAL.SOUS_MOI_PENTE * Math.PI) / 180 ? { x, z } : undefined;
}

/** Each image while the slabs are off. To follow a flow takes a while: one new one an image. */
export function rendezVousVit(
  j: JoueurAvalanche,
  partis: ReadonlySet<number>,
  declenche: (i: number, centre?: { hit?: { x: number; z: number } }) => boolean,
): void {
  let libre = true;
  COULOIRS.forEach(({ on, u, v }, i) => {
    if (!on || partis.has(i)) return;
    const d = Math.hypot(wX(u) - j.x, wZ(v) - j.z);
    if (d < AVAL.R_TRIG) {
      declenche(i, { hit: _sousLeLugeur(j) });
    } else if (AVAL.INT_ON && d <= AVAL.R_VEILLE && (libre || trajets.has(i))) {
      libre &&= trajets.has(i);
      if (rendezVous(i, j)) declenche(i);
    }
  });
}

/** For authors: where and when each corridor's flow would meet a rider. */
export function avalancheRendezVous(j: JoueurAvalanche) {
  return COULOIRS.flatMap(({ on, rep }, i) => {
    if (!on) return [];
    const c = croise(i, j);
    return {
      i,
      repere: rep,
      croise: !!c,
      devant_m: c && Math.round(c.devant),
      a_cote_m: c && Math.round(c.cote),
      vague_dans_s: c && arrondi(c.point.t, 1),
      lui_dans_s: c && arrondi(c.devant / j.v, 1),
      ecart_s: c && arrondi(ecart(c, j.v), 2),
      vitesse_vague_ms: c && arrondi(c.point.v, 1),
      partirait: !!c && ecart(c, j.v) < AVAL.INT_FEN,
    };
  });
}
