// Where the player's games lie, in stores that a real browser has written. Electron keeps the same store
// at the top of its folder: here a copy stands for it.
import { cpSync, mkdtempSync, readdirSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { trouveChromium } from '../../shell/chromium';
import { dossierJoueur, type Magasin } from '../../shell/dossier-joueur';
import { metLeJeu } from '../../shell/fenetre-chromium';
import { ouvreFil } from '../../shell/fil-chromium';
import { lisMagasin } from '../../shell/leveldb';
import { parDernierJeu } from '../../shell/parties-gardees';
import { OPTIONS_PARTIES } from '../../shell/regles';

const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
const STORE = join('Local Storage', 'leveldb');
const HEURE = 3_600_000;
const maintenant = Date.now();

const partie = (ts: number, tricksBest: number) => ({
  id: ts,
  ts,
  nom: 'Vallée n° 1 – l’été',
  temps: { d: {}, dd: {}, c: {}, f: {} },
  chasse: '0'.repeat(50),
  tricksBest,
});

const enJeu = String(maintenant).padStart(16, '0');
const STORES: [string, Record<string, unknown>][] = [
  ['only looked in', { prefs: { renderScale: 1 }, chasse: '0'.repeat(50), saves: [] }],
  ['nothing reached', { saves: [partie(maintenant, 0)] }],
  ['closed on a ride', { enJeu, tricksBest: 350, saves: [partie(maintenant - 99 * HEURE, 20)] }],
  ['closed at once', { enJeu, tricksBest: 0, saves: [] }],
  ['yesterday', { saves: [partie(maintenant - 24 * HEURE, 900)] }],
  ['an hour ago', { saves: [partie(maintenant - HEURE, 900), partie(maintenant - 9 * HEURE, 5)] }],
];

/** Runs in the page: writes one store after another, and waits until each is copied. */
async function ecritTout(stores: typeof STORES): Promise<void> {
  for (const [nom, contenu] of stores) {
    localStorage.clear();
    for (const [cle, v] of Object.entries(contenu)) {
      localStorage.setItem(`crivane.${cle}`, typeof v === 'string' ? v : JSON.stringify(v));
    }
    localStorage.setItem('crivane.fin', nom);
    while (!(await fetch(`copie ${nom}`)).ok) await new Promise((suite) => setTimeout(suite, 50));
  }
}

/** Copies the stores that a page leaves one after another, each once it holds its name. */
async function copieStores(script: string, noms: string[]): Promise<void> {
  const page = mkdtempSync(join(essai, 'page-'));
  writeFileSync(join(page, 'index.html'), `<meta charset="utf-8"><script>${script}</script>`);
  const profil = join(essai, 'profil');
  const options = ['--headless', '--no-sandbox', ...OPTIONS_PARTIES, 'about:blank'];
  const fil = ouvreFil(trouveChromium()!, [`--user-data-dir=${profil}`, ...options]);
  await metLeJeu(fil, page);
  for (const nom of noms) {
    const store = join(profil, 'Default', STORE);
    const ecrit = () => expect(lisMagasin(store).valeurs.get('crivane.fin')).toBe(nom);
    await vi.waitFor(ecrit, 60_000);
    cpSync(store, join(essai, nom), { recursive: true });
    writeFileSync(join(page, `copie ${nom}`), '');
  }
  fil.demande('Browser.close');
  await fil.fin;
}

beforeAll(async () => {
  await copieStores(
    `(${ecritTout})(${JSON.stringify(STORES)})`,
    STORES.map(([nom]) => nom),
  );
  // At its next start the browser packs what it has written.
  await copieStores(`localStorage.setItem('crivane.fin', 'packed')`, ['packed']);
});
afterAll(() => rmSync(essai, { recursive: true, maxRetries: 9 }));

beforeEach(() => {
  const maison = mkdtempSync(join(essai, 'maison-'));
  vi.stubEnv('HOME', maison);
  vi.stubEnv('XDG_DATA_HOME', '');
});

function pose(magasin: Magasin, contenu: string): string {
  const store = join(dossierJoueur(magasin), magasin === 'electron' ? '' : 'Default', STORE);
  cpSync(join(essai, contenu), store, { recursive: true });
  return store;
}

const ordre = (): Magasin[] =>
  parDernierJeu([
    { magasin: 'electron' as const },
    { magasin: 'fenetre' as const },
    { magasin: 'snap' as const },
  ]).map(({ magasin }) => magasin);

test.each<[string, { [m in Magasin]?: string }, Magasin]>([
  ['no store at all', {}, 'electron'],
  ['stores without games', { fenetre: 'only looked in', snap: 'closed at once' }, 'electron'],
  ['games in one', { fenetre: 'yesterday' }, 'fenetre'],
  ['games in one, packed', { fenetre: 'packed' }, 'fenetre'],
  ['games in a snap', { electron: 'only looked in', snap: 'yesterday' }, 'snap'],
  ['games in two', { electron: 'yesterday', fenetre: 'an hour ago' }, 'fenetre'],
  ['games in two, the other way round', { electron: 'an hour ago', snap: 'yesterday' }, 'electron'],
  ['a new game, and real ones', { electron: 'yesterday', fenetre: 'nothing reached' }, 'electron'],
  ['a new game only', { fenetre: 'nothing reached' }, 'fenetre'],
  ['a ride cut off', { electron: 'an hour ago', fenetre: 'closed on a ride' }, 'fenetre'],
])('the window goes to the program last played with: %s', (_nom, stores, premier) => {
  for (const [magasin, contenu] of Object.entries(stores)) pose(magasin as Magasin, contenu);
  expect(ordre()[0]).toBe(premier);
});

test('a damaged store counts for more than none, and for less than one with games', () => {
  const store = pose('fenetre', 'packed');
  for (const nom of readdirSync(store)) truncateSync(join(store, nom), 60);
  expect(ordre()[0]).toBe('fenetre');
  pose('snap', 'yesterday');
  expect(ordre()[0]).toBe('snap');
});
