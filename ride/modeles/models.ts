// Models that stand on the mountain by the thousand: each is loaded once, set on its foot, then
// copied. Copies share geometry and materials.

import {
  Box3,
  Group,
  type Material,
  type Mesh,
  type Object3D,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  Vector3,
} from 'three';
import { clampv } from '../../commun/calcul';
import { construitGlb, litConteneurGlb } from './glb-parser';
import { requeteGlb } from './glb-requete';

/** The fir. */
export const SIDE_TREE_KEYS: readonly string[] = ['TreeWinter15'];
/** Boulders of the pack. */
export const ROCK_KEYS: readonly string[] = ['03', '04', '05', '08', '09', '11'].map(
  (n) => `RockStylized${n}`,
);

/** Model file of each nature model. A new one gets a row here. */
export const NATURE_MODEL_URLS: Record<string, string> = {
  TreeWinter15: './assets/models/game/trees/sapin.glb',
  HetreTest: './assets/models/custom/hetre.glb',
  HerbeBlanche: './assets/models/game/Others/Herbe-blanche.glb',
  ...Object.fromEntries(
    ROCK_KEYS.map((cle) => [
      cle,
      `./assets/models/custom/Rochers/rock-stylized-${cle.slice(-2)}.glb`,
    ]),
  ),
};

/** Picture that all materials of a model share, where it has one beside its file. */
export const MODEL_TEXTURE_URLS: Record<string, string | null> = {};

const maitres = new Map<string, Group>();
const enCours = new Map<string, Promise<Group | null>>();
const textures = new Map<string, Promise<Texture | null>>();

/** Loads every nature model; ends when all have settled, and never fails. */
export async function preloadNatureModels(): Promise<void> {
  await Promise.all(
    Object.entries(NATURE_MODEL_URLS).map(([cle, chemin]) => loadNatureModel(cle, chemin)),
  );
}

/** The model itself, not a copy; null when it can't be had, and the next call tries again. */
export function loadNatureModel(cle: string, chemin: string): Promise<Group | null> {
  const maitre = maitres.get(cle);
  if (maitre) return Promise.resolve(maitre);
  let attente = enCours.get(cle);
  if (!attente) {
    attente = charge(cle, chemin).catch((e) => {
      console.warn(e);
      return null;
    });
    enCours.set(cle, attente);
    void attente.then(() => enCours.delete(cle));
  }
  return attente;
}

async function charge(cle: string, chemin: string): Promise<Group> {
  const reponse = await requeteGlb(chemin);
  if (!reponse.ok) throw new Error(`Cannot load ${chemin}`);
  const modele = await parseMinimalGlb(await reponse.arrayBuffer(), {
    externalTextureUrl: MODEL_TEXTURE_URLS[cle],
  });
  const maitre = normalizeNatureModel(modele);
  maitres.set(cle, maitre);
  return maitre;
}

/** Reads a model for the library: meshes keep their names, cast and receive shadows. */
export async function parseMinimalGlb(
  octets: ArrayBuffer,
  options: { externalTextureUrl?: string | null } = {},
): Promise<Group> {
  const glb = litConteneurGlb(octets, ' file');
  const url = options.externalTextureUrl;
  return construitGlb(glb, {
    bibliotheque: true,
    textureExterne: url ? await loadExternalTexture(url) : null,
  });
}

/** Picture beside a model, asked for once per run; null when it can't be had. */
export function loadExternalTexture(chemin: string): Promise<Texture | null> {
  let attente = textures.get(chemin);
  if (!attente) {
    attente = new TextureLoader().loadAsync(chemin).then(
      (texture) => {
        texture.colorSpace = SRGBColorSpace;
        texture.flipY = false;
        return texture;
      },
      () => null,
    );
    textures.set(chemin, attente);
  }
  return attente;
}

const _boite = new Box3();
const _taille = new Vector3();
const _centre = new Vector3();

/** Puts a model in a group whose origin is the middle of its foot. */
function normalizeNatureModel(modele: Group): Group {
  modele.updateMatrixWorld(true);
  _boite.setFromObject(modele, true);
  _boite.getSize(_taille);
  _boite.getCenter(_centre);
  modele.position.set(-_centre.x, -_boite.min.y, -_centre.z);
  const groupe = new Group();
  groupe.add(modele);
  groupe.userData.normalizedHeight = Math.max(_taille.y, 0.001);
  return groupe;
}

/** Calls `fait` with every mesh under an object, itself included. */
export function pourChaqueMesh(objet: Object3D, fait: (mesh: Mesh) => void): void {
  objet.traverse((o) => {
    if ((o as Mesh).isMesh) fait(o as Mesh);
  });
}

/** The materials of a mesh as a list, whether it has one or several. */
export function materiauxDe(mesh: Mesh): Material[] {
  return Array.isArray(mesh.material) ? mesh.material : [mesh.material];
}

function rendOpaque(materiau: Material): void {
  if (!materiau.transparent && materiau.opacity === 1) return;
  materiau.transparent = false;
  materiau.opacity = 1;
  materiau.depthWrite = true;
  materiau.alphaTest = 0;
  materiau.needsUpdate = true;
}

/** Copy of one loaded model among `cles`, or null when none of them is there. */
export function cloneNatureModel(cles: readonly string[]): Group | null {
  const presentes = cles.filter((cle) => maitres.has(cle));
  if (!presentes.length) return null;
  const cle = presentes[Math.floor(Math.random() * presentes.length)];
  const copie = maitres.get(cle)!.clone(true);
  pourChaqueMesh(copie, (mesh) => {
    mesh.castShadow = mesh.receiveShadow = true;
    // Drawn by the thousand, trees and rocks can't afford to be sorted.
    if (/^(TreeWinter|RockStylized)/.test(cle)) materiauxDe(mesh).forEach(rendOpaque);
  });
  return copie;
}

/** Scales a nature model to `hauteur` metres. */
export function scaleModelToHeight(modele: Object3D, hauteur: number): void {
  const h: unknown = modele.userData.normalizedHeight;
  modele.scale.setScalar(hauteur / Math.max(typeof h === 'number' ? h : 1, 0.001));
}

/** Scales a model of a pack whose models share one unit. */
export function scaleModelByPack(modele: Object3D, echellePack: number, facteur = 1): void {
  modele.scale.setScalar(echellePack * facteur);
}

/** Size of an object's box in the world. */
export function measureObjectSize(objet: Object3D): Vector3 {
  objet.updateWorldMatrix(true, true);
  return _boite.setFromObject(objet, true).getSize(new Vector3());
}

/** Half-sizes of what an object stops on the ground, kept near the expected ones. */
export function obstacleFootprintFromObject(
  objet: Object3D,
  attenduX: number,
  attenduZ: number,
): { radiusX: number; radiusZ: number } {
  const taille = measureObjectSize(objet);
  return {
    radiusX: clampv(0.44 * taille.x, 0.55 * attenduX, Math.max(attenduX, 1.35)),
    radiusZ: clampv(0.44 * taille.z, 0.55 * attenduZ, Math.max(attenduZ, 1.15)),
  };
}

/** How far to lift an object so that its lowest point sits `enfonce` below the ground. */
export function groundOffsetFromBounds(objet: Object3D, enfonce = 0.012): number {
  objet.updateWorldMatrix(true, true);
  return -_boite.setFromObject(objet, true).min.y - enfonce;
}
