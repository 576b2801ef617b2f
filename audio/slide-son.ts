// The scrape of the runners on a rail: one loop, from the capture to the exit.
import { clampv } from '../commun/calcul';
import { branche, coupe, creeGain, creeSource } from './noeuds';

export const SON_SLIDE = './assets/audio/sfx/slides.mp3';
const RAIL_VOL = 0.5;

export interface ContexteSlide {
  audioCtx(): BaseAudioContext;
  /** Where the sound goes; nothing: straight out. */
  sortie(): AudioNode | null;
  loadBuf(path: string): Promise<AudioBuffer | null>;
  signale(e: unknown, site: string): void;
}

/** Gain of the scrape for a share of the top speed. */
function volumeSlide(niveau: number): number {
  return RAIL_VOL * Math.min(1, 0.25 + 0.75 * niveau);
}

export function creeSonSlide({ audioCtx, sortie, loadBuf, signale }: ContexteSlide) {
  let son: AudioBuffer | null = null;
  let attente: Promise<void> | null = null;
  let lecture: { source: AudioBufferSourceNode; volume: GainNode } | null = null;
  let voulu = false;
  let part = 0;

  function niveau(v: number): void {
    part = clampv(v, 0, 1);
    if (lecture) lecture.volume.gain.value = volumeSlide(part);
  }

  function demarre(): void {
    if (!voulu || !son || lecture) return;
    try {
      const ctx = audioCtx();
      const source = creeSource(ctx, son, true);
      const volume = creeGain(ctx, volumeSlide(part));
      branche(source, volume, sortie() ?? ctx.destination);
      source.start();
      lecture = { source, volume };
    } catch (e) {
      fin();
      signale(e, 'slide-son:debut');
    }
  }

  /** Loads the file; every call gives the same answer. */
  function charge(): Promise<void> {
    attente ??= loadBuf(SON_SLIDE).then(
      (b) => {
        son = b;
        demarre();
      },
      (e) => signale(e, 'slide-son:chargement'),
    );
    return attente;
  }

  /** The sled is on a rail, at this share of its top speed. */
  function debut(v = 0): void {
    voulu = true;
    niveau(v);
    demarre();
    void charge();
  }

  /** It has left the rail: nothing plays, nothing will start by itself. */
  function fin(): void {
    voulu = false;
    const arrete = lecture;
    lecture = null;
    if (!arrete) return;
    const { source, volume } = arrete;
    try {
      source.onended = () => volume.disconnect();
      coupe(source, volume, audioCtx().currentTime);
    } catch (e) {
      volume.disconnect();
      signale(e, 'slide-son:fin');
    }
  }

  const etat = () => ({
    fichier: SON_SLIDE,
    charge: son !== null,
    lecture: lecture !== null,
    boucle: lecture?.source.loop ?? false,
    volume: lecture?.volume.gain.value ?? 0,
    duree: son?.duration ?? 0,
  });

  return { charge, debut, niveau, fin, etat };
}
