import sharp from 'sharp';
import { expect, test } from 'vitest';
import { IMAGES } from './images';

test('the ink grows from nothing to a black screen', async () => {
  const { data, info } = await sharp(Buffer.from((await IMAGES['ink.png']()) as Uint8Array))
    .extractChannel('alpha')
    .raw()
    .toBuffer({ resolveWithObject: true });
  expect([info.width, info.height]).toEqual([25 * 640, 360]);
  const couvert = Array.from({ length: 25 }, (_, n) => {
    let somme = 0;
    for (let y = 0; y < 360; y++) {
      for (let x = 0; x < 640; x++) somme += data[y * info.width + n * 640 + x];
    }
    return somme / (255 * 640 * 360);
  });
  expect(couvert[0]).toBe(0);
  expect(couvert[24]).toBe(1);
  for (let n = 1; n < 25; n++) expect(couvert[n]).toBeGreaterThan(couvert[n - 1]);
});

const icones = Object.keys(IMAGES).filter((chemin) => chemin.startsWith('Icn/'));
test.each(icones)('%s is a square picture that can be decoded', async (chemin) => {
  const image = await IMAGES[chemin]();
  const { width, height, hasAlpha } = await sharp(Buffer.from(image as Uint8Array)).metadata();
  expect(hasAlpha).toBe(true);
  if (chemin.endsWith('.png')) expect([width, height]).toEqual([96, 96]);
  // The game writes the size of those that it reads as text.
  else expect(String(image)).toMatch(/^<svg xmlns="[^"]+" viewBox="[^"]+">/);
});

test('the far fir stands on the lower border, reaches the upper one and has hard edges', async () => {
  const { data, info } = await sharp('en-ligne/assets/img/Sapin-billboard.png')
    .extractChannel('alpha')
    .raw()
    .toBuffer({ resolveWithObject: true });
  const n = info.width;
  expect(info.height).toBe(n);
  expect(new Set(data)).toEqual(new Set([0, 255]));
  // The tip is finer than a point.
  expect(data.subarray(0, 4 * n).includes(255)).toBe(true);
  expect(data.subarray(-n).includes(255)).toBe(true);
});
