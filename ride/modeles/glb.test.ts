/*
 * Writes small binary models in memory and reads them back through the parser, so that expected
 * sizes and colours follow from numbers set here. Some tests hand the bytes straight to the
 * reader; others pass through a stubbed fetch, whose answers each test queues before it loads. The
 * last test goes on to the nature models, where one name is followed from a failed load to a
 * scaled clone.
 */
import { Document, NodeIO, VertexLayout } from '@gltf-transform/core';
import { Box3, type Mesh, type MeshStandardMaterial } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { parseGlb, parseGlb_fetch } from './glb-parser';
import {
  cloneNatureModel,
  loadNatureModel,
  obstacleFootprintFromObject,
  pourChaqueMesh,
  scaleModelToHeight,
} from './models';

/** A box of 4 × 3 × 1 from (-1, 2, 0) under a node scaled by 2: a red half-clear half, a plain one. */
async function boiteGlb(): Promise<ArrayBuffer> {
  const doc = new Document();
  const tampon = doc.createBuffer();
  const accesseur = (type: 'VEC3' | 'SCALAR', valeurs: Float32Array | Uint16Array) =>
    doc.createAccessor().setType(type).setArray(valeurs).setBuffer(tampon);
  // Maps 0 and 1 to the ends of each axis: x to -1 or 3, y to 2 or 5, z stays. The four corners
  // span the whole box.
  const coins = Float32Array.from(
    [0, 0, 0, 1, 1, 0, 1, 0, 1, 0, 1, 1].map((c, i) =>
      i % 3 === 0 ? c * 4 - 1 : i % 3 === 1 ? c * 3 + 2 : c,
    ),
  );
  const rouge = doc
    .createMaterial('rouge')
    .setBaseColorFactor([0.5, 0, 0, 0.6])
    .setRoughnessFactor(0.4);
  const position = accesseur('VEC3', coins);
  const indices = accesseur('SCALAR', Uint16Array.from([0, 1, 2, 0, 2, 3]));
  const maillage = doc.createMesh('boite');
  for (const materiau of [rouge, null]) {
    const p = doc.createPrimitive().setAttribute('POSITION', position).setIndices(indices);
    maillage.addPrimitive(p.setMaterial(materiau));
  }
  const noeud = doc.createNode('corps').setMesh(maillage).setScale([2, 2, 2]);
  const scene = doc.createScene().addChild(noeud);
  doc.getRoot().setDefaultScene(scene);
  // The reader takes each accessor's values as one unbroken run, so attributes must not be
  // interleaved.
  const octets = await new NodeIO().setVertexLayout(VertexLayout.SEPARATE).writeBinary(doc);
  // The copy gives a buffer that starts at the file's first byte and holds nothing else.
  return octets.slice().buffer as ArrayBuffer;
}

/** The same file with its chunks in another order and a foreign one between them. */
function melange(glb: ArrayBuffer): ArrayBuffer {
  // The JSON chunk's length stands at byte 12; its own header adds 8.
  const json = 8 + new DataView(glb).getUint32(12, true);
  // A whole chunk: 4 bytes of data, an unknown type, then the data. Its 12 bytes keep what follows
  // aligned to 4.
  const inconnu = Uint32Array.from([4, 0x12345678, 0]);
  const morceaux = [
    glb.slice(0, 12),
    glb.slice(12 + json),
    inconnu.buffer,
    glb.slice(12, 12 + json),
  ].map((m) => new Uint8Array(m));
  const tout = new Uint8Array(morceaux.reduce((n, m) => n + m.length, 0));
  let o = 0;
  for (const m of morceaux) {
    tout.set(m, o);
    o += m.length;
  }
  return tout.buffer;
}

const repond = vi.fn<(url: string) => Promise<Response>>();
beforeEach(() => {
  vi.stubGlobal('fetch', repond);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  // Drops queued answers, the lasting implementation and the call count, on which the tests below
  // rely.
  repond.mockReset();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const materiau = (m: Mesh) => m.material as MeshStandardMaterial;

test.each([
  ['as written', (g: ArrayBuffer) => g],
  ['in any order of chunks', melange],
])('a model is read %s', async (_nom, prepare) => {
  const racine = await parseGlb(prepare(await boiteGlb()));
  const corps = racine.children[0];
  expect(corps.name).toBe('corps');
  // Primitives become children in file order, so the one without a material comes second and gets
  // the reader's grey.
  const [rouge, gris] = corps.children as Mesh[];
  expect(materiau(rouge)).toMatchObject({
    name: 'rouge',
    transparent: true,
    opacity: 0.6,
    roughness: 0.4,
    flatShading: true,
  });
  expect(materiau(gris).color.getHex()).toBe(0x9a9a9a);
  expect(rouge.geometry.hasAttribute('normal')).toBe(true);
  // The node's scale counts: x from -1 to 3 becomes -2 to 6, y from 2 to 5 becomes 4 to 10.
  const boite = new Box3().setFromObject(racine);
  expect([boite.min.toArray(), boite.max.toArray()]).toEqual([
    [-2, 4, 0],
    [6, 10, 2],
  ]);
});

test.each([
  ['another format', () => new ArrayBuffer(64), 'Invalid GLB'],
  [
    'no data',
    (g: ArrayBuffer) => g.slice(0, 20 + new DataView(g).getUint32(12, true)),
    'Incomplete GLB',
  ],
  ['a file cut short', (g: ArrayBuffer) => g.slice(0, -8), /./],
])('%s is refused', async (_nom, abime, message) => {
  // The zeros fail on the magic number, the second file ends after its JSON. In the third the data
  // chunk claims more bytes than remain, so the error comes from the typed array and its text is
  // left open.
  await expect(parseGlb(abime(await boiteGlb()))).rejects.toThrow(message);
});

test('a missing model is null and one warning, whatever the server answers', async () => {
  repond.mockResolvedValueOnce(new Response('', { status: 404 }));
  expect(await parseGlb_fetch('./à ranger/x.glb')).toBeNull();
  expect(repond).toHaveBeenCalledWith('./%C3%A0%20ranger/x.glb', { cache: 'no-cache' });
  repond.mockRejectedValueOnce(new TypeError('hors ligne'));
  expect(await parseGlb_fetch('x.glb')).toBeNull();
  expect(console.warn).toHaveBeenCalledTimes(2);
});

test('a nature model is loaded once, set on its foot, and tried again after a failure', async () => {
  repond.mockResolvedValueOnce(new Response('', { status: 404 }));
  expect(await loadNatureModel('TreeWinterX', 'x.glb')).toBeNull();
  expect(cloneNatureModel(['TreeWinterX'])).toBeNull();

  const octets = await boiteGlb();
  // A response body can be read only once, so each call makes a new one.
  repond.mockImplementation(async () => new Response(octets));
  const [a, b] = await Promise.all([1, 2].map(() => loadNatureModel('TreeWinterX', 'x.glb')));
  expect(a).toBe(b);
  // One call was the 404, so the two simultaneous loads shared the other.
  expect(repond).toHaveBeenCalledTimes(2);

  const copie = cloneNatureModel(['absent', 'TreeWinterX'])!;
  const boite = new Box3().setFromObject(copie);
  // The box, 8 × 6 × 2 after its node's scale, now stands centred on x and z with its foot at 0.
  expect(boite.min.toArray()).toEqual([-4, 0, -1]);
  pourChaqueMesh(copie, (m) => expect(materiau(m).transparent).toBe(false));
  // Halves the height from 6 to 3, and the ground sides from 8 × 2 to 4 × 1.
  scaleModelToHeight(copie, 3);
  expect(new Box3().setFromObject(copie).max.y).toBeCloseTo(3);
  // 4 × 1 m on the ground: one side capped, the other raised to its least.
  expect(obstacleFootprintFromObject(copie, 0.82, 2)).toEqual({ radiusX: 1.35, radiusZ: 1.1 });
});
