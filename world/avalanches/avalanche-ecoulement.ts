// How the bodies of an avalanche move: snow blocks, stones and every forecast of their way obey
// this one law.

import { lerpv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { AVAL } from './avalanche-reglages';

type Sol = (u: number, v: number) => number;

/** What flows: place in metres from the summit, unit heading, speed. */
export interface CorpsAvalanche {
  x: number;
  z: number;
  dx: number;
  dz: number;
  v: number;
  /** Share of the speed that carries it sideways. */
  lat?: number;
  /** Feels the slope along its heading, not the steepest one. */
  directionnelle?: boolean;
  vMax?: number;
  mu?: number;
  xi?: number;
  /** How fast its heading turns downhill, per second. */
  inertie?: number;
}

/** Step of every slope reading, in metres. */
export const PENTE_PAS_M = 9.04;

/** Rise per metre along x and along z at a map point, read `maille` metres around it. */
export function penteEn(
  H: Sol,
  u: number,
  v: number,
  maille: number,
  W: number,
): [gx: number, gz: number] {
  const d = maille / W;
  return [(H(u + d, v) - H(u - d, v)) / (2 * maille), (H(u, v + d) - H(u, v - d)) / (2 * maille)];
}

/** Speed after `ds` metres on a slope in radians. */
export function pasEcoulement(
  v: number,
  pente: number,
  ds: number,
  mu = AVAL.MU,
  xi = AVAL.XI,
): number {
  const a = AVAL.G * (Math.sin(pente) - mu * Math.cos(pente) - (v * v) / xi);
  return Math.sqrt(Math.max(0, v * v + 2 * a * ds));
}

/** Moves a body by `dt` seconds, in place. */
export function pasBloc<T extends CorpsAvalanche>(H: Sol, W: number, o: T, dt: number): T {
  const [gx, gz] = penteEn(H, enCarte(o.x, W), enCarte(o.z, W), PENTE_PAS_M, W);
  const g = Math.hypot(gx, gz);
  const pente = Math.atan(o.directionnelle ? -(gx * o.dx + gz * o.dz) : g);
  o.v = Math.min(o.vMax ?? AVAL.V_MAX, pasEcoulement(o.v, pente, o.v * dt, o.mu, o.xi));
  if (g > 1e-6) {
    const part = 1 - Math.exp(-(o.inertie ?? 6) * dt);
    const dx = lerpv(o.dx, -gx / g, part);
    const dz = lerpv(o.dz, -gz / g, part);
    const l = Math.hypot(dx, dz) || 1;
    o.dx = dx / l;
    o.dz = dz / l;
  }
  const cote = o.v * (o.lat ?? 0) * dt;
  o.x += o.dx * o.v * dt - o.dz * cote;
  o.z += o.dz * o.v * dt + o.dx * cote;
  return o;
}
