// Snow blocks of the avalanches under way. Nobody sees them: the moving mass is drawn where they
// are, and they are what hits the rider. All draws come from the corridor's seed, so that the same
// crossing brings down the same snow.

import { clampv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { creeSuite } from '../../commun/hasard';
import type { Couloir } from './avalanche-couloirs';
import { type CorpsAvalanche, PENTE_PAS_M, pasBloc, penteEn } from './avalanche-ecoulement';
import { AVAL } from './avalanche-reglages';
import type { FormePlaque } from './plaque-forme';

type Sol = (u: number, v: number) => number;

/** Blocks lie on a slab in rows across the slope, from its upper edge down. */
export const COLS = 16;
export const RANGS = 8;
/** Speed of the fracture in m/s, and the time that it leaves the first block. */
export const PROPAGATION = 95;
const RETARD = 0.06;
/** Speed in m/s under which a block touches nobody, and under which it has stopped. */
const V_TOUCHE = 3;
const V_ARRET = 0.35;

export interface BlocAvalanche extends CorpsAvalanche {
  lat: number;
  taille: number;
  /** Seconds since the release, and until the fracture sets it free. */
  t: number;
  delai: number;
  /** Seconds for which it has lain where it stopped; 0 while it moves. */
  arret: number;
  /** Index of the corridor that let it go. */
  zone: number;
}

export const creeBloc = (): BlocAvalanche => ({
  x: 0,
  z: 0,
  dx: 0,
  dz: 0,
  v: 0,
  lat: 0,
  taille: 1,
  t: 0,
  delai: 0,
  arret: 0,
  zone: -1,
});

const libres = Array.from({ length: AVAL.MAX }, creeBloc);
const vifs: BlocAvalanche[] = [];

/** All blocks that wait, flow or lie. */
export const avalancheBlocs = (): readonly BlocAvalanche[] => vifs;

const point = { u: 0, v: 0 };

/** Draws the blocks of a corridor around its break line, or around `centre`. */
export function plaqueBlocs(
  c: Pick<Couloir, 'u' | 'v' | 'larg' | 'graine'>,
  H: Sol,
  W: number,
  blocs: readonly BlocAvalanche[],
  centre: { u: number; v: number } = c,
): void {
  // Reduced first: the product of two large integers would be rounded.
  const tire = creeSuite(0xa7a1 + Math.imul(c.graine, 7919));
  const [gx, gz] = penteEn(H, centre.u, centre.v, PENTE_PAS_M, W);
  const n = Math.hypot(gx, gz) || 1;
  const large = Math.max(12, c.larg || 30);
  for (const b of blocs) {
    const travers = (tire() - 0.5) * large;
    const aval = tire() * 0.35 * large;
    point.u = centre.u + (-gz * travers - gx * aval) / n / W;
    point.v = centre.v + (gx * travers - gz * aval) / n / W;
    const ecart = Math.sqrt(-2 * Math.log(tire() + 1e-9)) * Math.cos(2 * Math.PI * tire());
    b.taille = Math.max(0.25, AVAL.T_MED * Math.exp(AVAL.T_SIG * ecart));
    b.v = 0.5 + 1.5 * tire();
    // Two draws that only turned the blocks when they were seen: without them others would change.
    tire();
    tire();
    b.lat = (2 * tire() - 1) * AVAL.DISPERSE;
    b.x = wX(point.u, W);
    b.z = wZ(point.v, W);
    b.t = b.delai = b.arret = 0;
  }
}

/** Turns drawn blocks downhill, each where it lies. */
export function blocsDansLaPente(H: Sol, W: number, blocs: readonly BlocAvalanche[]): void {
  for (const b of blocs) {
    const [gx, gz] = penteEn(H, enCarte(b.x, W), enCarte(b.z, W), PENTE_PAS_M, W);
    const l = Math.hypot(gx, gz) || 1;
    b.dx = -gx / l;
    b.dz = -gz / l;
  }
}

/** Place on a slab of a point of its square grid, s across and t down, both from -1 to 1. */
export function surPlaque(p: FormePlaque, s: number, t: number, sortie: { x: number; z: number }) {
  const a = s * Math.sqrt(1 - (t * t) / 2) * p.a;
  const b = t * Math.sqrt(1 - (s * s) / 2) * p.b;
  sortie.x = p.x + p.px * a + p.dx * b;
  sortie.z = p.z + p.pz * a + p.dz * b;
  return sortie;
}

/**
 * Lays drawn blocks on a slab; the fracture that runs from `hit` frees them one after another. `gros`
 * ones are those of the classic look.
 */
export function blocsSurPlaque(
  p: FormePlaque,
  blocs: readonly BlocAvalanche[],
  hit: { x: number; z: number },
  gros = false,
): void {
  blocs.forEach((b, k) => {
    const s = (2 * (k % COLS)) / (COLS - 1) - 1;
    surPlaque(p, s, (2 * Math.floor(k / COLS)) / (RANGS - 1) - 1, b);
    b.dx = p.dx;
    b.dz = p.dz;
    b.v = 0.8;
    b.lat = 0.1 * s;
    b.taille = gros ? clampv(b.taille, 0.35, 1.15) : clampv(0.65 * b.taille, 0.25, 0.7);
    b.delai = RETARD + Math.hypot(b.x - hit.x, b.z - hit.z) / PROPAGATION;
  });
}

/**
 * Takes `n` blocks out of the pool; null when it holds fewer. Those that have lain there longest come
 * first: the last ones may still carry snow that one sees.
 */
export function blocsPrend(n: number, zone: number): BlocAvalanche[] | null {
  if (libres.length < n) return null;
  const pris = libres.splice(0, n);
  for (const b of pris) b.zone = zone;
  vifs.push(...pris);
  return pris;
}

/** Moves all blocks by one step. */
export function blocsAvancent(H: Sol, W: number, dt: number): void {
  for (let i = vifs.length - 1; i >= 0; i--) {
    const b = vifs[i];
    b.t += dt;
    if (b.arret > 0) {
      b.arret += dt;
      if (b.arret <= AVAL.DEPOT) continue;
      vifs[i] = vifs[vifs.length - 1];
      vifs.pop();
      libres.push(b);
    } else if (b.t >= b.delai) {
      pasBloc(H, W, b, dt);
      if ((b.v < V_ARRET && b.t > 0.5) || b.t > AVAL.VIE_MAX) b.arret = 1e-4;
    }
  }
}

/** The fastest block that hits whoever is at x, z. */
export function blocTouche(x: number, z: number): BlocAvalanche | null {
  let touche: BlocAvalanche | null = null;
  for (let i = 0; i < vifs.length; i++) {
    const b = vifs[i];
    if (b.arret > 0 || b.v <= (touche?.v ?? V_TOUCHE)) continue;
    const r = AVAL.R_TOUCHE + 0.5 * b.taille;
    if ((b.x - x) ** 2 + (b.z - z) ** 2 < r * r) touche = b;
  }
  return touche;
}

/** All blocks go back to the pool. */
export function blocsRaz(): void {
  for (const b of vifs) libres.push(b);
  vifs.length = 0;
}
