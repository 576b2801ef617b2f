// Which ground throws the sled, and which can be pumped.
import { expect, test } from 'vitest';
import { formeSol, teinteForme } from './halo-saut';

const forme = { fine: 0, crete: 0, montee: 0 };
// The first two rows bracket the threshold: 0.006 stays under it, while 0.00633 just passes and
// gets the base share of 0.32. The sharp crest is capped at 0.32 + 0.58 = 0.9.
test.each([
  ['a crest that throws nothing', { crete: -0.006, fine: 0.01 }, null],
  ['a crest that just throws', { crete: -0.00633 }, 0.32],
  ['a sharp crest', { crete: -0.05 }, 0.9],
  ['its far side', { crete: -0.05, montee: -0.1 }, null],
  ['a shallow hollow', { fine: 0.0008 }, null],
  ['a deep hollow', { fine: 0.022 }, 0.85],
])('%s', (_nom, change, part) => {
  const marque = teinteForme({ ...forme, ...change });
  expect(marque && Math.round(100 * marque.part) / 100).toBe(part);
});

test('a ridge across the way is a crest from every side, and the mountain’s own slope none', () => {
  const cone = (x: number, z: number): number => 900 - 0.4 * Math.hypot(x, z);
  // Straight down, the cone has no curvature; across the way it has about -0.4 / 1000 = -0.0004,
  // too little to throw.
  const pente = formeSol(1000, 0, cone)!;
  expect(teinteForme(pente)).toBeNull();
  expect(pente.montee).toBeCloseTo(0, 6);
  // At 995 the crest lies 5 m further out, so the way down climbs first.
  const bosse = formeSol(995, 0, (x, z) => cone(x, z) + 3 * Math.exp(-(((x - 1000) / 12) ** 2)))!;
  expect(bosse.crete).toBeLessThan(-0.006);
  expect(bosse.montee).toBeGreaterThan(0);
  expect(formeSol(0, 1, cone)).toBeNull();
});
