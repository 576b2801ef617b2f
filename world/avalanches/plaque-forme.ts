// Shape of a fragile slab: an ellipse on the fall line below its corridor's break point. Play,
// workshops and whoever searches new corridors see the same one.

import { clampv, lerpv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import {
  PT_FONDU,
  PT_FONDU_L,
  PT_LARGE,
  PT_LONG,
  pumptrackLocal,
} from '../../terrain/formes/pumptrack';
import type { Couloir } from './avalanche-couloirs';
import { PENTE_PAS_M, penteEn } from './avalanche-ecoulement';

/** Widest slab and depth limits in metres; the first depth is that of the classic look. */
const PLAQUE_LARGEUR = [42, 76] as const;
const PLAQUE_LARGEUR_CLASSIQUE = [24, 76] as const;
const PLAQUE_PROF = [24, 42] as const;
const PLAQUE_PROF_ETENDUE = [64, 86] as const;
/** Longest step that is tested: a longer one is a jump to another place. */
const PAS_MAX = 60;

export interface FormePlaque {
  /** Centre, in metres from the summit. */
  x: number;
  z: number;
  /** Unit vectors down the fall line and across it. */
  dx: number;
  dz: number;
  px: number;
  pz: number;
  /** Half-axes across the fall line and along it. */
  a: number;
  b: number;
}

/** Slab of a corridor on the ground H; `etendue` is the one of play, off the one of the classic look. */
export function formePlaque(
  c: Pick<Couloir, 'u' | 'v' | 'larg'>,
  H: (u: number, v: number) => number,
  W: number,
  etendue = true,
): FormePlaque {
  const [gx, gz] = penteEn(H, c.u, c.v, PENTE_PAS_M, W);
  const n = Math.hypot(gx, gz) || 1;
  const dx = -gx / n;
  const dz = -gz / n;
  const [etroite, large] = etendue ? PLAQUE_LARGEUR : PLAQUE_LARGEUR_CLASSIQUE;
  const prof = clampv(0.6 * c.larg, ...PLAQUE_PROF);
  const b = (etendue ? clampv(1.25 * c.larg, ...PLAQUE_PROF_ETENDUE) : prof) / 2;
  // The upper edge stands a little above the break point.
  const aval = b - 0.22 * prof;
  return {
    x: wX(c.u, W) + dx * aval,
    z: wZ(c.v, W) + dz * aval,
    dx,
    dz,
    px: -dz,
    pz: dx,
    a: clampv(c.larg, etroite, large) / 2,
    b,
  };
}

/** Point of a slab's edge; angle 0 lies across the slope, a right angle at its lower end. */
export function bordPlaque(p: FormePlaque, angle: number): { x: number; z: number } {
  const a = p.a * Math.cos(angle);
  const b = p.b * Math.sin(angle);
  return { x: p.x + p.px * a + p.dx * b, z: p.z + p.pz * a + p.dz * b };
}

/**
 * A crack in `n` pieces from `de` to `a`. On its way it strays across the slope by as many metres as
 * `ecart` says for each corner.
 */
export function craquelure(
  { px, pz }: Pick<FormePlaque, 'px' | 'pz'>,
  de: { x: number; z: number },
  a: { x: number; z: number },
  n: number,
  ecart: (k: number) => number,
): { x: number; z: number }[] {
  return Array.from({ length: n + 1 }, (_, k) => {
    const travers = ecart(k) * Math.sin((Math.PI * k) / n);
    return {
      x: de.x + ((a.x - de.x) * k) / n + px * travers,
      z: de.z + ((a.z - de.z) * k) / n + pz * travers,
    };
  });
}

export interface ContactPlaque {
  /** Share of the step at which it happens, and the place. */
  t: number;
  x: number;
  z: number;
}

/** First contact of a step with a slab, in metres from the summit. */
export function contactPlaque(
  p: FormePlaque,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
): ContactPlaque | null {
  const l = Math.hypot(x1 - x0, z1 - z0);
  if (!(l >= 1e-6 && l <= PAS_MAX)) return null;
  const qa = ((x0 - p.x) * p.px + (z0 - p.z) * p.pz) / p.a;
  const qb = ((x0 - p.x) * p.dx + (z0 - p.z) * p.dz) / p.b;
  const wa = ((x1 - x0) * p.px + (z1 - z0) * p.pz) / p.a;
  const wb = ((x1 - x0) * p.dx + (z1 - z0) * p.dz) / p.b;
  const c = qa * qa + qb * qb - 1;
  if (c <= 0) return { t: 0, x: x0, z: z0 };
  const a = wa * wa + wb * wb;
  const b = 2 * (qa * wa + qb * wb);
  const delta = b * b - 4 * a * c;
  if (a < 1e-12 || delta < 0) return null;
  const t = (-b - Math.sqrt(delta)) / (2 * a);
  return t >= 0 && t <= 1 ? { t, x: lerpv(x0, x1, t), z: lerpv(z0, z1, t) } : null;
}

/** Place of a slab's warning sign: above it, to one side. */
export function panneauPlaque(p: FormePlaque, c?: Pick<Couloir, 'panneau'>) {
  return (
    c?.panneau ?? {
      x: p.x - p.dx * (p.b + 36) + p.px * 0.65 * p.a,
      z: p.z - p.dz * (p.b + 36) + p.pz * 0.65 * p.a,
    }
  );
}

/** Whether a point lies on the pumptrack's band grown by `marge` metres, where no slab counts. */
export function dansPumptrack(x: number, z: number, marge = 0): boolean {
  const { t, s } = pumptrackLocal(x, z);
  const long = t >= -PT_FONDU_L - marge && t <= PT_LONG + PT_FONDU_L + marge;
  return long && Math.abs(s) <= PT_LARGE / 2 + PT_FONDU + marge;
}
