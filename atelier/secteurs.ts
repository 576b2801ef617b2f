// Shapes the mountain's sectors and writes them as code: the ground reads them at once, in the
// game and in the workshops. They fade out before whatever was measured without them.

import { clampv, doux } from '../commun/calcul';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import type { PointPiste } from '../terrain/pistes/pistes';
import type { Ecris } from './atelier';
import { batis, COURSES, LIAISON, PISTES, PUMPTRACK, trace } from './lieux';
import { bandesCouloirs } from './relief';

const DOSSIER = 'terrain/secteurs';
const PAS = 4;

/** Offset in metres at x, z metres from the summit. */
type Forme = (x: number, z: number) => number;

interface Plan {
  fichier: string;
  constante: string;
  titre: string;
  x0: number;
  z0: number;
  n: number;
  forme: Forme;
}

/** Distance along a bearing in degrees, and across it. */
function suivant(cap: number, x: number, z: number): [long: number, travers: number] {
  const a = (cap * Math.PI) / 180;
  return [x * Math.cos(a) + z * Math.sin(a), z * Math.cos(a) - x * Math.sin(a)];
}

/** A rim around the bowl of the observatory. */
function cirque(x: number, z: number): number {
  const ecart = Math.abs(Math.hypot(x - 1100, z + 1430) - 430);
  return ecart < 80 ? 6 * (1 + Math.cos((Math.PI * ecart) / 80)) : 0;
}

/** A shelf across the slope, with a lip below it. */
function alpage(x: number, z: number): number {
  const [long, w] = suivant(50, x, z);
  const s = long - 1675;
  const replat = 0.2 * clampv(s, -80, 80);
  return replat * (1 - doux((Math.abs(s) - 80) / 140)) * (1 - doux((Math.abs(w) - 130) / 100));
}

/** Benches, one every 150 m: a long floor, a short step. */
function carriere(x: number, z: number): number {
  const [d, w] = suivant(148, x, z);
  if (d < 1400) return 0;
  const p = (d - 1400) % 150;
  const gradin = p < 100 ? p / 50 - 1 : 1 - (p - 100) / 25;
  const long = doux((d - 1400) / 60) * (1 - doux((d - 1940) / 90));
  return 8 * gradin * long * (1 - doux((Math.abs(w) - 80) / 60));
}

const PLANS: Plan[] = [
  {
    fichier: 'cirque-observatoire',
    constante: 'CIRQUE',
    titre: 'Rim of the cirque.',
    x0: 560,
    z0: -2080,
    n: 281,
    forme: cirque,
  },
  {
    fichier: 'crete-alpage',
    constante: 'CRETE',
    titre: 'Shelf of the high pasture.',
    x0: 480,
    z0: 600,
    n: 361,
    forme: alpage,
  },
  {
    fichier: 'carriere',
    constante: 'SECTEUR',
    titre: 'Benches of the quarry.',
    x0: -2080,
    z0: 280,
    n: 301,
    forme: carriere,
  },
];

export const entrees: string[] = [];
export const sorties = PLANS.map((p) => `${DOSSIER}/${p.fichier}.ts`);

/** Share of a sector's relief that ways, corridors and buildings leave, by distance to them. */
function creeReserve(): Forme {
  const routes = [...PISTES, LIAISON, ...COURSES].map((r) => trace(r));
  const voies = distanceAuxTraces([...routes, trace({ ...PUMPTRACK, largeur: 50 })], 80);
  const couloirs = distanceAuxTraces(bandesCouloirs, 50);
  const point = ([x, z]: [number, number]): PointPiste[] => [
    [x, z, 0.001],
    [x, z, 0.001],
  ];
  const maisons = distanceAuxTraces(batis().map(point), 62);
  return (x, z) =>
    doux((voies(x, z) - 20) / 60) * doux(couloirs(x, z) / 50) * doux((maisons(x, z) - 12) / 50);
}

function dessine({ x0, z0, n, forme }: Plan, reserve: Forme): Int16Array {
  const cm = new Int16Array(n * n);
  for (let j = 0; j < n; j++) {
    for (let i = 0; i < n; i++) {
      const x = x0 + PAS * i;
      const z = z0 + PAS * j;
      const bord = PAS * Math.min(i, j, n - 1 - i, n - 1 - j);
      const part = doux((bord - 8) / 60) * reserve(x, z);
      cm[j * n + i] = part > 0 ? Math.round(forme(x, z) * part * 100) : 0;
    }
  }
  return cm;
}

function codeDe({ constante, titre, x0, z0, n }: Plan, cm: Int16Array): string {
  const cote = PAS * (n - 1);
  const boite = `x0: ${x0}, x1: ${x0 + cote}, z0: ${z0}, z1: ${z0 + cote}, pas: ${PAS}, n: ${n}`;
  return `// ${titre} Written by atelier/secteurs.ts: change its shape there.
import type { Secteur } from './secteur-relief';

export const ${constante}: Secteur = { ${boite} };

export const GRILLE =
  '${Buffer.from(cm.buffer).toString('base64')}';
`;
}

export function fabrique(ecris: Ecris): void {
  const reserve = creeReserve();
  for (const plan of PLANS) {
    ecris(`${DOSSIER}/${plan.fichier}.ts`, codeDe(plan, dessine(plan, reserve)));
  }
}
