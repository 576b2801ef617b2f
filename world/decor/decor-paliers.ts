// What far decor still shows.
import type { InstancedMesh, Vector3 } from 'three';
import { etatVue } from '../../render/scene/scene';

export const reglages = {
  /** Cells whose nearest item stands farther from the camera are not drawn, in metres. */
  DECOR_PORTEE_M: 1500,
};

/** The meshes of one map cell, with the circle that holds their items. */
interface Cellule {
  meshes: InstancedMesh[];
  centre: Vector3;
  r: number;
}

const cellules: Cellule[] = [];

/** Takes in meshes that share their instances, once these are written. */
export function ajouteCellule(meshes: InstancedMesh[]): void {
  for (const mesh of meshes) mesh.computeBoundingSphere();
  const { center, radius } = meshes[0].boundingSphere!;
  cellules.push({ meshes, centre: center, r: radius });
}

/** Shows the cells around the camera and hides the far ones; once an image. */
export function updateDecorLod(): void {
  const { x, z } = etatVue.camera.position;
  for (const { meshes, centre, r } of cellules) {
    const proche = Math.hypot(centre.x - x, centre.z - z) - r < reglages.DECOR_PORTEE_M;
    for (const mesh of meshes) mesh.visible = proche;
  }
}
