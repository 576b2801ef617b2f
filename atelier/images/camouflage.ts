// Snow camouflage: angular patches of pale greys and blues, on a tile that joins on all sides.
import { Resvg } from '@resvg/resvg-js';
import { tirage } from './bruit';
import { ecrisPng } from './png';

const TEINTES = ['#6d86d6', '#aab8ea', '#566bbb', '#e9edfb'];
const FOND = '#8ea3e6';

export function camouflage(cote: number): Uint8Array {
  const t = tirage(12);
  let d = '';
  for (let i = 0; i < 15; i++) {
    const [x, y] = [100 * ((i % 4) / 4 + 0.2 * t()), 100 * (Math.floor(i / 4) / 4 + 0.2 * t())];
    const rayon = 9 + 11 * t();
    const biais = t() * 3;
    const coins = Array.from({ length: 6 }, (_, k) => {
      const a = biais + (k * Math.PI) / 3 + 0.5 * t();
      const r = rayon * (0.6 + 0.7 * t());
      return [x + 1.5 * r * Math.cos(a), y + 0.8 * r * Math.sin(a)];
    });
    // The same patch on the neighbouring tiles closes the seams.
    for (const dx of [-100, 0, 100]) {
      for (const dy of [-100, 0, 100]) {
        const trace = coins.map(([a, b]) => `${(a + dx).toFixed(2)} ${(b + dy).toFixed(2)}`);
        d += `<path d="M${trace.join('L')}z" fill="${TEINTES[i % TEINTES.length]}"/>`;
      }
    }
  }
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${cote}" height="${cote}" viewBox="0 0 100 100"><path d="M0 0H100V100H0z" fill="${FOND}"/>${d}</svg>`;
  return ecrisPng(new Resvg(svg).render().pixels, cote, 4);
}
