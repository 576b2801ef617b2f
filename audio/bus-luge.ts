// Where all sounds of the sled and its rider meet. The place colours them: dull between trees,
// hollow between cliffs, clear in the open. The world's own sounds don't pass here.

import { etatLuge } from '../etat/etat-luge';
import { nearCouloir, nearForest } from '../terrain/formes/bandes-axes';
import { audioCtx, echoVers, masterGain } from './audio-jeu';
import { branche, creeFiltre, creeGain } from './noeuds';

interface Lieu {
  /** Low-pass in Hz. */
  lp: number;
  /** Share of the valley's echo. */
  echo: number;
}

export const reglages = {
  ENABLE_SLED_ACOUSTICS: true,
  OUVERT: { lp: 14_000, echo: 0 } as Lieu,
  FORET: { lp: 1600, echo: 0.12 } as Lieu,
  COULOIR: { lp: 9000, echo: 0.55 } as Lieu,
  /** Metres around trees and cliffs from which they are heard. */
  SLED_ZONE_M: 6,
};

let _sledIn: GainNode | null = null;
let _sledLP: BiquadFilterNode | null = null;
let _sledRevGain: GainNode | null = null;
const entendu: Lieu = { ...reglages.OUVERT };

/** The way in, built by the first call. */
export function sledOut(): AudioNode {
  if (_sledIn) return _sledIn;
  const ctx = audioCtx();
  _sledIn = creeGain(ctx, 1);
  _sledLP = creeFiltre(ctx, 'lowpass', entendu.lp, 0.5);
  _sledRevGain = creeGain(ctx, entendu.echo);
  branche(_sledIn, _sledLP, masterGain);
  branche(_sledLP, _sledRevGain, echoVers(masterGain));
  // Now, not at the top of the first big jump.
  echoVers(_sledIn);
  return _sledIn;
}

function lieu(): Lieu {
  const { ENABLE_SLED_ACOUSTICS, SLED_ZONE_M, OUVERT, FORET, COULOIR } = reglages;
  const { started, rx, rz } = etatLuge;
  if (!ENABLE_SLED_ACOUSTICS || !started) return OUVERT;
  if (nearCouloir(rx, rz, SLED_ZONE_M)) return COULOIR;
  return nearForest(rx, rz, SLED_ZONE_M) ? FORET : OUVERT;
}

/** Each image: what surrounds the sled. */
export function updateSledAcoustics(): void {
  if (!_sledLP || !_sledRevGain) return;
  const { lp, echo } = lieu();
  entendu.lp += (lp - entendu.lp) * 0.06;
  entendu.echo += (echo - entendu.echo) * 0.06;
  _sledLP.frequency.value = entendu.lp;
  _sledRevGain.gain.value = entendu.echo;
}
