// Templates of seeded decor.
import { buildSideWinterTree } from './builders';
import { buildInstancedDecor } from './decor-instancie';
import type { placement } from './decor-semis';

/** Stands trees on the mountain. Every seeded tree passes here, once the nature models have settled. */
export function _buildSapinsInstancies(arbres: placement[]): void {
  buildInstancedDecor(() => buildSideWinterTree(), 1, arbres, true);
}
