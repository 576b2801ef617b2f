// Colour and picture of snow in the air. Its colours follow the palette and the moon, so that
// thrown snow looks like the snow that it comes from.
import { Color, SRGBColorSpace, type Texture, TextureLoader } from 'three';
import { clampv } from '../../commun/calcul';
import { COTE_POUF, getCartoonPuffTexture } from '../scene/canvas-textures';
import { getSoftGlowTexture } from '../scene/textures';
import { AMB_SKY, AMB_SNOW, AMB_WARM, etatNuit, moonLight } from './lumiere-nuit';

export const reglages = {
  /** Puffs are drawn cut-outs; off, soft glows. */
  ENABLE_CARTOON_PUFF: true,
  /** Share of the moon's own colour in thrown snow. */
  POUF_MOON_MIX: 0.35,
  /** How far thrown snow is lightened toward white. */
  POUF_LIGHT: 0.7,
};

const BLANC = new Color(1, 1, 1);
const pouf = new Color();
const ambiante = new Color();

/** Colour of the falling flakes. The sky writes it. */
export const TEINTE_FLOCONS = new Color(1, 0.9, 0.72);

/** Colour of thrown snow now. One shared value: copy it to keep it. */
export function poufSnowCol(): Color {
  const lune = clampv(moonLight.intensity, 0.55, 1.5);
  return pouf
    .copy(AMB_SNOW)
    .lerp(moonLight.color, reglages.POUF_MOON_MIX)
    .multiplyScalar(0.82 + 0.14 * lune)
    .lerp(BLANC, reglages.POUF_LIGHT);
}

/** Warm pink of powder that hangs in the wind. */
export function powderCol(): Color {
  return AMB_WARM.clone().lerp(AMB_SKY, 0.4);
}

/** Grey of snow far from any lamp, by the moon's light alone. One shared value. */
export function ambientSnowCol(): Color {
  const jour = 0.5 + 0.45 * etatNuit.moonTotal;
  return ambiante.setScalar(0.96 * Math.min(1, 0.35 + (0.65 * jour) / 1.06));
}

let dessins: Texture[] | null = null;

/** The four drawn puffs. */
export function cartoonFrames(): Texture[] {
  dessins ??= [0, 1, 2, 3].map((frame) => getCartoonPuffTexture(COTE_POUF, { frame, lobes: 7 }));
  return dessins;
}

/** Picture of one new puff: neighbours differ. */
export function puffTex(): Texture {
  if (!reglages.ENABLE_CARTOON_PUFF) return getSoftGlowTexture();
  return cartoonFrames()[Math.floor(4 * Math.random())];
}

let lueur: Texture | null = null;

/** Glow of powder rings and landing puffs. Loaded at the first call: neither shows by default. */
export function ringGlowTex(): Texture {
  if (!lueur) {
    lueur = new TextureLoader().load('./assets/vfx/_textures-extraites/Glow.png');
    lueur.colorSpace = SRGBColorSpace;
  }
  return lueur;
}
