// What the quick-settings panel (F9) offers. Each setting is read again while the panel shows, and a
// setter may refuse.

import { arrondi } from '../commun/calcul';
import { reglages as reception } from '../effects/gerbe/neige-atterrissage';
import { modelePanacheRegle } from '../effects/gerbe/panache-modele';
import { etatJeu } from '../etat/etat-jeu';
import { etatVue } from '../etat/etat-vue';
import { reglages as contours, contoursColoresRegle } from '../render/scene/contours-colores';
import { reglages as vue } from '../render/scene/scene';
import { GRAVITE_ESSAIS, nomGravite } from '../ride/vol/ollie';
import { graviteEssai } from '../ride/vol/ollie-reglages';
import { G_SCALE } from '../ride/vol/saut';
import { G_SCALE_VOL } from '../ride/vol/vol';
import { togglePause } from '../ui/ecrans/pause-actions';
import { choisitResolution, renderSettingsLabels } from '../ui/ecrans/reglages';
import { sautHudRegle, reglages as sauts } from './bancs/sauts';
import { commandesLuge } from './commandes/commandes-luge';
import { etatPrune, ombrePruneRegle } from './commandes/commandes-lumiere';
import { toggleHideUI, uiHidden } from './outils-hud';
import { captureEcran } from './prises/captures';

/**
 * Setters get either kind whatever the setting, so they turn it into what they need with !! or
 * Number.
 */
type Valeur = number | boolean;

export interface ReglageRapide {
  key: string;
  label: string;
  /** Values by the names that the panel shows. */
  liste?: Record<string, number>;
  min?: number;
  max?: number;
  step?: number;
  get(): Valeur;
  set(v: Valeur): void;
}

/**
 * Spread into the settings that run from 0 to 1. A key written after the spread wins: renderScale
 * replaces `min` with 0.4 and keeps the rest.
 */
const part = { min: 0, max: 1, step: 0.05 };

/** Shows or hides the frame-rate box. */
export function compteurFps(on: boolean): void {
  // The switch is set even while there is no box to hide, so the choice isn't lost and `get` of
  // the fps setting reads it back.
  vue.ENABLE_FPS_HUD = on;
  if (etatVue.fpsStats) etatVue.fpsStats.dom.hidden = !on;
}

/**
 * The entries hold no values of their own: `get` reads the game's live state and `set` goes
 * through the function or switch that owns it. A value copied in here would go stale when
 * something else changes the setting.
 */
export const REGLAGES_RAPIDES: ReglageRapide[] = [
  {
    key: 'gravite',
    label: 'Gravite d essai',
    liste: Object.fromEntries(GRAVITE_ESSAIS.map((f) => [nomGravite(f), f])),
    // The factor in use is worked out from the two scales; rounding to two places removes the
    // small remainders of the division, which would keep it from equalling a value of `liste`.
    get: () => arrondi(G_SCALE_VOL / G_SCALE, 2),
    set: (v) => console.log('🌍', graviteEssai(v)),
  },
  {
    key: 'sautHud',
    label: 'Panneau des sauts',
    get: () => sauts.ENABLE_SAUT_HUD,
    set: (v) => sautHudRegle(!!v),
  },
  // Tracks in relief are gone for good: the box unticks itself.
  { key: 'traceRelief', label: 'Relief des traces', get: () => false, set: () => {} },
  {
    key: 'receptionParticules',
    label: 'Neige à la réception',
    get: () => reception.ENABLE_RECEPTION_PARTICULES,
    set(v) {
      reception.ENABLE_RECEPTION_PARTICULES = !!v;
    },
  },
  {
    key: 'ombrePrune',
    label: 'Ombres prune',
    get: () => etatPrune().actif,
    // ombrePruneRegle takes a boolean here and a number for the strength below, so the conversion
    // keeps the two uses apart.
    set: (v) => void ombrePruneRegle(!!v),
  },
  {
    key: 'ombrePruneIntensite',
    label: 'Intensite ombres',
    ...part,
    get: () => etatPrune().intensite,
    set: (v) => void ombrePruneRegle(Number(v)),
  },
  {
    key: 'modelePanache',
    label: 'Volume panaches',
    // Called without an argument, modelePanacheRegle only reports the present state; with an
    // object it changes the field that is given.
    get: () => modelePanacheRegle().actif,
    set: (v) => console.log('❄️', modelePanacheRegle({ actif: !!v })),
  },
  {
    key: 'modelePanacheIntensite',
    label: 'Force panaches',
    ...part,
    get: () => arrondi(modelePanacheRegle().intensite, 2),
    set: (v) => console.log('❄️', modelePanacheRegle({ intensite: Number(v) })),
  },
  {
    key: 'contoursColores',
    label: 'Contours colores',
    get: () => contours.ENABLE_CONTOURS_COLORES,
    // This one answers with a promise, so the result is logged when it settles, after `set` has
    // returned.
    set: (v) => void contoursColoresRegle({ actif: !!v }).then((r) => console.log('🖍️', r)),
  },
  {
    key: 'contoursEpaisseur',
    label: 'Epaisseur contours',
    min: 0,
    max: 4,
    step: 0.1,
    get: () => arrondi(contours.CONTOURS_COLORES_EPAISSEUR, 1),
    set: (v) => void contoursColoresRegle({ epaisseur: Number(v) }),
  },
  {
    key: 'contoursIntensite',
    label: 'Intensite contours',
    ...part,
    get: () => arrondi(contours.CONTOURS_COLORES_INTENSITE, 2),
    set: (v) => void contoursColoresRegle({ intensite: Number(v) }),
  },
  {
    key: 'fps',
    label: 'Compteur FPS',
    get: () => vue.ENABLE_FPS_HUD,
    set: (v) => compteurFps(!!v),
  },
  {
    key: 'renderScale',
    label: 'Resolution rendu',
    ...part,
    min: 0.4,
    get: () => arrondi(etatVue.RENDER_SCALE, 2),
    set(v) {
      choisitResolution(Number(v));
      // Comes after the choice, so that the labels are written with the new resolution.
      renderSettingsLabels();
    },
  },
  {
    key: 'pause',
    label: 'Pause',
    get: () => etatJeu.paused,
    set(v) {
      // togglePause only flips, so it is called just when the wanted state differs: asking for a
      // pause while paused would otherwise resume the game. Outside a run nothing happens.
      if (etatJeu.playing && etatJeu.paused !== !!v) togglePause();
    },
  },
  {
    key: 'uiHidden',
    label: 'Interface cachee',
    get: uiHidden,
    set(v) {
      // The same guard as for the pause, because toggleHideUI flips too.
      if (uiHidden() !== !!v) toggleHideUI();
    },
  },
];

export const ACTIONS_RAPIDES = [
  { title: 'Etat console', run: () => console.log('[état]', commandesLuge.state()) },
  { title: 'Capture ecran', run: captureEcran },
];
