// A shadow needs its caster's picture for the holes in it. The renderer hands it every picture, and a
// program of its own with it: a fifth of all shadow programs would be twins.
import { type Material, MeshDepthMaterial, MeshDistanceMaterial, type Texture } from 'three';

const images = new WeakMap<Material, Texture | null>();

/** Once, before any shadow material is made. */
export function ombresTroueesInstalle(): void {
  for (const { prototype } of [MeshDepthMaterial, MeshDistanceMaterial]) {
    Object.defineProperty(prototype, 'map', {
      get(this: Material) {
        return this.alphaTest > 0 ? images.get(this) : null;
      },
      set(this: Material, image: Texture | null) {
        images.set(this, image);
      },
    });
  }
}
