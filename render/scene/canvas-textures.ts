// The drawn snow puff: white lobes over their own grey shadow, with curls inside and a cut edge.
// Shadow and curls live in the colours, so tint it and cut it where its alpha is below one half.

import { CanvasTexture, SRGBColorSpace } from 'three';
import { creeTirage } from '../../terrain/hauteurs/noise';

export interface DessinPouf {
  /** 0 to 3: other lobes, other curls. */
  frame?: number;
  lobes?: number;
  /** Colour of the body, each channel 0 to 255. */
  white?: readonly [number, number, number];
  /** Brightness of the shadow, as a share of the body's. */
  shadowK?: number;
  /** Distance from body to shadow, as a share of the side. */
  off?: number;
  /** Radius of the core; distance and radius of the lobes. In units of the puff's own radius. */
  base?: number;
  d0?: number;
  r0?: number;
}

export const COTE_POUF = 256;

type Cercle = readonly [x: number, y: number, r: number];

/** Core and lobes, in units of the puff's radius, y down. */
function silhouette(r: () => number, o: DessinPouf): Cercle[] {
  const { base = 0.3, d0 = 0.58, r0 = 0.42 } = o;
  const lobes = o.lobes || 7;
  const cercles: Cercle[] = [[0, 0, base]];
  for (let i = 0; i < lobes; i++) {
    const a = (i / lobes) * 6.283 + 0.55 * r();
    const d = d0 + 0.12 * r();
    cercles.push([d * Math.cos(a), 0.84 * d * Math.sin(a), r0 + 0.1 * r()]);
  }
  return cercles;
}

function remplis(
  trait: CanvasRenderingContext2D,
  cercles: readonly Cercle[],
  [cx, cy, R]: Cercle,
  couleur: string,
): void {
  trait.fillStyle = couleur;
  trait.beginPath();
  for (const [x, y, r] of cercles) {
    trait.moveTo(cx + (x + r) * R, cy + y * R);
    trait.arc(cx + x * R, cy + y * R, r * R, 0, 2 * Math.PI);
  }
  trait.fill();
}

/** A hook that turns through 306 degrees while it closes. */
function boucle(trait: CanvasRenderingContext2D, r: () => number, cote: number): void {
  const a = 6.283 * r();
  const d = (0.1 + 0.16 * r()) * 0.38 * cote;
  const rayon = cote * (0.055 + 0.028 * r());
  const debut = 6.283 * r();
  const x = cote / 2 + d * Math.cos(a);
  const y = cote / 2 + d * Math.sin(a);
  trait.lineWidth = 0.44 * rayon;
  trait.beginPath();
  for (let k = 0; k <= 28; k++) {
    const t = k / 28;
    const angle = debut + 1.7 * Math.PI * t;
    const loin = rayon * (1 - 0.6 * t);
    trait.lineTo(x + loin * Math.cos(angle), y + loin * Math.sin(angle));
  }
  trait.stroke();
}

function coupeNet(trait: CanvasRenderingContext2D, cote: number): void {
  const image = trait.getImageData(0, 0, cote, cote);
  for (let i = 3; i < image.data.length; i += 4) image.data[i] = image.data[i] > 128 ? 255 : 0;
  trait.putImageData(image, 0, 0);
}

function toile(cote: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = cote;
  return [canvas, canvas.getContext('2d', { willReadFrequently: true })!];
}

function _puffCanvas(taille: number, options: DessinPouf): HTMLCanvasElement {
  const cote = taille || COTE_POUF;
  const { frame = 0, white = [255, 255, 255], shadowK = 0.824, off = 0.085 } = options;
  const [canvas, trait] = toile(cote);
  // The same draws for the same frame, so that its picture never changes.
  const r = creeTirage(7717 + 1013 * frame);
  const cercles = silhouette(r, options);
  const ombre = `rgb(${white.map((c) => Math.round(c * shadowK)).join()})`;
  const [c, h, R] = [cote / 2, (off * cote) / 2, 0.38 * cote];
  remplis(trait, cercles, [c + h, c + h, R], ombre);
  remplis(trait, cercles, [c - h, c - h, R], `rgb(${white.join()})`);
  trait.strokeStyle = ombre;
  trait.lineCap = 'round';
  for (let n = frame % 2 ? 2 : 1; n > 0; n--) boucle(trait, r, cote);
  coupeNet(trait, cote);
  return canvas;
}

function texture(canvas: HTMLCanvasElement): CanvasTexture {
  const t = new CanvasTexture(canvas);
  t.colorSpace = SRGBColorSpace;
  return t;
}

/** One frame. Every call draws anew: keep what you made. */
export function getCartoonPuffTexture(taille = COTE_POUF, options: DessinPouf = {}): CanvasTexture {
  return texture(_puffCanvas(taille, options));
}

/** The four frames in one picture, two by two, for points that share a texture. */
export function getCartoonPuffAtlas(tuile = COTE_POUF, options: DessinPouf = {}): CanvasTexture {
  const [canvas, trait] = toile(2 * tuile);
  for (let frame = 0; frame < 4; frame++) {
    const image = _puffCanvas(tuile, { ...options, frame });
    trait.drawImage(image, (frame % 2) * tuile, Math.floor(frame / 2) * tuile);
  }
  return texture(canvas);
}
