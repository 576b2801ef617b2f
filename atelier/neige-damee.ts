// Draws the comb lines that a groomer leaves: a normal texture whose grooves run along its height.
import { pnoise } from '../terrain/hauteurs/noise';
import { ecrisPng } from './images/png';

const N = 1024;
/** Grooves across the picture, and their steepest slope. */
const SILLONS = 26;
const PENTE = 0.4;

/** PNG bytes; red is the slope across, green the slope along. */
export function dessineSillons(): Uint8Array {
  const px = new Uint8Array(3 * N * N);
  for (let j = 0; j < N; j++) {
    for (let i = 0; i < N; i++) {
      // Wear: the lines waver a little, and here and there they are pressed flat.
      const devie = 0.16 * pnoise(i / 90 + 5.3, j / 210);
      const use = 0.8 + 0.35 * pnoise(i / 60, j / 160 + 9.1);
      const phase = 2 * Math.PI * ((SILLONS * (i + 0.5)) / N + devie);
      // Rounded ridges with narrow furrows between them.
      const large = PENTE * use * (Math.sin(phase) + 0.3 * Math.sin(2 * phase)) * 0.86;
      const long = 0.05 * pnoise(i / 23, j / 31 + 3.7);
      const haut = 1 / Math.hypot(large, long, 1);
      const k = 3 * (j * N + i);
      px[k] = Math.round((large * haut * 0.5 + 0.5) * 255);
      px[k + 1] = Math.round((long * haut * 0.5 + 0.5) * 255);
      px[k + 2] = Math.round((haut * 0.5 + 0.5) * 255);
    }
  }
  return ecrisPng(px, N, 3);
}
