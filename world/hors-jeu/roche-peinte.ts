// Rock that authors paint on the mountain: how much of it shows through the snow, and where they wiped
// it away. The game draws none of it; the brush (`pinceau-roche.ts`) brings this file and saves the
// mask as an image. Without a mask nothing can be painted, nor saved over what stands on the disk.
import { clampv, lerpv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { litPixels } from '../../terrain/hauteurs/image-hauteurs';

export const reglages = { ENABLE_ROCHE_PEINTE_CHARGE: false };

export const ROP_SRC = './assets/img/Relief/roche.png';
/** Pixels a side of a new mask. */
export const ROP_N = 2048;
/** Share of a stamp's radius that it paints at full strength. */
export const ROP_DUR = 0.55;

/** Rock (red in the image) and wiped places (green), 0 to 255, row by row from the north west. */
export interface CanauxRoche {
  amt: Uint8Array | null;
  gom: Uint8Array | null;
  n: number;
}

const masque: CanauxRoche = { amt: null, gom: null, n: 0 };
let peints = 0;

const compte = (canal: Uint8Array | null): number => {
  let n = 0;
  for (const v of canal ?? []) if (v) n++;
  return n;
};

/** Call it when the channels have been written from outside; answers how many pixels are painted. */
export function rochePeinteRecompte(): number {
  return (peints = compte(masque.amt));
}

export const rochePeinteCompte = (): number => peints;

/** The channels themselves, not copies. */
export const rochePeinteCanal = (): CanauxRoche => masque;

async function charge(): Promise<void> {
  if (!reglages.ENABLE_ROCHE_PEINTE_CHARGE) {
    console.log(
      '[roche peinte] masque NON chargé (ENABLE_ROCHE_PEINTE_CHARGE=false) : aucune roche peinte',
    );
    return;
  }
  const url = `${ROP_SRC}?v=${Date.now()}`;
  try {
    const image = await litPixels(url);
    // A mountain without painted rock has no file. One that can't be read now must not look like it:
    // the next save would erase it.
    if (!image && (await fetch(url)).status !== 404) throw new Error('fichier illisible');
    const n = image?.n ?? ROP_N;
    const amt = new Uint8Array(n * n);
    const gom = new Uint8Array(n * n);
    for (let k = 0; image && k < n * n; k++) {
      amt[k] = image.d[4 * k];
      gom[k] = image.d[4 * k + 1];
    }
    Object.assign(masque, { amt, gom, n });
    rochePeinteRecompte();
    if (!image) return;
    const part = ((100 * peints) / n ** 2).toFixed(2);
    console.log(
      `[roche peinte] ${n}×${n} : ${peints} pixel(s) peints, ${compte(gom)} gommé(s) (${part} % de la carte)`,
    );
  } catch (e) {
    console.warn('[roche peinte] lecture impossible', e);
  }
}

let pret: Promise<void> | undefined;

/** Loads the mask, once. Await it before you paint; never rejects. */
export const rochePeinteReady = (): Promise<void> => (pret ??= charge());

/** What a channel of n × n pixels holds at a place, 0 to 1, blended between pixels. */
export function rochePeinteEchantillon(
  canal: Uint8Array | null,
  n: number,
  u: number,
  v: number,
): number {
  if (!canal || !n) return 0;
  const x = clampv(u * n - 0.5, 0, n - 1);
  const y = clampv(v * n - 0.5, 0, n - 1);
  const i = Math.floor(x);
  const j = Math.floor(y);
  const droite = i + 1 < n ? 1 : 0;
  const bas = j + 1 < n ? n : 0;
  const ligne = (k: number): number => lerpv(canal[k], canal[k + droite], x - i);
  const haut = ligne(j * n + i);
  return lerpv(haut, ligne(j * n + i + bas), y - j) / 255;
}

/** Rock painted at a place, 0 to 1. */
export const rochePeinteAt = (u: number, v: number): number =>
  rochePeinteEchantillon(masque.amt, masque.n, u, v);

/** How much of it was wiped away there, 0 to 1. */
export const rocheGommeAt = (u: number, v: number): number =>
  rochePeinteEchantillon(masque.gom, masque.n, u, v);

/**
 * One stamp, which paints (`force` above 0) or wipes; `dur` is the share of the radius at full
 * strength. Answers how many values have changed.
 */
export function rochePeinteBrosse(
  uc: number,
  vc: number,
  rayonM: number,
  force: number,
  dur = ROP_DUR,
): number {
  const { amt, gom, n } = masque;
  if (!amt || !gom) return 0;
  const rayon = Math.max(0.5, (rayonM * n) / worldMeters);
  const coeur = clampv(dur, 0, 0.98);
  const cx = uc * n - 0.5;
  const cy = vc * n - 0.5;
  const debut = (c: number): number => Math.max(0, Math.floor(c - rayon));
  const fin = (c: number): number => Math.min(n - 1, Math.ceil(c + rayon));
  let touches = 0;
  /** Answers 1 when the pixel is new in its channel, -1 when it is gone from it. */
  const ecris = (canal: Uint8Array, k: number, ajout: number): number => {
    const avant = canal[k];
    canal[k] = clampv(avant + ajout, 0, 255);
    if (canal[k] !== avant) touches++;
    return Math.sign(canal[k]) - Math.sign(avant);
  };
  for (let j = debut(cy); j <= fin(cy); j++) {
    for (let i = debut(cx); i <= fin(cx); i++) {
      const d = Math.hypot(i - cx, j - cy) / rayon;
      if (d > 1) continue;
      const t = Math.max(0, (d - coeur) / (1 - coeur));
      const ajout = force * 255 * 0.5 * (1 + Math.cos(Math.PI * t));
      // Painting takes back what was wiped, and the other way round.
      peints += ecris(amt, j * n + i, ajout);
      ecris(gom, j * n + i, -ajout);
    }
  }
  return touches;
}

/** Wipes the whole mask clean. */
export function rochePeinteVide(): void {
  masque.amt?.fill(0);
  masque.gom?.fill(0);
  rochePeinteRecompte();
}

/** The mask as a PNG data URL; fails when there is none. */
export function rochePeinteEncode(): string {
  const { amt, gom, n } = masque;
  if (!amt || !gom) {
    throw new Error(
      '[roche peinte] masque non chargé (ENABLE_ROCHE_PEINTE_CHARGE=false) : enregistrement refusé, roche.png reste intact',
    );
  }
  const toile = document.createElement('canvas');
  toile.width = toile.height = n;
  const pinceau = toile.getContext('2d')!;
  const image = pinceau.createImageData(n, n);
  for (let k = 0; k < n * n; k++) {
    image.data[4 * k] = amt[k];
    image.data[4 * k + 1] = gom[k];
    // Opaque: pixels that are seen through lose their exact colour.
    image.data[4 * k + 3] = 255;
  }
  pinceau.putImageData(image, 0, 0);
  return toile.toDataURL('image/png');
}
