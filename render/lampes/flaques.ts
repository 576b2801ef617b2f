// Pools of lamp light on the snow.
import type { recObjet } from '../../world/objets/etat-objets';

/** Each image: pools far away are simplified. */
export function _flaquesLoinMaj(): void {}

/** Lays the pool of a street lamp again after it has moved. */
export function _majFlaqueLampadaire(_lampe: recObjet): void {}
