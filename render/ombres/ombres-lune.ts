// The moon throws live shadows through one square map that follows the rider. The player picks
// how fine it is; off is a level too.
import { clampv } from '../../commun/calcul';
import { prefGet, prefHas, prefSet } from '../../commun/preferences';
import { etatVue } from '../../etat/etat-vue';
import { moonLight } from '../ciel/lumiere-nuit';
import { ombreCuiteOccupe } from '../lampes/ombre-reverbere-cuite';
import { lumiereFeu } from '../lampes/reserve';
import { shadowEtat } from '../scene/scene';
import { lumiereLuneInstalle } from './lumiere-lune';

export interface Preset {
  readonly id: string;
  /** Side of the shadow map in texels. */
  readonly px: number;
  /** Half the side, in metres, of the ground that bias, filter and casters reckon with. */
  readonly m: number;
}

export const SHADOW_PRESETS: readonly Preset[] = [
  { id: 'fines', px: 2048, m: 110 },
  { id: 'equilibrees', px: 2048, m: 175 },
  { id: 'legeres', px: 2048, m: 100 },
  { id: 'larges', px: 512, m: 300 },
];

/** Levels that the player steps through, from off to the finest. */
export const SHADOW_ETATS: readonly number[] = [-1, 2, 1, 0];
export const SHADOW_NOMS: Readonly<Record<string, string>> = {
  '-1': 'coupées',
  '0': 'fines',
  '1': 'moyennes',
  '2': 'basses',
  '3': 'larges',
};

export const reglages = {
  ENABLE_MOON_SHADOWS: true,
  /** The terrain casts nothing into the map: it would cost more than all the rest. */
  CUT_TERRAIN_SHADOW: true,
  /** Solid decor casts for real. */
  ENABLE_OMBRES_TOUT: true,
  /** Height in metres from which a placed or seeded model casts. */
  OMBRE_DEBOUT_M: 0.4,
  /** Half the side in metres of the ground that the map really covers; 0 takes the preset's. */
  OMBRE_VIVANTE_M: 60,
};

/** Shadow bias per ground texel. */
const SHADOW_NBIAS_K = 1;

/** The selected preset; one always stands. */
export function presetOmbre(): Preset {
  return SHADOW_PRESETS[etatVue.SHADOW_PRESET] ?? SHADOW_PRESETS[1];
}

/** Half the side, in metres, of the ground that the shadow map covers. */
export function shadowPortee(p: Preset): number {
  return reglages.OMBRE_VIVANTE_M > 0 ? reglages.OMBRE_VIVANTE_M : p.m;
}

export function shadowNBias(): number {
  const p = presetOmbre();
  return (SHADOW_NBIAS_K * 2 * shadowPortee(p)) / p.px;
}

/** Gives the moon's shadow map the size, reach and bias of the selected preset. */
export function applyMoonShadowRes(): void {
  const p = presetOmbre();
  const r = shadowPortee(p);
  const ombre = moonLight.shadow;
  ombre.normalBias = shadowNBias();
  ombre.mapSize.set(p.px, p.px);
  ombre.map?.dispose();
  ombre.map = null;
  const cam = ombre.camera;
  cam.left = cam.bottom = -r;
  cam.right = cam.top = r;
  cam.updateProjectionMatrix();
  ombre.needsUpdate = true;
}

/**
 * Starts or ends the drawing of the moon's shadows. The light goes on casting, at strength 0: a
 * light that stops, or a renderer without shadows, would compile every material anew.
 */
function allume(on: boolean): void {
  etatVue.ombresLune = on;
  moonLight.shadow.intensity = on ? 1 : 0;
  moonLight.shadow.autoUpdate = on;
}

/**
 * Each image, before drawing: the moon's shadows wait while the fire's are drawn. Both in one image
 * would be the most costly one of the game, and nobody sees a shadow that is an image late.
 */
export function ombreLuneCede(): void {
  const occupe = lumiereFeu.shadow.needsUpdate || ombreCuiteOccupe();
  moonLight.shadow.autoUpdate = etatVue.ombresLune && !occupe;
}

let appelle = (): void => {};

/**
 * For a machine that draws without a card and begins without live shadows: every material is ready a
 * third sooner when it knows of none. Before anything is compiled. `retour` is called when a shadow
 * level is chosen after all, and must have everything compiled anew.
 */
export function ombresOubliees(retour: () => void): void {
  moonLight.castShadow = lumiereFeu.castShadow = false;
  appelle = retour;
}

/** Whether materials know of live shadows. */
export const ombresConnues = (): boolean => moonLight.castShadow;

/** Applies a shadow level: below 0 off, else a preset. Stores it unless `persiste` is false. */
export function applyShadowEtat(e: number, persiste = true): void {
  if (e >= 0 && reglages.ENABLE_MOON_SHADOWS && !ombresConnues()) {
    moonLight.castShadow = lumiereFeu.castShadow = true;
    appelle();
  }
  allume(e >= 0);
  if (e >= 0) {
    etatVue.SHADOW_PRESET = Math.min(SHADOW_PRESETS.length - 1, Math.trunc(e));
    applyMoonShadowRes();
  }
  if (persiste) prefSet('shadowQ', e);
}

/** The level after the current one in the player's cycle. */
export function ombreSuivante(): number {
  return SHADOW_ETATS[(SHADOW_ETATS.indexOf(shadowEtat()) + 1) % SHADOW_ETATS.length];
}

/** The level one step to the left or right of the current one; the ends hold. */
export function ombreVoisine(pas: -1 | 1): number {
  const i = Math.max(0, SHADOW_ETATS.indexOf(shadowEtat())) + pas;
  return SHADOW_ETATS[clampv(i, 0, SHADOW_ETATS.length - 1)];
}

function niveauEnregistre(): number | null {
  const v = prefGet('shadowQ');
  return typeof v === 'number' && SHADOW_NOMS[v] ? v : null;
}

/** Prepares the moon's shadow and restores the player's level. Called once, after the lights. */
export function ombresLuneInstalle(): void {
  lumiereLuneInstalle();
  const ombre = moonLight.shadow;
  moonLight.castShadow = reglages.ENABLE_MOON_SHADOWS;
  ombre.camera.near = 600;
  ombre.camera.far = 1200;
  ombre.bias = -0.00015;
  ombre.radius = 1.4;
  applyMoonShadowRes();
  // A profile from before this marker starts light, whatever it held.
  if (!prefHas('ombres0209e')) {
    applyShadowEtat(2);
    prefSet('ombres0209e', 1);
    return;
  }
  const niveau = niveauEnregistre();
  if (niveau !== null) applyShadowEtat(niveau);
}
