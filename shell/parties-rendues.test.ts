// What happens to the player's games where they can't be copied before the window opens.
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { remplace } from '../outils/fichiers.mjs';
import { dossierJoueur } from './dossier-joueur';
import { gardeParties } from './parties-rendues';

const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
afterAll(() => rmSync(essai, { recursive: true }));

const table = join(essai, '000005.ldb');
const magasin = {
  valeurs: new Map([['crivane.saves', '[]']]),
  rangs: new Map(),
  abimes: [] as string[],
};
vi.mock('./leveldb', () => ({ lisMagasin: () => magasin }));
vi.mock('../outils/fichiers.mjs', async (vrais) => {
  const fichiers = await vrais<typeof import('../outils/fichiers.mjs')>();
  return { ...fichiers, remplace: vi.fn(fichiers.remplace) };
});

test('games that can’t be copied: the game opens, unless that could cost them', () => {
  vi.stubEnv('XDG_DATA_HOME', essai);
  const dit = vi.spyOn(console, 'error').mockImplementation(() => {});
  const copie = join(dossierJoueur('fenetre'), 'parties.json');
  mkdirSync(copie, { recursive: true });
  expect(gardeParties('fenetre')).toEqual(magasin.valeurs);
  expect(dit.mock.calls).toEqual([[expect.stringContaining(copie)]]);

  vi.mocked(remplace).mockImplementationOnce(() => {
    throw new Error('EDQUOT: disk quota exceeded, write');
  });
  expect(() => gardeParties('fenetre')).toThrow('Le disque est plein');

  writeFileSync(table, '');
  magasin.abimes = [table];
  expect(() => gardeParties('fenetre')).toThrow(copie);
  magasin.valeurs.clear();
  expect(() => gardeParties('fenetre')).toThrow(copie);
  expect(existsSync(table)).toBe(true);

  // No game can be read any more: what is left of the copy may be all that there is.
  rmSync(copie, { recursive: true });
  writeFileSync(copie, '{"crivane.saves":"[');
  gardeParties('fenetre');
  expect(readFileSync(copie, 'utf8')).toBe('{"crivane.saves":"[');
});
