// Comes closer among trees and in hollows.

/** How far the framing tightens, 0 to 1; `dt` is the camera's step in seconds. Neutral: 0. */
export function _camRespireMaj(_dt: number): number {
  return 0;
}
