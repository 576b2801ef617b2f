// Reads the races and marks them on the mountain, once its objects stand: flags stand on the snow and
// lines lie on bumps. Outside a race all finishes and slaloms show; during one, its own marks alone.
import type { Mesh } from 'three';
import { drapeaux } from '../../commun/drapeaux';
import { muet } from '../../commun/muet';
import { type Course, etatDescente } from '../../etat/etat-descente';
import { etatVue } from '../../etat/etat-vue';
import { WIND_DIR } from '../../etat/vent';
import { glbSafe } from '../../ride/modeles/glb-parser';
import type { TracePiste } from '../../terrain/pistes/pistes';
import { pistesLues } from '../../terrain/pistes/pistes-lues';
import { coursesLues, nomCourse, oriflammes } from './course';
import { crRuban, crSolReel, formeRuban, reglages as reglagesBandes } from './course-bandes';
import { crCouloir } from './course-chrono';
import { couloirDe } from './course-couloir';
import {
  CR_DRAPEAU_SINK,
  drapeauxMontre,
  type Fanion,
  fanionsPlante,
  fanionsPose,
  gabaritDrapeau,
  pancartesCree,
  ROUGE,
} from './course-drapeaux';
import { fantomePrepare } from './fantome-luge';
import { portesSlalomCourse } from './slalom-courses';
import { construitSlalomCourse, slalomLueurPrepare } from './slalom-dessin';
import { slalomPose } from './slalom-jeu';

const FICHIER = './assets/img/Relief/courses.json';
const MODELE = './assets/models/custom/drapeau-arrivee.glb';

/** Painted lines of each race. */
const bandes: (Mesh | undefined)[] = [];

/** Race whose marks show, -1 for the view outside a race; `crVuForce` holds one for authors. */
export const etatMarques = { crVu: -1, crVuForce: -1 };

async function lisCourses(): Promise<Course[]> {
  try {
    const reponse = await fetch(FICHIER, { cache: 'no-store' });
    if (!reponse.ok) throw new Error(`courses.json introuvable (HTTP ${reponse.status})`);
    const courses = coursesLues(await reponse.json());
    if (courses.length === 0) throw new Error('aucune dans le fichier');
    return courses;
  } catch (e) {
    muet(e, 'courses:chargement');
    console.warn(`[courses] aucune course chargée : ${(e as Error).message}`);
    return [];
  }
}

/** Without it no race has a corridor. */
async function lisPistes(): Promise<TracePiste[] | null> {
  try {
    return await pistesLues();
  } catch (e) {
    muet(e, 'courses:pistes');
    return null;
  }
}

/** Once, when the mountain's objects have their last places. Never fails. */
export async function crCharge(): Promise<void> {
  try {
    if (!drapeaux.ENABLE_COURSES) return;
    fantomePrepare();
    slalomLueurPrepare();
    const [courses, pistes, modele] = await Promise.all([
      lisCourses(),
      lisPistes(),
      glbSafe(MODELE),
      // Names are painted once, in the letters of the counters if they can be had.
      globalThis.document?.fonts
        ?.load("96px 'Londrina Solid'")
        .catch((e) => muet(e, 'courses:police')),
    ]);
    // Without their marks they can still be ridden.
    etatDescente.COURSES = courses;
    if (courses.length) marque(courses, pistes, gabaritDrapeau(modele));
  } catch (e) {
    muet(e, 'courses:marques');
  }
}

function marque(
  courses: Course[],
  pistes: TracePiste[] | null,
  gabarit: ReturnType<typeof gabaritDrapeau>,
): void {
  const fanions = courses.flatMap(arrivee);
  courses.forEach((course, i) => {
    const portes = portesSlalomCourse(course);
    const rendu = gabarit.etoffe ? construitSlalomCourse(i, portes, nomCourse(course, i)) : null;
    slalomPose(i, portes, rendu);
    if (rendu) fanions.push(...rendu.fanions);
    crCouloir[i] = pistes && couloirDe(pistes, course);
    const couloir = crCouloir[i];
    if (!couloir || !reglagesBandes.ENABLE_COURSE_BANDES) return;
    bandes[i] = crRuban(couloir, surPumptrack(course));
    etatVue.scene.add(bandes[i]);
  });
  fanionsPlante(gabarit, fanions, crSolReel);
  pancartesCree(courses);
}

const surPumptrack = ({ nom }: Course): boolean => nom === 'Le pumptrack';

/** Lays lines and flags anew, after an author has changed the ground or what lies on it. */
export function marquesReposees(): void {
  fanionsPose(crSolReel);
  bandes.forEach((mesh, i) => {
    const couloir = crCouloir[i];
    if (!mesh || !couloir) return;
    mesh.geometry.dispose();
    mesh.geometry = formeRuban(couloir, surPumptrack(etatDescente.COURSES[i]));
  });
}

/** The two flags of a finish. Their cloths show the wind; its start has flags that people placed. */
function arrivee(course: Course, i: number): Fanion[] {
  return oriflammes(course)
    .filter((o) => o.bout === 'arrivee')
    .map(({ x, z }) => ({
      course: i,
      x,
      y: 0,
      z,
      enfonce: CR_DRAPEAU_SINK,
      rotY: Math.atan2(-WIND_DIR.z, WIND_DIR.x),
      echelle: 1,
      couleur: ROUGE,
      luit: false,
      tourne: true,
    }));
}

/** Shows the marks of race `i`, or those outside a race for -1. */
export function crVisible(i: number): void {
  drapeauxMontre(i);
  bandes.forEach((mesh, k) => {
    if (mesh) mesh.visible = k === i;
  });
}

/** Once per image: other races' gates never confuse the rider. */
export function marquesMaj(): void {
  const { crEnCours } = etatDescente;
  if (etatMarques.crVuForce >= 0 || etatMarques.crVu === crEnCours) return;
  etatMarques.crVu = crEnCours;
  crVisible(crEnCours);
}
