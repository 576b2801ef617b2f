// A picture beside the game's own that holds what a screen would show.
import { SRGBColorSpace, WebGLRenderTarget } from 'three';

export function creeCibleEcran(w: number, h: number): WebGLRenderTarget {
  // The shaders write what a screen shows: by itself, the card would brighten it once more.
  const forme = { colorSpace: SRGBColorSpace, internalFormat: 'RGBA8' as const };
  const cible = new WebGLRenderTarget(w, h, { samples: 4, ...forme });
  // Drawn as for the screen, with the same programs: else the picture is dark, and all compile anew.
  return Object.assign(cible, { isXRRenderTarget: true });
}
