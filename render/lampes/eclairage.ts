// What all warm lights share.
import type { Texture } from 'three';
import { getSoftGlowTexture } from '../../world/neige/textures';

export function _glowTex(): Texture {
  return getSoftGlowTexture();
}
