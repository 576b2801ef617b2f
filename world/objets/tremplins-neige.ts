// Ramps stand in the light of the snow around them. Their own snow is the mountain's: it wears the same
// material, so that grooves, tracks, drifts and moon shadows run over it without a seam. What is wood
// only takes the ground's shadow.
import { BufferAttribute, type BufferGeometry, Color, type Matrix4, Mesh, Vector3 } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { enCarte } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { contrePente } from '../../render/ombres/galbe-sol';
import { applyOmbreSol, horizonLune } from '../../render/ombres/horizon-lune';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { partLune, solCouleur } from '../../terrain/dessin/couleur-sol';
import { hU } from '../../terrain/hauteurs/elevation';
import { estTremplin } from '../../terrain/objets/tremplin';
import { matiereEstNeige } from '../neige/neige-objets';

/** A little bluer than the snow around it, linear: by day one would see a ramp too late. */
const TEINTE = new Color().setRGB(0.82, 0.84, 1);

let neige: Mesh | null = null;

/**
 * Dresses all ramps anew. To be called when the placed objects stand in their last places, and before
 * lots are made of them.
 */
export function habilleTremplins(): void {
  const debut = performance.now();
  neige?.removeFromParent();
  neige?.geometry.dispose();
  neige = null;
  const formes: BufferGeometry[] = [];
  for (const { root, type } of editObjects) {
    if (!estTremplin(type)) continue;
    root.updateWorldMatrix(true, true);
    pourChaqueMesh(root, (mesh) => {
      if (etatVue.snowMat && materiauxDe(mesh).every(matiereEstNeige)) {
        formes.push(formeNeige(mesh));
        mesh.visible = false;
        mesh.userData.jamaisVu = true;
      } else ombre(mesh);
    });
  }
  if (formes.length === 0 || !etatVue.snowMat) return;
  neige = new Mesh(mergeGeometries(formes), etatVue.snowMat);
  neige.name = 'neige-tremplins';
  neige.castShadow = neige.receiveShadow = true;
  neige.layers.mask = etatVue.terrainMesh?.layers.mask ?? neige.layers.mask;
  neige.userData.faite_en_ms = performance.now() - debut;
  etatVue.scene.add(neige);
}

const _p = new Vector3();

/** Share of moonlight on the ground under each vertex of a shape that stands at `place`. */
function lumiereLune({ attributes }: BufferGeometry, place: Matrix4): BufferAttribute {
  const { position } = attributes;
  const lune = new Float32Array(position.count);
  for (let i = 0; i < lune.length; i++) {
    _p.fromBufferAttribute(position, i).applyMatrix4(place);
    const u = enCarte(_p.x);
    const v = enCarte(_p.z);
    lune[i] = partLune(hU(u, v), horizonLune(u, v));
  }
  return new BufferAttribute(lune, 1);
}

function ombre(mesh: Mesh): void {
  // Copies of a model share its vertices, but not their places.
  if (!mesh.userData.ombreTremplin) mesh.geometry = mesh.geometry.clone();
  mesh.userData.ombreTremplin = true;
  mesh.geometry.setAttribute('aLune', lumiereLune(mesh.geometry, mesh.matrixWorld));
  for (const mat of materiauxDe(mesh)) applyOmbreSol(mat);
}

/** Snow of a ramp as a piece of the terrain: in its frame, with all that its material reads. */
function formeNeige(mesh: Mesh): BufferGeometry {
  const geo = mesh.geometry.index ? mesh.geometry.toNonIndexed() : mesh.geometry.clone();
  const terrain = etatVue.terrainMesh?.geometry.attributes ?? {};
  for (const nom of Object.keys(geo.attributes)) {
    if (nom !== 'position' && nom !== 'normal') geo.deleteAttribute(nom);
  }
  const { count } = geo.attributes.position;
  for (const [nom, { itemSize }] of Object.entries(terrain)) {
    if (geo.hasAttribute(nom)) continue;
    geo.setAttribute(nom, new BufferAttribute(new Float32Array(count * itemSize), itemSize));
  }
  const { r, g, b } = solCouleur(new Color()).multiply(TEINTE);
  const couleurs = new Float32Array(3 * count);
  for (let k = 0; k < count; k++) couleurs.set([r, g, b], 3 * k);
  geo.setAttribute('color', new BufferAttribute(couleurs, 3));
  geo.setAttribute('aLune', lumiereLune(geo, mesh.matrixWorld));
  geo.applyMatrix4(mesh.matrixWorld);
  const { position, normal } = geo.attributes;
  const contre = new Float32Array(count);
  for (let k = 0; k < count; k++) {
    const [u, v] = [enCarte(position.getX(k)), enCarte(position.getZ(k))];
    contre[k] = contrePente(u, v, normal.getX(k), normal.getY(k), normal.getZ(k));
  }
  geo.setAttribute('aContre', new BufferAttribute(contre, 1));
  return geo;
}
