// Look of a placed cloud: pale, without shadow, lit a little by itself against the night.
import { DoubleSide, type Material, MeshStandardMaterial, type Object3D } from 'three';
import { pourChaqueMesh } from '../../ride/modeles/models';

function enNuage(materiau: Material): Material {
  const mat = materiau.clone();
  mat.transparent = true;
  mat.opacity = 0.5;
  mat.depthWrite = false;
  mat.side = DoubleSide;
  if (mat instanceof MeshStandardMaterial) {
    mat.map = null;
    mat.color.set(0xe4ecfb);
    mat.emissive.set(0x8fa0c2);
    mat.emissiveIntensity = 0.5;
    mat.roughness = 1;
    mat.metalness = 0;
  }
  return mat;
}

/** Gives a copy of the cloud model its look; each cloud has materials of its own. */
export function cloudify(racine: Object3D): void {
  pourChaqueMesh(racine, (mesh) => {
    mesh.castShadow = mesh.receiveShadow = false;
    mesh.material = Array.isArray(mesh.material)
      ? mesh.material.map(enNuage)
      : enNuage(mesh.material);
  });
}
