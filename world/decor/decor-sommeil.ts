// Placed decor has ten thousand parts, and hardly any ever moves; still the scene works out the place
// of each anew on every image. What a lot draws sleeps: its parts are left out until somebody moves it.
import { Object3D } from 'three';
import { bougeRacine, estEnLot } from './decor-regroupe';

/**
 * What a sleeping object does on each image: nothing, unless its place was written. It then stands
 * there in the same image, and sleeps on.
 */
function sommeil(o: Object3D): Object3D['updateMatrixWorld'] {
  const { position, quaternion, scale } = o;
  const place = position.clone();
  const tour = quaternion.clone();
  const taille = scale.clone();
  return (force) => {
    // Most are out of view: whoever comes into it is looked at in the same image.
    if (!o.visible && !force) return;
    if (!position.equals(place) || !quaternion.equals(tour) || !scale.equals(taille)) {
      place.copy(position);
      tour.copy(quaternion);
      taille.copy(scale);
      bougeRacine(o);
    } else if (force) Object3D.prototype.updateMatrixWorld.call(o, true);
  };
}

const dort = (o: Object3D): boolean => Object.hasOwn(o, 'updateMatrixWorld');

/** Puts the still objects of the scene to sleep. */
export function endortDecor(scene: Object3D): void {
  // A scene that updates itself would wake all that it holds.
  scene.updateMatrix();
  scene.matrixAutoUpdate = false;
  for (const o of scene.children) {
    if (estEnLot(o) && !dort(o)) o.updateMatrixWorld = sommeil(o);
  }
}

/** Wakes them all. */
export function reveilleDecor(scene: Object3D): void {
  for (const o of scene.children) if (dort(o)) Reflect.deleteProperty(o, 'updateMatrixWorld');
}

export function endormis(scene: Object3D): number {
  return scene.children.filter(dort).length;
}
