// What the sled and its rider sound like: the edge and its bite, powder, the thud of a landing.
import { clampv } from '../commun/calcul';
import { drapeaux } from '../commun/drapeaux';
import { essai } from '../commun/essai';
import { muet } from '../commun/muet';
import { etatJeu } from '../etat/etat-jeu';
import { etatLuge, leanMax, surNeige, VITESSE_MS } from '../etat/etat-luge';
import { dameeAt } from '../terrain/pistes/pistes-grille';
import { actx, loadBuf, quandPret } from './audio-jeu';
import { startRailSound } from './boucles';
import { sledOut } from './bus-luge';
import { CS, carveSonCoupe, carveSonFrame, carveSonInstalle, type EntreeCarve } from './carve-son';
import { branche, coupe, creeBruit, creeFiltre, creeGain, creePan, creeSource } from './noeuds';

export { sledOut, updateSledAcoustics } from './bus-luge';

export const reglages = {
  /** Of the bite that steering alone fires, without the continuous edge. */
  CARVE_VOL: 0.15,
  CARVE_PAN: 0.85,
  /** Steering that fires it, and under which it may fire again. */
  CARVE_HI: 0.45,
  CARVE_LO: 0.18,
  /** A hard landing is heard as a thud and presses the rider down. */
  ENABLE_LAND_WEIGHT: true,
  LAND_WEIGHT_THUD: 0.6,
};

const SON_CARRE = './assets/audio/sfx/carving-02.mp3';
const SON_POUDRE = './assets/audio/sfx/poof_powder.mp3';

let _carveBuf: AudioBuffer | null = null;
let demarre = false;
/** The bite that plays. */
let morsure: { source: AudioBufferSourceNode; niveau: GainNode } | null = null;
let _carveArmed = true;
let _carveSign = 0;
let tVu = 0;

/** Fetches what must sound without delay, once per page. */
export function startCarveSound(): void {
  if (demarre) return;
  demarre = true;
  quandPret(SON_CARRE, (son) => {
    _carveBuf = son;
  });
  void loadBuf(SON_POUDRE);
  startRailSound();
}

/** Each image: the edge in the snow. */
export function updateCarveSound(dt: number): void {
  if (drapeaux.ENABLE_CARVE_SON_V2) carreContinue(dt);
  else carreAuVirage();
}

const entree: EntreeCarve = {
  v: 0,
  lean: 0,
  leanMax: 0,
  skid: 0,
  damee: 0,
  steer: 0,
  actif: false,
};

function carreContinue(dt: number): void {
  if (!actx) return;
  carveSonInstalle(actx, sledOut());
  const l = etatLuge;
  const { paused, arriveeOuverte, freeCam, posLugOpen } = etatJeu;
  const fige = paused || arriveeOuverte || freeCam || posLugOpen;
  if (!l.started) {
    carveSonCoupe();
    return;
  }
  entree.actif = l.moving && surNeige() && !fige;
  entree.v = l.s * VITESSE_MS;
  entree.lean = l.carveLean;
  entree.leanMax = leanMax();
  entree.skid = Math.max(l.rtSkid, l.bdDig);
  entree.damee = dameeAt(l.rx, l.rz);
  entree.steer = l.lastSteer;
  const { mord, vN, chN } = carveSonFrame(entree, tempsDeGlisse(dt));
  if (mord) playCarveOneShot(Math.min(1, 0.35 + 0.65 * chN), vN);
}

/** The lean moves by simulation steps: its rise is measured on their time, not on the screen's. */
function tempsDeGlisse(dt: number): number {
  const ecoule = etatLuge.tRun - tVu;
  tVu = etatLuge.tRun;
  return ecoule < 0 ? dt : Math.max(0.001, ecoule);
}

/** A held turn bites once; coming back to the middle, or the other side, arms it again. */
function carreAuVirage(): void {
  const { started, moving, lastSteer } = etatLuge;
  if (!_carveBuf) return;
  if (!surNeige() || !started || !moving) {
    _carveArmed = true;
    _carveSign = 0;
    return;
  }
  const a = Math.abs(lastSteer);
  const cote = Math.sign(lastSteer);
  if (a < reglages.CARVE_LO) _carveArmed = true;
  if (a < reglages.CARVE_HI || !(_carveArmed || cote !== _carveSign)) return;
  _carveArmed = false;
  _carveSign = cote;
  playCarveOneShot(a);
}

/** Gain and pitch of a bite. `vN` is the speed over the full one; without it, steering fired. */
export function morsureDose(intensite: number, vN?: number): { gain: number; rate: number } {
  if (vN === undefined) {
    return { gain: Math.min(1, 0.5 + 0.6 * intensite) * reglages.CARVE_VOL, rate: 1 };
  }
  const force = (0.25 + 0.75 * intensite) * Math.min(1.15, 0.35 + 0.75 * vN);
  return {
    gain: Math.min(1, force) * CS.ATT_VOL,
    rate: clampv(0.86 + 0.44 * Math.min(1.2, vN), 0.78, 1.3),
  };
}

/** One bite of the edge. It takes the place of the one before. */
export function playCarveOneShot(intensite: number, vN?: number): void {
  if (!actx || !_carveBuf) return;
  const ctx = actx;
  if (morsure) coupe(morsure.source, morsure.niveau, ctx.currentTime);
  const { gain, rate } = morsureDose(intensite, vN);
  const source = creeSource(ctx, _carveBuf);
  source.playbackRate.value = rate;
  const niveau = creeGain(ctx, gain);
  branche(source, niveau, creePan(ctx, etatLuge.lastSteer * reglages.CARVE_PAN), sledOut());
  source.onended = () => {
    if (morsure?.source === source) morsure = null;
  };
  morsure = { source, niveau };
  source.start();
}

/** Noises of clacks, made once: an edge that judders asks for a dozen a second. */
const clacs: AudioBuffer[] = [];
const N_CLACS = 8;

/** One dry clack of an edge that judders. `cote` is -1 or 1. */
export function playCarreBroutage(intensite = 0.5, cote = 0): void {
  if (!actx || essai.enCours) return;
  try {
    const ctx = actx;
    const t = ctx.currentTime;
    const k = Math.floor(N_CLACS * Math.random());
    clacs[k] ??= creeBruit(ctx, 0.026, 1, (part) => 1 - part);
    const source = creeSource(ctx, clacs[k]);
    const bande = creeFiltre(ctx, 'bandpass', 1250 + 1050 * intensite, 1.8);
    const niveau = creeGain(ctx, 0);
    niveau.gain.setValueAtTime(0.0001, t);
    niveau.gain.exponentialRampToValueAtTime(0.018 + 0.035 * intensite, t + 0.002);
    niveau.gain.exponentialRampToValueAtTime(0.0001, t + 0.027);
    branche(source, bande, creePan(ctx, clampv(cote * 0.55, -0.7, 0.7)), niveau, sledOut());
    source.start(t);
    source.stop(t + 0.03);
  } catch (e) {
    muet(e, 'son:broutage');
  }
}

/** One puff of powder. */
export function playPoof(volume = 0.5): void {
  if (!actx) return;
  const ctx = actx;
  quandPret(SON_POUDRE, (son) => {
    const source = creeSource(ctx, son);
    branche(source, creeGain(ctx, Math.min(1, volume)), sledOut());
    source.start();
  });
}

/** Level of a landing's thud for a shock of 0 to 1.6. */
function volumeChoc(impact: number): number {
  return Math.min(1, 0.2 + 0.5 * Math.min(1.6, impact)) * reglages.LAND_WEIGHT_THUD;
}

/** The weight of sled and rider coming down. */
export function playLandThud(impact: number): void {
  if (!reglages.ENABLE_LAND_WEIGHT || !actx || essai.enCours) return;
  const t = actx.currentTime;
  const corps = actx.createOscillator();
  corps.frequency.setValueAtTime(130, t);
  corps.frequency.exponentialRampToValueAtTime(45, t + 0.18);
  const niveau = creeGain(actx, 0);
  niveau.gain.setValueAtTime(volumeChoc(impact), t);
  niveau.gain.exponentialRampToValueAtTime(0.0008, t + 0.24);
  branche(corps, niveau, sledOut());
  corps.start(t);
  corps.stop(t + 0.26);
}
