// Placed decor has ten thousand parts, and hardly any ever moves or draws itself; still the renderer
// looks at each of them in every image. What a lot draws sleeps: it is left out until somebody asks for
// its place by himself, as whoever moves it does.
import { Object3D } from 'three';
import { dortoir, estEnLot } from './decor-regroupe';

function dort(this: Object3D, force?: boolean): void {
  if (force) Object3D.prototype.updateMatrixWorld.call(this, true);
}

/** What is hidden gets its place once it shows. */
function placeVisibles(this: Object3D, force?: boolean): void {
  if (force) Object3D.prototype.updateMatrixWorld.call(this, true);
  else for (const o of this.children) if (o.visible) o.updateMatrixWorld();
}

/** Nothing of it will ever show but by a lot. */
function sansRien(o: Object3D): boolean {
  const simple = o.type === 'Group' || o.type === 'Object3D' || o.userData.jamaisVu === true;
  return simple && o.children.every(sansRien);
}

/** Puts the still objects of the scene to sleep. */
export function endortDecor(scene: Object3D): void {
  // Everybody stands where others may look for him, seen or not.
  scene.updateMatrixWorld(true);
  scene.updateMatrixWorld = placeVisibles;
  dortoir.updateMatrixWorld = dort;
  for (const o of scene.children.filter(estEnLot)) {
    if (sansRien(o)) dortoir.add(o);
    else o.updateMatrixWorld = dort;
  }
  if (dortoir.children.length) scene.add(dortoir);
}

/** Wakes them all. */
export function reveilleDecor(scene: Object3D): void {
  Reflect.deleteProperty(scene, 'updateMatrixWorld');
  scene.add(...dortoir.children);
  for (const o of scene.children) {
    if (o.updateMatrixWorld === dort) Reflect.deleteProperty(o, 'updateMatrixWorld');
  }
}

export function endormis(scene: Object3D): number {
  const seuls = scene.children.filter((o) => o !== dortoir && o.updateMatrixWorld === dort);
  return seuls.length + dortoir.children.length;
}
