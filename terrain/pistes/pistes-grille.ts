// Is this point groomed, or on a piste? The traces are painted once into two grids over the play
// square; every later answer is one read. What the snow looks like comes from `pistes.png`.
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { balaieTraces } from './balayage';
import {
  type ContextePistes,
  construitGrillePistes,
  PG_N,
  pousseHorsPisteGrille,
  surPisteGrille,
} from './degagement';
import { distanceAuxTraces } from './distance';
import { largMax, type TracePiste } from './pistes';
import { pistesLues } from './pistes-lues';

export const reglages = {
  ENABLE_PISTE_CLEAR: true,
  /** Off, snow is groomed or not, with nothing between. */
  ENABLE_DAMEE_DOUX: true,
  /** Width of the fade inside the groomed edge, in metres. */
  DAMEE_BORD_M: 3,
};

/** Cells a side of the groomed grid: the edge of the narrowest pistes must not look jagged. */
export const PGD_N = 1024;

let traces: readonly TracePiste[] = [];
/** 1 where no tree or stone may stand. */
let _pgGrille: Uint8Array | null = null;
/** 0 powder, 255 groomed. */
let _pgDameeFin: Uint8Array | null = null;

/** Cell of a map point, or -1 outside. */
function cellule(n: number, u: number, v: number): number {
  const i = Math.trunc(u * n);
  const j = Math.trunc(v * n);
  return i >= 0 && j >= 0 && i < n && j < n ? j * n + i : -1;
}

/** Whether the snow of a groomed grid counts as groomed at a map point. */
export function dansDamee(grille: Uint8Array | null, n: number, u: number, v: number): boolean {
  const k = cellule(n, u, v);
  return grille !== null && k >= 0 && grille[k] >= 128;
}

function grilleDamee(pistes: readonly TracePiste[]): Uint8Array {
  const grille = new Uint8Array(PGD_N * PGD_N);
  const fondu = Math.max(0.5, reglages.DAMEE_BORD_M);
  balaieTraces(pistes, PGD_N, worldMeters, largMax(pistes) / 2, (k, d, w) => {
    const part = Math.min(1, (w / 2 - d) / fondu);
    // Where pistes meet, the most groomed one wins.
    if (part > 0) grille[k] = Math.max(grille[k], Math.floor(255 * part + 0.5));
  });
  return grille;
}

/** Farthest distance from groomed snow that is told apart, in metres. */
const BORD_PORTEE_M = 16;
let bord: ReturnType<typeof distanceAuxTraces> | null = null;

/** True distance from the nearest groomed edge in metres, at most 16; below 0 on the piste. */
export function bordPisteM(u: number, v: number): number {
  return bord ? bord(wX(u), wZ(v)) : BORD_PORTEE_M;
}

/** Replaces the pistes that the game knows; null takes them away. */
export function pistesPose(pistes: readonly TracePiste[] | null): void {
  traces = pistes ?? [];
  _pgGrille = construitGrillePistes(pistes, worldMeters);
  bord = pistes && distanceAuxTraces(pistes, BORD_PORTEE_M);
  _pgDameeFin = pistes && _pgGrille && grilleDamee(pistes);
}

/** All traces of the piste file. */
export function tracesPosees(): readonly TracePiste[] {
  return traces;
}

function part(grille: Uint8Array, seuil: number): string {
  return ((100 * grille.reduce((n, o) => n + +(o >= seuil), 0)) / grille.length).toFixed(2);
}

/** Reads the pistes; trees are seeded only once and must find them. Never rejects. */
export async function pgConstruit(): Promise<void> {
  if (!reglages.ENABLE_PISTE_CLEAR || _pgGrille) return;
  try {
    pistesPose(await pistesLues());
  } catch (e) {
    console.warn('[pistes] tracés illisibles → sapins non filtrés', e);
  }
  if (!_pgGrille || !_pgDameeFin) return;
  const maille = (worldMeters / PGD_N).toFixed(1);
  console.log(
    `[pistes] neige damée (glisse rapide + traces) : ${part(_pgDameeFin, 128)} % de la carte, raster ${PGD_N} (${maille} m/case)`,
  );
  console.log(`[pistes] ${Number(part(_pgGrille, 1)).toFixed(1)} % de la carte dégagée de sapins`);
}

/** Groomed share of the snow, 0 to 1. */
export function dameeAt(u: number, v: number): number {
  if (!reglages.ENABLE_DAMEE_DOUX) return surDamee(u, v) ? 1 : 0;
  const k = cellule(PGD_N, u, v);
  return _pgDameeFin && k >= 0 ? _pgDameeFin[k] / 255 : 0;
}

export function surDamee(u: number, v: number): boolean {
  return dansDamee(_pgDameeFin, PGD_N, u, v);
}

/** Within the clear band around a piste, where nothing is planted. */
export function surPiste(u: number, v: number): boolean {
  return surPisteGrille(_pgGrille, u, v);
}

/** Whether no cleared ground lies within `m` metres. Slow: for the start only. */
export function loinDePiste(u: number, v: number, m: number): boolean {
  if (!_pgGrille) return true;
  const r = Math.ceil((m * PG_N) / worldMeters);
  // Middles of the cells around, so that rounding never reads a neighbour.
  const i = Math.trunc(u * PG_N) + 0.5;
  const j = Math.trunc(v * PG_N) + 0.5;
  for (let dj = -r; dj <= r; dj++) {
    for (let di = -r; di <= r; di++) {
      if (di * di + dj * dj <= r * r && surPiste((i + di) / PG_N, (j + dj) / PG_N)) return false;
    }
  }
  return true;
}

/** What decor must know to keep off the pistes; null while there are none. */
export function contextePistes(): ContextePistes | null {
  const grille = _pgGrille;
  return (
    grille && {
      surPiste: surPiste,
      pousseHorsPiste: (u, v) => pousseHorsPisteGrille(grille, u, v, worldMeters),
    }
  );
}
