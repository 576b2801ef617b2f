// Bumps and hollows made by hand, and what lies flat under placed buildings.

/** One dab: centre and radius in metres from the summit, `str` its height in metres. */
export interface Sculpt {
  wx: number;
  wz: number;
  r2: number;
  str: number;
  u: number;
  v: number;
  r: number;
}

export const SCULPTS: Sculpt[] = [];

export function loadSculpts(): void {}

export function saveSculpts(): void {}

export function sculptAt(_u: number, _v: number): number {
  return 0;
}

/** Last word on a height: pads under buildings, never below 0. */
export function _padsSur(h: number, _dx: number, _dy: number): number {
  return h > 0 ? h : 0;
}
