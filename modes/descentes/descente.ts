// A descent begins: which slope, the rider at the summit, the decor as it was.
import { wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { chronoRearme, etatDescente } from '../../etat/etat-descente';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { trickRepart } from '../../ride/figures/chaine-tricks';
import { scoreRecordCharge } from '../../ride/figures/score-tricks';
import { axeDuVersant, POST_NOMS } from '../../terrain/formes/versants';
import { endortDecor } from '../../world/decor/decor-sommeil';
import { resetMonticules } from '../../world/decor/entrees-vides';
import { catadioptresEteint } from '../../world/mobilier/catadioptres';
import { croixRedresse } from '../../world/mobilier/croix-chute';
import { jalonsRedresse } from '../../world/mobilier/jalons-chute';
import { versantDe } from '../../world/objets/arche-depart';
import { replaceLesBetes } from '../../world/vie/animaux';
import { chienRentre } from '../../world/vie/chien';
import { placeSpiritsOnAxis } from '../../world/vie/lucioles';
import { crQuitte } from '../courses/course-etat';
import { coursesFaitesVide } from '../courses/courses-faites';
import { fantEteint, traceVide } from '../courses/fantomes';
import { chasseCharge } from '../progres/etoiles';
import { medCharge } from '../progres/medailles-jeu';
import { etatParties, partieCommence, tempsCharge } from '../progres/parties';
import { firstPlayHello } from './bulles';
import { poseDepart } from './depart-commun';
import { capVers } from './depart-pose';

const ACCUEIL_MS = 1800;

/** Metres around the summit, with all arches, in which a rider may still turn to any slope. */
const SOMMET_M = 250;

/** Slopes still to be drawn, the next one last. */
let _pisteBag: number[] = [];

/** All slopes in a random order that doesn't start with the current one. */
function sacPlein(): number[] {
  const tirage = POST_NOMS.map((_, i) => i);
  for (let i = tirage.length - 1; i > 0; i--) {
    const j = Math.floor(Math.random() * (i + 1));
    [tirage[i], tirage[j]] = [tirage[j], tirage[i]];
  }
  if (tirage.at(-1) === etatDescente.versantCible) tirage.unshift(tirage.pop()!);
  return tirage;
}

/**
 * Makes `forcee` the slope of the descent. Without a valid index it is drawn: each slope once
 * in four draws, never the same twice in a row.
 */
export function choisitVersant(forcee?: number): void {
  // A saved game may hold anything in the place of its slope.
  const choisi = POST_NOMS.findIndex((_, i) => i === forcee);
  if (choisi >= 0) {
    etatDescente.versantCible = choisi;
  } else {
    if (_pisteBag.length === 0) _pisteBag = sacPlein();
    etatDescente.versantCible = _pisteBag.pop()!;
  }
  replaceLesBetes();
  placeSpiritsOnAxis();
}

/**
 * Slope that is being ridden. A time belongs to the slope of its arch; without one the rider may have
 * taken any other way down than the one that was drawn at the summit.
 */
export function versantDescendu(chrono = etatDescente.chrono): number {
  const { rx, rz } = etatLuge;
  if (chrono || Math.hypot(wX(rx), wZ(rz)) <= SOMMET_M) return etatDescente.versantCible;
  return versantDe(rx, rz);
}

/** Rider at rest at the summit, facing down the current slope; the next arch asks again. */
export function poseAuSommet(): void {
  const axe = axeDuVersant();
  chronoRearme();
  poseDepart({ u: 0.5, v: 0.5, cap: capVers(Math.cos(axe), Math.sin(axe)) });
  traceVide();
  fantEteint();
}

const endort = (): void => endortDecor(etatVue.scene);

/** Last the sleep: what has been put back sleeps where it stands. */
const REMISES = [
  coursesFaitesVide,
  jalonsRedresse,
  catadioptresEteint,
  croixRedresse,
  resetMonticules,
  chienRentre,
  endort,
];

/** What the last descent knocked over stands again. */
export function decorRearme(): void {
  for (const remet of REMISES) {
    try {
      remet();
    } catch (e) {
      muet(e, `decor:${remet.name}`);
    }
  }
}

/** Back to the summit after an arrival, on `piste` or on the next slope of the draw. */
export function retourSommet(piste?: number): void {
  trickRepart();
  crQuitte();
  decorRearme();
  choisitVersant(piste);
  poseAuSommet();
}

/** Bookkeeping of a run's start; a game that comes from the title loses the last one's progress. */
export function demarrePartie(cible?: number): void {
  etatParties.gameSaved = false;
  etatDescente.totalDescentTime = 0;
  if (etatParties.partieNeuve) {
    etatDescente.mavineGreeted = false;
    etatDescente.rudoGreeted = false;
    chasseCharge('');
    tempsCharge();
    medCharge();
    scoreRecordCharge(0);
    partieCommence();
  }
  etatParties.partieNeuve = false;
  choisitVersant(cible);
  setTimeout(accueille, ACCUEIL_MS);
}

function accueille(): void {
  try {
    firstPlayHello();
  } catch (e) {
    muet(e, 'accueil');
  }
}
