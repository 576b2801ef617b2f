/*
 * Gives `lisMagasin` a folder with one damaged journal, and expects empty maps and that file's
 * place among `abimes`.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { lisMagasin } from './leveldb';

test('a damaged stretch that reads as an endless number ends', () => {
  const dossier = mkdtempSync(join(tmpdir(), 'crivane-'));
  const journal = Buffer.alloc(1007, 0x80);
  // The length 1000 and the 7 bytes of the header make up the file's 1007, so the piece doesn't
  // count as one cut off while being written, which would end the reading without a complaint.
  journal.writeUIntLE(1000, 4, 2);
  journal[6] = 1;
  journal[19] = 1;
  journal.fill(0, 500);
  const place = join(dossier, '1.log');
  writeFileSync(place, journal);
  expect(lisMagasin(dossier)).toEqual({ valeurs: new Map(), rangs: new Map(), abimes: [place] });
  rmSync(dossier, { recursive: true });
});
