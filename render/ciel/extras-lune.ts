// The moon's flare, which grows as one looks into the moon, and the tint that the sky gives the flakes.
import { type Sprite, Vector3 } from 'three';
import { partEn } from '../../commun/cadence';
import { worldMeters } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { aurora2Group } from './aurora';
import { lueur, moon } from './ciel-nuit';
import { TEINTE_FLOCONS } from './couleurs-neige';
import { moonDir } from './lumiere-nuit';

export const reglages = {
  ENABLE_MOON_FLARE: true,
  /** Flakes are green under the aurora and warm without it; by day, or off, white. */
  ENABLE_SNOW_TINT: true,
};

let _moonFlare: Sprite | null = null;

/** Hangs the flare on the moon, which takes it along. Once. */
export function buildMoonExtras(): void {
  _moonFlare = lueur(0xfff4dc, 0);
  _moonFlare.scale.setScalar(0.45 * worldMeters);
  _moonFlare.renderOrder = -9;
  moon.add(_moonFlare);
}

/** Strength of the flare when the moon stands at an angle of this cosine to the view. */
export function eclatLune(cosinus: number): number {
  return 0.35 * Math.max(0, (cosinus - 0.55) / 0.45) ** 1.3;
}

const vue = new Vector3();

/** Each image. */
export function updateExtras(dt: number): void {
  // Before sunlit snow, plain white would look like soot.
  if (etatJeu.ENABLE_MODE_JOUR) TEINTE_FLOCONS.setScalar(5);
  else if (!reglages.ENABLE_SNOW_TINT) TEINTE_FLOCONS.setScalar(1);
  else if (aurora2Group.visible) TEINTE_FLOCONS.setRGB(0.72, 1, 0.82);
  else TEINTE_FLOCONS.setRGB(1, 0.9, 0.72);
  if (!_moonFlare) return;
  etatVue.camera.getWorldDirection(vue);
  const voulu = reglages.ENABLE_MOON_FLARE ? eclatLune(vue.dot(moonDir)) : 0;
  const mat = _moonFlare.material;
  mat.opacity += (voulu - mat.opacity) * partEn(60 * dt, 0.1);
}
