// What each feature costs in an image: processor time and memory, told by the file that the frame
// loop calls. Times are those of the page's own thread, so other work on the machine hardly shows.
import { readdirSync, readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import type { CDPSession, Page } from 'playwright-core';

interface Cadre {
  functionName: string;
  url: string;
  lineNumber: number;
  columnNumber: number;
}

const BUILD = 'en-ligne/build/';

/** Says where the game's functions were written, as `file:line`; '' for the browser's own. */
function origines(): (c: Cadre) => string {
  const cartes = new Map<string, SourceMap>();
  // Read at once: the next build may come before the measure is over.
  for (const carte of readdirSync(BUILD).filter((f) => f.endsWith('.js.map'))) {
    cartes.set(carte.slice(0, -4), new SourceMap(JSON.parse(readFileSync(BUILD + carte, 'utf8'))));
  }
  return ({ url, lineNumber, columnNumber }) => {
    const ou = cartes.get(url.split('/').at(-1)!)?.findEntry(lineNumber, columnNumber);
    if (!ou || !('originalSource' in ou)) return '';
    return `${ou.originalSource.replace(/^(\.\.\/)+/, '')}:${ou.originalLine + 1}`;
  };
}

/** Frame loop, shared helpers and libraries: who calls them, or is called, is what costs. */
const PASSE = /^(game|commun|node_modules)\//;
/** Stands for what no feature's file called: the renderer, and the browser itself. */
const RESTE = '—';

interface Noeud<T> {
  callFrame: Cadre;
  children?: T[];
}

/**
 * Gives every node of a call tree to the first file of a feature on the way to it, or, in files whose
 * name holds `detail`, to the function that did the work.
 */
function parcours<T extends Noeud<T>>(
  racine: T,
  de: (c: Cadre) => string,
  detail: string,
  compte: (n: T, ou: string) => void,
): void {
  const visite = (n: T, dans: string): void => {
    const source = de(n.callFrame);
    const [fichier] = source.split(':');
    const ici = dans || (PASSE.test(fichier) ? '' : fichier);
    const precis = detail && (ici || RESTE).includes(detail);
    compte(n, precis ? `${ici || RESTE} > ${source || n.callFrame.functionName}` : ici || RESTE);
    for (const enfant of n.children ?? []) visite(enfant, ici);
  };
  visite(racine, '');
}

export interface Cout {
  /** Processor time in ms, and memory taken in bytes, of one image. */
  ms: number;
  octets: number;
}

interface Appel extends Noeud<Appel> {
  vus: number;
}

async function tempsFil(cdp: CDPSession): Promise<number> {
  const { metrics } = await cdp.send('Performance.getMetrics');
  return metrics.find((m) => m.name === 'TaskDuration')!.value * 1000;
}

/** Lives through `images` images by `vit`, twice, and says what each file has cost. */
export async function profile(
  page: Page,
  images: number,
  vit: () => Promise<unknown>,
  detail = '',
): Promise<Map<string, Cout>> {
  const de = origines();
  const couts = new Map<string, Cout>();
  const cout = (fichier: string): Cout => {
    if (!couts.has(fichier)) couts.set(fichier, { ms: 0, octets: 0 });
    return couts.get(fichier)!;
  };
  const cdp = await page.context().newCDPSession(page);

  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' });
  await cdp.send('Profiler.enable');
  await cdp.send('Profiler.setSamplingInterval', { interval: 200 });
  const debut = await tempsFil(cdp);
  await cdp.send('Profiler.start');
  await vit();
  const { profile } = await cdp.send('Profiler.stop');
  const fil = (await tempsFil(cdp)) - debut;
  const vus = new Map<number, number>();
  for (const id of profile.samples ?? []) vus.set(id, (vus.get(id) ?? 0) + 1);
  const appels = new Map<number, Appel>();
  let total = 0;
  for (const n of profile.nodes) {
    const repos = /^\((idle|program)\)$/.test(n.callFrame.functionName);
    const fois = repos ? 0 : (vus.get(n.id) ?? 0);
    total += fois;
    appels.set(n.id, { callFrame: n.callFrame, children: [], vus: fois });
  }
  for (const n of profile.nodes) {
    for (const id of n.children ?? []) appels.get(n.id)!.children!.push(appels.get(id)!);
  }
  parcours(appels.get(profile.nodes[0].id)!, de, detail, (n, fichier) => {
    cout(fichier).ms += (n.vus / total) * (fil / images);
  });

  await cdp.send('HeapProfiler.enable');
  await cdp.send('HeapProfiler.startSampling', {
    samplingInterval: 512,
    includeObjectsCollectedByMajorGC: true,
    includeObjectsCollectedByMinorGC: true,
  });
  await vit();
  const tas = (await cdp.send('HeapProfiler.stopSampling')).profile;
  parcours(tas.head, de, detail, (n, fichier) => {
    cout(fichier).octets += n.selfSize / images;
  });
  await cdp.detach();
  return couts;
}
