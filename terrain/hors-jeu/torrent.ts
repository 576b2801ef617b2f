// Says where meltwater would run: courses down the line of steepest descent, ice plates along
// them, small rocks on their banks. Waiting: no torrent runs on the mountain.

import { clampv, lerpv } from '../../commun/calcul';
import { angleProche, POST_AXES } from '../formes/versants';

export const TORRENT = {
  /** Courses kept, one for each slope. */
  n: 4,
  /** Radii between which a source lies, and where a course ends. */
  rSource: [0.18, 0.42],
  rFin: 0.95,
  pasM: 7,
  pasMax: 800,
  /** Width of the bed at the source and at the end, in metres. */
  largHaut: 9,
  largBas: 20,
  /** Share of its direction that water keeps at each step. */
  inertie: 0.8,
  /** Meander: share of the step taken sideways, and wavelength. */
  sinuo: 0.3,
  sinuoOndeM: 110,
  /** So many flat steps in a row end a course. */
  penteMinDeg: 3.5,
  penteMorteN: 6,
  /** So many steep steps in a row are a waterfall, whose ice is wider. */
  ressautDeg: 26,
  ressautN: 2,
  ressautLarg: 1.6,
  ecartSourceM: 700,
  echantillonM: 12,
  candidats: 24,
  /** From this near to an axis one sees the course. */
  porteeM: 150,
};

/** Rocks of the banks; lengths in metres. */
export const RIVE = {
  pasM: 11,
  proba: 0.62,
  largeurM: 12,
  ecart: [0.15, 0.85],
  h: [0.55, 1.7],
  enfonce: 0.3,
  rDebut: 0.12,
};

type Hauteur = (u: number, v: number) => number;

export interface ContexteTorrent {
  worldMeters: number;
  hauteurAt: Hauteur;
  /** Where no ice may lie; nothing is banned without them. */
  surPiste?(u: number, v: number): boolean;
  glaceInterdite?(u: number, v: number, rad: number): boolean;
}

export interface PointTorrent {
  u: number;
  v: number;
  r: number;
  larg: number;
  /** In degrees. */
  pente: number;
  ressaut: boolean;
}

interface Cours {
  source: { u: number; v: number };
  points: PointTorrent[];
  longueur: number;
  /** Metres of it that one sees from a descent axis. */
  vue: number;
}

/** Ice plate of a course; `rad` in metres. */
export interface PlaqueTorrent {
  u: number;
  v: number;
  rad: number;
  torrent: number;
}

export interface RocheRive {
  u: number;
  v: number;
  h: number;
  rotY: number;
  tilt: number;
  sink: number;
}

const TOUR = 6.283185;

/** Stable draw in [0, 1] for a whole number. */
function graine(n: number): number {
  const x = (n * 1103515245 + 12345) % 2147483648;
  return (((x ^ (x >>> 13)) * 2246822519) % 2147483648) / 2147483647;
}

function rayon(u: number, v: number): number {
  return 2 * Math.hypot(u - 0.5, v - 0.5);
}

export function penteTorrent(
  H: Hauteur,
  wm: number,
  u: number,
  v: number,
  dM: number,
): { gx: number; gz: number; deg: number } {
  const d = dM / wm;
  const gx = (H(u + d, v) - H(u - d, v)) / (2 * dM);
  const gz = (H(u, v + d) - H(u, v - d)) / (2 * dM);
  return { gx, gz, deg: Math.atan(Math.hypot(gx, gz)) * 57.2957795 };
}

/** Metres to the nearest line of a descent axis through the summit. */
export function distAxeTorrent(u: number, v: number, wm: number): number {
  const a = Math.atan2(v - 0.5, u - 0.5);
  const d = Math.hypot(u - 0.5, v - 0.5) * wm;
  return Math.min(...POST_AXES.map((axe) => Math.abs(Math.sin(a - axe)) * d));
}

/** Slope on which a point lies. */
export function versantTorrent(u: number, v: number): number {
  const a = Math.atan2(v - 0.5, u - 0.5);
  const ecarts = POST_AXES.map((axe) => Math.abs(angleProche(a - axe)));
  return ecarts.indexOf(Math.min(...ecarts));
}

/** Hollows gather water: positive there, negative on a spur. */
function creux(H: Hauteur, wm: number, u: number, v: number, dM: number): number {
  const d = dM / wm;
  return (H(u + d, v) + H(u - d, v) + H(u, v + d) + H(u, v - d) - 4 * H(u, v)) / (dM * dM);
}

function suisPente(ctx: ContexteTorrent, u: number, v: number, phase: number): PointTorrent[] {
  const T = TORRENT;
  const r0 = rayon(u, v);
  const points: PointTorrent[] = [];
  let dx = 0;
  let dz = 0;
  let plats = 0;
  for (let k = 0; k < T.pasMax; k++) {
    const r = rayon(u, v);
    if (r > T.rFin) break;
    const { gx, gz, deg } = penteTorrent(ctx.hauteurAt, ctx.worldMeters, u, v, T.echantillonM);
    plats = deg < T.penteMinDeg ? plats + 1 : 0;
    if (plats >= T.penteMorteN) break;
    const l = Math.hypot(gx, gz);
    const fx = l > 1e-9 ? -gx / l : dx;
    const fz = l > 1e-9 ? -gz / l : dz;
    const garde = k === 0 ? 0 : T.inertie;
    dx = garde * dx + (1 - garde) * fx;
    dz = garde * dz + (1 - garde) * fz;
    const n = Math.hypot(dx, dz) || 1;
    dx /= n;
    dz /= n;
    const f = clampv((r - r0) / Math.max(0.05, T.rFin - r0), 0, 1);
    const larg = lerpv(T.largHaut, T.largBas, f);
    points.push({ u, v, r, larg, pente: deg, ressaut: false });
    // Steep water runs straight. The meander moves it sideways without turning it.
    const souple = Math.max(0, 1 - deg / 22);
    const q = Math.sin((TOUR * k * T.pasM) / T.sinuoOndeM + phase) * T.sinuo * souple;
    u += ((dx - dz * q) * T.pasM) / ctx.worldMeters;
    v += ((dz + dx * q) * T.pasM) / ctx.worldMeters;
  }
  marqueRessauts(points);
  return points;
}

function marqueRessauts(points: PointTorrent[]): void {
  let debut = 0;
  for (let k = 0; k <= points.length; k++) {
    if (k < points.length && points[k].pente >= TORRENT.ressautDeg) continue;
    if (k - debut >= TORRENT.ressautN) for (const p of points.slice(debut, k)) p.ressaut = true;
    debut = k + 1;
  }
}

function sources({ worldMeters: wm, hauteurAt: H }: ContexteTorrent): { u: number; v: number }[] {
  const [a, b] = TORRENT.rSource;
  const notes: { u: number; v: number; note: number }[] = [];
  for (let i = 0; i < 900; i++) {
    const angle = graine(7 * i + 1) * TOUR;
    const r = Math.sqrt(a * a + graine(7 * i + 3) * (b * b - a * a));
    const u = 0.5 + (Math.cos(angle) * r) / 2;
    const v = 0.5 + (Math.sin(angle) * r) / 2;
    if (penteTorrent(H, wm, u, v, TORRENT.echantillonM).deg < 8) continue;
    notes.push({ u, v, note: creux(H, wm, u, v, 24) });
  }
  notes.sort((p, q) => q.note - p.note);
  const gardees: { u: number; v: number }[] = [];
  for (const { u, v } of notes) {
    if (gardees.length >= TORRENT.candidats) break;
    const loin = gardees.every((g) => Math.hypot(g.u - u, g.v - v) * wm >= TORRENT.ecartSourceM);
    if (loin) gardees.push({ u, v });
  }
  return gardees;
}

function mesure(source: { u: number; v: number }, points: PointTorrent[], wm: number): Cours {
  let longueur = 0;
  let vue = 0;
  for (let k = 1; k < points.length; k++) {
    const p = points[k];
    const l = Math.hypot(p.u - points[k - 1].u, p.v - points[k - 1].v) * wm;
    longueur += l;
    if (distAxeTorrent(p.u, p.v, wm) < TORRENT.porteeM) vue += l;
  }
  return { source, points, longueur, vue };
}

/** Up to four courses, one on each slope where there is one, those seen longest first. */
export function tracerTorrents(ctx: ContexteTorrent): Cours[] {
  const cours = sources(ctx)
    .map((s, i) => [s, suisPente(ctx, s.u, s.v, graine(31 * i + 5) * TOUR)] as const)
    .filter(([, points]) => points.length >= 12)
    .map(([s, points]) => mesure(s, points, ctx.worldMeters))
    .sort((a, b) => b.vue - a.vue);
  const versants = new Set<number>();
  const premiers = cours.filter(({ source: { u, v } }) => {
    const i = versantTorrent(u, v);
    return !versants.has(i) && versants.add(i);
  });
  const suivants = cours.filter((c) => !premiers.includes(c));
  return [...premiers, ...suivants].slice(0, TORRENT.n);
}

/** Ice along the courses; under a piste they pass without any. */
export function plaquesDeTorrents(cours: readonly Cours[], ctx: ContexteTorrent): PlaqueTorrent[] {
  return cours.flatMap(({ points }, torrent) =>
    points
      .map(({ u, v, larg, ressaut }) => {
        const rad = (larg / 2) * (ressaut ? TORRENT.ressautLarg : 1);
        return { u, v, rad, torrent };
      })
      .filter(({ u, v, rad }) => !ctx.surPiste?.(u, v) && !ctx.glaceInterdite?.(u, v, rad)),
  );
}

function rocheRive(
  p: PointTorrent,
  n: number,
  nx: number,
  nz: number,
  wm: number,
): RocheRive | null {
  if (p.r < RIVE.rDebut || graine(13 * n + 7) > RIVE.proba) return null;
  const entre = ([a, b]: number[], t: number): number => lerpv(a, b, t);
  const d = p.larg / 2 + RIVE.largeurM * entre(RIVE.ecart, graine(13 * n + 11));
  const u = p.u + (nx * d) / wm;
  const v = p.v + (nz * d) / wm;
  if (Math.min(u, v) < 0.02 || Math.max(u, v) > 0.98) return null;
  const h = entre(RIVE.h, graine(13 * n + 17));
  return {
    u,
    v,
    h,
    rotY: graine(13 * n + 23) * TOUR,
    tilt: (graine(13 * n + 29) - 0.5) * 0.28,
    sink: h * RIVE.enfonce * (0.7 + 0.6 * graine(13 * n + 31)),
  };
}

/** Rocks on both banks. Each place has its own draw, whatever the others did. */
export function rochesDeRive(cours: readonly Cours[], wm: number): RocheRive[] {
  const roches: (RocheRive | null)[] = [];
  let n = 0;
  for (const { points } of cours) {
    let reste = 0;
    for (let k = 1; k < points.length; k++) {
      const p = points[k - 1];
      const dx = (points[k].u - p.u) * wm;
      const dz = (points[k].v - p.v) * wm;
      const l = Math.hypot(dx, dz) || 1;
      for (reste += l; reste >= RIVE.pasM; reste -= RIVE.pasM) {
        roches.push(rocheRive(p, n++, dz / l, -dx / l, wm));
        roches.push(rocheRive(p, n++, -dz / l, dx / l, wm));
      }
    }
  }
  return roches.filter((r) => r !== null);
}
