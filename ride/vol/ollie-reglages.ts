// The ollie of this game: as high as a rail log and a little more, whatever the flight weighs. Also
// the try of another flight weight, which authors use to compare jumps.

import { ssm } from '../../terrain/hauteurs/noise';
import { sautHudMaj } from './journal-sauts';
import { type Calage, calageOllie, GRAVITE_ESSAIS } from './ollie';
import { G_JEU, G_WORLD } from './saut';
import { G_SCALE_VOL, poidsVol, VGRAV } from './vol';

/** A rail log rises 0.80 m above the snow. */
export const OLLIE_H_MAX = 0.86;
/** What a full flick, fully charged, really measures. */
export const OLLIE_CREST_MAX = 1.12;
/** Seconds in the air off a rail: enough for a half-turn. */
const OLLIE_RAIL_T = 0.72;

/** Landing compression under which the sled can jump again. */
export const LAND_COMP_READY = 0.15;

/** Curvature of the slightest crest. */
export const POP_CURV_BLOCK = -0.002;

export const reglages = {
  /** Off, a jump needs a crest. */
  ENABLE_OLLIE_PARTOUT: true,
  /** The jump fades in below its threshold instead of switching on. */
  ENABLE_POP_DOUX: true,
  POP_JUMP_THRESH: 0.15,
  POP_DOUX_BAS: 0.65,
  /** A jump on a crest is this much higher, in full from this many times the least curvature. */
  OLLIE_CRETE_K: 0.25,
  OLLIE_CRETE_PLEIN: 6,
};

/** Vertical speed for a flick of 1, and what an ollie off a rail has more. */
export let POP_JUMP_GAIN = 0.08;
export let OLLIE_K = 1.35;

/** Can the rider jump on snow of this curvature (1/m, negative on a crest)? */
export function sautPermis(courbure: number): boolean {
  return reglages.ENABLE_OLLIE_PARTOUT || courbure < POP_CURV_BLOCK;
}

/** Height that a crest adds to a jump: 0 on the flat, 1 on a sharp one. */
function partCrete(courbure: number): number {
  const { ENABLE_OLLIE_PARTOUT, OLLIE_CRETE_PLEIN } = reglages;
  if (!ENABLE_OLLIE_PARTOUT) return 0;
  return ssm((courbure - POP_CURV_BLOCK) / (POP_CURV_BLOCK * (OLLIE_CRETE_PLEIN - 1)));
}

/** Weakest flick that lifts the sled. */
export function seuilPop(): number {
  const { ENABLE_POP_DOUX, POP_JUMP_THRESH, POP_DOUX_BAS } = reglages;
  return ENABLE_POP_DOUX ? POP_JUMP_THRESH * POP_DOUX_BAS : POP_JUMP_THRESH;
}

/** Share of a full jump that a flick earns, 0 to 1. */
export function qualitePop(pop: number): number {
  const plein = reglages.POP_JUMP_THRESH;
  const bas = seuilPop();
  return bas < plein ? ssm((pop - bas) / (plein - bas)) : pop > plein ? 1 : 0;
}

/** Vertical speed that a flick gives; `qualite` as above. */
export function vyPop(pop: number, qualite: number, courbure = 0): number {
  const crete = Math.sqrt(1 + reglages.OLLIE_CRETE_K * partCrete(courbure));
  return POP_JUMP_GAIN * pop * qualite * crete;
}

/** Solves the ollie for the flight weight in force. */
export function ollieCale(): Calage | undefined {
  if (!reglages.ENABLE_OLLIE_PARTOUT) return undefined;
  const c = calageOllie(VGRAV, {
    hMax: OLLIE_H_MAX,
    crestMax: OLLIE_CREST_MAX,
    railT: OLLIE_RAIL_T,
  });
  POP_JUMP_GAIN = c.popGain;
  OLLIE_K = c.ollieK;
  return c;
}
ollieCale();

const centiemes = (v: number): number => Math.round(v * 100) / 100;

/** Flies with another weight, a factor of the world's; an unknown one counts as 1. */
export function graviteEssai(f: unknown) {
  const n = GRAVITE_ESSAIS.find((g) => g === Number(f)) ?? 1;
  poidsVol(n);
  const c = ollieCale();
  sautHudMaj();
  return {
    gravite: n,
    g_jeu_vol: centiemes(G_WORLD * G_SCALE_VOL),
    g_jeu_pilotage: centiemes(G_JEU),
    ollie_hauteur_m: centiemes(c?.hauteur_m ?? OLLIE_H_MAX),
    ollie_vol_s: centiemes(c?.vol_s ?? 0),
    sortie_rail_m: centiemes(c?.railHauteur_m ?? 0),
  };
}
