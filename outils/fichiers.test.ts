/*
 * Runs `remplace` in a folder of half-written files, whose names carry the number of the process
 * that wrote them, and looks at what remains.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { remplace } from './fichiers.mjs';

let dossier: string;
beforeAll(() => {
  dossier = mkdtempSync(join(tmpdir(), 'crivane-'));
});
afterAll(() => rmSync(dossier, { recursive: true }));

test('a write takes away what a killed one left, but not what another is writing', () => {
  // `spawnSync` returns once the process has ended, so that this number belongs to none that runs.
  const mort = spawnSync(process.execPath, ['--version']).pid;
  // The parent of this process still runs; the second name holds no number to ask about.
  const autres = [`sol.bin.${process.ppid}-0.partiel`, 'notes.partiel'];
  for (const nom of [`sol.bin.${mort}-0.partiel`, `carte.png.${mort}-3.partiel`, ...autres]) {
    writeFileSync(join(dossier, nom), 'moitié');
  }
  remplace(join(dossier, 'sol.bin'), 'entier');
  expect(readdirSync(dossier).sort()).toEqual(['sol.bin', ...autres].sort());
  expect(readFileSync(join(dossier, 'sol.bin'), 'utf8')).toBe('entier');
});
