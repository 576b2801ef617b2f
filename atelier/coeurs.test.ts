/*
 * Runs a small script in several threads over shared grids, to check how rows are handed out and
 * how a failure ends the run.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { surTousLesCoeurs } from './coeurs';

const FICHIER = '.cache/essai-coeurs.ts';

beforeAll(() => {
  mkdirSync('.cache', { recursive: true });
  writeFileSync(
    FICHIER,
    `import { chaqueLigne, donneesRecues } from '../atelier/coeurs';
    const { lignes, sommes, panne } = donneesRecues();
    chaqueLigne(lignes.length, (j) => {
      if (j === panne) throw new Error('panne');
      lignes[j]++;
    });
    chaqueLigne(sommes.length, (j) => {
      sommes[j] = lignes.reduce((a, b) => a + b);
    });`,
  );
});
afterAll(() => rmSync(FICHIER));

/**
 * Shared memory, because a plain array would be copied to each thread and its increments lost
 * here.
 */
const grille = (n: number) => new Int32Array(new SharedArrayBuffer(4 * n));

test('each row is made once, and a second pass reads all of the first', async () => {
  const travail = { lignes: grille(500), sommes: grille(40), panne: -1 };
  await surTousLesCoeurs(FICHIER, travail);
  expect(new Set(travail.lignes)).toEqual(new Set([1]));
  // A sum below 500 would mean that a core began the second pass too early.
  expect(new Set(travail.sommes)).toEqual(new Set([500]));
});

test('when one core fails, the others don’t wait for its rows', async () => {
  // Row 7 is never counted as done, so the other threads would wait for it until they are
  // terminated.
  const travail = { lignes: grille(500), sommes: grille(40), panne: 7 };
  await expect(surTousLesCoeurs(FICHIER, travail)).rejects.toThrow('panne');
});
