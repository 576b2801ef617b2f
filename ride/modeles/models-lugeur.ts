// Reads the rigged riders and puts the player's one on his sled.
import {
  Bone,
  Group,
  type Mesh,
  MeshStandardMaterial,
  type Object3D,
  type Quaternion,
  SkinnedMesh,
  Sphere,
  type Texture,
  Vector3,
} from 'three';
import { muet } from '../../commun/muet';
import {
  construitNoeuds,
  creeGeometrie,
  type GlbConteneur,
  lieSquelettes,
  litConteneurGlb,
  loadGlbTextures,
  type Noeuds,
  type Peau,
} from './glb-parser';
import { requeteGlb, riderPrefetch } from './glb-requete';
import { parseMinimalGlb, pourChaqueMesh } from './models';

/** A bone with the two rotations between which its pose is made. */
export interface Os {
  os: Bone;
  /** As in the file: standing, arms spread. */
  restQuat: Quaternion;
  /** Seated on the sled; each image's pose starts from it. */
  seatedQuat: Quaternion;
}
export type OsParNom = Map<string, Os>;

/** Degrees by which a seated back bends forward. */
const VESKO_LEAN_DEG: Record<string, number> = { Waist: -8, Spine01: -6, Spine02: -4 };

/** Places and sizes in the group that holds sled and rider; x runs along the sled. */
const ATTELAGE = { echelle: 1.5, hauteur: 0.005, luge: 0.88, lugeur: 1.74 };
export type Place = [number, number, number];
/** Where they sit that nobody has moved. */
export const POSLUG_DEF: { luge: Place; rider: Place } = {
  luge: [-0.04, -0.06, 0],
  rider: [-0.24, -0.42, 0],
};

function creePeau(glb: GlbConteneur, mesh: number, textures: (Texture | null)[]): SkinnedMesh[] {
  const { doc } = glb;
  const textureDe = (m: number | undefined) =>
    textures[doc.materials?.[m ?? -1]?.pbrMetallicRoughness?.baseColorTexture?.index ?? -1];
  return doc.meshes![mesh].primitives.map((primitive) => {
    const nom = doc.materials?.[primitive.material ?? -1]?.name ?? '';
    const peau = new SkinnedMesh(
      creeGeometrie(glb, primitive, true),
      new MeshStandardMaterial({
        name: nom,
        map: textureDe(primitive.material) ?? textureDe(0) ?? null,
        roughness: 0.9,
        flatShading: true,
      }),
    );
    peau.name = nom || doc.meshes![mesh].name || 'rigged-mesh';
    return peau;
  });
}

/** Turns of the arms in radians: upper and lower arm and hand, left and right, about their own axes. */
export interface PoseBras {
  LuX: number;
  LuZ: number;
  RuX: number;
  RuZ: number;
  LfX: number;
  RfX: number;
  LhX?: number;
  RhX?: number;
}

/** How to read a rider that another program has made. */
export interface OptionsRig {
  /** His bones have that service's names. */
  mixamo?: boolean;
  /** The scale of his armature goes into the bones. */
  bakeArmatureScale?: boolean;
  /** He keeps the pose of his file, whatever animation it has. */
  skipAnim?: boolean;
  armPose?: PoseBras | null;
}

/** For whoever brings a rider of his own; the game's riders need none of it. */
export const reglages = {
  /** Off, the rider's file holds him and his sled in one piece, without bones. */
  RIDER_RIGGED: true,
  RIDER_MIXAMO: false,
  RIDER_NO_BAKE: false,
  RIDER_ARM_POSE: null as PoseBras | null,
};

const optionsRig = (): OptionsRig =>
  reglages.RIDER_MIXAMO
    ? {
        mixamo: true,
        bakeArmatureScale: !reglages.RIDER_NO_BAKE,
        skipAnim: true,
        armPose: reglages.RIDER_ARM_POSE,
      }
    : {};

/** Does this root scale all that hangs from it? */
export const estEchelle = ({ scale: { x } }: Object3D): boolean =>
  Math.abs(x) > 1e-6 && Math.abs(x - 1) > 0.01;

/** Does this file hold what the game's own riders don't? */
const estEtranger = ({ doc }: GlbConteneur, { root }: Noeuds, os: Bone[], o: OptionsRig): boolean =>
  !!o.mixamo ||
  !!o.armPose ||
  (!o.skipAnim && !!doc.animations?.length) ||
  root.children.some(estEchelle) ||
  os.some(({ name }) => /^(CC_Base_|mixamorig:)/.test(name));

/** Reads a rider: a skeleton in its resting pose, with garments bound to it. */
export async function parseRiggedGlb(
  octets: ArrayBuffer,
  options: OptionsRig = {},
): Promise<{ root: Group; bones: OsParNom }> {
  const glb = litConteneurGlb(octets, ' file');
  const textures = await loadGlbTextures(glb);
  const peaux: Peau[] = [];
  const noeuds = construitNoeuds(glb.doc, (objet, mesh, skin = 0) => {
    for (const peau of creePeau(glb, mesh, textures)) {
      objet.add(peau);
      peaux.push({ peau, skin });
    }
  });
  const os = noeuds.objets.filter((o) => o instanceof Bone);
  const repos = os.map((bone) => bone.quaternion.clone());
  const autre = estEtranger(glb, noeuds, os, options)
    ? await import('../hors-jeu/rig-etranger')
    : null;
  autre?.prepareRig(glb, noeuds, os, options);
  const bones = asseoitLeDos(os, repos);
  const neuf = autre?.redresseArmature(noeuds.root, os, options.bakeArmatureScale);
  lieSquelettes(glb, noeuds, peaux, neuf);
  if (options.armPose) autre?.poseLesBras(bones, options.armPose);
  return { root: noeuds.root, bones };
}

const AXE_X = new Vector3(1, 0, 0);

function asseoitLeDos(os: Bone[], repos: Quaternion[]): OsParNom {
  const bones: OsParNom = new Map();
  for (const [i, bone] of os.entries()) {
    const restQuat = repos[i];
    const degres = VESKO_LEAN_DEG[bone.name];
    if (degres) bone.rotateOnAxis(AXE_X, (degres * Math.PI) / 180);
    if (bone.name)
      bones.set(bone.name, { os: bone, restQuat, seatedQuat: bone.quaternion.clone() });
  }
  return bones;
}

/** Holds a rider in whatever pose, which leaves the bounds of his resting mesh. Units of his file. */
const TOUTES_POSES = new Sphere(new Vector3(0, 0.31, 0), 0.9);

/** Cloth and wood: dull, never metal; every mesh gets materials of its own. */
export function styleRiderMaterials(objet: Object3D, ombre = true): void {
  pourChaqueMesh(objet, (mesh) => {
    mesh.castShadow = ombre;
    mesh.receiveShadow = true;
    if (mesh instanceof SkinnedMesh) mesh.boundingSphere = TOUTES_POSES.clone();
    const propre = (m: Mesh['material']) => {
      const copie = (m as MeshStandardMaterial).clone();
      copie.roughness = Math.max(copie.roughness, 0.78);
      copie.metalness = Math.min(copie.metalness, 0.05);
      return copie;
    };
    mesh.material = Array.isArray(mesh.material)
      ? mesh.material.map(propre)
      : propre(mesh.material);
  });
}

/** Bytes of a model of the rider; each build gets a copy, so that another one can follow. */
async function _riderBuffer(chemin: string, quoi: string): Promise<ArrayBuffer> {
  const avance = await riderPrefetch.get(chemin);
  if (avance) return avance.slice(0);
  const reponse = await requeteGlb(chemin);
  if (!reponse.ok) throw new Error(`${quoi} ${chemin}`);
  return reponse.arrayBuffer();
}

/** Farther out than this, sled or rider would be gone from the picture. */
const PLACE_MAX = 10;

const estPlace = (p: unknown): p is Place =>
  Array.isArray(p) &&
  p.length >= 3 &&
  p.slice(0, 3).every((m) => typeof m === 'number' && Math.abs(m) <= PLACE_MAX);

/** Where sled and rider sit in their group; the player's store may move them. */
export function readPositionLugeur(choix: string): { luge: Place; rider: Place } {
  let garde: { luge?: unknown; rider?: unknown } | null = null;
  try {
    garde = JSON.parse(localStorage.getItem(`crivane.positionLugeur.${choix}`) ?? 'null');
  } catch (e) {
    muet(e, 'lugeur:position');
  }
  return {
    luge: estPlace(garde?.luge) ? garde.luge : [...POSLUG_DEF.luge],
    rider: estPlace(garde?.rider) ? garde.rider : [...POSLUG_DEF.rider],
  };
}

export interface Attelage {
  /** Holds both. */
  groupe: Group;
  luge: Group;
  lugeur: Group;
  bones: OsParNom;
}

/** Loads rider and sled and sits one on the other. Fails when either can't be read. */
export async function chargeAttelage(
  cheminLugeur: string,
  cheminLuge: string,
  choix: string,
): Promise<Attelage> {
  const { lugeSansOs } = reglages.RIDER_RIGGED ? {} : await import('../hors-jeu/rig-etranger');
  const [rig, luge] = lugeSansOs
    ? [{ root: new Group(), bones: new Map() }, await lugeSansOs(cheminLugeur, choix)]
    : await Promise.all([
        _riderBuffer(cheminLugeur, 'rider').then((octets) => parseRiggedGlb(octets, optionsRig())),
        _riderBuffer(cheminLuge, 'luge').then((octets) => parseMinimalGlb(octets)),
      ]);
  const lugeur = rig.root;
  styleRiderMaterials(lugeur);
  styleRiderMaterials(luge);
  const places = readPositionLugeur(choix);
  luge.position.fromArray(places.luge);
  luge.scale.setScalar(ATTELAGE.luge);
  lugeur.position.fromArray(places.rider);
  lugeur.scale.setScalar(ATTELAGE.lugeur);
  lugeur.rotation.y = Math.PI / 2;
  const groupe = new Group();
  groupe.name = 'external-sled';
  groupe.add(luge, lugeur);
  groupe.scale.setScalar(ATTELAGE.echelle);
  groupe.rotation.y = Math.PI / 2;
  groupe.position.y = ATTELAGE.hauteur;
  return { groupe, luge, lugeur, bones: rig.bones };
}

/** A rider who stands upright, for the people of the mountain; the caller places and poses him. */
export async function loadStandingRider(chemin: string): Promise<{ root: Group; bones: OsParNom }> {
  const reponse = await requeteGlb(chemin);
  if (!reponse.ok) throw new Error(`standing rider ${chemin}`);
  const rig = await parseRiggedGlb(await reponse.arrayBuffer(), { skipAnim: true });
  for (const { os, restQuat } of rig.bones.values()) os.quaternion.copy(restQuat);
  styleRiderMaterials(rig.root);
  return rig;
}
