// How high the snow of a broken slab lies: lumps that heave where the blocks are. Each leans on four
// blocks and adds no motion of its own, so that what one sees is what hits.
import { clampv, longueur, smooth } from '../../commun/calcul';
import { type BlocAvalanche, COLS, RANGS } from './avalanche-blocs';
import { AVAL } from './avalanche-reglages';
import { bordPlaque, craquelure, type FormePlaque } from './plaque-forme';

/** Lumps across a slab and down it. */
const COTE = 16;
export const BOSSES = COTE * COTE;
/** Slabs that can flow at once: the pool holds the blocks of no more. */
export const VAGUES_MAX = 4;

export const VOLUME = {
  /** Height of the snout in metres; stones drop from here too. */
  HAUTEUR: 1.25,
  /** Half the width of the widest crack in metres. */
  FISSURE: 0.2,
};

/** Radius of a lump as a share of its cell's side: each reaches over its neighbours. */
const RAYON = 1.65;
/** How much higher its snow is drawn than it lies: from a fast sled one sees it from above. */
const HAUT = 1.6;
/** Widening of a cell from which its snow thins out, and at which none is left in it. */
const ETIRE_MAX = 2;
const DECHIRE = [2, 4.5] as const;
/** Seconds in which a lump sinks into the snow before its blocks are taken back. */
const FONTE_S = 5;

/** Where a lump leans on the blocks of its slab. */
interface Ancre {
  /** First of its four blocks, and its place between them. */
  bloc: number;
  fx: number;
  fy: number;
  graine: number;
  /** Height in metres that it has wherever it lies in its slab, and what its motion adds. */
  socle: number;
  relief: Relief;
}

/** A rounded lump of snow: place, radius and height in metres. */
export interface Bosse {
  x: number;
  z: number;
  r: number;
  h: number;
  /** Speed in m/s along x and z. */
  vx: number;
  vz: number;
}

/** Snow of one slab on its way. */
export interface Vague {
  plaque: FormePlaque & { i: number; graine: number; temps: number };
  blocs: readonly BlocAvalanche[];
  ancres: readonly Ancre[];
  /** Number of the grid that it is drawn on. */
  rang: number;
  /** How many lumps of it show, and their box on the map. */
  n: number;
  x0: number;
  x1: number;
  z0: number;
  z1: number;
}

/** Lumps of a slab; a fixed scatter breaks their rows. */
export function prepareBosses(graine: number): Ancre[] {
  return Array.from({ length: BOSSES }, (_, n) => {
    const k = n % COTE;
    const j = Math.floor(n / COTE);
    const s = clampv((k + 0.65 * Math.sin(9 * j + 4 * k + graine)) / (COTE - 1), 0, 1);
    const t = clampv((j + 0.65 * Math.sin(7 * k + 3 * j + graine)) / (COTE - 1), 0, 1);
    const cx = Math.min(COLS - 2, Math.floor(s * (COLS - 1)));
    const cy = Math.min(RANGS - 2, Math.floor(t * (RANGS - 1)));
    const aleas = Math.sin(13 * k + 37 * j + graine);
    const [a, b] = [2 * s - 1, 2 * t - 1];
    const bord = Math.max(0, (1 - a * a) * (1 - b * b)) ** 0.3;
    return {
      bloc: cy * COLS + cx,
      fx: s * (COLS - 1) - cx,
      fy: t * (RANGS - 1) - cy,
      graine: aleas,
      socle: 0.26 + bord * (0.42 + 0.3 * aleas),
      relief: reliefVolume(a, b, 0.71 * graine),
    };
  });
}

/** Metres by which a slab at rest bulges over the ground at x, z. */
export function bombePlaque(p: FormePlaque, x: number, z: number): number {
  const s = ((x - p.x) * p.px + (z - p.z) * p.pz) / p.a;
  const t = ((x - p.x) * p.dx + (z - p.z) * p.dz) / p.b;
  const e = 1 - s * s - t * t;
  return e > 0 ? 0.32 * e ** 0.65 + 0.028 * Math.sin(21 * t + 3 * s) * e : 0;
}

/** What the place on a slab gives to the height of its snow, whenever one asks. */
interface Relief {
  bord: number;
  front: number;
  mottes: number;
  phase: number;
}

function reliefVolume(s: number, t: number, graine: number): Relief {
  const front = t - (0.48 + 0.08 * Math.sin(8 * s + graine));
  const lobes = 0.72 + 0.28 * Math.cos(23 * s + 3 * t + Math.sin(5 * t));
  return {
    bord: Math.max(0, (1 - s * s) * (1 - t * t)) ** 0.55,
    front: VOLUME.HAUTEUR * Math.exp((-front * front) / 0.009) * lobes,
    mottes: 0.42 * (0.5 + 0.5 * Math.sin(39 * s + 17 * t + Math.sin(23 * t) + graine)),
    phase: 43 * t + 2.3 * s + graine,
  };
}

function hauteurRelief({ bord, front, mottes, phase }: Relief, age: number, vitesse: number) {
  const eveil = smooth(0, 0.22, age);
  const energie = 0.45 + 0.55 * smooth(0, 4, vitesse);
  const roule = 0.5 + 0.5 * Math.sin(phase - 3.4 * age);
  const flot = front + mottes * roule + 0.12 * roule * roule;
  return bord * (0.32 * (1 - eveil) + eveil * (0.1 + energie * flot));
}

/**
 * Height of the flowing snow at a place of the slab, `age` seconds after it began to move there.
 * `s` and `t` say where, across and down, from -1 to 1.
 */
export function hauteurVolume(
  s: number,
  t: number,
  age: number,
  vitesse: number,
  graine = 0,
): number {
  return hauteurRelief(reliefVolume(s, t, graine), age, vitesse);
}

/** Metres from one lump to the next on a slab at rest. */
export const ecartBosses = ({ a, b }: FormePlaque): number => (2 * Math.sqrt(a * b)) / (COTE - 1);

/** Places a lump, `avance` after the blocks' last step; false while none of it shows. */
export function poseBosse(v: Vague, a: Ancre, avance: number, sortie: Bosse): boolean {
  const { plaque, blocs } = v;
  let x = 0;
  let z = 0;
  let age = 0;
  let vitesse = 0;
  let arret = 0;
  let vx = 0;
  let vz = 0;
  for (let k = 0; k < 4; k++) {
    const b = blocs[a.bloc + (k & 1) + (k & 2 ? COLS : 0)];
    const poids = (k & 1 ? a.fx : 1 - a.fx) * (k & 2 ? a.fy : 1 - a.fy);
    const parti = b.t >= b.delai && !(b.arret > 0);
    const v = parti ? poids * b.v : 0;
    vx += b.dx * v;
    vz += b.dz * v;
    x += poids * b.x;
    z += poids * b.z;
    age += poids * Math.max(0, b.t + avance - b.delai);
    vitesse += poids * b.v;
    arret += poids * b.arret;
  }
  const b0 = blocs[a.bloc];
  const b3 = blocs[a.bloc + 1 + COLS];
  const repos = longueur((2 * plaque.a) / (COLS - 1), (2 * plaque.b) / (RANGS - 1));
  const etire = longueur(b3.x - b0.x, b3.z - b0.z) / repos;
  const reste = 1 - smooth(AVAL.DEPOT - FONTE_S, AVAL.DEPOT, arret);
  const gain = smooth(0, 0.24, age) * reste * (1 - smooth(DECHIRE[0], DECHIRE[1], etire));
  if (gain < 0.005) return false;

  const { graine } = a;
  const relief = a.socle + hauteurRelief(a.relief, age, vitesse);
  sortie.x = x + vx * avance;
  sortie.z = z + vz * avance;
  sortie.vx = vx;
  sortie.vz = vz;
  sortie.r =
    ecartBosses(plaque) *
    RAYON *
    (1 + 0.2 * graine) *
    clampv(etire, 1, ETIRE_MAX) *
    (0.4 + 0.6 * gain);
  sortie.h = HAUT * relief * (0.85 + 0.15 * Math.sin(3 * age + 8 * graine)) * gain;
  return true;
}

interface Point {
  x: number;
  z: number;
}

/** Where cracks cross a slab, from -1 at its upper end to 1. */
const FISSURES = [-0.72, -0.4, -0.05, 0.33, 0.7];
/** Metres by which their middle hangs down the slope, and by which they zigzag. */
const FLECHE_M = 3;
const ZIGZAG_M = 0.5;

/**
 * Cracks of a slab: its upper edge, and steps below it. All run across the slope: from the sled a line
 * that leads away stands on the snow like a post.
 */
export function cheminsRupture(p: FormePlaque & { graine: number }): Point[][] {
  const aval = { px: p.dx, pz: p.dz };
  const marches = FISSURES.map((t) => {
    const angle = Math.asin(t);
    const n = Math.ceil((2 * p.a * Math.cos(angle)) / 1.2);
    const ecart = (k: number) => FLECHE_M + ZIGZAG_M * Math.sin(2.31 * k + p.graine + angle);
    return craquelure(aval, bordPlaque(p, Math.PI - angle), bordPlaque(p, angle), n, ecart);
  });
  // Farther out the edge turns down the slope.
  const couronne = Array.from({ length: 23 }, (_, k) => bordPlaque(p, Math.PI * (1.3625 + k / 80)));
  return [...marches, couronne];
}
