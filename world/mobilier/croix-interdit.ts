// No-entry crosses above rocks.

/**
 * Builds the crosses once boulders lie in their last place; answers how many.
 * Neutral: no cross.
 */
export async function _batirCroix(): Promise<number> {
  return 0;
}
