/*
 * Checks the fog banks without a renderer: where they stand, how they brake a sled, how they
 * drift, what reaches the shared uniforms, and where their colour lands in a patched shader. The
 * tests share the module's banks, clock and settings, so drift and fog depth carry over from one
 * to the next, and a test that switches a setting puts it back at its end.
 */
import {
  Color,
  type Material,
  MeshLambertMaterial,
  ShaderLib,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { beforeAll, expect, test } from 'vitest';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import type { Shader } from '../scene/greffe-cle';
import { sceneFog } from '../scene/scene';
import {
  bancU,
  brumeFrein,
  brumePas,
  buildFogBanks,
  etatBrume,
  FOG_BANKS,
  majBrume,
  reglages,
} from './bancs-brume';
import { applyBrumeVallee } from './brume-vallee';
import { greffeLustre } from './lune-greffes';

beforeAll(() => {
  // Runs once for the whole file: `buildFogBanks` appends to `FOG_BANKS`, so a second call would
  // double the banks.
  mesureAltitudes();
  buildFogBanks();
});

test('each slope has its bank, and a free way beside it', () => {
  expect(FOG_BANKS.map(({ u0, v0 }) => [Math.round(wX(u0)), Math.round(wZ(v0))])).toEqual([
    [77, 1418],
    [-77, -944],
    [-980, -77],
    [1013, -77],
  ]);
  for (const { ax, u0, v0, latHW, chute } of FOG_BANKS) {
    // Signed distance of the anchor from the slope's axis. With a half width of 133 m and an
    // offset of 77 m, a bank reaches 56 m past the axis.
    const cote = wZ(v0) * Math.cos(ax) - wX(u0) * Math.sin(ax);
    expect(Math.abs(cote)).toBeCloseTo(77, 0);
    expect(latHW - Math.abs(cote)).toBeLessThan(60);
    expect(chute).toBeLessThan(0);
  }
});

/** Lives through `n` steps at the middle of the first bank, wherever it drifts. */
function dedans(n: number): void {
  for (let i = 0; i < n; i++) brumePas(1 / 60, FOG_BANKS[0].u, FOG_BANKS[0].v);
}

test('fog holds a sled back by its steps; pictures, more or fewer, change nothing', () => {
  reglages.ENABLE_BRUME_VIVANTE = false;
  dedans(100);
  expect(etatBrume.fogInside).toBeCloseTo(1);
  expect(brumeFrein()).toBeCloseTo(0.0108);
  const avant = etatBrume.fogInside;
  for (let i = 0; i < 50; i++) majBrume();
  expect(etatBrume.fogInside).toBe(avant);
  // Each step keeps 0.85 of the depth: after 20 about 0.04 is left, below the 0.12 where braking
  // starts.
  for (let i = 0; i < 20; i++) brumePas(1 / 60, 0.5, 0.5);
  expect(brumeFrein()).toBe(0);
  reglages.ENABLE_BRUME_VIVANTE = true;
});

test('banks drift around their anchor, and never dissolve', () => {
  let loin = 0;
  // Counts sixtieths of a second: 270 steps of 1/3 s make 90 s, longer than the drift's 78 s cycle
  // and the breathing's 41 s.
  for (let i = 0; i < 90 * 60; i += 20) {
    brumePas(1 / 3, 0.5, 0.5);
    for (const { u, v, u0, v0, souffle } of FOG_BANKS) {
      loin = Math.max(loin, Math.hypot(u - u0, v - v0) * worldMeters);
      expect(souffle).toBeGreaterThanOrEqual(1 - reglages.BRUME_SOUFFLE - 1e-9);
    }
  }
  expect(loin).toBeGreaterThan(50);
  expect(loin).toBeLessThanOrEqual(55.001);
});

test('only the nearest bank is drawn, and clear air has no fog', () => {
  const la = (x: number, z: number): number => {
    etatVue.camera.position.copy(new Vector3(x, 300, z));
    majBrume();
    return bancU.uBancLieu.value.w;
  };
  expect(la(77, 1300)).toBeGreaterThan(0.01);
  expect(la(-1900, 1900)).toBe(0);
  reglages.ENABLE_FOG_BANKS = false;
  expect(la(77, 1300)).toBe(0);
  expect(sceneFog.near).toBe(3 * worldMeters);
  reglages.ENABLE_FOG_BANKS = true;
});

test('a bank hides the moonlit edges of things too, whichever graft came first', () => {
  const lustre = (mat: Material) => greffeLustre(mat, 1, 0, new Color());
  for (const greffes of [
    [lustre, applyBrumeVallee],
    [applyBrumeVallee, lustre],
  ]) {
    const mat = new MeshLambertMaterial();
    for (const fait of greffes) fait(mat);
    // Own uniforms, so that the grafts don't write into three's shared library entry.
    const shader = { ...ShaderLib.lambert, uniforms: {} } as Shader;
    mat.onBeforeCompile(shader, {} as WebGLRenderer);
    // The comma picks the place where the bank's colour is mixed in, not its declaration further
    // up.
    const [bord, banc] = ['uRimCol*rim', 'uBancTeinte, '].map((t) =>
      shader.fragmentShader.indexOf(t),
    );
    expect(bord).toBeGreaterThan(0);
    expect(banc).toBeGreaterThan(bord);
  }
});
