/*
 * Bakes the shadows of simple posts and reads single pixels back: 0 is full shadow, 255 is lit.
 * Small helpers build a post and a tile that is read in metres. The tests share the settings, so
 * whichever switches one must put it back.
 */
import { BoxGeometry, Matrix4, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { ocuCuisTuile, reglages } from './ombre-tuile-cpu';
import { type Casteur, decritCasteur, longueurOmbre, ocuCuis, ocuDamier } from './ombres-balayage';

/** The moon stands 45° high in the east: shadows fall to smaller x. */
const lieu = { sol: () => 0, lune: new Vector3(1, 1, 0).normalize() };
const forme = new BoxGeometry(2, 10, 2).translate(0, 5, 0);
const poteau = (x: number, z = 0, nom = 'chalet'): Casteur =>
  decritCasteur(forme, new Matrix4().setPosition(x, 0, z), nom)!;

/** Shadow in a square of 32 m around 0, 0: a reader of places in metres. */
function tuile(casteurs: Casteur[], ici = lieu) {
  // Texels are half a metre wide and start at -16, so x = -4 is column 24. Only the row is rounded
  // down: x must be a multiple of 0.5.
  const { buf, nObj } = ocuCuisTuile(casteurs, ici, { x0: -16, z0: -16, cote: 32, n: 64 });
  return { nObj, en: (x: number, z: number) => buf[Math.floor(2 * z + 32) * 64 + 2 * x + 32] };
}

test.each([
  ['its own outline', true, 'chalet'],
  ['its box', false, 'chalet'],
  ['a cone', false, 'tree'],
])('a post of 10 m throws 10 m of shadow away from the moon, as %s', (_nom, maillage, nom) => {
  reglages.ENABLE_OMBRE_MAILLAGE = maillage;
  const { en } = tuile([poteau(0, 0, nom)]);
  reglages.ENABLE_OMBRE_MAILLAGE = true;
  expect([-1, -4, -6].map((x) => en(x, 0))).toEqual([0, 0, 0]);
  expect([3, -14].map((x) => en(x, 0))).toEqual([255, 255]);
  expect(en(-4, 3)).toBe(255);
});

test('two shadows that cross are no darker than one, and what stands far away is left out', () => {
  const { en, nObj } = tuile([poteau(0), poteau(2), poteau(16 + 69), poteau(16 + 71)]);
  // Half the tile and the margin make 16 + 70 = 86 m from the middle: the post at 85 counts, the
  // one at 87 doesn't.
  expect(nObj).toBe(3);
  expect(en(-4, 0)).toBe(0);
  expect(tuile([]).en(0, 0)).toBe(255);
});

test('a shadow ends on a slope that rises before it, and goes on beyond a crest', () => {
  // The ground rises by p for each metre along the shadow. From a top at 10 m, 10 - k meets k at
  // 5. With p = -0.5 they would meet at 20, but the search stops at 10 + 8 = 18.
  const pente = (p: number) => ({ ...lieu, sol: (u: number) => 5000 * p * (0.5 - u) });
  const longueurs = [pente(1), lieu, pente(-0.5)].map((ici) => longueurOmbre(poteau(0), ici));
  expect(longueurs).toEqual([5, 10, 18]);
});

test('the single picture holds the shadow where the post stands, and what is too wide is left out', async () => {
  const { px, n, gros } = await ocuCuis([poteau(100, -200)], lieu);
  const en = (x: number, z: number) =>
    px[Math.floor((z / 5000 + 0.5) * n) * n + Math.floor((x / 5000 + 0.5) * n)];
  expect([en(95, -200), en(108, -200), en(95, -190)]).toEqual([0, 255, 255]);
  expect(gros).toEqual([]);
  expect(decritCasteur(forme, new Matrix4().makeScale(30, 1, 30), 'lot')).toBeNull();
  // A rail is long, but narrow.
  expect(decritCasteur(forme, new Matrix4().makeScale(1, 1, 20), 'rail')?.ray).toBeGreaterThan(1);
});

test('the squares that check the way are 10 m wide, and never black', () => {
  // With 500 pixels for 5000 m each pixel is one square, so neighbours alternate.
  const { px, n } = ocuDamier(500);
  expect([px[0], px[1], px[n], px[n + 1]]).toEqual([60, 255, 255, 60]);
  expect(ocuDamier(100).n).toBe(256);
});
