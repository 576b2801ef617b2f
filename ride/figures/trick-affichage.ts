// Fills the trick pop-up and replays the cross of a failed rotation. Whoever shows them hides them.
import { element } from '../../commun/elements';
import type { ResultatChaine } from './tricks';

interface Lignes {
  nom: HTMLElement;
  points: HTMLElement;
  mult: HTMLElement;
}

const connues = new WeakMap<HTMLElement, Lignes>();

function lignes(el: HTMLElement): Lignes {
  let l = connues.get(el);
  if (!l) {
    l = { nom: element('div', 'tpN'), points: element('div', 'tpP'), mult: element('div', 'tpM') };
    el.replaceChildren(l.nom, l.points, l.mult);
    connues.set(el, l);
  }
  return l;
}

/** A slide refreshes the pop-up in every image: the page is written only for what changes. */
function ecrit(el: HTMLElement, texte: string): void {
  if (el.textContent !== texte) el.textContent = texte;
}

function rejoue(el: HTMLElement): void {
  el.classList.remove('on');
  // The entry starts over only once the page has been laid out without it.
  void el.offsetWidth;
  el.classList.add('on');
}

function texteMult({ mult, bonus }: ResultatChaine): string {
  if (mult === 1 && !bonus) return '';
  return `×${mult}${bonus ? ` · switch +${Math.round(bonus * 100)}%` : ''}`;
}

/** `acquis`: the chain is banked. */
export function afficheTrick(
  el: HTMLElement | null,
  resultat: ResultatChaine,
  acquis: boolean,
): void {
  if (!el) return;
  const l = lignes(el);
  const mult = texteMult(resultat);
  // A new line begins with a figure, never with its count.
  ecrit(l.nom, resultat.nom.replace(/(?<!\+) /g, '\u00a0'));
  ecrit(l.points, `+${resultat.total}`);
  ecrit(l.mult, mult);
  l.mult.hidden = mult === '';
  const change = el.classList.contains('encours') === acquis;
  el.classList.toggle('encours', !acquis);
  if (change || !el.classList.contains('on')) rejoue(el);
}

export function afficheRotationRatee(el: HTMLElement | null): void {
  if (el) rejoue(el);
}
