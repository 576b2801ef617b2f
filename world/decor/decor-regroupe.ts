// Draws placed decor in lots. A chalet alone is two dozen meshes; all that share a material are
// drawn at once, wherever they stand. The objects keep their place and their meshes, which are
// only hidden, so whoever measures or moves them needs to know nothing of lots.
import { BatchedMesh, type BufferGeometry, type Material, type Mesh, type Object3D } from 'three';
import { etatVue } from '../../render/scene/scene';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { editObjects } from '../objets/etat-objets';

/** Smaller families are drawn one by one. */
const MIN_LOT = 8;

const lots: BatchedMesh[] = [];
const caches: Mesh[] = [];
/** Where each hidden mesh is drawn. */
const places = new WeakMap<Mesh, { lot: BatchedMesh; id: number }>();

/** A lot draws one material and one layout of vertices, and casts a shadow as a whole. */
function famille(mesh: Mesh): string | null {
  const { material, geometry } = mesh;
  const particulier = mesh as Partial<Record<'isSkinnedMesh' | 'isInstancedMesh', boolean>>;
  if (particulier.isSkinnedMesh || particulier.isInstancedMesh) return null;
  // What shows through must be sorted object by object.
  if (Array.isArray(material) || material.transparent || material.alphaTest) return null;
  const forme = Object.keys(geometry.attributes).sort().join();
  return `${material.uuid} ${forme} ${geometry.index !== null} ${mesh.castShadow}`;
}

function creeLot(meshes: Mesh[]): BatchedMesh {
  const geometries = new Set(meshes.map((m) => m.geometry));
  let sommets = 0;
  let indices = 0;
  for (const g of geometries) {
    sommets += g.getAttribute('position').count;
    indices += g.index?.count ?? 0;
  }
  const lot = new BatchedMesh(meshes.length, sommets, indices, meshes[0].material as Material);
  const numeros = new Map<BufferGeometry, number>();
  for (const g of geometries) numeros.set(g, lot.addGeometry(g));
  for (const mesh of meshes) {
    const id = lot.addInstance(numeros.get(mesh.geometry)!);
    lot.setMatrixAt(id, mesh.matrixWorld);
    places.set(mesh, { lot, id });
  }
  lot.name = 'lot-decor';
  lot.sortObjects = false;
  lot.castShadow = meshes[0].castShadow;
  lot.receiveShadow = true;
  return lot;
}

function defait(): void {
  for (const mesh of caches) mesh.visible = true;
  for (const lot of lots) {
    lot.removeFromParent();
    lot.dispose();
  }
  caches.length = lots.length = 0;
}

/** Draws a placed object where it stands now. */
export function bougeRacine(root: Object3D): void {
  pourChaqueMesh(root, (mesh) => {
    const place = places.get(mesh);
    if (place && !mesh.visible) place.lot.setMatrixAt(place.id, mesh.matrixWorld);
  });
}

/**
 * Gathers the placed objects into lots, or gives them back. Call it when each stands in its last
 * place: a lot keeps the places that it finds.
 */
export function decorRegroupeBascule(actif = true): void {
  defait();
  if (!actif) return;
  const familles = new Map<string, Mesh[]>();
  for (const { root } of editObjects) {
    root.updateWorldMatrix(true, true);
    pourChaqueMesh(root, (mesh) => {
      const cle = famille(mesh);
      if (cle === null) return;
      const connue = familles.get(cle);
      if (connue) connue.push(mesh);
      else familles.set(cle, [mesh]);
    });
  }
  for (const meshes of familles.values()) {
    if (meshes.length < MIN_LOT) continue;
    const lot = creeLot(meshes);
    lots.push(lot);
    etatVue.scene.add(lot);
    for (const mesh of meshes) mesh.visible = false;
    caches.push(...meshes);
  }
}
