/*
 * Checks that a material's program key records the whole stack of grafts and that their hooks run
 * oldest first. Each graft wraps the key and the hook that it finds, so the order of calls shows
 * in both. Nothing is compiled here: the last test calls the hook by hand.
 */
import { Color, MeshLambertMaterial, MeshStandardMaterial } from 'three';
import { expect, test } from 'vitest';
import { greffeLustre } from '../ciel/lune-greffes';
import { empreinteTexte, greffe, marqueGreffe } from './greffe-cle';

test.each([
  ['', 'ztntfp'],
  ['abc', '7aigaz'],
])('print of "%s"', (texte, attendu) => {
  expect(empreinteTexte(texte)).toBe(attendu);
});

const cle = (m: MeshStandardMaterial) => m.customProgramCacheKey();

test('the key holds each graft and what lay below it', () => {
  const a = new MeshStandardMaterial();
  const b = new MeshStandardMaterial();
  const c = new MeshStandardMaterial();
  for (const m of [a, b, c]) greffe(m, 'une', () => {});
  greffe(a, 'deux', () => {});
  greffe(b, 'deux', () => {});
  // A mark alone adds a segment to the key but no hook, so `c` differs from `a` only below 'deux'.
  marqueGreffe(c, 'autre');
  greffe(c, 'deux', () => {});
  expect(cle(a)).toBe(cle(b));
  expect(cle(a)).not.toBe(cle(c));
});

test('a mark that changes in play changes the key', () => {
  const mat = new MeshStandardMaterial();
  let mode = 'x';
  marqueGreffe(mat, () => mode);
  const avant = cle(mat);
  // The key calls the function whenever it is asked, so no second mark is needed.
  mode = 'y';
  expect(cle(mat)).not.toBe(avant);
  expect(marqueGreffe(null, 'rien')).toBeNull();
});

test('grafts edit in the order of their installation, and one goes on once', () => {
  const mat = new MeshLambertMaterial();
  const suite: string[] = [];
  greffe(mat, '1', () => suite.push('1'));
  greffe(mat, '2', () => suite.push('2'));
  greffeLustre(mat, 0.5, 0, new Color());
  const hook = mat.onBeforeCompile;
  greffeLustre(mat, 0.9, 0, new Color());
  expect(mat.onBeforeCompile).toBe(hook);
  const shader = { uniforms: {}, vertexShader: '', fragmentShader: '' };
  // Only the outermost hook is called; each runs the one it kept first, so '1' comes before '2'.
  mat.onBeforeCompile(shader as never, null as never);
  expect(suite).toEqual(['1', '2']);
  expect(mat.userData.moonSheenU.uRimStr.value).toBe(0.5);
});
