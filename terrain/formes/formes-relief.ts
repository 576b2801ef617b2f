// Landforms placed on the mountain like objects: bumps, combes, crests, ramps and flats. What is
// stored is the gesture, so a shape can be moved, stretched or taken back, and has no height cap.

import { doux } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';

export const FORMES_SRC = './edits/formes-relief.json';

/** Off, the ground is the one without any shape. */
export const ENABLE_FORMES_RELIEF = true;

/** Below this side a shape is narrower than two cells of the terrain mesh. */
export const FORME_MIN_M = 20;

type Loi = 'dome' | 'rampe' | 'replat';

export interface ProfilForme {
  cle: string;
  nom: string;
  loi: Loi;
  lx: number;
  lz: number;
  h: number;
  bord: number;
}

/** Kinds of shapes, with the size in metres that a new one has. */
export const FORMES: readonly ProfilForme[] = [
  { cle: 'bosse', nom: 'Bosse (roller)', loi: 'dome', lx: 80, lz: 40, h: 4, bord: 12 },
  { cle: 'combe', nom: 'Combe (creux)', loi: 'dome', lx: 120, lz: 60, h: -6, bord: 18 },
  { cle: 'arete', nom: 'Arête (crête)', loi: 'dome', lx: 200, lz: 40, h: 8, bord: 14 },
  { cle: 'face', nom: 'Face (rampe)', loi: 'rampe', lx: 100, lz: 60, h: -15, bord: 20 },
  { cle: 'replat', nom: 'Replat (altitude)', loi: 'replat', lx: 120, lz: 120, h: 0, bord: 25 },
];

/** One placed shape; lengths in metres, `rotY` turns its long axis from +x toward +z. */
export interface formeRelief {
  id: string;
  type: string;
  u: number;
  v: number;
  rotY: number;
  lx: number;
  lz: number;
  h: number;
  /** Width of the fade, inside the footprint. */
  bord: number;
  /** Height that a flat pulls the ground to. */
  cible?: number | null;
}

/** Footprint of a shape in metres from the summit. */
export interface BoiteForme {
  x: number;
  z: number;
  x0: number;
  x1: number;
  z0: number;
  z1: number;
}

interface formePrete extends BoiteForme {
  cos: number;
  sin: number;
  hx: number;
  hz: number;
  bord: number;
  loi: Loi;
  h: number;
  cible: number | null;
}

const CASE_M = 128;
/** Farther from the summit there is no ground to shape. */
const ETENDUE_M = 20_000;

let liste: formeRelief[] = [];
let monde = worldMeters;
let cases: Map<number, formePrete[]> | null = null;

function cle(ix: number, iz: number): number {
  return (ix + 2048) * 4096 + iz + 2048;
}

function nombre(v: unknown, defaut: number): number {
  return typeof v === 'number' && Number.isFinite(v) ? v : defaut;
}

export function formeProfil(type: unknown): ProfilForme {
  return FORMES.find((p) => p.cle === type) ?? FORMES[0];
}

function prepare(f: formeRelief, metres: number): formePrete {
  const cos = Math.cos(nombre(f.rotY, 0));
  const sin = Math.sin(nombre(f.rotY, 0));
  const hx = Math.max(1, nombre(f.lx, 1)) / 2;
  const hz = Math.max(1, nombre(f.lz, 1)) / 2;
  // A fade wider than half of the shape would be cut off at its edge.
  const bord = Math.min(hx, hz, Math.max(0.5, nombre(f.bord, 0.5)));
  const x = wX(f.u, metres);
  const z = wZ(f.v, metres);
  const ex = Math.abs(cos) * hx + Math.abs(sin) * hz;
  const ez = Math.abs(sin) * hx + Math.abs(cos) * hz;
  const boite = { x, z, x0: x - ex, x1: x + ex, z0: z - ez, z1: z + ez };
  const cible = typeof f.cible === 'number' && Number.isFinite(f.cible) ? f.cible : null;
  return {
    ...boite,
    cos,
    sin,
    hx,
    hz,
    bord,
    loi: formeProfil(f.type).loi,
    h: nombre(f.h, 0),
    cible,
  };
}

function indexe(): void {
  cases = null;
  if (!ENABLE_FORMES_RELIEF || liste.length === 0) return;
  cases = new Map();
  for (const f of liste) {
    const p = prepare(f, monde);
    // Also keeps out places that are no numbers.
    if (!(Math.max(-p.x0, p.x1, -p.z0, p.z1) < ETENDUE_M)) continue;
    for (let ix = Math.floor(p.x0 / CASE_M); ix <= Math.floor(p.x1 / CASE_M); ix++) {
      for (let iz = Math.floor(p.z0 / CASE_M); iz <= Math.floor(p.z1 / CASE_M); iz++) {
        const c = cases.get(cle(ix, iz));
        if (c) c.push(p);
        else cases.set(cle(ix, iz), [p]);
      }
    }
  }
}

/** Installs a list, or the `formes` of a file. Call it again after changing its records. */
export function formesInjecte(lu: unknown, metres?: number): formeRelief[] {
  const formes = Array.isArray(lu) ? lu : (lu as { formes?: unknown } | null | undefined)?.formes;
  liste = Array.isArray(formes) ? formes.filter((f) => typeof f === 'object' && f !== null) : [];
  if (metres) monde = metres;
  indexe();
  return liste;
}

export function formesListe(): formeRelief[] {
  return liste;
}

/** Reads the placed shapes; a missing file means none. Never rejects. */
export async function formesLoad(url = FORMES_SRC): Promise<formeRelief[]> {
  try {
    const reponse = await fetch(url, { cache: 'no-store' });
    return formesInjecte(reponse.ok ? await reponse.json() : []);
  } catch {
    return formesInjecte([]);
  }
}

/** A new shape of this kind, not yet in the list. `cible` is the ground where a flat is placed. */
export function formeNouvelle(type: string, u: number, v: number, cible = 0): formeRelief {
  const { cle: t, loi, lx, lz, h, bord } = formeProfil(type);
  const id = `f${Date.now().toString(36)}${Math.floor(Math.random() * 4096).toString(36)}`;
  const forme = { id, type: t, u, v, rotY: 0, lx, lz, h, bord };
  return loi === 'replat' ? { ...forme, cible } : forme;
}

/** Ground that a shape may change. */
export function formesBoite(f: formeRelief, metres = monde): BoiteForme {
  const { x, z, x0, x1, z0, z1 } = prepare(f, metres);
  return { x, z, x0, x1, z0, z1 };
}

/** Corners of the footprint, in order around it. */
export function formesCoins(f: formeRelief, metres = monde): [number, number][] {
  const { x, z, cos, sin, hx, hz } = prepare(f, metres);
  const coin = (a: number, b: number): [number, number] => [
    x + a * cos - b * sin,
    z + a * sin + b * cos,
  ];
  return [coin(-hx, -hz), coin(hx, -hz), coin(hx, hz), coin(-hx, hz)];
}

/** Steepest slope in degrees that a shape makes; `amp` is the height that a flat has to absorb. */
export function formesPenteMax(f: formeRelief, amp = 0): number {
  const { hx, bord, loi, h } = prepare(f, monde);
  const haut = Math.abs(h);
  let pente = (1.5 * haut) / bord;
  if (loi === 'rampe') pente = Math.max((0.75 * haut) / hx, (0.75 * haut) / bord);
  if (loi === 'replat') pente = (1.5 * Math.max(haut, Math.abs(amp))) / bord;
  return (Math.atan(pente) * 180) / Math.PI;
}

/** 1 inside the core, falling to 0 at the edge of the footprint, round at its corners. */
function poids(p: formePrete, a: number, b: number): number {
  const ea = Math.max(0, Math.abs(a) - p.hx + p.bord);
  const eb = Math.max(0, Math.abs(b) - p.hz + p.bord);
  return 1 - doux(Math.hypot(ea, eb) / p.bord);
}

/** Ground layer: height h at a map point, with the shapes that cover it. */
export function formesSur(h: number, u: number, v: number, metres = monde): number {
  if (!cases) return h;
  const x = wX(u, metres);
  const z = wZ(v, metres);
  const ici = cases.get(cle(Math.floor(x / CASE_M), Math.floor(z / CASE_M)));
  if (!ici) return h;
  for (const p of ici) {
    if (x < p.x0 || x > p.x1 || z < p.z0 || z > p.z1) continue;
    const dx = x - p.x;
    const dz = z - p.z;
    const a = dx * p.cos + dz * p.sin;
    const w = poids(p, a, dz * p.cos - dx * p.sin);
    if (w <= 0) continue;
    if (p.loi === 'dome') h += p.h * w;
    else if (p.loi === 'rampe') h += p.h * (doux((a / p.hx + 1) / 2) - 0.5) * w;
    else h += ((p.cible ?? h) + p.h - h) * w;
  }
  return h;
}
