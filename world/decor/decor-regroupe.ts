// Draws placed decor in lots. A chalet alone is two dozen meshes of ten colours; all that is dressed
// alike is drawn at once, whatever its colour and wherever it stands. The objects keep their place
// and their meshes, which are only hidden, so whoever measures or moves them needs to know nothing
// of lots.
import {
  BatchedMesh,
  Box3,
  type BufferGeometry,
  type Camera,
  Frustum,
  Group,
  type Material,
  Matrix4,
  type Mesh,
  MeshDepthMaterial,
  MeshDistanceMaterial,
  MeshStandardMaterial,
  type Object3D,
  type Scene,
  Sphere,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { longueur } from '../../commun/calcul';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { sansOcclusion } from '../../render/ombres-cuites/ciel-objets';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { solCacheBoule, solCacheVue } from '../../terrain/dessin/sol-cache';
import { genre } from '../../terrain/objets/genres';
import { ARCHE_TYPE } from '../objets/arche-depart';
import { reglages as reglagesAssise } from '../objets/assise-objets';
import { teinteUnie } from '../vie/forme-teinte';
import { reglages as reglagesPaliers } from './decor-paliers';
import { reglages as reglagesSapins } from './sapins-registre';

export const reglages = {
  /** Size on the screen in pixels below which an object is hidden, and the farthest that any shows. */
  EDIT_CULL_PX: 3.2,
  EDIT_CULL_MAX: 2200,
  /** Metres from the camera within which an object stays: its shadow may fall into view. */
  EDIT_OMBRE_M: 90,
};

/** What stands alone draws itself. */
const MIN_LOT = 2;
/** An object on the verge of vanishing must not blink. */
const HYSTERESE = 0.88;

/** What moves draws itself, by the names of models and of their parts. */
const MOBILE =
  /rider|lugeur|sled|luge|ghost|fantome|jalon|croix|balise|oriflamme|fanion|guirlande|tronc|dameuse|manche|biche|chien|renard|lapin|husky|loup|aigle/i;

/**
 * What draws the shadows of lots, from the moon and from the fire, for each side, with a picture or
 * without, and with holes or without. The common ones would be prepared anew whenever another kind
 * of lot follows.
 */
const ombres = new Map<string, [MeshDepthMaterial, MeshDistanceMaterial]>();

function ombreDe(mat: Material): [MeshDepthMaterial, MeshDistanceMaterial] {
  const cle = `${mat.side} ${estUni(mat)} ${mat.alphaTest > 0}`;
  const connue = ombres.get(cle) ?? [new MeshDepthMaterial(), new MeshDistanceMaterial()];
  ombres.set(cle, connue);
  return connue;
}

/** Meshes of one object that are dressed alike. */
interface Membre {
  root: Object3D;
  meshes: Mesh[];
}

/** One of the members of a lot. */
export interface Entree {
  lot: BatchedMesh;
  id: number;
}

/**
 * The shadow of a fire has six views, and few members stand in each: here every view has its own list,
 * or all lots were drawn in all of them.
 */
class Lot extends BatchedMesh {
  // Named one by one: gathered, they would be a new list in each image.
  override onBeforeShadow(
    renderer: WebGLRenderer,
    objet: Scene,
    camera: Camera,
    vue: Camera,
    forme: BufferGeometry,
    matiere: Material,
    groupe: Group,
  ): void {
    // Whoever draws everything once wants it in view.
    const feu = this.frustumCulled && 'isPerspectiveCamera' in vue;
    this.perObjectFrustumCulled = feu;
    super.onBeforeShadow(renderer, objet, camera, vue, forme, matiere, groupe);
    this.perObjectFrustumCulled = false;
    // The next view needs the whole list again.
    if (feu) (this as unknown as { _visibilityChanged: boolean })._visibilityChanged = true;
  }
}

const lots: BatchedMesh[] = [];
const caches: Mesh[] = [];
/** Holds what lots draw while it sleeps: the renderer passes by all of it at once. */
export const dortoir = new Group();
dortoir.visible = false;
/** Where each object is drawn. */
const entrees = new Map<Object3D, Entree[]>();

/** Plain colours differ by their vertices; a picture needs a lot of its own. */
function estUni(mat: Material): mat is MeshStandardMaterial {
  return mat instanceof MeshStandardMaterial && !mat.map;
}

/** A lot draws one dressing and one layout of vertices, and casts a shadow as a whole. */
function famille(mesh: Mesh): string | null {
  const { material, geometry } = mesh;
  const ombre = `${mesh.castShadow} ${mesh.userData.sansLune}`;
  if ('isSkinnedMesh' in mesh || 'isInstancedMesh' in mesh || MOBILE.test(mesh.name)) return null;
  // What shows through must be sorted object by object.
  if (Array.isArray(material) || material.transparent) return null;
  if (!estUni(material)) {
    return `${material.uuid} ${Object.keys(geometry.attributes).sort()} ${ombre}`;
  }
  const { roughness, metalness, side, flatShading, emissive, emissiveIntensity, userData } =
    material;
  const { moonSheenVal, coiffe, givre, _emNuit = emissiveIntensity } = userData;
  // By day nothing glows, and what differs at night must not share a lot.
  const lueur = emissive.toArray().map((e) => e * _emNuit);
  const neige = [moonSheenVal, coiffe, givre];
  const aspect = [roughness, metalness, side, flatShading, lueur, neige, ombre];
  return `${aspect} ${material.customProgramCacheKey()}`;
}

const _relatif = new Matrix4();
/** Copies of a model share one geometry. */
const formes = new Map<string, BufferGeometry>();

/** One geometry for all meshes of a member, in the frame of its object. */
function formeDe({ root, meshes }: Membre): BufferGeometry {
  const inverse = root.matrixWorld.clone().invert();
  const places = meshes.map((m) => _relatif.multiplyMatrices(inverse, m.matrixWorld).clone());
  const cle = meshes
    .map(({ geometry }, i) => `${geometry.id}:${places[i].elements.map((e) => e.toFixed(3))}`)
    .join();
  let forme = formes.get(cle);
  if (!forme) {
    forme = mergeGeometries(meshes.map((mesh, i) => piece(mesh, places[i])));
    formes.set(cle, forme);
  }
  return forme;
}

/** What plain colours read of a vertex; wooden ramps know the ground's shadow. */
const LUS = ['position', 'normal', 'aLune', 'aOccl'];

function piece({ geometry, material }: Mesh, place: Matrix4): BufferGeometry {
  const geo = geometry.index ? geometry.toNonIndexed() : geometry.clone();
  geo.applyMatrix4(place);
  sansOcclusion(geo);
  if (!estUni(material as Material)) return geo;
  for (const nom of Object.keys(geo.attributes)) {
    if (!LUS.includes(nom)) geo.deleteAttribute(nom);
  }
  return teinteUnie(geo, (material as MeshStandardMaterial).color);
}

/** Material of a lot: its members' own when they have one colour, else the same in white. */
function matiereDe(membres: readonly Membre[]): Material {
  const matieres = membres.flatMap(({ meshes }) => meshes.map((m) => m.material as Material));
  const [premiere] = matieres;
  if (!estUni(premiere)) return premiere;
  const { color, name, roughness, metalness, side, flatShading, emissive, emissiveIntensity } =
    premiere;
  if (matieres.every((m) => (m as MeshStandardMaterial).color.equals(color))) return premiere;
  const blanche = new MeshStandardMaterial({
    name,
    roughness,
    metalness,
    side,
    flatShading,
    emissive,
    emissiveIntensity,
    vertexColors: true,
  });
  blanche.onBeforeCompile = premiere.onBeforeCompile;
  const cle = premiere.customProgramCacheKey();
  blanche.customProgramCacheKey = () => cle;
  return blanche;
}

function creeLot(membres: readonly Membre[]): BatchedMesh {
  const geometries = membres.map(formeDe);
  const distinctes = [...new Set(geometries)];
  const sommets = distinctes.reduce((n, g) => n + g.getAttribute('position').count, 0);
  const lot = new Lot(membres.length, sommets, 0, matiereDe(membres));
  const numeros = new Map(distinctes.map((g) => [g, lot.addGeometry(g)]));
  membres.forEach(({ root }, i) => {
    const id = lot.addInstance(numeros.get(geometries[i])!);
    lot.setMatrixAt(id, root.matrixWorld);
    if (!root.visible) lot.setVisibleAt(id, false);
    const connues = entrees.get(root);
    if (connues) connues.push({ lot, id });
    else entrees.set(root, [{ lot, id }]);
  });
  [lot.customDepthMaterial, lot.customDistanceMaterial] = ombreDe(lot.material as Material);
  lot.name = 'lot-decor';
  // Who shows is decided once for all views: the list is sent to the card only when it changes.
  lot.sortObjects = lot.perObjectFrustumCulled = false;
  lot.userData.montres = membres.filter(({ root }) => root.visible).length;
  lot.visible = lot.userData.montres > 0;
  const [{ castShadow, userData }] = membres[0].meshes;
  lot.castShadow = castShadow;
  lot.userData.sansLune = userData.sansLune;
  lot.receiveShadow = true;
  return lot;
}

/** Whether lots draw this object, which then stands still. */
export function estEnLot(root: Object3D): boolean {
  return entrees.has(root);
}

/** What lots draw of this object. */
export function entreesDe(root: Object3D): readonly Entree[] {
  return entrees.get(root) ?? [];
}

/** The object that a lot draws as its number `id`. */
export function racineEnLot(lot: Object3D, id: number): Object3D | undefined {
  for (const [root, siennes] of entrees) {
    if (siennes.some((entree) => entree.lot === lot && entree.id === id)) return root;
  }
  return undefined;
}

/** Shows or hides an object, also where lots draw it. */
export function montreRacine(root: Object3D, visible: boolean): void {
  root.visible = visible;
  for (const entree of entreesDe(root)) montreEntree(entree, visible);
}

/** A lot of which nothing shows isn't drawn at all. */
function montreEntree({ lot, id }: Entree, visible: boolean): void {
  if (lot.getVisibleAt(id) === visible) return;
  lot.setVisibleAt(id, visible);
  lot.userData.montres += visible ? 1 : -1;
  lot.visible = lot.userData.montres > 0;
}

/** Do lots draw the placed objects? */
export const lotsFaits = (): boolean => lots.length > 0;

/** Lets each object draw itself for the time of `fait`, as without lots. */
export function sansLots<T>(fait: () => T): T {
  const montre = (seuls: boolean): void => {
    for (const lot of lots) lot.visible = !seuls && lot.userData.montres > 0;
    for (const mesh of caches) mesh.visible = seuls;
    dortoir.visible = seuls;
  };
  montre(true);
  try {
    return fait();
  } finally {
    montre(false);
  }
}

function defait(): void {
  for (const mesh of caches) {
    mesh.visible = true;
    mesh.userData.jamaisVu = false;
  }
  // Awake again, should they sleep.
  if (dortoir.children.length) etatVue.scene.add(...dortoir.children);
  for (const root of entrees.keys()) Reflect.deleteProperty(root, 'updateMatrixWorld');
  for (const lot of lots) {
    lot.removeFromParent();
    lot.dispose();
  }
  caches.length = lots.length = 0;
  entrees.clear();
  formes.clear();
}

/** Still objects that no edit file places, drawn in lots all the same. */
export const racinesFixes: Object3D[] = [];

/** Adds such objects; they may arrive before the placed ones or after them. */
export function poseFixes(roots: readonly Object3D[]): void {
  racinesFixes.push(...roots);
  if (lots.length) regroupe(roots);
}

/**
 * Gathers the placed objects into lots, or gives them back. Call it when each stands in its last
 * place: a lot keeps the places that it finds.
 */
export function decorRegroupeBascule(actif = true): void {
  defait();
  if (!actif) return;
  // Types without a model of their own build themselves, and may move.
  const fixes = editObjects.filter(
    ({ type }) => /^(glb:|tree$|rock$|streetlamp|filet$)/.test(type) && !MOBILE.test(type),
  );
  regroupe([...fixes.map(({ root }) => root), ...racinesFixes]);
}

function regroupe(roots: readonly Object3D[]): void {
  const familles = new Map<string, Map<Object3D, Membre>>();
  for (const root of roots) {
    root.updateWorldMatrix(true, true);
    pourChaqueMesh(root, (mesh) => {
      const cle = mesh.visible ? famille(mesh) : null;
      if (cle === null) return;
      const membres = familles.get(cle) ?? new Map<Object3D, Membre>();
      familles.set(cle, membres);
      const membre = membres.get(root);
      if (membre) membre.meshes.push(mesh);
      else membres.set(root, { root, meshes: [mesh] });
    });
  }
  for (const membres of familles.values()) {
    if (membres.size < MIN_LOT) continue;
    const lot = creeLot([...membres.values()]);
    lots.push(lot);
    etatVue.scene.add(lot);
    for (const { meshes } of membres.values()) {
      for (const mesh of meshes) {
        mesh.visible = false;
        mesh.userData.jamaisVu = true;
      }
      caches.push(...meshes);
    }
  }
}

/** Draws a placed object where it stands now; false when it draws itself. */
export function bougeRacine(root: Object3D): boolean {
  const siennes = entrees.get(root);
  if (!siennes) return false;
  root.updateWorldMatrix(true, true);
  for (const { lot, id } of siennes) lot.setMatrixAt(id, root.matrixWorld);
  return true;
}

/** No longer draws an object that has been taken away. */
export function retireRacine(root: Object3D): void {
  for (const entree of entreesDe(root)) montreEntree(entree, false);
  entrees.delete(root);
}

const _boite = new Box3();

function mesure({ root, type }: recObjet): NonNullable<recObjet['emprise']> {
  const { min, max } = _boite.setFromObject(root);
  const long = min.x > max.x ? 0 : min.distanceTo(max);
  // A grove that thinned out with distance would no longer set off the lights before it.
  const taille = Math.max(0.4, 0.6 * long) * (type === 'tree' ? 2 : 1);
  const milieu = _boite.getCenter(new Vector3()).sub(root.position);
  return { taille, milieu, rayon: 0.5 * long + 1 };
}

const _vue = new Frustum();
const _projection = new Matrix4();
const _boule = new Sphere();

/**
 * Hides the placed objects that nobody can see: too small, out of view, or behind the slope. Once an
 * image, when the camera stands; `hauteur` in pixels.
 */
export function trieDecor(hauteur: number): void {
  const { camera } = etatVue;
  const { position, fov } = camera;
  const parMetre = hauteur / 2 / Math.tan((fov * Math.PI) / 360);
  camera.updateMatrixWorld();
  _projection.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
  _vue.setFromProjectionMatrix(_projection);
  const cache = solCacheVue(_vue);
  const { EDIT_CULL_MAX } = reglages;
  const enImage = reglagesPaliers.ENABLE_DECOR_LOD ? reglagesPaliers.DECOR_LOD_M : EDIT_CULL_MAX;
  for (const rec of editObjects) {
    const { root, type } = rec;
    // Clouds show when the sky wants them, however far.
    if (genre(type).nuage) continue;
    rec.emprise ??= mesure(rec);
    const { taille, milieu, rayon } = rec.emprise;
    const d = longueur(root.position.x - position.x, root.position.z - position.z) - taille / 2;
    const seuil = reglages.EDIT_CULL_PX * (root.visible ? HYSTERESE : 1);
    let visible =
      d < (rec.enImage ? enImage : EDIT_CULL_MAX) &&
      taille * parMetre > seuil * Math.max(1, d) &&
      (type !== ARCHE_TYPE || reglagesAssise.ENABLE_ARCHES_DEPART) &&
      (type !== 'tree' || reglagesSapins.ENABLE_SAPINS);
    if (visible && d > reglages.EDIT_OMBRE_M) {
      _boule.center.addVectors(root.position, milieu);
      _boule.radius = rayon;
      visible = _vue.intersectsSphere(_boule) && !(cache && solCacheBoule(_boule));
    }
    if (visible !== root.visible) montreRacine(root, visible);
  }
}
