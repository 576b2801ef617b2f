// Bumps and hollows that an author left on the mountain, and the flat pads under placed
// buildings. The recipe adds the first; the second have the last word on every height.

import { worldMeters } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { PLATS_ACTIFS, type Plat, platsSur } from '../../world/objets/plats';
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
  const wx = (u - 0.5) * worldMeters;
  const wz = (v - 0.5) * worldMeters;
  return { wx, wz, r2: r * r, str: s, u, v, r };
}

/** Replaces `SCULPTS` by the stored ones; what isn't a sculpt is ignored. */
export function loadSculpts(): void {
  SCULPTS.length = 0;
  const lus = litStocke(CLE);
  if (!Array.isArray(lus)) return;
  for (const lu of lus) {
    const s = sculptDepuis(lu);
    if (s) SCULPTS.push(s);
  }
}

export function saveSculpts(): void {
  try {
    const liste = SCULPTS.map(({ u, v, r, str }) => ({
      u: Number(u.toFixed(5)),
      v: Number(v.toFixed(5)),
      r: Math.round(r),
      s: Number(str.toFixed(2)),
    }));
    localStorage.setItem(CLE, JSON.stringify(liste));
  } catch (e) {
    muet(e, 'sculptures:ecriture');
  }
}

/** Metres that the sculpts add at a map point. */
export function sculptAt(u: number, v: number): number {
  let h = 0;
  for (const s of SCULPTS) {
    const dx = (u - 0.5) * worldMeters - s.wx;
    const dz = (v - 0.5) * worldMeters - s.wz;
    const d2 = dx * dx + dz * dz;
    if (d2 <= 9 * s.r2) h += s.str * Math.exp(-d2 / s.r2);
  }
  return h;
}

/** Flat pads of the placed buildings, measured by `_computeHousePads`. */
export const _housePads: Plat[] = [];

/** While `lecture` is true, heights are read without pads. */
export const _padSampling = { lecture: false };

/** Height h after the pads, never below 0; dx and dy are map offsets from the summit. */
export function _padsSur(h: number, dx: number, dy: number): number {
  if (PLATS_ACTIFS && _housePads.length > 0 && !_padSampling.lecture) {
    h = platsSur(h, dx * worldMeters, dy * worldMeters, _housePads);
  }
  return h > 0 ? h : 0;
}
