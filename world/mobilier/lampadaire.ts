// The street lamp: which placed models are lamps, and the look of their lantern.
import {
  Box3,
  BufferAttribute,
  type BufferGeometry,
  InstancedMesh,
  type IUniform,
  Matrix4,
  type Mesh,
  MeshStandardMaterial,
  type Object3D,
  Quaternion,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { LUMIERE_LAMPADAIRE } from '../../render/lampes/flaques';
import { greffe } from '../../render/scene/greffe-cle';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { genre } from '../../terrain/objets/genres';
import { teinteUnie } from '../vie/forme-teinte';

/** Its model, under `assets/models/custom/`. */
export const LAMPADAIRE_FILE = 'Lamp-post.glb';
/** Scale at which the model stands in the world. */
export const LAMPADAIRE_ECHELLE = 0.28;

/** Light of a lantern. */
const TEINTE = LUMIERE_LAMPADAIRE.lanterne;
const INTENSITE = 1.7;
const LANTERNE = /bulb|light|lamp|glass|sphere|emis|globe|vitre|lambert[24]/i;

const estLanterne = (mesh: Mesh): boolean =>
  materiauxDe(mesh).some((mat) => LANTERNE.test(mat.name));

export function estLampadaire(type: string): boolean {
  return genre(type).lampe === true;
}

/** Makes a lamp glow. Its glass lets the moon through, its post doesn't. */
export function habilleLampadaire(lampe: Object3D): void {
  pourChaqueMesh(lampe, (mesh) => {
    mesh.castShadow = !estLanterne(mesh);
    mesh.receiveShadow = true;
    for (const materiau of materiauxDe(mesh)) {
      const mat = materiau as MeshStandardMaterial;
      if (!LANTERNE.test(mat.name) || !mat.emissive) continue;
      mat.emissive.copy(TEINTE);
      mat.emissiveIntensity = INTENSITE;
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
    if (estLanterne(mesh)) boite.expandByObject(mesh);
  });
  return boite.isEmpty() ? null : boite.getCenter(new Vector3());
}

/** Foot of a lamp in metres of the world. */
export interface PlaceLampadaire {
  x: number;
  y: number;
  z: number;
  yaw?: number;
  scale?: number;
}

/** Lamps drawn at once, whose lanterns burn together. */
export interface LotLampadaires {
  mesh: InstancedMesh;
  /** From a lamp's foot up to its lantern, in metres. */
  hauteurTete: number;
  allume(on: boolean): void;
}

/** The whole model in one shape that stands on 0, with a mark on its lantern. */
function fusionne(modele: Object3D): BufferGeometry {
  const pieces: BufferGeometry[] = [];
  modele.updateMatrixWorld(true);
  pourChaqueMesh(modele, (mesh) => {
    const source = mesh.geometry.index ? mesh.geometry.toNonIndexed() : mesh.geometry.clone();
    const piece = source.applyMatrix4(mesh.matrixWorld);
    for (const nom of Object.keys(piece.attributes)) {
      if (nom !== 'position' && nom !== 'normal') piece.deleteAttribute(nom);
    }
    const { count } = piece.getAttribute('position');
    const { color } = materiauxDe(mesh)[0] as MeshStandardMaterial;
    const lanterne = new Float32Array(count).fill(estLanterne(mesh) ? 1 : 0);
    teinteUnie(piece, color);
    piece.setAttribute('aLanterne', new BufferAttribute(lanterne, 1));
    pieces.push(piece);
  });
  const forme = mergeGeometries(pieces);
  forme.computeBoundingBox();
  return forme.translate(0, -forme.boundingBox!.min.y, 0);
}

function matiereInstanciee(uAllume: IUniform<number>): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({
    vertexColors: true,
    roughness: 0.92,
    metalness: 0.02,
    flatShading: true,
  });
  greffe(mat, 'lanterne', (shader) => {
    shader.uniforms.uAllume = uAllume;
    shader.uniforms.uLueur = { value: TEINTE.clone().multiplyScalar(INTENSITE) };
    shader.vertexShader = `attribute float aLanterne;\nvarying float vLanterne;\n${shader.vertexShader.replace(
      '#include <begin_vertex>',
      '#include <begin_vertex>\n  vLanterne = aLanterne;',
    )}`;
    shader.fragmentShader = `uniform float uAllume;\nuniform vec3 uLueur;\nvarying float vLanterne;\n${shader.fragmentShader.replace(
      '#include <emissivemap_fragment>',
      '#include <emissivemap_fragment>\n  totalEmissiveRadiance += uLueur * vLanterne * uAllume;',
    )}`;
  });
  return mat;
}

/** Many lamps in one draw call, their lanterns dark; `modele` is the street lamp's file. */
export function instancieLampadaires(
  modele: Object3D,
  places: readonly PlaceLampadaire[],
): LotLampadaires {
  const uAllume = { value: 0 };
  const mesh = new InstancedMesh(fusionne(modele), matiereInstanciee(uAllume), places.length);
  const haut = new Vector3(0, 1, 0);
  const cap = new Quaternion();
  places.forEach(({ x, y, z, yaw = 0, scale = 1 }, i) => {
    const taille = new Vector3().setScalar(LAMPADAIRE_ECHELLE * scale);
    cap.setFromAxisAngle(haut, yaw);
    mesh.setMatrixAt(i, new Matrix4().compose(new Vector3(x, y, z), cap, taille));
  });
  mesh.receiveShadow = true;
  const tete = teteLampadaireMonde(modele)?.y ?? 0;
  return {
    mesh,
    hauteurTete: tete * LAMPADAIRE_ECHELLE,
    allume(on) {
      uAllume.value = on ? 1 : 0;
    },
  };
}
