// Makes the trees and boulders that are copied over the mountain. Without its model a tree is a
// simple cone pine and a boulder a heap of blocks, so that a missing file never leaves it bare.
import {
  ConeGeometry,
  CylinderGeometry,
  DodecahedronGeometry,
  Group,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
} from 'three';
import { cloneNatureModel, ROCK_KEYS, SIDE_TREE_KEYS } from '../../ride/modeles/models';
import { creeTirage } from '../../terrain/hauteurs/noise';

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

/** A tree of no set size: whoever plants it scales it to its height. A missing beech is a fir. */
export function buildSideWinterTree(cles: readonly string[] = SIDE_TREE_KEYS): Object3D {
  return cloneNatureModel(cles) ?? cloneNatureModel(SIDE_TREE_KEYS) ?? buildPineTree();
}

function buildBlocs(tire: () => number): Group {
  const amas = new Group();
  const pierre = new MeshStandardMaterial({ name: 'RocksStylized_M', flatShading: true });
  for (let n = 1 + Math.floor(3 * tire()); n > 0; n--) {
    const bloc = new Mesh(new DodecahedronGeometry(0.32 + 0.28 * tire()), pierre);
    bloc.scale.set(0.9 + 0.8 * tire(), 0.36 + 0.38 * tire(), 0.8 + 0.7 * tire());
    bloc.position.set(0.72 * (tire() - 0.5), 0.2, 0.68 * (tire() - 0.5));
    bloc.rotation.y = Math.PI * tire();
    amas.add(bloc);
  }
  return amas;
}

/**
 * A boulder with its snow, of no set size. `graine` chooses among the models `cles` and turns the
 * boulder, always alike; 0 leaves it as its first model lies.
 */
export function buildRockCluster(cles: readonly string[] = ROCK_KEYS, graine = 0): Object3D {
  const tire = creeTirage(graine);
  const choix = graine ? Math.floor(tire() * cles.length) % cles.length : 0;
  const modele = cloneNatureModel([cles[choix]]) ?? cloneNatureModel(cles) ?? buildBlocs(tire);
  modele.rotation.y = graine ? Math.PI * tire() : 0;
  return new Group().add(modele);
}
