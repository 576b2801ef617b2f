// The follow camera: behind the sled on a heading of its own, at a height that rides the shape
// of the ground, looking along its heading so that the rider stays near one place in the picture.
import { Easing, Tween } from '@tweenjs/tween.js';
import { Euler, Quaternion, Vector3 } from 'three';
import { partEn, suitEn } from '../commun/cadence';
import { clampv, lerpv } from '../commun/calcul';
import { enCarte } from '../commun/coordonnees';
import { drapeaux } from '../commun/drapeaux';
import { etatDescente } from '../etat/etat-descente';
import { etatJeu } from '../etat/etat-jeu';
import { etatLuge } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { STEER } from '../ride/glisse/direction-directe';
import { hU } from '../terrain/hauteurs/elevation';
import { anticipationRaz, camAntMaj } from './camera-anticipation';
import {
  degage,
  hauteurRaz,
  hauteurSuivie,
  oublieBosse,
  retireDegagement,
  solDeLaLuge,
} from './camera-hauteur';
import { camRecMaj, receptionRaz } from './camera-reception';
import { camRespireMaj } from './camera-respiration';
import { cameraRetourDoitFiger, interpolationApresTeleport } from './camera-retour';
import { capCameraVirage, pasCamera } from './camera-virage';

export const reglages = {
  /** Metres behind the sled and above its ground, at any speed. */
  CAM_BACK: 12.5,
  CAM_UP: 4.5,
  /** Vertical field of view in degrees, before and after the start. */
  CAM_FOV: 46,
  INTRO_CAM_FOV: 46,
  CAM_TURN: 0.12,
  /** Where the rider's bust sits below the centre, as a share of half the picture's height. */
  CAM_LOOK: 0.4,
  INTRO_CAM_LOOK: 0.39,
  /** The camera takes heights faster than places: bumps are felt, curves are smooth. */
  CAM_BOSSE_Y: 2.2,
  /** Seconds in which the aim takes a landing or a change of its target: the picture doesn't jolt. */
  CAM_VISEE_TAU: 0.05,
  /** Seconds in which the horizon takes a change of the slope, and how far in radians the rider may
   * leave his place in the picture meanwhile. Short ones make rollers rock the whole picture. */
  CAM_CALME_TAU: 0.9,
  CAM_JEU: 0.14,
  /** Share of half the picture's height that the rider's bust never leaves, however the ground falls. */
  CAM_BORD: 0.78,
  /** Metres and degrees that a full tightening takes away. */
  CAM_SERRE_BACK: 3.2,
  CAM_SERRE_FOV: 6.5,
  HIT_SHAKE_AMP: 0.05,
  /** Roll in radians at the height of a landing skid. */
  ROULIS: 0.06,
  ENABLE_CAM_VIRAGE_DOUX: true,
  ENABLE_CAM_BREATH: true,
  ENABLE_HIT_SHAKE: true,
};

/** The authors' view from far above. */
const VUE_LARGE = { back: 5500, up: 3600, fov: 74, part: 0.05 };
const PART_PLACE = 0.16;
const BUSTE_M = 1.4;
/** Framing of the title's picture: metres behind, beside and above the sled, angles against it. */
const INTRO = { back: 8.5, cote: 3.7, haut: 3.5, cap: 0.35, pente: -0.085 };

const cible = new Vector3();
/** Where the last followed image wanted the camera. */
const cibleAvant = new Vector3();
const luge = { x: 0, y: 0, z: 0 };
const intro = { t: 0, abregee: false };
const introP = new Vector3();
const introQ = new Quaternion();
const introAngles = new Euler(0, 0, 0, 'YXZ');
/** Where the follow camera stands while the intro shows another place. */
const suivie = new Vector3();
let suivieAilleurs = false;
let introTween: Tween | null = null;
let avantMs = 0;
let regard = reglages.INTRO_CAM_LOOK;
let calme = 0;
let pente = 0;
export let recRoulis = 0;

/** Puts the camera at once behind a sled that was moved to another place. */
export function recalageCameraInstantane(): void {
  etatVue.camInit = false;
  etatVue.camAngle = etatLuge.ryaw;
  const { rx, rz, ry, ryaw } = etatLuge;
  const pose = interpolationApresTeleport(rx, rz, ry, ryaw);
  etatVue.ipHas = pose.actif;
  etatVue.ipPrevRx = pose.u;
  etatVue.ipPrevRz = pose.v;
  etatVue.ipPrevRy = pose.y;
  etatVue.ipPrevYaw = pose.yaw;
  introArrete();
}

function introArrete(): void {
  introTween?.stop();
  introTween = null;
  intro.t = 0;
}

/** From now on the game is framed like the title's picture. Call after the run was reset. */
export function introArme(): void {
  introArrete();
  intro.t = 1;
  intro.abregee = false;
}

function introVersZero(ms: number, attente: number, courbe: (x: number) => number): void {
  introTween?.stop();
  introTween = new Tween(intro)
    .to({ t: 0 }, ms)
    .delay(attente)
    .easing(courbe)
    .onComplete(() => {
      introTween = null;
    })
    .start();
}

/** Share of the title's framing in the picture, from 1 to 0. */
export const introReste = (): number => intro.t;

/** Moves from the title's framing to the follow camera. */
export function introJoue(): void {
  introVersZero(2800, 150, Easing.Cubic.InOut);
}

/** Any key and the first slide cut that move short, once. */
export function introAbrege(): void {
  if (!introTween || intro.abregee) return;
  intro.abregee = true;
  introVersZero(500, 0, Easing.Cubic.Out);
}

/** Author slider panel: moving a slider in a pause must move the picture. */
function panneauCameraVisible(): boolean {
  return document.getElementById('cam')?.hidden === false;
}

function tientImage(): boolean {
  if (etatJeu.editMode) return true;
  const parti = etatLuge.moving || etatLuge.started;
  if (parti) etatDescente.camRetourAttendDepart = false;
  const attend = etatDescente.camRetourAttendDepart && !etatJeu.inkBusy;
  if (cameraRetourDoitFiger(etatJeu.inkCameraFige, attend, parti)) return true;
  // Whoever moves the sled in a pause must see it.
  if (!etatVue.camInit) return false;
  return etatJeu.paused && etatJeu.playing && !panneauCameraVisible();
}

/** `n`: sixtieths of a second that this image lasts. */
function place(back: number, t: number, n: number): void {
  const { camera, camAngle } = etatVue;
  const large = etatJeu.wideView;
  cible.x = luge.x - Math.sin(camAngle) * back;
  cible.z = luge.z - Math.cos(camAngle) * back;
  cible.y = large ? luge.y + VUE_LARGE.up : hauteurSuivie(reglages.CAM_UP, t, !etatVue.camInit);
  if (!etatVue.camInit) {
    camera.position.copy(cible);
    cibleAvant.copy(cible);
    etatVue.camInit = true;
    return;
  }
  const { position } = camera;
  const part = large ? VUE_LARGE.part : PART_PLACE;
  const partY = large ? part : Math.min(1, part * reglages.CAM_BOSSE_Y);
  position.x = suitEn(n, position.x, cibleAvant.x, cible.x, part);
  position.z = suitEn(n, position.z, cibleAvant.z, cible.z, part);
  position.y = suitEn(n, position.y, cibleAvant.y, cible.y, partY);
  cibleAvant.copy(cible);
}

/** Behind the title the camera stands low and to the side of the sled. */
function placeTitre(back: number): void {
  const { camera, camAngle: a } = etatVue;
  const x = luge.x - Math.sin(a) * back * 1.8 + Math.cos(a) * 24;
  const z = luge.z - Math.cos(a) * back * 1.8 - Math.sin(a) * 24;
  const sol = hU(enCarte(x), enCarte(z));
  camera.position.set(x, Math.max(luge.y, sol) + 3.5, z);
}

/**
 * Idle sway, so that the summit isn't a photograph while one waits. `place` takes a share of it
 * back: a longer image pushes by more.
 */
function respire(t: number, n: number): void {
  if (etatLuge.started || !reglages.ENABLE_CAM_BREATH) return;
  const { position } = etatVue.camera;
  const partY = PART_PLACE * reglages.CAM_BOSSE_Y;
  const pousse = partEn(n, PART_PLACE) / PART_PLACE;
  position.x += 0.085 * pousse * Math.sin(0.42 * t);
  position.y += ((0.065 * partEn(n, partY)) / partY) * Math.sin(0.3 * t + 1);
  position.z += 0.085 * pousse * Math.cos(0.37 * t);
}

/**
 * Pitch to the rider as the picture follows it. Over rollers he moves in the picture, so that the
 * horizon stays calm; he never moves farther than `CAM_JEU` from his place.
 */
function poursuit(versLugeur: number, dt: number, premier: boolean): number {
  const { CAM_JEU: jeu, CAM_CALME_TAU: tau } = reglages;
  calme = premier ? versLugeur : lerpv(versLugeur, calme, Math.exp(-dt / tau));
  return versLugeur - jeu * Math.tanh((versLugeur - calme) / jeu);
}

function vise(dt: number, n: number, premier: boolean): void {
  const { camera, camAngle } = etatVue;
  const { position } = camera;
  const fov = (camera.fov * Math.PI) / 180;
  const loin = Math.hypot(luge.x - position.x, luge.z - position.z) || 0.001;
  const versLugeur = Math.atan2(etatVue.rider.position.y + BUSTE_M - position.y, loin);
  const look = etatLuge.started ? reglages.CAM_LOOK : reglages.INTRO_CAM_LOOK;
  regard += (look - regard) * partEn(n, 0.1);
  const base = poursuit(versLugeur, dt, premier) + (regard * fov) / 2;
  const avance = camAntMaj(base, fov, versLugeur, luge.x, luge.z, camAngle, dt);
  const but = base + avance - camRecMaj(base, fov, versLugeur, dt);
  pente = premier ? but : lerpv(but, pente, Math.exp(-dt / reglages.CAM_VISEE_TAU));
  const bord = Math.atan(reglages.CAM_BORD * Math.tan(fov / 2));
  pente = clampv(pente, versLugeur - bord, versLugeur + bord);
  respire(performance.now() / 1000, n);
  camera.lookAt(
    position.x + Math.sin(camAngle) * Math.cos(pente) * 60,
    position.y + Math.sin(pente) * 60,
    position.z + Math.cos(camAngle) * Math.cos(pente) * 60,
  );
}

function hasard(ampleur: number): number {
  return (Math.random() * 2 - 1) * ampleur;
}

/** Roll of a landing skid and shake of a hit: they turn the picture, never the camera's path. */
function secoue(n: number): void {
  const { camera } = etatVue;
  if (drapeaux.ENABLE_RECEP_GLISSE) {
    recRoulis +=
      (etatLuge.recSigne * reglages.ROULIS * etatLuge.recU - recRoulis) * partEn(n, 0.18);
    if (Math.abs(recRoulis) > 0.0004) camera.rotateZ(recRoulis);
    else recRoulis = 0;
  }
  if (!reglages.ENABLE_HIT_SHAKE || etatLuge.camShake === 0) return;
  const a = etatLuge.camShake * reglages.HIT_SHAKE_AMP;
  camera.rotateX(hasard(a));
  camera.rotateY(hasard(a));
  camera.rotateZ(hasard(a / 2));
}

/** Shows the follow camera's picture moved toward the title's framing. */
function melangeIntro(): void {
  const { position, quaternion } = etatVue.camera;
  suivie.copy(position);
  suivieAilleurs = true;
  const cap = etatVue.camAngle + INTRO.cap;
  const s = Math.sin(cap);
  const c = Math.cos(cap);
  introP.x = luge.x - s * INTRO.back - c * INTRO.cote;
  introP.y = luge.y + INTRO.haut;
  introP.z = luge.z - c * INTRO.back + s * INTRO.cote;
  introQ.setFromEuler(introAngles.set(INTRO.pente, cap + Math.PI, 0));
  position.lerp(introP, intro.t);
  quaternion.slerp(introQ, intro.t);
}

function champ(serre: number, n: number): void {
  const { camera } = etatVue;
  const but = etatJeu.wideView ? VUE_LARGE.fov : reglages.CAM_FOV - reglages.CAM_SERRE_FOV * serre;
  const fov = etatLuge.started ? lerpv(camera.fov, but, partEn(n, 0.1)) : reglages.INTRO_CAM_FOV;
  if (Math.abs(fov - camera.fov) < 1e-4) return;
  camera.fov = fov;
  camera.updateProjectionMatrix();
}

/** Moves the camera for this image. The displayed sled must stand where it will be drawn. */
export function cameraSuiviMaj(): void {
  const maintenant = performance.now();
  if (tientImage()) {
    introTween?.pause(maintenant);
    oublieBosse();
    return;
  }
  introTween?.resume(maintenant);
  if (etatLuge.started) introAbrege();
  introTween?.update(maintenant);
  const t = maintenant / 1000;
  const large = etatJeu.wideView;
  const { camera } = etatVue;
  const premier = !etatVue.camInit;
  if (premier) {
    hauteurRaz();
    anticipationRaz();
    receptionRaz();
    etatVue.camAngle = etatVue.RYAW;
  }
  if (suivieAilleurs) camera.position.copy(suivie);
  suivieAilleurs = false;
  retireDegagement(camera.position);
  const dt = pasCamera(maintenant, avantMs, etatJeu.paused);
  avantMs = maintenant;
  // A picture that is tuned in a pause must move, too.
  const n = etatJeu.paused ? 1 : 60 * dt;
  solDeLaLuge(luge);
  const doux = reglages.ENABLE_CAM_VIRAGE_DOUX && etatLuge.started && !large;
  etatVue.camAngle = capCameraVirage(
    etatVue.camAngle,
    etatVue.RYAW,
    reglages.CAM_TURN,
    STEER * 60,
    dt,
    doux,
  );
  const serre = camRespireMaj(dt);
  const back = large ? VUE_LARGE.back : reglages.CAM_BACK - reglages.CAM_SERRE_BACK * serre;
  place(back, t, n);
  if (!etatJeu.playing && !etatLuge.started) placeTitre(back);
  if (large) hauteurRaz();
  else degage(camera.position, t);
  vise(dt, n, premier);
  secoue(n);
  if (etatJeu.playing && intro.t > 0.001) melangeIntro();
  champ(serre, n);
}
