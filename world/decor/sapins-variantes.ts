// Fir or beech? One tree in three is a beech, and the same one at every start.

/** Nature model of the beech. */
export const HETRE_TEST_KEY = 'HetreTest';
export const SAPIN_VARIANTE_COUNT = 2;

/** Models that a tree of a variant is copied from; `sapins` are those of the fir. */
export function sapinClesVariante(variante: number, sapins: readonly string[]): readonly string[] {
  return variante === 1 ? [HETRE_TEST_KEY] : sapins;
}

/** Variant of a seeded tree, by its rank in its list. */
export function sapinVarianteIndex(rang: number): number {
  return rang % 3 === 2 ? 1 : 0;
}

const millionieme = (t: number): number => Math.round(t * 1e6) || 0;

/** Variant of a tree that a hand placed, by its place: its rank changes with each edit. */
export function sapinVariantePosee(u: number, v: number): number {
  const x = millionieme(u);
  const z = millionieme(v);
  const h = Math.imul(x ^ (z >>> 1), 0x45d9f3b) ^ Math.imul(z ^ (x >>> 1), 0x119de1f3);
  return (h >>> 0) % 3 === 0 ? 1 : 0;
}
