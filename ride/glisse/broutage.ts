// An edge that is loaded to just before its limit judders: clicks, and a little snow each time.
import { playCarreBroutage } from '../../audio/sons-luge';
import { duPas } from '../../commun/essai';
import { emitSnowSpray } from '../../effects/gerbe/gerbe-jeu';
import { etatLuge, PAS_S } from '../../etat/etat-luge';
import { pasLuge } from './pas-luge';
import { broutageEtat } from './sensations-luge';

export const reglages = { ENABLE_BROUTAGE_CARRE: true };

const _broutage = duPas({ phase: 0, intensite: 0 });

/** After the steering, which says how much the turn asks of the edge. */
export function broutagePas(): void {
  if (!reglages.ENABLE_BROUTAGE_CARRE) {
    _broutage.intensite = 0;
    return;
  }
  const { rtBite, rtSkid, carveLean } = etatLuge;
  if (!broutageEtat(_broutage, pasLuge.charge, rtBite, rtSkid, pasLuge.vMS, PAS_S)) return;
  const force = _broutage.intensite;
  const cote = Math.sign(carveLean) || 1;
  playCarreBroutage(force, cote);
  emitSnowSpray(cote, 0.1 + 0.22 * force, 0.1 + 0.16 * force, 0.045);
}
