// The frame loop: how long the image lasted, how many simulation steps that makes, and where the
// sled is shown between two of them.

import { clampv, lerpv } from '../../commun/calcul';
import { drapeaux } from '../../commun/drapeaux';
import { actualiseCadence, creeCadence } from '../../etat/cadence';
import { enChargement, etatJeu } from '../../etat/etat-jeu';
import { etatLuge, PAS_S } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { gelPendantEncre } from '../../modes/descentes/encre';
import { qualiteAuto } from '../../render/scene/qualite-auto';
import { pasSimulation } from './pas-simulation';
import { renderScene } from './rendu-image';
import { imageApres, imageAvant, imageDecor, imageOutils, imageTitre } from './suite-image';

/** Most steps that one image plays; what is owed beyond is forgotten, or it would grow. */
const PAS_MAX_PAR_IMAGE = 8;
/** Jitter in steps above which no image snaps to a whole number of steps. */
export const CALE_GIGUE_MAX = 0.25;
const DT_MAX_S = 0.25;
/** Longest time in seconds that an image hands to the clocks of effects and decor. */
const DT_IMAGE_MAX_S = 0.1;
/** An image that lasts longer, in seconds, may leave the browser no time for anything else. */
const IMAGE_LENTE_S = 0.05;

export const cadence = creeCadence();
let tImg = performance.now();
/** Steps of game time not played yet. */
let du = 0;
/** The last image that moved the sled shows it between two steps. */
let entreDeux = false;
let demandee = false;
let parMoteur = false;

function prochaine(temps: number): void {
  demandee = false;
  loop(temps);
}

/**
 * While a key is held, browsers put the next image before timers and files. Where images are slow,
 * one is always due: bubbles would never end and their portraits never come. So these go first.
 */
function demandeImage(): void {
  demandee = true;
  if (etatVue.dtImg > IMAGE_LENTE_S) setTimeout(() => requestAnimationFrame(prochaine));
  else requestAnimationFrame(prochaine);
}

/** Starts the loop. The GPU back end drives it itself, once per displayed image. */
export function demarreBoucle(moteurGPU = false): void {
  parMoteur = moteurGPU;
  // A player's window hides the counter, which draws itself at every image all the same.
  const compteur = etatVue.fpsStats?.dom;
  if (compteur && getComputedStyle(compteur).display === 'none') etatVue.fpsStats = null;
  if (moteurGPU) etatVue.renderer?.setAnimationLoop(loop);
  else loop();
}

/** One displayed image. Without `_tempsRaf` the call comes from a bench, not from the display. */
export function loop(_tempsRaf?: number): void {
  // First, so that whatever fails below, the next image comes.
  if (!parMoteur && !demandee) demandeImage();
  etatVue.fpsStats?.update();
  mesureImage(performance.now());
  if (_tempsRaf !== undefined) qualiteAuto()?.note(tImg, descente());
  const dt = Math.min(DT_IMAGE_MAX_S, etatVue.dtImg);
  if (etatJeu.ready) imageJeu(dt);
  else {
    imageTitre(dt);
    if (enChargement.pose) renderScene(dt);
  }
}

function imageJeu(dt: number): void {
  imageDecor(dt);
  // An author tool that holds the camera stops the game.
  if (!etatJeu.posLugOpen && !etatJeu.freeCam) {
    imageAvant(dt);
    simule();
    interpole();
    imageApres(dt);
  }
  imageOutils(dt);
  renderScene(dt);
}

/** A descent is really being ridden: only that tells how fast this machine is. */
function descente(): boolean {
  const j = etatJeu;
  const menee = j.ready && etatLuge.started && !document.hidden && simulationAvance();
  return menee && !(j.inkBusy || j.raOpen || j.freeCam || j.posLugOpen || j.wideView);
}

function mesureImage(maintenant: number): void {
  let dt = (maintenant - tImg) / 1000;
  tImg = maintenant;
  if (!(dt > 0)) dt = 1 / 60;
  etatVue.dtImg = Math.min(DT_MAX_S, dt);
  actualiseCadence(cadence, etatVue.dtImg * 60, CALE_GIGUE_MAX);
  etatVue.pasImgCur = cadence.pas;
}

function simulationAvance(): boolean {
  return (
    etatJeu.playing &&
    !etatJeu.paused &&
    !etatJeu.editMode &&
    !etatJeu.arriveeOuverte &&
    !gelPendantEncre()
  );
}

function simule(): void {
  if (!simulationAvance()) {
    // In a pause the fraction stays, or the displayed sled would jump back.
    if (!etatJeu.playing || !etatLuge.started) du = 0;
    return;
  }
  const reelle = drapeaux.ENABLE_HORLOGE_REELLE;
  entreDeux = (reelle && !cadence.cale) || etatVue.slowmo < 0.99;
  du += (reelle ? cadence.pas : 1) * etatVue.slowmo;
  for (let n = 0; du >= 1 && n < PAS_MAX_PAR_IMAGE; n++) {
    du -= 1;
    etatVue.ipPrevRx = etatLuge.rx;
    etatVue.ipPrevRz = etatLuge.rz;
    etatVue.ipPrevRy = etatLuge.ry;
    etatVue.ipPrevYaw = etatLuge.ryaw;
    etatVue.ipPrevSpin = etatLuge.spin;
    etatVue.ipHas = true;
    // A step may end the run, or ask something.
    for (let i = 0; i < etatJeu.simSteps && simulationAvance(); i++) pasSimulation();
  }
  if (du >= 1) du = 0;
}

/** Displayed sled: the last state, or a place between the last two when no step fell due. */
function interpole(): void {
  const v = etatVue;
  const l = etatLuge;
  v.RX = l.rx;
  v.RZ = l.rz;
  v.RY = l.ry;
  v.RYAW = l.ryaw;
  v.RSPIN = l.spin;
  v.RETARD = 0;
  if (!v.ipHas || !entreDeux) return;
  const a = clampv(du, 0, 1);
  v.RETARD = (1 - a) * PAS_S;
  v.RX = lerpv(v.ipPrevRx, l.rx, a);
  v.RZ = lerpv(v.ipPrevRz, l.rz, a);
  v.RY = lerpv(v.ipPrevRy, l.ry, a);
  const ecart = l.ryaw - v.ipPrevYaw;
  v.RYAW = v.ipPrevYaw + Math.atan2(Math.sin(ecart), Math.cos(ecart)) * a;
  // A landing has handed the spin on: there is nothing left to stand between.
  if (l.airborne) v.RSPIN = lerpv(v.ipPrevSpin, l.spin, a);
}
