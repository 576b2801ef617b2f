// The night around the rider: wind that opens on a ridge and closes in a hollow, and now and then
// an owl, a bell, a wolf or a dog somewhere in the dark.
import { rapproche } from '../commun/cadence';
import { clampv, lerpv } from '../commun/calcul';
import { worldMeters, wX, wZ } from '../commun/coordonnees';
import { muet } from '../commun/muet';
import { regle } from '../commun/regle';
import { etatJeu } from '../etat/etat-jeu';
import { etatLuge, VITESSE_MS } from '../etat/etat-luge';
import { hDessine } from '../terrain/dessin/sol-dessine';
import { nearForest } from '../terrain/formes/bandes-axes';
import { abriNorm } from './abri';
import {
  AUDIO_SRC,
  audioCtxActif,
  masterGain,
  playDistant,
  sonOuvert,
  suitLaPorte,
} from './audio-jeu';
import { branche, creeFiltre, creeGain } from './noeuds';

export const reglages = {
  /** Gain of the wind; its file is recorded very low. */
  WIND_GAIN: 2.2,
  /** The ground shelters from the wind. Off, it sounds the same everywhere. */
  ENABLE_VENT_ABRI: true,
  /** Share of the wind that is left in full shelter. */
  VENT_ABRI_VOL: 0.14,
  /** Low-pass in Hz, in full shelter and in the open. */
  VENT_ABRI_LP: [520, 15000] as [number, number],
  /** Whistle of an exposed ridge: its pitch in Hz, its most in dB. */
  VENT_SIFFLE: [2600, 7.5] as [number, number],
  /** Speed makes the wind louder and a little higher. */
  ENABLE_SPEED_WIND: true,
  SPEED_WIND_VOL: 1.4,
  SPEED_WIND_PITCH: 0.08,
  /** A fast sled makes a wind of its own: it sounds as open as this in the deepest hollow. */
  SPEED_WIND_OUVRE: 0.45,
  /** Where the rider is decides who calls, and how far away. Off, four calls that never change. */
  ENABLE_NUIT_VIVANTE: true,
};

/** Seconds between two looks at the horizon, and time constant of what one hears of it. */
const VENT_ABRI_PAS = 0.3;
const VENT_ABRI_TAU = 0.85;
const VITESSE_TAU = 0.3;
/** Speeds in m/s between which the wind of the ride rises. */
const VITESSE_VENT: [number, number] = [8, 30];
/** The two players run apart: the same gust comes again sooner in one than in the other. */
const VENT_ALLURES = [1, 0.965];

/** Distance in metres that halves a call, and over which the air takes its high notes. */
export const NUIT_D0 = 260;
export const NUIT_ABS = 900;

/** Shelter at the rider: as measured, as heard, and since when. */
export const abri = { abriCible: 0, abriCur: 0, abriT: 0, abriT0: 0, abriN: 0 };

let demarree = false;
const _windAudio: HTMLAudioElement[] = [];
let _windLP: BiquadFilterNode | null = null;
let _windSiffle: BiquadFilterNode | null = null;
let _windGain: GainNode | null = null;
let allure = 0;

/** What tools may change while the game runs. */
const REGLABLES = [
  'ENABLE_VENT_ABRI',
  'VENT_ABRI_VOL',
  'VENT_ABRI_LP',
  'VENT_SIFFLE',
  'ENABLE_NUIT_VIVANTE',
] as const;

export type ReglagesSon = Partial<
  Pick<typeof reglages, (typeof REGLABLES)[number]> & Pick<typeof abri, 'abriT' | 'abriT0'>
>;

/** Changes settings at once, and the clocks of the shelter, to measure it now. */
export function audioJeuRegle(o: ReglagesSon): void {
  regle(reglages, o, REGLABLES);
  regle(abri, o, ['abriT', 'abriT0']);
}

/** Starts wind and calls, once per page. A machine without sound plays on in silence. */
export function startAmbience(): void {
  if (demarree) return;
  demarree = true;
  try {
    demarreVent(audioCtxActif()).catch((e) => muet(e, 'son:vent'));
    armeLaNuit();
  } catch (e) {
    muet(e, 'son:ambiance');
  }
}

/**
 * A streamed loop is silent for a moment where it closes. Two players half a loop apart cover for
 * each other. They read from memory: not every window can seek in a file that it serves.
 */
async function demarreVent(ctx: AudioContext): Promise<void> {
  const reponse = await fetch(AUDIO_SRC.wind);
  if (!reponse.ok) throw new Error(`fichier introuvable (${reponse.status})`);
  const adresse = URL.createObjectURL(await reponse.blob());
  _windLP = creeFiltre(ctx, 'lowpass', reglages.VENT_ABRI_LP[1], 0.5);
  _windSiffle = creeFiltre(ctx, 'peaking', reglages.VENT_SIFFLE[0], 1.1);
  _windGain = creeGain(ctx, reglages.WIND_GAIN);
  branche(_windLP, _windSiffle, _windGain, masterGain);
  for (const [i, allure] of VENT_ALLURES.entries()) {
    const lecteur = new Audio(adresse);
    lecteur.loop = true;
    lecteur.playbackRate = allure;
    lecteur.preservesPitch = false;
    lecteur.addEventListener('error', () => muet(lecteur.error, 'son:vent'));
    lecteur.addEventListener('loadedmetadata', () => {
      lecteur.currentTime = (i / VENT_ALLURES.length) * lecteur.duration;
    });
    branche(ctx.createMediaElementSource(lecteur), creeGain(ctx, Math.SQRT1_2), _windLP);
    _windAudio.push(lecteur);
    suitLaPorte(lecteur);
  }
}

/** Each image: the wind, by the place and the speed of the rider. */
export function ventMaj(dt: number): void {
  const vite = reglages.ENABLE_SPEED_WIND && !etatJeu.arriveeOuverte;
  const [lent, rapide] = VITESSE_VENT;
  const k = vite ? clampv((etatLuge.s * VITESSE_MS - lent) / (rapide - lent), 0, 1) : 0;
  allure = rapproche(allure, k, dt, VITESSE_TAU);
  ventAbriApplique(abriMaj(), 1, 1 + reglages.SPEED_WIND_VOL * allure);
  const hauteur = 1 + reglages.SPEED_WIND_PITCH * allure;
  for (let i = 0; i < _windAudio.length; i++) {
    const lecteur = _windAudio[i];
    const voulue = hauteur * VENT_ALLURES[i];
    // Each change starts the browser's resampler anew: smaller ones than the ear notices can wait.
    if (Math.abs(lecteur.playbackRate - voulue) > 0.002) lecteur.playbackRate = voulue;
  }
}

/** Looks at the horizon three times a second; gives the shelter as heard, 0 to 1. */
export function abriMaj(): number {
  const a = abri;
  if (!reglages.ENABLE_VENT_ABRI) {
    a.abriCur = 0;
    return 0;
  }
  const maintenant = performance.now();
  const ecoule = (maintenant - (a.abriT0 || maintenant)) / 1000;
  const dt = ecoule > 0 && ecoule < 0.25 ? ecoule : 0.25;
  a.abriT0 = maintenant;
  a.abriT += dt;
  if (a.abriT >= VENT_ABRI_PAS) {
    a.abriT = 0;
    a.abriN += 1;
    mesureAbri();
  }
  a.abriCur = rapproche(a.abriCur, a.abriCible, dt, VENT_ABRI_TAU);
  return a.abriCur;
}

function mesureAbri(): void {
  try {
    abri.abriCible = abriNorm(hDessine, wX(etatLuge.rx), wZ(etatLuge.rz), worldMeters);
  } catch (e) {
    muet(e, 'son:abri');
  }
}

/** Low-pass in Hz for an openness of 0 to 1: even steps in octaves. */
export function ventCoupure(ouvert: number): number {
  const [bas, haut] = reglages.VENT_ABRI_LP;
  return bas * (haut / bas) ** ouvert;
}

/** How open the wind sounds, 0 to 1, at a place that is `ouvert`; `vit` is the factor of the speed. */
export function ventEntendu(ouvert: number, vit: number): number {
  const { SPEED_WIND_VOL, SPEED_WIND_OUVRE } = reglages;
  return Math.max(ouvert, (SPEED_WIND_OUVRE * (vit - 1)) / SPEED_WIND_VOL || 0);
}

/** Whistle in dB: it takes a really open place and a gust. */
export function ventSiffle(ouvert: number, rafale: number): number {
  return reglages.VENT_SIFFLE[1] * ouvert * ouvert * clampv(rafale, 0, 1);
}

/**
 * Sets the wind by the shelter `ab`; `sil` and `vit` are factors of its volume. Gives the share
 * that the shelter lets through.
 */
export function ventAbriApplique(ab: number, sil: number, vit: number): number {
  const { ENABLE_VENT_ABRI, VENT_ABRI_VOL, WIND_GAIN } = reglages;
  const ouvert = ENABLE_VENT_ABRI ? 1 - ab : 1;
  const entendu = ventEntendu(ouvert, vit);
  const part = lerpv(VENT_ABRI_VOL, 1, entendu);
  if (_windLP && _windSiffle && _windGain) {
    _windLP.frequency.value = ventCoupure(entendu);
    _windSiffle.gain.value = ENABLE_VENT_ABRI ? ventSiffle(ouvert, etatLuge.windNow) : 0;
    _windGain.gain.value = WIND_GAIN * sil * vit * part;
  }
  return part;
}

/** What the wind's nodes are set to now, for tools; null before the first sound. */
export const ventNoeuds = () => ({
  gain: _windGain?.gain.value ?? null,
  coupure_hz: _windLP?.frequency.value ?? null,
  sifflement_db: _windSiffle?.gain.value ?? null,
});

interface Bete {
  son: keyof typeof AUDIO_SRC;
  /** Distances in metres. */
  loin: [number, number];
  volume: number;
  /** Added chances near a forest, at the village and up high. */
  foret: number;
  village: number;
  haut: number;
  /** Volume, low-pass and echo of the call that never changes. */
  fixe: [number, number, number];
}

export const NUIT_BETES: readonly Bete[] = [
  {
    son: 'owl',
    loin: [60, 400],
    volume: 0.55,
    foret: 3.2,
    village: 0.5,
    haut: 0.8,
    fixe: [0.17, 340, 0.74],
  },
  {
    son: 'bell',
    loin: [700, 2600],
    volume: 1.35,
    foret: 0.5,
    village: 2.6,
    haut: 0.7,
    fixe: [0.5, 680, 0.6],
  },
  {
    son: 'wolf',
    loin: [600, 3000],
    volume: 1.25,
    foret: 1,
    village: 0.4,
    haut: 2.8,
    fixe: [0.32, 560, 0.72],
  },
  {
    son: 'dog',
    loin: [250, 1200],
    volume: 0.85,
    foret: 0.7,
    village: 2.4,
    haut: 0.5,
    fixe: [0.3, 620, 0.66],
  },
];

/** Added to every chance: anyone may call anywhere. */
const CHANCE_BASE = 0.35;
const CHANCE_REPETE = 0.15;

let _nuitDernier: Bete | null = null;

/** A call every 14 to 40 seconds, for as long as the page lives. */
function armeLaNuit(): void {
  setTimeout(
    () => {
      // What starts unheard would come back in its middle when the game resumes.
      if (sonOuvert()) appelle();
      armeLaNuit();
    },
    14_000 + 26_000 * Math.random(),
  );
}

function appelle(): void {
  try {
    if (reglages.ENABLE_NUIT_VIVANTE) crieDansLaNuit();
    else crieToujoursPareil();
  } catch (e) {
    muet(e, 'son:nuit');
  }
}

function crieToujoursPareil(): void {
  const u = Math.random();
  const i = u < 0.26 ? 0 : u < 0.5 ? 1 : u < 0.74 ? 2 : 3;
  const [volume, cutoff, reverb] = NUIT_BETES[i].fixe;
  playDistant(AUDIO_SRC[NUIT_BETES[i].son], { volume, cutoff, reverb });
}

/** Chance of each caller for a rider at `r`, 0 at the summit to 1 at the feet of the slopes. */
export function chancesDeCri(r: number, foret: boolean, dernier: Bete | null): number[] {
  const village = clampv((r - 0.72) / 0.28, 0, 1);
  const haut = clampv((0.62 - r) / 0.42, 0, 1);
  return NUIT_BETES.map((b) => {
    const chance = CHANCE_BASE + (foret ? b.foret : 0) + b.village * village + b.haut * haut;
    return b === dernier ? chance * CHANCE_REPETE : chance;
  });
}

/** How a call of this volume sounds from `d` metres away. */
export function criDeLoin(volume: number, d: number) {
  return {
    volume: clampv(volume / (1 + d / NUIT_D0), 0.05, 0.9),
    cutoff: clampv(14_000 * Math.exp(-d / NUIT_ABS), 240, 9000),
    reverb: clampv(0.18 + d / 3200, 0.2, 0.88),
  };
}

/** One call, now. */
export function crieDansLaNuit(): void {
  const { rx, rz } = etatLuge;
  const chances = chancesDeCri(
    2 * Math.hypot(rx - 0.5, rz - 0.5),
    nearForest(rx, rz, 120),
    _nuitDernier,
  );
  let t = Math.random() * chances.reduce((a, b) => a + b, 0);
  const i = chances.findIndex((chance) => (t -= chance) <= 0);
  const bete = NUIT_BETES[i < 0 ? NUIT_BETES.length - 1 : i];
  _nuitDernier = bete;
  const [pres, loin] = bete.loin;
  // Far is the common case.
  const d = lerpv(pres, loin, Math.sqrt(Math.random()));
  playDistant(AUDIO_SRC[bete.son], {
    ...criDeLoin(bete.volume, d),
    pan: (Math.random() < 0.5 ? -1 : 1) * (0.25 + 0.6 * Math.random()),
    rate: 0.97 + 0.06 * Math.random(),
  });
}
