// Comes closer among trees and in hollows. Neutral until that rule stands.

/** How far the framing tightens, 0 to 1. */
export function _camRespireMaj(): number {
  return 0;
}
