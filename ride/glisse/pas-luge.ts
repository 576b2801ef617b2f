// What the stages of one simulation step hand to each other. Nothing here outlives the step; what
// does is in `etat-luge.ts`.

import { PAD_AU_REPOS } from '../../commandes/manette';
import { duPas } from '../../commun/essai';
import type { Profil } from './glisse-prevision';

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
});
