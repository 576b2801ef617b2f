// Is this point groomed, or on a piste? The mountain has no piste yet: all snow is powder.

/** Groomed share of the snow, 0 to 1. */
export function _dameeAt(_u: number, _v: number): number {
  return 0;
}

export function _dansDamee(_u: number, _v: number): boolean {
  return false;
}

/** Within the clear band around a piste, where nothing is planted. */
export function _surPiste(_u: number, _v: number): boolean {
  return false;
}
