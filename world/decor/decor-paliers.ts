// What far decor still shows.

/** Shows the decor cells around the camera and hides those too far to matter; once an image. */
export function updateDecorLod(): void {}
