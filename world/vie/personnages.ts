// The people of the mountain: they sit on its benches and tables, look around, swing their legs, and
// their breath shows in the cold.
import {
  type Bone,
  Group,
  type Mesh,
  type Object3D,
  Quaternion,
  type SkinnedMesh,
  Vector3,
} from 'three';
import { muet } from '../../commun/muet';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { applyMoonSheen } from '../../render/neige/neige-matiere';
import { pastilleSous } from '../../render/ombres/ombres-pastilles';
import { creeNuee, type Nuee } from '../../render/scene/nuee';
import { creeHalo } from '../../render/scene/textures';
import { buildObstacleGrid } from '../../ride/chocs/obstacles';
import { materiauxDe, measureObjectSize, pourChaqueMesh } from '../../ride/modeles/models';
import { loadStandingRider, type OsParNom } from '../../ride/modeles/models-lugeur';
import { edPlaceRec } from '../objets/assise-objets';

export const reglages = { ENABLE_MAVINE_BREATH: true };

/** Height in metres of whoever stands up, before the scale of his record. */
const TAILLE = 1.7;
/** The middle of the hips above the seat, before the scale. */
const ASSISE = 0.12;
/** Beyond, nobody sees them: metres from the camera. */
const VUE_M = 260;

/** Turns in radians about a bone's own x, then z, from the standing figure. */
const POSE_ASSISE: Record<string, [x: number, z?: number]> = {
  L_Thigh: [1.5],
  R_Thigh: [1.5],
  L_Calf: [-1.55],
  R_Calf: [-1.55],
  L_Upperarm: [0.12, -1.42],
  R_Upperarm: [0.12, 1.42],
  L_Forearm: [0.18],
  R_Forearm: [0.18],
  Waist: [-0.05],
  Spine01: [-0.07],
  Spine02: [-0.06],
  Head: [0.1],
};

const AXE_X = new Vector3(1, 0, 0);
const AXE_Y = new Vector3(0, 1, 0);
const AXE_Z = new Vector3(0, 0, 1);

/** A bone that moves around the pose of its rest. */
interface Articulation {
  os: Bone;
  repos: Quaternion;
}

interface Assis {
  rec: recObjet;
  dos?: Articulation;
  tete?: Articulation;
  jambes: Articulation[];
  /** Own time in seconds: no two of them move alike. */
  t: number;
  /** Seconds to the next breath. */
  souffle: number;
}

/** Those who sit in their place. */
export const standNPCs: Assis[] = [];

/**
 * Seats a character at a map point, adds it to the placed objects and answers it. It appears once
 * its model has loaded.
 */
export function spawnMavineRec(
  u: number,
  v: number,
  echelle = 1,
  cap = 0,
  type = 'mavine',
  modele = './assets/models/Mavine.glb',
): recObjet {
  const root = new Group();
  root.name = `${type}-assis`;
  const rec = { root, type, u, v, scale: echelle, rotY: cap, sink: 0, tilt: 0, roll: 0 };
  etatVue.scene.add(root);
  editObjects.push(rec);
  edPlaceRec(rec);
  loadStandingRider(modele)
    .then((lugeur) => installe(rec, lugeur))
    .catch((e) => {
      console.warn(`[${type}] échec:`, e);
      retire(rec);
    });
  return rec;
}

/** Nobody came: nothing to run into, nobody to greet. */
function retire(rec: recObjet): void {
  const i = editObjects.indexOf(rec);
  if (i >= 0) editObjects.splice(i, 1);
  rec.root.removeFromParent();
  buildObstacleGrid();
}

function installe(
  rec: recObjet,
  { root: figure, bones }: Awaited<ReturnType<typeof loadStandingRider>>,
): void {
  // Taken off the mountain meanwhile.
  if (!editObjects.includes(rec)) return;
  figure.scale.multiplyScalar(TAILLE / Math.max(0.01, measureObjectSize(figure).y));
  asseoit(bones);
  const hanches = ['Pelvis', 'Hip', 'Waist'].map((nom) => bones.get(nom)).find(Boolean)?.os;
  figure.updateWorldMatrix(true, true);
  if (hanches) figure.position.y -= hanches.getWorldPosition(new Vector3()).y - ASSISE;
  pourChaqueMesh(figure, habille);
  rec.root.add(figure);
  edPlaceRec(rec);
  pastilleSous(rec.root, 2);
  // Measured as it sits here: while it stood at the origin its box lay elsewhere.
  rec.root.updateMatrixWorld(true);
  pourChaqueMesh(figure, (mesh) => (mesh as Partial<SkinnedMesh>).computeBoundingBox?.());
  rec.emprise = undefined;
  standNPCs.push(anime(rec, bones));
  if (haleine) return;
  haleine = creeNuee(N_BOUFFEES, creeHalo(64, BRUME), { lumiere: false });
  haleine.objet.name = 'haleine';
  etatVue.scene.add(haleine.objet);
}

/** From standing to seated: thighs level, shins hanging, arms along the body. */
export function asseoit(bones: OsParNom): void {
  for (const [nom, [x, z = 0]] of Object.entries(POSE_ASSISE)) {
    bones.get(nom)?.os.rotateOnAxis(AXE_X, x).rotateOnAxis(AXE_Z, z);
  }
}

function habille(mesh: Mesh): void {
  for (const m of materiauxDe(mesh)) {
    try {
      applyMoonSheen(m, 0.5);
    } catch (e) {
      muet(e, 'personnages:lustre');
    }
  }
}

function anime(rec: recObjet, bones: OsParNom): Assis {
  const articule = (nom: string): Articulation | undefined => {
    const os = bones.get(nom)?.os;
    return os && { os, repos: os.quaternion.clone() };
  };
  const t = Math.random() * 2 * Math.PI;
  return {
    rec,
    dos: articule('Spine02'),
    tete: articule('Head'),
    jambes: [articule('L_Calf'), articule('R_Calf')].filter((j) => j !== undefined),
    t,
    souffle: t % 2.6,
  };
}

const _tour = new Quaternion();

function tourne(a: Articulation | undefined, axe: Vector3, angle: number): void {
  a?.os.quaternion.copy(a.repos).multiply(_tour.setFromAxisAngle(axe, angle));
}

function bouge(assis: Assis, dt: number): void {
  const { dos, tete, jambes, rec } = assis;
  assis.t += dt;
  const { t } = assis;
  tourne(dos, AXE_X, 0.05 * Math.sin(0.9 * t));
  tourne(tete, AXE_Y, 0.3 * Math.sin(0.45 * t));
  const balance = 0.3 * Math.sin(3.4 * t);
  tourne(jambes[0], AXE_X, balance);
  tourne(jambes[1], AXE_X, -balance);
  if (!tete || !reglages.ENABLE_MAVINE_BREATH) return;
  assis.souffle -= dt;
  if (assis.souffle > 0) return;
  assis.souffle = 2.4 + 1.3 * Math.random();
  emitBreath(tete.os, rec.root);
}

/** Each image: they live on in a pause too. */
export function personnagesMaj(dt: number): void {
  const { camera } = etatVue;
  if (haleine) haleine.objet.visible = false;
  for (const assis of standNPCs) {
    const { root } = assis.rec;
    root.visible = root.position.distanceToSquared(camera.position) < VUE_M * VUE_M;
    if (!root.visible) continue;
    bouge(assis, dt);
    if (haleine) haleine.objet.visible = true;
  }
  updateBreath(dt);
}

/** Whoever is taken off the mountain moves no more. */
export function personnageParti(rec: recObjet): void {
  const i = standNPCs.findIndex((assis) => assis.rec === rec);
  if (i >= 0) standNPCs.splice(i, 1);
}

// ---- breath ----

/** More than all of them breathe at once. */
const N_BOUFFEES = 16;
const BOUFFEE_S = 1.7;
const BRUME: [number, string][] = [
  [0, 'rgba(255,255,255,0.9)'],
  [0.5, 'rgba(232,242,255,0.32)'],
  [1, 'rgba(232,242,255,0)'],
];

interface Bouffee {
  place: Vector3;
  vitesse: Vector3;
  /** Age in seconds. */
  vie: number;
}

const bouffees: Bouffee[] = Array.from({ length: N_BOUFFEES }, () => ({
  place: new Vector3(),
  vitesse: new Vector3(),
  vie: BOUFFEE_S,
}));
let prochaine = 0;
let haleine: Nuee | null = null;

const _cap = new Quaternion();

/** One puff leaves the mouth of a head, the way its owner faces. */
export function emitBreath(tete: Object3D, corps: Object3D): void {
  const bouffee = bouffees[prochaine];
  prochaine = (prochaine + 1) % N_BOUFFEES;
  const { place, vitesse } = bouffee;
  vitesse.set(0, 0, 1).applyQuaternion(corps.getWorldQuaternion(_cap)).setY(0);
  if (vitesse.lengthSq() < 1e-6) vitesse.z = 1;
  vitesse.normalize();
  tete.getWorldPosition(place).addScaledVector(vitesse, 0.16);
  place.y -= 0.05;
  vitesse.multiplyScalar(0.22);
  vitesse.x += 0.06 * (Math.random() - 0.5);
  vitesse.y = 0.26 + 0.08 * Math.random();
  vitesse.z += 0.06 * (Math.random() - 0.5);
  bouffee.vie = 0;
}

/** Puffs rise, spread and fade. */
export function updateBreath(dt: number): void {
  if (!haleine) return;
  for (let i = 0; i < N_BOUFFEES; i++) {
    const bouffee = bouffees[i];
    bouffee.vie = Math.min(BOUFFEE_S, bouffee.vie + dt);
    const part = bouffee.vie / BOUFFEE_S;
    const { x, y, z } = bouffee.place.addScaledVector(bouffee.vitesse, dt);
    haleine.pose(i, x, y, z, 0.55 * Math.sin(Math.PI * part), 0.1 + 0.45 * part);
  }
  haleine.envoie();
}
