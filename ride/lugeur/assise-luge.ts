// Sets the sled's underside on the snow as drawn. Only the picture changes: the ride keeps its
// own height.

import type { Object3D } from 'three';
import { rapproche } from '../../commun/cadence';
import { lerpv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import {
  assise,
  enfoncementM,
  etatEnfoncement,
  journalAssise,
} from '../../effects/traces/enfoncement';
import { etatLuge, LUGE_SEAT_HALFW, leanMax, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { glaceNue } from '../../terrain/neige/glace-ici';
import { solKickU } from '../appuis/sol-jouable';
import { basSurRail } from '../figures/grind-pose';

/** Depth in metres that the runners always cut; a sled that hasn't left cuts less. */
export const SNOW_BITE = 0.16;
/** The same on bare ice. */
const ICE_BITE = 0.05;
const PART_ARRET = 0.3;
/** Powder hides at most this share of the sled. */
const SINK_CACHE_F = 0.85;
const LUGE_SEAT_HALF = 0.4;
/** What stands higher beside the sled is a wall that it doesn't lie on. */
const MUR_M = 0.5;
/** Seconds in which the sled sinks in after a landing or its start, and comes out in flight. */
const ENFONCE_S = 0.1;

/** How deep the sled lies in what carries it as shown: 0 in flight, less on a rail. */
let profondeur = 0;

/** Fits the deepest sinking to a sled of `hauteur` metres. */
export function calibreEnfoncement(hauteur: number): void {
  etatEnfoncement.POWDER_SINK = Math.max(0, hauteur * SINK_CACHE_F - SNOW_BITE);
}

/**
 * Ground that carries a sled tilted like the slope: on an even one that of its middle, elsewhere
 * whatever stands out of it under the sled's four corners.
 */
function solSousLuge(): number {
  const { RX: u, RZ: v, RYAW: cap } = etatVue;
  const s = Math.sin(cap) / worldMeters;
  const c = Math.cos(cap) / worldMeters;
  const milieu = solKickU(u, v);
  const coin = (long: number, large: number): number => {
    const sol = solKickU(u + s * long + c * large, v + c * long - s * large);
    return sol > milieu + MUR_M ? milieu : sol;
  };
  const devant = LUGE_SEAT_HALF;
  const cote = LUGE_SEAT_HALFW;
  const a = coin(devant, cote) + coin(-devant, -cote);
  const b = coin(devant, -cote) + coin(-devant, cote);
  return Math.max(milieu, a / 2, b / 2);
}

/** Each image, once the rider group is placed at the sled's own height. `dt` is 0 in a pause. */
export function assiedsLuge(luge: Object3D, dt: number): void {
  const { airborne, started, s, carveLean, slide } = etatLuge;
  const { position } = etatVue.rider;
  let but = 0;
  if (slide) but = basSurRail(luge, slide.rail);
  else if (!airborne) {
    position.y = solSousLuge();
    assise.enfonceM = started ? enfoncementM(s * VITESSE_MS, carveLean / leanMax()) : 0;
    journalAssise.m[journalAssise.n++ % journalAssise.m.length] = assise.enfonceM;
    const morsure = lerpv(SNOW_BITE, ICE_BITE, glaceNue(etatVue.RX, etatVue.RZ));
    but = morsure * (started ? 1 : PART_ARRET) + assise.enfonceM;
  }
  profondeur = rapproche(profondeur, but, dt, ENFONCE_S);
  position.y -= profondeur;
}
