// The rider's shadow under lamps and windows.

export function ombreReverbereMaj(): void {}
