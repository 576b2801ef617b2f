// How decor of thousands of copies is drawn. Around the camera each copy is its whole model: these
// few are gathered anew as the camera moves. Farther away each is a simple form, drawn by map cells,
// and beyond that a picture, in larger cells.
import { InstancedBufferAttribute, InstancedMesh, Matrix4, Sphere, Vector3 } from 'three';
import { longueur, smooth } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import {
  _blobGeo,
  _blobMat,
  reglages as reglagesPastilles,
} from '../../render/ombres/ombres-pastilles';
import { _imagesU, cedeLaPlace, type Piece } from './decor-formes';
import { reglages as reglagesSapins } from './sapins-registre';

export const reglages = {
  /** Off, simple forms are drawn at any distance. */
  ENABLE_DECOR_LOD: true,
  /** Side of a map cell in metres, of simple forms and of pictures. */
  DECOR_CASE_M: 350,
  IMAGE_CASE_M: 700,
  /** Distance at which pictures stand alone; they appear over the last metres before it. */
  DECOR_LOD_M: 800,
  FONDU_M: 80,
};

/** Metres that the camera moves, and radians that it turns, before models are gathered anew. */
const PAS_M = 6;
const VIRAGE = 0.4;
/** The same for the spots under far trees. */
const PASTILLES_PAS_M = 50;
/** Models farther than this behind the camera are left out: their shadows don't reach the view. */
const DERRIERE_M = 25;

/** What one kind of decor looks like. All its forms share one height, and stand on 0. */
export interface Aspect {
  /** Whole models, and the distance within which they are drawn. */
  modeles: Piece[][];
  portee: number;
  /** Metres before that distance over which they shrink to nothing. */
  fondu?: number;
  ombre: boolean;
  estArbre: boolean;
  /** One form for all models. */
  simple?: Piece;
  /** Without one the simple form stays. */
  image?: Piece;
}

/** Place of one copy: the mesh that holds it, and its number there. */
export type Place = [mesh: InstancedMesh, numero: number];

/** One map cell. */
interface Case {
  mesh: InstancedMesh;
  /** Model of each copy. */
  sortes: number[];
}

type Cases = Map<string, Case>;

/** One kind of decor, wherever it stands. */
export interface Peuple {
  aspect: Aspect;
  /** Every copy; drawn where the kind has a simple form. */
  cases: Cases;
  images: Cases;
  /** The gathered copies of each model, one mesh a piece. */
  entiers: InstancedMesh[][];
  /** Their circle, as the simple form knows it. */
  cercle?: Vector3;
  /** The camera when they were gathered, and how often the places nearby had been written. */
  x: number;
  z: number;
  dx: number;
  dz: number;
  version: number;
}

const peuples: Peuple[] = [];

/** Gathered models surround the camera: all views see them, but the shadow of a lamp may refuse them. */
const PARTOUT = new Sphere(new Vector3(), 1e6);

function creeMesh({ geo, mat }: Piece, ombre = false): InstancedMesh {
  const mesh = new InstancedMesh(geo, mat, 0);
  mesh.castShadow = ombre;
  mesh.receiveShadow = true;
  mesh.matrixAutoUpdate = false;
  // What casts is chosen here.
  mesh.userData.pasDeTri = true;
  return mesh;
}

/** Makes room for `nombre` copies in meshes that share their places. */
function agrandit(meshes: readonly InstancedMesh[], nombre: number): void {
  const places = new Float32Array(16 * nombre);
  places.set(meshes[0].instanceMatrix.array.subarray(0, places.length));
  const partagees = new InstancedBufferAttribute(places, 16);
  for (const mesh of meshes) {
    mesh.dispose();
    mesh.instanceMatrix = partagees;
  }
}

/**
 * Sends the first `nombre` places to the graphics card, once their mesh is drawn. What is out of view
 * is gathered many times before that: only the last time counts.
 */
function envoie(places: InstancedBufferAttribute, nombre: number): void {
  places.clearUpdateRanges();
  // An empty range would send all.
  if (nombre === 0) return;
  places.addUpdateRange(0, 16 * nombre);
  places.needsUpdate = true;
}

/** A kind of decor of which nothing stands yet. */
export function creePeuple(aspect: Aspect): Peuple {
  const entiers = aspect.modeles.map((pieces) =>
    pieces.map((piece) => {
      const mesh = creeMesh(piece, aspect.ombre);
      mesh.boundingSphere = PARTOUT;
      mesh.userData.ombreCuite = aspect.ombre;
      return mesh;
    }),
  );
  for (const meshes of entiers) {
    agrandit(meshes, 512);
    etatVue.scene.add(...meshes);
  }
  const peuple: Peuple = {
    aspect,
    cases: new Map(),
    images: new Map(),
    entiers,
    cercle: aspect.simple && cedeLaPlace(aspect.simple.mat, !!aspect.image),
    x: Number.NaN,
    z: 0,
    dx: 0,
    dz: 0,
    version: 0,
  };
  peuples.push(peuple);
  return peuple;
}

/** Writes copies into their map cells; `places` holds 16 numbers for each. */
function range(
  cases: Cases,
  cote: number,
  forme: Piece,
  places: Float32Array,
  sortes: readonly number[],
): Place[] {
  const nouvelles = new Map<Case, number[]>();
  for (let i = 0; i < sortes.length; i++) {
    const cle = `${Math.floor(places[16 * i + 12] / cote)}_${Math.floor(places[16 * i + 14] / cote)}`;
    let c = cases.get(cle);
    if (!c) cases.set(cle, (c = { mesh: creeMesh(forme), sortes: [] }));
    const rangs = nouvelles.get(c);
    if (rangs) rangs.push(i);
    else nouvelles.set(c, [i]);
  }
  const trouvees: Place[] = new Array(sortes.length);
  for (const [{ mesh, sortes: connues }, rangs] of nouvelles) {
    agrandit([mesh], connues.length + rangs.length);
    const cible = mesh.instanceMatrix.array as Float32Array;
    for (const i of rangs) {
      trouvees[i] = [mesh, connues.length];
      cible.set(places.subarray(16 * i, 16 * i + 16), 16 * connues.length);
      connues.push(sortes[i]);
    }
    mesh.count = connues.length;
    mesh.computeBoundingSphere();
  }
  return trouvees;
}

/** The same places without their heading: pictures turn by themselves. */
function redresse(places: Float32Array): Float32Array {
  const droites = new Float32Array(places.length);
  for (let k = 0; k < places.length; k += 16) {
    const taille = Math.hypot(places[k + 4], places[k + 5], places[k + 6]);
    droites[k] = droites[k + 5] = droites[k + 10] = taille;
    droites.set(places.subarray(k + 12, k + 16), k + 12);
  }
  return droites;
}

/** Stands copies at `places` (16 numbers each), each of the model that `sortes` names. */
export function plante(peuple: Peuple, places: Float32Array, sortes: readonly number[]): Place[] {
  const { simple, image, modeles } = peuple.aspect;
  const forme = simple ?? modeles[0][0];
  const trouvees = range(peuple.cases, reglages.DECOR_CASE_M, forme, places, sortes);
  if (image) range(peuple.images, reglages.IMAGE_CASE_M, image, redresse(places), sortes);
  const dessinees = [...(simple ? peuple.cases.values() : []), ...peuple.images.values()];
  for (const { mesh } of dessinees) if (!mesh.parent) etatVue.scene.add(mesh);
  peuple.x = Number.NaN;
  return trouvees;
}

/** Spots on the snow under far trees, whatever their kind, and the mesh that draws those in reach. */
const pastilles: Cases = new Map();
let taches: InstancedMesh | undefined;
/** The camera when they were gathered. */
const vues = { x: Number.NaN, z: 0 };

/** Lays a spot for each tree. A place leans like the ground, and is scaled by the tree's height. */
export function posePastilles(places: Float32Array): void {
  const sortes = new Array(places.length / 16).fill(0);
  const forme = { geo: _blobGeo, mat: _blobMat };
  range(pastilles, reglages.DECOR_CASE_M, forme, places, sortes);
  taches ??= creeMesh(forme);
  taches.boundingSphere = PARTOUT;
  taches.receiveShadow = false;
  taches.renderOrder = 1;
  if (!taches.parent) etatVue.scene.add(taches);
  let nombre = 0;
  for (const { mesh } of pastilles.values()) nombre += mesh.count;
  agrandit([taches], nombre);
  vues.x = Number.NaN;
}

/** Copies the cells around the camera into the mesh that draws them: most spots are out of reach. */
function majPastilles(x: number, z: number): void {
  if (!taches) return;
  const { ENABLE_DECOR_BLOBS, BLOB_LOIN_M } = reglagesPastilles;
  if (!(Math.hypot(x - vues.x, z - vues.z) < PASTILLES_PAS_M)) {
    vues.x = x;
    vues.z = z;
    const { instanceMatrix } = taches;
    taches.count = 0;
    for (const { mesh } of pastilles.values()) {
      const sphere = mesh.boundingSphere!;
      if (distance(sphere, x, z) - sphere.radius > BLOB_LOIN_M + PASTILLES_PAS_M) continue;
      instanceMatrix.array.set(mesh.instanceMatrix.array, 16 * taches.count);
      taches.count += mesh.count;
    }
    envoie(instanceMatrix, taches.count);
  }
  taches.visible = ENABLE_DECOR_BLOBS && reglagesSapins.ENABLE_SAPINS && taches.count > 0;
}

const _place = new Matrix4();

/** Calls `fait` with the model and the place of every copy that casts a shadow; the place is shared. */
export function chaqueCopie(
  fait: (modele: readonly Piece[], place: Matrix4, estArbre: boolean) => void,
): void {
  for (const { aspect, cases } of peuples) {
    if (!aspect.ombre) continue;
    for (const { mesh, sortes } of cases.values()) {
      sortes.forEach((sorte, i) => {
        mesh.getMatrixAt(i, _place);
        fait(aspect.modeles[sorte], _place, aspect.estArbre);
      });
    }
  }
}

function distance({ center }: Sphere, x: number, z: number): number {
  return longueur(center.x - x, center.z - z);
}

/** Copies the places of all models around the camera into the meshes that draw them whole. */
function rassemble({ aspect, cases, entiers, x, z, dx, dz }: Peuple): void {
  const { portee, fondu = 0 } = aspect;
  for (const meshes of entiers) meshes[0].count = 0;
  for (const { mesh, sortes } of cases.values()) {
    const sphere = mesh.boundingSphere!;
    if (distance(sphere, x, z) > sphere.radius + portee) continue;
    const source = mesh.instanceMatrix.array;
    for (let i = 0; i < sortes.length; i++) {
      const ex = source[16 * i + 12] - x;
      const ez = source[16 * i + 14] - z;
      if (ex * ex + ez * ez >= portee * portee || ex * dx + ez * dz < -DERRIERE_M) continue;
      const meshes = entiers[sortes[i]];
      const n = meshes[0].count++;
      if (16 * n === meshes[0].instanceMatrix.array.length) agrandit(meshes, 2 * n);
      const cible = meshes[0].instanceMatrix.array;
      const part = fondu ? smooth(0, fondu, portee - longueur(ex, ez)) : 1;
      for (let k = 0; k < 12; k++) cible[16 * n + k] = part * source[16 * i + k];
      for (let k = 12; k < 16; k++) cible[16 * n + k] = source[16 * i + k];
    }
  }
  for (const meshes of entiers) {
    const { count, instanceMatrix } = meshes[0];
    envoie(instanceMatrix, count);
    for (const mesh of meshes) mesh.count = count;
  }
}

function majPeuple(peuple: Peuple, x: number, z: number, dx: number, dz: number): void {
  const { aspect, cases, images, entiers } = peuple;
  const { ENABLE_DECOR_LOD, DECOR_LOD_M, FONDU_M } = reglages;
  const visible = !aspect.estArbre || reglagesSapins.ENABLE_SAPINS;
  let version = 0;
  for (const { mesh } of cases.values()) {
    const sphere = mesh.boundingSphere!;
    const d = distance(sphere, x, z) - sphere.radius;
    mesh.visible = visible && (!ENABLE_DECOR_LOD || !aspect.image || d < DECOR_LOD_M);
    // A tree that is hit swings, and its model with it.
    if (d < aspect.portee) version += mesh.instanceMatrix.version;
  }
  for (const { mesh } of images.values()) {
    const sphere = mesh.boundingSphere!;
    const d = distance(sphere, x, z) + sphere.radius;
    mesh.visible = visible && ENABLE_DECOR_LOD && d > DECOR_LOD_M - FONDU_M;
  }
  const la =
    Math.hypot(x - peuple.x, z - peuple.z) < PAS_M &&
    Math.hypot(dx - peuple.dx, dz - peuple.dz) < VIRAGE;
  if (!la || version !== peuple.version) {
    Object.assign(peuple, { x, z, dx, dz, version });
    rassemble(peuple);
    peuple.cercle?.set(x, z, aspect.portee ** 2);
  }
  for (const meshes of entiers) {
    for (const mesh of meshes) mesh.visible = visible && mesh.count > 0;
  }
}

/** Gives all decor the form that its distance from the camera asks for; once an image. */
export function updateDecorLod(): void {
  const { position, matrixWorld } = etatVue.camera;
  const { ENABLE_DECOR_LOD, DECOR_LOD_M, FONDU_M } = reglages;
  const loin = ENABLE_DECOR_LOD ? DECOR_LOD_M : 1e6;
  _imagesU.value.set(loin - FONDU_M, loin);
  const dx = -matrixWorld.elements[8];
  const dz = -matrixWorld.elements[10];
  // A camera that looks down sees what lies behind it, too.
  const l = Math.hypot(dx, dz);
  const k = l > 0.5 ? 1 / l : 0;
  for (const peuple of peuples) majPeuple(peuple, position.x, position.z, k * dx, k * dz);
  majPastilles(position.x, position.z);
}
