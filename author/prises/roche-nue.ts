// Tunes the bare rock of steep ground while one looks at it.
import { worldMeters } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { ROCHE_BORD_DEFAUT } from '../../world/hors-jeu/roche-bord';
import { type Commandes, comme, mot, oui, prend } from '../prend';

/** Its state, settings to change, 'carte' to measure the ground anew, or 'points' to find its edge. */
async function rocheBord(o?: boolean | Record<string, unknown> | 'carte' | 'points') {
  const roche = await import('../../world/hors-jeu/roche-bord');
  const { snowMat } = etatVue;
  if (o === 'carte') return roche.rocheBordMesure();
  if (o === 'points') return roche.rocheBordPoints(snowMat, hDessine, worldMeters);
  return o === undefined ? roche.sondeRocheBord(snowMat) : roche.regleRocheBord(snowMat, o);
}

export const commandes = {
  rocheBord: prend([[oui], [mot('carte', 'points')], [comme(ROCHE_BORD_DEFAUT)]], rocheBord),
} satisfies Commandes;
