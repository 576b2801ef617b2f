// Beds: level ground for ways that the mountain's own shapes would spoil. On the steep main pistes
// the jumps of the axis reach from edge to edge, and the race that leaves the pistes never climbs.
import { clampv, smooth } from '../commun/calcul';
import { wX, wZ } from '../commun/coordonnees';
import { enChemin } from '../modes/courses/course';
import { creeReliefPistes, type Repere } from '../terrain/hauteurs/relief-pistes';
import { demiBande, type PointPiste } from '../terrain/pistes/pistes';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { ROCK_PAS_M } from '../world/roche/roche';
import { COURSES, LIBRE, lisPoints, PISTES, SAUTS, trace } from './lieux';

/** Height at x, z metres from the summit. */
type Sol = (x: number, z: number) => number;

/** Height of a lip at each point of the mesh along the way, as a share of its edge's, the fourth. */
const SAUT = [0, 0.06, 0.27, 1, 0.94, 0.8, 0.61, 0.41, 0.22, 0.08, 0];
const SAUT_BORD = 3;
/** Climb to the edge, rise per metre: from 16° to 24° it throws a sled. */
const SAUT_MONTEE = Math.tan((21 * Math.PI) / 180);

/** Steepest fall of a piste that isn't rock, and least fall of the free race, metres per metre. */
const RAIDE = 0.48;
const CHUTE = 0.05;
/**
 * Greatest lean of the free race, rise per metre: slow sleds slide off a steeper one. A slab needs
 * more to break: all of it up to the first distance in metres, nothing from the second on.
 */
const DEVERS = 0.06;
const DEVERS_PLAQUE = 0.16;
const PLAQUE_M = [30, 65] as const;
/** Distance between the heights of a profile, in metres. */
const PAS = 2;

interface Saut {
  x: number;
  z: number;
  dx: number;
  dz: number;
  haut: number;
}

/** The lips of the table, each moved to the nearest row of mesh points, which draws it sharp. */
function creeSauts(sol: Sol): Saut[] {
  return SAUTS.flatMap(([nom, rayons]) => {
    const [[x0, z0]] = lisPoints(PISTES.find((p) => p.nom === nom)!.points);
    const l = Math.hypot(x0, z0);
    const [dx, dz] = [x0 / l, z0 / l];
    return rayons.map((rayon) => {
      const r = Math.round(rayon / ROCK_PAS_M) * ROCK_PAS_M;
      const avant = r - ROCK_PAS_M;
      const chute = sol(dx * avant, dz * avant) - sol(dx * r, dz * r);
      const haut = (SAUT_MONTEE * ROCK_PAS_M + chute) / (1 - SAUT[SAUT_BORD - 1]);
      return { x: dx * r, z: dz * r, dx, dz, haut };
    });
  });
}

/** Share of its height that a lip keeps beside the axis: its sides hang, or it would be a wall. */
function galbe({ distance, demi }: Repere): number {
  return 1 - 0.3 * Math.min(1, distance / demi) ** 3;
}

/** Metres that the lips add to the axis at x, z. */
function sautsEn(sauts: readonly Saut[], x: number, z: number): number {
  let sol = 0;
  for (const s of sauts) {
    if (Math.abs((z - s.z) * s.dx - (x - s.x) * s.dz) > 20) continue;
    const a = ((x - s.x) * s.dx + (z - s.z) * s.dz) / ROCK_PAS_M + SAUT_BORD;
    if (a <= 0 || a >= SAUT.length - 1) continue;
    const k = Math.floor(a);
    sol += s.haut * (SAUT[k] + (SAUT[k + 1] - SAUT[k]) * (a - k));
  }
  return sol;
}

/** Greatest lean at a point of the free race. */
function deversEn(x: number, z: number): number {
  const ecarts = COULOIRS.map(({ u, v }) => Math.hypot(wX(u) - x, wZ(v) - z));
  const loin = smooth(...PLAQUE_M, Math.min(...ecarts));
  return DEVERS_PLAQUE + (DEVERS - DEVERS_PLAQUE) * loin;
}

/** Metres to add along a way so that no wall is steeper than `RAIDE`: its foot is filled. */
function comble(h: readonly number[]): number[] {
  let haut = h[0];
  return h.map((y) => {
    haut = Math.max(y, haut - RAIDE * PAS);
    return haut - y;
  });
}

/** Metres to add along a way so that it falls everywhere: crests are cut, hollows filled. */
function aplanit(hauteurs: readonly number[]): number[] {
  const h = hauteurs.map((y, k) => y + CHUTE * PAS * k);
  const bas = [...h];
  const haut = [...h];
  for (let k = 1; k < h.length; k++) bas[k] = Math.min(bas[k - 1], h[k]);
  for (let k = h.length - 2; k >= 0; k--) haut[k] = Math.max(haut[k + 1], h[k]);
  return h.map((y, k) => (bas[k] + haut[k]) / 2 - y);
}

/** Answers the metres by which the beds change the ground `sol`. */
export function creeLits(sol: Sol): Sol {
  // The width rule looks some metres beyond a piste's band.
  const pistes = SAUTS.map(([nom]): PointPiste[] => {
    const route = PISTES.find((p) => p.nom === nom)!;
    return trace({ ...route, largeur: 2 * (demiBande(route.largeur) + 2) });
  });
  const lits = creeReliefPistes([...pistes, trace(COURSES[LIBRE])]);
  const profil = ({ longueur, stations }: (typeof lits.traces)[0], h: Sol): number[] => {
    const points = stations.map((p): [number, number] => [p.x, p.z]);
    return Array.from({ length: Math.ceil(longueur / PAS) + 1 }, (_, k) => {
      const p = enChemin(points, k * PAS);
      return h(p.x, p.z);
    });
  };
  const pentes = lits.traces.map((t) => (t.id < pistes.length ? comble : aplanit)(profil(t, sol)));
  /** Ground of the axis at the foot of a point. */
  const axe = (r: Repere): number => {
    const pente = pentes[r.id];
    const k = clampv(r.s / PAS, 0, pente.length - 1.001);
    const i = Math.floor(k);
    return sol(r.x, r.z) + pente[i] + (pente[i + 1] - pente[i]) * (k - i);
  };
  const surAxe: Sol = (x, z) => {
    const [r] = lits.reperes(x, z);
    return r ? axe(r) : sol(x, z);
  };
  const sauts = creeSauts(surAxe);
  // Where a lip comes down on a slope, the two together may be a wall again.
  for (const t of lits.traces.slice(0, pistes.length)) {
    const murs = comble(profil(t, (x, z) => surAxe(x, z) + sautsEn(sauts, x, z)));
    pentes[t.id] = pentes[t.id].map((m, k) => m + murs[k]);
  }
  const cible = (r: Repere, h: number): number => {
    const niveau = axe(r);
    if (r.id < pistes.length) return niveau + sautsEn(sauts, r.x, r.z) * galbe(r);
    const devers = deversEn(r.x, r.z) * r.distance;
    return niveau + clampv(h - sol(r.x, r.z), -devers, devers);
  };
  return (x, z) => {
    const reperes = lits.reperes(x, z);
    if (!reperes.length) return 0;
    const h = sol(x, z);
    let somme = 0;
    let poids = 0;
    for (const r of reperes) {
      somme += r.garde * r.poids * (cible(r, h) - h);
      poids += r.poids;
    }
    return somme / Math.max(1, poids);
  };
}
