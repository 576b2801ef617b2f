// The one audio context of the game, its master gain, and the players of single sounds. Every
// sound passes through the master, which is where the game falls silent.
import { essai } from '../commun/essai';
import { muet } from '../commun/muet';
import { etatJeu } from '../etat/etat-jeu';
import {
  branche,
  brancheSortie,
  coupe,
  creeBruit,
  creeFiltre,
  creeGain,
  creePan,
  creeSource,
  fondu,
} from './noeuds';

const SFX = './assets/audio/sfx';

/** Sounds of the night. */
export const AUDIO_SRC = {
  wind: `${SFX}/Ambiance-bbc_wind-atmos_nhu9322987.mp3`,
  bell: `${SFX}/Clochet-bbc_copenhagen_07061006.mp3`,
  owl: `${SFX}/Hibou-bbc_comedy-sou_07005150.mp3`,
  wolf: `${SFX}/Loup.mp3`,
  dog: `${SFX}/chien.mp3`,
};

/** What the rider shouts. */
export const CRIS = { oui: `${SFX}/Yes.mp3`, wouhou: `${SFX}/Whouhoo.mp3` };

/** Length of the valley's echo in seconds. */
const ECHO_S = 2.6;

/**
 * Both are absent until the first sound. Whoever must not open the context by itself tests
 * `actx`: no sound before the player has started a game.
 */
export let actx: AudioContext | null = null;
export let masterGain: GainNode | null = null;

let _muted = false;
/** The window has the player's eyes. */
let regardee = true;
/** What the master was last set to; null for a new one. */
let ouverte: boolean | null = null;
/** Streamed players, which would run on behind a closed master. */
const lecteurs: HTMLMediaElement[] = [];
const _bufCache = new Map<string, Promise<AudioBuffer | null>>();
let echo: AudioBuffer | null = null;

/** Keeps the sound in step with the window. Once, at the start of the page. */
export function audioJeuInstalle(): void {
  window.addEventListener('blur', () => regarde(false));
  window.addEventListener('focus', () => regarde(true));
  document.addEventListener('visibilitychange', () => regarde(!document.hidden));
  // A browser may hold all sound back until the player has pressed something.
  for (const geste of ['keydown', 'pointerdown']) window.addEventListener(geste, reveille);
}

function regarde(oui: boolean): void {
  regardee = oui;
  applyAudioGate();
}

function reveille(): void {
  if (!regardee) regarde(true);
  if (actx?.state === 'suspended') actx.resume().then(applyAudioGate, () => {});
}

/** The audio context, created by the first call. */
export function audioCtx(): AudioContext {
  if (actx) return actx;
  actx = new AudioContext();
  masterGain = creeGain(actx, 1);
  brancheSortie(actx, masterGain);
  ouverte = null;
  return actx;
}

/** The context, asked to run: a refusal waits for the player's next key. */
export function audioCtxActif(): AudioContext {
  const ctx = audioCtx();
  ctx.resume().catch(() => {});
  return ctx;
}

/** Decodes a file, once per page. Gives null, after one report, when it is missing or broken. */
export function loadBuf(path: string): Promise<AudioBuffer | null> {
  let son = _bufCache.get(path);
  if (!son) {
    son = charge(path).catch((e) => {
      muet(e, `son:${path.slice(path.lastIndexOf('/') + 1)}`);
      return null;
    });
    _bufCache.set(path, son);
  }
  return son;
}

async function charge(path: string): Promise<AudioBuffer> {
  const reponse = await fetch(path);
  if (!reponse.ok) throw new Error(`fichier introuvable (${reponse.status})`);
  return audioCtx().decodeAudioData(await reponse.arrayBuffer());
}

/** Calls `joue` once the file is decoded, now or later; never when it can't be had. */
export function quandPret(path: string, joue: (son: AudioBuffer) => void): void {
  // Thousands of steps that are tried out at once would be heard together.
  if (essai.enCours) return;
  loadBuf(path)
    .then((son) => son && joue(son))
    .catch((e) => muet(e, 'son:joue'));
}

/** The echo of the valley: noise that dies away. */
function _reverb(): AudioBuffer {
  echo ??= creeBruit(audioCtx(), ECHO_S, 2, (part) => (1 - part) ** 2.8);
  return echo;
}

const echos = new WeakMap<AudioNode, ConvolverNode>();

/** The valley's echo of all that leaves by `sortie`: to make another one takes several images. */
export function echoVers(sortie: AudioNode | null): AudioNode | null {
  if (!sortie) return null;
  let noeud = echos.get(sortie);
  if (!noeud) {
    noeud = sortie.context.createConvolver();
    noeud.buffer = _reverb();
    noeud.connect(sortie);
    echos.set(sortie, noeud);
  }
  return noeud;
}

/** Plays a file once; `monte` connects it. Never throws. Gives what ends it, also before it is heard. */
function joue(
  path: string,
  volume: number,
  rate: number,
  monte: (son: AudioNode, ctx: AudioContext) => void,
): () => void {
  let voulu = true;
  let finit = (): void => {
    voulu = false;
  };
  if (essai.enCours) return finit;
  try {
    const ctx = audioCtxActif();
    quandPret(path, (son) => {
      if (!voulu) return;
      const source = creeSource(ctx, son);
      if (rate > 0) source.playbackRate.value = rate;
      const niveau = creeGain(ctx, volume);
      branche(source, niveau);
      monte(niveau, ctx);
      source.start();
      finit = () => coupe(source, niveau, ctx.currentTime);
    });
  } catch (e) {
    muet(e, 'son:joue');
  }
  return () => finit();
}

/** Plays a file once as it was recorded. */
export function playBrut(path: string, volume = 1, rate = 1): void {
  joue(path, volume, rate, (son) => branche(son, masterGain));
}

export interface SonLointain {
  volume?: number;
  /** Low-pass in Hz: the lower, the farther. */
  cutoff?: number;
  /** Share of the valley's echo, 0 to 1. */
  reverb?: number;
  rate?: number;
  pan?: number;
  /** Another way out than the master. */
  dest?: AudioNode;
}

/** Plays a file once as if heard from afar. Gives what ends it: only its echo then dies away. */
export function playDistant(path: string, options: SonLointain = {}): () => void {
  const { volume = 0.5, cutoff = 900, reverb = 0.5, rate = 1, pan = 0 } = options;
  return joue(path, volume, rate, (son, ctx) => {
    const sortie = options.dest ?? masterGain;
    const air = creeFiltre(ctx, 'lowpass', cutoff, 0.6);
    const cote = pan === 0 ? null : creePan(ctx, pan);
    branche(son, air, cote);
    branche(cote ?? air, creeGain(ctx, 1 - reverb * 0.5), sortie);
    branche(cote ?? air, creeGain(ctx, reverb), echoVers(sortie));
  });
}

/** The game is to be heard: in play, not paused, not muted, and looked at. */
export function sonOuvert(): boolean {
  return !_muted && regardee && etatJeu.playing && !etatJeu.paused;
}

/** A streamed player stops while the game is silent, and goes on where it stopped. */
export function suitLaPorte(lecteur: HTMLMediaElement): void {
  lecteurs.push(lecteur);
  if (sonOuvert()) lecteur.play().catch(() => {});
}

/** Opens or closes the master and the streamed players, by the state of the game. */
export function applyAudioGate(): void {
  ouverte = sonOuvert();
  if (actx && masterGain) fondu(masterGain.gain, ouverte ? 1 : 0, actx.currentTime);
  for (const lecteur of lecteurs) {
    if (ouverte) lecteur.play().catch(() => {});
    else lecteur.pause();
  }
}

/** Each image: the sound follows whatever paused, resumed or ended the game. */
export function porteSonMaj(): void {
  if (sonOuvert() !== ouverte) applyAudioGate();
}

/** The player's mute. It lasts until the page closes. */
export function toggleMute(): void {
  _muted = !_muted;
  applyAudioGate();
  const libelle = document.getElementById('soundLabel');
  if (libelle) libelle.textContent = _muted ? 'Son : coupé' : 'Son : activé';
}
