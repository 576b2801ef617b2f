/*
 * Checks the ice from the strength of a plate at a point, through the lookup over the laid plates
 * and the choice between file and draw, to the colours of the terrain. Plates reach the lookup
 * through `glacePosee`, either straight from a test or by way of `buildIcePatches`. Plates, ice
 * switch and obstacles are module state that the tests share, so they are reset after each one.
 */
import { Color, MeshStandardMaterial } from 'three';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { buildTerrainGeo, setTerrainDensity } from '../../terrain/dessin/geometrie-terrain';
import { TERRAIN_G_DEFAUT } from '../../terrain/dessin/maillage-terrain';
import { creeMaillageTerrain } from '../../terrain/dessin/tuiles-terrain';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { facteurGlace } from '../../terrain/neige/glace-facteur';
import { glacePosee, iceData, iceFactorAt, reglages } from '../../terrain/neige/glace-ici';
import { buildIcePatches, chargeGlace, iceMesure, semeGlace } from './glace';
import { applyIceTint } from './glace-aspect';

beforeAll(mesureAltitudes);

/**
 * Takes the place of the browser's storage. The draw writes its plates there, so an empty map
 * shows that no draw took place.
 */
const semis = new Map<string, string>();
beforeEach(() => {
  semis.clear();
  vi.stubGlobal('localStorage', { setItem: (cle: string, v: string) => semis.set(cle, v) });
});
afterEach(() => {
  vi.unstubAllGlobals();
  glacePosee([]);
  reglages.ENABLE_ICE = true;
  OBSTACLES.length = 0;
});

const M = 1 / 5000;

test.each([
  ['on its middle', 0, 1],
  ['half way to its rim', 10, 0.5],
  ['on its rim', 20, 0],
  ['where a stronger one overlaps', 45, 0.625],
])('a plate is a cone: %s', (_nom, x, attendu) => {
  // At 45 m the first plate no longer reaches, and the centre of the second is 15 m away: 1 - 15 /
  // 40 = 0.625.
  const plaques = [
    { u: 0.5, v: 0.5, rad: 20 },
    { u: 0.5 + 60 * M, v: 0.5, rad: 40 },
  ];
  expect(facteurGlace(plaques, 0.5 + x * M, 0.5, 5000)).toBeCloseTo(attendu, 9);
});

test('one cell knows all that reaches it, on both sides of the summit', () => {
  const plaques = [
    { u: 0.5 - 10 * M, v: 0.5 + 3 * M, rad: 73 },
    { u: 0.5 + 126 * M, v: 0.5 - 127 * M, rad: 30 },
    { u: 0.5 + 150 * M, v: 0.5, rad: 14 },
  ];
  glacePosee(plaques);
  for (let x = -200; x <= 200; x += 7) {
    for (let z = -200; z <= 200; z += 9) {
      const [u, v] = [0.5 + x * M, 0.5 + z * M];
      // Exact equality: the lookup may not miss a plate that a pass over the full list would find.
      expect(iceFactorAt(u, v)).toBe(facteurGlace(plaques, u, v, 5000));
    }
  }
  // The plates stay laid, and the first would give about 0.86 here: the switch alone brings 0.
  reglages.ENABLE_ICE = false;
  expect(iceFactorAt(0.5, 0.5)).toBe(0);
});

describe('the plates of the mountain', () => {
  const repond = (corps: string): Promise<void> => {
    vi.stubGlobal('fetch', async () => new Response(corps));
    return chargeGlace();
  };

  test('are those of the file, without what is no plate', async () => {
    await repond(
      '[{"u":0.6,"v":0.7,"rad":34,"x":1}, {"u":0.1,"v":null,"rad":9}, {"u":0.5,"v":0.5,"rad":1e12}, {"u":8e8,"v":0.5,"rad":9}, 7, null]',
    );
    buildIcePatches();
    expect(iceData).toEqual([{ u: 0.6, v: 0.7, rad: 34 }]);
    expect(semis.size).toBe(0);
  });

  // None of these bodies yields a filled array, the last because it does not parse, so the seeded
  // draw takes over.
  test.each(['[]', '{"u":1}', '<html>'])('are drawn when the file says %s', async (corps) => {
    await repond(corps);
    buildIcePatches();
    expect(iceData).toHaveLength(16);
    const garde = JSON.parse(semis.get('crivane.glaceAuto')!);
    expect(garde[0].u).toBeCloseTo(iceData[0].u, 5);
  });

  test('drawn ones keep to even snow, off each other and off what is solid', () => {
    const [{ u, v }] = semeGlace();
    // The best plate of the first draw now has an obstacle in its middle, so the next draw must
    // give it up. The tree clears nothing, whatever its radius.
    OBSTACLES.push({ u, v, rad: 2 }, { u: 0.4, v: 0.6, rad: 300, tree: true });
    const plaques = semeGlace();
    expect(semeGlace()).toEqual(plaques);
    for (const [i, p] of plaques.entries()) {
      const { roc, crete } = iceMesure(p.u, p.v, p.rad);
      expect(roc).toBeLessThanOrEqual(0.05);
      expect(crete).toBeLessThanOrEqual(0.45);
      expect(Math.hypot(p.u - u, p.v - v) * 5000).toBeGreaterThan(p.rad + 2);
      for (const q of plaques.slice(0, i)) {
        // The gap asked for halves at each pass, and the fifth still wants 260 / 16 = 16.25 m.
        expect(Math.hypot(p.u - q.u, p.v - q.v) * 5000).toBeGreaterThan(16);
      }
    }
  });
});

test('the terrain shows the plates, however often it is painted', () => {
  setTerrainDensity(160);
  etatVue.terrainMesh = creeMaillageTerrain(buildTerrainGeo(), new MeshStandardMaterial());
  const plaque = { u: 0.6, v: 0.6, rad: 200 };
  glacePosee([plaque]);
  applyIceTint();
  const { position, aIce, color } = etatVue.terrainMesh.geometry.attributes;
  // A copy, or the second tint could change both sides of the comparison.
  const couleurs = color.array.slice();
  applyIceTint();
  expect(color.array).toEqual(couleurs);
  const bleu = new Color(0xdfe9ff).r;
  const vus = { glace: 0, neige: 0 };
  for (let k = 0; k < position.count; k++) {
    const d = Math.hypot(position.getX(k) - wX(plaque.u), position.getZ(k) - wZ(plaque.v));
    // From 200 to 230 m a vertex may show anything; elsewhere a mismatch throws. `Math.fround`
    // rounds the blue as a 32-bit attribute does.
    if (d < 200 && aIce.getX(k) > 0 && color.getX(k) < bleu) vus.glace++;
    else if (d > 230 && aIce.getX(k) === 0 && color.getX(k) === Math.fround(bleu)) vus.neige++;
    else if (d < 200 || d > 230) throw new Error(`wrong ${d} m from the plate`);
  }
  expect(vus.glace).toBeGreaterThan(50);
  etatVue.terrainMesh = null;
  setTerrainDensity(TERRAIN_G_DEFAUT);
});
