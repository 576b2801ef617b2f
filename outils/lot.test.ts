/*
 * Bundles a small file, empties the result and asks for it again: `assemble` must notice the
 * damage although the source is unchanged.
 */
import { mkdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { afterAll, expect, test } from 'vitest';
import { assemble } from './lot.mjs';

const DOSSIER = '.cache/essai-lot';
/**
 * The record's name is the source's path with dashes for slashes.
 */
const faits = ['.cache/outils/.cache-essai-lot-essai.ts.json'];
afterAll(() => {
  for (const f of [DOSSIER, ...faits]) rmSync(f, { recursive: true, force: true });
});

test('a bundle that was emptied is made again', async () => {
  mkdirSync(DOSSIER, { recursive: true });
  writeFileSync(`${DOSSIER}/essai.ts`, 'console.log("essai" as string);');
  const { fichier } = await assemble(`${DOSSIER}/essai.ts`);
  faits.push(fichier);
  truncateSync(fichier);
  // The size on record no longer fits, so it bundles again; the same code gives the same hash,
  // hence the same name.
  expect((await assemble(`${DOSSIER}/essai.ts`)).fichier).toBe(fichier);
  expect(readFileSync(fichier, 'utf8')).toContain('essai');
});
