// Where a window lets light through: its glass, seen straight on, without the frame and bars before
// it. Plain numbers in, a small picture out.

import { lerpv } from '../../commun/calcul';

/** Pixels of a mask along each side. */
export const MASQUE_PX = 62;
/** Samples of a pixel along each side. */
const FINESSE = 2;
const R = MASQUE_PX * FINESSE;

/** Place in a pane's frame: across and up from -1 to 1, then metres out of the glass. */
export type Point = [travers: number, haut: number, dehors: number];

/** Gives a value to every sample within a convex outline. */
function remplit(grille: Uint8Array, forme: readonly Point[], valeur: number): void {
  const points = forme.map(([t, h]) => [(t + 1) * (R / 2), (h + 1) * (R / 2)]);
  const aire = points.reduce((somme, [x, y], k) => {
    const [sx, sy] = points[(k + 1) % points.length];
    return somme + x * sy - sx * y;
  }, 0);
  if (Math.abs(aire) < 1e-9) return;
  const sens = Math.sign(aire);
  const bornes = (axe: number): [number, number] => {
    const valeurs = points.map((p) => p[axe]);
    return [
      Math.max(0, Math.floor(Math.min(...valeurs))),
      Math.min(R - 1, Math.ceil(Math.max(...valeurs))),
    ];
  };
  const [x0, x1] = bornes(0);
  const [y0, y1] = bornes(1);
  for (let j = y0; j <= y1; j++) {
    // Each side leaves a part of the row.
    let [debut, fin] = [x0 + 0.5, x1 + 0.5];
    points.forEach(([x, y], k) => {
      const [sx, sy] = points[(k + 1) % points.length];
      const monte = sens * (sy - y);
      const reste = sens * (sx - x) * (j + 0.5 - y);
      if (monte > 0) fin = Math.min(fin, x + reste / monte);
      else if (monte < 0) debut = Math.max(debut, x + reste / monte);
      else if (reste < 0) fin = Number.NEGATIVE_INFINITY;
    });
    if (debut > fin) continue;
    grille.fill(valeur, j * R + Math.ceil(debut - 0.5), j * R + Math.floor(fin - 0.5) + 1);
  }
}

/** What of an outline lies before (`signe` 1) or behind (-1) the plane at `e` metres. */
function coupe(forme: readonly Point[], signe: number, e: number): Point[] {
  const reste: Point[] = [];
  forme.forEach((p, k) => {
    const q = forme[(k + 1) % forme.length];
    const [dp, dq] = [e - signe * p[2], e - signe * q[2]];
    if (dp >= 0) reste.push(p);
    if (dp >= 0 === dq >= 0) return;
    const s = dp / (dp - dq);
    reste.push([lerpv(p[0], q[0], s), lerpv(p[1], q[1], s), lerpv(p[2], q[2], s)]);
  });
  return reste;
}

/**
 * Mask of a pane, rows upwards, 255 where it is clear. Of `cadre` only what lies within `e` metres
 * of the glass counts: a balcony before the window is no bar.
 */
export function masqueFenetre(
  verre: readonly Point[][],
  cadre: readonly Point[][],
  e: number,
): Uint8Array {
  const grille = new Uint8Array(R * R);
  for (const forme of verre) remplit(grille, forme, 1);
  for (const forme of cadre) {
    const loin = [0, 1].some(
      (axe) => forme.every((p) => p[axe] > 1) || forme.every((p) => p[axe] < -1),
    );
    if (loin) continue;
    const tranche = coupe(coupe(forme, 1, e), -1, e);
    if (tranche.length > 2) remplit(grille, tranche, 0);
  }
  const masque = new Uint8Array(MASQUE_PX ** 2);
  for (let k = 0; k < masque.length; k++) {
    const debut = Math.floor(k / MASQUE_PX) * FINESSE * R + (k % MASQUE_PX) * FINESSE;
    const somme = grille[debut] + grille[debut + 1] + grille[debut + R] + grille[debut + R + 1];
    masque[k] = Math.round((255 * somme) / 4);
  }
  return masque;
}
