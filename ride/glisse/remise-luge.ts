// Puts the sled back at a start: whoever moves it to another place calls these.

import { railSonFin } from '../../audio/boucles';
import { lerpv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { etatLuge, lugeEcrite, type SledState } from '../../etat/etat-luge';
import { hJeuU, solKickU } from '../appuis/sol-jouable';

/** What a sled at rest holds: the record as it is before the first step. */
const REPOS: Readonly<SledState> = { ...etatLuge };

/**
 * Sled upright, off the rail, at rest: no speed, boost, charge, spin or fall is left, and its
 * clocks stand at 0. Only the wind, the trick score and a held GO button go on.
 */
export function etatGlisseRearme(): void {
  const e = lugeEcrite;
  const { windNow, windT, rtPrev, avantRelief } = e;
  const { score, scoreRecord, scoreRecordDebut } = e;
  railSonFin();
  Object.assign(e, REPOS, { windNow, windT, rtPrev, avantRelief });
  Object.assign(e, { score, scoreRecord, scoreRecordDebut });
}

/** Sets the sled at rest on the snow at u, v, heading `cap`. Camera and gate are the caller's. */
export function lugePosee(u: number, v: number, cap: number): void {
  etatGlisseRearme();
  const e = lugeEcrite;
  e.rx = e.prevU = u;
  e.rz = e.prevV = v;
  e.avantRelief.x = wX(u);
  e.avantRelief.z = wZ(v);
  e.ry = e.prevGroundY = hJeuU(u, v);
  e.ryaw = e.tyaw = cap;
}

/**
 * Pushes a riding sled to u, v, out of what it has run into. That is no move: the step up that it
 * may make is no lip that could throw it into the air.
 */
export function lugePoussee(u: number, v: number): void {
  const e = lugeEcrite;
  e.rx = u;
  e.rz = v;
  e.prevGroundY = solKickU(u, v);
  e.wasClimbingV = false;
  e.climbPeak = e.climbPeakReal = 0;
}

/** Way that a sled at rest is put aside in a step at least. */
const ECART_MIN_M = 0.1;

/**
 * Puts the sled out of an obstacle, to x, z metres from the summit or as far toward it as it has ridden
 * in this step: whatever stands in its way, nobody sees it leap.
 */
export function lugeEcartee(x: number, z: number): void {
  const { prevU, prevV, rx, rz } = etatLuge;
  const x0 = wX(prevU);
  const z0 = wZ(prevV);
  const chemin = Math.max(ECART_MIN_M, Math.hypot(wX(rx) - x0, wZ(rz) - z0));
  const part = Math.min(1, chemin / Math.hypot(x - x0, z - z0));
  lugePoussee(enCarte(lerpv(x0, x, part)), enCarte(lerpv(z0, z, part)));
}

/** Keeps a sled that was just set down from sliding off before the player touches a control. */
export function lugeRetenue(): void {
  lugeEcrite.retenue = true;
}

/** Holds the sled where it is, as before the first move. On a rail, no step will end its scrape. */
export function lugeArrete(): void {
  railSonFin();
  lugeEcrite.s = 0;
  lugeEcrite.started = false;
}
