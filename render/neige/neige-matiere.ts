// How matte the snow is: one level sets its roughness and its moon sheen together, on the
// terrain and on every snow object.

import { Color, type Material, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import {
  neigeEmissifPorte,
  neigeLustre,
  neigeMatiereMaj,
  neigeMatiereSource,
} from '../../terrain/neige/neige';
import { greffeLustre, MOON_RIM, rimU } from '../ciel/lune-greffes';
import { lustreNeige, rugositeNeige } from './neige-lumiere';

/** Strength of the moon sheen on bare snow. */
export const SOL_MOON_SHEEN = 0.24;
/** Most of the ground is seen at a grazing angle: only its crests may catch the sheen. */
export const FINESSE_SOL = 9;
const NEIGE_ROUGH_NUE = 0.76;
// Not 1: snow keeps a trace of reflection.
const NEIGE_ROUGH_MAT = 0.97;
const SOL_SHEEN_MAT = 0.45;
/** On snow the sheen is cold: the moon's own orange would look like dusk. */
export const LUSTRE_NEIGE = new Color(0xc4c8f4);

/** Colours of the night on snow: turned from the moon, facing it, hidden from it. */
export const TEINTES_LUNE = {
  couleur: new Vector3(0.52, 0.39, 0.82),
  eclat: new Vector3(1.15, 0.9, 1.7),
  ombre: new Vector3(0.72, 0.51, 1.08),
  direction: rimU.dir,
};

export const reglages = {
  /** Matte level, 0 to 1. Written by `neigeMatRegle` alone. */
  NEIGE_MAT: 0.75,
  /** One matter for terrain and objects; off, objects take the bare snow. */
  ENABLE_NEIGE_MATIERE_UNIQUE: true,
  ENABLE_NEIGE_EMISSIF_OBJETS: true,
};

/** Roughness of the terrain's snow. */
export function neigeRough(): number {
  return rugositeNeige(reglages.NEIGE_MAT, NEIGE_ROUGH_NUE, NEIGE_ROUGH_MAT);
}

/** Strength of the moon sheen on the terrain. */
export function neigeSheen(): number {
  return lustreNeige(reglages.NEIGE_MAT, SOL_MOON_SHEEN, SOL_SHEEN_MAT);
}

/** Share of the moon sheen that snow on objects keeps when it faces the camera. */
export function neigeObjMin(): number {
  return reglages.ENABLE_NEIGE_MATIERE_UNIQUE
    ? Math.min(1, 0.05 / Math.max(0.02, neigeLustre()))
    : 0.3;
}

neigeEmissifPorte(reglages.ENABLE_NEIGE_EMISSIF_OBJETS);
neigeMatiereSource(
  () => (reglages.ENABLE_NEIGE_MATIERE_UNIQUE ? neigeRough() : NEIGE_ROUGH_NUE),
  () => (reglages.ENABLE_NEIGE_MATIERE_UNIQUE ? neigeSheen() : SOL_MOON_SHEEN),
  neigeObjMin,
);

/** Puts the moon sheen on a material, once. */
export function applyMoonSheen(
  mat: Material | null | undefined,
  strength: number,
  plancher?: number,
  finesse?: number,
): void {
  const couleur = mat?.userData.neigeSurface ? LUSTRE_NEIGE : MOON_RIM;
  greffeLustre(mat, strength, plancher, couleur, finesse);
}

/** Sets the matte level (0 to 1) on all snow at once; without one, applies the current level. */
export function neigeMatRegle(v?: number) {
  const niveau = v == null ? Number.NaN : Number(v);
  if (Number.isFinite(niveau)) reglages.NEIGE_MAT = clampv(niveau, 0, 1);
  const sol = etatVue.snowMat;
  if (sol) {
    sol.roughness = neigeRough();
    sol.userData.moonSheenVal = neigeSheen();
    const vivant = sol.userData.moonSheenU?.uRimStr;
    if (vivant) vivant.value = neigeSheen();
  }
  const objets = neigeMatiereMaj();
  return {
    matite: +reglages.NEIGE_MAT.toFixed(2),
    rugosite: +neigeRough().toFixed(3),
    lustre: +neigeSheen().toFixed(3),
    matiere_unique: reglages.ENABLE_NEIGE_MATIERE_UNIQUE,
    objets_suivis: objets.matieres,
    objets_rugosite: objets.rugueux,
    objets_lustre: objets.lustres,
    rugosite_nue: NEIGE_ROUGH_NUE,
    lustre_nu: SOL_MOON_SHEEN,
    uniforme_vivant: !!sol?.userData.moonSheenU,
  };
}
