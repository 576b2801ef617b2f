// Lamps that follow the rider on the pumptrack. None stands yet.

/** Each image; the rider is at x, z in metres. Neutral: no lamp. */
export function majPumptrackLumiere(_dt: number, _x: number, _z: number): void {}
