/*
 * Builds the far relief, injects it as a square image, then samples heights at polar points round
 * the origin; injection must precede the reads, and the closing null takes the image's place.
 */
import { expect, test } from 'vitest';
import { montFondAt, montFondInjecte } from '../terrain/hauteurs/mont-fond';
import { LOINTAIN, recetteSol } from '../terrain/hauteurs/recette';
import { montFond, PORTEE } from './mont-fond';

test('a low valley, five high crests with lower land behind, and no smooth hump left', () => {
  const d = montFond();
  montFondInjecte(d, Math.sqrt(d.length), PORTEE);
  const en = (a: number, R: number): number => montFondAt(Math.cos(a) * R, Math.sin(a) * R);
  for (const a of [0.7, 1.9, 3.1, 4.4, 5.6]) {
    expect(en(a, 4250)).toBeGreaterThan(750);
    expect(Math.min(en(a, 5200), en(a, 5600))).toBeLessThan(en(a, 4250) - 150);
  }
  for (let a = 0; a < 6.28; a += 0.02) {
    expect(en(a, 2850)).toBeLessThan(1);
    // Where the image lies lower, the smooth ranges of the baked ground show through.
    for (const R of [4750, 7500, 10_500]) {
      // A span of 5000 centred on the origin maps to 0..1; at a = 0, R = 4750 gives u = 1.45.
      const [u, v] = [Math.cos(a), Math.sin(a)].map((c) => 0.5 + (c * R) / 5000);
      expect(en(a, R)).toBeGreaterThan(recetteSol(u, v, LOINTAIN));
    }
  }
  montFondInjecte(null, 0, 0);
});
