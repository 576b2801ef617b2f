// Seeded decor that needs the running game: its ground, its scene, its models.
import { hU } from '../../terrain/hauteurs/elevation';
import { buildSideWinterTree } from './builders';
import { buildInstancedDecor } from './decor-instancie';
import { genPlacements, SEMIS_SAPINS } from './decor-semis';

/** Seeds the firs of the slopes. Call it once the nature models have settled. */
export function semeSapins(): void {
  buildInstancedDecor(() => buildSideWinterTree(), 1, genPlacements(SEMIS_SAPINS, hU), true);
}
