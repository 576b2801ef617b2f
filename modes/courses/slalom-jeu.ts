// The slalom of the race under way: which gate is due, what was missed, and its line on the screen.
import { enCapitales } from '../../commun/elements';
import { crMsg } from '../../commun/message';
import { coursePenalise } from './course-chrono';
import { ICN_COURSE } from './icones';
import {
  avanceSlalom,
  type EtatSlalom,
  nouvelEtatSlalom,
  type PorteSlalom,
  SLALOM_PENALITE_MS,
  termineSlalom,
} from './slalom-courses';
import type { RenduSlalom } from './slalom-dessin';

export const reglages = { ENABLE_SLALOM_COURSES: true };

interface Slalom {
  portes: PorteSlalom[];
  /** Null without the model of the flags: gates count all the same. */
  rendu: RenduSlalom | null;
}

/** By the index of the race. */
const slaloms: Slalom[] = [];
let course: Slalom | null = null;
let etat: EtatSlalom = nouvelEtatSlalom();

const SECONDES = SLALOM_PENALITE_MS / 1000;

export function slalomPose(i: number, portes: PorteSlalom[], rendu: RenduSlalom | null): void {
  slaloms[i] = { portes, rendu };
}

/** For authors: how the gates of race `i` show, null where none are drawn. */
export function slalomReleve(i: number) {
  const slalom = slaloms[i];
  if (!slalom?.rendu) return null;
  const lumiere = slalom === course;
  const { resultats, reussies, ratees } = lumiere ? etat : nouvelEtatSlalom();
  const traitees = resultats.length;
  return { portes: slalom.portes.length, traitees, reussies, ratees, suivante: traitees, lumiere };
}

/** The start of race `i` was crossed. */
export function slalomDemarre(i: number): void {
  slalomArrete(true);
  const slalom = slaloms[i];
  if (!reglages.ENABLE_SLALOM_COURSES || !slalom?.portes.length) return;
  course = slalom;
  etat = nouvelEtatSlalom();
  course.rendu?.montre(etat.resultats, true);
  affiche('');
}

/** Each step of a race: the rider went from a to b, in metres. */
export function slalomAvance(ax: number, az: number, bx: number, bz: number): void {
  if (!course) return;
  const reussie = avanceSlalom(etat, course.portes, ax, az, bx, bz);
  if (reussie === null) return;
  course.rendu?.montre(etat.resultats, true);
  if (!reussie) {
    coursePenalise(SLALOM_PENALITE_MS);
    crMsg(`PORTE RATÉE\n+${SECONDES} s`, 1100, ICN_COURSE);
  }
  affiche(reussie ? 'passe' : 'rate');
}

/** The finish was crossed: what is still due is charged. Says how it went, null without a slalom. */
export function slalomTermine(): string | null {
  if (!course) return null;
  coursePenalise(termineSlalom(etat, course.portes) * SLALOM_PENALITE_MS);
  const { ratees, reussies } = etat;
  const total = course.portes.length;
  if (!ratees) return `SLALOM PARFAIT · ${total}/${total}`;
  const s = ratees > 1 ? 'S' : '';
  return `SLALOM · ${reussies}/${total} · ${ratees} PORTE${s} RATÉE${s} (+${ratees * SECONDES} s)`;
}

/** Puts the gate's light out. The flags keep the colours of the run, unless `reset`. */
export function slalomArrete(reset = false): void {
  if (!course) return;
  course.rendu?.montre(reset ? [] : etat.resultats, false);
  course = null;
  const el = hud();
  if (el) el.hidden = true;
}

let ligne: HTMLElement | null = null;
function hud(): HTMLElement | null {
  return (ligne ??= document.getElementById('slalomHud'));
}

/** Gates dealt with and missed; it lights up for the one that was just reached. */
function affiche(eclat: '' | 'passe' | 'rate'): void {
  const el = hud();
  if (!el || !course) return;
  const { ratees, resultats } = etat;
  const rate = ratees ? ` · ${ratees} ratée${ratees > 1 ? 's' : ''} (+${ratees * SECONDES} s)` : '';
  el.replaceChildren(...enCapitales(`Slalom · ${resultats.length}/${course.portes.length}${rate}`));
  el.hidden = false;
  el.className = '';
  void el.offsetWidth; // The same light plays anew.
  el.className = eclat;
}
