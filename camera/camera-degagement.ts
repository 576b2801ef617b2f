// Keeps the camera out of the snow and the rider in view. Points are in world metres; a height
// function takes x, z and answers -Infinity where there is nothing.
import { rapproche } from '../commun/cadence';
import { lerpv } from '../commun/calcul';

export interface Point {
  x: number;
  y: number;
  z: number;
}
export type Hauteur = (x: number, z: number) => number;

/** Height that the camera follows: the ground, or the sled where the ground isn't its support. */
export function baseSuiviCamera(
  sol: number,
  luge: number,
  suitVol: boolean,
  lisseSolSeul: boolean,
  surRail = false,
): number {
  return surRail || (suitVol && !lisseSolSeul) ? Math.max(sol, luge) : sol;
}

/**
 * Smooths the followed ground. A teleport shows as a jump between two raw heights: on a steep
 * slope the smoothed one may trail by metres without any.
 */
export function lisseHauteurCamera(
  valeur: number | null,
  cible: number,
  dt: number,
  tau: number,
  seuilTeleport: number,
  derniereCible: number | null = valeur,
): number {
  if (valeur === null || derniereCible === null) return cible;
  if (Math.abs(cible - derniereCible) > seuilTeleport) return cible;
  return rapproche(valeur, cible, dt, Math.max(0.001, tau));
}

/**
 * Brings the eye toward the rider, short of a rock that stands between them, and answers the
 * share of the arm that is left. The eye keeps its height, so a wall never pushes it down into
 * the rider. A ceiling over the rider isn't ground: the arm stays whole.
 */
export function raccourcitBrasRelief(
  oeil: Point,
  cible: Point,
  hauteur: Hauteur,
  marge = 0.35,
): number {
  const dx = oeil.x - cible.x;
  const dy = oeil.y - cible.y;
  const dz = oeil.z - cible.z;
  const longueur = Math.hypot(dx, dy, dz);
  if (longueur < 1e-6) return 1;
  const libre = (t: number) =>
    cible.y + dy * t > hauteur(cible.x + dx * t, cible.z + dz * t) + marge;
  if (!libre(0)) return 1;
  const n = Math.max(2, Math.ceil(longueur / 0.25));
  for (let i = 1; i <= n; i++) {
    if (libre(i / n)) continue;
    let dedans = (i - 1) / n;
    let dehors = i / n;
    for (let k = 0; k < 9; k++) {
      const t = (dedans + dehors) / 2;
      if (libre(t)) dedans = t;
      else dehors = t;
    }
    const part = Math.max(0, dedans - marge / longueur);
    oeil.x = cible.x + dx * part;
    oeil.z = cible.z + dz * part;
    return part;
  }
  return 1;
}

/** Highest ground under the outer half of the arm, the eye's end included. */
export function solDuBras(
  camera: Point,
  x: number,
  z: number,
  pas: number,
  hauteur: Hauteur,
): number {
  let haut = Number.NEGATIVE_INFINITY;
  for (let i = 1; i <= pas; i++) {
    const t = 0.5 + (0.5 * i) / pas;
    haut = Math.max(haut, hauteur(lerpv(x, camera.x, t), lerpv(z, camera.z, t)));
  }
  return haut;
}

/** The lift that keeps the eye above the surface under it, whatever else was decided. */
export function liftSansTraversee(lift: number, y: number, sol: number, marge: number): number {
  return Math.max(lift, sol + marge - y, 0);
}

/**
 * Lowest eye height from which the line to the target clears the ground plus `marge`. Between
 * coarse samples it looks closer where the ground breaks, so that the edge of a rock can't pop
 * into view from one image to the next.
 */
export function hauteurPourVoir(
  camera: Point,
  cible: Point,
  pas: number,
  hauteur: Hauteur,
  marge = 0.2,
): number {
  const dx = camera.x - cible.x;
  const dz = camera.z - cible.z;
  const sol = (t: number) => hauteur(cible.x + dx * t, cible.z + dz * t) + marge;
  let ha = sol(0);
  // A target inside the drawn snow can't be cleared by any eye: start from the surface.
  const depart = Math.max(cible.y, ha + 0.01);
  let besoin = Number.NEGATIVE_INFINITY;
  const garde = (t: number, h: number) => {
    besoin = Math.max(besoin, depart + (h - depart) / t);
  };
  const affine = (a: number, hA: number, b: number, hB: number, reste: number) => {
    if (!reste) return;
    const t = (a + b) / 2;
    const h = sol(t);
    garde(t, h);
    const bosse = Math.abs(h - (hA + hB) / 2) > 0.025 * Math.max(t, 1 / pas);
    if (Math.abs(hB - hA) <= 1 && !bosse) return;
    affine(a, hA, t, h, reste - 1);
    affine(t, h, b, hB, reste - 1);
  };
  for (let i = 1; i <= pas; i++) {
    const hb = sol(i / pas);
    garde(i / pas, hb);
    affine((i - 1) / pas, ha, i / pas, hb, 6);
    ha = hb;
  }
  return besoin;
}

/**
 * What the eye must clear: `marge` over the ground behind the rider, and a free line to the
 * rider's upper body, which sits lower and needs less room.
 */
export function degagementCamera(
  camera: Point,
  cible: Point,
  pasBras: number,
  pasVue: number,
  hauteur: Hauteur,
  marge = 0.2,
) {
  const sol = solDuBras(camera, cible.x, cible.z, pasBras, hauteur);
  const vue = hauteurPourVoir(camera, cible, pasVue, hauteur, Math.min(0.2, marge));
  return { sol, vue, minY: Math.max(sol + marge, vue) };
}
