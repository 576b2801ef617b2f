// The window's wiring, on a stand-in for Electron: what must be said before it is ready, and what
// each of its events refuses.
import { beforeEach, expect, test, vi } from 'vitest';
import { CODE_REFUS } from './regles';

type Ecoute = (...args: unknown[]) => unknown;
/**
 * Mock factories are lifted above the imports, so the state they share with the tests must be
 * hoisted as well. appels keeps the order of calls and ecoutes the handlers by name; verrou and
 * refus are set by a test before it imports ./fenetre.
 */
const e = vi.hoisted(() => ({
  appels: [] as string[],
  ecoutes: new Map<string, Ecoute>(),
  verrou: true,
  refus: '',
  fenetres: 0,
  adresse: '',
}));

vi.mock('./dossier-joueur', () => ({
  dossierJoueur: () => '.cache/essai-fenetre',
  dejaOuvert: () => false,
}));
vi.mock('./leveldb', () => ({
  lisMagasin() {
    e.appels.push('magasin');
    if (e.refus) throw new Error(e.refus);
    return { valeurs: new Map([['crivane.saves', '[]']]), rangs: new Map(), abimes: [] };
  },
}));
vi.mock('electron', () => {
  const note = (nom: string) => (): void => void e.appels.push(nom);
  // app, webContents and session file their handlers in one map, so a name registered twice keeps
  // the later one.
  const on = (nom: string, f: Ecoute): void => void e.ecoutes.set(nom, f);
  class BrowserWindow {
    static getAllWindows = () => [];
    constructor() {
      e.fenetres++;
    }
    webContents = {
      on,
      session: { on },
      setWindowOpenHandler: (f: Ecoute) => on('window-open', f),
      insertCSS: async () => '',
    };
    async loadURL(adresse: string): Promise<void> {
      e.adresse = adresse;
    }
  }
  return {
    BrowserWindow,
    Menu: { setApplicationMenu() {} },
    net: { fetch: async (adresse: string) => new Response(adresse) },
    protocol: {
      registerSchemesAsPrivileged: note('schema'),
      handle: (_schema: string, f: Ecoute) => on('requete', f),
    },
    app: {
      on,
      setName() {},
      setPath: (nom: string) => e.appels.push(nom),
      getPath: () => 'docs',
      enableSandbox: note('sandbox'),
      commandLine: { appendSwitch: vi.fn() },
      requestSingleInstanceLock: () => e.verrou,
      quit: note('quit'),
      exit: (code: number) => e.appels.push(`exit ${code}`),
      async whenReady() {
        e.appels.push('pret');
      },
      // Readiness is read from the log, so emptying appels before each test also makes the app
      // unready again.
      isReady: () => e.appels.includes('pret'),
    },
  };
});

beforeEach(() => {
  // ./fenetre does its work on import; without a reset, a second import would return the finished
  // module and run nothing.
  vi.resetModules();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  e.appels.length = 0;
  e.fenetres = 0;
});

/**
 * Plays an event to its handler and tells whether that called preventDefault. A name without a
 * handler gives false too.
 */
const annule = (nom: string, ...args: unknown[]): boolean => {
  const evenement = { preventDefault: vi.fn(), url: args[0] };
  e.ecoutes.get(nom)?.(evenement, ...args);
  return evenement.preventDefault.mock.calls.length > 0;
};

test('opens one closed window on the game, and keeps the games in a place of their own', async () => {
  await import('./fenetre');
  // The address may be loaded after the import has ended, so it is polled for.
  await expect.poll(() => e.adresse).toBe('crivane://game/index.html');
  // The order matters: Electron takes privileged schemes and the sandbox call only before it is
  // ready, and the store is read before that too.
  expect(e.appels).toEqual(['userData', 'sessionData', 'schema', 'sandbox', 'magasin', 'pret']);

  expect(e.ecoutes.get('window-open')?.()).toEqual({ action: 'deny' });
  expect(annule('context-menu')).toBe(true);
  expect(annule('will-navigate', 'https://exemple.fr/')).toBe(true);
  expect(annule('will-navigate', 'crivane://game/index.html')).toBe(false);
  expect(annule('before-input-event', { key: 'F12' })).toBe(true);
  expect(annule('before-input-event', { key: 'F11' })).toBe(false);

  // An export never takes the place of another.
  const setSavePath = vi.fn();
  e.ecoutes.get('will-download')?.({}, { getFilename: () => 'code.md', setSavePath });
  expect(setSavePath).toHaveBeenCalledWith('docs/code (1).md');

  const demande = async (url: string, method = 'GET') =>
    (await e.ecoutes.get('requete')?.({ url, method })) as Response;
  // A page whose store has lost the games asks for them.
  const page = await demande('crivane://game/index.html');
  expect(page.headers.get('content-type')).toBe('text/html; charset=utf-8');
  // The games come back through a script that the page names; its address is resolved against the
  // game's, as a browser would do.
  const [, script] = /<script src="(.+?)">/.exec(await page.text()) ?? [];
  const rendues = await demande(new URL(script, 'crivane://game/').href);
  expect(rendues.headers.get('content-type')).toBe('text/javascript; charset=utf-8');
  expect(await rendues.text()).toContain('[["crivane.saves","[]"]]');
  expect(await (await demande('crivane://game/absent')).text()).toBe('Fichier introuvable');
  expect((await demande('crivane://game/', 'POST')).status).toBe(405);
});

test('what keeps the games from being copied is said in place of a window', async () => {
  const dit = vi.spyOn(console, 'error').mockImplementation(() => {});
  e.refus = 'Le disque est plein';
  await import('./fenetre');
  await expect.poll(() => e.appels.at(-1)).toBe(`exit ${CODE_REFUS}`);
  expect(dit.mock.calls).toEqual([[e.refus]]);
  expect(e.appels).not.toContain('pret');
  // beforeEach leaves refus alone; if it stayed set, lisMagasin would throw in the next test too.
  e.refus = '';
});

test('a window that fails for another reason leaves the game to another program', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Loaded after the reset and before ./fenetre, so both share this protocol object and the
  // failure is in place when the start code runs.
  const { protocol } = await import('electron');
  vi.spyOn(protocol, 'handle').mockImplementationOnce(() => {
    throw new Error('refused');
  });
  await import('./fenetre');
  await expect.poll(() => e.appels.at(-1)).toBe('exit 1');
});

test('a second start leaves the game to the first one', async () => {
  e.verrou = false;
  await import('./fenetre');
  // There is no poll here: quit must be logged by the time the import ends. verrou stays false
  // afterwards, so a test added below has to set it again.
  expect(e.appels.at(-1)).toBe('quit');
  expect(e.fenetres).toBe(0);
});
