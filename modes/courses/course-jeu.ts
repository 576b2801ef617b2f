// Races under way. There is none yet.
import { _crMsgCache } from '../../ui/hud/message';
import { etatDescente } from '../descentes/etat-descente';

/** Once per image of the ride; the sled is at x, z in metres. Neutral: no race. */
export function _crMaj(_x: number, _z: number): void {}

/** Puts the engaged race back at its start; false without one. Neutral: no race. */
export function _recommencerCourse(): boolean {
  return false;
}

/** Time of the race under way in ms. Neutral: no race. */
export function _crMsCourse(): number {
  return 0;
}

/** Once per image: name of the race under way, at the top left. Neutral: no race. */
export function _crNomMaj(): void {}

/** Leaves any race, under way or armed. What the message box says of a timed run goes too. */
export function _crQuitte(): void {
  const { _chrono, _crEnCours, _crArme } = etatDescente;
  // On a first start the box may say that the rider failed to load.
  if (_chrono || _crEnCours >= 0 || _crArme >= 0) _crMsgCache();
  etatDescente._crEnCours = -1;
  etatDescente._crArme = -1;
  etatDescente._crPrev = null;
}
