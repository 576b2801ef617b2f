// Snow clods that fly, roll and lie.

/** Neutral: no clod. */
export function updateMottesBlocs(_dt: number): void {}
