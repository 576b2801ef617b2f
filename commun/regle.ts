// Settings that a console or a bench changes while the game runs.

const memeType = (a: unknown, b: unknown): boolean =>
  typeof a === typeof b && Array.isArray(a) === Array.isArray(b) && !Number.isNaN(b);

/**
 * Copies into `reglages` what `o` holds for it, and gives `reglages`. Unknown keys, other types
 * than the setting has, and NaN are ignored. `cles` are the only keys to take, where not all may be
 * changed.
 */
export function regle<T extends object>(
  reglages: T,
  o: unknown,
  cles: readonly (keyof T)[] = Object.keys(reglages) as (keyof T)[],
): T {
  const donnees = Object(o) as T;
  for (const cle of cles) {
    if (Object.hasOwn(donnees, cle) && memeType(reglages[cle], donnees[cle])) {
      reglages[cle] = donnees[cle];
    }
  }
  return reglages;
}
