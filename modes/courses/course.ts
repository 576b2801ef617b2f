// What a race is, when a gate counts as crossed, and how its times are written.
import { lerpv, virgule } from '../../commun/calcul';
import type { Chemin, Course, Porte } from '../../etat/etat-descente';
import { surTerre } from '../../terrain/dessin/maillage-terrain';
import { angleProche } from '../../terrain/formes/versants';
import { PISTE_LARG_MAX, tracesLues } from '../../terrain/pistes/pistes';

/** Metres along a way. */
export function longueurDe(points: Chemin): number {
  let somme = 0;
  for (let k = 1; k < points.length; k++) {
    somme += Math.hypot(points[k][0] - points[k - 1][0], points[k][1] - points[k - 1][1]);
  }
  return somme;
}

/** Place `s` metres along a polyline, and the unit direction there. */
export function enChemin(
  points: Chemin,
  s: number,
): { x: number; z: number; dx: number; dz: number } {
  for (let k = 1; ; k++) {
    const [ax, az] = points[k - 1];
    const [bx, bz] = points[k];
    const l = Math.hypot(bx - ax, bz - az);
    if (s <= l || k === points.length - 1) {
      const dx = (bx - ax) / l;
      const dz = (bz - az) / l;
      return { x: ax + dx * s, z: az + dz * s, dx, dz };
    }
    s -= l;
  }
}

function estCourse(c: Partial<Course> | null): c is Course {
  const paires = [c?.depart, c?.arrivee, c?.dirD, c?.dirA];
  return paires.every(
    (p, i) => Array.isArray(p) && (i < 2 ? surTerre(p[0], p[1]) : Number.isFinite(p[0] + p[1])),
  );
}

/**
 * The races of a file that people edit by hand. One without its gates would break every image; a name
 * or a width of the wrong kind would take the marks of all races along, and lines painted along a way to
 * the end of the world would never end.
 */
export function coursesLues(lues: unknown): Course[] {
  if (!Array.isArray(lues)) return [];
  return lues.filter(estCourse).map((c) => ({
    ...c,
    nom: c.nom && String(c.nom),
    largeur: c.largeur! > 0 && c.largeur! <= PISTE_LARG_MAX ? Number(c.largeur) : undefined,
    ...(c.chemins && { chemins: tracesLues(c.chemins) }),
    ...(c.points && { points: tracesLues([c.points])[0] }),
  }));
}

const LUGE_LARG = 0.66;
const PORTE_LUGES = 2;
/** Room beside each sled, and how much more than that a gate gives. */
const PORTE_JEU = 0.55;
const PORTE_AISANCE = 2.4;
/** Opening of every start and finish; the flags stand at its edges. */
export const PORTE_LARGEUR =
  PORTE_AISANCE * (PORTE_LUGES * LUGE_LARG + (PORTE_LUGES + 1) * PORTE_JEU);
export const COURSE_LARGEUR = 22;

/** Records, ghosts and medals are kept under this name. */
export function nomCourse(course: Course | undefined, i: number): string {
  return course?.nom || `Course ${i + 1}`;
}

/** Start or finish of a race, written into `porte` if given. */
export function porteCourse(
  { depart, dirD, arrivee, dirA }: Course,
  bout: 'depart' | 'arrivee',
  porte = {} as Porte,
): Porte {
  [porte.x, porte.z] = bout === 'depart' ? depart : arrivee;
  [porte.dx, porte.dz] = bout === 'depart' ? dirD : dirA;
  porte.largeur = PORTE_LARGEUR;
  return porte;
}

/**
 * Metres from the gate's middle at which the move from a to b crosses its line in its direction;
 * Infinity when it doesn't. Tested on the whole move, so that no speed can jump over a gate.
 */
export function passage(porte: Porte, ax: number, az: number, bx: number, bz: number): number {
  const sa = (ax - porte.x) * porte.dx + (az - porte.z) * porte.dz;
  const sb = (bx - porte.x) * porte.dx + (bz - porte.z) * porte.dz;
  if (!(sa < 0 && sb >= 0)) return Number.POSITIVE_INFINITY;
  const t = sa / (sa - sb);
  const cx = lerpv(ax, bx, t);
  const cz = lerpv(az, bz, t);
  return Math.abs((cx - porte.x) * -porte.dz + (cz - porte.z) * porte.dx);
}

/** Does the move from a to b (metres) cross the gate, in its direction and inside its opening? */
export function franchie(porte: Porte, ax: number, az: number, bx: number, bz: number): boolean {
  return passage(porte, ax, az, bx, bz) <= porte.largeur / 2;
}

/** Text of a race time: "42,37 s", "1 min 05,30 s". */
export function formateTemps(ms: number): string {
  const centiemes = Math.round(ms / 10);
  if (centiemes < 6000) return `${virgule(centiemes / 100, 2)} s`;
  const reste = virgule((centiemes % 6000) / 100, 2).padStart(5, '0');
  return `${Math.floor(centiemes / 6000)} min ${reste} s`;
}

export interface AutreCourse {
  index: number;
  nom: string;
  /** Best time in ms, 0 without one. */
  record: number;
}

/** Every race but one, in the order of the file. */
export function autresCourses(
  courses: readonly Course[],
  courante: number,
  records: Readonly<Record<string, number>> = {},
): AutreCourse[] {
  return courses
    .map((c, index) => {
      const nom = nomCourse(c, index);
      return { index, nom, record: records[nom] ?? 0 };
    })
    .filter(({ index }) => index !== courante);
}

/** A flag at an edge of a gate: its side, place in metres and heading. */
export interface Oriflamme {
  bout: 'depart' | 'arrivee';
  cote: -1 | 1;
  x: number;
  z: number;
  r: number;
}

/** Where the flags of a race stand. Those of its start are placed objects, set by this law. */
export function oriflammes(course: Course): Oriflamme[] {
  return (['depart', 'arrivee'] as const).flatMap((bout) => {
    const { x, z, dx, dz, largeur } = porteCourse(course, bout);
    return ([-1, 1] as const).map((cote) => ({
      bout,
      cote,
      x: x - (dz * largeur * cote) / 2,
      z: z + (dx * largeur * cote) / 2,
      r: Math.atan2(dx, dz) + (cote > 0 ? Math.PI : 0),
    }));
  });
}

/** For authors: how far the placed flags stand from the starts that they mark. */
export function diagnosticOriflammes(
  courses: readonly Course[],
  poses: readonly { x: number; z: number; r: number }[],
) {
  if (courses.length === 0) return 'aucune course chargée';
  const lignes = courses.map((course) => {
    let [ecart, angle] = [0, 0];
    for (const { x, z, r } of oriflammes(course).filter((o) => o.bout === 'depart')) {
      const loin = poses.map((p) => Math.hypot(p.x - x, p.z - z));
      const d = Math.min(...loin);
      const tour = (poses[loin.indexOf(d)]?.r ?? 0) - r;
      ecart = Math.max(ecart, d);
      angle = Math.max(angle, Math.abs(angleProche(tour)));
    }
    const degres = (angle * 180) / Math.PI;
    return {
      course: course.nom ?? '?',
      pire_ecart_m: Number.isFinite(ecart) ? Number(ecart.toFixed(3)) : null,
      pire_angle_deg: Number.isFinite(ecart) ? Number(degres.toFixed(2)) : null,
      etat: ecart < 0.01 && degres < 1 ? '✅ en place' : '⛔ repères à recaler',
    };
  });
  const faux = lignes.filter(({ etat }) => etat.startsWith('⛔')).length;
  return {
    oriflammes_posees: poses.length,
    courses: lignes,
    verdict: faux
      ? `${faux} course(s) dont les oriflammes divergent du départ`
      : '✅ toutes les oriflammes marquent leur départ',
  };
}
