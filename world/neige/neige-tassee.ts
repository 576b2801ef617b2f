// Trampled snow.

/** Is the snow trampled here? Nobody has walked yet. */
export function _surPietine(_u: number, _v: number): boolean {
  return false;
}
