// Snow cannons beside the pistes.
import type { TracePiste } from '../pistes/pistes';

/** Stands the cannons, with what they stop and the snow that they blow. Neutral: no cannon. */
export function construireCanons(_pistes: readonly TracePiste[]): void {}
