/*
 * Lays out empty files, a link and a script as pretend browsers in a temporary folder, then checks
 * which of them trouveNavigateurs picks and in what order. The environment it passes holds PATH
 * alone, so the machine's own settings don't count.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { trouveNavigateurs } from './chromium';

const essai = mkdtempSync(join(tmpdir(), 'crivane-'));
const [snap, ubuntu, chrome] = ['snap/bin', 'usr/bin', 'opt'].map((d) => join(essai, d));
for (const dossier of [snap, ubuntu, chrome]) mkdirSync(dossier, { recursive: true });
writeFileSync(join(ubuntu, 'snap'), '');
// Resolves to a file named snap, which is how estSnap knows it; the script below is known by the
// /snap/bin/ in its text.
symlinkSync(join(ubuntu, 'snap'), join(snap, 'chromium'));
writeFileSync(join(ubuntu, 'chromium-browser'), '#!/bin/sh\nexec /snap/bin/chromium "$@"');
writeFileSync(join(chrome, 'google-chrome'), '');
afterAll(() => rmSync(essai, { recursive: true }));

// Each kind is listed once at most, so the second snap of the third case is left out.
test.each([
  ['a snap stands behind Chrome', [snap, chrome], ['opt/google-chrome', 'snap/bin/chromium']],
  ['a snap in disguise', [ubuntu, chrome], ['opt/google-chrome', 'usr/bin/chromium-browser']],
  ['nothing but a snap', [ubuntu, snap], ['usr/bin/chromium-browser']],
  ['nothing', [essai], []],
])('%s, whatever comes first in PATH', (_nom, dossiers, attendus) => {
  const trouves = trouveNavigateurs({ PATH: dossiers.join(delimiter) }, 'linux');
  expect(trouves.map(({ programme }) => programme)).toEqual(attendus.map((p) => join(essai, p)));
  const magasins = attendus.map((p) => (p.startsWith('opt') ? 'fenetre' : 'snap'));
  expect(trouves.map(({ magasin }) => magasin)).toEqual(magasins);
});
