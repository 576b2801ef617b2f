// Keyboard on the screen, for a name that is written with the gamepad. Its keys are buttons of the
// page, so the mouse writes with them too.

import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { element } from '../../commun/elements';
import { hiFollow } from './cadre-selection';

export const ENABLE_CLAVIER_MANETTE = true;

const _KB_LIGNES = ['abcdefghij', 'klmnopqrst', 'uvwxyz0123', '456789-_'];

/** Characters that a field takes when it doesn't say. */
const LONGUEUR = 20;

interface Touche {
  el: HTMLElement;
  /** What it writes; without it the key does something else. */
  car?: string;
  fait(): void;
}

let _kbCells: Touche[][] = [];
/** Field that is being filled; none while the keyboard is away. */
let _kbCible: HTMLInputElement | null = null;
let _kbFin: (() => void) | undefined;
let _kbR = 0;
let _kbC = 0;
/** Capitals stay on from one opening to the next. */
let _kbMaj = false;

const $ = (id: string): HTMLElement | null => document.getElementById(id);

export function clavierOuvert(): boolean {
  return _kbCible !== null;
}

/** Writes into `champ` until the keyboard closes, whichever way; then `fin` is called. */
export function clavierOuvre(champ: HTMLInputElement | null, fin?: () => void): void {
  const voile = $('padKb');
  if (!ENABLE_CLAVIER_MANETTE || !champ || !voile) return;
  construit();
  _kbCible = champ;
  _kbFin = fin;
  _kbR = 0;
  _kbC = 0;
  voile.style.display = 'flex';
  const titre = $('padKbTitre');
  if (titre) titre.textContent = champ.dataset.kbTitre ?? 'Ton pseudo';
  applyPadGlyphs();
  peint();
}

export function clavierFerme(): void {
  const voile = $('padKb');
  if (voile) voile.style.display = 'none';
  _kbCible = null;
  const fin = _kbFin;
  _kbFin = undefined;
  fin?.();
}

function construit(): void {
  const grille = $('padKbGrid');
  if (!grille || _kbCells.length > 0) return;
  const lettre = (car: string): Touche => ({
    el: element('button', 'kbKey', car),
    car,
    fait: () => ecrit(car),
  });
  const large = (texte: string, fait: () => void): Touche => ({
    el: element('button', 'kbKey kbLarge', texte),
    fait,
  });
  _kbCells = [
    ..._KB_LIGNES.map((ligne) => [...ligne].map(lettre)),
    [
      large('␣ Espace', () => ecrit(' ')),
      large('⇧ Maj', clavierMaj),
      large('⌫ Effacer', clavierEfface),
      large('✓ Terminé', clavierFerme),
    ],
  ];
  _kbCells.forEach((ligne, r) => {
    grille.append(element('div', 'kbRow', ...ligne.map(({ el }) => el)));
    ligne.forEach(({ el, fait }, c) => {
      el.tabIndex = -1;
      el.addEventListener('click', () => {
        _kbR = r;
        _kbC = c;
        fait();
        peint();
      });
    });
  });
}

function peint(): void {
  const valeur = $('padKbVal');
  if (!_kbCible || !valeur) return;
  const { value, type } = _kbCible;
  valeur.textContent = (type === 'password' ? '•'.repeat(value.length) : value) || '…';
  _kbCells.forEach((ligne, r) => {
    ligne.forEach(({ el, car }, c) => {
      if (car) el.textContent = _kbMaj ? car.toUpperCase() : car;
      el.classList.toggle('kbOn', r === _kbR && c === _kbC);
    });
  });
  hiFollow($('padKbCard'), () => _kbCells[_kbR]?.[_kbC]?.el);
}

function ecrit(car: string): void {
  if (!_kbCible) return;
  const { maxLength, value } = _kbCible;
  if (value.length >= (maxLength > 0 ? maxLength : LONGUEUR)) return;
  _kbCible.value += _kbMaj ? car.toUpperCase() : car;
}

/** To the next key in a row (`dx`) or to the next row (`dy`), round the edges. */
export function clavierMove(dx: number, dy: number): void {
  const lignes = _kbCells.length;
  if (lignes === 0) return;
  _kbR = (_kbR + dy + lignes) % lignes;
  const n = _kbCells[_kbR].length;
  _kbC = (Math.min(_kbC, n - 1) + dx + n) % n;
  peint();
}

export function clavierFrappe(): void {
  if (_kbCible) _kbCells[_kbR]?.[_kbC]?.fait();
  peint();
}

export function clavierEfface(): void {
  if (_kbCible) _kbCible.value = _kbCible.value.slice(0, -1);
  peint();
}

export function clavierMaj(): void {
  _kbMaj = !_kbMaj;
  peint();
}

const TOUCHES: Touches = {
  ArrowLeft: () => clavierMove(-1, 0),
  ArrowRight: () => clavierMove(1, 0),
  ArrowUp: () => clavierMove(0, -1),
  ArrowDown: () => clavierMove(0, 1),
  Enter: clavierFrappe,
  Backspace: clavierEfface,
  Escape: clavierFerme,
};

export const ecranClavier: Ecran = {
  ouvert: clavierOuvert,
  gardeY: true,
  ecritAussi: true,
  touche(e) {
    // Held down, it goes on erasing, as in any field.
    if (e.key === 'Backspace' && e.repeat) clavierEfface();
    return joueTouche(TOUCHES, e, true);
  },
  manette(appuis) {
    const dx = appuis.dx();
    const dy = appuis.dy();
    if (dx || dy) clavierMove(dx, dy);
    if (appuis.presse('a')) clavierFrappe();
    else if (appuis.presse('x')) clavierEfface();
    else if (appuis.presse('y')) clavierMaj();
    else if (appuis.presse('b') || appuis.presse('start')) clavierFerme();
  },
};
