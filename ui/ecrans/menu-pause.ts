// Draws the pause menu and moves in its rows. One overlay holds two views, menu and settings.
import { applyAudioGate } from '../../audio/audio-jeu';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { refreshSaveBtns } from '../../modes/progres/parties';
import { hiFollow } from './cadre-selection';
import { colonneVoisine, rangs, rangVoisin } from './rangs';

/** `pauseSel`: index of the selected button among the visible ones. */
export const etatMenuPause = { pauseSel: 0 };

const menu = (): HTMLElement | null => document.getElementById('pause');

/** The buttons that show, in the order of the page. */
export function pBtns(): HTMLElement[] {
  const tous = menu()?.querySelectorAll<HTMLElement>('.pbtn') ?? [];
  return [...tous].filter((b) => b.getClientRects().length > 0);
}

export function vueReglages(): boolean {
  return menu()?.classList.contains('setView') === true;
}

/** Shows the settings or the menu, from its first button on. */
export function changeVue(reglages: boolean): void {
  menu()?.classList.toggle('setView', reglages);
  etatMenuPause.pauseSel = 0;
}

/** Draws the menu from the state of the game; it shows only over a paused one. */
export function renderPause(): void {
  const boite = menu();
  if (!boite) return;
  try {
    refreshSaveBtns();
  } catch (e) {
    muet(e, 'pause:enregistrer');
  }
  boite.style.display = etatJeu.paused && !etatJeu.carteOpen ? 'flex' : 'none';
  const boutons = pBtns();
  boutons.forEach((b, i) => {
    b.classList.toggle('sel', i === etatMenuPause.pauseSel);
  });
  boutons[etatMenuPause.pauseSel]?.scrollIntoView({ block: 'nearest' });
  hiFollow(boite, () => pBtns()[etatMenuPause.pauseSel]);
  applyAudioGate();
}

function lignes(): number[][] {
  return rangs(pBtns().map((b) => b.classList.contains('pmini')));
}

export function pauseMoveV(d: number): void {
  etatMenuPause.pauseSel = rangVoisin(lignes(), etatMenuPause.pauseSel, d);
  renderPause();
}

/** False when the button is alone in its row: left and right then belong to its setting. */
export function pauseMoveH(d: number): boolean {
  const i = colonneVoisine(lignes(), etatMenuPause.pauseSel, d);
  if (i < 0) return false;
  etatMenuPause.pauseSel = i;
  renderPause();
  return true;
}

/** The buttons come in one after the other. */
export function pauseCascade(): void {
  const boite = menu();
  if (!boite) return;
  rejoue(boite, 'anim');
  pBtns().forEach((b, i) => {
    // The second is the press, which never waits.
    b.style.animationDelay = `${i * 0.04}s, 0s`;
  });
}

/** The button gives way, as under a finger, whatever pressed it. */
export function pressFx(b: HTMLElement | undefined): void {
  if (!b) return;
  rejoue(b, 'press');
  setTimeout(() => b.classList.remove('press'), 280);
}

/** Starts a style animation again, also while it runs. */
function rejoue(el: HTMLElement, classe: string): void {
  el.classList.remove(classe);
  void el.offsetWidth;
  el.classList.add(classe);
}
