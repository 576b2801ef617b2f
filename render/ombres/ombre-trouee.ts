// A shadow needs its caster's picture for the holes in it. The renderer hands it every picture, and a
// program of its own with it: a fifth of all shadow programs would be twins.
import { type Material, MeshDepthMaterial, MeshDistanceMaterial, type Texture } from 'three';

const images = new WeakMap<Material, Texture | null>();

/** Before the renderer, which makes its own shadow materials. */
export function ombresTroueesInstalle(): void {
  for (const { prototype } of [MeshDepthMaterial, MeshDistanceMaterial]) {
    Object.defineProperty(prototype, 'map', {
      configurable: true,
      get(this: Material) {
        return this.alphaTest > 0 ? images.get(this) : null;
      },
      set(this: Material, image: Texture | null) {
        images.set(this, image);
      },
    });
  }
}
