// Long work in pieces: between two of them the page draws, hears keys and lives on.

/** Longest time in ms that pieces may hold the page together. */
const SOUFFLE_MS = 40;
let depuis = 0;

/** Awaited between two pieces. Where nobody looks, nobody waits: timers of hidden pages take a second. */
export async function souffle(): Promise<void> {
  if (typeof document === 'undefined' || document.hidden) return;
  if (performance.now() - depuis < SOUFFLE_MS) return;
  await new Promise((suite) => setTimeout(suite));
  depuis = performance.now();
}
