// Which decor throws a live shadow. All solid decor casts for itself: nothing stands in for it.

/**
 * Each image: moves stand-ins for trees that cast nothing themselves.
 * Neutral: decor casts for itself.
 */
export function updateShadowCasters(): void {}
