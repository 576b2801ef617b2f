// Draws furniture that stands all over the mountain by map cells, so that only what is near and in
// view costs anything.
import {
  type BufferAttribute,
  BufferGeometry,
  InstancedMesh,
  type Material,
  type Sphere,
} from 'three';
import { etatVue } from '../../etat/etat-vue';

/** Side of a cell in metres. */
const CASE_M = 700;
/** Distance from the camera at which a cell is no longer drawn: a pole is a tenth of a pixel wide. */
const PORTEE_M = 800;

const lots: InstancedMesh[] = [];

/** Cell of a coordinate in metres. The summit, where most pistes begin, lies in the middle of one. */
const caseDe = (m: number): number => Math.round(m / CASE_M);

/** Groups things by the cell in which they stand, x and z in metres. */
export function parCases<T extends { x: number; z: number }>(liste: readonly T[]): T[][] {
  const cases = new Map<string, T[]>();
  for (const p of liste) {
    const cle = `${caseDe(p.x)}_${caseDe(p.z)}`;
    const groupe = cases.get(cle);
    if (groupe) groupe.push(p);
    else cases.set(cle, [p]);
  }
  return [...cases.values()];
}

/** The same shape with room for values of its own for each copy. */
export function formePropre(
  forme: BufferGeometry,
  propres: Record<string, BufferAttribute>,
): BufferGeometry {
  const copie = new BufferGeometry().setIndex(forme.index);
  for (const [nom, attribut] of Object.entries({ ...forme.attributes, ...propres })) {
    copie.setAttribute(nom, attribut);
  }
  return copie;
}

/** A mesh for `n` copies, which the caller places before he calls `lotPose`. */
export function creeLot(nom: string, forme: BufferGeometry, mat: Material, n: number) {
  const lot = new InstancedMesh(forme, mat, n);
  lot.name = nom;
  lot.castShadow = lot.receiveShadow = true;
  lot.matrixAutoUpdate = false;
  return lot;
}

/** Draws a lot from now on; its copies may leave their places by `marge` metres. */
export function lotPose(lot: InstancedMesh, marge = 0): void {
  lot.computeBoundingSphere();
  lot.boundingSphere!.radius += marge;
  lots.push(lot);
  etatVue.scene.add(lot);
}

/** Draws a lot no more. */
export function lotRetire(lot: InstancedMesh): void {
  lots.splice(lots.indexOf(lot), 1);
  lot.removeFromParent();
  lot.dispose();
}

function loin({ center, radius }: Sphere): boolean {
  return center.distanceTo(etatVue.camera.position) > radius + PORTEE_M;
}

/** Each image: hides the cells that are too far to be seen. */
export function mobilierMaj(): void {
  for (const lot of lots) lot.visible = !loin(lot.boundingSphere!);
}
