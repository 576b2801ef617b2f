// Nodes of the audio graph, ready to be connected.
import { clampv } from '../commun/calcul';

/** A sound that is cut falls to silence in this time: cut at once it would click. */
const FONDU_S = 0.012;

/** Connects each node to the next one; missing ones are left out. */
export function branche(...noeuds: (AudioNode | null)[]): void {
  noeuds.filter((n) => n !== null).reduce((de, vers) => de.connect(vers));
}

export function creeGain(ctx: BaseAudioContext, valeur: number): GainNode {
  const noeud = ctx.createGain();
  noeud.gain.value = valeur;
  return noeud;
}

export function creeFiltre(
  ctx: BaseAudioContext,
  type: BiquadFilterType,
  hz: number,
  q: number,
): BiquadFilterNode {
  const noeud = ctx.createBiquadFilter();
  noeud.type = type;
  noeud.frequency.value = hz;
  noeud.Q.value = q;
  return noeud;
}

/** Null where the platform has no stereo panner: the sound is then centred. */
export function creePan(ctx: BaseAudioContext, pan: number): StereoPannerNode | null {
  if (!ctx.createStereoPanner) return null;
  const noeud = ctx.createStereoPanner();
  noeud.pan.value = clampv(pan, -1, 1);
  return noeud;
}

export function creeSource(
  ctx: BaseAudioContext,
  son: AudioBuffer,
  loop = false,
): AudioBufferSourceNode {
  const noeud = ctx.createBufferSource();
  noeud.buffer = son;
  noeud.loop = loop;
  return noeud;
}

/** Levels above `GENOU` are bent, up to `PLAGE`, and stay under 1. */
const GENOU = 0.75;
const PLAGE = 3;

/** What a level becomes at the very end: the same, unless several loud sounds meet. */
export function niveauBorne(x: number): number {
  const marge = 0.99 - GENOU;
  const exces = Math.abs(x) - GENOU;
  return exces <= 0 ? x : Math.sign(x) * (GENOU + marge * Math.tanh(exces / marge));
}

/** Connects `entree` to the loudspeaker so that nothing clips. */
export function brancheSortie(ctx: BaseAudioContext, entree: AudioNode): void {
  const points = 1024 * PLAGE + 1;
  const pli = ctx.createWaveShaper();
  pli.curve = Float32Array.from({ length: points }, (_, i) =>
    niveauBorne(PLAGE * ((2 * i) / (points - 1) - 1)),
  );
  branche(entree, creeGain(ctx, 1 / PLAGE), pli, ctx.destination);
}

/** White noise of `duree` seconds; `enveloppe` gets the share of the time passed. */
export function creeBruit(
  ctx: BaseAudioContext,
  duree: number,
  canaux = 1,
  enveloppe = (_part: number): number => 1,
): AudioBuffer {
  const n = Math.floor(ctx.sampleRate * duree);
  const bruit = ctx.createBuffer(canaux, n, ctx.sampleRate);
  for (let canal = 0; canal < canaux; canal++) {
    const x = bruit.getChannelData(canal);
    for (let i = 0; i < n; i++) x[i] = (2 * Math.random() - 1) * enveloppe(i / n);
  }
  return bruit;
}

/** Moves a gain from where it is to `cible`, from the time `t` on, without a click. */
export function fondu(param: AudioParam, cible: number, t: number): void {
  param.cancelScheduledValues(t);
  param.setValueAtTime(param.value, t);
  param.linearRampToValueAtTime(cible, t + FONDU_S);
}

/** Lets a sound fall silent, then stops it. */
export function coupe(source: AudioScheduledSourceNode, niveau: GainNode, t: number): void {
  fondu(niveau.gain, 0, t);
  source.stop(t + 0.02);
}
