// Metal, neon and glass of the sled. Neutral until the stars unlock them: the sled keeps its wood.
import type { Object3D } from 'three';

/** Lets the runners mirror the night. */
export function _habilleMetalLuge(_luge: Object3D): void {}

/** Adds the tubes under the runners. */
export function _addSledNeon(_luge: Object3D): void {}

/** Forgets what belonged to a sled that is gone. */
export function lugeAspectRaz(): void {}
