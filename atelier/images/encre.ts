// The ink that covers the screen between two scenes: 25 pictures in one row, from clear to black.
import { clampv, doux } from '../../commun/calcul';
import { nuage, tirage } from './bruit';
import { ecrisPng } from './png';

const L = 640;
const H = 360;
const IMAGES = 25;
/** Half-width of the ink's edge, in pixels. */
const BORD = 1.6;
/** Span of time in which two blots that meet flow together. */
const FONTE = 0.09;
/** Watery fringe that runs ahead of the ink, in pixels. */
const FRANGE = 9;

interface Tache {
  x: number;
  y: number;
  depart: number;
  vitesse: number;
}

/** A few large blots that start early, many droplets that start later. */
function taches(): Tache[] {
  const t = tirage(41);
  const liste: Tache[] = [
    { x: 0.36, y: 0.44, depart: 0, vitesse: 1.15 },
    { x: 0.68, y: 0.6, depart: 0.05, vitesse: 1 },
    { x: 0.14, y: 0.82, depart: 0.12, vitesse: 0.9 },
    { x: 0.88, y: 0.16, depart: 0.12, vitesse: 0.95 },
    { x: 0.06, y: 0.2, depart: 0.3, vitesse: 0.8 },
    { x: 0.97, y: 0.92, depart: 0.3, vitesse: 0.8 },
  ].map((b) => ({ ...b, x: b.x * L, y: b.y * H }));
  for (let i = 0; i < 46; i++) {
    const loin = 70 + 150 * t();
    const angle = t() * 2 * Math.PI;
    const mere = liste[i % 4];
    liste.push({
      x: mere.x + Math.cos(angle) * loin,
      y: mere.y + Math.sin(angle) * loin * 0.8,
      depart: mere.depart + 0.1 + loin / 420 + 0.2 * t(),
      vitesse: 0.12 + 0.3 * t() * t(),
    });
  }
  return liste;
}

/** The moment at which the ink reaches each pixel. */
function arrivees(): Float32Array {
  const liste = taches();
  const champ = new Float32Array(L * H);
  for (let y = 0; y < H; y++) {
    for (let x = 0; x < L; x++) {
      // Ink runs along veins: bend the plane, then slow it where the paper is rough.
      const px = x + 70 * (nuage(x / 120, y / 120, 2, 3) - 0.5);
      const py = y + 70 * (nuage(x / 120, y / 120, 2, 8) - 0.5);
      const grain = 210 * (nuage(px / 74, py / 74, 2, 21) - 0.5);
      let tot = 9;
      for (const b of liste) {
        const d = Math.hypot(px - b.x, py - b.y);
        const petit = b.vitesse < 0.5 ? 0.12 : 1;
        const t = b.depart + (d + grain * petit * Math.min(1, d / 90)) / (430 * b.vitesse);
        // Blots melt into each other instead of meeting at a crease.
        const h = Math.max(0, FONTE - Math.abs(t - tot)) / FONTE;
        tot = Math.min(t, tot) - (h * h * FONTE) / 4;
      }
      champ[y * L + x] = tot;
    }
  }
  for (let passe = 0; passe < 3; passe++) adoucis(champ, 1, L, L, H, 4);
  for (let passe = 0; passe < 3; passe++) adoucis(champ, L, 1, H, L, 4);
  return champ;
}

/** Running mean over 2r + 1 pixels along each line of a picture, in place. */
function adoucis(
  champ: Float32Array,
  pas: number,
  saut: number,
  n: number,
  lignes: number,
  r: number,
) {
  const copie = new Float32Array(n);
  for (let l = 0; l < lignes; l++) {
    for (let i = 0; i < n; i++) copie[i] = champ[l * saut + i * pas];
    let somme = 0;
    for (let i = -r; i <= r; i++) somme += copie[Math.max(0, i)];
    for (let i = 0; i < n; i++) {
      champ[l * saut + i * pas] = somme / (2 * r + 1);
      somme += copie[Math.min(n - 1, i + r + 1)] - copie[Math.max(0, i - r)];
    }
  }
}

/** Share of the screen that is black on picture `i`: slow at first, then fast, then the last holes. */
function couverture(i: number): number {
  const t = i / (IMAGES - 1);
  return doux(t) * 0.75 + t * t * 0.25;
}

export function encre(): Uint8Array {
  const champ = arrivees();
  const ordre = Float32Array.from(champ).sort();
  const pixels = new Uint8Array(L * IMAGES * H * 2);
  const pente = new Float32Array(L * H);
  for (let y = 0; y < H; y++) {
    for (let x = 0; x < L; x++) {
      const i = y * L + x;
      const dx = champ[y * L + Math.min(L - 1, x + 1)] - champ[y * L + Math.max(0, x - 1)];
      const dy = champ[Math.min(H - 1, y + 1) * L + x] - champ[Math.max(0, y - 1) * L + x];
      pente[i] = Math.max(0.0006, Math.hypot(dx, dy) / 2);
    }
  }
  for (let n = 1; n < IMAGES; n++) {
    const plein = n === IMAGES - 1;
    const seuil = ordre[Math.round(couverture(n) * (ordre.length - 1))];
    for (let y = 0; y < H; y++) {
      for (let x = 0; x < L; x++) {
        const i = y * L + x;
        // Distance to the ink's edge, in pixels, positive inside.
        const d = (seuil - champ[i]) / pente[i];
        const coeur = clampv(0.5 + d / (2 * BORD), 0, 1);
        const halo = clampv(1 + d / FRANGE, 0, 1);
        const alpha = plein ? 1 : coeur + (1 - coeur) * halo * halo * 0.35;
        pixels[(y * L * IMAGES + n * L + x) * 2 + 1] = Math.round(alpha * 255);
      }
    }
  }
  return ecrisPng(pixels, L * IMAGES, 2);
}
