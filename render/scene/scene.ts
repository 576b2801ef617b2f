// The renderer, the fog and the sky of the one scene.
import Stats from 'stats.js';
import {
  CanvasTexture,
  Color,
  Fog,
  PCFShadowMap,
  SRGBColorSpace,
  type Texture,
  type WebGLRenderer,
} from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';

export const reglages = { ENABLE_FPS_HUD: true };

/**
 * Distance fog, so far away that it shows nowhere by itself: fog banks tighten it around the
 * rider. Always on the scene, so that no material recompiles when a bank comes.
 */
export const sceneFog = new Fog(0x0c1e35, 3 * worldMeters, 7 * worldMeters);
etatVue.scene.fog = sceneFog;

export let SHOW_FOG = true;

export function setFog(on: boolean): void {
  SHOW_FOG = on;
  etatVue.scene.fog = sceneFog;
}

/** Level of the live shadows: a row of the presets, or -1 when they are off. */
export function shadowEtat(): number {
  return etatVue.ombresLune ? etatVue.SHADOW_PRESET : -1;
}

/** Gradient of three colours behind everything, from overhead down to the horizon. */
export function degradeCiel(...couleurs: [haut: string, milieu: string, bas: string]): Texture {
  const toile = document.createElement('canvas');
  toile.width = 4;
  toile.height = 256;
  const ctx = toile.getContext('2d');
  if (ctx) {
    const degrade = ctx.createLinearGradient(0, 0, 0, 256);
    couleurs.forEach((couleur, i) => {
      degrade.addColorStop(i / 2, couleur);
    });
    ctx.fillStyle = degrade;
    ctx.fillRect(0, 0, 4, 256);
  }
  const texture = new CanvasTexture(toile);
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

function boiteImages(): Stats {
  const stats = new Stats();
  const { dom } = stats;
  dom.id = 'fpsBox';
  Object.assign(dom.style, { left: '', top: '', right: '8px', bottom: '8px', zIndex: '1000' });
  dom.hidden = !reglages.ENABLE_FPS_HUD;
  document.body.append(dom);
  return stats;
}

/** Gives the scene its renderer and its sky. Called once, before any feature draws. */
export function sceneInstalle(renderer: WebGLRenderer): void {
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFShadowMap;
  etatVue.renderer = renderer;
  etatVue.fpsStats = boiteImages();
  // Behind the vault, which covers all of it at night.
  etatVue.scene.background = new Color(0x15233f);
}
