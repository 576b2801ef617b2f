// Lets the automatic quality act on the picture, within the player's own choices.
import { prefGet } from '../../commun/preferences';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { applyShadowEtat, ombresConnues, ombresOubliees } from '../../render/ombres/ombres-lune';
import {
  creeQualiteAuto,
  type ProfilQualite,
  qualiteAutoPose,
} from '../../render/scene/qualite-auto';
import { applyRenderScale } from '../../render/scene/resolution-rendu';
import { shadowEtat } from '../../render/scene/scene';
import { signatureQualite } from '../../ui/ecrans/reglages';
import { prepareOmbres } from './ombres-tardives';
import type { MoteurRendu } from './rendu-moteur';

function applique({ resolution, ombres, flocons }: ProfilQualite): void {
  if (resolution !== etatVue.RENDER_SCALE) {
    etatVue.RENDER_SCALE = resolution;
    applyRenderScale();
  }
  // What must be compiled first waits until the player stops.
  const possible = ombres < 0 || ombresConnues() || etatJeu.paused;
  if (ombres !== shadowEtat() && possible) applyShadowEtat(ombres, false);
  etatVue.qualiteFlocons = flocons;
}

/** Once, when the player's resolution and shadows apply, if no back end was asked for by name. */
export function qualiteInstalle({ demande, leger }: MoteurRendu): void {
  const qualite = creeQualiteAuto({
    base: { resolution: etatVue.RENDER_SCALE, ombres: shadowEtat() },
    actif: demande === 'auto' && prefGet('qualiteAuto') !== false,
    leger,
    signature: signatureQualite(),
    // Reached at each use: a browser may refuse it altogether.
    stockage: {
      getItem: (cle) => localStorage.getItem(cle),
      setItem: (cle, texte) => localStorage.setItem(cle, texte),
    },
    applique,
  });
  qualiteAutoPose(qualite);
  if (leger && shadowEtat() < 0) ombresOubliees(() => void prepareOmbres());
  window.addEventListener('resize', () => qualite.redimensionne(signatureQualite()));
  Object.assign(globalThis, { __QUALITE_AUTO: qualite.etat });
}
