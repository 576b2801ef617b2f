/*
 * Drives the baked-shadow tiles image by image against a fake renderer, a fake tile decoder and a
 * stubbed fetch. Each call of otMaj stands for one image; the fake copyTextureToTexture records
 * what was handed over, while otU and arbre.castShadow show the outcome. Module state carries over
 * from test to test, so they have to run in this order: the block and fade left by one are where
 * the next begins. The last test starts over with fresh modules.
 */
import { type Box2, InstancedMesh, Object3D, type WebGLRenderer } from 'three';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { moonDir } from '../ciel/lumiere-nuit';
import { ombreStatique } from './ombres-statiques';
import { BANDE, otCharge0, otEnvoie, otEtat, otMaj, otU } from './ombres-tuiles';

const N = 1024;
const lues: string[] = [];
// Vitest hoists this call above the imports, so the factory itself must not read N or lues; the
// function inside does so later, when a tile is asked for.
vi.mock('./ombre-tuile-fil', () => ({
  async otLisTuile(url: string) {
    const nom = url.slice(-2);
    lues.push(nom);
    if (nom === '54') throw new Error('absente');
    // Eleven sizes, from 1024 texels down to 1, at two bytes per texel. The 9 tells a decoded tile
    // from a neutral one, which is filled with 255.
    return Array.from({ length: 11 }, (_, k) => new Uint8Array(2 * (N >> k) ** 2).fill(9));
  },
}));
vi.mock('./ombre-tuile-url', () => ({
  adresseTuileOmbre: (_d: string, _f: unknown, x: number, z: number) => `${x}${z}`,
}));

/** Layer and first byte of each large piece that went to the graphics card. */
let envois: [couche: number, octet: number][] = [];
let lignes: number[] = [];
const arbre = new InstancedMesh(undefined, undefined, 0);
let fiche: object;

beforeAll(() => {
  vi.stubGlobal('location', { href: 'http://localhost/' });
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify(fiche)));
  etatVue.renderer = {
    capabilities: { getMaxAnisotropy: () => 4 },
    shadowMap: {},
    copyTextureToTexture(
      { image }: { image: { width: number; data: Uint8Array } },
      _vers: unknown,
      zone: Box2,
      { z }: { z: number },
    ) {
      lignes = [zone.min.y, zone.max.y];
      if (image.width === N) envois.push([z, image.data[0]]);
    },
  } as unknown as WebGLRenderer;
  etatVue.dtImg = 0.1;
  ombreStatique(arbre);
  etatVue.scene.add(arbre);
});
afterAll(() => {
  etatVue.renderer = null;
  vi.unstubAllGlobals();
});

const bloc = () => otU.neuf.value.toArray();

/** Lives through images until the block around the rider is `x`, and answers their largest number of pieces. */
async function jusqua(x: number): Promise<number> {
  let plus = 0;
  for (let k = 0; k < 60 && bloc()[0] !== x; k++) {
    envois = [];
    otMaj();
    plus = Math.max(plus, envois.length);
    // Lets the pending read settle and clear enCours; until then the next image can't ask for
    // another tile.
    await Promise.resolve().then(() => new Promise((suite) => setTimeout(suite)));
  }
  return plus;
}

test('tiles baked for another moon are refused, and live shadows serve', async () => {
  fiche = { tuiles: 8, n: N, tuile_m: 625, canaux: 2, lune: { x: 0, y: 1, z: 0 } };
  expect(await otCharge0()).toBe(false);
  expect(otEtat.raison).toBe('lune différente');
  otMaj();
  expect([otU.part.value.y, arbre.castShadow]).toEqual([0, true]);
});

test('the rider’s own block comes first, whole; the next one comes bit by bit', async () => {
  fiche = { ...fiche, lune: { x: moonDir.x, y: moonDir.y, z: moonDir.z } };
  expect(await otCharge0()).toBe(true);
  // (-1200 + 2500) / 625 = 2.08 lies in the first half of tile 2, so the block starts at 1; z
  // gives 4.16 and starts at 3.
  etatVue.rider.position.set(-1200, 0, 100);
  await jusqua(1);
  expect(lues.sort()).toEqual(['13', '14', '23', '24']);
  expect([otU.part.value.y, arbre.castShadow]).toEqual([1, false]);
  const plantePlusTard = new Object3D();
  ombreStatique(plantePlusTard);
  expect(plantePlusTard.castShadow).toBe(false);

  etatVue.rider.position.x = -900;
  const avant = bloc();
  // -900 gives 2.56, so the block moves on to 2 while the rider's tile 2,4 is still shown: nothing
  // presses, and one band goes out per image.
  expect(await jusqua(2)).toBe(1);
  // The other set of layers: what is seen is never written over.
  expect(bloc()[2]).not.toBe(avant[2]);
  expect(otU.vieux.value.toArray()).toEqual(avant);
  expect(otU.part.value.x).toBe(0);
});

test('a smaller size of a tile goes to the card whole, however many rows it has', () => {
  const n = 2 * BANDE;
  const octets = new Uint8Array(2 * n * n);
  otEnvoie(octets, n, 1, 0);
  expect(lignes).toEqual([0, n]);
  otEnvoie(octets, n, 0, 0, BANDE / 2);
  expect(lignes).toEqual([BANDE / 2, 1.5 * BANDE]);
});

test('by day no shadow of the moon is left, and trees cast in the sun', () => {
  etatJeu.ENABLE_MODE_JOUR = true;
  otMaj();
  expect([otU.part.value.y, arbre.castShadow]).toEqual([0, true]);
  etatJeu.ENABLE_MODE_JOUR = false;
  otMaj();
  // The fade isn't complete here, but an old set exists, so baked shadows may already serve alone.
  expect([otU.part.value.y, arbre.castShadow]).toEqual([1, false]);
});

test('a tile that can’t be read hides nothing, and keeps none of the others waiting', async () => {
  etatVue.rider.position.set(900, 0, 100);
  const vus: [number, number][] = [];
  for (let k = 0; k < 60 && bloc()[0] !== 4; k++) {
    envois = [];
    otMaj();
    vus.push(...envois);
    await new Promise((suite) => setTimeout(suite));
  }
  expect(bloc()[0]).toBe(4);
  const premiere = bloc()[2];
  const octets = [0, 1, 2, 3].map((k) => vus.find(([couche]) => couche === premiere + k)?.[1]);
  // The rider at 5.44, 4.16 needs the block from 4,3 on; its fourth tile, 54, fails to load and
  // goes out as 255.
  expect(octets).toEqual([9, 9, 9, 255]);
});

// Reading four tiles takes five images. At 0.01 s each that is 0.05 s, below ARRIVEE_S, so the set
// stands at once; at 0.2 s it is 1 s, and the fade starts from 0.
test.each([
  ['stands there when the ink goes', 0.01, -1800, 0, 1],
  ['fades in when it comes later', 0.2, 1200, 5, 0],
])('after a journey the shadow %s', async (_nom, dt, x, bloc, part) => {
  etatVue.dtImg = dt;
  otU.part.value.x = 1;
  etatVue.rider.position.set(x, 0, -1800);
  await jusqua(bloc);
  expect(otU.neuf.value.x).toBe(bloc);
  expect(otU.part.value.x).toBe(part);
});

test('shadows that are baked while one rides come bit by bit, and fade in over the live ones', async () => {
  vi.resetModules();
  const { otCharge0, otMaj, otU } = await import('./ombres-tuiles');
  const neuve = (await import('../../etat/etat-vue')).etatVue;
  Object.assign(neuve, { renderer: etatVue.renderer, dtImg: 0.5 });
  arbre.castShadow = true;
  neuve.scene.add(arbre);

  vi.useFakeTimers();
  // The 404 marks the shadows as late and sets a timer for another try, which the fake clock then
  // reaches without a real wait of ten seconds.
  vi.stubGlobal('fetch', async () => new Response(null, { status: 404 }));
  expect(await otCharge0()).toBe(false);
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify(fiche)));
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();

  const suite: string[] = [];
  for (let k = 0; k < 60 && arbre.castShadow; k++) {
    envois = [];
    otMaj();
    expect(envois.length).toBeLessThan(2);
    const { x, y } = otU.part.value;
    if (y) suite.push(`${x.toFixed(1)} ${arbre.castShadow}`);
    await new Promise((fait) => setTimeout(fait));
  }
  // Each image adds 0.5 / 1.2, about 0.42. With no old set to lean on, live shadows stay until the
  // share reaches 1.
  expect(suite).toEqual(['0.0 true', '0.4 true', '0.8 true', '1.0 false']);
});
