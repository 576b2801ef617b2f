// Where the ground images go, and how they are written: the game trusts every byte of them.
import { createHash } from 'node:crypto';
import type { Ecris } from './atelier';
import { ecrisPng } from './images/png';

export const DOSSIER = 'en-ligne/assets/img/Relief';

/** Bytes R, G of values from 0 to 1, 16 bits each. */
export function code16(parts: ArrayLike<number>): Uint8Array {
  const px = new Uint8Array(parts.length * 3);
  for (let k = 0; k < parts.length; k++) {
    if (!(parts[k] >= 0 && parts[k] <= 1)) throw new Error(`hauteur hors de l’image : ${parts[k]}`);
    const code = Math.round(parts[k] * 65535);
    px[3 * k] = code >> 8;
    px[3 * k + 1] = code & 255;
  }
  return px;
}

/**
 * Writes a square image of RGB pixels, and its descriptor when it has one. The descriptor's date
 * renews the image's address: it follows from the pixels, so equal images keep their address.
 */
export function ecrisImage(ecris: Ecris, nom: string, px: Uint8Array, fiche?: object): void {
  const n = Math.sqrt(px.length / 3);
  ecris(`${DOSSIER}/${nom}.png`, ecrisPng(px, n, 3));
  if (!fiche) return;
  const date = createHash('sha256').update(px).digest('hex').slice(0, 12);
  ecris(`${DOSSIER}/${nom}.json`, `${JSON.stringify({ n, ...fiche, date })}\n`);
}
