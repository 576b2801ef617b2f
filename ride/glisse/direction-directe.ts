// Steering that turns the nose straight from the stick: before the start, to aim at a slope, and
// in the air, where the body turns but the flight doesn't.

import { lugeEcrite } from '../../etat/etat-luge';
import { STEER_GRIP_V } from './glisse-v2';
import { pasLuge } from './pas-luge';

/** Turn of the nose in one step at full stick, in radians. */
export const STEER = 0.032;
/** How fast the turn hardens above `STEER_GRIP_V`. */
const STEER_HARDEN = 0.9;
/** Share of the turn that the body gets in the air. */
const AIR_YAW_FACTOR = 0.55;

export function directionDirectePas(): void {
  const e = lugeEcrite;
  const v = pasLuge.vMS;
  const h = 1 / (1 + (STEER_HARDEN * Math.max(0, v - STEER_GRIP_V)) / STEER_GRIP_V);
  if (e.airborne) e.ryaw -= pasLuge.pad.airX * STEER * h * AIR_YAW_FACTOR;
  else e.ryaw -= pasLuge.steer * STEER * h;
  if (!e.airborne && e.recU <= 0) {
    e.tyaw = e.ryaw;
    e.carveLean *= 0.8;
  }
  e.yawRate *= 0.5;
  e.rtBite = 0;
  e.rtSkid = Math.max(e.bdDig, e.recU);
  pasLuge.charge = 0;
  pasLuge.aLat = e.airborne ? 0 : v * Math.abs(pasLuge.steer * STEER * h) * 60;
}
