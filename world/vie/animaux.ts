// Animals beside the slope: they rest, walk and gallop near its axis, and never mind the rider.
import type { AnimationAction, AnimationClip, AnimationMixer, Object3D } from 'three';
import { clampv } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { groundOffsetFromBounds, measureObjectSize } from '../../ride/modeles/models';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { angleProche, axeDuVersant } from '../../terrain/formes/versants';
import { loadAnimatedModelShared } from './anim-instances';
import { ajouteSilhouette, type Silhouette } from './betes-lointaines';
import { type Foulee, foule } from './empreintes-betes';

export interface Espece {
  file: string;
  /** Height in metres. */
  h: number;
  /** Gallop in m/s. */
  spd: number;
  n: number;
}

export const ANIMAL_DEFS: readonly Espece[] = [
  { file: 'Cerf.glb', h: 2.1, spd: 7, n: 5 },
  { file: 'Chien.glb', h: 1.2, spd: 12, n: 5 },
  { file: 'Renard.glb', h: 1.0, spd: 10, n: 5 },
  { file: 'Lapin.glb', h: 0.7, spd: 8, n: 5 },
  { file: 'Husky.glb', h: 1.2, spd: 13, n: 5 },
  { file: 'Biche.glb', h: 1.5, spd: 9, n: 5 },
  { file: 'Loup.glb', h: 1.1, spd: 11, n: 5 },
];

const DOSSIER = './assets/models/game/Others/';
/** Width of their band along the axis, in map units. */
const ANIMAL_BAND = 0.048;
/** Fastest turn back into the band, in rad/s. */
const ANIMAL_LEASH_TURN = 2.2;
const BORD = 0.06;
const AU_PAS = 0.32;
const FONDU_S = 0.3;

type Allure = 'rest' | 'walk' | 'gallop';

/** How likely each gait is, how long it lasts in seconds, and its share of the gallop's speed. */
const ALLURES: readonly { allure: Allure; part: number; s: [number, number]; vite: number }[] = [
  { allure: 'rest', part: 0.32, s: [2.5, 4], vite: 0 },
  { allure: 'walk', part: 0.48, s: [3, 5], vite: AU_PAS },
  { allure: 'gallop', part: 0.2, s: [1.5, 2.5], vite: 1 },
];

export interface Bete {
  root: Object3D;
  mixer: AnimationMixer;
  acts: Partial<Record<Allure, AnimationAction>>;
  cur?: AnimationAction;
  vue: Silhouette;
  spd: number;
  /** From its paws up to its origin. */
  leve: number;
  u: number;
  v: number;
  /** Heading on the map, along (cos, sin). */
  dir: number;
  state: Allure;
  /** Seconds left in this gait. */
  timer: number;
  curSpd: number;
  foulee: Foulee;
}

export const animals: Bete[] = [];

/** The first clip that one of these words names, in the order of the words. */
export function clipNomme(
  clips: readonly AnimationClip[],
  mots: readonly string[],
): AnimationClip | undefined {
  for (const mot of mots) {
    const clip = clips.find(({ name }) => name.toLowerCase().includes(mot));
    if (clip) return clip;
  }
  return undefined;
}

const REPOS = ['idle', 'rest', 'pose', 'stand', 'look', 'regarde', 'eat', 'manger', 'broute'];

function clipsDesAllures(clips: readonly AnimationClip[]): Partial<Record<Allure, AnimationClip>> {
  const galop = clipNomme(clips, ['gallop', 'galop', 'run', 'trot']);
  const pas = clipNomme(clips, ['walk', 'marche']);
  return { gallop: galop ?? pas, walk: pas ?? galop, rest: clipNomme(clips, REPOS) ?? clips[0] };
}

/** Crosses over to another clip; one that plays already goes on. */
export function enchaine(
  de: AnimationAction | undefined,
  vers: AnimationAction | undefined,
  s: number,
): AnimationAction | undefined {
  if (!vers || vers === de) return de;
  vers.reset().play();
  if (de) {
    de.fadeOut(s);
    vers.fadeIn(s);
  }
  return vers;
}

/** Clips may lean the body; an animal stands upright. */
export function redresse(root: Object3D): void {
  for (const { rotation } of root.children) {
    if (rotation.x !== 0 || rotation.z !== 0) rotation.set(0, rotation.y, 0);
  }
}

/** From the middle of an animal to its paws in front and behind, as a share of its height. */
const PATTES = 0.35;

/** Stands an animal where it is on the lower ground of both ends: on a slope it would hang in the air. */
export function surSesPattes(root: Object3D, leve: number, haut: number): void {
  const { x, z } = root.position;
  const dx = PATTES * haut * Math.sin(root.rotation.y);
  const dz = PATTES * haut * Math.cos(root.rotation.y);
  root.position.y = leve + Math.min(hDessineXZ(x + dx, z + dz), hDessineXZ(x - dx, z - dz));
}

/** Scales a model to its height and answers how far its origin stands above its paws. */
export function taille(root: Object3D, h: number): number {
  root.scale.setScalar(h / Math.max(0.01, measureObjectSize(root).y));
  return groundOffsetFromBounds(root, 0);
}

function place(bete: Bete, attente: number): void {
  const a = axeDuVersant();
  const r = 0.12 + 0.72 * Math.random();
  const cote = ANIMAL_BAND * (2 * Math.random() - 1);
  bete.u = clampv(0.5 + (Math.cos(a) * r - Math.sin(a) * cote) / 2, BORD, 1 - BORD);
  bete.v = clampv(0.5 + (Math.sin(a) * r + Math.cos(a) * cote) / 2, BORD, 1 - BORD);
  bete.dir = a + 0.6 * (2 * Math.random() - 1);
  bete.state = 'rest';
  bete.timer = attente + 2 * Math.random();
  bete.curSpd = 0;
}

/** Adds one animal. Never fails: without its model it is missing. */
export async function spawnAnimal({ file, h, spd }: Espece): Promise<void> {
  try {
    const { root, mixer, clips } = await loadAnimatedModelShared(DOSSIER + file);
    const leve = taille(root, h);
    const acts: Bete['acts'] = {};
    for (const [allure, clip] of Object.entries(clipsDesAllures(clips))) {
      if (clip) acts[allure as Allure] = mixer.clipAction(clip);
    }
    const bete: Bete = {
      root,
      mixer,
      acts,
      spd,
      leve,
      u: 0,
      v: 0,
      dir: 0,
      state: 'rest',
      timer: 0,
      curSpd: 0,
      cur: enchaine(undefined, acts.rest, 0),
      vue: ajouteSilhouette(root, h),
      foulee: { m: 0, cote: 1 },
    };
    place(bete, 0.2);
    etatVue.scene.add(root);
    animals.push(bete);
  } catch (e) {
    console.warn('[animal FAIL]', file, e);
  }
}

/** Starts to load all animals; settles when the last one is there. */
export function buildAnimals(): Promise<unknown> {
  return Promise.all(
    ANIMAL_DEFS.flatMap((espece) => Array.from({ length: espece.n }, () => spawnAnimal(espece))),
  );
}

/** Moves the animals to the axis of the current slope. */
export function replaceLesBetes(): void {
  for (const bete of animals) place(bete, 0.5);
}

function choisitAllure(bete: Bete): void {
  let tirage = Math.random();
  const choix = ALLURES.find(({ part }) => (tirage -= part) < 0) ?? ALLURES[2];
  const { allure, s, vite } = choix;
  bete.state = allure;
  bete.timer = s[0] + s[1] * Math.random();
  bete.curSpd = vite * bete.spd;
  if (vite > 0) bete.dir += 1.3 * (Math.random() - 0.5);
  const { acts } = bete;
  bete.cur = enchaine(bete.cur, acts[allure] ?? acts.rest ?? acts.walk ?? acts.gallop, FONDU_S);
}

/** Turns an animal that has left the band back to the axis. */
function retient(bete: Bete, axe: number, dt: number): void {
  const cote = Math.cos(axe) * (bete.v - 0.5) - Math.sin(axe) * (bete.u - 0.5);
  if (Math.abs(cote) <= ANIMAL_BAND / 2) return;
  const court = angleProche(axe - (Math.sign(cote) * Math.PI) / 2 - bete.dir);
  bete.dir += clampv(court, -ANIMAL_LEASH_TURN * dt, ANIMAL_LEASH_TURN * dt);
}

function avance(bete: Bete, dt: number): void {
  const pas = (bete.curSpd * dt) / worldMeters;
  const u = bete.u + Math.cos(bete.dir) * pas;
  const v = bete.v + Math.sin(bete.dir) * pas;
  bete.u = clampv(u, BORD, 1 - BORD);
  bete.v = clampv(v, BORD, 1 - BORD);
  if (bete.u !== u) bete.dir = Math.PI - bete.dir;
  if (bete.v !== v) bete.dir = -bete.dir;
}

/** Each image: they live on in a pause. */
export function updateAnimals(dt: number): void {
  const axe = axeDuVersant();
  for (const bete of animals) {
    const { root, mixer, vue } = bete;
    if (root.visible && vue.anime) {
      mixer.update(dt);
      redresse(root);
    }
    bete.timer -= dt;
    if (bete.timer <= 0) choisitAllure(bete);
    retient(bete, axe, dt);
    if (bete.curSpd > 0) avance(bete, dt);
    const { u, v, dir } = bete;
    root.position.set(wX(u), 0, wZ(v));
    root.rotation.set(0, Math.PI / 2 - dir, 0);
    surSesPattes(root, bete.leve, vue.haut);
    if (bete.curSpd > 0 && vue.traces) foule(bete.foulee, bete.curSpd * dt, wX(u), wZ(v), dir);
  }
}
