// The corridor of a race: the pieces of its way, and how far outside a point lies.
import { clampv } from '../../commun/calcul';
import type { Chemin, Course } from '../../etat/etat-descente';
import { COURSE_LARGEUR } from './course';

export interface Couloir {
  morceaux: Chemin[];
  /** Half its width in metres. */
  demi: number;
}

const valable = (ligne: Chemin | undefined): ligne is Chemin => (ligne?.length ?? 0) >= 2;

/** Stretch of the piste of an old race, between the points nearest to its two gates. */
function partDePiste(pistes: readonly Chemin[], c: Course): Chemin[] {
  const trace = pistes[c.piste ?? -1];
  if (!valable(trace)) return [];
  const rang = ([px, pz]: [number, number]): number => {
    const loin = trace.map(([x, z]) => Math.hypot(x - px, z - pz));
    return loin.indexOf(Math.min(...loin));
  };
  const [i0, i1] = [rang(c.depart), rang(c.arrivee)].sort((a, b) => a - b);
  return [trace.slice(i0, i1 + 1)].filter(valable);
}

/** Pieces of a race's way. They are never joined: nothing leads across the gap between two pistes. */
export function crMorceaux(pistes: readonly Chemin[], c: Course): Chemin[] {
  if (c.chemins?.length) return c.chemins.filter(valable);
  if (!c.troncons?.length) return partDePiste(pistes, c);
  return c.troncons
    .map(({ piste, i0, i1, inverse }) => {
      const part = valable(pistes[piste]) ? pistes[piste].slice(i0, i1 + 1) : [];
      return inverse ? part.reverse() : part;
    })
    .filter(valable);
}

/** The corridor that a race is ridden in; null for a race without a way. */
export function couloirDe(pistes: readonly Chemin[], c: Course): Couloir | null {
  const morceaux = crMorceaux(pistes, c);
  if (morceaux.length === 0) return null;
  return { morceaux, demi: Math.max(6, (c.largeur || COURSE_LARGEUR) / 2) };
}

/** Metres by which the point lies outside a corridor; 0 inside. */
export function sortieCourse({ morceaux, demi }: Couloir, x: number, z: number): number {
  let d2 = Number.POSITIVE_INFINITY;
  for (const ligne of morceaux) {
    for (let k = 1; k < ligne.length; k++) {
      const ax = ligne[k - 1][0];
      const az = ligne[k - 1][1];
      const dx = ligne[k][0] - ax;
      const dz = ligne[k][1] - az;
      const l2 = dx * dx + dz * dz;
      if (l2 < 1e-9) continue;
      const t = clampv(((x - ax) * dx + (z - az) * dz) / l2, 0, 1);
      d2 = Math.min(d2, (ax + dx * t - x) ** 2 + (az + dz * t - z) ** 2);
    }
  }
  return Math.max(0, Math.sqrt(d2) - demi);
}

/** Unit direction of a line at its point `i`, from one neighbour to the other. */
export function directionEn(ligne: Chemin, i: number): [number, number] {
  const [ax, az] = ligne[Math.max(0, i - 1)];
  const [bx, bz] = ligne[Math.min(ligne.length - 1, i + 1)];
  const l = Math.hypot(bx - ax, bz - az) || 1;
  return [(bx - ax) / l, (bz - az) / l];
}

/** The line moved `ecart` metres to its right. */
export function decaleCourse(ligne: Chemin, ecart: number): [number, number][] {
  return ligne.map(([x, z], i) => {
    const [dx, dz] = directionEn(ligne, i);
    return [x - dz * ecart, z + dx * ecart];
  });
}

/** The line with a point every `pas` metres, and its end. */
export function reechantillonneCourse(ligne: Chemin, pas: number): [number, number][] {
  const points: [number, number][] = [[ligne[0][0], ligne[0][1]]];
  let reste = pas;
  for (let k = 1; k < ligne.length; k++) {
    const [ax, az] = ligne[k - 1];
    const [bx, bz] = ligne[k];
    const l = Math.hypot(bx - ax, bz - az);
    if (l < 1e-6) continue;
    let s = reste;
    for (; s <= l; s += pas) points.push([ax + ((bx - ax) * s) / l, az + ((bz - az) * s) / l]);
    reste = s - l;
  }
  const [x, z] = ligne[ligne.length - 1];
  const [dernierX, dernierZ] = points[points.length - 1];
  if (Math.hypot(x - dernierX, z - dernierZ) > 1) points.push([x, z]);
  return points;
}
