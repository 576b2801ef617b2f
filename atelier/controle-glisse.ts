// Checks what a rider feels: lips that throw him, a free race that he can always finish, ice on
// which he doesn't lose the sled at once.
import { enCarte, worldMeters, wX, wZ } from '../commun/coordonnees';
import { enChemin } from '../modes/courses/course';
import { hSolDessine } from '../terrain/dessin/sol-dessine';
import type { PlaqueGlace } from '../terrain/neige/glace-facteur';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import { couleurPiste, largMax, type PointPiste, type TracePiste } from '../terrain/pistes/pistes';
import type { FormePlaque } from '../world/avalanches/plaque-forme';
import { lapAt, pentePlateAt, ROCK_PAS_M } from '../world/roche/roche';
import type { Course } from './courses';
import { LIBRE } from './lieux';
import { horsSauts, listeSauts } from './sauts';

const W = worldMeters;
const DEGRES = 180 / Math.PI;

export type Exige = (vrai: boolean, faute: string) => void;

export const sol = (x: number, z: number): number => hSolDessine(enCarte(x), enCarte(z));

/** Lowest and highest of a list, for the report. */
export function entre(valeurs: readonly number[], unite: string): string {
  const rond = (x: number): string => x.toFixed(Math.abs(x) < 1 ? 2 : 0);
  return `${rond(Math.min(...valeurs))} à ${rond(Math.max(...valeurs))}${unite}`;
}

/** Whether the snow is flat and even enough for a star or for ice. */
export function estLisse(x: number, z: number): boolean {
  const [u, v] = [enCarte(x), enCarte(z)];
  const pente = Math.acos(pentePlateAt(hSolDessine, u, v, W)) * DEGRES;
  return pente < 23.6 && lapAt(hSolDessine, u, v, W) < 0.45;
}

/** A lip throws a sled only when it climbs 16° to 24°, nearly from edge to edge. */
export function sauts(exige: Exige): string {
  const montees = listeSauts().flatMap(({ nom, s, x, z, dx, dz, demi, biais, rang }) =>
    [-0.8 * demi, 0, 0.8 * demi].map((o) => {
      const haut = (m: number): number => {
        const d = o * biais - m;
        return sol(x + dx * d - dz * o, z + dz * d + dx * o);
      };
      const long = rang * ROCK_PAS_M;
      const montee = Math.atan((haut(0) - haut(long)) / long) * DEGRES;
      const ici = `${nom} : la lèvre à ${s} m monte de ${montee.toFixed(1)}° à ${o.toFixed(0)} m de l’axe`;
      exige(montee >= 16 && montee <= 24, ici);
      return montee;
    }),
  );
  return `${montees.length / 3} sauts : lèvres de ${entre(montees, '°')}`;
}

/** Greatest lean of the free race beside its slabs, and the highest climb that stops nobody. */
const DEVERS_MAX = 19;
const MONTEE_MAX = 0.5;

export function courseLibre(
  exige: Exige,
  courses: readonly Course[],
  plaques: readonly FormePlaque[],
): string {
  if (!courses[LIBRE]) {
    exige(false, 'la course hors piste manque');
    return 'pas de course hors piste';
  }
  const { nom, longueur, chemins } = courses[LIBRE];
  const horsSaut = horsSauts();
  let devers = 0;
  let montee = 0;
  let bas = Infinity;
  for (let s = 0; s <= longueur; s += 5) {
    const { x, z, dx, dz } = enChemin(chemins[0], s);
    if (horsSaut(x, z) < 1) continue;
    const h = sol(x, z);
    bas = Math.min(bas, h);
    montee = Math.max(montee, h - bas);
    if (plaques.some((p) => Math.hypot(p.x - x, p.z - z) < p.b)) continue;
    const ecart = sol(x - dz * 8, z + dx * 8) - sol(x + dz * 8, z - dx * 8);
    devers = Math.max(devers, Math.atan(Math.abs(ecart) / 16) * DEGRES);
  }
  exige(devers <= DEVERS_MAX, `${nom} : dévers de ${devers.toFixed(0)}°`);
  exige(montee <= MONTEE_MAX, `${nom} : remonte de ${montee.toFixed(1)} m`);
  return `${nom} : dévers de ${devers.toFixed(0)}° au plus, remonte de ${montee.toFixed(1)} m`;
}

/** Width of snow that a plate leaves on a piste. */
const PASSAGE_M = 8;

/** Ice lies on even snow, off green pistes and race lines; the others keep a way past it. */
export function glaces(
  exige: Exige,
  liste: readonly PlaqueGlace[],
  pistes: readonly TracePiste[],
  courses: readonly Course[],
): string {
  const lignes = courses.flatMap((c) =>
    c.chemins.map((p) => p.map(([x, z]): PointPiste => [x, z, 1e-3])),
  );
  const interdites = [...pistes.filter((p) => couleurPiste(p) === 'vert'), ...lignes];
  const portee = Math.max(...liste.map((g) => g.rad)) + largMax(pistes);
  const interdit = distanceAuxTraces(interdites, portee);
  const bord = distanceAuxTraces(pistes, portee);
  // A width below 0 measures from the far edge.
  const envers = pistes.map((p) => p.map(([x, z, w = 0]): PointPiste => [x, z, -w]));
  const autreBord = distanceAuxTraces(envers, portee + largMax(pistes));
  for (const { u, v, rad } of liste) {
    const [x, z] = [wX(u), wZ(v)];
    const ici = `glace en ${x.toFixed(0)}, ${z.toFixed(0)}`;
    let lisse = true;
    for (let a = -rad; a <= rad; a += 4) {
      for (let b = -rad; b <= rad; b += 4) {
        if (Math.hypot(a, b) <= rad) lisse &&= estLisse(x + a, z + b);
      }
    }
    exige(lisse, `${ici} : le sol n’est pas lisse`);
    exige(interdit(x, z) >= rad, `${ici} : sur une piste verte ou une course`);
    const passage = bord(x, z) < rad ? autreBord(x, z) - rad : PASSAGE_M;
    exige(passage >= PASSAGE_M, `${ici} : ne laisse que ${passage.toFixed(0)} m de piste`);
  }
  return `${liste.length} plaques de glace`;
}
