// The street lamp: which placed models are lamps, and the look of their lantern.
import { Box3, Color, type MeshStandardMaterial, type Object3D, Vector3 } from 'three';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { genre } from '../objets/genres';

/** Its model, under `assets/models/custom/`. */
export const LAMPADAIRE_FILE = 'Lamp-post.glb';
/** Scale at which the model stands in the world. */
export const LAMPADAIRE_ECHELLE = 0.28;

const TEINTE = new Color(0xffb25e);
const LANTERNE = /bulb|light|lamp|glass|sphere|emis|globe|vitre|lambert[24]/i;

export function estLampadaire(type: string): boolean {
  return genre(type).lampe === true;
}

/** Makes a lamp glow. It casts no shadow: its own light would fall into it. */
export function habilleLampadaire(lampe: Object3D): void {
  pourChaqueMesh(lampe, (mesh) => {
    mesh.castShadow = false;
    mesh.receiveShadow = true;
    for (const materiau of materiauxDe(mesh)) {
      const mat = materiau as MeshStandardMaterial;
      if (!LANTERNE.test(mat.name) || !mat.emissive) continue;
      mat.emissive.copy(TEINTE);
      mat.emissiveIntensity = 1.7;
      mat.toneMapped = false;
      mat.needsUpdate = true;
    }
  });
}

/** Middle of the lantern of a placed lamp, in the world; null when it has none. */
export function teteLampadaireMonde(lampe: Object3D): Vector3 | null {
  lampe.updateWorldMatrix(true, true);
  const boite = new Box3();
  pourChaqueMesh(lampe, (mesh) => {
    if (materiauxDe(mesh).some((mat) => LANTERNE.test(mat.name))) boite.expandByObject(mesh);
  });
  return boite.isEmpty() ? null : boite.getCenter(new Vector3());
}
