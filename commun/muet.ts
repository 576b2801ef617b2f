// One voice for every failure that the game can live through: it counts them by place,
// keeps the first details and warns once, so that a guard that fails sixty times a second
// cannot flood the console.

interface Silence {
  n: number;
  message: string;
  premiere: string;
  pile: string;
}

/** Off, failures are still counted but nothing reaches the console. */
export let ENABLE_CATCH_VOIX = true;

const sites = new Map<string, Silence>();

function texteDe(e: unknown): string {
  const message = (e as { message?: unknown } | null | undefined)?.message;
  return String(message ?? e);
}

/** Records a failure caught at `site`, a label that never changes. Never throws. */
export function muet(e: unknown, site: string): void {
  try {
    const connu = sites.get(site);
    const message = texteDe(e);
    if (connu) {
      connu.n += 1;
      connu.message = message;
      return;
    }
    const pile = String((e as { stack?: unknown } | null | undefined)?.stack ?? '').split('\n');
    sites.set(site, {
      n: 1,
      message,
      premiere: new Date().toISOString(),
      pile: pile.slice(0, 4).join('\n'),
    });
    if (ENABLE_CATCH_VOIX) {
      const suite = pile.slice(1, 3).join('\n');
      console.warn(`🔇 catch muet ${site} :`, message, suite ? `\n${suite}` : '');
    }
  } catch {
    // A reporter that throws inside a guard would undo what the guard is for.
  }
}

/** Every place that has failed, the noisiest first. */
export function muetSites(): (Silence & { site: string })[] {
  return [...sites].map(([site, s]) => ({ site, ...s })).sort((a, b) => b.n - a.n);
}

export function muetReset(): void {
  sites.clear();
}

export function setCatchVoix(v: unknown): void {
  ENABLE_CATCH_VOIX = !!v;
}
