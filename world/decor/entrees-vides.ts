// Decor of the bare ground that has a place in the game and nothing in it yet: mounds cut by the
// wind, powder that creeps over the snow, a lip of snow along rock.

/** Once, with the decor. Neutral: no mound. */
export function buildMonticules(): void {}

/** Once, with the decor. Neutral: no lip. */
export function buildRocheRuban(): void {}

/** Once, with the decor. Neutral: no powder creeps. */
export function buildPoudreuseSol(): void {}

/** Each image. Neutral: no mound. */
export function updateMonticules(): void {}

/** Each image. Neutral: no powder creeps. */
export function updatePoudreuseSol(): void {}

/** At a new descent, flattened mounds stand again. Neutral: no mound. */
export function resetMonticules(): void {}
