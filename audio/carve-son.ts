// The continuous sound of an edge that cuts the snow: noise, shaped in each image by how hard the
// sled turns, how fast it goes and how much it skids. Straight on it is silent by itself.
import { arrondi, clampv, lerpv } from '../commun/calcul';
import { regle } from '../commun/regle';
import { branche, creeBruit, creeFiltre, creeGain, creePan, creeSource } from './noeuds';

const F0 = 900;
const KF = 130;

/** Settings, read in each image: a change acts at once. */
export const CS = {
  VOL: 0.26,
  /** Speed in m/s at which the sound is full; beyond it still grows. */
  V_REF: 22,
  V_EXP: 1.2,
  /** Below 1, a medium turn is already well heard. */
  CH_EXP: 0.8,
  /** Load in g under which the sled goes straight on. */
  CH_SEUIL: 0.06,

  /** Pitch of the edge in Hz: standing still, per m/s, at most. */
  F0,
  KF,
  F_MAX: 6200,
  /** A clean carve is a thin whistle, a skid a broad scrape. */
  Q_CARVE: 8,
  Q_SKID: 0.9,
  /** Low-pass of the scrape in Hz, and per m/s; its gain in a full skid. */
  F_RACLE: 380,
  KR: 60,
  G_RACLE: 0.95,
  /** Groomed snow is harder: higher and thinner. */
  DAMEE_F: 1.35,
  DAMEE_Q: 1.3,

  /** The edge sticks and slips: rate in Hz, per m/s, and depth at rest and at full load. */
  CHAT_F0: 26,
  CHAT_KF: 2.2,
  CHAT_MIN: 0.12,
  CHAT_MAX: 0.55,

  /** A bite: load reached, its rise per second, gain of its sample, shortest time between two. */
  ATT_SEUIL: 0.45,
  ATT_MONTE: 1.3,
  ATT_VOL: 0.34,
  ATT_PAUSE: 0.28,

  /** Toward the side of the turn; 0 is centred. */
  PAN: 0.7,
  /** Share of the way that the timbre goes in one image. */
  LISSE: 0.14,
};

export interface EntreeCarve {
  /** m/s */
  v: number;
  /** Lean on the edge and the largest one, in radians. */
  lean: number;
  leanMax: number;
  /** 0 to 1 */
  skid: number;
  /** Groomed share of the snow. */
  damee: number;
  steer: number;
  /** On the snow, moving, not paused. */
  actif: boolean;
}

/** What the edge should sound like. */
export interface TimbreCarve {
  volume: number;
  hz: number;
  q: number;
  /** Low-pass of the scrape. */
  racleHz: number;
  carre: number;
  racle: number;
  broutement: number;
}

interface Graphe {
  bande: BiquadFilterNode;
  basse: BiquadFilterNode;
  carre: GainNode;
  racle: GainNode;
  brout: GainNode;
  broutOsc: OscillatorNode;
  broutGain: GainNode;
  volume: GainNode;
  pan: StereoPannerNode | null;
}

let graphe: Graphe | null = null;
const cible: TimbreCarve = {
  volume: 0,
  hz: F0,
  q: 2,
  racleHz: CS.F_RACLE,
  carre: 1,
  racle: 0,
  broutement: CS.CHAT_MIN,
};
const son: TimbreCarve = { ...cible };
const TIMBRE = ['hz', 'q', 'racleHz', 'carre', 'racle', 'broutement'] as const;

/** `mord`: the edge engages in this image. `vN`, `chN`: speed and load, 1 when full. */
const resultat = { mord: false, vN: 0, chN: 0 };
let chargeAvant = 0;
let attente = 0;
const releve = { v: 0, g: 0, skid: 0, damee: 0 };

/** Builds the sound into `out`. False when it stands already, or without context or way out. */
export function carveSonInstalle(ctx: BaseAudioContext | null, out: AudioNode | null): boolean {
  if (graphe || !ctx || !out) return false;
  const bruit = creeSource(ctx, creeBruit(ctx, 2), true);
  const g: Graphe = {
    bande: creeFiltre(ctx, 'bandpass', son.hz, son.q),
    basse: creeFiltre(ctx, 'lowpass', son.racleHz, 0.7),
    carre: creeGain(ctx, 1),
    racle: creeGain(ctx, 0),
    brout: creeGain(ctx, 1),
    broutOsc: ctx.createOscillator(),
    broutGain: creeGain(ctx, 0),
    volume: creeGain(ctx, 0),
    pan: creePan(ctx, 0),
  };
  g.broutOsc.type = 'sawtooth';
  g.broutOsc.frequency.value = CS.CHAT_F0;
  g.broutOsc.connect(g.broutGain).connect(g.brout.gain);
  branche(bruit, g.bande, g.carre, g.brout);
  branche(bruit, g.basse, g.racle, g.brout);
  branche(g.brout, g.volume, g.pan, out);
  bruit.start();
  g.broutOsc.start();
  graphe = g;
  return true;
}

/** Load of the edge, 0 to 1.2: what a sled that leans so far needs to stay up. */
export function chargeCarre(lean: number, leanMax: number): number {
  const pleine = Math.tan(Math.max(0.2, leanMax)) - CS.CH_SEUIL;
  return clampv((Math.tan(Math.abs(lean)) - CS.CH_SEUIL) / Math.max(0.05, pleine), 0, 1.2);
}

/** Fills `t` with the sound of an edge under load `chN` at `v` m/s. */
export function timbreCarve(
  t: TimbreCarve,
  chN: number,
  v: number,
  skid: number,
  damee: number,
): void {
  t.volume = CS.VOL * chN ** CS.CH_EXP * (v / CS.V_REF) ** CS.V_EXP;
  t.hz = Math.min(CS.F_MAX, (CS.F0 + CS.KF * v) * lerpv(1, CS.DAMEE_F, damee));
  const net = (1 - skid) * Math.min(1, 0.35 + chN);
  t.q = lerpv(CS.Q_SKID, CS.Q_CARVE, net) * lerpv(1, CS.DAMEE_Q, damee);
  t.racleHz = CS.F_RACLE + CS.KR * v * Math.max(0.25, skid);
  t.carre = 1 - 0.55 * skid;
  t.racle = CS.G_RACLE * skid;
  t.broutement = CS.CHAT_MIN + (CS.CHAT_MAX - CS.CHAT_MIN) * Math.min(1, chN) * (1 - skid);
}

/** One image, `dt` seconds of ride after the last one. The answer is the same record each time. */
export function carveSonFrame(e: EntreeCarve, dt: number): Readonly<typeof resultat> {
  resultat.mord = false;
  if (!graphe) return resultat;
  const d = clampv(dt || 1 / 60, 0.001, 0.1);
  const v = e.actif ? Math.max(0, e.v) : 0;
  const chN = e.actif ? chargeCarre(e.lean, e.leanMax) : 0;
  const skid = clampv(e.skid, 0, 1);
  const damee = clampv(e.damee, 0, 1);
  timbreCarve(cible, chN, v, skid, damee);
  for (const cle of TIMBRE) son[cle] += (cible[cle] - son[cle]) * CS.LISSE;
  // A released edge stops quickly: no hiss lingers on the straight.
  son.volume += (cible.volume - son.volume) * (cible.volume < son.volume ? 0.28 : 0.2);
  ecris(graphe, v, e.steer);
  resultat.vN = v / CS.V_REF;
  resultat.chN = chN;
  resultat.mord = mord(chN, resultat.vN, d) && e.actif;
  releve.v = v;
  releve.g = e.actif ? Math.tan(Math.abs(e.lean)) : 0;
  releve.skid = skid;
  releve.damee = damee;
  return resultat;
}

/** Plain values: scheduled ones, sixty times a second, would pile up in the audio engine. */
function ecris(g: Graphe, v: number, steer: number): void {
  g.bande.frequency.value = son.hz;
  g.bande.Q.value = son.q;
  g.basse.frequency.value = son.racleHz;
  g.carre.gain.value = son.carre;
  g.racle.gain.value = son.racle;
  g.volume.gain.value = Math.max(0, son.volume);
  g.broutOsc.frequency.value = CS.CHAT_F0 + CS.CHAT_KF * v;
  // Deeper chatter bites harder; it isn't louder.
  g.broutGain.gain.value = son.broutement / 2;
  g.brout.gain.value = 1 - son.broutement / 2;
  if (g.pan) g.pan.pan.value = clampv(steer * CS.PAN, -1, 1);
}

/** The load rises fast past a threshold. A turn that is held bites once. */
function mord(chN: number, vN: number, d: number): boolean {
  const montee = (chN - chargeAvant) / d;
  chargeAvant = chN;
  attente = Math.max(0, attente - d);
  if (attente > 0 || chN < CS.ATT_SEUIL || montee < CS.ATT_MONTE || vN <= 0.15) return false;
  attente = CS.ATT_PAUSE;
  return true;
}

/** Silence, at once. */
export function carveSonCoupe(): void {
  if (!graphe) return;
  son.volume = 0;
  chargeAvant = 0;
  attente = 0;
  graphe.volume.gain.value = 0;
}

/** Factors and values that a tool may try. Gives a copy of all settings. */
export function carveSonRegle(
  o: Partial<
    Record<'vol' | 'aigu' | 'tendu' | 'brout' | 'racle' | 'attaque' | 'pan' | 'vref', number>
  > = {},
): typeof CS {
  const { vol, aigu, tendu, brout, racle, attaque, pan, vref } = regle(
    {
      vol: CS.VOL,
      aigu: CS.KF / KF,
      tendu: CS.Q_CARVE,
      brout: CS.CHAT_MAX,
      racle: CS.G_RACLE,
      attaque: CS.ATT_VOL,
      pan: CS.PAN,
      vref: CS.V_REF,
    },
    o,
  );
  CS.VOL = Math.max(0, vol);
  CS.KF = KF * aigu;
  CS.F0 = F0 * aigu;
  CS.Q_CARVE = Math.max(0.5, tendu);
  CS.CHAT_MAX = clampv(brout, 0, 0.8);
  CS.G_RACLE = Math.max(0, racle);
  CS.ATT_VOL = Math.max(0, attaque);
  CS.PAN = clampv(pan, 0, 1);
  CS.V_REF = Math.max(4, vref);
  return { ...CS };
}

/** The last image, for tools. */
export function carveSonEtat() {
  const r = (v: number, chiffres = 3): number => arrondi(v, chiffres);
  return {
    installe: graphe !== null,
    v_ms: r(releve.v, 1),
    charge_g: r(releve.g),
    charge_norm: r(resultat.chN),
    derive: r(releve.skid),
    damee: r(releve.damee),
    volume: r(son.volume),
    hauteur_hz: r(son.hz, 0),
    resonance: r(son.q, 2),
    raclement: r(son.racle),
    broutement_hz: r(CS.CHAT_F0 + CS.CHAT_KF * releve.v, 1),
    broutement: r(son.broutement),
  };
}
