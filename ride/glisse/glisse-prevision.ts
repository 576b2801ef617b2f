// Laws of gliding, and a forecast of the next 8 s that uses the same laws. Numbers in, numbers out.

import { clampv, lerpv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';

/** Distance between two readings of the ground, as a share of the map: 1.5 m. */
const ECART = 0.0003;

export interface Profil {
  dm: number;
  behind: number;
  here: number;
  ahead: number;
  /** Slope along the motion, positive downhill. */
  downhill: number;
}

type Hauteur = (u: number, v: number) => number;

/** Shape of the ground along the direction fx, fz. `W` is the side of the map in metres. */
export function profilGlisse(
  h: Hauteur,
  u: number,
  v: number,
  fx: number,
  fz: number,
  W: number,
  sortie: Profil = { dm: 0, behind: 0, here: 0, ahead: 0, downhill: 0 },
): Profil {
  const dm = ECART * W;
  const behind = h(u - fx * ECART, v - fz * ECART);
  const here = h(u, v);
  const ahead = h(u + fx * ECART, v + fz * ECART);
  const loin = h(u + 2.2 * fx * ECART, v + 2.2 * fz * ECART);
  sortie.dm = dm;
  sortie.behind = behind;
  sortie.here = here;
  sortie.ahead = ahead;
  sortie.downhill = clampv(
    (0.64 * (here - ahead)) / dm + (0.28 * (ahead - loin)) / (1.2 * dm),
    -0.6,
    0.6,
  );
  return sortie;
}

export interface Forces {
  snowFric: number;
  coast: number;
  slopeAcc: number;
}

/** `sr` is the speed ratio, `mu` the friction; each force is speed per step. */
export function forcesGlisse(
  sr: number,
  downhill: number,
  airborne: boolean,
  mu: number,
  slope: number,
  uphill: number,
  drag: number,
  tuckDrag: number,
  sortie: Forces = { snowFric: 0, coast: 0, slopeAcc: 0 },
): Forces {
  sortie.snowFric = airborne ? 0 : mu * slope * Math.sqrt(Math.max(0, 1 - downhill * downhill));
  sortie.coast = drag * (0.4 + sr * (0.5 + sr * (1.7 + sr * 0.9))) * tuckDrag;
  sortie.slopeAcc = downhill * (downhill >= 0 ? slope : uphill);
  return sortie;
}

/** Metres that the sled slides down the slope in one step, whatever its heading. */
export function deriveGlisse(steep: number, s: number, gravDrift: number): number {
  const lente = 1 - Math.min(1, s / 0.45);
  return gravDrift * steep * (0.1 + 0.9 * lente);
}

export interface Passage {
  x: number;
  z: number;
  /** Direction of travel, of any length. */
  dx: number;
  dz: number;
  /** Speed in m/s. */
  v: number;
}

export interface Terrain {
  h: Hauteur;
  gradient: (u: number, v: number) => { gx: number; gz: number; steep: number };
  /** Groomed share, 0 to 1; null when grooming doesn't matter. */
  damee: Hauteur | null;
}

export interface Regles {
  move: number;
  base: number;
  max: number;
  slope: number;
  uphill: number;
  mu: number;
  drag: number;
  gravDrift: number;
  dameeK: number;
}

export interface PointPrevu {
  t: number;
  x: number;
  z: number;
  v: number;
}

const PAS_PAR_S = 60;
export const DUREE_S = 8;

/**
 * Where a sled that neither turns, brakes nor pumps will be, 60 points a second. Whoever has little
 * time asks for a part at a time, each from the last point of the one before.
 */
export function prevoitGlisse(
  p: Passage,
  W: number,
  terrain: Terrain,
  r: Regles,
  duree = DUREE_S,
): PointPrevu[] {
  const n = Math.hypot(p.dx, p.dz) || 1;
  const dx = p.dx / n;
  const dz = p.dz / n;
  const ms = r.move * W * PAS_PAR_S;
  let u = enCarte(p.x, W);
  let v = enCarte(p.z, W);
  let s = p.v / ms;
  const points: PointPrevu[] = [{ t: 0, x: p.x, z: p.z, v: p.v }];
  for (let i = 1; i <= duree * PAS_PAR_S; i++) {
    const { downhill } = profilGlisse(terrain.h, u, v, dx, dz, W);
    const sr = clampv((s - r.base) / (r.max - r.base), 0, 1.4);
    const mu = r.mu * lerpv(1, r.dameeK, terrain.damee?.(u, v) ?? 0);
    const f = forcesGlisse(sr, downhill, false, mu, r.slope, r.uphill, r.drag, 1);
    s = clampv(s + f.slopeAcc - f.snowFric - f.coast, 0, 1.4 * r.max);
    const g = terrain.gradient(u, v);
    u += dx * s * r.move;
    v += dz * s * r.move;
    if (g.steep > 0.0001) {
      const derive = deriveGlisse(g.steep, s, r.gravDrift) / W / g.steep;
      u -= g.gx * derive;
      v -= g.gz * derive;
    }
    points.push({ t: i / PAS_PAR_S, x: wX(u, W), z: wZ(v, W), v: s * ms });
  }
  return points;
}

/** Place and speed at time `t` of a forecast, held to its two ends. */
export function passagePrevu(points: PointPrevu[], t: number): Omit<PointPrevu, 't'> {
  const i = clampv(Math.floor(t * PAS_PAR_S), 0, points.length - 2);
  const a = points[i];
  const b = points[i + 1];
  const f = clampv((t - a.t) / (b.t - a.t), 0, 1);
  return { x: lerpv(a.x, b.x, f), z: lerpv(a.z, b.z, f), v: lerpv(a.v, b.v, f) };
}
