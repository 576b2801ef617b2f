// Descents that authors keep as part of the scenery: the same tracks for everybody, in the snow of both
// pictures, under the rider's own. Nothing loads this file until they are switched on; F8 keeps a
// descent (`author/prises/traces-gardees.ts`).
import { clampv } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { LUGE_SEAT_HALFW } from '../../etat/etat-luge';
import { tracesInstalle } from '../traces/contexte';
import { largeurTrait } from '../traces/sillons';
import { oublieToile, type Peintre } from '../traces/toile';
import { reglages as reglagesLigne } from '../traces/trace-lugeur';
import { traceAlpha, trkL, trkTraits, trvL } from '../traces/traces-neige';

export const TRACES_DECOR = {
  /** Descents that the file holds. */
  MAX: 20,
  /** Share of the rider's own track. */
  OPACITE: 0.6,
  CELLULE_M: 32,
  /** A wider gap between two points is a jump; shorter than a cell, so that no search misses a piece. */
  SAUT_M: 25,
  LONG_MIN_M: 150,
};

/** A descent as it is stored; what a point lacks is 100, powder, and no new start. */
export interface DescenteDecor {
  /** x and z of each point in turn, in decimetres. */
  p: number[];
  /** Depth × 100. */
  c?: number[];
  /** "1" on groomed snow. */
  d?: string;
  /** Points where the line starts again. */
  r?: number[];
  quand?: string;
  metres?: number;
}

export interface DocTraces {
  version: number;
  unite: string;
  note?: string;
  descentes: DescenteDecor[];
}

/** Writes down a line of the rider; a pair of NaN interrupts it. */
export function traceDecorEncode(
  ppath: readonly number[],
  prof: readonly number[] | null,
  estDamee: (x: number, z: number) => boolean,
): Required<Pick<DescenteDecor, 'p' | 'c' | 'd' | 'r'>> {
  const t = { p: [] as number[], c: [] as number[], d: '', r: [] as number[] };
  let coupe = false;
  for (let i = 0; 2 * i + 1 < ppath.length; i++) {
    const [x, z] = [ppath[2 * i], ppath[2 * i + 1]];
    if (Number.isNaN(x + z)) {
      coupe = true;
      continue;
    }
    if (coupe && t.c.length) t.r.push(t.c.length);
    coupe = false;
    t.p.push(Math.round(10 * x), Math.round(10 * z));
    t.c.push(Math.round(100 * clampv(prof?.[i] ?? 1, 0, 9.99)));
    t.d += estDamee(x, z) ? '1' : '0';
  }
  return t;
}

/** Metres from a point to the next; 0 when they aren't joined. */
function troncon({ p, r }: DescenteDecor, i: number): number {
  if (r?.includes(i + 1)) return 0;
  const m = Math.hypot(p[2 * i + 2] - p[2 * i], p[2 * i + 3] - p[2 * i + 1]) / 10;
  return m <= TRACES_DECOR.SAUT_M ? m : 0;
}

export function traceDecorLongueur(t: DescenteDecor): number {
  let m = 0;
  for (let i = 0; 2 * i + 3 < t.p.length; i++) m += troncon(t, i);
  return m;
}

interface Ligne {
  X: Float32Array;
  Z: Float32Array;
  dam: Uint8Array;
  n: number;
  /** Pieces that a search has found, by their first points. */
  ici: number[];
}

export interface IndexTraces {
  D: Ligne[];
  /** By the cell of its middle: line, then first point of each piece. */
  grille: Map<number, number[]>;
  segments: number;
  metres: number;
}

const cle = (i: number, j: number): number => i * 65536 + j;
const cellule = (m: number): number => Math.floor(m / TRACES_DECOR.CELLULE_M);

/** Makes a file's descents quick to search; those that can't be read are left out. */
export function tracesDecorIndex(doc: Partial<DocTraces> | null | undefined): IndexTraces {
  const index: IndexTraces = { D: [], grille: new Map(), segments: 0, metres: 0 };
  for (const t of Array.isArray(doc?.descentes) ? doc.descentes : []) {
    if (!Array.isArray(t?.p) || t.p.length < 4 || !t.p.every(Number.isFinite)) continue;
    const n = t.p.length >> 1;
    const X = Float32Array.from({ length: n }, (_, i) => t.p[2 * i] / 10);
    const Z = Float32Array.from({ length: n }, (_, i) => t.p[2 * i + 1] / 10);
    const dam = Uint8Array.from({ length: n }, (_, i) => +(t.d?.[i] === '1'));
    for (let i = 0; i + 1 < n; i++) {
      const m = troncon(t, i);
      if (!m) continue;
      const k = cle(cellule((X[i] + X[i + 1]) / 2), cellule((Z[i] + Z[i + 1]) / 2));
      const liste = index.grille.get(k);
      if (liste) liste.push(index.D.length, i);
      else index.grille.set(k, [index.D.length, i]);
      index.segments++;
      index.metres += m;
    }
    index.D.push({ X, Z, dam, n, ici: [] });
  }
  return index;
}

export type Passage = (ligne: number, i0: number, i1: number, damee: boolean) => void;

/**
 * Gives `passe` each stretch of track within `demi` metres of cx, cz along x and along z, from its first
 * point to its last; it ends where the snow changes. Answers how many pieces lie there.
 */
export function tracesDecorDans(
  { D, grille }: IndexTraces,
  cx: number,
  cz: number,
  demi: number,
  passe: Passage,
): number {
  const hors = (a: number, b: number, c: number): boolean =>
    Math.max(a, b) < c - demi || Math.min(a, b) > c + demi;
  let trouves = 0;
  for (const { ici } of D) ici.length = 0;
  for (let i = cellule(cx - demi) - 1; i <= cellule(cx + demi) + 1; i++) {
    for (let j = cellule(cz - demi) - 1; j <= cellule(cz + demi) + 1; j++) {
      const liste = grille.get(cle(i, j));
      for (let k = 0; liste && k < liste.length; k += 2) {
        const { X, Z, ici } = D[liste[k]];
        const a = liste[k + 1];
        if (hors(X[a], X[a + 1], cx) || hors(Z[a], Z[a + 1], cz)) continue;
        ici.push(a);
        trouves++;
      }
    }
  }
  D.forEach(({ ici, dam }, ligne) => {
    ici.sort((a, b) => a - b);
    for (let k = 0; k < ici.length; ) {
      const debut = ici[k];
      let fin = debut;
      do {
        fin++;
        k++;
      } while (ici[k] === fin && dam[fin] === dam[debut]);
      passe(ligne, debut, fin, dam[debut] === 1);
    }
  });
  return trouves;
}

export const etatTracesDecor = {
  ENABLE_TRACES_DECOR: false,
  /** The file as loaded or saved last. Null before, and when it can't be read. */
  tdDoc: null as DocTraces | null,
  tdIndex: null as IndexTraces | null,
  /** The tracks are a trial and stand in no file. */
  tdEssai: false,
  /** The last tile of snow with kept tracks: milliseconds that they took, and their pieces. */
  tdMs: 0,
  tdN: 0,
};

export function tracesDecorBilan(index = etatTracesDecor.tdIndex) {
  if (!index) return { descentes: 0 };
  return {
    descentes: index.D.length,
    points: index.D.reduce((s, { n }) => s + n, 0),
    metres: Math.round(index.metres),
    segments_ranges: index.segments,
    cases: index.grille.size,
  };
}

/** Line beside a track, one runner's, in pixels. */
function patin(
  g: CanvasRenderingContext2D,
  { X, Z }: Ligne,
  i0: number,
  i1: number,
  cote: number,
  [cx, cz, ech, S]: readonly [number, number, number, number],
): void {
  g.beginPath();
  for (let i = i0; i <= i1; i++) {
    const a = Math.min(i, i1 - 1);
    const dx = X[a + 1] - X[a];
    const dz = Z[a + 1] - Z[a];
    const l = Math.hypot(dx, dz) || 1;
    const x = (X[i] - (cote * dz) / l - cx) * ech + S / 2;
    const z = (Z[i] + (cote * dx) / l - cz) * ech + S / 2;
    if (i === i0) g.moveTo(x, z);
    else g.lineTo(x, z);
  }
  g.stroke();
}

/** Kept tracks around cx, cz (see `Peintre`). */
export const tracesDecorPeint: Peintre = (g, cx, cz, fen, S) => {
  const etat = etatTracesDecor;
  const index = etat.tdIndex;
  if (!etat.ENABLE_TRACES_DECOR || !index) return 0;
  const debut = performance.now();
  const ech = S / fen;
  const vue = [cx, cz, ech, S] as const;
  const n = tracesDecorDans(index, cx, cz, fen / 2 + 1, (ligne, i0, i1, damee) => {
    const part = damee ? reglagesLigne.TRACE_PISTE_PROF : 1;
    const a = Math.round(255 * traceAlpha() * TRACES_DECOR.OPACITE * part);
    for (const T of trkTraits(ech)) {
      // Not see-through: a line would darken where it crosses itself.
      g.strokeStyle = T.bourrelet ? `rgb(0,${a},0)` : `rgb(${a},0,0)`;
      g.lineWidth = largeurTrait(T, 1, ech);
      for (const cote of [-1, 1]) {
        patin(g, index.D[ligne], i0, i1, cote * (LUGE_SEAT_HALFW + T.dec), vue);
      }
    }
  });
  if (n) Object.assign(etat, { tdMs: performance.now() - debut, tdN: n });
  return n;
};

/** Both pictures are painted anew in the next image. */
export function tracesDecorRafraichit(): void {
  oublieToile(trvL);
  oublieToile(trkL);
}

/** Puts the tracks of a file into the snow. */
export function tracesDecorAdopte(doc: DocTraces, essai = false): void {
  Object.assign(etatTracesDecor, { tdDoc: doc, tdIndex: tracesDecorIndex(doc), tdEssai: essai });
  tracesDecorRafraichit();
}

const SRC = './edits/traces-decor.json';

async function charge(): Promise<void> {
  try {
    const reponse = await fetch(SRC, { cache: 'no-store' });
    if (reponse.status === 404) {
      console.info(`[traces du décor] pas de fichier ${SRC} (404) : aucune trace de décor`);
      tracesDecorAdopte({ version: 1, unite: 'dm', descentes: [] });
      return;
    }
    const doc: DocTraces = await reponse.json();
    // What can't be read must not pass for empty: the next save would erase it.
    if (!reponse.ok || !Array.isArray(doc?.descentes)) throw new Error(`${SRC} : illisible`);
    tracesDecorAdopte(doc);
    const { descentes, metres } = { metres: 0, ...tracesDecorBilan() };
    const conseil = descentes ? '' : ' — F8 en mode auteur, sur ta machine, pour en garder une';
    console.log(`[traces du décor] ${descentes} descente(s) gardée(s), ${metres} m${conseil}`);
  } catch (e) {
    muet(e, 'traces du décor : chargement');
  }
}

/** Shows the kept tracks, or takes them away. The first time, their file is loaded. */
export async function setTracesDecor(on: boolean): Promise<void> {
  tracesInstalle({ tracesDecor: tracesDecorPeint });
  etatTracesDecor.ENABLE_TRACES_DECOR = on;
  if (on && !etatTracesDecor.tdDoc) await charge();
  tracesDecorRafraichit();
}
