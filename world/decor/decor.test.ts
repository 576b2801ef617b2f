/*
 * Checks where seeded decor stands and what of it is drawn. The first tests call the draw, the
 * packing and the slope filter on plain lists and invented grounds; the later ones build meshes
 * into the shared scene, move the camera along the x axis and look at what remains in view. The
 * map is 5000 m wide with its middle at the origin, so u = 0.7 lies at x = 1000. Scene, obstacles
 * and placed objects are module state that outlives a test, hence the clearing after each one.
 */
import {
  Box3,
  BoxGeometry,
  type BufferAttribute,
  Frustum,
  Group,
  type InstancedMesh,
  type Material,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
} from 'three';
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { editObjects, placedObjs } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { corridorFactor } from '../../terrain/formes/versants';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import {
  axisIslandCenters,
  genPlacements,
  type placement,
  SEMIS_PIERRES,
  SEMIS_SAPINS,
} from '../../terrain/objets/decor-semis';
import { pistesPose } from '../../terrain/pistes/pistes-grille';
import { lisRochers } from '../objets/dessus-rochers';
import { rayonEvitementM } from '../objets/evitement';
import { buildSapinsInstancies, imagesDeSapins } from './decor-gabarits';
import { buildInstancedDecor } from './decor-instancie';
import { updateDecorLod } from './decor-paliers';
import { regroupeEnPaquets, retirePentesRaides } from './sapins';
import { setSapins } from './sapins-registre';
import { genFrontSapins, genVillagePines } from './sapins-village';

beforeAll(mesureAltitudes);

/**
 * Level ground at 500 m keeps the forest tests free of the real relief.
 */
const haut = () => 500;

// The whole forest hangs on the exact sequence: a tree that moves has lost its authors' changes.
test('the draw gives the same first tree, stone and island on every machine', () => {
  const brut = { thin: false, dblAxis: false, noAxis: false, basBoost: false, count: 1 };
  const [sapin] = genPlacements({ ...SEMIS_SAPINS, ...brut });
  expect(sapin.u).toBeCloseTo(0.370338, 6);
  expect(sapin.v).toBeCloseTo(0.409411, 6);
  expect(sapin.h).toBeCloseTo(5.6269, 4);
  expect(sapin.rotY).toBeCloseTo(6.202081, 6);
  const [pierre] = genPlacements({ ...SEMIS_PIERRES, ...brut });
  expect(pierre.u).toBeCloseTo(0.808828, 6);
  expect(pierre.rotY).toBeCloseTo(5.956922, 6);
  expect(axisIslandCenters()).toHaveLength(288);
  expect(axisIslandCenters()[0].u).toBeCloseTo(0.522294, 6);
});

test('villages have a fringe of pines and a clearing in the groves beyond', () => {
  expect(genVillagePines()).toHaveLength(719);
  expect(genFrontSapins()).toHaveLength(4529);
});

test('the forest keeps off the axes, is thicker low down, and grows without moving', () => {
  const liste = genPlacements(SEMIS_SAPINS, haut);
  expect(liste.every((p) => corridorFactor(p.u, p.v) < 0.5)).toBe(true);
  const moitie = genPlacements({ ...SEMIS_SAPINS, count: 6000 }, haut);
  // Raising the count may only append: the shorter draw has to be the exact start of the longer
  // one.
  expect(liste.slice(0, moitie.length)).toEqual(moitie);
  expect(genPlacements(SEMIS_SAPINS, () => 100).length).toBeGreaterThan(3.5 * liste.length);
});

/**
 * A row along u in steps of 1e-4, which is 0.5 m on the map.
 */
const arbres = (n: number, u = 0.3, v = 0.3): placement[] =>
  Array.from({ length: n }, (_, i) => ({ u: u + i * 1e-4, v, h: 5, rotY: 0 }));

test('trees gather in packets; few trees, and trees far apart, stay apart', () => {
  const seuls = arbres(9);
  // `toBe` asks for the very same array, not an equal copy.
  expect(regroupeEnPaquets(seuls, 5000)).toBe(seuls);
  // 25 trees make one packet: a rest of 6 would be too small for its own.
  const paquet = regroupeEnPaquets(arbres(25), 5000);
  // Twenty-five trees run from u = 0.3 to 0.3024, so their mean is 0.3012. Had they split into two
  // packets, some would gather around another middle.
  const milieu = { u: 0.3012, v: 0.3 };
  for (const p of paquet) {
    expect(Math.hypot(p.u - milieu.u, p.v - milieu.v) * 5000).toBeLessThanOrEqual(13);
  }
  // The two groups lie 0.1 apart in v, or 500 m. Six trees must remain on the near side, so
  // neither group draws members from the other.
  const loin = regroupeEnPaquets([...arbres(6), ...arbres(6, 0.3, 0.4)], 5000);
  expect(loin.filter((p) => p.v < 0.35)).toHaveLength(6);
});

test('a packet on a piste moves beside it, or goes when there is no room', () => {
  // The row ends at u = 0.3011, so the whole packet starts on this piste. The offered spot at 0.32
  // is 50 m past its edge, enough room for the packet's spread.
  const surPiste = (u: number) => u < 0.31;
  const libre = regroupeEnPaquets(arbres(12), 5000, {
    surPiste,
    pousseHorsPiste: () => ({ u: 0.32, v: 0.3 }),
  });
  expect(libre).toHaveLength(12);
  expect(libre.every((p) => !surPiste(p.u))).toBe(true);
  const serre = { surPiste, pousseHorsPiste: () => null };
  expect(regroupeEnPaquets(arbres(12), 5000, serre)).toEqual([]);
});

// Each ground gives a height for x metres from the tree, and the last column is how many trees
// stay. The limit lies between 33° and 35°. The wall rises 6 m within 6 m and is level beyond:
// averaged over 20 m it would pass for about 17°, so steepness has to be noticed close to the
// trunk.
test.each([
  ['an even slope of 33°', (x: number) => x * Math.tan((33 * Math.PI) / 180), 1],
  ['an even slope of 35°', (x: number) => x * Math.tan((35 * Math.PI) / 180), 0],
  ['a wall of 45° in a gentle slope', (x: number) => Math.min(3, Math.max(-3, x)), 0],
  ['flat ground', () => 0, 1],
])('trees on %s', (_nom, sol, reste) => {
  const liste = [{ u: 0.5, v: 0.5, h: 5, rotY: 0 }];
  const pente = (u: number) => sol((u - 0.5) * 5000);
  expect(retirePentesRaides(liste, pente, 5000)).toHaveLength(reste);
});

// Setting the length to 0 empties the arrays in place, so modules that imported them see the same
// empty lists. `editObjects` is not among them: a test that fills it must empty it itself.
afterEach(() => {
  etatVue.scene.clear();
  OBSTACLES.length = placedObjs.length = 0;
});

/** A box 2 m high whose middle stands at the origin. */
const gabarit = () =>
  new Group().add(new Mesh(new BoxGeometry(1, 2, 1), new MeshStandardMaterial({ name: 'a' })));

const seul = (u: number, v = 0.5, h = 4): placement => ({ u, v, h, rotY: 0 });

/** What is drawn of decor with the camera at x metres, as high as the summit, looking toward +x. */
function dessines(x: number): InstancedMesh[] {
  // The order matters: `updateMatrixWorld` also refreshes `matrixWorldInverse`, from which the
  // frustum is made, and the levels of detail must be updated for the new camera position before
  // the meshes are filtered.
  const { camera, scene } = etatVue;
  const y = hDessine(0.5, 0.5);
  camera.position.set(x, y, 0);
  camera.lookAt(x + 1, y, 0);
  camera.updateMatrixWorld();
  updateDecorLod();
  const { projectionMatrix, matrixWorldInverse } = camera;
  const vue = new Frustum().setFromProjectionMatrix(
    projectionMatrix.clone().multiply(matrixWorldInverse),
  );
  return (scene.children as InstancedMesh[]).filter(
    (m) => m.visible && m.count !== 0 && m.intersectsFrustum(vue),
  );
}

test('decor is drawn around the camera, as high as asked, on the drawn snow', () => {
  // These stand at x = 1000, 1025 and 2000. From 900 the first two share one mesh; from 1200 they
  // are behind the camera and the third is still 800 m ahead, so nothing is drawn.
  const liste = [0.7, 0.705, 0.9].map((u) => seul(u));
  buildInstancedDecor(() => gabarit(), 1, liste, false, { sink: 0.5 });
  expect(OBSTACLES).toHaveLength(3);
  expect(dessines(900).map((m) => m.count)).toEqual([2]);
  // What lies well behind the camera costs nothing.
  expect(dessines(1200)).toEqual([]);
  const [mesh] = dessines(1990);
  // However often they were gathered since the last drawing, its places are sent once.
  expect(mesh.instanceMatrix.updateRanges).toEqual([{ start: 0, count: 16 }]);
  // Matrices are stored by columns: element 12 is the x of the place, here (0.9 - 0.5) × 5000. One
  // matrix has 16 numbers, hence the single range of 16 above.
  const m = new Matrix4();
  mesh.getMatrixAt(0, m);
  expect(m.elements[12]).toBeCloseTo(2000);
  const boite = new Box3().setFromBufferAttribute(
    mesh.geometry.getAttribute('position') as BufferAttribute,
  );
  // The template is 2 m high and 4 m were asked, so it has to be scaled by two. Its bottom lies
  // 0.5 m under the lowest ground at its foot, which may itself be up to 2 m below the ground at
  // its middle.
  boite.applyMatrix4(m);
  expect(boite.max.y - boite.min.y).toBeCloseTo(4);
  // On a slope the lowest ground under the foot counts.
  expect(boite.min.y + 0.49).toBeLessThan(hDessine(0.9, 0.5));
  expect(boite.min.y + 0.5).toBeGreaterThan(hDessine(0.9, 0.5) - 2);
});

test('trees are whole, then cones, then pictures, and nothing behind the camera', () => {
  buildSapinsInstancies([seul(0.5, 0.5, 6)], 'essai');
  // The tree stands at x = 0, so a negative x is the distance to it. At 770 m two forms overlap,
  // cone and picture, which makes the change gradual; at x = 400 the tree is behind the camera.
  const formes = (x: number) => dessines(x).map((m) => (m.material as Material).name);
  expect(formes(-100)).toContain('tronc');
  expect(formes(-400)).toEqual(['feuillage', 'pastille']);
  expect(formes(-770)).toEqual(['feuillage', 'image', 'pastille']);
  expect(formes(-900)).toEqual(['image', 'pastille']);
  expect(formes(-1500)).toEqual(['image']);
  expect(formes(400)).toEqual([]);

  const arbre = dessines(-100).find((m) => (m.material as Material).name === 'tronc')!;
  // An obstacle keeps the mesh and the index of its tree. A matrix written there must reach the
  // mesh that is really drawn the next time the decor is updated; element 6 carries the lean, sin
  // 0.2 or about 0.199.
  const [{ ims, idx }] = OBSTACLES;
  const source = ims![0] as InstancedMesh;
  const penche = new Matrix4().makeRotationX(0.2).setPosition(1, 2, 3);
  source.setMatrixAt(idx!, penche);
  source.instanceMatrix.needsUpdate = true;
  dessines(-100);
  const m = new Matrix4();
  arbre.getMatrixAt(0, m);
  expect(m.elements[6]).toBeCloseTo(penche.elements[6]);

  // This switch is not reset after each test, so it has to be turned on again here.
  setSapins(false);
  expect(formes(-100)).toEqual([]);
  setSapins(true);
});

test('a tree that somebody placed has a picture far away, and no other form', () => {
  buildSapinsInstancies([seul(0.5, 0.5, 6)], 'essai');
  expect(imagesDeSapins([{ x: 1000, y: hDessine(0.7, 0.5), z: 0, h: 6 }])).toBe(true);
  const formes = (x: number) => dessines(x).map((m) => (m.material as Material).name);
  // The picture is 500 m ahead here and nothing shows; from 190 it is 810 m ahead and appears. The
  // sown tree at x = 0 is behind the camera both times.
  expect(formes(500)).toEqual([]);
  expect(formes(190)).toEqual(['image']);
  // Moved, it leaves none behind, though woods were sown meanwhile.
  buildSapinsInstancies([seul(0.9, 0.9, 6)], 'essai');
  imagesDeSapins([{ x: -1500, y: hDessine(0.2, 0.5), z: 0, h: 6 }]);
  expect(formes(190)).toEqual([]);
  expect(formes(-2400)).toEqual(['image']);
});

test('trees grow on a rock of the mountain, but not out of its walls nor at its foot; stones keep off', () => {
  const type = 'glb:roche-relief-01.glb';
  // The rock's top is 5 m above the drawn snow, and its sides stand at x = -1005 and -995. The
  // four spots are its middle, 0.25 m inside a side, 5 m outside it and 10 m outside it.
  const haut = hDessine(0.3, 0.5) + 5;
  const root = new Mesh(new BoxGeometry(10, 20, 10));
  root.position.set(-1000, haut - 10, 0);
  const pose = { scale: 1, rotY: 0, sink: 0, tilt: 0, roll: 0 };
  editObjects.push({ root, type, u: 0.3, v: 0.5, ...pose });
  placedObjs.push({ u: 0.3, v: 0.5, t: type, s: 1, rayon: rayonEvitementM(type) / 5000 });
  lisRochers();
  // Registered before the checks, so it runs even when one fails. The rocks are read again after
  // the list is emptied, or later tests would still find this one.
  onTestFinished(() => {
    editObjects.length = 0;
    lisRochers();
  });
  const liste = () => [0.3, 0.30095, 0.302, 0.303].map((u) => seul(u));
  buildInstancedDecor(() => gabarit(), 1, liste(), true);
  expect(OBSTACLES.map((o) => o.u)).toEqual([0.3, 0.303]);
  // Element 13 is the height of the foot: on the rock it equals the top, without sinking in.
  const pieds = OBSTACLES.map(({ ims, idx }) => {
    const m = new Matrix4();
    (ims![0] as InstancedMesh).getMatrixAt(idx!, m);
    return m.elements[13];
  });
  expect(pieds[0]).toBeCloseTo(haut, 3);
  expect(pieds[1]).toBeLessThanOrEqual(hDessine(0.303, 0.5));
  OBSTACLES.length = 0;
  buildInstancedDecor(() => gabarit(), 1, liste(), false);
  expect(OBSTACLES.map((o) => o.u)).toEqual([0.303]);
});

test('nothing grows inside a placed object, and an arch keeps a wide clearing', () => {
  // With a radius of 10 m, the spot at the centre and the one on the rim go; the one 15 m away
  // stays.
  placedObjs.push({ u: 0.3, v: 0.5, t: 'x', s: 1, rayon: 10 / 5000 });
  buildInstancedDecor(
    gabarit,
    1,
    [0.3, 0.302, 0.303].map((u) => seul(u)),
    false,
  );
  expect(OBSTACLES.map((o) => o.u)).toEqual([0.303]);
  expect(rayonEvitementM('glb:arche-depart.glb', 79.5)).toBeCloseTo(44.98, 2);
  expect(rayonEvitementM('glb:roche.glb', 5)).toBe(6.5);
  expect(rayonEvitementM('glb:Rochers/rochers-mur-01.glb', Number.NaN)).toBe(2.3);
});

test('no tree of a packet stands within 8 m of groomed snow', () => {
  pistesPose([
    [
      [-400, -300, 20],
      [400, 300, 44],
    ],
  ]);
  // A slightly slanted grid of 20 by 20 trees, about 36 m apart, laid across the piste.
  const serres = Array.from(
    { length: 400 },
    (_, i) => arbres(1, 0.43 + (i % 20) / 140, 0.43 + i / 2800)[0],
  );
  buildInstancedDecor(gabarit, 1, serres, true);
  // Taken away before the checks, so that a failing one leaves no piste to later tests.
  pistesPose(null);
  const bords = OBSTACLES.map(({ u, v }) => {
    const [x, z] = [(u - 0.5) * 5000, (v - 0.5) * 5000];
    // The piste runs along (0.8, 0.6): the first term is the distance from its axis, the second
    // the half width there, from 10 m at one end to 22 m at the other.
    return Math.abs(0.8 * z - 0.6 * x) - (16 + (0.8 * x + 0.6 * z) * 0.012);
  });
  // Without this, an empty list would pass: the minimum of nothing is Infinity.
  expect(bords.length).toBeGreaterThan(100);
  expect(Math.min(...bords)).toBeGreaterThan(7.99);
});

test('no template, no decor, and no complaint', () => {
  // The spy has to be in place before the build, or an early warning would go unnoticed.
  const plainte = vi.spyOn(console, 'warn');
  buildInstancedDecor(() => null, 2, arbres(30), true);
  expect(etatVue.scene.children).toEqual([]);
  expect(plainte).not.toHaveBeenCalled();
});
