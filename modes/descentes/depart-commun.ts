// One start for every timed run, so that two times of a table began with the same gesture.
import type { PoseDepart } from './depart-pose';

/** Sets the rider down at rest, facing the run, with nothing left of the last one. */
export function _poseDepart(_pose: PoseDepart): void {}

/** Sets the rider before the placed arch of a slope; false when there is none. */
export function _poseDevantArche(_versant: number): boolean {
  return false;
}
