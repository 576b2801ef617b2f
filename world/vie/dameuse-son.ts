// One diesel engine for all groomers: that of the nearest. Far away it is dull and faint, and its
// pitch bends as the rider passes.
import { actx, loadBuf, masterGain } from '../../audio/audio-jeu';
import { branche, creeFiltre, creeGain, creePan, creeSource } from '../../audio/noeuds';
import { partEn, rapproche } from '../../commun/cadence';
import { clampv } from '../../commun/calcul';

export const reglages = {
  DAM_SON: true,
  /** Gain beside a groomer. */
  DAM_SON_VOL: 0.45,
  /** Metres up to which it is as loud as can be, and from which it is silent. */
  DAM_SON_PROCHE: 45,
  DAM_SON_LOIN: 700,
  DAM_DOPPLER: true,
};

const SON = './assets/audio/sfx/dameuse.mp3';
/** Highest tones that are heard, in Hz. */
const DAM_COUPE_PROCHE = 9000;
const DAM_COUPE_LOIN = 260;
/** Speed of sound, and the speed above which the camera has jumped rather than moved, in m/s. */
const DAM_SON_C = 343;
const DAM_DOPPLER_VMAX = 110;
const DAM_DOPPLER_TAU = 0.08;

interface Voix {
  source: AudioBufferSourceNode;
  filtre: BiquadFilterNode;
  pan: StereoPannerNode | null;
  gain: GainNode;
}

export let voix: Voix | null = null;
let demandee = false;
export const lisse = { gain: 0, coupe: DAM_COUPE_LOIN, pan: 0, ton: 1 };
/** Speed in m/s at which the nearest groomer goes away. */
export let eloigne = 0;

/** Pitch for a listener and a source that come toward each other at these speeds, in m/s. */
export function dopplerFacteur(vEcoute: number, vSource: number): number {
  return (DAM_SON_C + vEcoute) / (DAM_SON_C - vSource);
}

/** Share of the full gain, and the highest tone in Hz, at `d` metres. */
export function loiSon(d: number): { gain: number; coupe: number } {
  const { DAM_SON_PROCHE, DAM_SON_LOIN } = reglages;
  const t = clampv((d - DAM_SON_PROCHE) / (DAM_SON_LOIN - DAM_SON_PROCHE), 0, 1);
  return {
    gain: (1 - t) ** 1.7,
    coupe: DAM_COUPE_PROCHE * (DAM_COUPE_LOIN / DAM_COUPE_PROCHE) ** t,
  };
}

async function _sonDemarre(ctx: AudioContext): Promise<void> {
  demandee = true;
  const son = await loadBuf(SON);
  if (!son) return;
  const source = creeSource(ctx, son, true);
  const filtre = creeFiltre(ctx, 'lowpass', DAM_COUPE_LOIN, 0.6);
  voix = { source, filtre, pan: creePan(ctx, 0), gain: creeGain(ctx, 0) };
  branche(source, filtre, voix.pan, voix.gain, masterGain);
  source.start();
}

/** What is heard of the nearest groomer. */
export interface Ecoute {
  /** Metres away on the map. */
  d: number;
  /** -1 left, 1 right. */
  pan: number;
  /** Speeds of the camera and of the groomer toward each other, in m/s. */
  vEcoute: number;
  vSource: number;
}

/** Each image in which the groomers move. */
export function dameuseSonMaj({ d, pan, vEcoute, vSource }: Ecoute, dt: number): void {
  if (!reglages.DAM_SON || !actx || dt <= 0) return;
  if (!demandee) void _sonDemarre(actx);
  const { gain, coupe } = loiSon(d);
  const part = partEn(60 * dt, 0.07);
  lisse.gain += (gain * reglages.DAM_SON_VOL - lisse.gain) * part;
  lisse.coupe += (coupe - lisse.coupe) * part;
  lisse.pan += (pan - lisse.pan) * part;
  // A journey over the map has no pitch.
  if (Math.abs(vEcoute) <= DAM_DOPPLER_VMAX) {
    eloigne = -(vSource + vEcoute);
    const ton = reglages.DAM_DOPPLER ? dopplerFacteur(vEcoute, vSource) : 1;
    lisse.ton = rapproche(lisse.ton, ton, dt, DAM_DOPPLER_TAU);
  }
  if (!voix) return;
  voix.gain.gain.value = lisse.gain;
  voix.filtre.frequency.value = lisse.coupe;
  if (voix.pan) voix.pan.pan.value = lisse.pan;
  voix.source.playbackRate.value = lisse.ton;
}
