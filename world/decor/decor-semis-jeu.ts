// Seeded decor that needs the running game: its ground, its scene, its models.
import { hU } from '../../terrain/hauteurs/elevation';
import { _buildPierres, _buildSapinsInstancies } from './decor-gabarits';
import { genPlacements, SEMIS_PIERRES, SEMIS_SAPINS } from './decor-semis';
import { foretCoupe, foretPlacements } from './foret-peinte';
import { _genFrontSapins } from './sapins-village';

/** Seeds the firs of the slopes, the painted woods, and the groves beyond the foot. */
export function semeSapins(): void {
  _buildSapinsInstancies(genPlacements(SEMIS_SAPINS, hU).filter((p) => !foretCoupe(p.u, p.v)));
  _buildSapinsInstancies(foretPlacements(4, 9, 4242));
  _buildSapinsInstancies(_genFrontSapins());
}

/** Lays the boulders of the slopes. */
export function semePierres(): void {
  _buildPierres(genPlacements(SEMIS_PIERRES, hU));
}
