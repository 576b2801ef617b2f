// Jumps: a short steep climb to a lip, and a landing that bends down as the flight does. On even snow
// a sled comes down 20° steeper than the slope and loses a fifth of its speed.
import { smooth } from '../commun/calcul';
import { enChemin } from '../modes/courses/course';
import { ROCK_PAS_M } from '../world/roche/roche';
import { type LigneSauts, type Route, SAUTS, SAUTS_RECENTS, trace, voie } from './lieux';

/** Height at x, z metres from the summit. */
export type Sol = (x: number, z: number) => number;

/** Metres over the lip at each cell of the mesh along the way, and place of the lip itself. */
const FORME = [2.1, -2.1, -3.8, 0, 0, -1.2, -3.3, -6, -9.3, -13.7, -18.2, -22.7];
const LEVRE = 3;
/** Cells before and behind the lip that a jump shapes, and over which it fades in and out. */
const AVANT = 6;
const APRES = 12;
const FONDU = 4;
/** Height of the lip over the way on a slope of 0.28, and how much more a steeper one needs. */
const HAUT_M = 3.2;
const HAUT_PENTE = 25;
/** Metres over which the landing rounds off into the way. */
const ARRONDI_M = 3;
/** A jump ends so many metres beside the groomed snow. */
const BORD_M = [3, 17] as const;

/** Rows of the mesh: their unit normal, and metres between them. The last ones run across its cells. */
const RANGEES: readonly { n: readonly [number, number]; ecart: number }[] = [
  { n: [1, 0], ecart: ROCK_PAS_M },
  { n: [0, 1], ecart: ROCK_PAS_M },
  { n: [Math.SQRT1_2, Math.SQRT1_2], ecart: ROCK_PAS_M * Math.SQRT1_2 },
];

export interface Saut {
  /** Its way, and metres down it, as in the table. */
  nom: string;
  s: number;
  /** Middle of the lip, and unit direction in which one rides over it. */
  x: number;
  z: number;
  dx: number;
  dz: number;
  /** Half of the groomed width, and the side that stays free: 1 right, -1 left. */
  demi: number;
  libre: 1 | -1;
  /** Metres by which the lip lies farther down for each metre to the right. */
  biais: number;
  /** Cells from one row to the next along the way. */
  rang: number;
}

/** The mesh draws a lip sharp only along one of its rows: the nearest to `s` metres down the way. */
function place(route: Route, s: number, libre: 1 | -1): Saut {
  const points = trace(route).map(([x, z]): [number, number] => [x, z]);
  const { x, z, dx, dz } = enChemin(points, s);
  const face = ([nx, nz]: readonly [number, number]): number => dx * nx + dz * nz;
  const { n, ecart } = RANGEES.reduce((a, b) =>
    Math.abs(face(b.n)) > Math.abs(face(a.n)) ? b : a,
  );
  const m = x * n[0] + z * n[1];
  const reste = (Math.round(m / ecart) * ecart - m) / face(n);
  return {
    nom: route.nom,
    s,
    x: x + reste * dx,
    z: z + reste * dz,
    dx,
    dz,
    demi: route.largeur / 2,
    libre,
    biais: (dz * n[0] - dx * n[1]) / face(n),
    rang: ecart / Math.abs(face(n)) / ROCK_PAS_M,
  };
}

/** All jumps of these lines, in their order. */
export function listeSauts(lignes: readonly LigneSauts[] = [...SAUTS, ...SAUTS_RECENTS]): Saut[] {
  return lignes.flatMap(([nom, metres, libre]) => metres.map((s) => place(voie(nom), s, libre)));
}

/** Where nothing solid may stand, from before the lip to behind it and on both sides, in metres. */
const PLACE_M = [-55, 65] as const;
const PLACE_BORD_M = 8;
const PLACE_LIBRE_M = 25;

/**
 * Answers whether what reaches so many metres around its middle, or less across the way, would stand in
 * the way of one of these jumps.
 */
export function genentSauts(
  sauts = listeSauts(),
): (x: number, z: number, rayon?: number, travers?: number) => boolean {
  return (x, z, rayon = 0, travers = rayon) =>
    sauts.some((s) => {
      const long = (x - s.x) * s.dx + (z - s.z) * s.dz;
      const droite = (z - s.z) * s.dx - (x - s.x) * s.dz;
      const bord = droite * s.libre > 0 ? PLACE_LIBRE_M : PLACE_BORD_M;
      return (
        long > PLACE_M[0] - rayon &&
        long < PLACE_M[1] + rayon &&
        Math.abs(droite) < s.demi + bord + travers
      );
    });
}

/** Metres over the lip, `k` cells behind it: the run-in is as long as the rows ask, and climbs alike. */
function forme(k: number, rang: number): number {
  const echelle = k < 0 ? rang : 1;
  const c = k / echelle + LEVRE;
  const i = Math.min(FORME.length - 2, Math.max(0, Math.floor(c)));
  return echelle * (FORME[i] + (FORME[i + 1] - FORME[i]) * (c - i));
}

/** The greater of both, rounded over `rayon` metres where they meet. */
function dessus(a: number, b: number, rayon: number): number {
  const coin = Math.max(0, rayon - Math.abs(a - b));
  return Math.max(a, b) + (coin > 0 ? (coin * coin) / (4 * rayon) : 0);
}

/** Where a point lies in a jump: cells behind the lip, and share with which the jump counts there. */
function repere(saut: Saut, x: number, z: number): { k: number; part: number } | null {
  const { dx, dz, demi, biais } = saut;
  const droite = (z - saut.z) * dx - (x - saut.x) * dz;
  const bord = Math.abs(droite) - demi;
  const k = ((x - saut.x) * dx + (z - saut.z) * dz - droite * biais) / ROCK_PAS_M;
  if (bord >= BORD_M[1] || k <= -AVANT || k >= APRES) return null;
  const long = smooth(-AVANT, FONDU - AVANT, k) * (1 - smooth(APRES - FONDU, APRES, k));
  return { k, part: long * (1 - smooth(...BORD_M, bord)) };
}

/** Answers the ground of one jump at x, z, where it was h. */
function creeSaut(saut: Saut, sol: Sol): (h: number, x: number, z: number) => number {
  const axe = (k: number): number =>
    sol(saut.x + saut.dx * k * ROCK_PAS_M, saut.z + saut.dz * k * ROCK_PAS_M);
  const [haut, bas] = [axe(-AVANT), axe(APRES)];
  const pente = (haut - bas) / (AVANT + APRES);
  const voie = (k: number): number => haut - pente * (k + AVANT);
  const levre = voie(0) + HAUT_M + HAUT_PENTE * (pente / ROCK_PAS_M - 0.28);
  return (h, x, z) => {
    const r = repere(saut, x, z);
    if (!r) return h;
    let y = levre + forme(r.k, saut.rang);
    // The lip itself stays sharp, however low it stands over a gentle way.
    if (r.k > 0) y = dessus(y, voie(r.k), Math.min(ARRONDI_M, r.k));
    return h + (y - h) * r.part;
  };
}

/** Answers the ground with all jumps at x, z, where it was h. */
export function creeSauts(sol: Sol): (h: number, x: number, z: number) => number {
  const sauts = listeSauts().map((s) => creeSaut(s, sol));
  return (h, x, z) => sauts.reduce((y, saut) => saut(y, x, z), h);
}

/** Answers the share that jumps leave to whoever else shapes the ground at x, z. */
export function horsSauts(): Sol {
  const sauts = listeSauts();
  return (x, z) => sauts.reduce((reste, s) => reste * (1 - (repere(s, x, z)?.part ?? 0)), 1);
}
