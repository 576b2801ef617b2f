// Snow clods that fly, roll and lie.

export function updateMottesBlocs(_dt: number): void {}
