// What one simulation step of 1/60 s does, in order.
import { essai } from '../../commun/essai';
import { etatLuge, PAS_S } from '../../etat/etat-luge';
import { solKickU } from '../../ride/appuis/sol-jouable';
import { _slideMaj } from '../../ride/figures/glisse-rail';
import { reglages as reglagesRail } from '../../ride/figures/rails';
import { physics } from '../../ride/glisse/physique-lugeur';
import { vstep } from '../../ride/vol/pas-vertical';
import { joue, type Ligne } from './liste';

const PAS: Ligne[] = [
  { nom: 'pas:glisse', fait: physics },
  {
    nom: 'pas:vertical',
    fait: () => vstep(solKickU(etatLuge.rx, etatLuge.rz)),
  },
  { nom: 'pas:rail', si: () => reglagesRail.ENABLE_SLIDE, fait: _slideMaj },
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
