// Makes the trees that are copied over the mountain. Without its model a tree is a simple cone
// pine, so that a missing file never leaves the mountain bare.
import {
  ConeGeometry,
  CylinderGeometry,
  Group,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
} from 'three';
import { cloneNatureModel, SIDE_TREE_KEYS } from '../../ride/modeles/models';

const PIN_CLAIR = 0x2f6b3a;
const PIN_SOMBRE = 0x1f4d2a;

function buildPineTree(): Group {
  const pin = new Group();
  const tronc = new Mesh(
    new CylinderGeometry(0.055, 0.075, 0.48, 6),
    new MeshStandardMaterial({ name: 'tronc', color: 0x281a13, roughness: 0.9 }),
  );
  tronc.position.y = 0.24;
  pin.add(tronc);
  for (const i of [0, 1, 2]) {
    const cone = new Mesh(
      new ConeGeometry(0.72 - 0.12 * i, 1.08, 7),
      new MeshStandardMaterial({
        color: i % 2 ? PIN_CLAIR : PIN_SOMBRE,
        roughness: 0.88,
        flatShading: true,
      }),
    );
    cone.position.y = 0.74 + 0.42 * i;
    pin.add(cone);
  }
  return pin;
}

/** A fir of no set size: whoever plants it scales it to its height. */
export function buildSideWinterTree(cles: readonly string[] = SIDE_TREE_KEYS): Object3D {
  return cloneNatureModel(cles) ?? buildPineTree();
}

/**
 * A boulder with its snow. One of the models `cles` is drawn; a seed turns it always alike, without
 * one it lies as chance has it. Neutral: no boulder.
 */
export function buildRockCluster(
  _echelle = 1,
  _cles: readonly string[] | null = null,
  _graineRot: number | null = null,
): Object3D | null {
  return null;
}
