/*
 * Posts baked shadows to a real local server, set on a temporary project, and reads back the files
 * that it leaves. The tests share that project and run in order, so one that needs a certain
 * descriptor writes it again first. Tiles reach the game folder by two ways: as a whole set that
 * waits aside, or singly in place of the one shown.
 */
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ouvreServeur, type Serveur } from './serveur';

/**
 * The only tile side that the server accepts.
 */
const N = 2048;
let projet = '';
let serveur: Serveur;
const relief = (f: string): string => join(projet, 'en-ligne/assets/relief', f);
const FICHE = 'img/Ombres/ombres.json';
const fiche = () => JSON.parse(readFileSync(relief(FICHE), 'utf8'));
const ancienne = { v: 5, tuiles: 8, n: N, canaux: 2, format: 'webp' };

beforeAll(async () => {
  projet = mkdtempSync(join(tmpdir(), 'crivane-'));
  mkdirSync(relief('img/Ombres'), { recursive: true });
  writeFileSync(relief(FICHE), JSON.stringify(ancienne));
  writeFileSync(relief('img/Ombres/ombres-35.webp'), 'ancienne');
  serveur = await ouvreServeur(join(projet, 'en-ligne'));
});
afterAll(() => {
  serveur.ferme();
  rmSync(projet, { recursive: true });
});

/**
 * The status isn't looked at: a refusal shows as `ok: false` in the answer.
 */
async function envoie(requete: string, body: string | Uint8Array<ArrayBuffer>) {
  const r = await fetch(`${serveur.adresse}api/relief/${requete}`, { method: 'POST', body });
  return (await r.json()) as { ok: boolean; err?: string };
}
/**
 * The first three bytes are one pixel only where the file has three channels.
 */
const pixels = async (fichier: string) => [
  ...(await sharp(fichier).raw().toBuffer()).subarray(0, 3),
];

test('a bake that is cut off leaves the old set whole; the last word swaps it', async () => {
  // 3 × 2048 × 2048 = 12,582,912 bytes, exactly the 12 MB that the request allows.
  const tuile = new Uint8Array(3 * N * N).fill(7);
  // JSON leaves out an undefined field, so the new descriptor names no format.
  const neuve = { ...ancienne, v: 9, format: undefined };
  expect(await envoie(`ombres-tuile-save?x=3&y=5&n=${N}&c=3&lot=1`, tuile)).toEqual({ ok: true });
  // One tile of 64 is waiting, so the descriptor is refused before anything is copied.
  expect(await envoie('ombres-tuiles-meta', JSON.stringify(neuve))).toMatchObject({ ok: false });
  expect(fiche()).toEqual(ancienne);
  expect(readdirSync(relief('img/Ombres'))).toEqual(['ombres-35.webp', 'ombres.json']);

  const attente = join(projet, '.cache/ombres-auteur');
  // k % 8 is the column and k >> 3 the row: k = 56 gives `07`, and k = 43 gives `35`, which is
  // there already.
  for (let k = 0; k < 64; k++) {
    const nom = join(attente, `ombres-${k % 8}${k >> 3}.png`);
    if (!existsSync(nom)) copyFileSync(join(attente, 'ombres-35.png'), nom);
  }
  expect(await envoie('ombres-tuiles-meta', JSON.stringify(neuve))).toEqual({ ok: true });
  expect(fiche().v).toBe(9);
  expect(await pixels(relief('img/Ombres/ombres-07.png'))).toEqual([7, 7, 7]);
  // Tiles left waiting would count towards the next set.
  expect(existsSync(attente)).toBe(false);
});

test('a tile baked again is the one that the game reads next, with all of its sky', async () => {
  // The test before has left version 9, without a format.
  writeFileSync(relief(FICHE), JSON.stringify(ancienne));
  const tuile = new Uint8Array(N * N).fill(40);
  expect(await envoie(`ombres-tuile-save?x=3&y=5&n=${N}&c=1`, tuile)).toEqual({ ok: true });
  // Only the tile 3,5 is marked as PNG; the others stay WebP.
  expect(fiche()).toMatchObject({ ...ancienne, v: expect.any(Number), formats: { '3,5': 'png' } });
  expect(fiche().v).toBeGreaterThan(5);
  // The grey value goes into red, green is filled with 255 for the open sky, and blue stays 0.
  expect(await pixels(relief('img/Ombres/ombres-35.png'))).toEqual([40, 255, 0]);
});

test('the single map is grey, and its descriptor comes with the address', async () => {
  // Base64 may hold a `+`, which would be read as a space if it weren't escaped.
  const meta = encodeURIComponent(btoa(JSON.stringify({ n: 256, objets: 3 })));
  const carte = new Uint8Array(256 * 256).fill(60);
  expect(await envoie(`ombres-cuites-save?n=256&meta=${meta}`, carte)).toEqual({
    ok: true,
    octets: 65536,
  });
  expect((await sharp(relief('img/Relief/ombres-cuites.png')).metadata()).channels).toBe(1);
  expect(readFileSync(relief('img/Relief/ombres-cuites.json'), 'utf8')).toContain('"objets":3');
  const ciel = { v: 1, cles: { '3:3b44723f': 'AAAA' } };
  expect(await envoie('ciel-objets-save', JSON.stringify(ciel))).toEqual({ ok: true });
});

// Each row breaks one check: 9 bytes where the sides ask for more, a column above 7, a number that
// isn't all digits, a value that isn't text.
test.each([
  ['half a tile', `ombres-tuile-save?x=3&y=5&n=${N}&c=1`, new Uint8Array(9)],
  ['a tile off the mountain', `ombres-tuile-save?x=8&y=5&n=${N}&c=1`, new Uint8Array(N * N)],
  ['a path for a number', `ombres-tuile-save?x=../3&y=5&n=${N}&c=1`, new Uint8Array(N * N)],
  ['half a map', 'ombres-cuites-save?n=256&meta=e30=', new Uint8Array(9)],
  ['a sky of numbers', 'ciel-objets-save', '{"v":1,"cles":{"a":1}}'],
])('%s is refused', async (_nom, requete, corps) => {
  const avant = readdirSync(projet, { recursive: true }).sort();
  expect(await envoie(requete, corps)).toEqual({ ok: false, err: expect.any(String) });
  expect(readdirSync(projet, { recursive: true }).sort()).toEqual(avant);
});
