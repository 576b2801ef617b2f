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

/** Creates the light. Call it before shaders are compiled: their number of lights is fixed. */
export function _lpxInit(): void {}

export function _lpxMaj(_dt: number): void {}
