/*
 * Draws three pistes, then reads the map back through the edge finder and byte by byte, to check
 * it against the geometry.
 */
import { expect, test } from 'vitest';
import { bordPisteGeometrique, creeBordPisteVisible } from '../terrain/pistes/bord-piste-visible';
import type { TracePiste } from '../terrain/pistes/pistes';
import { dessineCarte } from './carte-pistes';

const u = (m: number): number => m / 5000 + 0.5;

test('the drawn map shows the edge where the widths put it, and none where pistes meet', () => {
  const biais: TracePiste = Array.from({ length: 60 }, (_, k) => [-300 + 9 * k, -200 + 7 * k, 30]);
  const autre: TracePiste = [
    [900, 0, 30],
    [900, 500, 30],
  ];
  // Its axis is 25 m from the other's and both are 30 m wide, so the bands overlap by 5 m and
  // leave no edge between them.
  const collee: TracePiste = [
    [925, 0, 30],
    [925, 500, 30],
  ];
  const { n, px } = dessineCarte([biais, autre, collee]);
  const cherche = creeBordPisteVisible({ data: px, width: n, height: n });
  const l = Math.hypot(9, 7);
  const e = { x: biais[30][0], z: biais[30][1], tx: 9 / l, tz: 7 / l, w: 30 };
  for (const cote of [1, -1]) {
    expect(cherche(e, cote)!.d).toBeCloseTo(bordPisteGeometrique(e, cote).d, 0);
  }
  expect(cherche({ ...e, x: 0, z: 900 }, 1)).toBeNull();
  // Heading +z, side 1 lies toward -x, which is open, and side -1 toward the joined piste.
  const jonction = { x: 900, z: 250, tx: 0, tz: 1, w: 30 };
  expect(cherche(jonction, -1)).toBeNull();
  expect(cherche(jonction, 1)!.x).toBeCloseTo(900 - 22.5, 0);

  // Heading and side distance, as the snow decodes them.
  const pixel = (x: number, z: number) => 4 * (Math.floor(u(z) * n) * n + Math.floor(u(x) * n));
  const k = pixel(e.x - e.tz * 9, e.z + e.tx * 9);
  // Two bytes span -96 to 96 m: 9 m is stored as 35839, that is 139 and 255.
  const cote = ((px[k + 1] * 256 + px[k + 2]) / 65535) * 192 - 96;
  expect(Math.abs(cote - 9)).toBeLessThan(2);
  // Headings start at byte 1: this one, 0.66 rad, is stored as 28.
  expect(((px[k + 3] - 1) / 254) * 2 * Math.PI).toBeCloseTo(Math.atan2(7, 9), 1);
});
