// Wind and snow in the air, for all who show them: firs, fog, smoke, flags, the headlight's beam.

/** Heading that the wind turns around, from +x toward +z. */
export const VENT_CAP0 = Math.atan2(0.25, 1);

export const reglages = {
  ENABLE_VENT_TOURNE: true,
  /** Farthest that the wind turns away from its main heading, in degrees. */
  VENT_TOURNE_AMP: 34,
};

/** Unit heading toward which the wind blows. It turns in place: read it in each image. */
export const WIND_DIR = { x: Math.cos(VENT_CAP0), z: Math.sin(VENT_CAP0) };

export const etatAir = {
  /** Share of the flakes that falls now: showers thicken and thin out. */
  neigeVis: 1,
  /** Gust under way, -1 to 1. None ever comes. */
  windGustEnv: 0,
};

let temps = 0;

/** Angle away from the main heading after `t` seconds: two slow waves, never the full swing twice. */
function ecartVent(t: number): number {
  const vagues =
    0.68 * Math.sin((2 * Math.PI * t) / 95) + 0.32 * Math.sin((2 * Math.PI * t) / 37 + 2.1);
  return ((reglages.VENT_TOURNE_AMP * Math.PI) / 180) * vagues;
}

/** Once an image. */
export function majVentDirection(dt: number): void {
  if (reglages.ENABLE_VENT_TOURNE) temps += dt;
  const cap = VENT_CAP0 + (reglages.ENABLE_VENT_TOURNE ? ecartVent(temps) : 0);
  WIND_DIR.x = Math.cos(cap);
  WIND_DIR.z = Math.sin(cap);
}
