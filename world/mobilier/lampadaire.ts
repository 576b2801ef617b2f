// The street lamp: which placed models are lamps, and the look of their lantern.
import { Color, type MeshStandardMaterial, type Object3D } from 'three';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { genre } from '../objets/genres';

/** Its model, under `assets/models/custom/`. */
export const LAMPADAIRE_FILE = 'Lamp-post.glb';
/** Scale at which the model stands in the world. */
export const LAMPADAIRE_ECHELLE = 0.28;

const TEINTE = new Color(0xffe6b0);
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
      mat.emissiveIntensity = 3;
      mat.toneMapped = false;
      mat.needsUpdate = true;
    }
  });
}
