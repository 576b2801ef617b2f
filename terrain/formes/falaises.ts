// Ground cut down where rock faces stand. Switched off.

export const ENABLE_FALAISES = false;

export function falaisesSol(h: number, _u: number, _v: number, _metres: number): number {
  return h;
}
