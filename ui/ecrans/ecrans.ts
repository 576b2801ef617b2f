// Every screen, and what connects them with keys, mouse and gamepad.

import { type Ecran, ecransPose } from '../../commandes/devant';
import { ecranQuestion } from '../../modes/courses/dialogue-course';
import { sizeInkLayer } from '../../modes/descentes/encre';
import { ecranArrivee } from '../../modes/descentes/panneau-arrivee';
import { partiesInstalle } from '../../modes/progres/parties';
import { ecranCarte } from '../carte/carte-jeu';
import { ecranClavier } from './clavier-manette';
import { doubleClicInstalle } from './double-clic';
import { ecranParties } from './ecran-parties';
import { manetteInstalle } from './manette-menus';
import { ecranPanne } from './panne';
import { ecranAide, ecranStatistiques } from './panneaux-aide';
import { ecranJeu } from './pause-actions';
import { ecranPersonnalisation } from './personnalisation';
import { pointeurInstalle } from './pointeur';
import { ecranQuitter } from './quitter';
import { raccourcisInstalle } from './raccourcis';
import { reglagesInstalle } from './reglages';
import { ecranTitre, refreshTitleContinue } from './titre';

/** Foremost first: the first that is open hears keys and gamepad. */
const ECRANS: readonly Ecran[] = [
  ecranPanne,
  ecranClavier,
  ecranParties,
  ecranAide,
  ecranArrivee,
  ecranQuestion,
  ecranQuitter,
  ecranPersonnalisation,
  ecranStatistiques,
  ecranCarte,
  ecranJeu,
  ecranTitre,
];

/** Once, before the loading starts: the page's elements must stand. */
export function ecransInstalle(): void {
  doubleClicInstalle();
  ecransPose(ECRANS);
  reglagesInstalle();
  partiesInstalle({ refreshTitleContinue });
  raccourcisInstalle();
  pointeurInstalle();
  manetteInstalle();
  window.addEventListener('resize', sizeInkLayer);
}
