// What far decor still shows: cells of trees change to a simpler form, then go.
import { BufferGeometry, ConeGeometry, InstancedMesh, type Material, type Vector3 } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { etatVue } from '../../render/scene/scene';

export const reglages = {
  /** Distance in metres, from the camera to a cell's edge, at which its trees become simple. */
  DECOR_DETAIL_M: 200,
  /** Distance at which a cell isn't drawn any more: trees are then 2 pixels high. */
  DECOR_PORTEE_M: 2800,
};

/** One map cell of decor, in the circle that holds its items. */
interface Cellule {
  pres: InstancedMesh[];
  /** Stands for the near form far away, and casts its shadow; without it the near form stays. */
  loin: InstancedMesh | null;
  centre: Vector3;
  r: number;
}

const cellules: Cellule[] = [];

/**
 * Two cones and a stake for a tree of this height and width whose foot stands at `bas`: 15
 * triangles. They fit inside the tree that they stand for, so both can be drawn at once.
 */
export function arbreLointain(bas: number, hauteur: number, largeur: number): BufferGeometry {
  const cone = (rayon: number, de: number, a: number) =>
    new ConeGeometry((rayon * largeur) / 2, (a - de) * hauteur, 6, 1, true)
      .translate(0, bas + ((de + a) / 2) * hauteur, 0)
      .toNonIndexed();
  // Driven deep into the ground: without it the shadow would not reach the tree's foot.
  const pieu = new ConeGeometry(0.024 * hauteur, 0.64 * hauteur, 3, 1, true)
    .rotateX(Math.PI)
    .translate(0, bas - 0.18 * hauteur, 0)
    .toNonIndexed();
  const formes = [cone(0.7, 0.1, 0.75), cone(0.43, 0.45, 1), pieu];
  return mergeGeometries(formes) ?? new BufferGeometry();
}

/** Takes in meshes that share their instances, once these are written, and shows them. */
export function ajouteCellule(
  pres: InstancedMesh[],
  formeLointaine?: { geo: BufferGeometry; mat: Material },
): void {
  for (const mesh of pres) mesh.computeBoundingSphere();
  const sphere = pres[0].boundingSphere!;
  let loin: InstancedMesh | null = null;
  if (formeLointaine) {
    loin = new InstancedMesh(formeLointaine.geo, formeLointaine.mat, 0);
    loin.instanceMatrix = pres[0].instanceMatrix;
    loin.count = pres[0].count;
    loin.boundingSphere = sphere.clone();
    loin.castShadow = pres[0].castShadow;
    loin.receiveShadow = true;
    for (const mesh of pres) mesh.castShadow = false;
    etatVue.scene.add(loin);
  }
  etatVue.scene.add(...pres);
  cellules.push({ pres, loin, centre: sphere.center, r: sphere.radius });
}

/** Gives each cell the form that its distance from the camera asks for; once an image. */
export function updateDecorLod(): void {
  const { x, z } = etatVue.camera.position;
  for (const { pres, loin, centre, r } of cellules) {
    const d = Math.hypot(centre.x - x, centre.z - z) - r;
    const visible = d < reglages.DECOR_PORTEE_M;
    const detail = visible && (!loin || d < reglages.DECOR_DETAIL_M);
    for (const mesh of pres) mesh.visible = detail;
    if (loin) loin.visible = visible;
  }
}
