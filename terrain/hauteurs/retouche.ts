// Height offsets that an author paints on the mountain, from -30 to +30 m. They stay apart from
// the baked ground, so that a stroke shows at once and a new bake doesn't erase it.

import { clampv, doux } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { bicubique } from './echantillon';
import { litHauteurs } from './image-hauteurs';

export const RET_SRC = './assets/img/Relief/retouche.png';
export const RET_AMP = 30;
/** Side of a new layer, about 2.4 m a pixel. */
export const RET_N = 2048;

/** Half a code: 0 m falls between two codes and comes back as one of them. */
const DEMI_PAS = RET_AMP / 65535;

let grille: Float32Array | null = null;
let n = RET_N;

/** Offset in metres at a map point; 0 while nothing is painted. */
export function retoucheAt(u: number, v: number): number {
  return grille ? bicubique(grille, n, u * n - 0.5, v * n - 0.5) : 0;
}

/** Installs a layer; one without paint counts as none, which spares a read for every height. */
export function retoucheInjecte(d: Float32Array | null, cote = n): void {
  grille = d?.some((h) => Math.abs(h) > DEMI_PAS * 1.01) ? d : null;
  n = cote;
}

export function retoucheSize(): number {
  return n;
}

async function charge(): Promise<void> {
  try {
    const image = await litHauteurs(`${RET_SRC}?v=${Date.now()}`, undefined, -RET_AMP, RET_AMP);
    if (image) retoucheInjecte(image.d, image.n);
  } catch (e) {
    muet(e, 'retouche');
  }
}

let pret: Promise<void> | null = null;

/** Loads the image once; never rejects. */
export function retoucheReady(): Promise<void> {
  pret ??= charge();
  return pret;
}

/** Pixels that a stroke touched, bounds included; `i1` is below `i0` when none was. */
export interface Boite {
  i0: number;
  j0: number;
  i1: number;
  j1: number;
}

/** Visits the disc's pixels with a weight that falls softly to 0 at its rim. */
function parcourt(
  u: number,
  v: number,
  rayon: number,
  fait: (k: number, poids: number) => void,
): Boite {
  const cx = u * n;
  const cy = v * n;
  const R = rayon * n;
  const i0 = Math.max(0, Math.floor(cx - R));
  const i1 = Math.min(n - 1, Math.ceil(cx + R));
  const j0 = Math.max(0, Math.floor(cy - R));
  const j1 = Math.min(n - 1, Math.ceil(cy + R));
  for (let j = j0; j <= j1; j++) {
    for (let i = i0; i <= i1; i++) {
      const t = 1 - Math.hypot(i + 0.5 - cx, j + 0.5 - cy) / R;
      if (t > 0) fait(j * n + i, doux(t));
    }
  }
  return { i0, j0, i1, j1 };
}

/** Raises the ground by `force` metres under a soft brush; u, v and radius in map units. */
export function retouchePinceau(u: number, v: number, rayon: number, force: number): Boite {
  grille ??= new Float32Array(n * n);
  const d = grille;
  return parcourt(u, v, rayon, (k, poids) => {
    d[k] = clampv(d[k] + force * poids, -RET_AMP, RET_AMP);
  });
}

/** Takes back the share `part` of the paint under the brush. */
export function retoucheEfface(u: number, v: number, rayon: number, part: number): Boite {
  const d = grille;
  if (!d) return { i0: 0, j0: 0, i1: -1, j1: -1 };
  return parcourt(u, v, rayon, (k, poids) => {
    d[k] *= 1 - poids * part;
  });
}

/** The layer as bytes R, G, B, A, ready to be written as an image. */
export function retoucheOctets(): Uint8ClampedArray {
  const px = new Uint8ClampedArray(n * n * 4);
  for (let k = 0; k < n * n; k++) {
    const code = Math.round((((grille?.[k] ?? 0) + RET_AMP) / (2 * RET_AMP)) * 65535);
    px[4 * k] = code >> 8;
    px[4 * k + 1] = code & 255;
    px[4 * k + 3] = 255;
  }
  return px;
}
