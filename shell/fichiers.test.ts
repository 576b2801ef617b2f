/*
 * Builds a small game folder on the disk and runs `repond` over a table of methods and addresses,
 * checking the status alone. Beside the root lie files that no address may reach. All is made
 * before the first case and removed after the last, and no case changes it, so their order doesn't
 * matter.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { repond } from './fichiers';

let base = '';
let racine = '';
beforeAll(() => {
  base = mkdtempSync(join(tmpdir(), 'crivane-'));
  racine = join(base, 'en-ligne');
  mkdirSync(join(racine, 'assets', 'a b'), { recursive: true });
  // Its name begins with the root's own, so comparing the two paths as plain text would take it
  // for a folder inside.
  mkdirSync(join(base, 'en-ligne-secret'));
  writeFileSync(join(racine, 'index.html'), 'page');
  writeFileSync(join(racine, 'assets', 'a b', 'é.png'), '');
  writeFileSync(join(base, 'secret.txt'), '');
  // Twice `DONNEES_MAX`, and ending in `.json`, the one kind whose size is looked at: it exists,
  // yet answers 404.
  writeFileSync(join(racine, 'enorme.json'), Buffer.alloc(20e6, ' '));
  writeFileSync(join(base, 'en-ligne-secret', 'x'), '');
});
afterAll(() => rmSync(base, { recursive: true, force: true }));

// An encoded slash stays within one segment when the URL is parsed, so the climb shows only after
// decoding: `assets%2F..` becomes `assets/..`, which is the root itself and leaves an empty
// relative path, hence 400.
test.each([
  ['GET', 'crivane://game/', 200],
  ['GET', 'crivane://game', 200],
  ['HEAD', 'crivane://game/index.html?v=12#fin', 200],
  ['GET', 'https://game.crivane.invalid/assets/a%20b/%C3%A9.png', 200],
  ['GET', 'crivane://game/assets', 404],
  ['GET', 'crivane://game/absent.js', 404],
  ['GET', 'crivane://game/index.html/x', 404],
  ['GET', `crivane://game/${'x'.repeat(300)}`, 404],
  ['GET', 'crivane://game/enorme.json', 404],
  ['POST', 'crivane://game/index.html', 405],
  ['GET', 'crivane://ailleurs/index.html', 400],
  ['GET', 'https://exemple.fr/index.html', 400],
  ['GET', 'crivane://game/%2e%2e%2fsecret.txt', 400],
  ['GET', 'crivane://game/..%2Fen-ligne-secret%2Fx', 400],
  ['GET', 'crivane://game/assets%2F..', 400],
  ['GET', 'crivane://game/%zz', 400],
  ['GET', 'crivane://game/index.html%00.png', 400],
  ['GET', 'pas une adresse', 400],
])('%s %s answers %i', (methode, adresse, statut) => {
  expect(repond(methode, adresse, racine).statut).toBe(statut);
});
