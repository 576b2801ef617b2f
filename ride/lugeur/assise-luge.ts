// Sets the sled's underside on the snow as drawn. Only the picture changes: the ride keeps its
// own height.
import { worldMeters } from '../../commun/coordonnees';
import { etatVue } from '../../render/scene/scene';
import { _enfoncementM, etatEnfoncement } from '../appuis/enfoncement';
import { solKickU } from '../appuis/sol-jouable';
import { _leanMax } from '../glisse/carve-appui';
import { etatLuge, LUGE_SEAT_HALFW, VITESSE_MS } from '../glisse/etat-luge';

/** Depth in metres that the runners always cut; a sled that hasn't left cuts less. */
export const SNOW_BITE = 0.16;
const PART_ARRET = 0.3;
/** Powder hides at most this share of the sled. */
const SINK_CACHE_F = 0.85;
const LUGE_SEAT_HALF = 0.4;

/** Metres that powder takes of the sled now; the thrown snow reads it. */
export const assise = { enfonceM: 0 };

/** Fits the deepest sinking to a sled of `hauteur` metres. */
export function calibreEnfoncement(hauteur: number): void {
  etatEnfoncement.POWDER_SINK = Math.max(0, hauteur * SINK_CACHE_F - SNOW_BITE);
}

/** Highest ground under the sled's footprint: a ridge between its runners carries it. */
function solSousLuge(): number {
  const { _RX: u, _RZ: v, _RYAW: cap } = etatVue;
  const s = Math.sin(cap) / worldMeters;
  const c = Math.cos(cap) / worldMeters;
  let sol = solKickU(u, v);
  for (let coin = 0; coin < 4; coin++) {
    const long = coin & 1 ? LUGE_SEAT_HALF : -LUGE_SEAT_HALF;
    const large = coin & 2 ? LUGE_SEAT_HALFW : -LUGE_SEAT_HALFW;
    sol = Math.max(sol, solKickU(u + s * long + c * large, v + c * long - s * large));
  }
  return sol;
}

/** Each image, once the rider group is placed. In the air it leaves the height alone. */
export function assiedsLuge(): void {
  if (etatLuge.airborne) return;
  const { started, s, carveLean } = etatLuge;
  assise.enfonceM = started ? _enfoncementM(s * VITESSE_MS, carveLean / _leanMax()) : 0;
  const morsure = SNOW_BITE * (started ? 1 : PART_ARRET);
  etatVue.rider.position.y = solSousLuge() - morsure - assise.enfonceM;
}
