// Connects every screen with keys, mouse and gamepad.
import { dialogueCourseInstalle } from '../../modes/courses/dialogue-course';
import { _sizeInkLayer } from '../../modes/descentes/encre';
import { panneauArriveeInstalle } from '../../modes/descentes/panneau-arrivee';
import { partiesInstalle } from '../../modes/progres/parties';
import { manetteInstalle } from '../commandes/manette-menus';
import { raccourcisInstalle } from '../commandes/raccourcis';
import { partiesEcranInstalle } from './ecran-parties';
import { pauseInstalle } from './pause-actions';
import { pointeurInstalle } from './pointeur';
import { quitterInstalle } from './quitter';
import { reglagesInstalle } from './reglages';
import { _refreshTitleContinue } from './titre';

/**
 * Once, before the loading starts: the page's elements must stand. Windows that lie in front
 * come first, so that they hear keys before what is beneath.
 */
export function ecransInstalle(): void {
  reglagesInstalle();
  partiesInstalle({ _refreshTitleContinue });
  dialogueCourseInstalle();
  panneauArriveeInstalle();
  partiesEcranInstalle();
  quitterInstalle();
  raccourcisInstalle();
  pauseInstalle();
  pointeurInstalle();
  manetteInstalle();
  window.addEventListener('resize', _sizeInkLayer);
}
