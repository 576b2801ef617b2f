/*
 * Checks where the player's folder lies and how assureDossierJoueur readies it: it creates the
 * folder, refuses one that can't be written and clears an old lock. Paths under the home folder
 * are only compared as text; what is written goes into a temporary folder, removed at the end.
 */
import { mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { homedir, hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { assureDossierJoueur, dossierJoueur } from './dossier-joueur';

const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
afterAll(() => rmSync(essai, { recursive: true }));

test('the games lie where the player’s system keeps data, wherever the game is started', () => {
  const place = (XDG_DATA_HOME?: string) => dossierJoueur('fenetre', { XDG_DATA_HOME }, 'linux');
  const usuelle = join(homedir(), '.local', 'share', 'crivane', 'fenetre');
  expect([place(), place(''), place('rel/data')]).toEqual([usuelle, usuelle, usuelle]);
  expect(place(essai)).toBe(join(essai, 'crivane', 'fenetre'));
  // Nowhere else may a snap write.
  const snap = dossierJoueur('snap', { XDG_DATA_HOME: essai }, 'linux');
  expect(snap).toBe(join(homedir(), 'snap', 'chromium', 'common', 'crivane'));
});

test('a place that can’t be had is named before a window opens', () => {
  const XDG_DATA_HOME = join(essai, 'fichier');
  expect(() => assureDossierJoueur('fenetre', { XDG_DATA_HOME: essai }, 'linux')).not.toThrow();
  // A file now stands where the data folder should be, so nothing can be created beneath it.
  writeFileSync(XDG_DATA_HOME, '');
  expect(() => assureDossierJoueur('fenetre', { XDG_DATA_HOME }, 'linux')).toThrow(XDG_DATA_HOME);
});

// 2 ** 30 is above any process number that Linux gives out, so that holder is dead, while
// process.pid is alive. The lock goes only when the machine's name differs and the process is
// dead.
test.each([
  ['a crash, then a new name of this machine', `ancien-nom-${2 ** 30}`, 0],
  ['a new name while the game is open', `ancien-nom-${process.pid}`, 1],
  ['a crash that the browser sees for itself', `${hostname()}-${2 ** 30}`, 1],
])('the lock after %s', (_nom, verrou, restent) => {
  const XDG_DATA_HOME = mkdtempSync(join(essai, 'verrou-'));
  const dossier = assureDossierJoueur('fenetre', { XDG_DATA_HOME }, 'linux');
  symlinkSync(verrou, join(dossier, 'SingletonLock'));
  // The first call made the folder; this one meets the lock. The link's target doesn't exist, but
  // readdirSync still counts the link.
  assureDossierJoueur('fenetre', { XDG_DATA_HOME }, 'linux');
  expect(readdirSync(dossier)).toHaveLength(restent);
});
