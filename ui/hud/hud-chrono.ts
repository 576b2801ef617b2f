// Running time and boost gauge, at the top of the screen.

/** Once an image, after the camera. */
export function chronoHudMaj(): void {}

/** Once an image: pumps of the chain, or GO. */
export function updateGlideHud(): void {}
