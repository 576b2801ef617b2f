// Metal, neon and glass of the sled, which the stars unlock.
import type { Object3D } from 'three';

/** Lets the runners mirror the night. Neutral: the metal of the model. */
export function _habilleMetalLuge(_luge: Object3D): void {}

/** Adds the tubes under the runners. Neutral: no neon. */
export function _addSledNeon(_luge: Object3D): void {}

/** Forgets what belonged to a sled that is gone. Neutral: nothing to forget. */
export function lugeAspectRaz(): void {}
