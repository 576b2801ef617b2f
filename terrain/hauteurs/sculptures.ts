// Bumps and hollows that an author left on the mountain, and the flat pads under placed
// buildings. The recipe adds the first; the second have the last word on every height.

import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { PLATS_ACTIFS, type Plat, platsSur } from '../objets/plats';
import { litStocke } from './stocke';

const CLE = 'crivane.montagne.sculpt';

/** One dab: centre in metres from the summit and on the map, radius, height `str` in metres. */
export interface Sculpt {
  wx: number;
  wz: number;
  r2: number;
  str: number;
  u: number;
  v: number;
  r: number;
}

/** As stores and files hold it. */
export interface SculptPose {
  u: number;
  v: number;
  r: number;
  s: number;
}

/** Those that the baked ground doesn't hold yet. */
export const SCULPTS: Sculpt[] = [];

function entre(v: unknown, min: number, max: number): v is number {
  return typeof v === 'number' && v >= min && v <= max;
}

function sculptDepuis(lu: unknown): Sculpt | null {
  if (typeof lu !== 'object' || lu === null) return null;
  const { u, v, r, s } = lu as Record<string, unknown>;
  if (!entre(u, -2, 3) || !entre(v, -2, 3) || !entre(r, 1, 5000) || !entre(s, -1000, 1000)) {
    return null;
  }
  const wx = wX(u);
  const wz = wZ(v);
  return { wx, wz, r2: r * r, str: s, u, v, r };
}

/** The sculpts of a list that comes from outside; what isn't one is ignored. */
export function sculptsLus(liste: unknown): Sculpt[] {
  if (!Array.isArray(liste)) return [];
  return liste.map(sculptDepuis).filter((s) => s !== null);
}

export function sculptPose({ u, v, r, str }: Sculpt): SculptPose {
  return {
    u: Number(u.toFixed(5)),
    v: Number(v.toFixed(5)),
    r: Math.round(r),
    s: Number(str.toFixed(2)),
  };
}

/** The sculpts of a list that aren't among `autres`. */
export function sculptsSans(liste: readonly Sculpt[], autres: unknown): Sculpt[] {
  const cle = (s: Sculpt): string => JSON.stringify(sculptPose(s));
  const connus = new Set(sculptsLus(autres).map(cle));
  return liste.filter((s) => !connus.has(cle(s)));
}

/** Replaces `SCULPTS` by the stored ones, without those that the ground was baked with. */
export function loadSculpts(cuits?: unknown): void {
  SCULPTS.splice(0, SCULPTS.length, ...sculptsSans(sculptsLus(litStocke(CLE)), cuits));
}

export function saveSculpts(): void {
  try {
    localStorage.setItem(CLE, JSON.stringify(SCULPTS.map(sculptPose)));
  } catch (e) {
    muet(e, 'sculptures:ecriture');
  }
}

/** Metres that the sculpts add at a map point. */
export function sculptAt(u: number, v: number, sculpts: readonly Sculpt[] = SCULPTS): number {
  let h = 0;
  for (const s of sculpts) {
    const dx = wX(u) - s.wx;
    const dz = wZ(v) - s.wz;
    const d2 = dx * dx + dz * dz;
    if (d2 <= 9 * s.r2) h += s.str * Math.exp(-d2 / s.r2);
  }
  return h;
}

/** Flat pads of the placed buildings, measured by `computeHousePads`. */
export const housePads: Plat[] = [];

/** While `lecture` is true, heights are read without pads. */
export const padSampling = { lecture: false };

/** Height h after the pads, never below 0; dx and dy are map offsets from the summit. */
export function padsSur(h: number, dx: number, dy: number): number {
  if (PLATS_ACTIFS && housePads.length > 0 && !padSampling.lecture) {
    h = platsSur(h, dx * worldMeters, dy * worldMeters, housePads);
  }
  return h > 0 ? h : 0;
}
