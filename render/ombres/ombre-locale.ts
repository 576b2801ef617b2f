// When the shadow of a lamp or a fire is drawn again.
import type { LightShadow, WebGLRenderTarget } from 'three';

type Ombre = Pick<LightShadow, 'autoUpdate' | 'needsUpdate' | 'intensity'> & {
  map: WebGLRenderTarget | null;
};

/**
 * Each image, for one light: redraws its shadow every `cadence` turns while `active`. The light
 * keeps casting when it isn't, at strength 0, so that no material recompiles.
 */
export function majOmbreLocale(ombre: Ombre, active: boolean, cadence: number, tour: number): void {
  ombre.autoUpdate = false;
  ombre.intensity = active ? 1 : 0;
  if (!ombre.map || (active && tour % Math.max(1, cadence) === 0)) ombre.needsUpdate = true;
}
