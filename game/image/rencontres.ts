// What the sled meets at its new place: the last part of `physics`, in order.

import { drapeaux } from '../../commun/drapeaux';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, PAS_S } from '../../etat/etat-luge';
import { traceNote } from '../../modes/courses/fantomes';
import { termineDescente } from '../../modes/descentes/arrivee';
import { etoilesPas } from '../../modes/progres/etoiles-ramassage';
import { brumePas } from '../../render/ciel/bancs-brume';
import { obstaclesPas } from '../../ride/chocs/choc';
import { _gapMaj } from '../../ride/figures/gap-balayage';
import { emportPas } from '../../ride/glisse/emport';
import {
  anneauFranchi,
  bordCarte,
  cheminRetenu,
  horloges,
  rayonRetenu,
} from '../../ride/glisse/parcours-luge';
import { sortieAppui } from '../../ride/vol/sortie-appui';
import { plaquesPas } from '../../world/avalanches/avalanches';
import { croixPas } from '../../world/mobilier/croix-chute';
import { jalonsPas } from '../../world/mobilier/jalons-chute';
import { joue, type Ligne } from './liste';

/**
 * The order of the lines is part of the rules: those that need the whole path of the step come
 * before `bordCarte`, and a line moved across that border would work from other data. Conditions
 * and places are given as functions, so they are read when a line is played and not when this list
 * is built; `brumePas`, for example, gets the `rx` and `rz` that the lines above it have left.
 * `anneauFranchi` is asked before `rayonRetenu` has its turn in the same step.
 */
const RENCONTRES: Ligne[] = [
  // What looks along the path of this step, from `_prevU`, `_prevV` to `rx`, `rz`.
  { nom: 'pas:obstacles', fait: obstaclesPas },
  { nom: 'pas:jalons', joueur: true, si: () => drapeaux.ENABLE_JALONS, fait: jalonsPas },
  { nom: 'pas:croix', joueur: true, si: () => drapeaux.ENABLE_CROIX_INTERDIT, fait: croixPas },
  { nom: 'pas:plaques', joueur: true, si: () => drapeaux.ENABLE_AVALANCHE, fait: plaquesPas },
  { nom: 'pas:franchis', fait: _gapMaj },
  { nom: 'pas:sortie-appui', fait: sortieAppui },
  { nom: 'pas:emport', fait: emportPas },
  { nom: 'pas:chemin', fait: cheminRetenu },
  // From here on only the new place is known.
  { nom: 'pas:bord', fait: bordCarte },
  { nom: 'pas:brume', fait: (dt) => brumePas(dt, etatLuge.rx, etatLuge.rz) },
  { nom: 'pas:horloges', fait: () => horloges(etatDescente._chrono) },
  { nom: 'pas:arrivee', joueur: true, si: anneauFranchi, fait: termineDescente },
  { nom: 'pas:rayon', fait: rayonRetenu },
  { nom: 'pas:trace', joueur: true, fait: traceNote },
  { nom: 'pas:etoiles', joueur: true, si: () => !etatJeu.arriveeOuverte, fait: etoilesPas },
];

/**
 * Hands on the fixed length `PAS_S`, never the measured length of an image, so one call stands for
 * exactly one step.
 */
export const rencontres = (): void => joue(RENCONTRES, PAS_S);
