// Plain colours of several materials on the vertices of one shape: one draw call instead of many.
import {
  BufferAttribute,
  type BufferGeometry,
  type Color,
  type Mesh,
  type MeshStandardMaterial,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';

/** Gives all of a shape one colour. */
export function teinteUnie(geo: BufferGeometry, couleur: Color): BufferGeometry {
  const { count } = geo.getAttribute('position');
  const rvb = couleur.toArray();
  const couleurs = new Float32Array(3 * count);
  for (let k = 0; k < count; k++) couleurs.set(rvb, 3 * k);
  return geo.setAttribute('color', new BufferAttribute(couleurs, 3));
}

/** Flat shading works out the normals; a shape without any would need shadow programs of its own. */
function piece({ geometry, material }: Mesh, gardes: readonly string[]): BufferGeometry {
  const geo = geometry.index ? geometry.toNonIndexed() : geometry.clone();
  for (const nom of Object.keys(geo.attributes)) {
    if (!gardes.includes(nom)) geo.deleteAttribute(nom);
  }
  return teinteUnie(geo, (material as MeshStandardMaterial).color);
}

/** One shape of meshes with a skeleton in common. */
export function formePeaux(peaux: readonly Mesh[]): BufferGeometry {
  return mergeGeometries(
    peaux.map((p) => piece(p, ['position', 'normal', 'skinIndex', 'skinWeight'])),
  );
}

/** One shape of still meshes, where they stand in the world now. */
export function formeFixe(meshes: readonly Mesh[]): BufferGeometry {
  return mergeGeometries(
    meshes.map((m) => piece(m, ['position', 'normal']).applyMatrix4(m.matrixWorld)),
  );
}
