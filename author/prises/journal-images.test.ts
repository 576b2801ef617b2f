/*
 * Feeds the image journal with invented times and contexts, then checks the figures it draws from
 * them. The journal turns each pair of neighbouring times into one duration, so the first time
 * noted only serves as a reference.
 */
import { expect, test } from 'vitest';
import { type ContexteImage, creeJournalImages } from './journal-images';

const contexte = (mode = 'descente', programmes = 5): ContexteImage => ({
  mode,
  repere: 'A1',
  x: 0,
  z: 0,
  air: false,
  programmes,
  textures: 1,
  geometries: 1,
  appels: 100,
  triangles: 1000,
  points: 0,
});

// The note before `demarre` is ignored. The five times then give 10, 20, 30 and 40 ms, and
// `interrompt` drops the gap up to 9000. A repeated 9050 adds no image.
test('intervals give rates, quantiles and what was made in each image', () => {
  const journal = creeJournalImages();
  journal.note(0, contexte());
  journal.demarre();
  for (const t of [100, 110, 130, 160, 200]) journal.note(t, contexte('descente', t / 10));
  journal.interrompt();
  journal.note(9000, contexte('pause'));
  journal.note(9050, contexte('pause'));
  journal.note(9050, contexte('pause'));
  const r = journal.resume();
  expect(r.modes.descente).toMatchObject({
    images: 4,
    mediane_ms: 20,
    p95_ms: 40,
    fps_moyen: 40,
    fps_median: 50,
  });
  expect(r.modes.pause).toMatchObject({ images: 1, plus_de_33_ms: 1, plus_de_50_ms: 0 });
  expect(r.pires.map(({ ms, programmes }) => [ms, programmes])).toEqual([
    [50, 0],
    [40, 4],
    [30, 3],
    [20, 2],
    [10, 1],
  ]);
});

// Squares give durations of 1, 3, 5, 7 and 9 ms; with room for three, 5, 7 and 9 remain.
test('the oldest images give way, and an empty journal has no figures', () => {
  expect(() => creeJournalImages(0)).toThrow(RangeError);
  const journal = creeJournalImages(3);
  expect(journal.resume()).toMatchObject({
    images: 0,
    mediane_ms: null,
    fps_moyen: null,
    pires: [],
  });
  journal.demarre();
  for (let t = 0; t <= 5; t++) journal.note(t ** 2, contexte());
  expect(journal.resume()).toMatchObject({ images: 3, images_total: 5, mediane_ms: 7 });
});
