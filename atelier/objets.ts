// Draws the first placed objects of the mountain from the tables below. Their file is committed, and
// what play reads: whoever places objects by hand does so there.
//   npm run atelier -- objets
import { worldMeters } from '../commun/coordonnees';
import { POST_AXES } from '../terrain/formes/versants';
import { SECTEURS_DECOR_ACTIFS } from '../terrain/secteurs/decors-experimentaux';
import type { objetPose } from '../world/objets/etat-objets';
import { MAP_FILE } from '../world/objets/fichier-montagne';
import type { Ecris } from './atelier';

export const entrees: string[] = [];
const FICHIER = `en-ligne/edits/${MAP_FILE}`;
export const sorties = [FICHIER];

/** Distance of each slope's start arch from the summit, in metres and in the order of the slopes. */
const ARCHES = [180, 200, 190, 170];

/** Chalets at the foot of every slope: metres down its axis, then across it (x or z). */
const CHALETS: [a: number, b: number][] = [
  [2520, -40],
  [2520, 40],
  [2535, -75],
  [2535, 75],
];

/** Placed in metres from the summit. */
interface Objet {
  t: string;
  x: number;
  z: number;
  s?: number;
  r?: number;
  k?: number;
}

const versLeCentre = (x: number, z: number): number => Math.atan2(-x, -z);

/** The campfire where riders start. */
const SOMMET: Objet[] = [{ t: 'campfire', x: -4.8, z: 6.45 }];

/** Riders pass an arch along its +x. */
function arche(versant: number): Objet {
  const axe = POST_AXES[versant];
  const d = ARCHES[versant];
  const [x, z] = [Math.cos(axe) * d, Math.sin(axe) * d];
  return { t: 'glb:arche-depart.glb', x, z, s: 79.5, r: -axe };
}

function village(versant: number): Objet[] {
  const dx = Math.round(Math.cos(POST_AXES[versant]));
  const dz = Math.round(Math.sin(POST_AXES[versant]));
  return CHALETS.map(([a, b]) => {
    const x = dx ? dx * a : b;
    const z = dz ? dz * a : b;
    return { t: 'glb:Chalets/Chalet-02.glb', x, z, r: versLeCentre(x, z), k: 0.5 };
  });
}

/** All objects as the game reads them; the order counts. */
export function objetsPoses(): objetPose[] {
  const versants = POST_AXES.map((_, i) => i);
  const objets = [...SOMMET, ...versants.map(arche), ...versants.flatMap(village)];
  return objets.map(({ t, x, z, s = 1, r = 0, k }) => ({
    t,
    u: +(0.5 + x / worldMeters).toFixed(7),
    v: +(0.5 + z / worldMeters).toFixed(7),
    s,
    r: +r.toFixed(7),
    ...(k && { k }),
  }));
}

export function fabrique(ecris: Ecris): void {
  const lignes = objetsPoses().map((o) => `    ${JSON.stringify(o)}`);
  ecris(
    FICHIER,
    `{
  "v": 1,
  "savedAt": "2026-09-28T19:07:22.934Z",
  "secteursEdites": ${JSON.stringify(SECTEURS_DECOR_ACTIFS)},
  "objects": [
${lignes.join(',\n')}
  ]
}
`,
  );
}
