// The player's settings in the pause menu, and full screen. Left is always the lighter choice.

import { REVISION } from 'three';
import { clampv } from '../../commun/calcul';
import { showSaveToast } from '../../commun/message';
import { muet } from '../../commun/muet';
import { prefGet, prefSave, prefs } from '../../commun/preferences';
import { gardeAttente } from '../../commun/reglages-gardes';
import { etatVue } from '../../etat/etat-vue';
import {
  ombreSuivante,
  ombreVoisine,
  SHADOW_ETATS,
  SHADOW_NOMS,
} from '../../render/ombres/ombres-lune';
import { type BaseQualite, qualiteAuto } from '../../render/scene/qualite-auto';
import {
  indiceResolution,
  RES_ORDER,
  resolutionSuivante,
} from '../../render/scene/resolution-rendu';
import { shadowEtat } from '../../render/scene/scene';
import { installeTailleTextes, type TailleTextes } from './textes';

export const reglages = {
  /** Full screen is asked for when a game starts. */
  ENABLE_FS_ON_PLAY: true,
};

let _tailleTextes: TailleTextes | null = null;

/** Applies the stored text size. Once, before any screen shows. */
export function reglagesInstalle(): void {
  _tailleTextes = installeTailleTextes();
  document.addEventListener('fullscreenchange', _majBoutonPleinEcran);
}

/** Draws `v` of the screen's pixels along each side, and keeps that choice. */
export function choisitResolution(v: number): void {
  _regleALaMain({ resolution: v });
}

/**
 * What the player himself chose: automatic quality goes no higher. While it is off, the settings that
 * apply may be some that it had chosen, so his own stand apart.
 */
function _choixJoueur(): BaseQualite {
  const resolution = Number(prefGet('resolutionChoisie') ?? prefGet('renderScale') ?? 1);
  const ombres = Number(prefGet('ombresChoisies') ?? prefGet('shadowQ') ?? 2);
  return {
    resolution: RES_ORDER[indiceResolution(resolution)],
    ombres: SHADOW_ETATS.includes(ombres) ? ombres : 2,
  };
}

/** A choice by hand ends automatic quality and changes nothing else: all stays as the screen shows it. */
function _regleALaMain(change: Partial<BaseQualite>): void {
  const avant = { resolution: etatVue.RENDER_SCALE, ombres: shadowEtat() };
  const vu = { ...avant, ...change };
  const choix = _choixJoueur();
  // At the end of its gauge a setting stays as it was chosen, by whomever.
  if (vu.resolution !== avant.resolution) choix.resolution = vu.resolution;
  if (vu.ombres !== avant.ombres) choix.ombres = vu.ombres;
  qualiteAuto()?.base(vu);
  qualiteAuto()?.active(false);
  _retient(false, vu, choix);
}

/** Lets the game lower the picture when a descent runs slowly. */
function _regleSeule(): void {
  const choix = _choixJoueur();
  // On first: until it is, the full choice would apply.
  qualiteAuto()?.active(true);
  qualiteAuto()?.base(choix);
  _retient(true, choix, choix);
}

function _retient(auto: boolean, vu: BaseQualite, choix: BaseQualite): void {
  Object.assign(prefs, {
    qualiteAuto: auto,
    renderScale: vu.resolution,
    shadowQ: vu.ombres,
    resolutionChoisie: choix.resolution,
    ombresChoisies: choix.ombres,
  });
  prefSave();
  qualiteAuto()?.redimensionne(signatureQualite());
}

/** Changes with everything that a remembered quality level depends on. */
export function signatureQualite(): string {
  return JSON.stringify([
    REVISION,
    navigator.userAgent,
    innerWidth,
    innerHeight,
    devicePixelRatio,
    prefGet('renderScale') ?? 1,
    prefGet('shadowQ') ?? 2,
  ]);
}

const qualiteActive = (): boolean => qualiteAuto()?.etat().actif ?? false;

type Sens = -1 | 1;

/** What a settings line does: without a direction it takes the next value, wrapping. */
const LIGNES: Record<string, (dir?: Sens) => void> = {
  res(dir) {
    const i = indiceResolution(etatVue.RENDER_SCALE) + (dir ?? 0);
    const borne = clampv(i, 0, RES_ORDER.length - 1);
    choisitResolution(dir ? RES_ORDER[borne] : resolutionSuivante(etatVue.RENDER_SCALE));
  },
  textes: (dir) => _tailleTextes?.change(dir),
  shadows: (dir) => _regleALaMain({ ombres: dir ? ombreVoisine(dir) : ombreSuivante() }),
  qualiteAuto: (dir) => ((dir ? dir > 0 : !qualiteActive()) ? _regleSeule() : _regleALaMain({})),
};

/** Changes the setting of a line; false when the line has none. */
export function regleLigne(act: string, dir?: Sens): boolean {
  if (!Object.hasOwn(LIGNES, act)) return false;
  LIGNES[act](dir);
  if (!gardeAttente()) showSaveToast('Réglage non enregistré\u00a0: la place manque', false);
  renderSettingsLabels();
  return true;
}

/** Writes every settings line with its value. */
export function renderSettingsLabels(): void {
  const res = indiceResolution(etatVue.RENDER_SCALE);
  const pourcent = Math.round(etatVue.RENDER_SCALE * 100);
  ecrit('setResLabel', 'Résolution', _jauge(res, RES_ORDER.length), `${pourcent}\u00a0%`);
  ecrit('setTextesLabel', `Textes\u00a0: ${_tailleTextes?.pourcent() ?? 100}\u00a0%`);
  ecrit('setQualiteAutoLabel', `Qualité\u00a0: ${qualiteActive() ? 'automatique' : 'manuelle'}`);
  const ombres = shadowEtat();
  const cran = Math.max(0, SHADOW_ETATS.indexOf(ombres));
  const jauge = _jauge(cran, SHADOW_ETATS.length);
  ecrit('setShadowLabel', 'Qualité des ombres', jauge, SHADOW_NOMS[ombres] ?? '?');
}

function ecrit(id: string, ...morceaux: (string | Node)[]): void {
  const espaces = morceaux.flatMap((m) => [m, ' ']);
  document.getElementById(id)?.replaceChildren(fleche('back-96'), ...espaces, fleche('forward-96'));
}

function fleche(nom: string): HTMLImageElement {
  const img = new Image();
  img.src = `./assets/img/Icn/${nom}.png`;
  img.alt = '';
  img.className = 'setArrow';
  return img;
}

/** A row of `n` boxes, filled up to box `i`. */
function _jauge(i: number, n: number): HTMLElement {
  const jauge = document.createElement('span');
  jauge.className = 'jauge';
  for (let k = 0; k < n; k++) {
    const case_ = document.createElement('i');
    case_.className = k <= i ? 'jg on' : 'jg';
    jauge.append(case_);
  }
  return jauge;
}

/** In full screen too, Escape pauses the game; held down, it leaves full screen. */
function gardeEchap(): void {
  const { keyboard } = navigator as { keyboard?: { lock(touches: string[]): Promise<void> } };
  keyboard?.lock(['Escape']).catch(() => {});
}

export function toggleFullscreen(): void {
  if (!document.fullscreenElement) gardeEchap();
  const demande = document.fullscreenElement
    ? document.exitFullscreen()
    : document.documentElement.requestFullscreen?.();
  // A refusal is the browser's right; the game goes on in its window.
  demande?.catch(() => {});
}

/** Only within a click or a key press: browsers grant full screen to nothing else. */
export function enterFullscreenOnPlay(): void {
  if (!reglages.ENABLE_FS_ON_PLAY || document.fullscreenElement) return;
  try {
    toggleFullscreen();
  } catch (e) {
    muet(e, 'pleinEcran');
  }
}

function _majBoutonPleinEcran(): void {
  const bouton = document.getElementById('pauseFsBtn');
  if (!bouton) return;
  const plein = document.fullscreenElement !== null;
  const nom = plein ? 'Quitter le plein écran' : 'Plein écran';
  bouton.setAttribute('aria-label', nom);
  bouton.title = `${nom} (F · Y à la manette)`;
  bouton.classList.toggle('actif', plein);
}
