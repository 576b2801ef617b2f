// Law of the surfaces that carry the sled above the snow: kicker decks and rock tops. A kicker
// always carries; a rock's top only a sled that comes from above or climbs onto it without a
// break, so that nobody is lifted from the foot of a wall to its top.

import type { CarteHauteurs } from '../../etat/etat-objets';
import { cleGrille, type Face, penteSurfaceExacte } from '../../terrain/objets/surface-triangles';
import { hauteurSurCarte } from '../../terrain/objets/tremplin';

export const ENABLE_SORTIES_CONTINUES = true;
export const SURFACES_GRILLE_PAS = 64;

/** Height that still counts as contact: a break, not a slope. */
const MARGE = 0.65;
/** Longest way between two readings along a move. */
const LECTURE_M = 0.2;

export interface SurfaceIndex {
  grille: Map<number, CarteHauteurs[]>;
  pas: number;
  liste: CarteHauteurs[];
}

/** An index, or a plain list while there is none. */
export type SourceSurfaces = SurfaceIndex | CarteHauteurs[] | null | undefined;

export interface PointPlan {
  x: number;
  z: number;
}

const AUCUNE: CarteHauteurs[] = [];

export function indexeSurfaces(
  surfaces: CarteHauteurs[] | null | undefined,
  pas = SURFACES_GRILLE_PAS,
): SurfaceIndex {
  const liste = surfaces ?? [];
  const grille = new Map<number, CarteHauteurs[]>();
  for (const K of liste) {
    if (!Number.isFinite(K.cx + K.cz + K.r2)) continue;
    const r = Math.sqrt(Math.max(0, K.r2));
    for (let i = Math.floor((K.cx - r) / pas); i <= Math.floor((K.cx + r) / pas); i++) {
      for (let j = Math.floor((K.cz - r) / pas); j <= Math.floor((K.cz + r) / pas); j++) {
        const cellule = grille.get(cleGrille(i, j));
        if (cellule) cellule.push(K);
        else grille.set(cleGrille(i, j), [K]);
      }
    }
  }
  return { grille, pas, liste };
}

/** Is there any surface at all? */
export function porteQuelquePart(source: SourceSurfaces): boolean {
  return !!source && (Array.isArray(source) ? source : source.liste).length > 0;
}

/** Surfaces that may lie at x, z. */
export function candidates(source: SourceSurfaces, x: number, z: number): CarteHauteurs[] {
  if (!source) return AUCUNE;
  if (Array.isArray(source)) return source;
  if (source.grille.size === 0) return AUCUNE;
  const cle = cleGrille(Math.floor(x / source.pas), Math.floor(z / source.pas));
  return source.grille.get(cle) ?? AUCUNE;
}

function horsCercle(K: CarteHauteurs, x: number, z: number): boolean {
  return (x - K.cx) ** 2 + (z - K.cz) ** 2 > K.r2;
}

/** `sol` raised by whatever carries a sled at `altitude`; `avant` is where the sled comes from. */
export function solSurSurfaces(
  source: SourceSurfaces,
  x: number,
  z: number,
  sol: number,
  altitude = Number.POSITIVE_INFINITY,
  avant: PointPlan | null = null,
): number {
  for (const K of candidates(source, x, z)) {
    if (horsCercle(K, x, z) || K.hMax <= sol) continue;
    const y = hauteurSurCarte(K, x, z);
    if (!(y > sol)) continue;
    const marge = K.margeAccesDessus;
    if (marge !== undefined && Number.isFinite(marge) && altitude < y - marge) {
      if (!K.exact || !avant) continue;
      if (!accesSurfaceContinu(K, avant.x, avant.z, x, z, altitude, marge)) continue;
    }
    sol = y;
  }
  return sol;
}

/** Height of `altitude` above what carries there, never negative. */
export function hauteurAuDessusSurfaces(
  source: SourceSurfaces,
  x: number,
  z: number,
  sol: number,
  altitude: number,
): number {
  return Math.max(0, altitude - solSurSurfaces(source, x, z, sol, altitude));
}

/** The face that carries the runners: gravity follows it, not the ground buried below. */
export function penteSurSurfaces(
  source: SourceSurfaces,
  x: number,
  z: number,
  sol: number,
  altitude: number,
): Face | null {
  let face: Face | null = null;
  for (const K of candidates(source, x, z)) {
    if (!K.exact || horsCercle(K, x, z)) continue;
    const p = penteSurfaceExacte(K.exact, x, z);
    if (!p || p.y <= sol || p.y > altitude + (K.margeAccesDessus ?? 0)) continue;
    sol = p.y;
    face = p;
  }
  return face;
}

/** Does the move climb onto the surface without a break higher than `marge`? */
export function accesSurfaceContinu(
  K: CarteHauteurs,
  x0: number,
  z0: number,
  x: number,
  z: number,
  y: number,
  marge = MARGE,
): boolean {
  const n = Math.max(1, Math.ceil(Math.hypot(x - x0, z - z0) / LECTURE_M));
  let h = hauteurSurCarte(K, x0, z0);
  if (Number.isNaN(h)) h = y;
  if (h > y + marge) return false;
  for (let i = 1; i <= n; i++) {
    const q = hauteurSurCarte(K, x0 + ((x - x0) * i) / n, z0 + ((z - z0) * i) / n);
    if (q - h > marge) return false;
    h = Number.isNaN(q) ? y : q;
  }
  return true;
}

export interface Contact {
  x: number;
  z: number;
  /** Normal of the wall. */
  nx: number;
  nz: number;
}

/** Where a move runs into the raised edge of a rock: its top closes a volume down to the snow. */
export function contactEntreeRelief(
  K: CarteHauteurs,
  x0: number,
  z0: number,
  x: number,
  z: number,
  y: number,
  marge = MARGE,
): Contact | null {
  const dx = x - x0;
  const dz = z - z0;
  const longueur = Math.hypot(dx, dz);
  if (!K.exact || longueur < 1e-8) return null;
  const n = Math.max(1, Math.ceil(longueur / LECTURE_M));
  let a = 0;
  let h = hauteurSurCarte(K, x0, z0);
  if (Number.isNaN(h)) h = y;
  if (h > y + marge) return null;
  for (let i = 1; i <= n; i++) {
    const b = i / n;
    const q = hauteurSurCarte(K, x0 + dx * b, z0 + dz * b);
    if (q > y + marge && q - h > marge) {
      return mur(K, h + marge, { x0, z0, dx, dz, longueur }, a, b);
    }
    h = Number.isNaN(q) ? y : q;
    a = b;
  }
  return null;
}

interface Trajet {
  x0: number;
  z0: number;
  dx: number;
  dz: number;
  longueur: number;
}

/** Edge of the part above `seuil`, which the move enters between its fractions a and b. */
function mur(K: CarteHauteurs, seuil: number, t: Trajet, a: number, b: number): Contact {
  const plein = (x: number, z: number): number => (hauteurSurCarte(K, x, z) > seuil ? 1 : 0);
  for (let i = 0; i < 14; i++) {
    const m = (a + b) / 2;
    if (plein(t.x0 + t.dx * m, t.z0 + t.dz * m)) b = m;
    else a = m;
  }
  const px = t.x0 + t.dx * b;
  const pz = t.z0 + t.dz * b;
  let nx = plein(px - 0.1, pz) - plein(px + 0.1, pz);
  let nz = plein(px, pz - 0.1) - plein(px, pz + 0.1);
  if (nx === 0 && nz === 0) {
    nx = -t.dx;
    nz = -t.dz;
  }
  const l = Math.hypot(nx, nz);
  const f = Math.max(0, a - 0.01 / t.longueur);
  return { x: t.x0 + t.dx * f, z: t.z0 + t.dz * f, nx: nx / l, nz: nz / l };
}

/** Rise over a step of `vitessePas` metres on the slope between two heights. */
export function tangenteAppui(
  haut: number,
  avant: number,
  distance: number,
  vitessePas: number,
): number {
  return distance <= 1e-6 ? 0 : ((haut - avant) / distance) * vitessePas;
}

/**
 * A surface never pulls the sled down: when it falls away faster than a free fall, the sled flies
 * on from its edge. `solAvant` is the bare snow at the start, `sol` what carries at the end.
 */
export function departSurface(
  source: SourceSurfaces,
  x0: number,
  z0: number,
  x: number,
  z: number,
  y: number,
  solAvant: number,
  sol: number,
  gravite: number,
): { y: number; vy: number } | null {
  const dx = x - x0;
  const dz = z - z0;
  const d = Math.hypot(dx, dz);
  if (!ENABLE_SORTIES_CONTINUES || d < 1e-6) return null;
  for (const K of candidates(source, x0, z0)) {
    if (horsCercle(K, x0, z0) || K.hMax <= solAvant + 0.02) continue;
    const h = hauteurSurCarte(K, x0, z0);
    if (!(h > solAvant + 0.02) || Math.abs(y - h) > 0.3) continue;
    const recul = hauteurSurCarte(K, x0 - dx, z0 - dz);
    let vy = tangenteAppui(h, Number.isNaN(recul) ? h : recul, d, d);
    // Steeper than 45° is no slope but the wall over which the sled has come.
    if (vy > d) vy = 0;
    const max = K.hauteurSortieMax;
    if (max !== undefined && Number.isFinite(max)) {
      vy = Math.min(vy, Math.sqrt(2 * Math.max(0, gravite) * Math.max(0, max)));
    }
    if (sol < h + vy - gravite - 0.02) return { y: h, vy };
  }
  return null;
}
