// How the camera follows the sled's heading: softly, at the same pace at any frame rate, and
// never faster than a full-lock turn, so that a collision doesn't whip the picture round.
import { clampv } from '../commun/calcul';

/** Below 1 the camera lags more and the picture turns more gently. */
const CAMERA_VIRAGE_DOUCEUR = 0.65;

/** Seconds since the previous followed image. A gap (hidden tab, first image) counts as 0.05. */
export function pasCamera(maintenantMs: number, precedentMs: number, pause: boolean): number {
  if (pause) return 0;
  const pas = (maintenantMs - (precedentMs || maintenantMs)) / 1000;
  return pas > 0 && pas <= 0.05 ? pas : 0.05;
}

/** One step from `angle` toward `cible` along the shorter arc; the result is never wrapped. */
export function suiviCapCamera(
  angle: number,
  cible: number,
  ratio: number,
  pasMax = Number.POSITIVE_INFINITY,
): number {
  const tour = 2 * Math.PI;
  const ecart = cible - angle;
  const court = ecart - tour * Math.round(ecart / tour);
  const borne = Math.max(0, pasMax);
  return angle + clampv(court * ratio, -borne, borne);
}

/** New camera heading. `doux`: `ratio` counts per sixtieth of a second, else per image. */
export function capCameraVirage(
  angle: number,
  cible: number,
  ratio: number,
  vitesseMax: number,
  dt: number,
  doux: boolean,
): number {
  const t = Math.max(0, dt);
  const part = doux ? 1 - (1 - clampv(ratio, 0, 1)) ** (60 * t * CAMERA_VIRAGE_DOUCEUR) : ratio;
  return suiviCapCamera(angle, cible, part, vitesseMax * t);
}
