// How wide a piste may safely be: its band stops short of rock and of ground that suddenly drops
// away. Editors and workshops ask here; the game reads the widths that they wrote.

import { clampv } from '../commun/calcul';
import { enCarte } from '../commun/coordonnees';
import {
  demiBande,
  largDepuisDemiBande,
  largSeg,
  normalePt,
  type PointPiste,
  type TracePiste,
} from '../terrain/pistes/pistes';

/** Height in metres at a map point. */
export type Sol = (u: number, v: number) => number;
/** Whether a point, in metres from the summit, is rock. */
export type Roche = (x: number, z: number) => boolean;

/** Steepest slope that can be groomed, in degrees, and the step that looks for it, in metres. */
export const PISTE_PENTE_MAX = 22;
export const PISTE_PAS_MESURE = 4;

const DEGRES = 57.29577951;
const SUR_PAS = 2;

export interface Danger {
  /** Degrees by which a slope worsens at a break. */
  gain: number;
  /** Metres over which a slope is read. */
  sur: number;
  /** Metres of snow between the band and a danger. */
  marge: number;
}
const DANGER: Danger = { gain: 15, sur: 10, marge: 5 };

export interface ReglagesLargeur extends Danger {
  max: number;
  min: number;
  /** Metres along the trace over which widths are egalised out. */
  lissage: number;
  roche: boolean;
  /** Widen a piste that nearly touches its neighbour until it does. */
  comble: boolean;
  /** Counts what became of such gaps. */
  stats?: { comble?: number; combleTropLoin?: number; combleRoche?: number };
}
export const REGLAGES_DEFAUT: ReglagesLargeur = {
  max: 88,
  min: 19,
  gain: 9,
  sur: 14,
  marge: 18,
  lissage: 56,
  roche: true,
  comble: true,
};

/** How far the ground can be groomed on both sides of an axis point, at most `demiMax` metres. */
export function demiPossible(
  H: Sol,
  wm: number,
  x: number,
  z: number,
  nx: number,
  nz: number,
  demiMax: number,
): number {
  const seuil = Math.tan(PISTE_PENTE_MAX / DEGRES);
  const h = (d: number): number => H(enCarte(x + nx * d, wm), enCarte(z + nz * d, wm));
  const atteint = (cote: number): number => {
    let d = 0;
    // Between steps, not from the axis: an even cross slope is no wall.
    while (d < demiMax) {
      const pas = Math.min(PISTE_PAS_MESURE, demiMax - d);
      if (Math.abs(h(cote * (d + pas)) - h(cote * d)) / pas > seuil) break;
      d += pas;
    }
    return d;
  };
  return Math.min(atteint(-1), atteint(1));
}

/** Widest half band at an axis point that keeps its margin from danger on both sides. */
export function demiSure(
  H: Sol,
  wm: number,
  x: number,
  z: number,
  nx: number,
  nz: number,
  demiMax: number,
  roche: Roche,
  danger: Partial<Danger> = {},
): number {
  const { gain, sur, marge } = { ...DANGER, ...danger };
  const cote = (sx: number, sz: number): number => {
    const h = (d: number): number => H(enCarte(x + sx * d, wm), enCarte(z + sz * d, wm));
    const pente = (d: number, long: number): number =>
      Math.atan2(Math.abs(h(d + long) - h(d)), long) * DEGRES;
    const ref = pente(0, sur);
    const usable = (d: number): number => Math.max(0, Math.min(demiMax, d - SUR_PAS) - marge);
    for (let d = SUR_PAS; d <= demiMax; d += SUR_PAS) {
      if (roche(x + sx * d, z + sz * d)) return usable(d);
      if (pente(d, sur) - ref < gain) continue;
      // The long reading meets a break early; a short one finds its edge.
      let e = d;
      while (e + 1 <= Math.min(demiMax, d + sur) && pente(e, 4) - ref < gain) e++;
      return usable(e);
    }
    return demiMax;
  };
  return Math.min(cote(nx, nz), cote(-nx, -nz));
}

/** Mean of `v` over `f` metres of the way, twice, never above `plafond`. */
function lisse(v: number[], cumuls: number[], f: number, plafond: number[]): number[] {
  for (let passe = 0; passe < 2; passe++) {
    v = v.map((_, k) => {
      let somme = 0;
      let n = 0;
      for (let j = 0; j < cumuls.length; j++) {
        if (Math.abs(cumuls[k] - cumuls[j]) > f / 2) continue;
        somme += v[j];
        n++;
      }
      return Math.min(plafond[k], somme / n);
    });
  }
  return v;
}

/** Distance from a point to a segment, and the half band and width of the piste there. */
function voisin(
  x: number,
  z: number,
  a: PointPiste,
  b: PointPiste,
): { d: number; demi: number; largeur: number } {
  const dx = b[0] - a[0];
  const dz = b[1] - a[1];
  const l2 = dx * dx + dz * dz;
  const t = l2 ? clampv(((x - a[0]) * dx + (z - a[1]) * dz) / l2, 0, 1) : 0;
  const largeur = largSeg(a, b, t);
  const d = Math.hypot(x - a[0] - dx * t, z - a[1] - dz * t);
  return { d, demi: demiBande(largeur), largeur };
}

/** Width of a point beside its neighbours: bands that touch are one piste, with one width. */
function avecVoisins(
  largeur: number,
  plafond: number,
  [x, z]: PointPiste,
  autres: TracePiste[],
  r: ReglagesLargeur,
): number {
  const demi = demiBande(largeur);
  let touche = 0;
  let comble = 0;
  let refus = false;
  for (const trace of autres) {
    for (let k = 1; k < trace.length; k++) {
      const v = voisin(x, z, trace[k - 1], trace[k]);
      if (v.d < demi + v.demi) touche = Math.max(touche, v.largeur);
      else if (r.comble) {
        const faut = largDepuisDemiBande(v.d - v.demi);
        // Halfway fills nothing: the gap closes whole or stays.
        if (faut <= plafond + 0.01) comble = Math.max(comble, faut);
        else refus = true;
      }
    }
  }
  const voulue = Math.max(touche, comble);
  const finale = voulue > largeur ? Math.min(plafond, voulue) : largeur;
  if (r.stats) {
    const s = r.stats;
    if (comble > largeur + 0.5 && finale >= comble - 0.5) s.comble = (s.comble ?? 0) + 1;
    else if (refus && !comble) {
      const cle = plafond >= r.max - 0.01 ? 'combleTropLoin' : 'combleRoche';
      s[cle] = (s[cle] ?? 0) + 1;
    }
  }
  return finale;
}

/** Safe widths of points i0 to i1 of trace `pi`; the traces stay as they are. */
export function largeursSures(
  H: Sol,
  wm: number,
  pistes: readonly TracePiste[],
  pi: number,
  i0: number,
  i1: number,
  roche: Roche | null,
  reglages: Partial<ReglagesLargeur> = {},
): number[] {
  const r = { ...REGLAGES_DEFAUT, ...reglages };
  const trace = pistes[pi];
  if (!trace || trace.length < 2) return [];
  const rocher: Roche = r.roche && roche ? roche : () => false;
  const points = trace.slice(i0, i1 + 1);
  const cumuls = [0];
  for (let k = 1; k < points.length; k++) {
    const pas = Math.hypot(points[k][0] - points[k - 1][0], points[k][1] - points[k - 1][1]);
    cumuls.push(cumuls[k - 1] + pas);
  }
  const brutes = points.map(([x, z], k) => {
    const [nx, nz] = normalePt(trace, i0 + k);
    const demi = demiSure(H, wm, x, z, nx, nz, demiBande(r.max), rocher, r);
    return Math.min(r.max, Math.max(r.min, largDepuisDemiBande(demi)));
  });
  const egalise = (v: number[]): number[] =>
    r.lissage > 0 ? lisse(v, cumuls, r.lissage, brutes) : v;
  // A danger is abrupt and a groomer isn't: the narrowest width holds for a while around it.
  const etroites = brutes.map((_, k) =>
    Math.min(...brutes.filter((_, j) => Math.abs(cumuls[k] - cumuls[j]) <= r.lissage)),
  );
  const autres = pistes.filter((t, i) => i !== pi && t.length > 1);
  const larges = egalise(etroites).map((w, k) => avecVoisins(w, brutes[k], points[k], autres, r));
  return egalise(larges);
}
