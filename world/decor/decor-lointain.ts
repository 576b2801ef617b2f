// What dresses the mountain beyond the seeded forest: the picture of a fir for woods far away.
import { SRGBColorSpace, Texture, TextureLoader } from 'three';

const SAPIN_PNG = './assets/img/Sapin-billboard.png';

/** Base line, half width and height of each tier of the drawn fir, bottom first. */
const ETAGES = [
  [142, 44, 56],
  [104, 36, 50],
  [70, 27, 44],
];

/** A crude fir, for want of the picture. */
function dessineSapin(): HTMLCanvasElement {
  const toile = document.createElement('canvas');
  toile.width = 128;
  toile.height = 160;
  const pinceau = toile.getContext('2d')!;
  const triangle = (couleur: string, pointe: number, bas: number, demi: number): void => {
    pinceau.fillStyle = couleur;
    pinceau.beginPath();
    pinceau.moveTo(64, pointe);
    pinceau.lineTo(64 - demi, bas);
    pinceau.lineTo(64 + demi, bas);
    pinceau.fill();
  };
  pinceau.fillStyle = '#5b4632';
  pinceau.fillRect(59, 140, 10, 18);
  for (const [bas, demi, haut] of ETAGES) {
    triangle('#2f5d4a', bas - haut, bas, demi);
    triangle('#e4dcff', bas - haut, bas - 0.42 * haut, 0.52 * demi);
  }
  return toile;
}

let image: Texture | null = null;

/** Picture of a fir from the side, foot and tip on its borders. It fills in when it arrives. */
export function _firBBTex(): Texture {
  if (image) return image;
  // Scripts without a page draw nothing.
  if (typeof document === 'undefined') return (image = new Texture());
  const texture: Texture = new TextureLoader().load(SAPIN_PNG, undefined, undefined, () => {
    texture.image = dessineSapin();
    texture.needsUpdate = true;
  });
  texture.colorSpace = SRGBColorSpace;
  image = texture;
  return texture;
}
