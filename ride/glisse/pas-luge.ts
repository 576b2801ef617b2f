// What the stages of one simulation step hand to each other, and leave for journals to read at its
// end. Nothing here outlives the step; what does is in `etat-luge.ts`.

import { PAD_AU_REPOS } from '../../commandes/manette';
import { duPas } from '../../commun/essai';
import type { Profil } from './glisse-prevision';

/** What throws the sled up: a lip, the rider, both; the end of a support; a jump off a rail. */
export type Elan = 'NAT' | 'POP' | 'COURBE' | 'SORTIE' | 'OLLIE';

/** What keeps a sled down that could take off: the run has just begun, a rail, the last landing. */
export type Verrou = 'TRun' | 'Slide' | 'Land';

const RIEN = {
  /** Speed in m/s with which the edge, and a touchdown, have left the sled. */
  vCarre: null as number | null,
  vPose: null as number | null,
  /** A good pump, and whether its effect showed. */
  bonnePompe: false,
  effetPompe: false,
  /** What a jump just after the lip has added to `vy`. */
  vyTardif: null as number | null,
  /** `vy` with which the sled has left what carried it; only the end of a rail has no `elan`. */
  vyEnvol: null as number | null,
  elan: null as Elan | null,
};

export const pasLuge = duPas({
  pad: PAD_AU_REPOS,
  /** -1 left to 1 right. */
  steer: 0,
  /** The GO button is held. */
  go: false,
  /** Speed in m/s after the boosts of this step. */
  vMS: 0,
  /** Ice under the sled, 0 to 1. */
  glace: 0,
  /** What turning asks of the edge, in m/s², and as a share of what the snow holds. */
  aLat: 0,
  charge: 0,
  /** Slope under the runners. */
  pente: { gx: 0, gz: 0, steep: 0 },
  /** How far the brake is engaged, 0 to 1, and what it takes from the speed in this step. */
  frein: 0,
  freinDecel: 0,
  /** The brake key is held. */
  freinTouche: 0,
  /** Direction of the motion on the map. */
  fx: 0,
  fz: 1,
  /** 0 at `BASE_SPEED`, 1 at `MAX_SPEED`, at most 1.4. */
  sr: 0,
  profil: { dm: 1, behind: 0, here: 0, ahead: 0, downhill: 0 } as Profil,
  /** Curvature of the snow along the motion in 1/m: positive in a hollow. */
  courbure: 0,
  /** Speed that pumping adds in this step. */
  pompe: 0,
  /** Strength of the flick, before a jump spends it. */
  flick: 0,

  // The vertical half; rises and vertical speeds are metres per step.
  /** The sled followed its ground, which rose by so much. */
  auSol: false,
  montee: 0,
  /** Lip that it has come to: its steepest rise, whole and without the slope. Null away from one. */
  levre: null as number | null,
  levreBosse: 0,
  /** Ground along the nose: curvature in 1/m, pitch in radians, and speed over it in m/s. */
  courbureNez: 0,
  tangageNez: 0,
  vNez: 0,
  /** The sled could take off, would do so with this `vy`, and was kept down by this. */
  occasion: false,
  vyOffert: 0,
  verrou: null as Verrou | null,

  /** What has happened in this step. */
  faits: { ...RIEN },
});

/** At the start of a step nothing has happened yet. */
export function pasNeuf(): void {
  Object.assign(pasLuge.faits, RIEN);
}
