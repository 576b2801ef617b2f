/*
 * Builds small skinned models in memory, writes them as GLB bytes and has the game's own loader
 * read them back. Most cases go straight through parseRiggedGlb and look at bone names, rest and
 * seat rotations, or heights. The last one goes through chargeAttelage with fetch and localStorage
 * replaced. The triangle, the two bones and the one animation are the same each time; the name of
 * the second bone and the armature's scale are what a case can vary.
 */
import { Document, NodeIO, VertexLayout } from '@gltf-transform/core';
import { type Mesh, type MeshStandardMaterial, Quaternion, SkinnedMesh, Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { chargeAttelage, parseRiggedGlb, reglages } from '../modeles/models-lugeur';

/**
 * A quarter turn about x, as x, y, z, w.
 */
const QUART = [Math.SQRT1_2, 0, 0, Math.SQRT1_2] as [number, number, number, number];

/** A triangle tied to the second of two bones under an armature; its first animation bends that one. */
async function rig(os: string, echelle = 1): Promise<ArrayBuffer> {
  const doc = new Document();
  const tampon = doc.createBuffer();
  const donnees = (type: 'SCALAR' | 'VEC3' | 'VEC4' | 'MAT4', v: Float32Array | Uint8Array) =>
    doc.createAccessor().setType(type).setArray(v).setBuffer(tampon);
  const primitive = doc
    .createPrimitive()
    .setAttribute('POSITION', donnees('VEC3', Float32Array.from([0, 2, 0, 1, 2, 0, 0, 3, 0])))
    .setAttribute(
      'JOINTS_0',
      donnees('VEC4', Uint8Array.from([1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0])),
    )
    .setAttribute(
      'WEIGHTS_0',
      donnees('VEC4', Float32Array.from([1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0])),
    );
  // Each bone stands 1 above its parent, so this one is at height 2, level with the triangle's
  // lower edge.
  const bras = doc.createNode(os).setTranslation([0, 1, 0]);
  const hanche = doc.createNode('Hips').setTranslation([0, 1, 0]).addChild(bras);
  const un = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1];
  // Identity matrices don't fit bones at heights 1 and 2: used as they are, they would draw the
  // triangle 2 too high.
  const peau = doc
    .createSkin()
    .addJoint(hanche)
    .addJoint(bras)
    .setInverseBindMatrices(donnees('MAT4', Float32Array.from([...un, ...un])));
  const corps = doc
    .createNode('tripo_part_0')
    .setMesh(doc.createMesh('corps').addPrimitive(primitive));
  const armature = doc.createNode('Armature').setScale([echelle, echelle, echelle]);
  armature.addChild(hanche).addChild(corps.setSkin(peau));
  // Only the first key differs from the bone's own rotation, so a seat taken from the last key, or
  // not taken at all, shows up in the tests.
  const cles = doc
    .createAnimationSampler()
    .setInput(donnees('SCALAR', Float32Array.from([0, 1])))
    .setOutput(donnees('VEC4', Float32Array.from([...QUART, 0, 0, 0, 1])));
  const canal = doc.createAnimationChannel().setSampler(cles).setTargetNode(bras);
  doc.createAnimation('assis').addSampler(cles).addChannel(canal.setTargetPath('rotation'));
  doc.getRoot().setDefaultScene(doc.createScene().addChild(armature));
  const octets = await new NodeIO().setVertexLayout(VertexLayout.SEPARATE).writeBinary(doc);
  // The bytes may be a view into a larger buffer. The copy made by slice owns a buffer that starts
  // at 0 and holds nothing else.
  return octets.slice().buffer as ArrayBuffer;
}

// The last test switches RIDER_RIGGED off and replaces globals; left so, they would reach whatever
// runs next.
afterEach(() => {
  vi.unstubAllGlobals();
  reglages.RIDER_RIGGED = true;
});

// Both prefixes go in any case, but the table of foreign names is asked only with the mixamo
// option. Without it LeftForeArm keeps its name.
test.each([
  ['CC_Base_Spine01', {}, 'Spine01'],
  ['mixamorig:LeftForeArm', { mixamo: true }, 'L_Forearm'],
  ['mixamorig:LeftForeArm', {}, 'LeftForeArm'],
])('%s with %o is the bone %s', async (os, options, nom) => {
  const { bones } = await parseRiggedGlb(await rig(os), options);
  expect([...bones.keys()].sort()).toEqual(['Hips', nom].sort());
});

test('a rider sits as his first animation begins, unless he is to keep his own pose', async () => {
  const seat = async (options = {}) =>
    (await parseRiggedGlb(await rig('L_Hand'), options)).bones.get('L_Hand')!;
  const assis = await seat();
  expect(assis.seatedQuat.angleTo(new Quaternion(...QUART))).toBeCloseTo(0, 2);
  // The rest rotation stays that of the file's node, though the animation bends the same bone.
  expect(assis.restQuat.angleTo(new Quaternion())).toBeCloseTo(0, 2);
  expect((await seat({ skipAnim: true })).seatedQuat.angleTo(new Quaternion())).toBeCloseTo(0, 2);
});

// The bone's height is 1 + 1 in the armature's units. Taking the scale off alone leaves 2; scaling
// each bone's position by 0.01 as well gives 0.01 + 0.01 = 0.02.
test.each([
  [false, 2],
  [true, 0.02],
])('an armature in centimetres doesn’t shrink him (bones scaled: %s)', async (cuit, haut) => {
  const { root, bones } = await parseRiggedGlb(await rig('L_Hand', 0.01), {
    bakeArmatureScale: cuit,
  });
  // getVertexPosition further down uses the bones' world matrices as they stand and doesn't
  // refresh them.
  root.updateMatrixWorld(true);
  const place = bones.get('L_Hand')!.os.getWorldPosition(new Vector3());
  expect(place.y).toBeCloseTo(haut, 5);
  const peau = root.getObjectByProperty('isSkinnedMesh', true) as SkinnedMesh;
  expect(peau).toBeInstanceOf(SkinnedMesh);
  // His cloth hangs where the file draws it, in the pose in which he was bound.
  expect(peau.getVertexPosition(2, new Vector3()).toArray()).toEqual(
    [0, 3, 0].map((c) => expect.closeTo(c, 5)),
  );
});

test('lowered arms are where each pose begins', async () => {
  // skipAnim keeps the quarter turn of the animation out, so the 0.5 radians about x are the whole
  // difference between rest and seat.
  const armPose = { LuX: 0.5, LuZ: 0, RuX: 0, RuZ: 0, LfX: 0, RfX: 0 };
  const lu = await parseRiggedGlb(await rig('L_Upperarm'), { skipAnim: true, armPose });
  const { os, restQuat, seatedQuat } = lu.bones.get('L_Upperarm')!;
  expect(restQuat.angleTo(seatedQuat)).toBeCloseTo(0.5, 2);
  expect(os.quaternion.angleTo(seatedQuat)).toBeCloseTo(0, 2);
});

test('a sled in one piece with its rider is ridden without bones, in its stored colours', async () => {
  reglages.RIDER_RIGGED = false;
  const octets = await rig('L_Hand');
  // Whatever file is asked for, the same bytes come back, in a new Response each time because a
  // body can be read just once.
  vi.stubGlobal('fetch', async () => new Response(octets));
  // The key holds the chosen sled and the node's name; the part is recoloured only because rig
  // names its node with the prefix that lugeSansOs looks for.
  const gardees = new Map([['crivane.tobrik.partColor.tripo_part_0', '#102030']]);
  vi.stubGlobal('localStorage', { getItem: (cle: string) => gardees.get(cle) ?? null });
  const { luge, bones } = await chargeAttelage('bloc.glb', 'luge.glb', 'tobrik');
  const { material } = luge.getObjectByProperty('isMesh', true) as Mesh;
  expect((material as MeshStandardMaterial).color.getHexString()).toBe('102030');
  expect(bones.size).toBe(0);
});
