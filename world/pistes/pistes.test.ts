/*
 * Pins the widths of a piste: how a trace point's optional third entry is read, how a width
 * becomes a half band and back, and how metadata settles on a trace.
 */
import { expect, test } from 'vitest';
import {
  demiBande,
  largDepuisDemiBande,
  largPt,
  largSeg,
  pisteBalisee,
  poseMetaPiste,
  type TracePiste,
} from './pistes';

test.each([
  [[0, 0], 44],
  [[0, 0, 0], 44],
  [[0, 0, -5], 44],
  [[0, 0, '20'], 44],
  [[0, 0, 0.5], 0.5],
])('width of %j is %d', (point, largeur) => {
  expect(largPt(point as never)).toBe(largeur);
});

test('a band can be turned back into its width', () => {
  for (let w = 4; w <= 160; w += 4) expect(largDepuisDemiBande(demiBande(w))).toBe(w);
  // The band grows more slowly than the width: 19 stays 19, but 88 gives only 60.
  expect([demiBande(19), demiBande(44), demiBande(88)]).toEqual([19, 38, 60]);
  expect(largSeg([0, 0, 20], [9, 0, 40], 2)).toBe(40);
});

test('a name stands on the first point alone, and a colour that is none marks nothing', () => {
  const trace = [
    [0, 0],
    [5, 0, 20, { nom: 'Vieux', couleur: 'noir' }],
  ] as TracePiste;
  // Works on the trace in place, and fills in the default width of 44.
  poseMetaPiste(trace, { nom: 'La Renarde', couleur: 'mauve' });
  expect(trace).toEqual([
    [0, 0, 44, { nom: 'La Renarde', couleur: '' }],
    [5, 0, 20],
  ]);
  expect(pisteBalisee(trace)).toBe(false);
});
