/*
 * Checks finished pictures by their pixels rather than by the code that draws them. Ink and icons
 * are made afresh through `IMAGES`, while fir, frost and ice are read from the files on disk,
 * which must exist. Most checks pull out a single channel as raw bytes, one per pixel and row
 * after row, so a pixel is found at y * width + x.
 */
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { IMAGES } from './images';

test('the ink grows from nothing to a black screen', async () => {
  const { data, info } = await sharp(Buffer.from((await IMAGES['ink.png']()) as Uint8Array))
    .extractChannel('alpha')
    .raw()
    .toBuffer({ resolveWithObject: true });
  expect([info.width, info.height]).toEqual([25 * 640, 360]);
  // The strip holds 25 frames of 640 by 360 side by side; each sum is divided by that of a fully
  // opaque frame, giving 0 to 1.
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
  // Hard edges mean that no alpha lies between 0 and 255.
  expect(new Set(data)).toEqual(new Set([0, 255]));
  // The tip is finer than a point.
  expect(data.subarray(0, 4 * n).includes(255)).toBe(true);
  expect(data.subarray(-n).includes(255)).toBe(true);
});

test('frost leaves the middle half of the screen clear', async () => {
  const { data, info } = await sharp('en-ligne/assets/img/Texture-givre-ecran.png')
    .extractChannel('alpha')
    .raw()
    .toBuffer({ resolveWithObject: true });
  const { width: l, height: h } = info;
  const ligne = (y: number, de: number, a: number): number =>
    data.subarray(y * l + de, y * l + a).reduce((s, a) => s + a, 0);
  // Rows and columns from a quarter to three quarters must add up to 0, so not even a faint pixel
  // passes.
  for (let y = h / 4; y < (3 * h) / 4; y++) expect(ligne(y, l / 4, (3 * l) / 4)).toBe(0);
  expect(ligne(0, 0, l) / l).toBeGreaterThan(40);
});

test('ice joins on all sides of its tile', async () => {
  const { data, info } = await sharp('en-ligne/assets/img/Textures/ice/Blue_Ice_001_COLOR.jpg')
    .greyscale()
    .raw()
    .toBuffer({ resolveWithObject: true });
  const n = info.width;
  /** Mean step between two columns, and between two rows. */
  const saut = (a: number, b: number): number[] =>
    [n, 1].map((long) => {
      // With long = n the index is k * n + a, which compares columns; with long = 1 it is k + a *
      // n, which compares rows.
      const large = n + 1 - long;
      let somme = 0;
      for (let k = 0; k < n; k++)
        somme += Math.abs(data[k * long + a * large] - data[k * long + b * large]);
      return somme / n;
    });
  const [colonnes, rangs] = saut(n - 1, 0);
  // The step across the seam is measured against that between two inner neighbours, 300 and 301;
  // the added 2 leaves room where the ice is almost even.
  expect(Math.max(colonnes, rangs)).toBeLessThan(2 * Math.max(...saut(300, 301)) + 2);
});
