// Which program draws the window where Electron doesn't run as it should. Scripts stand for the
// programs, and note that they were started.
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dossierJoueur } from '../shell/dossier-joueur';
import { CODE_REFUS } from '../shell/regles';

const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
const journal = join(essai, 'journal');
const SANS = '--no-sandbox';

// Vitest moves this above the imports; `essai` is read only when `joue` calls the function, and is
// set by then.
vi.mock('./electron', () => ({ programmePresent: () => join(essai, 'electron') }));

/** A program that ends at once: badly, unless `reussit` (a shell test) holds. */
function programme(nom: string, reussit: string): void {
  // Shell builtins suffice for these scripts, since `PATH` leads to no system folder when they
  // run. The last line's status becomes the program's own.
  const note = `test "$1" = ${SANS} && echo ${nom} sans >> ${journal} || echo ${nom} >> ${journal}`;
  const lignes = ['#!/bin/sh', note, reussit];
  writeFileSync(join(essai, nom), lignes.join('\n'), { mode: 0o755 });
}

/** The smallest store with a saved game: one record in the journal of a LevelDB. */
function partieDansElectron(): void {
  const morceau = (t: string) => [t.length, ...Buffer.from(t, 'latin1')];
  const [cle, valeur] = ['_jeu\0\x01crivane.saves', '\x01[{"id":1,"ts":1e12,"tricksBest":9}]'];
  // Each text follows its length, written in one byte. The group has 12 + 1 + 20 + 37 = 70 bytes,
  // so the high byte of its length in the record is 0, which holds up to 255.
  const groupe = [...Array(12).fill(0), 1, ...morceau(cle), ...morceau(valeur)];
  const store = join(dossierJoueur('electron'), 'Local Storage', 'leveldb');
  mkdirSync(store, { recursive: true });
  const somme = [22, 47, 227, 147];
  writeFileSync(join(store, '1.log'), Buffer.from([...somme, groupe.length, 0, 1, ...groupe]));
}

beforeEach(() => {
  // `joue` plays while it is imported: a module kept from the test before would start nothing.
  vi.resetModules();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // For root, `joue` gives Electron the option at once and leaves out the second try, so the
  // journal would differ.
  vi.spyOn(process, 'getuid').mockReturnValue(1000);
  vi.stubEnv('HOME', mkdtempSync(join(essai, 'maison-')));
  vi.stubEnv('XDG_DATA_HOME', '');
  vi.stubEnv('CRIVANE_NAVIGATEUR', '');
  writeFileSync(journal, '');
  programme('google-chrome', 'true');
});
afterEach(() => {
  process.exitCode = undefined;
});
afterAll(() => rmSync(essai, { recursive: true }));

const SANS_SEULEMENT = `test "$1" = ${SANS}`;

// After the name: the last line of Electron's script, whether Electron holds a saved game, whether
// a browser is installed, and the starts expected in order. A saved game brings both tries of
// Electron before the browser; without one, the try without sandbox comes last. `CODE_REFUS` ends
// the search, as another window would open no better.
test.each([
  ['it runs', 'true', false, true, 'electron'],
  ['its sandbox is refused', SANS_SEULEMENT, false, true, 'electron, google-chrome'],
  ['… and it holds the games', SANS_SEULEMENT, true, true, 'electron, electron sans'],
  ['… and there is no browser', SANS_SEULEMENT, false, false, 'electron, electron sans'],
  ['it says why no window can open', `exit ${CODE_REFUS}`, false, true, 'electron'],
  ['it doesn’t run at all', 'false', true, true, 'electron, electron sans, google-chrome'],
])('Electron: %s', async (_nom, reussit, aElectron, navigateur, attendus) => {
  programme('electron', reussit);
  if (aElectron) partieDansElectron();
  vi.stubEnv('PATH', navigateur ? essai : join(essai, 'absent'));
  await import('./joue');
  expect(readFileSync(journal, 'utf8').trim().replaceAll('\n', ', ')).toBe(attendus);
});

test.runIf(process.platform === 'linux')('no window opens on a full disk', async () => {
  const dit = vi.spyOn(console, 'error').mockImplementation(() => {});
  // This one never has any room.
  vi.stubEnv('XDG_DATA_HOME', '/proc');
  programme('electron', 'true');
  await import('./joue');
  expect(dit.mock.calls).toEqual([
    ['Le disque est plein : fais de la place, puis relance le jeu.'],
  ]);
  // Electron's script would have succeeded: the journal is empty because the store is checked
  // before any program starts.
  expect(readFileSync(journal, 'utf8')).toBe('');
});
