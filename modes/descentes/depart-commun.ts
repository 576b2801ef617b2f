// One start for every run, so that two times of a table began with the same gesture: at rest,
// facing the run, with nothing left of the last one.
import { recalageCameraInstantane } from '../../camera/camera-suivi';
import { wX, wZ } from '../../commun/coordonnees';
import { crMsg } from '../../commun/message';
import { seedSpawnTrace } from '../../effects/traces/trace-lugeur';
import { resetTrace } from '../../effects/traces/traces-remise';
import { chronoRearme, etatDescente } from '../../etat/etat-descente';
import { trickRepart } from '../../ride/figures/chaine-tricks';
import { lugePosee, lugeRetenue } from '../../ride/glisse/remise-luge';
import { bankRaz } from '../../ride/lugeur/luge-affichee';
import { axeDepuisSommet } from '../../terrain/formes/depart';
import { avalancheArme } from '../../world/avalanches/avalanches';
import { archesPortes } from '../../world/objets/arche-depart';
import { courseAbandonne } from '../courses/course-etat';
import { ICN_COURSE } from '../courses/icones';
import { DEPART_AMONT_M, type PoseDepart, poseEnAmont } from './depart-pose';
import { descRepart } from './lignes-descente';

/** Sets the rider down. Every move to another place goes through here. */
export function poseDepart(pose: Pick<PoseDepart, 'u' | 'v' | 'cap'>): void {
  lugePosee(pose.u, pose.v, pose.cap);
  bankRaz();
  recalageCameraInstantane();
  // The jump to the new place crosses no gate, the first move from there may.
  etatDescente.chrPrevOk = false;
  etatDescente.crPrev = { x: wX(pose.u), z: wZ(pose.v) };
  descRepart();
  // A new run, from a race's start too, finds every slab whole.
  avalancheArme();
  resetTrace();
  seedSpawnTrace();
}

/** Before a line he waits for the player, or the slope would carry him over it at once. */
function poseDevantLigne(pose: PoseDepart): void {
  poseDepart(pose);
  lugeRetenue();
}

/** Sets the rider before the placed arch of a slope; false when there is none. */
export function poseDevantArche(versant: number): boolean {
  const arche = archesPortes().find((a) => a.i === versant);
  if (!arche) {
    console.warn(`[downhill] pas d arche posee pour le versant ${versant}`);
    return false;
  }
  const { dir, dist } = axeDepuisSommet(arche.x, arche.z);
  // Nearer, the pose would lie beyond the summit.
  if (!(dist > DEPART_AMONT_M)) return false;
  poseDevantLigne(poseEnAmont(arche, dir));
  return true;
}

/** To the start of race `i`, whose time begins at its gate. A timed descent ends without a result. */
export function coursePart(i: number): void {
  chronoRearme();
  etatDescente.crArme = i;
  crRedepose(i);
}

/** Sets the rider before the start of race `i`. The caller arms it. */
export function crRedepose(i: number): void {
  const course = etatDescente.COURSES[i];
  if (!course) return;
  const pose = poseEnAmont({ x: course.depart[0], z: course.depart[1] }, course.dirD);
  if (pose.horsCarte) {
    const refus = `🏁 Impossible de reposer ${DEPART_AMONT_M} m avant le départ : on sortirait de la carte`;
    crMsg(refus, 4000);
    return;
  }
  trickRepart();
  poseDevantLigne(pose);
  courseAbandonne();
  crMsg(`${course.nom || 'Course'}\nentre les oriflammes — c’est reparti`, 3000, ICN_COURSE);
}
