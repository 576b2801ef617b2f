/*
 * Builds a one-bone animal in memory, serves it through a stubbed fetch and checks where its
 * vertices stand once a clip has run. Skin and antler have the same triangle, one moved by bone
 * weights and the other by its parent, so both must end in the same place. Each test calls the
 * stub first, since it stays in force until replaced.
 */
import { Document, NodeIO, VertexLayout } from '@gltf-transform/core';
import { type Mesh, type MeshStandardMaterial, SkinnedMesh, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { loadAnimatedModel } from './models-animes';

/** A bone that turns a quarter about z in one second and carries skin and, unskinned, an antler. */
async function bete(animee: boolean): Promise<Uint8Array<ArrayBuffer>> {
  const doc = new Document();
  const tampon = doc.createBuffer();
  const valeurs = (type: 'SCALAR' | 'VEC3' | 'VEC4' | 'MAT4', v: Float32Array | Uint16Array) =>
    doc.createAccessor().setType(type).setArray(v).setBuffer(tampon);
  const robe = doc.createMaterial('fauve').setBaseColorFactor([0.5, 0.2, 0.1, 0.3]);
  const face = () =>
    doc
      .createPrimitive()
      .setMaterial(robe)
      .setAttribute('POSITION', valeurs('VEC3', Float32Array.of(1, 0, 0, 2, 0, 0, 1, 1, 0)));
  // All joint numbers are 0 and each vertex has its full weight on the first joint, so the skin
  // follows this bone alone.
  const peau = face()
    .setAttribute('JOINTS_0', valeurs('VEC4', new Uint16Array(12)))
    .setAttribute(
      'WEIGHTS_0',
      valeurs('VEC4', Float32Array.of(1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0)),
    );
  const bois = doc.createNode('bois').setMesh(doc.createMesh().addPrimitive(face()));
  const os = doc.createNode('os').addChild(bois);
  // The identity fits because the bone rests at the origin without a turn.
  const repos = Float32Array.of(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
  const skin = doc.createSkin().addJoint(os).setInverseBindMatrices(valeurs('MAT4', repos));
  const corps = doc.createNode('corps').setMesh(doc.createMesh().addPrimitive(peau)).setSkin(skin);
  // The skinned body stands beside the bone, not under it, so only the skeleton can move it.
  doc.getRoot().setDefaultScene(doc.createScene().addChild(os).addChild(corps));
  for (const nom of animee ? ['Idle', 'Walk'] : []) {
    // Each key stands between its two tangents.
    const tours = Float32Array.of(
      ...[9, 9, 9, 9, 0, 0, 0, 1, 9, 9, 9, 9],
      ...[9, 9, 9, 9, 0, 0, Math.SQRT1_2, Math.SQRT1_2, 9, 9, 9, 9],
    );
    const temps = valeurs('SCALAR', Float32Array.of(0, 1));
    const animation = doc.createAnimation(nom);
    // The reader has no track for weights, so that channel must be dropped, while the rotation
    // stays.
    for (const [chemin, sortie] of [
      ['rotation', valeurs('VEC4', tours)],
      ['weights', valeurs('SCALAR', Float32Array.of(0, 0, 0, 1, 1, 1))],
    ] as const) {
      const cles = doc.createAnimationSampler().setInterpolation('CUBICSPLINE');
      const canal = doc.createAnimationChannel().setTargetNode(os).setTargetPath(chemin);
      cles.setInput(temps).setOutput(sortie);
      animation.addSampler(cles).addChannel(canal.setSampler(cles));
    }
  }
  const glb = await new NodeIO().setVertexLayout(VertexLayout.SEPARATE).writeBinary(doc);
  return new Uint8Array(glb);
}

const sert = (octets: Uint8Array<ArrayBuffer> | null) =>
  vi.stubGlobal('fetch', async () => new Response(octets, { status: octets ? 200 : 404 }));

test('a clip moves skin and antlers with their bone', async () => {
  sert(await bete(true));
  const { root, mixer, clips, action } = await loadAnimatedModel('cerf.glb', 'Walk');
  expect(action!.getClip().name).toBe('Walk');
  // One track a clip shows that the weights are gone; the duration of 1 comes from the last key
  // time.
  expect(clips.map((c) => [c.name, c.duration, c.tracks.length])).toEqual([
    ['Idle', 1, 1],
    ['Walk', 1, 1],
  ]);
  // Just short of the end: at 1 a repeating clip would be back at its start.
  mixer.setTime(0.999);
  // The mixer writes only local rotations; vertex positions need the world matrices of the bones.
  root.updateMatrixWorld(true);
  const coins: number[][] = [];
  root.traverse((o) => {
    if (!(o as Mesh).isMesh) return;
    const mesh = o as Mesh;
    // Vertex 1 rests at (2, 0, 0), and a quarter turn about z takes it to (0, 2, 0). Rounding
    // absorbs the missing thousandth of a second. Had tangents been read as keys, the nines would
    // spoil the turn.
    const coin = mesh.getVertexPosition(1, new Vector3()).applyMatrix4(mesh.matrixWorld);
    coins.push(coin.toArray().map(Math.round));
    // The file's alpha of 0.3 is not taken over.
    expect((mesh.material as MeshStandardMaterial).transparent).toBe(false);
    expect(mesh instanceof SkinnedMesh).toBe(mesh.parent!.name === 'corps');
  });
  expect(coins).toEqual([
    [0, 2, 0],
    [0, 2, 0],
  ]);
});

test.each([
  ['the first clip plays in place of one that is missing', true, 'Idle'],
  ['a model without clips stands still', false, undefined],
])('%s', async (_nom, animee, joue) => {
  sert(await bete(animee));
  // No clip has this name, so the first in the file is taken, if there is one.
  const { action } = await loadAnimatedModel('cerf.glb', 'Swim');
  expect(action?.getClip().name).toBe(joue);
});

test('a model that is not there fails by name', async () => {
  sert(null);
  await expect(loadAnimatedModel('loup.glb')).rejects.toThrow('Cannot load loup.glb');
});
