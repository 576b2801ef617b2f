// Law of a fall. Runners that meet the snow too far across the path turn sled and rider over as one
// body; friction brakes the tumble, which always ends on the runners. Numbers in, numbers out.
import { clampv } from '../../commun/calcul';

/** Sideways speed in m/s that the edges take without a fall. */
export const VLAT = 12;
/** Share of what is beyond it that turns the body, over the height of its middle. */
export const PART = 0.6;
export const H_CM = 0.55;
/** Fastest tumble, in rad/s. */
export const OMEGA_MAX = 25;
/** Friction of a body that rolls on snow, and its length in metres. */
export const MU = 0.62;
export const L_ENS = 1.6;
/** Braking that steering against the tumble adds. */
export const MANETTE = 0.3;
/** The rider could curl up into a ball; he keeps his seat. */
export const BOULE_ON: boolean = false;
export const BOULE_T = 0.2;
/** Swing of the thighs by the tumble. */
export const BALLANT = 0.016;
export const BALLANT_MAX = 0.3;
/** Share of the speed lost in a second of tumbling. */
export const FROT_CHUTE = 0.55;
/** Height of the seated rider in metres. */
export const H_CORPS = 1.1;
/** Seconds in which what is left of the roll goes. */
export const TAU_RELEVE = 0.1;
/** Roll in radians below which he is on his runners again. */
export const RELEVE_PLAT = 0.44;

/** Bend of each bone in the ball, in radians, and the share of the closing that it waits for. */
const REPLIS: Readonly<Record<string, readonly [repli: number, retard: number]>> = {
  Neck: [0.3, 0],
  Head: [0.26, 0],
  Spine02: [0.4, 0.15],
  Spine01: [0.46, 0.25],
  Waist: [0.42, 0.35],
  Thigh: [0.75, 0.45],
  Calf: [1.05, 0.55],
};

const TOUR = 2 * Math.PI;

/** Sideways part of the speed `v` when the runners point `ecart` radians off the path. */
export function vitesseLaterale(v: number, ecart: number): number {
  return Math.abs(v * Math.sin(ecart));
}

export function exces(vLat: number, seuil = VLAT): number {
  return Math.max(0, vLat - seuil);
}

/** Tumble at its start, in rad/s. */
export function omega0(ex: number): number {
  return Math.min(OMEGA_MAX, (PART * ex) / H_CM);
}

/** What friction takes from it, in rad/s². */
export function alpha(g: number): number {
  return (3 * MU * g) / L_ENS;
}

/** Tumble after `dt` seconds; `aide` (0 to 1): how far the player steers against it. */
export function pas(om: number, dt: number, g: number, aide = 0): number {
  return Math.max(0, om - alpha(g) * (1 + MANETTE * clampv(aide, 0, 1)) * dt);
}

export interface PartsChute {
  roulis: number;
  lacet: number;
  tangage: number;
}

/** Shares of the tumble: it mostly rolls, the more so the further across it began. */
export function parts(ecart: number): PartsChute {
  const roulis = 0.72 + 0.23 * Math.abs(Math.sin(ecart));
  return { roulis, lacet: (1 - roulis) * 0.72, tangage: (1 - roulis) * 0.28 };
}

/** Whole turns, in radians, that a tumble rolls; 0 when it is too weak for one. */
export function cibleRoulis(om0: number, g: number, part: number): number {
  const prevu = (part * om0 * om0) / (2 * alpha(g));
  return Math.round(prevu / TOUR) * TOUR;
}

/** Share of this step that rolls, so that the roll ends on `cible`. */
export function calageRoulis(
  fait: number,
  om: number,
  g: number,
  part: number,
  cible: number,
): number {
  if (cible === 0) return 0;
  const reste = (om * om) / (2 * alpha(g));
  return reste < 0.001 ? part : clampv((cible - fait) / reste, 0, 2.5 * part);
}

/** How far the ball is closed, 0 to 1. */
export function boule(t: number, viol: number): number {
  return BOULE_ON ? Math.min(1, t / BOULE_T) * clampv(viol, 0.25, 1) : 0;
}

export function repli(os: string, k: number): number {
  const [angle, retard] = REPLIS[os] ?? [0, 0];
  return angle * clampv((k - retard) / (1 - retard), 0, 1);
}

export function ballant(om: number): number {
  return clampv(BALLANT * om, -BALLANT_MAX, BALLANT_MAX);
}

/** Metres by which a rolling body must rise to stay on the snow; `w` is its half-width. */
export function remontee(roulis: number, w = 0.33, h = H_CORPS): number {
  return w * Math.abs(Math.sin(roulis)) + h * Math.max(0, -Math.cos(roulis));
}
