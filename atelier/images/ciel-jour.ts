// The sky of the day all around, in the usual form of panoramas: headings from left to right, from
// straight up to straight down. Fair clouds hang on a level high above, so that they shrink towards
// the horizon; nothing but the sun is white.
import sharp from 'sharp';
import { lerpv, smooth } from '../../commun/calcul';
import { nuage } from './bruit';

const LARGE = 4096;
const HAUT = 2048;

type Teinte = readonly [number, number, number];
const ZENITH: Teinte = [46, 110, 196];
const MILIEU: Teinte = [127, 178, 232];
const HORIZON: Teinte = [219, 234, 247];
const CLAIR: Teinte = [243, 245, 248];
const OMBRE: Teinte = [158, 178, 212];
const SOLEIL: Teinte = [255, 255, 255];
const LUEUR: Teinte = [236, 240, 240];

/** Row of the sun: 58.5° above the horizon, where the game's light comes from. */
const SOLEIL_EL = (0.5 - 358 / HAUT) * Math.PI;
const SOLEIL_AZ = 0.7;
const SOLEIL_RAYON = 0.021;

const mele = (a: Teinte, b: Teinte, t: number): Teinte => [
  lerpv(a[0], b[0], t),
  lerpv(a[1], b[1], t),
  lerpv(a[2], b[2], t),
];

/** Thickness of the clouds at a point of their level. */
function epaisseur(x: number, z: number): number {
  const gros = nuage(x + 40, z + 40, 2, 31);
  const fin = nuage(2.6 * x + 90, 2.6 * z + 90, 5, 47);
  return 0.58 * gros + 0.42 * fin - 0.5;
}

/** Colour in a direction given by its heading and its angle above the horizon. */
function couleur(az: number, el: number): Teinte {
  const [dx, dy, dz] = [Math.cos(az) * Math.cos(el), Math.sin(el), Math.sin(az) * Math.cos(el)];
  if (dy < 0) return mele(HORIZON, [232, 240, 248], smooth(0, 0.5, -dy));
  const bleu = mele(mele(HORIZON, MILIEU, smooth(0, 0.32, dy)), ZENITH, smooth(0.2, 0.95, dy));
  const [sx, sy, sz] = [
    Math.cos(SOLEIL_AZ) * Math.cos(SOLEIL_EL),
    Math.sin(SOLEIL_EL),
    Math.sin(SOLEIL_AZ) * Math.cos(SOLEIL_EL),
  ];
  const angle = Math.acos(Math.min(1, dx * sx + dy * sy + dz * sz));
  let ciel = mele(bleu, LUEUR, 0.85 * Math.exp(-angle / 0.09) + 0.2 * Math.exp(-angle / 0.5));
  // Low down, the level would be infinitely far: there the haze takes over.
  const loin = 1.5 / (dy + 0.12);
  const x = dx * loin;
  const z = dz * loin;
  // The sky is open overhead.
  const e = epaisseur(x, z) - 0.25 * smooth(0.72, 0.97, dy);
  if (e > 0) {
    // Thinner towards the sun means lit, thicker means shaded.
    const versSoleil = epaisseur(x + 0.11 * Math.cos(SOLEIL_AZ), z + 0.11 * Math.sin(SOLEIL_AZ));
    const lumiere = smooth(-0.09, 0.07, e - versSoleil) * (1 - 0.45 * smooth(0.08, 0.3, e));
    const opaque = smooth(0, 0.09, e) * smooth(0.01, 0.16, dy) * smooth(0.05, 0.3, angle);
    ciel = mele(ciel, mele(OMBRE, CLAIR, lumiere), 0.94 * opaque);
  }
  return mele(ciel, SOLEIL, 1 - smooth(SOLEIL_RAYON, 1.25 * SOLEIL_RAYON, angle));
}

export async function cielJour(): Promise<Uint8Array> {
  const pixels = Buffer.alloc(3 * LARGE * HAUT);
  for (let y = 0, i = 0; y < HAUT; y++) {
    const el = (0.5 - (y + 0.5) / HAUT) * Math.PI;
    for (let x = 0; x < LARGE; x++, i += 3) {
      pixels.set(couleur(((x + 0.5) / LARGE - 0.5) * 2 * Math.PI, el), i);
    }
  }
  return sharp(pixels, { raw: { width: LARGE, height: HAUT, channels: 3 } })
    .jpeg({ quality: 88 })
    .toBuffer();
}
