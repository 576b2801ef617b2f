// Lamps that follow the rider on the pumptrack. None stands yet.
import type { TracePiste } from '../pistes/pistes';

/** Neutral: no lamp. */
export async function construirePumptrackLumiere(_pistes: readonly TracePiste[]): Promise<void> {}

/** Each image; the rider is at x, z in metres. Neutral: no lamp. */
export function majPumptrackLumiere(_dt: number, _x: number, _z: number): void {}
