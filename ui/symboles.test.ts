/*
 * Checks the texts of the game in two ways: that `soude` puts no-break spaces and curly
 * apostrophes where they belong, and that the font ranges in the stylesheet cover the symbols
 * found in the sources. The paths are relative to the directory from which the tests run.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { soude } from '../commun/elements';

test.each([
  ['sous « Le Mur » : regarde !', 'sous «\u00a0Le Mur\u00a0»\u00a0: regarde\u00a0!'],
  ['1:02 ? oui;non', '1:02\u00a0? oui;non'],
  ['à 2100 m. Plus 3 sapins, 40 %', 'à 2100\u00a0m. Plus 3 sapins, 40\u00a0%'],
  ["n'oublie pas '2 s'", "n’oublie pas '2\u00a0s'"],
])('%s stays whole at its signs and units', (texte, soudes) => {
  expect(soude(texte)).toBe(soudes);
});

/** Where texts that a player or an author reads are written. */
const TEXTES = ['ui', 'modes', 'world', 'author', 'en-ligne/index.html', 'en-ligne/src/styles.css'];

/**
 * Returns the text of one file, or of all TypeScript files below a directory, tests left out.
 * Pages and stylesheets count only when named directly.
 */
function textes(chemin: string): string {
  if (/\.(ts|html|css)$/.test(chemin)) return readFileSync(chemin, 'utf8');
  return readdirSync(chemin, { withFileTypes: true })
    .filter((f) => f.isDirectory() || (f.name.endsWith('.ts') && !f.name.endsWith('.test.ts')))
    .map((f) => textes(`${chemin}/${f.name}`))
    .join('');
}

test('the game brings a font for each symbol in its texts', () => {
  const css = readFileSync('en-ligne/src/styles.css', 'utf8');
  const [, plages] = /unicode-range:([^;]+);/.exec(css)!;
  // A range without an end is a single sign: its end defaults to its start.
  const bornes = [...plages.matchAll(/U\+([\dA-F]+)(?:-([\dA-F]+))?/g)].map(([, a, b = a]) => [
    Number.parseInt(a, 16),
    Number.parseInt(b, 16),
  ]);
  // Arrows, technical signs, shapes, dingbats and pictures.
  const symboles = new Set(
    TEXTES.map(textes)
      .join('')
      .match(/[\u2190-\u2bff\u{1f000}-\u{1ffff}]/gu),
  );
  // U+2212 is let through without a range.
  const absents = [...symboles].filter((s) => {
    const n = s.codePointAt(0)!;
    return n !== 0x2212 && !bornes.some(([a, b]) => n >= a && n <= b);
  });
  expect(absents).toEqual([]);
});
