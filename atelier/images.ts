// Workshop of the pictures: icons, gamepad buttons, logo, ink, ice, frost and window icon.
import { join } from 'node:path';
import { Resvg } from '@resvg/resvg-js';
import type { Ecris } from './atelier';
import { camouflage } from './images/camouflage';
import { cielJour } from './images/ciel-jour';
import { encre } from './images/encre';
import { favicon } from './images/favicon';
import { fissure } from './images/fissure';
import { givre } from './images/givre';
import { GLACE, glace } from './images/glace';
import { ICONES, INFO, MEDAILLES, medaille } from './images/icones';
import { logo } from './images/logo';
import { MANETTE } from './images/manette';
import { oriflamme } from './images/oriflamme';
import { panneauAvalanche } from './images/panneau-avalanche';
import { figure, svg } from './images/trait';
import { dessineSillons } from './neige-damee';

const DOSSIER = 'en-ligne/assets/img';

/** Every picture by its path below `assets/img/`. */
export const IMAGES: Record<string, () => string | Uint8Array | Promise<Uint8Array>> = {
  'logo-v32.svg': logo,
  'ink.png': encre,
  'Camouflage.png': () => camouflage(512),
  'Texture-givre-ecran.png': givre,
  'Favicon.png': () => rendu(favicon(), 256),
  'Textures/ciel/DaySkyHDRI065B_4K_TONEMAPPED.jpg': cielJour,
  'Textures/fissure.png': fissure,
  'Textures/Neige-damee/1K-snow_4_normal.png': dessineSillons,
  'Textures/Oriflamme-start.png': () => rendu(oriflamme(), 512),
  '../models/custom/panneau-avalanche-texture-base.png': () => rendu(panneauAvalanche(), 1024),
  'Icn/Info.svg': () => svg(figure(INFO)),
  'Icn/Direction-Minimap.svg': () =>
    svg(
      '<path d="M11.23 2L20 21.4l-8.77-4.6l-8.77 4.6z" fill="#ffdf9e" stroke="#141c2e" stroke-width="2" stroke-linejoin="round"/>',
      '0 0 22.45 23.86',
    ),
};
// These loops add to the table while the module loads. They must stay above `sorties`, which lists
// the keys present at that moment.
for (const nom of Object.keys(GLACE)) {
  IMAGES[`Textures/ice/Blue_Ice_001_${nom}.jpg`] = () => glace(nom);
}
for (const [nom, formes] of Object.entries(ICONES)) {
  // Icons become pictures 96 pixels wide, whereas the gamepad buttons below stay SVG text.
  IMAGES[`Icn/${nom}.png`] = () => rendu(svg(figure(formes)), 96);
}
for (const [nom, formes] of Object.entries(MANETTE)) {
  IMAGES[`Icn/${nom}.svg`] = () => svg(figure(formes));
}
for (const [nom, metal] of Object.entries(MEDAILLES)) {
  // Medals lie directly in the image folder, not under `Icn/`.
  IMAGES[`${nom}.svg`] = () => svg(medaille(metal));
}

/**
 * Sets the width alone; the height follows from the proportions of the drawing.
 */
function rendu(source: string, largeur: number): Uint8Array {
  return new Resvg(source, { fitTo: { mode: 'width', value: largeur } }).render().asPng();
}

export const entrees: string[] = [];
/**
 * `join` also resolves the key that begins with `..`: it ends up in
 * `en-ligne/assets/models/custom`, beside the image folder. `fabrique` joins in the same way, so
 * announced and written paths agree.
 */
export const sorties = Object.keys(IMAGES).map((chemin) => join(DOSSIER, chemin));

/**
 * Makes the pictures one after the other. `await` takes plain text and bytes as well as promises,
 * so the functions in the table may be of either kind. If one fails, the error goes to the caller
 * and the pictures after it are not written.
 */
export async function fabrique(ecris: Ecris): Promise<void> {
  for (const [chemin, image] of Object.entries(IMAGES)) {
    ecris(join(DOSSIER, chemin), await image());
  }
}
