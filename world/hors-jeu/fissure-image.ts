// What a drawn line becomes on the snow: a dark bottom between frayed lips, and their relief.
import { DataTexture, LinearFilter, LinearMipmapLinearFilter, SRGBColorSpace } from 'three';
import { clampv, lerpv, smooth } from '../../commun/calcul';
import { POUDREUSE } from '../../terrain/neige/neige';

const FOND = 0x1a1d24;
/** Height at which the lip has taken over from the bottom, and how much it covers. */
const LEVRE_EP = 0.55;
const LEVRE_A = 0.55;
/** How much the edge frays, and the size of its notches in pixels. */
const BRUIT = 0.22;
const BRUIT_PX = 5;

interface Image {
  width: number;
  height: number;
  /** RGBA bytes. */
  data: ArrayLike<number>;
}

function hache(x: number, y: number): number {
  let h = Math.imul(x, 0x27d4eb2d) ^ Math.imul(y, 0x165667b1);
  h ^= h >>> 15;
  h = Math.imul(h, 0x2545f491);
  h ^= h >>> 13;
  return (h >>> 8) / 2 ** 24;
}

function bruit(x: number, y: number): number {
  const i = Math.floor(x / BRUIT_PX);
  const j = Math.floor(y / BRUIT_PX);
  const u = smooth(0, 1, x / BRUIT_PX - i);
  const v = smooth(0, 1, y / BRUIT_PX - j);
  const haut = hache(i, j) * (1 - u) + hache(i + 1, j) * u;
  const bas = hache(i, j + 1) * (1 - u) + hache(i + 1, j + 1) * u;
  return haut * (1 - v) + bas * v;
}

/** Bytes of both maps. Dark, opaque pixels are deep; what shows through is untouched snow. */
export function octetsFissure({ width, height, data }: Image) {
  const n = width * height;
  const haut = Float32Array.from({ length: n }, (_, k) => {
    return 1 - (1 - data[4 * k] / 255) * (data[4 * k + 3] / 255);
  });
  const lis = (x: number, y: number): number =>
    haut[clampv(y, 0, height - 1) * width + clampv(x, 0, width - 1)];
  const couleur = new Uint8Array(4 * n);
  const relief = new Uint8Array(4 * n);
  const octets = (c: number): number[] => [c >> 16, (c >> 8) & 255, c & 255];
  const [fond, levre] = [octets(FOND), octets(POUDREUSE)];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const k = y * width + x;
      // Neither the bottom nor the snow around frays.
      const bord = 2 * haut[k] * (1 - haut[k]);
      const h = clampv(haut[k] + (bruit(x, y) - 0.5) * 2 * BRUIT * bord, 0, 1);
      const t = smooth(0, LEVRE_EP, h);
      for (let c = 0; c < 3; c++) {
        couleur[4 * k + c] = Math.round(lerpv(fond[c], levre[c], t));
      }
      // Without it the bright edge would show through.
      couleur[4 * k + 3] = Math.round(255 * Math.max(1 - h, LEVRE_A * 4 * t * (1 - t)));
      const nx = -8 * (lis(x + 1, y) - lis(x - 1, y));
      const ny = -8 * (lis(x, y + 1) - lis(x, y - 1));
      const l = Math.hypot(nx, ny, 1);
      [nx, ny, 1].forEach((c, i) => {
        relief[4 * k + i] = Math.round(((c / l) * 0.5 + 0.5) * 255);
      });
      relief[4 * k + 3] = 255;
    }
  }
  return { couleur, relief };
}

export function cartesFissure(image: Image): { couleur: DataTexture; relief: DataTexture } {
  const octets = octetsFissure(image);
  const texture = (donnees: Uint8Array): DataTexture => {
    const t = new DataTexture(donnees, image.width, image.height);
    t.magFilter = LinearFilter;
    t.minFilter = LinearMipmapLinearFilter;
    t.generateMipmaps = true;
    t.anisotropy = 8;
    t.needsUpdate = true;
    return t;
  };
  const couleur = texture(octets.couleur);
  couleur.colorSpace = SRGBColorSpace;
  return { couleur, relief: texture(octets.relief) };
}
