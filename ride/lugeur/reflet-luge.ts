// The night that the sled's metal and glass mirror: a small painted dusk, blurred here once for every
// roughness. Left to the renderer, that blur takes longer than all else of the rider without a card.
import {
  Color,
  CompressedCubeTexture,
  DataUtils,
  HalfFloatType,
  LinearFilter,
  LinearMipmapLinearFilter,
  LinearSRGBColorSpace,
  RGBAFormat,
  SRGBColorSpace,
} from 'three';
import { AMB_WARM, moonDir } from '../../render/ciel/lumiere-nuit';

const LARGE = 256;
const HAUT = 128;
const ECLAT_PX = 30;

/** Edge in pixels of the sharpest cube, and how often it is halved: the last one is for what is dull. */
const COTE = 64;
const FLOUS = 4;
/** Below this roughness the blur is finer than the painting. */
const NET = 0.2;

/** Light of each byte of a picture. */
const LUMIERE = Float32Array.from(
  { length: 256 },
  (_, octet) => new Color().setRGB(octet / 255, 0, 0, SRGBColorSpace).r,
);

function peintNuit(): Uint8ClampedArray {
  const toile = document.createElement('canvas');
  toile.width = LARGE;
  toile.height = HAUT;
  const trait = toile.getContext('2d')!;
  const ciel = trait.createLinearGradient(0, 0, 0, HAUT);
  for (const [t, couleur] of [
    [0, '#241c30'],
    [0.45, '#161018'],
    [0.78, '#3a1f12'],
    [1, '#1a0e08'],
  ] as const) {
    ciel.addColorStop(t, couleur);
  }
  trait.fillStyle = ciel;
  trait.fillRect(0, 0, LARGE, HAUT);
  const lune = (Math.atan2(moonDir.z, moonDir.x) / (2 * Math.PI) + 0.5) * LARGE;
  const y = (0.5 - Math.asin(moonDir.y) / Math.PI) * HAUT;
  const [r, v, b] = AMB_WARM.toArray().map((c) => Math.round(255 * c));
  const bord = `${r},${Math.round(0.82 * v)},${Math.round(0.6 * b)}`;
  // Three times, so that the picture closes at its seam.
  for (const x of [lune - LARGE, lune, lune + LARGE]) {
    const eclat = trait.createRadialGradient(x, y, 0, x, y, ECLAT_PX);
    eclat.addColorStop(0, 'rgba(255,250,235,1)');
    eclat.addColorStop(0.3, `rgba(${r},${v},${b},0.98)`);
    eclat.addColorStop(0.62, `rgba(${bord},0.55)`);
    eclat.addColorStop(1, `rgba(${bord},0)`);
    trait.fillStyle = eclat;
    trait.fillRect(0, 0, LARGE, HAUT);
  }
  return trait.getImageData(0, 0, LARGE, HAUT).data;
}

/** Every second pixel of the painting as light: direction, its share of the sky, colour. */
function sources(nuit: Uint8ClampedArray): Float32Array {
  const liste: number[] = [];
  for (let j = 0; j < HAUT; j += 2) {
    const haut = Math.PI * (0.5 - (j + 1) / HAUT);
    for (let i = 0; i < LARGE; i += 2) {
      const tour = 2 * Math.PI * ((i + 1) / LARGE - 0.5);
      const c = Math.cos(haut);
      const k = 4 * (j * LARGE + i);
      const [r, v, b] = [0, 1, 2].map((n) => LUMIERE[nuit[k + n]]);
      liste.push(c * Math.cos(tour), Math.sin(haut), c * Math.sin(tour), c, r, v, b);
    }
  }
  return new Float32Array(liste);
}

type Couleur = [r: number, v: number, b: number];

/** Light around the direction x, y, z as a surface of this roughness gathers it. */
function floute(s: Float32Array, rugueux: number, x: number, y: number, z: number): Couleur {
  const a2 = rugueux ** 4;
  let [r, v, b, somme] = [0, 0, 0, 0];
  for (let k = 0; k < s.length; k += 7) {
    const face = x * s[k] + y * s[k + 1] + z * s[k + 2];
    if (face <= 0) continue;
    const d = 1 + a2 + (a2 - 1) * face;
    const poids = (face * s[k + 3]) / (d * d);
    r += poids * s[k + 4];
    v += poids * s[k + 5];
    b += poids * s[k + 6];
    somme += poids;
  }
  return [r / somme, v / somme, b / somme];
}

function lit(nuit: Uint8ClampedArray, x: number, y: number, z: number): Couleur {
  const px = (Math.atan2(z, x) / (2 * Math.PI) + 0.5) * LARGE - 0.5;
  const py = (0.5 - Math.asin(y) / Math.PI) * HAUT - 0.5;
  const [i, j] = [Math.floor(px), Math.floor(py)];
  const [fx, fy] = [px - i, py - j];
  const en = (n: number, u: number, w: number): number => {
    const ligne = Math.min(HAUT - 1, Math.max(0, j + w));
    return LUMIERE[nuit[4 * (ligne * LARGE + ((i + u + LARGE) % LARGE)) + n]];
  };
  return [0, 1, 2].map(
    (n) =>
      (1 - fy) * ((1 - fx) * en(n, 0, 0) + fx * en(n, 1, 0)) +
      fy * ((1 - fx) * en(n, 0, 1) + fx * en(n, 1, 1)),
  ) as Couleur;
}

/** Faces in the graphics card's order; what it calls x runs the other way in the game. */
const FACES: ((s: number, t: number) => [number, number, number])[] = [
  (s, t) => [-1, -t, -s],
  (s, t) => [1, -t, s],
  (s, t) => [-s, 1, t],
  (s, t) => [-s, -1, -t],
  (s, t) => [-s, -t, 1],
  (s, t) => [s, -t, -1],
];

let reflet: CompressedCubeTexture | null = null;

/** A dusk sky with the moon's glow, painted once: metal without anything to mirror is black. */
export function getRunnerEnvTexture(): CompressedCubeTexture {
  if (reflet) return reflet;
  const nuit = peintNuit();
  const lumieres = sources(nuit);
  const un = DataUtils.toHalfFloat(1);
  const faces = FACES.map((vers) => {
    const mipmaps = Array.from({ length: FLOUS + 1 }, (_, flou) => {
      const cote = COTE >> flou;
      const rugueux = 1 - Math.sqrt(1 - flou / FLOUS);
      const data = new Uint16Array(4 * cote * cote).fill(un);
      for (let k = 0; k < cote * cote; k++) {
        const d = vers((2 * (k % cote) + 1) / cote - 1, (2 * Math.floor(k / cote) + 1) / cote - 1);
        const [x, y, z] = d.map((c) => c / Math.hypot(...d));
        const teinte = rugueux < NET ? lit(nuit, x, y, z) : floute(lumieres, rugueux, x, y, z);
        for (const n of [0, 1, 2]) data[4 * k + n] = DataUtils.toHalfFloat(teinte[n]);
      }
      return { data, width: cote, height: cote };
    });
    return { mipmaps, width: COTE, height: COTE, format: RGBAFormat };
  });
  // The renderer takes a blur for each roughness in this class only.
  reflet = new CompressedCubeTexture(faces as never, RGBAFormat as never, HalfFloatType);
  Object.assign(reflet, {
    colorSpace: LinearSRGBColorSpace,
    magFilter: LinearFilter,
    minFilter: LinearMipmapLinearFilter,
    isPMREMTexture: true,
    needsUpdate: true,
  });
  return reflet;
}
