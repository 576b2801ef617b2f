/*
 * Checks the measuring helpers behind the render probes on tiny scenes and arrays whose answers
 * can be worked out by hand. Nothing is drawn: shapes, layer masks, pixel lists and ground heights
 * are handed straight to the helpers. The camera is the one shared through `etatVue`, so it is put
 * back to a known pose before each test. Ground is given as a function of `u` and `v`, and ridges
 * are placed relative to `moonDir`, so these cases follow the moon's direction.
 */
import {
  BoxGeometry,
  BufferGeometry,
  DataTexture,
  Float32BufferAttribute,
  Group,
  Mesh,
  RGFormat,
  Vector3,
} from 'three';
import { beforeEach, expect, test } from 'vitest';
import { etatVue } from '../../../etat/etat-vue';
import { moonDir } from '../../../render/ciel/lumiere-nuit';
import { partEcranDe, rideau } from './banc-cout';
import { ecartImages } from './contraste-ombres';
import { relief, voitParPas } from './filtre-ombres';
import { enfouie, nappesDe } from './flaques-fenetres';
import { poidsTexture } from './inventaires';

const cube = (x: number, y: number, z: number, cote: number): Mesh => {
  const mesh = new Mesh(new BoxGeometry(cote, cote, cote));
  mesh.position.set(x, y, z);
  mesh.updateMatrixWorld();
  return mesh;
};

// With 90° and a square picture the view is twice as wide as it is far, which gives the round
// shares below. `fov` and `aspect` count only once the projection matrix is rebuilt.
beforeEach(() => {
  const { camera } = etatVue;
  Object.assign(camera, { fov: 90, aspect: 1 });
  camera.position.set(0, 0, 0);
  camera.rotation.set(0, 0, 0);
  camera.updateProjectionMatrix();
});

// The last but one spans x from 10 at up to 50 m ahead, so its left edge falls at 10 / 50 = 0.2:
// 0.8 of the half-widths by the full height of 2, over 4, makes 0.4.
test.each([
  // Its front face is 10 m wide where the view is 20 m wide.
  ['before the camera', cube(0, 0, -15, 10), 0.25],
  ['all around the camera', cube(0, 0, 0, 10), 1],
  ['behind it', cube(0, 0, 15, 10), 0],
  ['beside the view', cube(50, 0, -15, 10), 0],
  // It reaches from behind the camera to far before it, to the right alone.
  ['along the right side', cube(60, 0, 0, 100), 0.4],
  ['nothing in it', new Group(), 0],
])('share of the screen: %s', (_nom, objet, part) => {
  expect(partEcranDe(objet)).toBeCloseTo(part, 2);
});

test('a curtain hides one list at a time, never its children, and gives all back', () => {
  const [a, b] = [new Group(), new Group()];
  a.add(b);
  a.layers.set(3);
  const { cache, leve } = rideau();
  // The object given twice must keep its first mask: saved again, it would be 0 and lost. Layer 3
  // is bit 8.
  cache([a, a]);
  expect([a.layers.mask, b.layers.mask]).toEqual([0, 1]);
  cache([b]);
  expect([a.layers.mask, b.layers.mask]).toEqual([8, 0]);
  leve();
  expect([a.layers.mask, b.layers.mask]).toEqual([8, 1]);
});

test.each([
  ['a picture with its smaller copies', { generateMipmaps: true }, 21.4],
  ['one without', {}, 16],
  ['of two channels', { format: RGFormat }, 8],
  ['that has not come yet', { image: null }, 0],
])('memory of a texture: %s', (_nom, champs, mo) => {
  // Size alone decides, as there is no data: 2048 × 2048 × 4 bytes are 16 MiB.
  const texture = new DataTexture(null, 2048, 2048);
  expect(poidsTexture(Object.assign(texture, champs))).toBeCloseTo(mo, 1);
});

test('two pictures differ where three colours differ by more than 6 in all', () => {
  const avec = [10, 10, 10, 255, 10, 10, 10, 255];
  // The first pixel is off by 2 + 2 + 2 = 6, which isn't enough, the second by 2 + 2 + 3 = 7.
  // Alpha drops to 0 there without adding to it, and the mean covers changed pixels alone.
  expect(ecartImages(avec, [12, 12, 12, 255, 12, 12, 13, 0])).toMatchObject({
    pixels_qui_changent: 1,
    part: '50.00 %',
    ecart_moyen: 7,
  });
  expect(ecartImages(avec, avec)).toMatchObject({ pixels_qui_changent: 0, ecart_moyen: 0 });
});

test('a ridge towards the moon hides her, one on the other side does not', () => {
  const crete = (cote: number) => (u: number, v: number) => {
    const m = ((u - 0.5) * moonDir.x + (v - 0.5) * moonDir.z) * 5000 * cote;
    return m > 50 ? 400 : 0;
  };
  const pied = { x: 0, y: 2, z: 0 };
  expect(relief(pied, crete(1))).toBeGreaterThan(50);
  expect(relief(pied, crete(-1))).toBeNull();
  // From 500 m up, the ridge of 400 m lies below the eye.
  expect(relief({ ...pied, y: 500 }, crete(1))).toBeNull();
  expect(voitParPas(pied, crete(1))).toBe(false);
  // Between two of the wide steps that there were once.
  const lame = (u: number, v: number): number => {
    const m = ((u - 0.5) * moonDir.x + (v - 0.5) * moonDir.z) * 5000;
    return Math.abs(m - 535) < 12 ? 2000 : 0;
  };
  expect(relief(pied, lame)).toBeGreaterThan(1000);
  expect(voitParPas(pied, lame)).toBe(true);
});

test('pools of one mesh are told apart, and judged by their faces', () => {
  const geo = new BufferGeometry().setIndex([0, 1, 2, 3, 4, 5]);
  const places = [0, 1, 0, 3, 1, 0, 0, 1, 3, 9, 1, 0, 12, 1, 0, 9, 1, 3];
  geo.setAttribute('position', new Float32BufferAttribute(places, 3));
  // Only the index counts here: the first three corners belong to one lamp, the last three to
  // another.
  const lampes = [0, 5, 0, 9, 5, 0].flatMap((_, k) => (k < 3 ? [0, 5, 0, -1] : [9, 5, 0, -1]));
  geo.setAttribute('aLampe', new Float32BufferAttribute(lampes, 4));
  const deux = nappesDe(new Mesh(geo), 'aLampe');
  expect(deux.map(({ lampe }) => lampe)).toEqual([new Vector3(0, 5, 0), new Vector3(9, 5, 0)]);
  // Snow that rises in the middle of a face hides it, though all corners lie above.
  const bosse = (x: number): number => (x > 9.5 && x < 11 ? 1.4 : 0);
  // The second face has its corners at x = 9 and 12, clear of the bump, but its centre at x = 10
  // lies at height 1 under snow of 1.4.
  expect(deux.map((n) => enfouie(n, bosse).sous)).toEqual([0, 1]);
  expect(enfouie(deux[1], bosse).secteurs[1]).toEqual({ faces: 1, sous: 1 });
  expect(nappesDe(new Mesh(geo), 'aVitre')).toEqual([]);
});
