// One light that stands at the lamp nearest to the rider.

export interface SourcePassage {
  x: number;
  y: number;
  z: number;
  teinte: number;
  force: number;
}

/** Whoever builds a lamp adds it here. */
export const _lpxSources: SourcePassage[] = [];

/** Each image: the light goes to the lamp nearest to the rider. Neutral: no such light shines. */
export function _lpxMaj(_dt: number): void {}
