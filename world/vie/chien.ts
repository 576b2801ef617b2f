// The rider's dog: it waits for him at the summit, runs beside him for the first seconds, then lets
// him go.
import type { AnimationAction, AnimationMixer, Object3D } from 'three';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { reglages as traceLugeur } from '../../effects/traces/trace-lugeur';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { summitDecor } from '../decor/decor-sommet';
import { loadAnimatedModelShared } from './anim-instances';
import { animals, clipNomme, enchaine, redresse, surSesPattes, taille } from './animaux';
import { ajouteSilhouette } from './betes-lointaines';
import { dropPrint, type Foulee, foule, PRINT_STEP } from './empreintes-betes';

const MODELE = './assets/models/Berger-allemand.glb';
const DOG_HEIGHT = 1.4;
/** m/s. */
const DOG_RUN = 17;
/** It gives up after so many seconds, or so many metres behind. */
const COURSE_S = 5.5;
const COURSE_M = 42;
/** Its place beside the running sled: metres to the right, and back. */
const A_DROITE = 3;
const EN_RETRAIT = 0.5;

const _dogHome = { u: enCarte(-2), v: enCarte(4) };

interface Chien {
  root: Object3D;
  mixer: AnimationMixer;
  repos?: AnimationAction;
  course?: AnimationAction;
  cur?: AnimationAction;
  /** From its paws up to its origin. */
  leve: number;
  etat: 'wait' | 'run' | 'done';
  /** Seconds of this run. */
  t: number;
  foulee: Foulee;
}

let chien: Chien | null = null;

function poseChien({ root, leve }: Chien, x: number, z: number): void {
  root.position.set(x, 0, z);
  surSesPattes(root, leve, DOG_HEIGHT);
}

/** The way it came: a few prints that lead to its place. */
function traceArrivee(): void {
  const a = 0.28 * Math.PI;
  const { u, v } = _dogHome;
  for (let k = 1; k <= 6; k++) {
    const m = k * PRINT_STEP;
    dropPrint(wX(u) - Math.cos(a) * m, wZ(v) - Math.sin(a) * m, a, k % 2 ? 1 : -1, true);
  }
}

/** Never fails: without its model there is no dog. */
export async function buildCompanionDog(): Promise<void> {
  try {
    const { root, mixer, clips } = await loadAnimatedModelShared(MODELE);
    const leve = taille(root, DOG_HEIGHT);
    const assis =
      clips.find(({ name }) => /idle_2$/i.test(name)) ??
      clips.find(({ name }) => /(^|\|)idle$/i.test(name)) ??
      clips[0];
    const galop = clips.find(({ name }) => /gallop|run/i.test(name)) ?? clipNomme(clips, ['walk']);
    const repos = assis && mixer.clipAction(assis);
    const course = galop && mixer.clipAction(galop);
    const cur = enchaine(undefined, repos, 0);
    const foulee = { m: 0, cote: 1 };
    chien = { root, mixer, repos, course, cur, leve, etat: 'wait', t: 0, foulee };
    poseChien(chien, wX(_dogHome.u), wZ(_dogHome.v));
    etatVue.scene.add(root);
    ajouteSilhouette(root, DOG_HEIGHT);
    summitDecor.push({ group: root, ..._dogHome, off: -leve });
    if (traceLugeur.ENABLE_SPAWN_TRACKS) traceArrivee();
  } catch (e) {
    console.warn('[chien compagnon FAIL]', e);
  }
}

/** Sends the dog back to its place at the summit. */
export function chienRentre(): void {
  if (!chien) return;
  chien.etat = 'wait';
  chien.t = 0;
  poseChien(chien, wX(_dogHome.u), wZ(_dogHome.v));
  chien.mixer.stopAllAction();
  chien.cur = enchaine(undefined, chien.repos, 0);
}

function regardeCamera(root: Object3D): void {
  const { x, z } = etatVue.camera.position;
  root.rotation.y = Math.atan2(x - root.position.x, z - root.position.z);
}

function court(c: Chien, dt: number): void {
  const { x, z } = c.root.position;
  const { rider } = etatVue;
  const sin = Math.sin(etatLuge.ryaw);
  const cos = Math.cos(etatLuge.ryaw);
  const dx = rider.position.x - A_DROITE * cos - EN_RETRAIT * sin - x;
  const dz = rider.position.z + A_DROITE * sin - EN_RETRAIT * cos - z;
  const loin = Math.hypot(dx, dz);
  if (loin > 0.3) {
    const pas = Math.min(loin, DOG_RUN * dt);
    c.root.rotation.y = Math.atan2(dx, dz);
    poseChien(c, x + (dx / loin) * pas, z + (dz / loin) * pas);
    foule(c.foulee, pas, c.root.position.x, c.root.position.z, Math.atan2(dz, dx));
  }
  c.t += dt;
  const derriere = Math.hypot(
    rider.position.x - c.root.position.x,
    rider.position.z - c.root.position.z,
  );
  if (derriere <= COURSE_M && c.t <= COURSE_S) return;
  c.etat = 'done';
  c.cur = enchaine(c.cur, c.repos, 0.6);
}

/** Each image: it lives on in a pause. */
export function updateCompanionDog(dt: number): void {
  if (!chien) return;
  chien.mixer.update(dt);
  redresse(chien.root);
  if (chien.etat === 'run') {
    court(chien, dt);
    return;
  }
  regardeCamera(chien.root);
  if (chien.etat === 'done' || !etatLuge.started) return;
  chien.etat = 'run';
  chien.t = 0;
  chien.cur = enchaine(chien.cur, chien.course, 0.2);
}

/** What authors measure of the animals and the dog. */
export const betesSonde = () => ({
  animals,
  chien: chien?.root ?? null,
  chienMixer: chien?.mixer ?? null,
  printIM: null,
});
