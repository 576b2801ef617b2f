// Placed decor has ten thousand parts, and hardly any ever moves; still the scene works out the place
// of each anew on every image. What a lot draws sleeps: it is left out until somebody asks for its
// place by himself, as whoever moves it does.
import { Object3D } from 'three';
import { estEnLot } from './decor-regroupe';

function dort(this: Object3D, force?: boolean): void {
  if (force) Object3D.prototype.updateMatrixWorld.call(this, true);
}

/** Puts the still objects of the scene to sleep. */
export function endortDecor(scene: Object3D): void {
  // A scene that updates itself would wake all that it holds.
  scene.updateMatrix();
  scene.matrixAutoUpdate = false;
  for (const o of scene.children) if (estEnLot(o)) o.updateMatrixWorld = dort;
}

/** Wakes them all. */
export function reveilleDecor(scene: Object3D): void {
  for (const o of scene.children) {
    if (o.updateMatrixWorld === dort) Reflect.deleteProperty(o, 'updateMatrixWorld');
  }
}

export function endormis(scene: Object3D): number {
  return scene.children.filter((o) => o.updateMatrixWorld === dort).length;
}
