// Placed decor has ten thousand parts, and hardly any ever moves or draws itself; still the renderer
// looks at each of them in every image. What a lot draws sleeps: it is left out until somebody writes
// its place, or asks for it by himself.
import { Object3D, type Quaternion, type Vector3 } from 'three';
import { bougeRacine, dortoir, estEnLot } from './decor-regroupe';

/** A sleeper, and the place in which it lay down. */
interface Dormeur {
  o: Object3D;
  position: Vector3;
  quaternion: Quaternion;
  scale: Vector3;
}

const dormeurs: Dormeur[] = [];

function couche(o: Object3D): void {
  const { position, quaternion, scale } = o;
  const ici = { position: position.clone(), quaternion: quaternion.clone(), scale: scale.clone() };
  dormeurs.push({ o, ...ici });
}

/** For authors: how often a sleeper was moved. Whoever moves in each image had better not sleep. */
export const sommeilEtat = { reveils: 0 };

/** Whoever was moved is drawn in his new place at once, and sleeps on there. */
function suit({ o, position, quaternion, scale }: Dormeur): void {
  const la = o.position.equals(position) && o.quaternion.equals(quaternion);
  if (la && o.scale.equals(scale)) return;
  sommeilEtat.reveils++;
  position.copy(o.position);
  quaternion.copy(o.quaternion);
  scale.copy(o.scale);
  bougeRacine(o);
}

function dort(this: Object3D, force?: boolean): void {
  if (force) Object3D.prototype.updateMatrixWorld.call(this, true);
}

/** What is hidden gets its place once it shows. */
function placeVisibles(this: Object3D, force?: boolean): void {
  if (force) Object3D.prototype.updateMatrixWorld.call(this, true);
  else for (const o of this.children) if (o.visible) o.updateMatrixWorld();
  for (const dormeur of dormeurs) if (dormeur.o.visible) suit(dormeur);
}

/** Nothing of it will ever show but by a lot. */
function sansRien(o: Object3D): boolean {
  const simple = o.type === 'Group' || o.type === 'Object3D' || o.userData.jamaisVu === true;
  return simple && o.children.every(sansRien);
}

/** Puts the still objects of the scene to sleep. */
export function endortDecor(scene: Object3D): void {
  // Lots that were made anew have woken all.
  if (!endormis(scene)) dormeurs.length = 0;
  // Everybody stands where others may look for him, seen or not.
  scene.updateMatrixWorld(true);
  scene.updateMatrixWorld = placeVisibles;
  dortoir.updateMatrixWorld = dort;
  for (const o of scene.children.filter(estEnLot)) {
    if (o.updateMatrixWorld !== dort) couche(o);
    if (sansRien(o)) dortoir.add(o);
    o.updateMatrixWorld = dort;
  }
  if (dortoir.children.length) scene.add(dortoir);
}

/** Wakes them all. */
export function reveilleDecor(scene: Object3D): void {
  Reflect.deleteProperty(scene, 'updateMatrixWorld');
  for (const { o } of dormeurs) {
    Reflect.deleteProperty(o, 'updateMatrixWorld');
    if (o.parent === dortoir) scene.add(o);
  }
  dormeurs.length = 0;
}

export function endormis(scene: Object3D): number {
  const seuls = scene.children.filter((o) => o !== dortoir && o.updateMatrixWorld === dort);
  return seuls.length + dortoir.children.length;
}
