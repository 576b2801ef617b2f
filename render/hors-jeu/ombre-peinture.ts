// Paints shadows flat onto a picture of the ground. 255 is lit; where two cross, the darker counts.
import { clampv, lerpv } from '../../commun/calcul';
import type { PointSol } from './ombre-projection';

export interface Toile {
  px: Uint8Array;
  /** Pixels along a side. */
  n: number;
  /** How often a pixel was darkened. */
  noircis: number;
}

export function creeToile(n: number): Toile {
  return { px: new Uint8Array(n * n).fill(255), n, noircis: 0 };
}

/** Darkens a pixel of which a shadow covers a share. */
function noircit(toile: Toile, k: number, part: number): void {
  const v = Math.floor(255.5 - 255 * part);
  if (v >= toile.px[k]) return;
  toile.px[k] = v;
  toile.noircis++;
}

const borne = (v: number, n: number): number => clampv(v, 0, n - 1);

/** A disc with a soft edge, in pixels. */
export function peintDisque(toile: Toile, x: number, z: number, rayon: number, bord: number): void {
  const { n } = toile;
  const loin = rayon + bord;
  if (x + loin < 0 || z + loin < 0 || x - loin > n || z - loin > n) return;
  const i1 = borne(Math.ceil(x + loin), n);
  const j1 = borne(Math.ceil(z + loin), n);
  for (let j = borne(Math.floor(z - loin), n); j <= j1; j++) {
    for (let i = borne(Math.floor(x - loin), n); i <= i1; i++) {
      const d = Math.hypot(i + 0.5 - x, j + 0.5 - z);
      if (d <= loin) noircit(toile, j * n + i, d <= rayon ? 1 : 1 - (d - rayon) / bord);
    }
  }
}

/** Corners of the smallest shape without hollows that holds all points. */
function enveloppe(points: readonly PointSol[]): PointSol[] {
  const tries = [...points].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  const moitie = (suite: readonly PointSol[]): PointSol[] => {
    const coins: PointSol[] = [];
    for (const p of suite) {
      for (; coins.length > 1; coins.pop()) {
        const [a, b] = coins.slice(-2);
        if ((b[0] - a[0]) * (p[1] - a[1]) - (b[1] - a[1]) * (p[0] - a[0]) > 0) break;
      }
      coins.push(p);
    }
    return coins.slice(0, -1);
  };
  return [...moitie(tries), ...moitie(tries.reverse())];
}

/** Fills what surrounds some points, given in pixels. Its edge is soft along rows only. */
export function peintEnveloppe(toile: Toile, points: readonly PointSol[], bord: number): void {
  const coins = enveloppe(points);
  if (coins.length < 3) return;
  const { n } = toile;
  const zs = coins.map(([, z]) => z);
  const [bas, haut] = [Math.min(...zs), Math.max(...zs)];
  if (haut < 0 || bas > n) return;
  const j1 = borne(Math.ceil(haut), n);
  for (let j = borne(Math.floor(bas), n); j <= j1; j++) {
    const z = j + 0.5;
    let gauche = Infinity;
    let droite = -Infinity;
    coins.forEach(([bx, bz], k) => {
      const [ax, az] = coins.at(k - 1)!;
      if (az <= z === bz <= z) return;
      const x = lerpv(ax, bx, (z - az) / (bz - az));
      gauche = Math.min(gauche, x);
      droite = Math.max(droite, x);
    });
    if (droite + bord < 0 || gauche - bord > n || gauche > droite) continue;
    const i1 = borne(Math.ceil(droite + bord), n);
    for (let i = borne(Math.floor(gauche - bord), n); i <= i1; i++) {
      const dehors = Math.max(0, gauche - i - 0.5, i + 0.5 - droite);
      if (dehors < bord) noircit(toile, j * n + i, 1 - dehors / bord);
    }
  }
}

/** Half as wide and half as high: each pixel is the mean of four. */
export function moitie(px: Uint8Array, n: number): Uint8Array {
  const m = n / 2;
  const petit = new Uint8Array(m * m);
  for (let j = 0; j < m; j++) {
    for (let i = 0; i < m; i++) {
      const o = 2 * j * n + 2 * i;
      petit[j * m + i] = (px[o] + px[o + 1] + px[o + n] + px[o + n + 1] + 2) >> 2;
    }
  }
  return petit;
}
