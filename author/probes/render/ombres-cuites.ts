// What baked shadows spare the graphics card.
import { moonLight } from '../../../render/ciel/lumiere-nuit';
import { _ombreStatiquesRetire } from '../../../render/ombres-cuites/ombres-statiques';
import { _otU } from '../../../render/ombres-cuites/ombres-tuiles';
import { _bancAB, type Etat } from './banc-cout';

/** Draws the same image with the shadows of trees and stones baked, and with live ones. */
function ombresCout() {
  const etat = (nom: string, cuites: boolean): Etat => [
    nom,
    () => {
      _ombreStatiquesRetire(cuites);
      moonLight.shadow.needsUpdate = true;
    },
  ];
  const mesures = _bancAB([etat('cuites', true), etat('vives', false)], 1, 1);
  _ombreStatiquesRetire(_otU.part.value.y > 0);
  return mesures;
}

export const commandes = { ombresCout };
