// Where the player's games lie, in stores that a real browser has written. Electron keeps the same store
// at the top of its folder: here a copy stands for it.
import {
  cpSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { trouveChromium } from '../../shell/chromium';
import { dossierJoueur, type Magasin } from '../../shell/dossier-joueur';
import { joueDansChromium, metLeJeu } from '../../shell/fenetre-chromium';
import { ouvreFil } from '../../shell/fil-chromium';
import { lisMagasin } from '../../shell/leveldb';
import { lieuMagasin, parDernierJeu } from '../../shell/parties-gardees';
import { gardeParties } from '../../shell/parties-rendues';
import { OPTIONS_PARTIES } from '../../shell/regles';

/**
 * Holds what these tests write: profiles, pages, copied stores and home folders, removed together
 * at the end.
 */
const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
const STORE = join('Local Storage', 'leveldb');
const HEURE = 3_600_000;
/**
 * Taken once, so that a game built again in a later test has the same times as the stored one.
 */
const maintenant = Date.now();

/**
 * The dash and the curly apostrophe of the name don't fit in Latin-1, so the browser stores the
 * list with two bytes a character. A test below searches the journal for such bytes.
 */
const partie = (ts: number, tricksBest: number) => ({
  id: ts,
  ts,
  nom: 'Vallée n° 1 – l’été',
  temps: { d: {}, dd: {}, c: {}, f: {} },
  chasse: '0'.repeat(50),
  tricksBest,
});

/**
 * Milliseconds filled up to 16 digits: 1700000000000 becomes 0001700000000000.
 */
const enJeu = String(maintenant).padStart(16, '0');
/**
 * Each name is also the folder of the copy. The order counts: all are written in one browser, so
 * the journal of a later store still holds the earlier ones, and a test below needs `yesterday`
 * right before `an hour ago`.
 */
const STORES: [string, Record<string, unknown>][] = [
  [
    'only looked in',
    { prefs: { renderScale: 1 }, chasse: '0'.repeat(50), coursesFantomes: {}, saves: [] },
  ],
  ['nothing reached', { saves: [partie(maintenant, 0)] }],
  ['closed on a ride', { enJeu, tricksBest: 350, saves: [partie(maintenant - 99 * HEURE, 20)] }],
  ['closed at once', { enJeu, tricksBest: 0, saves: [] }],
  ['yesterday', { saves: [partie(maintenant - 24 * HEURE, 900)] }],
  [
    'an hour ago',
    {
      saves: [partie(maintenant - HEURE, 900), partie(maintenant - 9 * HEURE, 5)],
      // So long that the games stand in another block.
      coursesFantomes: '0'.repeat(5000),
    },
  ],
];

/** Runs in the page: writes one store after another, and waits until each is copied. */
async function ecritTout(stores: typeof STORES): Promise<void> {
  // Reaches the page as source text, so it may use its parameter and the page's globals but
  // nothing else from here.
  for (const [nom, contenu] of stores) {
    localStorage.clear();
    for (const [cle, v] of Object.entries(contenu)) {
      localStorage.setItem(`crivane.${cle}`, typeof v === 'string' ? v : JSON.stringify(v));
    }
    // Written last: whoever finds this name in the store takes the contents before it as written.
    localStorage.setItem('crivane.fin', nom);
    // The file asked for is missing until the copy is made. Without this wait the next `clear`
    // could empty the store under the copying.
    while (!(await fetch(`copie ${nom}`)).ok) await new Promise((suite) => setTimeout(suite, 50));
  }
}

/** Copies the stores that a page leaves one after another, each once it holds its name. */
async function copieStores(script: string, noms: string[]): Promise<void> {
  const page = mkdtempSync(join(essai, 'page-'));
  writeFileSync(join(page, 'index.html'), `<meta charset="utf-8"><script>${script}</script>`);
  // The same profile at each call, so the second start opens what the first one wrote.
  const profil = join(essai, 'profil');
  const options = ['--headless', '--no-sandbox', ...OPTIONS_PARTIES, 'about:blank'];
  const fil = ouvreFil(trouveChromium()!, [`--user-data-dir=${profil}`, ...options]);
  await metLeJeu(fil, page);
  for (const nom of noms) {
    const store = join(profil, 'Default', STORE);
    // Reads the files while the browser has them open, so early tries may fail or find an older
    // name; `waitFor` repeats them.
    const ecrit = () => expect(lisMagasin(store).valeurs.get('crivane.fin')).toBe(nom);
    await vi.waitFor(ecrit, 60_000);
    cpSync(store, join(essai, nom), { recursive: true });
    // Tells the page to go on: its next request for this name succeeds.
    writeFileSync(join(page, `copie ${nom}`), '');
  }
  fil.demande('Browser.close');
  // The process has to end before the profile can be opened by another start.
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
// Deleting is tried again, in case a browser that is ending still holds or adds files.
afterAll(() => rmSync(essai, { recursive: true, maxRetries: 9 }));

beforeEach(() => {
  // A new home for each test, so that no store is left from the one before and the player's own
  // folders stay out of it.
  const maison = mkdtempSync(join(essai, 'maison-'));
  vi.stubEnv('HOME', maison);
  vi.stubEnv('XDG_DATA_HOME', '');
});

function pose(magasin: Magasin, contenu: string): string {
  const store = join(dossierJoueur(magasin), magasin === 'electron' ? '' : 'Default', STORE);
  cpSync(join(essai, contenu), store, { recursive: true });
  return store;
}

/**
 * Electron is named first and must stay first when no store holds a game, as the first two rows
 * below ask.
 */
const ordre = (): Magasin[] =>
  parDernierJeu([
    { magasin: 'electron' as const },
    { magasin: 'fenetre' as const },
    { magasin: 'snap' as const },
  ]).map(({ magasin }) => magasin);

// What counts is the last real play. A game from now with a best of 0 loses to yesterday's 900,
// yet wins when it stands alone. A ride cut off now wins over games an hour old, though its own
// saved game is 99 hours old.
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
  // Cuts the files to 60 bytes: the store is visibly there, but its games can't be read.
  for (const nom of readdirSync(store)) truncateSync(join(store, nom), 60);
  expect(ordre()[0]).toBe('fenetre');
  pose('snap', 'yesterday');
  expect(ordre()[0]).toBe('snap');
});

test('a list of games that a power cut filled with zeros doesn’t hide the one before it', () => {
  const store = pose('fenetre', 'an hour ago');
  // The journal, where LevelDB puts the latest writes before they go into tables.
  const journal = join(store, readdirSync(store).find((nom) => nom.endsWith('.log'))!);
  // Zeros from the older game's best to the end spoil the newest list alone. The list written
  // before it stands earlier in the same journal and is what the reader must fall back on.
  const octets = readFileSync(journal);
  writeFileSync(
    journal,
    octets.fill(0, octets.lastIndexOf(Buffer.from('"tricksBest":5', 'utf16le'))),
  );
  const parties = JSON.parse(lisMagasin(store).valeurs.get('crivane.saves') ?? '');
  expect(parties).toEqual([partie(maintenant - 24 * HEURE, 900)]);
});

/** What the page's own scripts find in the store, in the window that `npm start` opens. Then it plays. */
async function trouvees(joue = ''): Promise<Record<string, string>> {
  const page = mkdtempSync(join(essai, 'page-'));
  // The copy is taken before `joue` runs and before the mark is written, so it shows what the
  // start found and not what this visit changed.
  const script = `window.trouvees = { ...localStorage }; ${joue}; localStorage.setItem('crivane.fin', 'played')`;
  writeFileSync(join(page, 'index.html'), `<head><script>${script}</script></head>`);
  const programme = join(page, 'navigateur');
  const options = '--headless --no-sandbox --remote-debugging-port=0';
  // A small script stands in for the browser and adds the options a test needs. With `exec` the
  // browser takes its place, so its end is seen directly.
  writeFileSync(programme, `#!/bin/sh\nexec "${trouveChromium()}" ${options} "$@"`, {
    mode: 0o755,
  });
  const port = join(dossierJoueur('fenetre'), 'DevToolsActivePort');
  // With port 0 the browser picks a free one and writes it here. A file left by an earlier start
  // in the same folder would lead to a port that is closed.
  rmSync(port, { force: true });
  // Not awaited yet: it settles when the window has closed, which happens at the end of this
  // function.
  const fin = joueDansChromium({ programme, magasin: 'fenetre' }, page);
  await vi.waitFor(
    () => expect(existsSync(port) && readFileSync(port).length).toBeTruthy(),
    60_000,
  );
  // The port is the first line; parseInt stops at the line break and leaves the rest aside.
  const adresse = `http://127.0.0.1:${Number.parseInt(readFileSync(port, 'utf8'), 10)}`;
  const navigateur = await chromium.connectOverCDP(adresse);
  const [fenetre] = navigateur.contexts()[0].pages();
  const vues = await fenetre.waitForFunction(() => 'trouvees' in window && window.trouvees);
  const resultat = (await vues.jsonValue()) as Record<string, string>;
  // The browser writes its store some time after the page does. Closing waits for the mark on
  // disk, so that the next start finds this visit.
  const ecrit = () => lisMagasin(lieuMagasin('fenetre')).valeurs.get('crivane.fin');
  await vi.waitFor(() => expect(ecrit()).toBe('played'), 10_000);
  await (await navigateur.newBrowserCDPSession()).send('Browser.close');
  expect(await fin).toBe(true);
  return resultat;
}

const efface = (fichier: string): void => rmSync(fichier);
/**
 * Zeros over the first 20 bytes of a table spoil its first block; the file keeps its length.
 */
const raye = (fichier: string): void =>
  writeFileSync(fichier, readFileSync(fichier).fill(0, 0, 20));

test.each([
  ['its MANIFEST is gone', 'MANIFEST', efface],
  ['its CURRENT is gone', 'CURRENT', efface],
  ['a table has a damaged block', '.ldb', raye],
])('the games come back, and stay, when %s', async (_nom, fichier, abime) => {
  const store = pose('fenetre', 'packed');
  for (const nom of readdirSync(store)) if (nom.includes(fichier)) abime(join(store, nom));
  // What can still be read from the damaged files is the measure for what the page must find. The
  // next line makes sure that this includes the games.
  const lisibles = Object.fromEntries(lisMagasin(store).valeurs);
  expect(lisibles['crivane.saves']).toContain('Vallée');
  const rendues = { ...lisibles, 'crivane.rendues': expect.any(String) };
  expect(await trouvees()).toEqual(rendues);
  // The second start must find the same, with one difference: the mark that the first visit left.
  expect(await trouvees()).toEqual({ ...rendues, 'crivane.fin': 'played' });
});

/** A store that holds `reste`, while its copy still has `copie`. */
function poseCopie(copie: string, reste: string): string {
  // `gardeParties` makes its copy from the first store. That store is then replaced as a whole,
  // while the copy beside it stays.
  const store = pose('fenetre', copie);
  gardeParties('fenetre');
  rmSync(store, { recursive: true });
  return pose('fenetre', reste);
}

// `none` matches no file, so that store stays undamaged and its shorter list is believed. With its
// MANIFEST gone, the copy has a say again.
test.each([
  ['which loses its newest games has them back', 'an hour ago', 'MANIFEST', 'an hour ago'],
  ['in which the newest game was deleted stays as it is', 'an hour ago', 'none', 'yesterday'],
  ['… and is then damaged has the others back', 'nothing reached', 'MANIFEST', 'yesterday'],
  ['that shows a deleted game loses it', 'yesterday', 'MANIFEST', 'yesterday', 'nothing reached'],
])('a store %s', async (_nom, copie, perdu, attendu, reste = 'yesterday') => {
  const store = poseCopie(copie, reste);
  for (const nom of readdirSync(store)) if (nom.includes(perdu)) efface(join(store, nom));
  const attendues = lisMagasin(join(essai, attendu)).valeurs.get('crivane.saves');
  // Twice, since what was given back at the first start must not be lost or changed at the second.
  for (let depart = 0; depart < 2; depart++) {
    expect((await trouvees())['crivane.saves']).toBe(attendues);
  }
});

test('a store damaged twice has its settings back, and no game deleted in between', async () => {
  const store = poseCopie('only looked in', 'yesterday');
  // Finds the MANIFEST by name at each call, because the browser writes a new one after the first
  // damage. The start before must have ended, which `trouvees` sees to.
  const abime = (joue?: string) => {
    efface(join(store, readdirSync(store).find((nom) => nom.includes('MANIFEST'))!));
    return trouvees(joue);
  };
  // The page looks first and deletes all games afterwards, so this result still has them. After
  // the second damage the empty list must win over the older copy.
  const vues = await abime(`localStorage.setItem('crivane.saves', '[]')`);
  const reglages = { 'crivane.prefs': '{"renderScale":1}' };
  expect(vues).toMatchObject({ ...reglages, 'crivane.saves': expect.stringContaining('Vallée') });
  // Stars and ghosts of the game that was played when the copy was made.
  expect(vues).not.toHaveProperty(['crivane.chasse']);
  expect(vues).not.toHaveProperty(['crivane.coursesFantomes']);
  expect(await abime()).toMatchObject({ ...reglages, 'crivane.saves': '[]' });
});

test.each([
  ['a game saved since the copy counts', 'yesterday', 'nothing reached', 'nothing reached'],
  [
    'an earlier list doesn’t, though the clock ran ahead',
    'an hour ago',
    'yesterday',
    'an hour ago',
  ],
])('in a store without a mark %s', (_nom, copie, reste, attendu) => {
  poseCopie(copie, reste);
  // Dates the copy to 1970. By the files' dates the store would be the newer in both rows, so the
  // second row passes only if the lists themselves are compared.
  utimesSync(join(dossierJoueur('fenetre'), 'parties.json'), 0, 0);
  const attendues = lisMagasin(join(essai, attendu)).valeurs.get('crivane.saves');
  expect(gardeParties('fenetre').get('crivane.saves')).toBe(attendues);
});

test.each(['packed', 'closed on a ride'])(
  'a start cut off while the browser’s store is empty loses nothing: %s',
  (contenu) => {
    const store = pose('fenetre', contenu);
    pose('electron', 'yesterday');
    // This first call makes the copy. Once the store is removed, the copy alone must keep the
    // window in first place and give the same contents.
    const avant = gardeParties('fenetre');
    expect(avant.get('crivane.saves')).toContain('Vallée');
    rmSync(store, { recursive: true });
    expect(ordre()[0]).toBe('fenetre');
    expect(gardeParties('fenetre')).toEqual(avant);
  },
);

test('a ride cut off is as old as its copy, whenever its store was emptied', () => {
  const store = pose('fenetre', 'closed on a ride');
  pose('electron', 'yesterday');
  gardeParties('fenetre');
  // Dated to 1970, the copy makes the ride older than yesterday's game in the other program. The
  // removal just below is recent and must not make it look new.
  utimesSync(join(dossierJoueur('fenetre'), 'parties.json'), 0, 0);
  rmSync(store, { recursive: true });
  expect(ordre()[0]).toBe('electron');
});

test('a second start takes no table away that the open game is writing', () => {
  // No MANIFEST names this table, so it looks like a leftover that may be cleared away.
  const table = join(pose('fenetre', 'yesterday'), '000099.ldb');
  writeFileSync(table, 'half');
  const [verrou, prise] = ['Lock', 'Socket'].map((n) =>
    join(dossierJoueur('fenetre'), `Singleton${n}`),
  );
  // A running browser marks its profile with a link that names the machine and the process. The
  // parent of this test stands for it, since it is sure to be running.
  symlinkSync(`ici-${process.ppid}`, verrou);
  writeFileSync(prise, '');
  gardeParties('fenetre');
  expect(existsSync(table)).toBe(true);
  // The link still names a living process, but without the socket the profile no longer counts as
  // open, and the table goes.
  rmSync(prise);
  gardeParties('fenetre');
  expect(existsSync(table)).toBe(false);
});
