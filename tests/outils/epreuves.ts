// The four slopes and the five races as medals know them, each with the way that is ridden.
import type { Course } from '../../atelier/courses';
import { lisJson } from '../../atelier/montagne';
import type { Chemin } from '../../etat/etat-descente';
import { medCle } from '../../modes/progres/medailles';
import { ARR_R } from '../../ride/glisse/parcours-luge';
import { POST_NOMS } from '../../terrain/formes/versants';
import { nomPiste, type TracePiste } from '../../terrain/pistes/pistes';

export interface Epreuve {
  nom: string;
  /** Of its medals. */
  cle: string;
  chemin: Chemin;
  /** A race with its gates, or a slope down to the ring of this radius in metres. */
  course?: Course;
  anneau?: number;
}

/** Main piste of each slope, and distance of its start arch from the summit. */
const DESCENTES: [piste: string, arche: number][] = [
  ['Le Mur de Zuvuriz', 180],
  ['Le Couloir du Corbeau', 200],
  ['La Grande Combe', 190],
  ['Les Bruyères', 170],
];

export function lisEpreuves(): Epreuve[] {
  const pistes = lisJson('pistes') as TracePiste[];
  const descentes = DESCENTES.map(([piste, arche], i): Epreuve => {
    const points = pistes.find((p) => nomPiste(p) === piste)!;
    const sous = points.filter(([x, z]) => Math.hypot(x, z) > arche + 4);
    const r = Math.hypot(sous[0][0], sous[0][1]);
    const depart: [number, number] = [(sous[0][0] * arche) / r, (sous[0][1] * arche) / r];
    const chemin = [depart, ...sous];
    return { nom: POST_NOMS[i], cle: medCle('d', i), chemin, anneau: ARR_R * 2500 };
  });
  const courses = (lisJson('courses') as Course[]).map((course): Epreuve => {
    return { nom: course.nom, cle: medCle('c', course.nom), chemin: course.chemins[0], course };
  });
  return [...descentes, ...courses];
}
