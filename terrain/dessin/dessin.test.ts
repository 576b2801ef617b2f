/*
 * Builds the real terrain once and checks that its mesh, the height lookups and the choice of
 * tiles agree with each other. Most tests read the shared `geo` or module state such as the grid
 * size and `SCULPTS`, so those that change such state put it back for the next. The sculpt test
 * raises vertices of `geo` itself, and therefore stands after the tests that read the mesh. The
 * last ones need no mesh: they cover stored sculpts, the filling of hollows and the slope.
 */
import {
  type BufferGeometry,
  Frustum,
  type Material,
  Matrix4,
  PerspectiveCamera,
  Vector3,
} from 'three';
import { beforeAll, expect, test, vi } from 'vitest';
import { enCarte } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { genFeatures } from '../formes/terrain-features';
import { elevAt, mesureAltitudes, minE } from '../hauteurs/elevation';
import { loadSculpts, SCULPTS } from '../hauteurs/sculptures';
import { buildTerrainGeo, rebuildTerrain, terrainInstalle } from './geometrie-terrain';
import {
  auDelaDuBord,
  axesTerrain,
  carreauM,
  expandTerrain,
  regleTerrainG,
} from './maillage-terrain';
import { combleCuvettes, computeFlowField, gradAt } from './pente';
import { hDessine, hSolDessine, solDessineReset } from './sol-dessine';
import { choisitTuiles, creeMaillageTerrain } from './tuiles-terrain';

let geo: BufferGeometry;
/**
 * Splits the map in two: a horizon of 1e9 m hides the moon for u above 0.5, and -Infinity leaves
 * the other half lit.
 */
const horizonLune = (u: number): number => (u > 0.5 ? 1e9 : -Infinity);

// The order matters: heights are stored relative to `minE`, which must be measured on the finished
// relief, and the moonlight is baked from `horizonLune` while the geometry is built.
beforeAll(() => {
  genFeatures();
  mesureAltitudes();
  terrainInstalle({ horizonLune, applyIceTint: () => {}, reseatSummitDecor: () => {} });
  geo = buildTerrainGeo();
});

test('the grid is dense in the play square and reaches the far mountains', () => {
  const axes = axesTerrain(768, 2);
  expect([axes.length, axesTerrain(768).length]).toEqual([661, 769]);
  expect([axes[0], axes[660]].map((p) => expandTerrain(p, 5000))).toEqual([-11500, 11500]);
  expect(carreauM()).toBeCloseTo(9.0422, 4);
});

test.each([
  [100, 128],
  [1536.4, 1536],
  [1e9, 4096],
  [Number.NaN, 768],
])('grid size %d becomes %d', (demande, obtenu) => {
  expect(regleTerrainG(demande)).toBe(obtenu);
  // The grid size is shared by the module, so the usual one is restored for the next tests.
  regleTerrainG(768);
});

/** Height of the mesh under a point, read from its own triangles. */
function hauteurMaille(x: number, z: number): number {
  const pos = geo.attributes.position;
  const index = geo.index!;
  for (let t = 0; t < index.count; t += 3) {
    const [a, b, c] = [index.getX(t), index.getX(t + 1), index.getX(t + 2)];
    const [ax, az] = [pos.getX(a), pos.getZ(a)];
    // Cheap rejection by the first corner. It holds only where grid squares are at most 12 m wide;
    // on wider ones a triangle that contains the point could be skipped.
    if (Math.abs(ax - x) > 12 || Math.abs(az - z) > 12) continue;
    const [bx, bz, cx, cz] = [pos.getX(b), pos.getZ(b), pos.getX(c), pos.getZ(c)];
    const det = (bz - cz) * (ax - cx) + (cx - bx) * (az - cz);
    // Barycentric weights: p for a, q for b and the rest for c. A negative one means that the
    // point is outside.
    const p = ((bz - cz) * (x - cx) + (cx - bx) * (z - cz)) / det;
    const q = ((cz - az) * (x - cx) + (ax - cx) * (z - cz)) / det;
    if (p < 0 || q < 0 || p + q > 1) continue;
    return p * pos.getY(a) + q * pos.getY(b) + (1 - p - q) * pos.getY(c);
  }
  // NaN makes the comparison fail when no triangle was found.
  return Number.NaN;
}

test('things stand on the snow as drawn, not on the height function', () => {
  let ecart = 0;
  for (let k = 1; k <= 12; k++) {
    // The sines scatter twelve repeatable points within 2,200 m of the centre.
    const x = Math.sin(k * 12.9) * 2200;
    const z = Math.sin(k * 78.2) * 2200;
    const u = x / 5000 + 0.5;
    const v = z / 5000 + 0.5;
    expect(hDessine(u, v)).toBeCloseTo(hauteurMaille(x, z), 2);
    ecart = Math.max(ecart, Math.abs(hSolDessine(u, v) - elevAt(u, v)));
  }
  // Shows that the two heights really differ somewhere, so agreement with the mesh can't come from
  // the height function alone.
  expect(ecart).toBeGreaterThan(0.02);
});

test('every vertex looks up, and the moon lights what is above its horizon', () => {
  const { normal, aLune, uv } = geo.attributes;
  for (let k = 0; k < normal.count; k += 97) {
    expect(normal.getY(k)).toBeGreaterThan(0.3);
    const [u, v] = [uv.getX(k), uv.getY(k)];
    const loin = Math.max(Math.abs(u - 0.5), Math.abs(v - 0.5));
    // Up to 0.6 from the centre the horizon counts in full, as (0.75 - 0.6) / 0.15 = 1; from 0.75
    // on it counts for nothing and the light is 1. The blend between them is left unchecked.
    if (loin < 0.6) expect(aLune.getX(k)).toBe(u > 0.5 ? 0 : 1);
    if (loin > 0.75) expect(aLune.getX(k)).toBe(1);
  }
});

/** Whether the drawn snow stands between a camera and a point. */
function derriereLaNeige({ x, y, z }: Vector3, p: Vector3): boolean {
  // Samples the line of sight about every 3 m on the map. Both ends are left out, so that the snow
  // at the point itself doesn't hide it.
  const pas = Math.ceil(Math.hypot(p.x - x, p.z - z) / 3);
  for (let k = 1; k < pas; k++) {
    const t = k / pas;
    const sol = hDessine(enCarte(x + t * (p.x - x)), enCarte(z + t * (p.z - z)));
    if (sol > y + t * (p.y - y)) return true;
  }
  return false;
}

test.each([
  ['over the summit', 0, -20, 0, 20, 40_000],
  ['down a slope', 0, 900, 0, 910, 110_000],
  ['up from the valley', 60, 2300, 40, 2000, 100_000],
  ['across a flank', 700, 700, 800, 600, 100_000],
])('%s a camera draws all snow that it sees, in a few calls', (_nom, x, z, vx, vz, triangles) => {
  const sol = (x: number, z: number): number => hDessine(enCarte(x), enCarte(z));
  const camera = new PerspectiveCamera(60, 16 / 9, 0.4, 80000);
  camera.position.set(x, sol(x, z) + 5, z);
  camera.lookAt(vx, sol(vx, vz) + 3, vz);
  // No renderer runs here, so the camera's inverse matrix must be brought up to date by hand
  // before the frustum is made.
  camera.updateMatrixWorld();
  const projection = new Matrix4().multiplyMatrices(
    camera.projectionMatrix,
    camera.matrixWorldInverse,
  );
  const vue = new Frustum().setFromProjectionMatrix(projection);
  expect(choisitTuiles(geo, vue)).toBeLessThan(triangles);
  expect(geo.groups.length).toBeLessThan(20);

  // Marks the vertices used by a drawn group, so that a visible vertex without a mark reveals a
  // missing tile.
  const dessines = new Uint8Array(geo.attributes.position.count);
  for (const { start, count } of geo.groups) {
    for (let k = start; k < start + count; k++) dessines[geo.index!.getX(k)] = 1;
  }
  const point = new Vector3();
  let visibles = 0;
  let manquants = 0;
  for (let k = 0; k < dessines.length; k += 3) {
    point.fromBufferAttribute(geo.attributes.position, k);
    if (!vue.containsPoint(point) || auDelaDuBord(point.x, point.z)) continue;
    if (dessines[k]) visibles++;
    else if (!derriereLaNeige(camera.position, point)) manquants++;
  }
  expect(manquants).toBe(0);
  // Without this, a view that holds no snow would pass with nothing missing.
  expect(visibles).toBeGreaterThan(300);
});

test('a sculpt raises the drawn snow once the terrain is rebuilt', () => {
  // `rebuildTerrain` returns at once when no mesh is set.
  etatVue.terrainMesh = creeMaillageTerrain(geo, {} as Material);
  const [u, v] = [0.6, 0.6];
  const avant = hDessine(u, v);
  // The fields must agree: (0.6 - 0.5) * 5000 = 500 m, and r2 is 60 * 60.
  SCULPTS.push({ wx: 500, wz: 500, r2: 3600, str: 8, u, v, r: 60 });
  rebuildTerrain();
  expect(hDessine(u, v) - avant).toBeCloseTo(8, 0);
  SCULPTS.length = 0;
  // Makes later height lookups forget the sculpt; the vertices of `geo` keep their bump.
  solDessineReset();
});

test.each([
  ['text that is no JSON', '{', 0],
  ['an object', '{"u":0.5}', 0],
  [
    'entries of other forms',
    '[null,3,{"u":"a"},{"u":0.5,"v":0.5,"r":0,"s":5},{"u":0.5,"v":0.5,"r":60,"s":1e300}]',
    0,
  ],
  ['one good entry among bad ones', '[7,{"u":0.5,"v":0.5,"r":60,"s":8}]', 1],
])('stored sculpts: %s', (_nom, texte, n) => {
  vi.stubGlobal('document', {});
  vi.stubGlobal('localStorage', { getItem: () => texte });
  loadSculpts();
  vi.unstubAllGlobals();
  expect(SCULPTS).toHaveLength(n);
  SCULPTS.length = 0;
});

test('a hollow fills to the lowest point of its rim, and open ground stays', () => {
  const n = 180;
  // A ramp that rises 1 m per column. The pit spans columns 80 to 89, so its lowest rim is column
  // 79, at 100 + 79 = 179.
  const h = Float32Array.from({ length: n * n }, (_, k) => 100 + (k % n));
  const brut = h.slice();
  for (let j = 80; j < 90; j++) h.fill(20, j * n + 80, j * n + 90);
  combleCuvettes(h);
  for (let j = 80; j < 90; j++) {
    for (let i = 80; i < 90; i++) expect(h[j * n + i]).toBe(179);
  }
  expect(h[40 * n + 40]).toBe(brut[40 * n + 40]);
});

test('the pull points down each axis', () => {
  computeFlowField();
  // Each point lies on one axis, 1,000 m from the centre, so swapped axes or a flipped sign would
  // show.
  expect(gradAt(0.5, 0.7).gz).toBeLessThan(-0.1);
  expect(gradAt(0.3, 0.5).gx).toBeGreaterThan(0.1);
  expect(minE).toBe(0);
});
