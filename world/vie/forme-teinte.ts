// Plain colours of several materials on the vertices of one shape: one draw call instead of many.
import { BufferAttribute, type BufferGeometry, type Mesh, type MeshStandardMaterial } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';

/** Flat shading works out the normals. */
function piece({ geometry, material }: Mesh, gardes: readonly string[]): BufferGeometry {
  const geo = geometry.index ? geometry.toNonIndexed() : geometry.clone();
  for (const nom of Object.keys(geo.attributes)) {
    if (!gardes.includes(nom)) geo.deleteAttribute(nom);
  }
  const { r, g, b } = (material as MeshStandardMaterial).color;
  const { count } = geo.getAttribute('position');
  const teintes = Float32Array.from({ length: 3 * count }, (_, i) => [r, g, b][i % 3]);
  return geo.setAttribute('color', new BufferAttribute(teintes, 3));
}

/** One shape of meshes with a skeleton in common. */
export function formePeaux(peaux: readonly Mesh[]): BufferGeometry {
  return mergeGeometries(peaux.map((p) => piece(p, ['position', 'skinIndex', 'skinWeight'])));
}

/** One shape of still meshes, where they stand in the world now. */
export function formeFixe(meshes: readonly Mesh[]): BufferGeometry {
  return mergeGeometries(meshes.map((m) => piece(m, ['position']).applyMatrix4(m.matrixWorld)));
}
