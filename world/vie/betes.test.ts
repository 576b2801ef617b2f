/*
 * Runs the animals, their prints, the dog, the groomers and the eagle through simulated seconds,
 * against small models written in memory and handed out by a false fetch. The tests work on the
 * same module-level lists and view state as the program, so each one's animals and prints are
 * emptied after it. Loaded models are not: their cache outlives a test, which makes the order of
 * the first two matter. Slopes, pistes and the eagle are put back by the tests that change them.
 */
import { type InstancedMesh, type Object3D, type SkinnedMesh, Vector3 } from 'three';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { aigle, berger, cerf } from '../../atelier/modeles/animaux';
import { dameuse as modeleDameuse } from '../../atelier/modeles/dameuse';
import { ecrisGlb } from '../../atelier/modeles/ecriture';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { lugeEcrite } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { blobMaj } from '../../render/ombres/ombres-pastilles';
import { measureObjectSize } from '../../ride/modeles/models';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { hU, mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { pistesPose } from '../../terrain/pistes/pistes-grille';
import { sondeDameuses } from '../hors-jeu/dameuse-releve';
import { buildAigle, updateAigle } from './aigle';
import { animals, buildAnimals, replaceLesBetes, spawnAnimal, updateAnimals } from './animaux';
import { animalShadowRigs, betesLoinMaj } from './betes-lointaines';
import { buildCompanionDog, chienRentre, updateCompanionDog } from './chien';
import { construireDameuses, dameuses, majDameuses } from './dameuse';
import { dopplerFacteur, loiSon } from './dameuse-son';
import { dropPrint, PRINT_MAX, prints, updatePrints } from './empreintes-betes';

const modeles: Record<string, Uint8Array> = {};
/**
 * Finds a model by its bare file name, whatever the folder; one that was not written above answers
 * 404. Each answer gets its own copy of the bytes, so the stored ones serve again.
 */
const fetch = vi.fn(async (url: string) => {
  const octets = modeles[String(url).match(/[\w-]+\.glb/)?.[0] ?? ''];
  return new Response(octets?.slice() ?? null, { status: octets ? 200 : 404 });
});

beforeAll(async () => {
  mesureAltitudes();
  // The stag is the only one of the seven species in ANIMAL_DEFS that gets a file; the other six
  // fail to load.
  modeles['Cerf.glb'] = await ecrisGlb(cerf());
  modeles['Berger-allemand.glb'] = await ecrisGlb(berger());
  modeles['Aigle.glb'] = await ecrisGlb(aigle());
  modeles['dameuse.glb'] = await ecrisGlb(modeleDameuse());
});
beforeEach(() => {
  vi.stubGlobal('fetch', fetch);
  // The judgement of far animals reads the window height to work out how many pixels a metre
  // covers, so it is fixed here.
  vi.stubGlobal('innerHeight', 1080);
  vi.stubGlobal('createImageBitmap', async () => ({ width: 1, height: 1 }));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  // The roots are read from the list, so they must leave the scene before the list is emptied.
  etatVue.scene.remove(...animals.map(({ root }) => root));
  // Emptied in place, because the modules hold these very arrays.
  animals.length = animalShadowRigs.length = 0;
  prints.fill(null);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const uv = ({ x, z }: Vector3): [number, number] => [enCarte(x), enCarte(z)];
const sol = (p: Vector3) => hDessine(...uv(p));
/** The lower ground of an animal's two ends. */
const sousSesPattes = (root: Object3D): number =>
  Math.min(...[-0.5, 0.5].map((m) => sol(root.localToWorld(new Vector3(0, 0, m / root.scale.z)))));
/**
 * Lets s seconds pass in steps of 1/60 s, as the update methods would see them at 60 images a
 * second.
 */
const vit = (s: number, fait: (dt: number) => void) => {
  for (let i = 0; i < 60 * s; i++) fait(1 / 60);
};

test('one file serves all stags; a missing species leaves the others', async () => {
  fetch.mockClear();
  await buildAnimals();
  expect(animals).toHaveLength(5);
  // 35 animals are asked for, but each file is fetched once, the six missing ones included, since
  // a failed load stays in the cache too. A stag loaded by an earlier test would make it 6.
  expect(fetch).toHaveBeenCalledTimes(7);
});

test('each animal is one mesh, stands on the snow and moves its own legs', async () => {
  await spawnAnimal({ file: 'Cerf.glb', h: 2.1, spd: 7, n: 1 });
  await spawnAnimal({ file: 'Cerf.glb', h: 2.1, spd: 7, n: 1 });
  const [marche, gele] = animals;
  // Without this flag updateAnimals leaves the mixer alone, yet still moves the animal. Nothing
  // sets it again here, as betesLoinMaj isn't called.
  gele.vue.anime = false;
  const mailles: SkinnedMesh[] = [];
  marche.root.traverse((o) => void ('isSkinnedMesh' in o && mailles.push(o as SkinnedMesh)));
  expect(mailles).toHaveLength(1);
  const os = mailles[0].skeleton.bones;
  // Cloned, because the mixer rewrites the bones in place.
  const avant = os.map((b) => b.quaternion.clone());
  // Every draw now picks the walk: 0.5 - 0.32 = 0.18, then 0.18 - 0.48 is below 0. The first rest
  // ends within 0.2 + 2 = 2.2 s and the walk lasts 3 + 5 × 0.5 = 5.5 s, so after 4 s both stags
  // are still walking.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  vit(4, updateAnimals);
  expect(marche.state).toBe('walk');
  expect(os.some((b, i) => b.quaternion.angleTo(avant[i]) > 0.05)).toBe(true);
  gele.root.traverse((o) => {
    if ('isSkinnedMesh' in o) {
      // Both copies start in the pose of the same model, so the bones noted for the first serve to
      // check the second.
      const autres = (o as SkinnedMesh).skeleton.bones;
      expect(autres.every((b, i) => b.quaternion.angleTo(avant[i]) < 1e-6)).toBe(true);
    }
  });
  marche.root.updateMatrixWorld(true);
  const bas = mailles[0].localToWorld(new Vector3()).y;
  const enLAir = bas - sousSesPattes(marche.root);
  // The stag was stood by the ground 0.35 × 2.1 = 0.735 m from its middle, while the helper looks
  // 0.5 m out. On an even slope it thus sits a little lower than the helper says, hence the wider
  // limit below.
  expect(enLAir).toBeLessThan(0.02);
  expect(enLAir).toBeGreaterThan(-0.2);
  expect(prints.filter(Boolean).length).toBeGreaterThan(4);
});

test('animals keep to the slope of the descent, and follow it to the next', async () => {
  await buildAnimals();
  for (const versant of [1, 3]) {
    etatDescente.versantCible = versant;
    replaceLesBetes();
    vit(60, updateAnimals);
    const axe = [0, Math.PI / 2, Math.PI, -Math.PI / 2];
    for (const { u, v } of animals) {
      // Same distance to the axis as in retient, whose band reaches 0.024 map units to each side.
      const cotes = axe.map((a) => Math.abs(Math.cos(a) * (v - 0.5) - Math.sin(a) * (u - 0.5)));
      // A gallop overshoots the band a little before it has turned.
      expect(Math.min(...cotes) * worldMeters).toBeLessThan(135);
    }
  }
  // The clean-up after each test doesn't touch the slope.
  etatDescente.versantCible = 0;
});

test('prints fade after 14 seconds; lasting ones go when their place is needed', () => {
  dropPrint(0, 0, 0, 1, true);
  dropPrint(1, 0, 0, -1);
  const la = () => prints.filter(Boolean).length;
  vit(13.9, updatePrints);
  expect(la()).toBe(2);
  vit(0.2, updatePrints);
  expect(la()).toBe(1);
  // Asks for as many places as there are, so the lasting print has to give up its own.
  for (let i = 0; i < PRINT_MAX; i++) dropPrint(2, 0, 0, 1);
  expect(prints.every((p) => p?.dur === 14)).toBe(true);
});

test('far animals lose their shadow where the live map ends; a spot follows them', async () => {
  await spawnAnimal({ file: 'Cerf.glb', h: 2.1, spd: 7, n: 1 });
  const [{ root }] = animals;
  const { camera, rider } = etatVue;
  const maille = root.getObjectByName('bete')!;
  const pastilles = etatVue.scene.getObjectByName('pastilles') as InstancedMesh;
  const a = (m: number) => {
    camera.position.copy(root.position);
    camera.position.x += m;
    rider.position.copy(camera.position);
    // With a single silhouette the turn always falls on it, so one call is enough to judge it.
    betesLoinMaj();
    blobMaj();
    return [root.visible, maille.castShadow, pastilles.visible];
  };
  // At 70 m no crest is looked for, as that begins at 150 m.
  expect(a(70)).toEqual([true, false, true]);
  root.position.x += 3;
  expect(a(70)).toEqual([true, false, true]);
  // Element 12 is the x of the first spot's position, as matrices are stored by columns.
  expect(pastilles.instanceMatrix.array[12]).toBeCloseTo(root.position.x, 3);
  expect(a(5000)).toEqual([false, false, false]);
});

test('a crest hides the animals behind it, and gives them back', async () => {
  await spawnAnimal({ file: 'Cerf.glb', h: 2.1, spd: 7, n: 1 });
  const [{ root }] = animals;
  const { camera, rider } = etatVue;
  camera.position.set(200, 0, 0);
  camera.position.y = sol(camera.position) + 5;
  rider.position.copy(camera.position);
  const a = (x: number) => {
    root.position.set(x, 0, 0);
    root.position.y = sol(root.position);
    betesLoinMaj();
    return root.visible;
  };
  // From the camera at x = 200 these lie 400, 300, 400 and 10 m away; the last is too near for the
  // crest to be looked for.
  expect([a(-200), a(500), a(-200), a(190)]).toEqual([false, true, false, true]);
});

test('the dog waits, runs along on the right, lets go, and comes home', async () => {
  await buildCompanionDog();
  const [{ root }] = animalShadowRigs;
  const { rider } = etatVue;
  const chezLui = root.position.clone();
  rider.position.set(0, 0, 0);
  vit(1, updateCompanionDog);
  expect(root.position).toEqual(chezLui);
  lugeEcrite.started = true;
  lugeEcrite.ryaw = 0;
  vit(5, (dt) => {
    rider.position.z += 8 * dt;
    updateCompanionDog(dt);
  });
  // The rider heads along +z, so his right is -x.
  expect(root.position.x).toBeCloseTo(-3, 0);
  expect(rider.position.z - root.position.z).toBeCloseTo(0.5, 0);
  expect(root.position.y).toBeCloseTo(sousSesPattes(root), 1);
  vit(1, updateCompanionDog);
  const reste = root.position.clone();
  rider.position.z += 20;
  vit(1, updateCompanionDog);
  expect(root.position).toEqual(reste);
  lugeEcrite.started = false;
  chienRentre();
  expect(root.position.distanceTo(chezLui)).toBeLessThan(1e-6);
});

test('groomers take the longest pistes, nose along the slope, and turn at the ends', async () => {
  pistesPose([
    [
      [600, 0],
      [700, 0],
    ],
    [
      [400, 0],
      [800, 0],
    ],
  ]);
  await construireDameuses();
  expect(dameuses.map(({ V }) => V.L)).toEqual([400, 100]);
  const [d] = dameuses;
  expect(d.s / 400).toBeCloseTo(0.0366144, 6);
  expect(d.dir).toBe(-1);
  // Beams are no part of its body.
  expect(measureObjectSize(d.o).y).toBeCloseTo(3.4, 1);
  const { camera } = etatVue;
  camera.position.set(500, 0, 0);
  majDameuses(camera, true, 0.1);
  expect(d.s / 400).toBeCloseTo(0.0366144, 6);
  // It starts 0.0366 × 400 = 14.6 m from the end it is heading for, and has to reach it and turn
  // within these 5 s.
  vit(5, (dt) => majDameuses(camera, false, dt));
  expect(d.dir).toBe(1);
  const nez = new Vector3(0, 0, -1).applyQuaternion(d.o.quaternion);
  const { x, z } = d.o.position;
  const pente = (sol(new Vector3(x + 3, 0, z)) - sol(new Vector3(x - 3, 0, z))) / 6;
  expect(nez.x).toBeGreaterThan(0.5);
  // The piste runs along x, so rise over run of the nose must equal the slope measured across 6 m
  // of snow.
  expect(nez.y / nez.x).toBeCloseTo(pente, 3);
  expect(d.o.position.y).toBeCloseTo(sol(d.o.position) - 0.05, 2);
  expect(new Vector3(0, 1, 0).applyQuaternion(d.o.quaternion).y).toBeGreaterThan(0.5);
  const dit = vi.spyOn(console, 'log').mockReturnValue();
  sondeDameuses();
  expect(dit.mock.calls[0][0]).toMatch(/2 à 14 km\/h[^⛔]*✅ posée/);
  pistesPose(null);
});

test('the eagle circles ahead of the camera, and flies after it when it has jumped away', async () => {
  const { camera, scene } = etatVue;
  camera.position.set(400, 0, 400);
  camera.lookAt(0, 0, 0);
  // The camera must stand in place first: the eagle starts 200 m from it along z, at (400, 600).
  const root = await buildAigle();
  expect(await buildAigle()).toBe(root);
  const { x, z } = measureObjectSize(root!);
  expect(Math.max(x, z)).toBeCloseTo(6, 1);
  // The camera looks along the diagonal, so the 160 m of lead give 113 m on each axis and the
  // middle lies near (287, 287).
  const milieu = new Vector3(400 - 160 * Math.SQRT1_2, 0, 400 - 160 * Math.SQRT1_2);
  const loin = () => Math.hypot(root!.position.x - milieu.x, root!.position.z - milieu.z);
  // It starts some 333 m from that middle, just outside its disc of 320 m, and gets time to
  // settle.
  vit(30, updateAigle);
  vit(60, (dt) => {
    updateAigle(dt);
    expect(loin()).toBeLessThan(400);
    const haut = root!.position.y - hU(...uv(root!.position));
    expect(Math.abs(haut - 70)).toBeLessThan(10.1);
  });
  const avant = root!.position.clone();
  camera.position.x -= 1500;
  milieu.x -= 1500;
  updateAigle(1 / 60);
  // One step at 22 m/s is 0.37 m: it flies after the camera and doesn't jump with it.
  expect(root!.position.distanceTo(avant)).toBeLessThan(1);
  // At 22 m/s the 1500 m take about 68 s.
  vit(75, updateAigle);
  expect(loin()).toBeLessThan(400);
  scene.remove(root!);
});

test.each([
  [45, 1, 9000],
  [200, 0.632, 3890],
  [700, 0, 260],
])('an engine %s m away', (d, gain, coupe) => {
  expect(loiSon(d).gain).toBeCloseTo(gain, 2);
  // Compared as a ratio, so that 9000 and 260 get the same relative tolerance.
  expect(loiSon(d).coupe / coupe).toBeCloseTo(1, 2);
});

test('an engine sounds higher as the rider comes', () => {
  // 100 km/h is 27.8 m/s, about 0.081 of the speed of sound; a positive speed means coming nearer.
  expect(dopplerFacteur(100 / 3.6, 0)).toBeCloseTo(1.081, 3);
  expect(dopplerFacteur(-100 / 3.6, 0)).toBeCloseTo(0.919, 3);
});
