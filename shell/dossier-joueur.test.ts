import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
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
  writeFileSync(XDG_DATA_HOME, '');
  expect(() => assureDossierJoueur('fenetre', { XDG_DATA_HOME }, 'linux')).toThrow(XDG_DATA_HOME);
});
