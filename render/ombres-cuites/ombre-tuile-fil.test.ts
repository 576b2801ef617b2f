/*
 * Feeds the tile decoder a picture through stubbed browser globals and checks each reduced size.
 */
import { expect, test, vi } from 'vitest';
import { otLisTuile } from './ombre-tuile-fil';

test('a picture of odd size is halved down to one texel, each row from its own two', async () => {
  // Odd, so a row offset reckoned from the halved width would land on other columns and change the
  // values.
  const n = 5;
  // Brighter from left to right.
  const data = Uint8Array.from({ length: 4 * n * n }, (_, k) => 10 * ((k >> 2) % n));
  const pinceau = { drawImage() {}, getImageData: () => ({ data }) };
  vi.stubGlobal('fetch', async () => new Response(''));
  vi.stubGlobal('createImageBitmap', async () => ({ width: n, height: n, close() {} }));
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      getContext = () => pinceau;
    },
  );
  const [, ...reduites] = await otLisTuile('', n, true);
  vi.unstubAllGlobals();
  // Columns 0, 10, 20, 30 average to 5 and 25, then 15; the fifth, 40, drops out. Values come in
  // pairs because red equals green.
  expect(reduites.map((niveau) => [...niveau])).toEqual([
    [5, 5, 25, 25, 5, 5, 25, 25],
    [15, 15],
  ]);
});
