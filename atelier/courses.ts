// Draws the races: their paths along the routes, cut at the length that their records refer to.
import { coursesLues, enChemin, longueurDe } from '../modes/courses/course';
import { COURSES, type RouteCourse, trace } from './lieux';
import { lisJson } from './montagne';

export type PointCourse = [x: number, z: number, couloir: number];

/** A race as its file holds it. Directions are unit vectors. */
export interface Course {
  nom: string;
  depart: [number, number];
  dirD: [number, number];
  arrivee: [number, number];
  dirA: [number, number];
  largeur: number;
  longueur: number;
  chemins: PointCourse[][];
}

const dixieme = (m: number): number => Math.round(m * 10) / 10 + 0;

function chemin(route: RouteCourse): PointCourse[] {
  const fin = trace(route, 1);
  const pas = route.nom === 'Le pumptrack' ? 5 : 10;
  const point = (s: number): PointCourse => {
    const { x, z } = enChemin(fin, s);
    return [dixieme(x), dixieme(z), route.couloir];
  };
  const points: PointCourse[] = [];
  for (let s = 0; s < route.longueur - pas / 2; s += pas) points.push(point(s));
  // Chords are shorter than the bends that they cut: the last leg makes up for it.
  const reste = route.longueur - longueurDe(points);
  points.push(point((points.length - 1) * pas + reste));
  return points;
}

function direction(a: PointCourse, b: PointCourse): [number, number] {
  const l = Math.hypot(b[0] - a[0], b[1] - a[1]);
  return [(b[0] - a[0]) / l, (b[1] - a[1]) / l];
}

/** The races of their file that have a way, and its true length: a hand may have slipped in both. */
export function lisCourses(): Course[] {
  return coursesLues(lisJson('courses')).flatMap((lue) => {
    const chemins = (lue.chemins ?? []).filter((c) => c.length > 1) as PointCourse[][];
    if (!chemins.length) return [];
    return [{ ...lue, chemins, longueur: Math.round(longueurDe(chemins[0])) } as Course];
  });
}

export function dessineCourses(): Course[] {
  return COURSES.map((route) => {
    const points = chemin(route);
    const n = points.length;
    const [depart, arrivee] = [points[0], points[n - 1]];
    return {
      nom: route.nom,
      depart: [depart[0], depart[1]],
      dirD: direction(points[0], points[1]),
      arrivee: [arrivee[0], arrivee[1]],
      dirA: direction(points[n - 2], points[n - 1]),
      largeur: route.largeur,
      longueur: Math.round(longueurDe(points)),
      chemins: [points],
    };
  });
}
