// Aims the stones of an avalanche, so that they come past the rider who set it off: each is let go
// when he has left it behind, and rolls by just ahead of where he will be. All follows from how he
// crossed the slab; who brakes or turns is simply not met.
import { type PointPrevu, passagePrevu } from '../../ride/glisse/glisse-prevision';
import {
  creeTerrain,
  type PierreRoulante,
  pasPierre,
  RAYON,
  ROULEMENT,
  spinPierre,
  terrainPierre,
} from './pierre-roulante';

type Sol = (u: number, v: number) => number;

export const DEPASSEMENT = {
  /** Metres by which the rider has passed the first stone when it starts, and each later one more. */
  RETARD_METRES: 8,
  RETARD_SUIVANT: 0.7,
  /** Seconds in which the first stone catches up, and each later one more. */
  RATTRAPAGE: 1.4,
  ECART_TEMPS: 0.2,
  /** Metres ahead of him at which it passes. */
  AVANCE: 12,
};

/** Where each stone passes, in metres to his right. */
export const COTES = [-5, 3, -2, 0, 5, -4, 1, 6];
const G = 9.81;
const PAS_S = 1 / 120;
const ESSAIS = 3;

/** How somebody crossed a slab: place, unit heading, speed in m/s. */
export interface Passage {
  x: number;
  z: number;
  dx: number;
  dz: number;
  v: number;
}

export interface PlanDepassement extends Passage {
  /** His acceleration down the slope. */
  a: number;
  prevision: PointPrevu[];
  /** Tries made for the stone that is being aimed. */
  essais: number;
}

export interface PierreVisee extends PierreRoulante {
  /** Place in its avalanche. */
  rang: number;
  /** Age at which the fracture reaches it, and at which it starts. */
  rupture: number;
  delai: number;
}

const sol = creeTerrain();

/** What all stones of a release are aimed with. */
export function planDepassement(
  passage: Passage,
  H: Sol,
  W: number,
  prevision: PointPrevu[],
): PlanDepassement {
  const { x, z, dx, dz } = passage;
  terrainPierre(H, W, x, z, 1, sol);
  const a = Math.max(0, G * sol.ny * (sol.nx * dx + sol.nz * dz));
  return { ...passage, a, prevision, essais: 0 };
}

/** Metres from the crossing to a point, along the rider's way. */
const devant = (p: PlanDepassement, x: number, z: number): number =>
  (x - p.x) * p.dx + (z - p.z) * p.dz;

/** Sets when a stone starts: never before the fracture has reached it. */
export function retardeDepassement(p: PlanDepassement, b: PierreVisee): void {
  const { RETARD_METRES, RETARD_SUIVANT } = DEPASSEMENT;
  const ligne = devant(p, b.x, b.z) + RETARD_METRES + RETARD_SUIVANT * b.rang;
  const d = Math.max(0, ligne);
  const seul = p.a > 1e-6 ? (Math.sqrt(p.v * p.v + 2 * p.a * d) - p.v) / p.a : d / p.v;
  const prevu = p.prevision.find(({ x, z }) => devant(p, x, z) >= ligne);
  b.delai = Math.max(b.rupture, prevu?.t ?? seul);
}

const essai = {} as PierreVisee;

/** First guess of the speed with which a stone must start to be at bx, bz after `T` seconds. */
function devine(p: PlanDepassement, b: PierreVisee, bx: number, bz: number, T: number): void {
  const r = ROULEMENT;
  const pente = sol.gx * p.dx + sol.gz * p.dz;
  const long = Math.hypot(1, pente);
  const vitesse = passagePrevu(p.prevision, b.delai).v * long;
  const tire = r.G * sol.ny * (sol.nx * p.dx + sol.nz * p.dz);
  const retient = (r.MU * r.G * sol.ny + r.TRAINEE * vitesse * vitesse) / long;
  const elan = ((tire - retient) / (1 + r.INERTIE)) * T * 0.5;
  b.vx = (bx - b.x) / T - p.dx * elan;
  b.vz = (bz - b.z) / T - p.dz * elan;
}

/**
 * Tries out once, on the real ground and by a stone's own law, how it must start, and corrects its
 * speed. True when that was the last try: the stone may go.
 */
export function viseDepassement(p: PlanDepassement, b: PierreVisee, H: Sol, W: number): boolean {
  const T = DEPASSEMENT.RATTRAPAGE + DEPASSEMENT.ECART_TEMPS * b.rang;
  const cote = COTES[b.rang % COTES.length];
  const but = passagePrevu(p.prevision, b.delai + T);
  const bx = but.x + p.dx * DEPASSEMENT.AVANCE - p.dz * cote;
  const bz = but.z + p.dz * DEPASSEMENT.AVANCE + p.dx * cote;

  terrainPierre(H, W, b.x, b.z, RAYON * b.taille, sol);
  if (p.essais === 0) devine(p, b, bx, bz, T);
  Object.assign(essai, b);
  lance(essai, b.vx, b.vz);
  for (let reste = T; reste > 1e-9; reste -= PAS_S) {
    pasPierre(H, W, essai, Math.min(PAS_S, reste));
  }
  lance(b, b.vx + (bx - essai.x) / T, b.vz + (bz - essai.z) / T);
  p.essais = (p.essais + 1) % ESSAIS;
  return p.essais === 0;
}

/** Lets a stone drop with a speed along the slope; `sol` is the ground under it. */
function lance(b: PierreVisee, vx: number, vz: number): void {
  b.vx = vx;
  b.vz = vz;
  b.vy = sol.gx * vx + sol.gz * vz;
  b.v = Math.hypot(vx, vz);
  b.dx = vx / (b.v || 1);
  b.dz = vz / (b.v || 1);
  b.vol = b.hb > 0;
  b.altitude = sol.y + b.hb;
  spinPierre(b, sol);
}
