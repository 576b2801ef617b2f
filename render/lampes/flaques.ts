// Pools of lamp light on the snow.
import type { recObjet } from '../../world/objets/etat-objets';

/** Each image: pools far away are simplified. Neutral: no pool. */
export function _flaquesLoinMaj(): void {}

/** Lays the pool of a street lamp again after it has moved. Neutral: no pool. */
export function _majFlaqueLampadaire(_lampe: recObjet): void {}
