// Where a fence would run along the pistes: a little outside their edges, cut where it would fold
// back on itself, cross groomed snow or double another one. Waiting: play has none.
import { distanceAuxTraces } from '../../terrain/pistes/distance';
import {
  demiBande,
  largPt,
  normalePt,
  PISTE_LARG_REF,
  type TracePiste,
} from '../../terrain/pistes/pistes';

export interface OptionsHaies {
  /** Metres from the axis of a piste of reference width. */
  ecart?: number;
  /** Curvature (1/m) from which only the outside of bends is fenced; 0 fences all along. */
  virage?: number;
  /** Points of the trace by which a fence begins before a bend, and ends after it. */
  marge?: number;
  /** Free metres around the axis of any piste of reference width, and between two fences. */
  dedans?: number;
  dedouble?: number;
  /** Metres between the points of the result. */
  pas?: number;
}

const HAIES_DEFAUT: Required<OptionsHaies> = {
  ecart: 42,
  virage: 0,
  marge: 20,
  dedans: 30,
  dedouble: 26,
  pas: 10,
};

/** A fence that comes nearer to its own axis than this share of its distance has folded back. */
const REPLI = 0.75;

export interface LigneHaie {
  /** Rank of the piste, and side. */
  pi: number;
  cote: number;
  pts: [x: number, z: number][];
}

/** From the axis of a piste of width `w` to its fence. */
export function ecartHaie(w: number, ecart = HAIES_DEFAUT.ecart): number {
  return demiBande(w) + Math.max(0, ecart - demiBande(PISTE_LARG_REF));
}

/** Signed curvature at each point: that of the sharpest bend within `marge` points. */
export function clotureAt(pts: TracePiste, marge: number): number[] {
  const courbure = pts.map(([x, z], i) => {
    if (i === 0 || i === pts.length - 1) return 0;
    const [ax, az] = [x - pts[i - 1][0], z - pts[i - 1][1]];
    const [bx, bz] = [pts[i + 1][0] - x, pts[i + 1][1] - z];
    const [la, lb] = [Math.hypot(ax, az) || 1, Math.hypot(bx, bz) || 1];
    return (2 * (ax * bz - az * bx)) / (la * lb * (la + lb));
  });
  return courbure.map((_, i) =>
    courbure
      .slice(Math.max(0, i - marge), i + marge + 1)
      .reduce((a, b) => (Math.abs(b) > Math.abs(a) ? b : a), 0),
  );
}

/** Fences of one piste. */
export function ligneHaies(pts: TracePiste, options: OptionsHaies = {}): Omit<LigneHaie, 'pi'>[] {
  const { ecart, virage, marge } = { ...HAIES_DEFAUT, ...options };
  const courbure = clotureAt(pts, marge);
  const axe = distanceAuxTraces([pts.map(([x, z]) => [x, z, 0])], 200);
  const lignes: Omit<LigneHaie, 'pi'>[] = [];
  for (const cote of [-1, 1]) {
    const bord = pts.map((q, i): [number, number] => {
      const [nx, nz] = normalePt(pts, i);
      const d = ecartHaie(largPt(q), ecart) * cote;
      return [q[0] + nx * d, q[1] + nz * d];
    });
    let ligne: [number, number][] = [];
    const coupe = (): void => {
      if (ligne.length > 1) lignes.push({ cote, pts: ligne });
      ligne = [];
    };
    for (let i = 1; i < pts.length; i++) {
      const c = courbure[i - 1];
      const [p, q] = [bord[i - 1], bord[i]];
      const [dx, dz] = [pts[i][0] - pts[i - 1][0], pts[i][1] - pts[i - 1][1]];
      // A doubled point of the trace neither cuts the fence nor adds to it.
      if (Math.hypot(dx, dz) < 0.001) continue;
      const sens = (q[0] - p[0]) * dx + (q[1] - p[1]) * dz;
      const dehors = virage <= 0 || (Math.abs(c) >= virage && Math.sign(c) !== cote);
      if (dehors && sens > 0 && axe(...q) >= REPLI * ecartHaie(largPt(pts[i]), ecart)) {
        if (!ligne.length) ligne.push(p);
        ligne.push(q);
      } else coupe();
    }
    coupe();
  }
  return lignes;
}

/** Fences of all pistes, where nothing stands in their way. */
export function lignesHaiesPosables(
  pistes: readonly TracePiste[],
  options: OptionsHaies = {},
): LigneHaie[] {
  const o = { ...HAIES_DEFAUT, ...options };
  // The groomed edge moves with the width, and the free metres with it.
  const damee = distanceAuxTraces(pistes, 50);
  const libre = o.dedans - PISTE_LARG_REF / 2;
  const posees: [number, number][] = [];
  return pistes.flatMap((piste, pi) => {
    const siennes: LigneHaie[] = [];
    for (const { cote, pts } of ligneHaies(piste, o)) {
      let ligne: LigneHaie = { pi, cote, pts: [] };
      for (let i = 1; i < pts.length; i++) {
        const [[ax, az], [bx, bz]] = [pts[i - 1], pts[i]];
        const n = Math.max(1, Math.round(Math.hypot(bx - ax, bz - az) / o.pas));
        for (let k = 0; k < n; k++) {
          const [x, z] = [ax + ((bx - ax) * k) / n, az + ((bz - az) * k) / n];
          const double = posees.some((p) => Math.hypot(p[0] - x, p[1] - z) < o.dedouble);
          if (damee(x, z) >= libre && !double) ligne.pts.push([x, z]);
          else {
            siennes.push(ligne);
            ligne = { pi, cote, pts: [] };
          }
        }
      }
      siennes.push(ligne);
    }
    // Only now: a fence never removes itself.
    posees.push(...siennes.flatMap(({ pts }) => pts));
    return siennes.filter(({ pts }) => pts.length > 1);
  });
}
