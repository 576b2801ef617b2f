// How decor of thousands of copies is drawn. Around the camera each copy is its whole model: these
// few are gathered anew as the camera moves. Farther away each is a simple form, and beyond that a
// picture.
import { InstancedBufferAttribute, InstancedMesh, Matrix4, Sphere, Vector3 } from 'three';
import { longueur, smooth } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import { scPlace } from '../../render/ombres/ombres-casteurs';
import {
  BLOB_ETENDUE,
  blobGeo,
  blobMat,
  reglages as reglagesPastilles,
} from '../../render/ombres/ombres-pastilles';
import { ombreStatique } from '../../render/ombres-cuites/ombres-statiques';
import {
  agranditFoule,
  creeFoule,
  FormeFoule,
  type Foule,
  fouleBougee,
  greffeFoule,
} from '../../render/scene/foule';
import { cedeLaPlace, imagesU, type Piece } from './decor-formes';
import { reglages as reglagesSapins, sapinNote } from './sapins-registre';

export const reglages = {
  /** Off, simple forms are drawn at any distance. */
  ENABLE_DECOR_LOD: true,
  /** Side of a map cell in metres. */
  DECOR_CASE_M: 350,
  /** Distance at which pictures stand alone; they appear over the last metres before it. */
  DECOR_LOD_M: 800,
  FONDU_M: 80,
};

/** Metres that the camera moves, and radians that it turns, before models are gathered anew. */
const PAS_M = 6;
const VIRAGE = 0.4;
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

/** Place of one copy: the mesh of its map cell, which is never drawn, and its number there. */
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
  /** Every copy. */
  cases: Cases;
  /** The gathered copies of each model, one mesh a piece. */
  entiers: InstancedMesh[][];
  /** What stands for all copies far away. */
  foule: Foule;
  simple?: FormeFoule;
  image?: FormeFoule;
  /** Their circle, as the simple form knows it. */
  cercle?: Vector3;
  /** The camera when they were gathered, and how often the places nearby had been written. */
  x: number;
  z: number;
  dx: number;
  dz: number;
  version: number;
}

/** Every kind of decor that stands. */
export const peuples: Peuple[] = [];

/** Gathered models surround the camera: all views see them, but the shadow of a lamp may refuse them. */
const PARTOUT = new Sphere(new Vector3(), 1e6);

function creeMesh({ geo, mat }: Piece): InstancedMesh {
  const mesh = new InstancedMesh(geo, mat, 0);
  mesh.receiveShadow = true;
  mesh.matrixAutoUpdate = false;
  // What casts is chosen here.
  mesh.userData.pasDeTri = true;
  return mesh;
}

/** Lets a form stand for a crowd. */
function creeForme(foule: Foule, piece: Piece, etendue?: number): FormeFoule {
  greffeFoule(piece.mat, foule);
  const forme = new FormeFoule(foule, piece.geo, piece.mat, etendue);
  forme.receiveShadow = true;
  forme.userData.pasDeTri = true;
  return forme;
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
      const mesh = creeMesh(piece);
      mesh.boundingSphere = PARTOUT;
      if (aspect.ombre) ombreStatique(mesh);
      return mesh;
    }),
  );
  for (const meshes of entiers) {
    agrandit(meshes, 512);
    etatVue.scene.add(...meshes);
  }
  const { simple, image } = aspect;
  const foule = creeFoule();
  const peuple: Peuple = {
    aspect,
    cases: new Map(),
    entiers,
    foule,
    cercle: simple && cedeLaPlace(simple.mat, !!image),
    simple: simple && creeForme(foule, simple),
    image: image && creeForme(foule, image),
    x: Number.NaN,
    z: 0,
    dx: 0,
    dz: 0,
    version: 0,
  };
  peuples.push(peuple);
  if (aspect.estArbre) noteArbres(peuple);
  return peuple;
}

function noteArbres({ cases, entiers, foule, simple, image }: Peuple): void {
  entiers.forEach((meshes, k) => {
    const siens = (): number =>
      [...cases.values()].reduce((n, c) => n + c.sortes.filter((sorte) => sorte === k).length, 0);
    meshes.forEach((mesh, i) => void sapinNote(mesh, i ? 'part' : 'sapin', 'semis', siens));
  });
  const debout = (): number => foule.paquets.reduce((somme, { n }) => somme + n, 0);
  for (const forme of [simple, image]) {
    if (forme) sapinNote(forme, 'imposteur', 'semis', debout);
  }
}

/** Writes copies into their map cells; `places` holds 16 numbers for each. */
function range(
  cases: Cases,
  forme: Piece,
  places: Float32Array,
  sortes: readonly number[],
): Place[] {
  const cote = reglages.DECOR_CASE_M;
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

/** Stands copies at `places` (16 numbers each), each of the model that `sortes` names. */
export function plante(peuple: Peuple, places: Float32Array, sortes: readonly number[]): Place[] {
  const { aspect, cases, foule } = peuple;
  const trouvees = range(cases, aspect.simple ?? aspect.modeles[0][0], places, sortes);
  if (foule.formes.length) agranditFoule(foule, places);
  for (const forme of foule.formes) if (!forme.parent) etatVue.scene.add(forme);
  peuple.x = Number.NaN;
  return trouvees;
}

/**
 * Far away, the picture of a kind of decor stands at these places too, in place of those of the last
 * call; nearby something else does. False when the kind has no picture.
 */
export function planteImages({ foule, image }: Peuple, places: Float32Array): boolean {
  if (!image) return false;
  remplace(foule, places, image);
  return true;
}

function remplace(foule: Foule, places: Float32Array, forme: FormeFoule): void {
  while (foule.paquets.at(-1)?.seule === forme) foule.nombre = foule.paquets.pop()!.de;
  // Woods have been sown after the first ones.
  foule.paquets = foule.paquets.filter(({ seule }) => seule !== forme);
  agranditFoule(foule, places, forme);
}

/** Spots on the snow under far trees, whatever their kind. */
const ombrages = creeFoule();
let pastilles: FormeFoule | undefined;

/**
 * Lays a spot for each tree. A place leans like the ground, and is scaled by the tree's height. Spots of
 * placed objects (`poses`) replace those of the last call.
 */
export function posePastilles(places: Float32Array, poses: boolean): void {
  pastilles ??= creeForme(ombrages, { geo: blobGeo, mat: blobMat }, BLOB_ETENDUE);
  sapinNote(pastilles, 'ombre', 'pastilles', () => ombrages.nombre);
  pastilles.receiveShadow = false;
  pastilles.renderOrder = 1;
  if (poses) remplace(ombrages, places, pastilles);
  else agranditFoule(ombrages, places);
  if (!pastilles.parent) etatVue.scene.add(pastilles);
}

/** The places of many copies, `pas` numbers each; x, y and z of a foot are the numbers named so. */
interface Pieds {
  nombres: ArrayLike<number> & { [i: number]: number };
  n: number;
  pas: number;
  x: number;
  y: number;
  z: number;
  bouges: () => void;
}

function piedsDe(foule: Foule): Pieds {
  const nombres = foule.places.value.image.data as Float32Array;
  const bouges = (): void => fouleBougee(foule);
  return { nombres, n: foule.nombre, pas: 12, x: 3, y: 7, z: 11, bouges };
}

function piedsDeCase({ mesh, sortes }: Case): Pieds {
  const bouges = (): void => {
    mesh.instanceMatrix.needsUpdate = true;
    mesh.computeBoundingSphere();
  };
  const nombres = mesh.instanceMatrix.array;
  return { nombres, n: sortes.length, pas: 16, x: 12, y: 13, z: 14, bouges };
}

/**
 * To be called before what carries decor moves; the answer, called afterwards, lets all copies follow it.
 * `sol` reads its height, in metres from the summit.
 */
export function decorSuit(sol: (x: number, z: number) => number): () => void {
  const tous = [
    piedsDe(ombrages),
    ...peuples.flatMap(({ foule, cases }) => [
      piedsDe(foule),
      ...[...cases.values()].map(piedsDeCase),
    ]),
  ];
  const lus = ({ nombres, n, pas, x, z }: Pieds): Float32Array =>
    Float32Array.from({ length: n }, (_, i) => sol(nombres[pas * i + x], nombres[pas * i + z]));
  const avant = tous.map(lus);
  const doublures = scPlace.map(({ x, z }) => sol(x, z));
  return () => {
    scPlace.forEach((c, i) => {
      c.y += sol(c.x, c.z) - doublures[i];
    });
    tous.forEach((pieds, k) => {
      const gain = lus(pieds).map((h, i) => h - avant[k][i]);
      if (gain.every((h) => h === 0)) return;
      for (let i = 0; i < pieds.n; i++) pieds.nombres[pieds.pas * i + pieds.y] += gain[i];
      pieds.bouges();
    });
  };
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
  const { aspect, cases, entiers, simple, image } = peuple;
  const { ENABLE_DECOR_LOD, DECOR_LOD_M, FONDU_M } = reglages;
  const visible = !aspect.estArbre || reglagesSapins.ENABLE_SAPINS;
  let version = 0;
  for (const { mesh } of cases.values()) {
    const sphere = mesh.boundingSphere!;
    const d = distance(sphere, x, z) - sphere.radius;
    // A tree that is hit swings, and its model with it.
    if (d < aspect.portee) version += mesh.instanceMatrix.version;
  }
  if (simple) {
    simple.visible = visible;
    simple.de = aspect.portee - PAS_M;
    simple.a = image && ENABLE_DECOR_LOD ? DECOR_LOD_M : Number.POSITIVE_INFINITY;
  }
  if (image) {
    image.visible = visible && ENABLE_DECOR_LOD;
    image.de = DECOR_LOD_M - FONDU_M;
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
  imagesU.value.set(loin - FONDU_M, loin);
  const dx = -matrixWorld.elements[8];
  const dz = -matrixWorld.elements[10];
  // A camera that looks down sees what lies behind it, too.
  const l = Math.hypot(dx, dz);
  const k = l > 0.5 ? 1 / l : 0;
  for (const peuple of peuples) majPeuple(peuple, position.x, position.z, k * dx, k * dz);
  if (!pastilles) return;
  pastilles.visible = reglagesPastilles.ENABLE_DECOR_BLOBS && reglagesSapins.ENABLE_SAPINS;
  pastilles.a = reglagesPastilles.BLOB_LOIN_M;
}
