// Leaves the game for the title. It saves on the way out; when that fails, the player decides.

import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { showSaveToast } from '../../commun/message';
import { estMachineAuteur } from '../../commun/mode-auteur';
import { etatJeu } from '../../etat/etat-jeu';
import { crQuitte } from '../../modes/courses/course-etat';
import { npcTais } from '../../modes/descentes/bulles';
import { partieMarque } from '../../modes/progres/partie-interrompue';
import { etatParties, sauveEtConfirme } from '../../modes/progres/parties';
import { trickFerme } from '../../ride/figures/chaine-tricks';
import { titleHome } from './titre';

export const reglages = {
  /** Quitting saves first; off, the dialog always leaves the choice. */
  ENABLE_QUITTER_AUTOSAUVE: true,
};

/** `qcSel`: selected button among the visible ones. */
const etatQuitter = { qcSel: 0 };

/** The save made on quitting has failed since the dialog opened. */
let _qcEchec = false;

const dialogue = (): HTMLElement | null => document.getElementById('quitConfirm');

function tousBoutons(): HTMLElement[] {
  return [...(dialogue()?.querySelectorAll<HTMLElement>('.qcbtn') ?? [])];
}

export function qcBtns(): HTMLElement[] {
  return tousBoutons().filter((b) => !b.hidden);
}

interface Question {
  texte: string;
  quitter: string;
  /** "Enregistrer et quitter" is offered too. */
  enregistrer: boolean;
  choix: 'cancel' | 'quit' | 'savequit';
}

/** What the dialog asks: it saves by itself unless `auto` is off or the save has failed. */
export function questionQuitter(auto: boolean, echec: boolean, enregistree: boolean): Question {
  const auteur = estMachineAuteur();
  if (auto && !echec) {
    return {
      texte: auteur
        ? 'Ta partie sera enregistrée (sauvegardes/partie.json) en quittant.'
        : 'Ta partie sera enregistrée sur cet appareil en quittant. Tu pourras la reprendre depuis le menu principal.',
      quitter: 'Quitter',
      enregistrer: false,
      choix: 'quit',
    };
  }
  if (enregistree) {
    return {
      texte: 'Ta partie est enregistrée. Tu pourras la reprendre depuis le menu principal.',
      quitter: 'Quitter',
      enregistrer: false,
      choix: 'cancel',
    };
  }
  return {
    texte: echec
      ? 'L’enregistrement a échoué. Réessayer, ou quitter sans enregistrer\u00a0?'
      : `Enregistrer la partie ${auteur ? 'dans sauvegardes/partie.json' : 'sur cet appareil'} avant de quitter\u00a0?`,
    quitter: 'Quitter sans enregistrer',
    enregistrer: true,
    choix: 'savequit',
  };
}

export function openQuitConfirm(): void {
  const q = questionQuitter(reglages.ENABLE_QUITTER_AUTOSAUVE, _qcEchec, etatParties.gameSaved);
  etatJeu.quitConfirmOpen = true;
  npcTais();
  const texte = document.getElementById('qcText');
  if (texte) texte.textContent = q.texte;
  for (const b of tousBoutons()) {
    if (b.dataset.qc === 'quit') b.textContent = q.quitter;
    if (b.dataset.qc === 'savequit') b.hidden = !q.enregistrer;
  }
  etatQuitter.qcSel = qcBtns().findIndex((b) => b.dataset.qc === q.choix);
  renderQuitConfirm();
  applyPadGlyphs();
}

export function renderQuitConfirm(): void {
  const boite = dialogue();
  if (boite) boite.style.display = etatJeu.quitConfirmOpen ? 'flex' : 'none';
  qcBtns().forEach((b, i) => {
    b.classList.toggle('sel', i === etatQuitter.qcSel);
  });
}

/** Selects the next (1) or previous (-1) button, wrapping. */
function _qcMove(d: number): void {
  const n = Math.max(1, qcBtns().length);
  etatQuitter.qcSel = (etatQuitter.qcSel + d + n) % n;
  renderQuitConfirm();
}

export function closeQuitConfirm(): void {
  etatJeu.quitConfirmOpen = false;
  _qcEchec = false;
  renderQuitConfirm();
}

/** Does what the selected button says; settles after the save, if there is one. */
export async function quitConfirmActivate(): Promise<void> {
  const act = qcBtns()[etatQuitter.qcSel]?.dataset.qc ?? 'cancel';
  if (act === 'cancel') return closeQuitConfirm();
  // Figures whose chain is still open are saved with the game.
  trickFerme(true);
  const auto = act === 'quit' && reglages.ENABLE_QUITTER_AUTOSAUVE && !_qcEchec;
  if ((auto || act === 'savequit') && !(await sauveEtConfirme())) {
    if (auto && etatJeu.quitConfirmOpen) {
      _qcEchec = true;
      showSaveToast('Enregistrement impossible', false);
      openQuitConfirm();
    }
    return;
  }
  // Cancelled, or answered twice, while the save was on its way.
  if (!etatJeu.quitConfirmOpen) return;
  doQuit();
}

/** Back to the title. Saves nothing by itself, and neither will the next start. */
export function doQuit(): void {
  crQuitte();
  partieMarque(null);
  closeQuitConfirm();
  titleHome();
}

const TOUCHES: Touches = {
  ArrowLeft: () => _qcMove(-1),
  ArrowUp: () => _qcMove(-1),
  ArrowRight: () => _qcMove(1),
  ArrowDown: () => _qcMove(1),
  Enter: quitConfirmActivate,
  Escape: closeQuitConfirm,
};

export const ecranQuitter: Ecran = {
  installe() {
    dialogue()?.addEventListener('focusin', choisit);
    dialogue()?.addEventListener('click', (e) => {
      if (choisit(e)) void quitConfirmActivate();
    });
  },
  ouvert: () => etatJeu.quitConfirmOpen,
  touche: (e) => joueTouche(TOUCHES, e, true),
  manette(appuis) {
    const d = appuis.dx() || appuis.dy();
    if (d) _qcMove(d);
    if (appuis.presse('a')) void quitConfirmActivate();
    else if (appuis.presse('b')) closeQuitConfirm();
  },
};

function choisit(e: Event): boolean {
  const bouton = (e.target as Element).closest<HTMLElement>('.qcbtn');
  const i = bouton ? qcBtns().indexOf(bouton) : -1;
  if (i < 0) return false;
  etatQuitter.qcSel = i;
  renderQuitConfirm();
  return true;
}
