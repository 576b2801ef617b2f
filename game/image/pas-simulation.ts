// What one simulation step of 1/60 s does, in order.
import { journalPas } from '../../author/bancs/journal-luge';
import { wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { essai } from '../../commun/essai';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, PAS_S } from '../../etat/etat-luge';
import { horlogeCoursePas } from '../../modes/courses/course-chrono';
import { crMaj } from '../../modes/courses/course-jeu';
import { traceNote } from '../../modes/courses/fantomes';
import { termineDescente } from '../../modes/descentes/arrivee';
import { chronoMaj } from '../../modes/descentes/porte-depart';
import { etoilesPas } from '../../modes/progres/etoiles-ramassage';
import { brumePas } from '../../render/ciel/bancs-brume';
import { solKickU } from '../../ride/appuis/sol-jouable';
import { obstaclesPas } from '../../ride/chocs/choc';
import { gapMaj } from '../../ride/figures/gap-balayage';
import { slideMaj } from '../../ride/figures/glisse-rail';
import { reglages as reglagesRail } from '../../ride/figures/rails';
import { emportPas } from '../../ride/glisse/emport';
import {
  anneauFranchi,
  bordCarte,
  cheminRetenu,
  horloges,
  rayonRetenu,
} from '../../ride/glisse/parcours-luge';
import { physics } from '../../ride/glisse/physique-lugeur';
import { vstep } from '../../ride/vol/pas-vertical';
import { sortieAppui } from '../../ride/vol/sortie-appui';
import { plaquesPas } from '../../world/avalanches/avalanches';
import { croixPas } from '../../world/mobilier/croix-chute';
import { jalonsPas } from '../../world/mobilier/jalons-chute';
import { joue, type Ligne } from './liste';

const PAS: Ligne[] = [
  { nom: 'pas:glisse', fait: physics },
  // What the sled meets on its way: the path of this step from `prevU`, `prevV` to `rx`, `rz`.
  { nom: 'pas:obstacles', fait: obstaclesPas },
  { nom: 'pas:jalons', joueur: true, si: () => drapeaux.ENABLE_JALONS, fait: jalonsPas },
  { nom: 'pas:croix', joueur: true, si: () => drapeaux.ENABLE_CROIX_INTERDIT, fait: croixPas },
  { nom: 'pas:plaques', joueur: true, si: () => drapeaux.ENABLE_AVALANCHE, fait: plaquesPas },
  { nom: 'pas:franchis', fait: gapMaj },
  { nom: 'pas:sortie-appui', fait: sortieAppui },
  { nom: 'pas:emport', fait: emportPas },
  { nom: 'pas:chemin', fait: cheminRetenu },
  // From here on only the new place is known.
  { nom: 'pas:bord', fait: bordCarte },
  { nom: 'pas:brume', fait: (dt) => brumePas(dt, etatLuge.rx, etatLuge.rz) },
  { nom: 'pas:horloges', fait: () => horloges(etatDescente.chrono) },
  { nom: 'pas:horloge-course', fait: horlogeCoursePas },
  // Lines that time a run: each step asks for them, so that no image can be too long for a true time.
  { nom: 'pas:porte-depart', joueur: true, fait: chronoMaj },
  { nom: 'pas:course', joueur: true, fait: () => crMaj(wX(etatLuge.rx), wZ(etatLuge.rz)) },
  { nom: 'pas:arrivee', joueur: true, si: anneauFranchi, fait: termineDescente },
  { nom: 'pas:rayon', fait: rayonRetenu },
  { nom: 'pas:trace', joueur: true, fait: traceNote },
  { nom: 'pas:etoiles', joueur: true, si: () => !etatJeu.arriveeOuverte, fait: etoilesPas },
  // It follows the ground of that place, flies over it or lands. A rail then takes it from both.
  { nom: 'pas:vertical', fait: () => vstep(solKickU(etatLuge.rx, etatLuge.rz)) },
  { nom: 'pas:rail', si: () => reglagesRail.ENABLE_SLIDE, fait: slideMaj },
  { nom: 'pas:journal', fait: journalPas },
];

/** Plays one step. */
export function pasSimulation(): void {
  joue(PAS, PAS_S);
}

/** The same step for benches and tests, which must hear of a failure. */
export function pasEssai(): void {
  essai.entend = true;
  try {
    pasSimulation();
  } finally {
    essai.entend = false;
  }
}
