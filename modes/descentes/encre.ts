// Ink wipe: the screen fills with ink, the rider is moved unseen, the ink withdraws. Nothing
// moves meanwhile, so a rider set down before an arch is still there when it shows again.

import { muet } from '../../commun/muet';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeArrete } from '../../ride/glisse/remise-luge';

export const reglages = {
  /** Off, every move is made at once and seen. */
  ENABLE_SUMMIT_INK: true,
  /** Off, the sled may slide while the ink withdraws. */
  ENABLE_GEL_ENCRE: true,
  /** After a wipe the camera waits until the rider moves. */
  ENABLE_CAM_ATTEND_DEPART: false,
};

/** The freeze ends after this many ms, whatever became of the wipe. */
const GEL_ENCRE_MAX = 3000;

/** Ends a stage whose 0.8 s animation never reports its end, as in a hidden window. */
const ANIMATION_MAX_MS = 950;
/** Longest wait for the two images that the camera needs at the new place. */
const PLEINE_MAX_MS = 100;

/** Width over height of one frame of the strip. */
const ASPECT = 1.78;
const NB_IMAGES = 25;
/** The strip moved to its last frame, as the closing animation starts. */
const DERNIERE_IMAGE = 'translateY(-50%) translateX(-98%)';

/** `performance.now()` when the wipe under way started. */
let _inkT0 = 0;

/** Fits the ink strip to the window; call it at every resize. */
export function sizeInkLayer(): void {
  const bande = document.querySelector<HTMLElement>('.cd-transition-layer .bg-layer');
  if (!bande) return;
  const large = innerWidth / innerHeight > ASPECT;
  const hauteur = large ? innerWidth / ASPECT : innerHeight * 1.2;
  bande.style.width = `${hauteur * ASPECT * NB_IMAGES}px`;
  bande.style.height = `${hauteur}px`;
}

function tente(fn: () => void): void {
  try {
    fn();
  } catch (e) {
    muet(e, 'encre:action');
  }
}

/** Calls `suite` once: when the animation of `el` ends, or after `delai` ms. */
function apresAnimation(el: HTMLElement, delai: number, suite: () => void): void {
  const fin = () => {
    el.removeEventListener('animationend', fin);
    clearTimeout(minuterie);
    suite();
  };
  const minuterie = setTimeout(fin, delai);
  el.addEventListener('animationend', fin);
}

/** Calls `suite` once: after two displayed images, or after `delai` ms. */
function apresDeuxImages(delai: number, suite: () => void): void {
  let faite = false;
  const fin = () => {
    if (faite) return;
    faite = true;
    suite();
  };
  requestAnimationFrame(() => requestAnimationFrame(fin));
  setTimeout(fin, delai);
}

function couches(): { couche: HTMLElement; bande: HTMLElement } | null {
  const couche = document.querySelector<HTMLElement>('.cd-transition-layer');
  const bande = couche?.querySelector<HTMLElement>('.bg-layer');
  return couche && bande ? { couche, bande } : null;
}

/**
 * Covers the screen, calls `apres` once at full ink, uncovers it. Returns at once. Without an
 * ink layer, or while a wipe runs, `apres` is called straight away.
 */
export function inkToSummit(apres: () => void): void {
  const page = couches();
  if (!page || etatJeu.inkBusy || !reglages.ENABLE_SUMMIT_INK) {
    // The place already shows again: held back, the camera would cut to the new one in plain view.
    if (page?.couche.classList.contains('closing')) etatJeu.inkCameraFige = false;
    tente(apres);
    return;
  }
  const { couche, bande } = page;
  commence(couche);
  etatJeu.inkCameraFige = true;
  etatDescente.camRetourAttendDepart = false;
  void bande.offsetWidth; // The animation starts only from styles that have been applied.
  couche.classList.add('opening');
  apresAnimation(bande, ANIMATION_MAX_MS, () => pleineEncre(couche, bande, apres));
}

/** Uncovers a screen that starts under ink; `apres` runs there first. False without an ink layer. */
export function encreDevoile(apres: () => void): boolean {
  const page = couches();
  if (!page || etatJeu.inkBusy) return false;
  commence(page.couche);
  pleineEncre(page.couche, page.bande, apres);
  return true;
}

function commence(couche: HTMLElement): void {
  etatJeu.inkBusy = true;
  _inkT0 = performance.now();
  sizeInkLayer();
  couche.classList.add('visible');
}

function pleineEncre(couche: HTMLElement, bande: HTMLElement, apres: () => void): void {
  bande.style.transform = DERNIERE_IMAGE;
  tente(apres);
  etatDescente.camRetourAttendDepart = reglages.ENABLE_CAM_ATTEND_DEPART;
  couche.classList.remove('opening');
  // The camera frames the new place before anything of it shows.
  etatJeu.inkCameraFige = false;
  apresDeuxImages(PLEINE_MAX_MS, () => retireEncre(couche, bande));
}

function retireEncre(couche: HTMLElement, bande: HTMLElement): void {
  if (!couche.classList.contains('visible')) {
    finit(couche, bande);
    return;
  }
  etatJeu.inkCameraFige = true;
  void bande.offsetWidth;
  couche.classList.add('closing');
  apresAnimation(bande, ANIMATION_MAX_MS, () => finit(couche, bande));
}

function finit(couche: HTMLElement, bande: HTMLElement): void {
  couche.classList.remove('closing', 'visible');
  bande.style.transform = '';
  etatJeu.inkCameraFige = false;
  etatJeu.inkBusy = false;
}

/** No simulation step while this is true. */
export function gelPendantEncre(): boolean {
  return reglages.ENABLE_GEL_ENCRE && etatJeu.inkBusy && performance.now() - _inkT0 < GEL_ENCRE_MAX;
}

/** Stops the sled and runs `fn` behind the ink. */
export function refaireEncre(fn: () => void): void {
  lugeArrete();
  inkToSummit(fn);
}
