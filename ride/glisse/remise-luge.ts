// Puts the sled back at a start: whoever moves it to another place calls these.

import { hU } from '../../terrain/hauteurs/elevation';
import { etatLuge } from './etat-luge';

/** Sled upright, off the rail, facing forward, nothing left of the last ride's stunts. */
export function _etatGlisseRearme(): void {
  const e = etatLuge;
  e._spin = 0;
  e._spinV = 0;
  e._switchOn = 0;
  e._switchCote = 1;
  e._switchVis = 0;
  e._switchVisV = 0;
  e._slide = null;
  e._grindY = 0;
  e._slideVis = 0;
  e._slideRealign = 0;
  e._slideOffX = 0;
  e._slideOffY = 0;
  e._slideOffZ = 0;
  e._slideOffT = 0;
  e._olliePoseTampon = 0;
  e._chute = null;
  e._chuteLacet = 0;
  e._chuteRoulis = 0;
  e._chuteTangage = 0;
  e._chuteBoule = 0;
  e._chuteLift = 0;
}

/**
 * Sets the sled at rest on the snow at u, v, heading `cap`: clocks at 0, no boost, no charge.
 * The camera and the start's own memories are the caller's.
 */
export function lugePosee(u: number, v: number, cap: number): void {
  _etatGlisseRearme();
  const e = etatLuge;
  e.rx = e._prevU = u;
  e.rz = e._prevV = v;
  e.ry = e.prevGroundY = hU(u, v);
  e.ryaw = e.tyaw = cap;
  e.s = 0;
  e.vy = 0;
  e.airborne = false;
  e.airVx = 0;
  e.airVz = 1;
  e.simPitch = 0;
  e.started = false;
  e._moving = false;
  e._arrived = false;
  e.elapsed = 0;
  e._tRun = 0;
  neigeOubliee();
  elansVides();
}

/** Edges flat, no skid, no link between turns. */
function neigeOubliee(): void {
  const e = etatLuge;
  e.carveLean = 0;
  e._yawRate = 0;
  e._g2Slip = 0;
  e._g2Side = 0;
  e._g2Flow = 0;
  e._g2FlowT = 0;
  e._g2Gain = 0;
  e._g2Lache = false;
  e._recV = 0;
  e._recU = 0;
  e._recEcart = 0;
}

function elansVides(): void {
  const e = etatLuge;
  e.pWeight = 0;
  e.pPrevWeight = 0;
  e.pPopCharge = 0;
  e._pumpPush = 0;
  e._crestPop = 0;
  e._pumpStreak = 0;
  e._glideBump = 0;
  e._boostFlash = 0;
  e._boostBlurOn = false;
  e._pumpBlur = 0;
}
