// Questions about shadow tiles: long images, and places whose tiles are brought by hand.
import '../../../tests/outils/sans-page';

import type { WebGLRenderer } from 'three';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { etatVue } from '../../../etat/etat-vue';
import { moonDir } from '../../../render/ciel/lumiere-nuit';
import { otCharge0, otMaj, otU } from '../../../render/ombres-cuites/ombres-tuiles';
import { periode } from './ombres-cuites';
import { commandes, jugeSaccades } from './tuiles-ombre';

const N = 1024;
// Vitest hoists this call above the imports, so the factory may read N only once a tile is asked
// for. Eleven levels go from 1024 pixels down to 1, with two bytes a pixel; their 9 is what "ou"
// reads back below.
vi.mock('../../../render/ombres-cuites/ombre-tuile-fil', () => ({
  otLisTuile: async () =>
    Array.from({ length: 11 }, (_, k) => new Uint8Array(2 * (N >> k) ** 2).fill(9)),
}));

let envois = 0;

beforeAll(async () => {
  const lune = { x: moonDir.x, y: moonDir.y, z: moonDir.z };
  const fiche = { v: 1, n: N, tuiles: 8, tuile_m: 625, canaux: 2, lune };
  vi.stubGlobal('location', { href: 'http://localhost/' });
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify(fiche)));
  etatVue.renderer = {
    capabilities: { getMaxAnisotropy: () => 4 },
    shadowMap: {},
    getContext: () => ({ readPixels() {} }),
    copyTextureToTexture: () => void envois++,
  } as unknown as WebGLRenderer;
  etatVue.dtImg = 0.1;
  expect(await otCharge0()).toBe(true);
});
afterAll(() => {
  etatVue.renderer = null;
  vi.unstubAllGlobals();
});

// 29 images are too few to judge. With 32 the median is 5 and the threshold max(2 × 5, 5 + 8) =
// 13: the image of 13 ms isn't above it, those of 14 and 20 are.
test('an image is long beside the median, and tiles are blamed only where they arrived', () => {
  const images = Array.from({ length: 29 }, () => ({ ms: 5, tuiles: '' }));
  expect(jugeSaccades(images)).toMatchObject({ raison: expect.stringContaining('5 secondes') });
  images.push(
    { ms: 13, tuiles: 'envoi 4,4' },
    { ms: 14, tuiles: 'lue 4,4' },
    { ms: 20, tuiles: '' },
  );
  expect(jugeSaccades(images)).toMatchObject({
    ...{ seuil_ms: 13, longues: 2, longues_avec_tuiles: 1, longues_sans_tuiles: 1 },
    ...{ images_avec_evenement_tuile: 2, cout_moyen_image_tuile_ms: 13.5 },
  });
});

test('tiles come for any place, and the next images bring back those of the rider', async () => {
  const { tuiles } = commandes;
  const { position } = etatVue.rider;
  position.set(-900, 5, -900);
  // Also beside the tiles that are drawn, where the game would take its time.
  for (const [u, v, centre] of [
    [0.8, 0.8, [5, 5]],
    [0.8, 0.72, [5, 5]],
    [0.7, 0.7, [5, 5]],
    [0.66, 0.8, [4, 5]],
  ] as const) {
    expect(await tuiles('essai', u, v)).toMatchObject({ centre, montees: true, couches_pretes: 4 });
  }
  expect(position.toArray()).toEqual([-900, 5, -900]);
  // The rider is back in tile 2,2 while the tiles around 4,5 are still mounted, so he stands
  // outside them.
  expect(tuiles('ou')).toMatchObject({ couche: -1 });
  // Tiles are read through promises; the pause lets them settle between two updates.
  for (let k = 0; k < 60; k++) {
    otMaj();
    await new Promise((suite) => setTimeout(suite));
  }
  expect(tuiles('ou')).toMatchObject({ tuile_du_lugeur: [2, 2], lune: 9, ciel: 9 });
});

test('what a tile costs is measured where nobody sees it', () => {
  const { x: ax, z: base } = otU.neuf.value;
  envois = 0;
  expect(commandes.tuiles('cout')).toMatchObject({ couches: 8, Mo_par_couche: 2 });
  // One band to warm up, three single bands, then three whole tiles of two bands each.
  expect(envois).toBe(1 + 3 + 3 * 2);
  expect([otU.neuf.value.x, otU.neuf.value.z]).toEqual([ax, base]);
});

test('squares of a painted picture are measured between its edges', () => {
  const damier = (cote: number): number[] =>
    Array.from({ length: 2 * 64 }, (_, k) => ((k >> 1) / cote) & 1 && 255);
  // In 64 pixels, squares of 8 have edges from 8 to 56: 48 / 6 = 8. Squares of 40 show one edge,
  // which gives 0.
  expect([8, 5, 40].map((cote) => periode(damier(cote), 64, 0))).toEqual([8, 5, 0]);
  // A smaller copy has a grey pixel at each edge.
  const reduite = damier(8).map((v, k, tous) => (v + (tous[k + 2] ?? v)) / 2);
  // That grey, 127.5, counts as dark, so edges fall at 8, 15, 24 and on to 56: gaps of 7 and 9
  // that average 8.
  expect(periode(reduite, 64, 0)).toBe(8);
});
