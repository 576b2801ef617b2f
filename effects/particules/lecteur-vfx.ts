// Plays particle effects by name. No effect is loaded yet.
import type { Object3D, Vector3 } from 'three';

export interface OptionsVfx {
  /** The effect follows this object; `pos` is then local. */
  parent?: Object3D;
  /** Seconds after which it is removed. */
  dur?: number;
  /** Turn about the vertical in radians. */
  yaw?: number;
}

/** Neutral: no effect is loaded. */
export function vfxLoaded(_name: string): boolean {
  return false;
}

/** Starts an effect; null when it isn't loaded. Neutral: no effect is loaded. */
export function playVfx(_name: string, _pos: Vector3, _opt?: OptionsVfx): Object3D | null {
  return null;
}

/** Neutral: no effect is loaded. */
export function updateVfx(_dt: number): void {}
