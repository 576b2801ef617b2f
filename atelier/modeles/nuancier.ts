// One small picture of flat colours dresses a whole figure.
import { ecrisPng } from '../images/png';
import type { Depliage } from './ecriture';

/** Up to sixteen colours; `milieu` is the place of one in the picture. */
export function nuancier<Teinte extends string>(teintes: Readonly<Record<Teinte, string>>) {
  const pixels = new Uint8Array(64 * 64 * 4).fill(255);
  Object.values<string>(teintes).forEach((couleur, i) => {
    const rvb = [1, 3, 5].map((k) => Number.parseInt(couleur.slice(k, k + 2), 16));
    for (let y = 0; y < 16; y++) {
      for (let x = 0; x < 16; x++) {
        pixels.set(rvb, (((i >> 2) * 16 + y) * 64 + (i % 4) * 16 + x) * 4);
      }
    }
  });
  const milieu = (teinte: Teinte): [number, number] => {
    const i = Object.keys(teintes).indexOf(teinte);
    return [((i % 4) * 16 + 8) / 64, ((i >> 2) * 16 + 8) / 64];
  };
  const uni =
    (teinte: Teinte): Depliage =>
    () =>
      milieu(teinte);
  return { image: ecrisPng(pixels, 64, 4), milieu, uni };
}
