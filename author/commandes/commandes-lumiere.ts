// Console commands for light and sky.
import { etatJeu } from '../../commun/etat-jeu';
import { contreJourRegle, filLuneRegle } from '../../render/ciel/fil-lune';
import { appliqueModeJour } from '../../render/ciel/mode-jour';
import { contoursColoresRegle } from '../../render/scene/contours-colores';
import { effetsNeigeRegle, setRimNeige } from '../../world/neige/effets-neige';

/** Day (true), night (false), or the other one. */
function jour(on = !etatJeu.ENABLE_MODE_JOUR): string {
  appliqueModeJour(on);
  return on ? 'jour' : 'nuit';
}

export const commandes = {
  jour,
  contoursColores: contoursColoresRegle,
  contreJourRegle,
  filLune: filLuneRegle,
  effetsNeigeRegle,
  rimNeige: setRimNeige,
};
