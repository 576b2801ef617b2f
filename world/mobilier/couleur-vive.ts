// What must be read at night shows its colour without any light.
import type { Material } from 'three';
import { greffe } from '../../render/scene/greffe-cle';

/** Lets a material glow with this share of the colour that it has at each point. */
export function couleurVive(mat: Material, part: number): void {
  greffe(mat, `vive${part}`, (shader) => {
    shader.fragmentShader = shader.fragmentShader.replace(
      '#include <emissivemap_fragment>',
      `#include <emissivemap_fragment>
  totalEmissiveRadiance += ${part.toFixed(3)} * diffuseColor.rgb;`,
    );
  });
}
