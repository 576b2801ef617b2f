// Terraces around rock bars, and the mounds under relief rocks, as a layer of the ground.

export function reliefBarresSol(h: number, _u: number, _v: number, _metres = 5000): number {
  return h;
}
