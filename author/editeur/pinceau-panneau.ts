// Panel of the rock brush: its size, its strength, painting or wiping, and whether all is saved.
import { element } from '../../commun/elements';

/**
 * These limits bind the sliders and also the wheel in `pinceau-roche.ts`, so both ways of setting
 * the brush stay in one range.
 */
export const RAYON = { min: 0.5, max: 8, pas: 0.25 };
export const FORCE = { min: 0.05, max: 1, pas: 0.05 };

/** What the panel sets and shows. */
export interface EtatPinceau {
  rayon: number;
  force: number;
  /** Wipes instead of painting. */
  gomme: boolean;
}

export interface PanneauPinceau {
  racine: HTMLElement;
  /** Sets the sliders to the brush, which then takes their steps. */
  suit(): void;
  /**
   * `peints` counts painted pixels, `change` says that something is unsaved, and `reserve` is how
   * many strokes can be undone.
   */
  montre(peints: number, change: boolean, reserve: number): void;
}

const BORD = 'rgba(120,170,220,.3)';

/**
 * `lit` reads the value from the brush; `regle` stores a new one there and returns the text to
 * show. The slider keeps no value of its own that the brush doesn't get.
 */
function reglette(
  nom: string,
  { min, max, pas }: typeof RAYON,
  lit: () => number,
  regle: (v: number) => string,
): { ligne: HTMLElement; suit(): void } {
  const curseur = document.createElement('input');
  // The limits are set before any value, because a range input forces its value into the limits
  // and steps it has at that moment.
  Object.assign(curseur, { type: 'range', min, max, step: pas });
  curseur.style.width = '100%';
  const valeur = element('span');
  const prend = (): void => {
    valeur.textContent = regle(Number(curseur.value));
  };
  curseur.addEventListener('input', prend);
  const ligne = element('label', '', `${nom} `, valeur, curseur);
  ligne.style.cssText = 'display:block;margin:8px 0';
  return {
    ligne,
    suit() {
      // The input rounds to its step, counted from the minimum: a radius of 3.36 becomes 3.25.
      // Setting a value from code fires no `input` event, so `prend` is called by hand; it writes
      // the rounded value back to the brush.
      curseur.value = `${lit()}`;
      prend();
    },
  };
}

function bouton(texte: string, fait: () => void): HTMLElement {
  const b = element('button', '', texte);
  b.style.cssText =
    `margin:4px 4px 0 0;padding:5px 9px;border:1px solid ${BORD};border-radius:8px;` +
    'background:#ffffff14;color:#e4dcff;font:inherit;cursor:pointer';
  b.addEventListener('click', () => {
    // Keys belong to the brush again.
    b.blur();
    fait();
  });
  return b;
}

/** Two buttons, of which the one that holds is golden. */
function modes(etat: EtatPinceau): HTMLElement[] {
  // Reads `deux`, declared below, so it may run only once both buttons exist.
  const colore = (): void => {
    deux.forEach((b, i) => {
      // Button 0 paints and button 1 wipes: with `gomme` false, `i === 1` is false for button 0,
      // which turns golden.
      const choisi = etat.gomme === (i === 1);
      b.style.borderColor = choisi ? '#ffdf9e' : BORD;
      b.style.color = choisi ? '#ffdf9e' : '#e4dcff';
    });
  };
  const deux = ['🖌️ Peindre', '🧽 Gommer'].map((texte, i) =>
    bouton(texte, () => {
      etat.gomme = i === 1;
      colore();
    }),
  );
  colore();
  return deux;
}

function aide(): HTMLElement {
  const touche = (nom: string): HTMLElement => element('b', '', nom);
  const lignes = [
    ['clic-glissé : peindre · ', touche('Maj'), ' : gommer au vol'],
    ['molette : taille · Ctrl+molette : opacité'],
    [touche('Ctrl+Z'), ' annuler · ', touche('Ctrl+S'), ' enregistrer · ', touche('O'), ' ranger'],
  ];
  const texte = element('small', '', ...lignes.map((l) => element('div', '', ...l)));
  texte.style.opacity = '0.75';
  return texte;
}

/**
 * `etat` is changed in place, so the caller must keep using the same object. The figures beside
 * the sliders and the status stay blank until `suit` and `montre` are called.
 */
export function creePanneauPinceau(
  etat: EtatPinceau,
  annule: () => void,
  enregistre: () => void,
): PanneauPinceau {
  const racine = element('aside');
  racine.id = 'pinceauRochePanneau';
  racine.style.cssText =
    'position:fixed;left:12px;top:12px;z-index:720;width:250px;padding:14px;border-radius:12px;' +
    'background:#120e22e6;color:#fff;font-size:13px;line-height:1.5;user-select:none';
  const nom = element('b', '', '🪨 Pinceau à roche');
  nom.style.textTransform = 'uppercase';
  const taille = reglette(
    'Taille',
    RAYON,
    () => etat.rayon,
    (v) => `${((etat.rayon = v)).toFixed(2)} m`,
  );
  // The assignment inside the text stores the share, and rounding hides the noise of decimals:
  // 0.55 shows as 55 %.
  const opacite = reglette(
    'Opacité',
    FORCE,
    () => etat.force,
    (v) => `${Math.round(100 * (etat.force = v))} %`,
  );
  const statut = element('div');
  const gestes = [bouton('↩️ Annuler', annule), bouton('💾 Enregistrer', enregistre)];
  racine.append(nom, taille.ligne, opacite.ligne, element('div', '', ...modes(etat)));
  racine.append(element('div', '', ...gestes), statut, aide());
  document.body.append(racine);
  return {
    racine,
    suit() {
      taille.suit();
      opacite.suit();
    },
    montre(peints, change, reserve) {
      const su = element('b', '', change ? 'non enregistré' : 'enregistré');
      su.style.color = change ? '#ffb4b4' : '#9fe6c0';
      const reste = element('div', '', `${reserve} annulation(s) en réserve`);
      reste.style.opacity = '0.6';
      statut.replaceChildren(`${peints} pixels peints · `, su, reste);
    },
  };
}
