// Reads what an earlier run or an author left in the key-value store about the ground. Workshops
// and tests run without a page, hence without a store.

/** The value stored under `cle`, or undefined when there is none that can be read. */
export function litStocke(cle: string): unknown {
  try {
    if (typeof document === 'undefined') return undefined;
    return JSON.parse(localStorage.getItem(cle) ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}
