// Loops that rise and fall with the place: ice under the runners, a campfire, a rail.
import { clampv, smooth } from '../commun/calcul';
import { essai } from '../commun/essai';
import { muet } from '../commun/muet';
import { etatJeu } from '../etat/etat-jeu';
import { etatLuge, MAX_SPEED, surNeige } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { iceFactorAt } from '../terrain/neige/glace-ici';
import { actx, audioCtx, loadBuf, masterGain } from './audio-jeu';
import { sledOut } from './bus-luge';
import { branche, creeGain, creePan, creeSource } from './noeuds';
import { creeSonSlide } from './slide-son';

export const reglages = {
  ENABLE_ICE_SOUND: true,
  /** Gain on a full plate. */
  ICE_SND_VOL: 0.55,
  ENABLE_FEU_SOUND: true,
  /** Gain at the fire: the file nearly reaches full level. */
  FEU_SND_VOL: 0.9,
  /** Distances in metres up to which the fire is as loud as can be, and from which it is silent. */
  FEU_SND_PLEIN: 3.5,
  FEU_SND_M: 34,
};

const SON_GLACE = './assets/audio/sfx/ice-cracking.mp3';
const SON_FEU = './assets/audio/sfx/Feu.mp3';

/** A loop that plays for good once its file is there, and is heard by its gain. */
function creeBoucle(fichier: string) {
  let demandee = false;
  let volume: GainNode | null = null;
  let pan: StereoPannerNode | null = null;
  return {
    /** Silent until its file has come. `sortie` is asked once. */
    demarre(ctx: AudioContext, sortie: () => AudioNode | null): void {
      if (demandee) return;
      demandee = true;
      loadBuf(fichier)
        .then((son) => {
          if (!son) return;
          const source = creeSource(ctx, son, true);
          volume = creeGain(ctx, 0);
          pan = creePan(ctx, 0);
          branche(source, pan, volume, sortie());
          source.start();
        })
        .catch((e) => muet(e, 'son:boucle'));
    },
    /** For tools. */
    etat: () => ({ demandee, volume: volume?.gain.value ?? null, pan: pan?.pan.value ?? null }),
    regle(gain: number, cote = 0): void {
      if (volume) volume.gain.value = gain;
      if (pan) pan.pan.value = cote;
    },
  };
}

const glace = creeBoucle(SON_GLACE);
let _iceSndCur = 0;

/** Gain of the cracking ice, for ice of 0 to 1 under the sled. */
export function volumeGlace(facteur: number): number {
  return facteur > 0.05 ? reglages.ICE_SND_VOL * Math.min(1, facteur / 0.3) : 0;
}

/** Each image: ice under the runners. */
export function updateIceSound(): void {
  if (!actx) return;
  const { ENABLE_ICE_SOUND } = reglages;
  if (ENABLE_ICE_SOUND) glace.demarre(actx, sledOut);
  const { started, rx, rz } = etatLuge;
  const { playing, arriveeOuverte, freeCam, posLugOpen } = etatJeu;
  const fige = arriveeOuverte || freeCam || posLugOpen;
  const roule = playing && !fige && started && surNeige();
  const cible = ENABLE_ICE_SOUND && roule ? volumeGlace(iceFactorAt(rx, rz)) : 0;
  _iceSndCur += (cible - _iceSndCur) * (cible > _iceSndCur ? 0.14 : 0.2);
  glace.regle(_iceSndCur);
}

/** Lit fires, in world metres. Whoever lights one adds it. */
export const feuPos: { x: number; y: number; z: number }[] = [];

const feu = creeBoucle(SON_FEU);
let volumeFeuCur = 0;
let panFeuCur = 0;

/** How the loop of the nearest fire sounds now, for tools. */
export const feuSonEtat = () => feu.etat();

/** Gain of a fire at `d` metres: it weakens with the distance, and ends without a step. */
export function volumeFeu(d: number): number {
  const { FEU_SND_VOL, FEU_SND_PLEIN, FEU_SND_M } = reglages;
  if (d >= FEU_SND_M) return 0;
  const fin = 1 - smooth(FEU_SND_M / 2, FEU_SND_M, d);
  return FEU_SND_VOL * Math.min(1, FEU_SND_PLEIN / d) * fin;
}

/** Each image: the campfire nearest to the camera, whoever holds it. */
export function updateFeuSound(): void {
  if (!actx || !reglages.ENABLE_FEU_SOUND || feuPos.length === 0) return;
  feu.demarre(actx, () => masterGain);
  const m = etatVue.camera.matrixWorld.elements;
  let d = Infinity;
  let cote = 0;
  for (const { x, y, z } of feuPos) {
    const dx = x - m[12];
    const dy = y - m[13];
    const dz = z - m[14];
    const loin = Math.hypot(dx, dy, dz);
    if (loin >= d) continue;
    d = loin;
    // Its place along the camera's right; beside the fire, it is all around.
    cote = (dx * m[0] + dy * m[1] + dz * m[2]) / Math.max(loin, reglages.FEU_SND_PLEIN);
  }
  volumeFeuCur += (volumeFeu(d) - volumeFeuCur) * 0.2;
  panFeuCur += (clampv(cote, -1, 1) - panFeuCur) * 0.2;
  feu.regle(volumeFeuCur, panFeuCur);
}

const _sonSlide = creeSonSlide({
  audioCtx: audioCtx,
  sortie: () => masterGain,
  loadBuf: loadBuf,
  signale: muet,
});

/** For authors: is the scrape loaded, does it play? */
export const sondeRail = _sonSlide.etat;

const allure = (): number => Math.min(1, etatLuge.s / MAX_SPEED);

/** Loads the scrape before the first rail. */
export function startRailSound(): void {
  void _sonSlide.charge();
}

/** The sled has caught a rail. */
export function railSonDebut(): void {
  if (!essai.enCours) _sonSlide.debut(allure());
}

/** Each step on the rail; the scrape begins again if an author's tool has ended it. */
export function railSonNiveau(niveau = allure()): void {
  if (!essai.enCours) _sonSlide.debut(niveau);
}

/** Every way off the rail, and every new start. */
export function railSonFin(): void {
  if (!essai.enCours) _sonSlide.fin();
}
