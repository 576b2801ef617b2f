/*
 * Stands small box models on the real ground and measures where they end up, from edit file to
 * scene. A test puts bytes or JSON in `dossier`, which a stubbed `fetch` serves, or sets a
 * template in `edCustomTmpl` and places single records with `pose`. Results are read from
 * `editObjects`, the scene and the lists that features keep, and heights are compared with
 * `hDessine`. Those are shared between tests, so `afterEach` deletes the records, while a test
 * that adds objects without records, or turns a setting, puts that right itself. Where ground must
 * be shaped, `chargeObjetsPoses` has to run before `loadMountainFile`.
 */
import { Document, NodeIO, VertexLayout } from '@gltf-transform/core';
import {
  type BatchedMesh,
  Box3,
  BoxGeometry,
  DoubleSide,
  Group,
  type InstancedMesh,
  type Material,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  PlaneGeometry,
  Vector3,
} from 'three';
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { muetReset, muetSites } from '../../commun/muet';
import {
  edCustomTmpl,
  editObjects,
  type objetPose,
  placedObjs,
  type recObjet,
} from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { jourLumieres } from '../../render/ciel/mode-jour';
import { kickList } from '../../ride/appuis/tremplins-poses';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import { reglages as reglagesTroncs } from '../../ride/chocs/troncs';
import { pourChaqueMesh } from '../../ride/modeles/models';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { POUDREUSE } from '../../terrain/neige/neige';
import { migreMuretAlpage } from '../../terrain/objets/muret-horizontal';
import { SECTEURS_DECOR_ACTIFS } from '../../terrain/secteurs/decors-experimentaux';
import { buildInstancedDecor } from '../decor/decor-instancie';
import {
  bougeRacine,
  decorRegroupeBascule,
  poseFixes,
  racinesFixes,
} from '../decor/decor-regroupe';
import { endormis, endortDecor } from '../decor/decor-sommeil';
import { sapinsParRole } from '../decor/sapins-registre';
import { chaqueCasteurCuit } from '../hors-jeu/casteurs-cuits';
import { adoucisFacettes, reglages as reglagesFacettes } from '../hors-jeu/facettes-douces';
import { edPlaceRec, mavineSeatY } from './assise-objets';
import { loadEditorObjects, loadMountainFile, objetsChanges } from './chargement-montagne';
import { edMigreTypes, edObjRec, MAP_FILE, objetsLus } from './fichier-montagne';
import { edLoadCustom } from './modeles-custom';
import { edDeleteRec, spawnEditorObject } from './objets-poses';
import { chargeObjetsPoses } from './objets-precharges';
import { MODEL_SIZES_REF } from './tailles-modeles';

beforeAll(mesureAltitudes);

/** A box: its node, size, height of its middle, and material, called like the node by default. */
type Boite = [nom: string, taille: [number, number, number], y: number, matiere?: string];

/**
 * A template for `edCustomTmpl`, without any file. `y` is the middle of a box, so half its height
 * puts its foot at 0: [2, 4, 2] at 2 spans 0 to 4. A fourth entry is ignored here: the material is
 * always called like the node.
 */
function modele(...boites: Boite[]): Group {
  const groupe = new Group();
  for (const [nom, taille, y] of boites) {
    const mesh = new Mesh(new BoxGeometry(...taille), new MeshStandardMaterial({ name: nom }));
    mesh.name = nom;
    mesh.position.y = y;
    groupe.add(mesh);
  }
  return groupe;
}

/**
 * The same boxes as bytes that a loader has to parse. Triangles are not indexed, so a box counts
 * 36 vertices, and only positions are written: normals are absent.
 */
async function glb(...boites: Boite[]): Promise<ArrayBuffer> {
  const doc = new Document();
  const tampon = doc.createBuffer();
  const scene = doc.createScene();
  doc.getRoot().setDefaultScene(scene);
  for (const [nom, taille, y, matiere = nom] of boites) {
    const geo = new BoxGeometry(...taille).toNonIndexed();
    const acces = doc
      .createAccessor()
      .setType('VEC3')
      .setArray(geo.getAttribute('position').array as Float32Array)
      .setBuffer(tampon);
    const piece = doc.createPrimitive().setAttribute('POSITION', acces);
    const maillage = doc
      .createMesh(nom)
      .addPrimitive(piece.setMaterial(doc.createMaterial(matiere)));
    scene.addChild(doc.createNode(nom).setMesh(maillage).setTranslation([0, y, 0]));
  }
  // A byte array may be a view into a larger buffer. `slice` copies it, so that `buffer` holds
  // exactly the file's bytes.
  const octets = await new NodeIO().setVertexLayout(VertexLayout.SEPARATE).writeBinary(doc);
  return octets.slice().buffer as ArrayBuffer;
}

/** What the game's folder holds during a test; all else is missing. */
const dossier = new Map<string, string | ArrayBuffer>();
/**
 * Addresses in order of request, also those answered by 404; they show how often a file was asked
 * for.
 */
const demandes: string[] = [];

// An address must match its key in `dossier` to the letter. The test for undefined lets an empty
// body still count as a file that exists. Warnings are muted because many cases here fail on
// purpose.
beforeEach(() => {
  vi.stubGlobal('fetch', async (url: string) => {
    demandes.push(url);
    const corps = dossier.get(url);
    return corps === undefined ? new Response('', { status: 404 }) : new Response(corps);
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  muetReset();
});
afterEach(() => {
  // `edDeleteRec` splices `editObjects`, so the loop runs over a copy; over the list itself it
  // would skip every second record.
  for (const rec of [...editObjects]) edDeleteRec(rec);
  dossier.clear();
  demandes.length = placedObjs.length = 0;
  MODEL_SIZES_REF.clear();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * `objetsDe` hands `secteursEdites` to `decorExperiments` together with the objects, so the file
 * names the active sectors as edited.
 */
const montagne = (objects: unknown): string =>
  JSON.stringify({ v: 1, secteursEdites: SECTEURS_DECOR_ACTIFS, objects });
/**
 * `litFichier` encodes the name and this does not: the two agree as long as `MAP_FILE` has no
 * character that needs encoding.
 */
const FICHIER = `./edits/${MAP_FILE}`;
const custom = (nom: string): string => `./assets/models/custom/${nom}`;

/** World box of a placed object. */
const boite = (i = 0): Box3 => new Box3().setFromObject(editObjects[i].root, true);

test('a broken model, a bad record and a missing model leave the others standing', async () => {
  dossier.set(custom('Bon.glb'), await glb(['corps', [2, 4, 2], 2]));
  // Forty zero bytes lack the signature that opens a GLB, so the file is found but can't be
  // parsed.
  dossier.set(custom('Casse.glb'), new ArrayBuffer(40));
  const t = 'glb:Bon.glb';
  // Only the last two can stand. A size that is no number drops its record rather than falling
  // back to 1, and an unknown type has no model to copy.
  const objets = [
    { t: 'glb:Casse.glb', u: 0.4, v: 0.4 },
    { t: 'glb:Absent.glb', u: 0.4, v: 0.4 },
    null,
    { t, u: 'x', v: 0.4 },
    { t, u: 0.4, v: 0.4, s: 'grand' },
    { t: 'on ne sait quoi', u: 0.4, v: 0.4 },
    { t, u: 0.4, v: 0.6, s: 2, k: 0.5 },
    { t, u: 0.42, v: 0.6 },
  ];
  dossier.set(FICHIER, montagne(objets));
  await loadMountainFile(MAP_FILE);
  expect(editObjects.map((r) => r.u)).toEqual([0.4, 0.42]);
  // Two objects share the model, which is fetched once.
  expect(demandes.filter((d) => d.includes('Bon'))).toHaveLength(1);
  const { min, max } = boite();
  // `k` is 0.5, so the foot lies half a metre under the drawn snow. Size 2 makes the 4 m box 8 m
  // high, and u 0.4 is (0.4 - 0.5) * 5000 = -500 m.
  expect(min.y).toBeCloseTo(hDessine(0.4, 0.6) - 0.5, 4);
  expect(max.y - min.y).toBeCloseTo(8, 4);
  expect((min.x + max.x) / 2).toBeCloseTo(-500, 4);
  expect(muetSites()).toEqual([]);

  // Loading again replaces what stands: still two records, and the first root is in the scene
  // once.
  await loadMountainFile(MAP_FILE);
  expect(editObjects).toHaveLength(2);
  expect(etatVue.scene.children.filter((o) => o === editObjects[0].root)).toHaveLength(1);
});

test('a rock bar stands in a step that the ground makes for it, before decor is seeded', async () => {
  // Metres from the middle of the rock, as v on a map 5000 m wide: -10 gives 0.698 and 20 gives
  // 0.704.
  const v = (m: number): number => 0.7 + m / 5000;
  // Drop of the ground across the rock, over 30 m. `pente` keeps its value before any rock, as the
  // natural slope to compare with.
  const marche = (): number => hDessine(0.5, v(-10)) - hDessine(0.5, v(20));
  const pente = marche();
  dossier.set(FICHIER, montagne([{ t: 'glb:roche.glb', u: 0.5, v: 0.7 }]));
  dossier.set('./assets/img/Relief/pistes.json', '[]');
  dossier.set(custom('roche.glb'), await glb(['neige', [40, 12, 30], 0]));
  // The ground gets its step here, while no object stands yet; `loadMountainFile` then seats the
  // rock on ground that is already shaped.
  await chargeObjetsPoses();
  expect(marche()).toBeGreaterThan(pente + 3);
  await loadMountainFile(MAP_FILE);
  // Top of the rock against the ground 14 m from its middle on the high side. Between -1 and 0,
  // the crest ends just under the snow behind it.
  const crete = boite().max.y - hDessine(0.5, v(-14));
  expect(crete).toBeLessThan(0);
  expect(crete).toBeGreaterThan(-1);

  // A file without rocks must give the ground back its first shape. Without that, a step would
  // outlive its rock, and would also stay for the tests that follow.
  dossier.set(FICHIER, montagne([]));
  await chargeObjetsPoses();
  expect(marche()).toBeCloseTo(pente, 6);
});

test('a model that could not be had is asked for again', async () => {
  // The failure must not be remembered: a stored null would answer the second call too, though the
  // file is there by then.
  expect(await edLoadCustom('Tardif.glb')).toBeNull();
  dossier.set(custom('Tardif.glb'), await glb(['tardif', [1, 1, 1], 1]));
  expect(await edLoadCustom('Tardif.glb')).not.toBeNull();
});

test('panes glow, snow takes the common look, and a fence stays a fence', async () => {
  // "fence" begins with the same letters as "fenetre", so a loose match on names would make it
  // glow. The material is "bois" for the three, which leaves only the node's name to tell them
  // apart.
  const noms = ['fenetre-01', 'fence', 'neige-01'];
  const boites = noms.map((nom): Boite => [nom, [1, 1, 1], 1, 'bois']);
  dossier.set(custom('Cabane.glb'), await glb(...boites));
  const cabane = await edLoadCustom('Cabane.glb');
  const [vitre, cloture, neige] = noms.map(
    (nom) => cabane!.getObjectByName(nom)!.children[0] as Mesh<BoxGeometry, MeshStandardMaterial>,
  );
  expect(vitre.material.emissive.r).toBeGreaterThan(0.5);
  expect(neige.material.color.getHex()).toBe(POUDREUSE);
  expect(neige.material.emissive.r).toBeLessThan(0.1);
  // White is the colour of a material that nobody set: the fence keeps what its file says.
  expect(cloture.material.color.getHex()).toBe(0xffffff);
});

test.each([
  [0, 0.71, 0.71],
  [0.3, 0.8, 0.89],
  [2, 0.95, 0.95],
])('softened by %f, the edge of a roof faces up by %f to %f, and its hole is closed', (...cas) => {
  reglagesFacettes.FALAISE_FILL_HOLES = true;
  onTestFinished(() => void (reglagesFacettes.FALAISE_FILL_HOLES = false));
  // The first number is how far to soften; the other two are the lowest and highest upward part of
  // the normals along the ridge. Unsoftened, both slopes lean 45 degrees, and cos 45° is 0.71.
  const [part, ...attendu] = cas;
  // Two slopes that meet at a right angle, open below.
  const toit = new PlaneGeometry(2, 2, 2, 1);
  const coins = toit.getAttribute('position');
  // The columns at x -1, 0 and 1 get heights 0, 1 and 0, which folds the plane into a roof.
  for (let i = 0; i < coins.count; i++) coins.setZ(i, 1 - Math.abs(coins.getX(i)));
  const mesh = new Mesh(toit, new MeshStandardMaterial({ flatShading: true }));
  adoucisFacettes(mesh, part);
  const { position, normal } = mesh.geometry.attributes;
  // The roof's own four triangles are the first 12 vertices; those that close the hole come after
  // them and are left out. Only corners on the ridge are as high as 0.99.
  const faite = Array.from({ length: 12 }, (_, i) => i).filter((i) => position.getZ(i) > 0.99);
  const hauts = faite.map((i) => normal.getZ(i)).sort();
  expect(hauts[0]).toBeCloseTo(attendu[0], 2);
  expect(hauts.at(-1)).toBeCloseTo(attendu[1], 2);
  // Four triangles, and one for each edge around the hole.
  expect(position.count).toBe(3 * (4 + 6));
  expect(mesh.material).toMatchObject({ flatShading: false, side: DoubleSide });
});

test('placed trees, logs and seeded trees stand on a rock of the mountain, and follow it', async () => {
  const t = 'glb:roche-relief-01.glb';
  dossier.set(custom('tronc.glb'), await glb(['corps', [4, 1, 1], 0.5]));
  // The seeded tree has no record, so `afterEach` can't take it away: the scene and the obstacles
  // are emptied here.
  onTestFinished(() => {
    etatVue.scene.clear();
    OBSTACLES.length = 0;
  });
  dossier.set(custom('roche-relief-01.glb'), await glb(['neige', [30, 12, 30], 6]));
  dossier.set('./assets/img/Relief/pistes.json', '[]');
  // The rock is 30 m wide. Trees at u 0.4 and 0.401 stand at its middle and 5 m beside it, the log
  // 5 m away along v, and the tree at 0.42 is 100 m off, on plain snow.
  const objects = [
    { t, u: 0.4, v: 0.62 },
    ...[0.4, 0.401, 0.42].map((u) => ({ t: 'tree', u, v: 0.62 })),
    { t: 'glb:tronc.glb', u: 0.4, v: 0.621 },
  ];
  dossier.set(FICHIER, montagne(objects));
  await chargeObjetsPoses();
  await loadMountainFile(MAP_FILE);
  const [rocher, ...arbres] = editObjects;
  const rondin = arbres.pop()!;
  const surRondin = (): number => new Box3().setFromObject(rondin.root, true).max.y;
  const seme = { u: 0.399, v: 0.62, h: 5, rotY: 0 };
  buildInstancedDecor(() => modele(['tronc', [1, 5, 1], 2.5]), 1, [seme], true, { seuls: true });
  // A seeded tree is one instance among others. Its obstacle keeps the instanced meshes and its
  // index in them, through which `pied` reads the height that is really drawn.
  const [{ ims, idx }] = OBSTACLES.filter(({ tree }) => tree);
  const pied = (): number => {
    const m = new Matrix4();
    (ims![0] as InstancedMesh).getMatrixAt(idx!, m);
    // Element 13 of a matrix is its shift along y.
    return m.elements[13];
  };
  const surSol = ({ root, u, v }: recObjet): number => root.position.y - hDessine(u, v);
  const haut = new Box3().setFromObject(rocher.root, true).max.y;
  expect(arbres.map(({ root }) => root.position.y)).toEqual([
    expect.closeTo(haut, 3),
    expect.closeTo(haut, 3),
    expect.not.closeTo(haut, 0),
  ]);
  expect(surSol(arbres[2])).toBeLessThan(0.05);
  expect(pied()).toBeCloseTo(haut, 3);
  // The log is 1 m thick and shows 0.8 m, on rock as on snow.
  expect(surRondin()).toBeCloseTo(haut + 0.8, 2);
  // The rock goes 0.02 * 5000 = 100 m along u, under the third tree. `edPlaceRec` seats the rock;
  // what stood on it is checked after `objetsChanges`, when the first tree, the log and the seeded
  // one must be down on the snow.
  rocher.u = 0.42;
  edPlaceRec(rocher);
  objetsChanges();
  expect(surSol(arbres[0])).toBeLessThan(0.05);
  expect(surSol(arbres[2])).toBeGreaterThan(3);
  expect(pied()).toBeCloseTo(hDessine(0.399, 0.62), 0);
  expect(surRondin()).toBeLessThan(haut - 2);
});

test.each([
  ['missing', undefined],
  ['not JSON', '<html>'],
  ['null', 'null'],
  ['without a list', montagne({ a: 1 })],
])('an edit file that is %s leaves an empty mountain and no rejection', async (_nom, texte) => {
  // Undefined leaves the file out, so the request gets a 404. The text "null" is valid JSON, which
  // `litFichier` turns into an empty object, and an `objects` that is no array gives no objects.
  if (texte !== undefined) dossier.set(FICHIER, texte);
  await chargeObjetsPoses();
  await loadMountainFile(MAP_FILE);
  expect(editObjects).toEqual([]);
  expect(placedObjs).toEqual([]);
});

test('stored model sizes of any unexpected form count as none', async () => {
  edCustomTmpl.set('Cube.glb', modele(['corps', [1, 1, 1], 0.5]));
  const objets = [{ t: 'glb:Cube.glb', u: 0.4, v: 0.6 }];
  vi.stubGlobal('document', {});
  dossier.set(FICHIER, montagne(objets));
  // A list, a text, null, a size in quotes, a negative size and JSON cut short: with each, the
  // cube keeps the 1 m of its model.
  for (const texte of ['[3]', '"x"', 'null', '{"glb:Cube.glb":"9"}', '{"glb:Cube.glb":-1}', '{']) {
    vi.stubGlobal('localStorage', { getItem: () => texte });
    await loadMountainFile(MAP_FILE);
    expect(boite().max.y - boite().min.y, texte).toBeCloseTo(1, 4);
  }
  // `localStorage` still answers with the broken text of the last round, and the size from the
  // file counts all the same.
  dossier.set('./assets/data/model-sizes.json', '{"glb:Cube.glb":3}');
  await loadMountainFile(MAP_FILE);
  expect(boite().max.y - boite().min.y).toBeCloseTo(3, 4);
});

/**
 * `spawnEditorObject` returns null for types that build themselves and for models that aren't
 * there, and the `!` hides it. Give this a built-in type, or set the template first.
 */
const pose = (t: string, plus: Partial<objetPose> = {}) =>
  spawnEditorObject({ t, u: 0.4, v: 0.62, ...plus })!;

test('the soft shade under a placed tree goes with it', () => {
  onTestFinished(() => void etatVue.scene.clear());
  const arbre = pose('tree');
  objetsChanges();
  const { ombres } = sapinsParRole();
  // A second pass over the same tree must not lay a second shade. The count is compared with
  // itself, so shades from elsewhere don't matter.
  objetsChanges();
  expect(sapinsParRole().ombres).toBe(ombres);
  edDeleteRec(arbre);
  objetsChanges();
  expect(sapinsParRole().ombres).toBe(ombres - 1);
});

test('seating twice changes nothing, whatever the type', () => {
  const types = [
    'Haie.glb',
    'rpgpp_wood_path.glb',
    'rail-01.glb',
    'Kicker.glb',
    'muret-slides.glb',
  ];
  for (const fichier of [...types, 'Rochers/rock-stylized-04.glb', 'Statue.glb']) {
    edCustomTmpl.set(fichier, modele(['corps', [12, 2.8, 3], 1.4]));
    // Heading, tilt and roll are all nonzero: seating that added to the present transform, rather
    // than writing it anew, would show in the matrix. `toArray` copies the numbers before the
    // second seating changes them.
    const rec = pose(`glb:${fichier}`, { r: 0.7, p: 0.2, l: -0.1 });
    const avant = rec.root.matrixWorld.toArray();
    edPlaceRec(rec);
    for (const [i, x] of rec.root.matrixWorld.toArray().entries()) {
      expect(x, fichier).toBeCloseTo(avant[i], 6);
    }
  }
});

test('hedges keep their height, boulders the size of seeded stones', () => {
  edCustomTmpl.set('Haie.glb', modele(['corps', [3, 1, 1], 0.5]));
  edCustomTmpl.set('Rochers/rock-stylized-02.glb', modele(['corps', [4, 44, 4], 22]));
  pose('glb:Haie.glb', { s: 4 });
  // Size 4 on a hedge of 1 m would make 4 m if it were applied as it is.
  expect(boite().max.y - boite().min.y).toBeCloseTo(1.5625, 4);
  const rocher = pose('glb:Rochers/rock-stylized-02.glb');
  // Measured by the scale, since a box around a boulder that leans would be higher than the
  // boulder. The model of 44 m comes down to 3 m.
  expect(rocher.root.scale.y * 44).toBeCloseTo(3, 4);
});

test('of a net only the masts throw a shadow', () => {
  const { root } = pose('filet');
  const x: number[] = [];
  chaqueCasteurCuit(({ attributes: { position } }, _place, nom) => {
    if (nom !== 'filet') return;
    // Distance of each shadow vertex from the middle of the net. Above 1.4 m there are only the
    // ends, so nothing of the mesh between the masts is left.
    for (let i = 0; i < position.count; i++) x.push(Math.abs(position.getX(i)));
  });
  expect(new Box3().setFromObject(root).getSize(new Vector3()).y).toBeGreaterThan(1.6);
  // `Math.min` of an empty list is Infinity, which would pass the next line with no shadow at all.
  expect(x.length).toBeGreaterThan(0);
  expect(Math.min(...x)).toBeGreaterThan(1.4);
});

test('a rail lies along the slope and stands 0.80 m out of the snow; a wall stays level', () => {
  edCustomTmpl.set('rail-01.glb', modele(['rail', [32, 2.8, 2.8], 1.4]));
  edCustomTmpl.set('muret-slides.glb', modele(['corps', [32, 12, 2.4], 6]));
  const rail = pose('glb:rail-01.glb').root;
  // A point of the model in world metres, so that the slope of the rail counts. A box around it
  // would only tell its highest corner.
  const bout = (x: number, y: number) => rail.localToWorld(new Vector3(x, y, 0));
  const milieu = bout(0, 2.8);
  // Mean height of the snow under the rail: nine points 4 m apart, from -16 to 16 m, which is the
  // length of the model.
  const mH = [-4, -3, -2, -1, 0, 1, 2, 3, 4].reduce(
    (s, i) => s + hDessine(0.4 + (i * 4) / 5000, 0.62) / 9,
    0,
  );
  expect(milieu.y - mH).toBeGreaterThan(0.6);
  expect(milieu.y - mH).toBeLessThan(0.85);
  // The two ends differ by more than 2 m over 32 m, so the rail follows the slope along u.
  expect(bout(16, 0).y).toBeGreaterThan(bout(-16, 0).y + 2);
  const mur = pose('glb:muret-slides.glb', { s: 0.25 });
  expect(mur.root.rotation.x).toBe(0);
  expect(mur.muretDessus).toBeCloseTo(boite(1).max.y, 4);
});

test.each([
  [1.6, 0.8],
  [0.5, 0.5],
])('a new rail, %f m thick, stands %f m out of the snow', (epais, dessus) => {
  // A file name for each thickness, so that one case can't get the template of the other.
  const fichier = `rail-${epais}.glb`;
  edCustomTmpl.set(fichier, modele(['rail', [4, epais, epais], epais / 2]));
  const { root } = pose(`glb:${fichier}`);
  const haut = root.localToWorld(new Vector3(0, epais, 0)).y;
  // A rail thinner than 0.8 m shows its full thickness; the thicker one is sunk until 0.8 m is
  // left. One decimal allows 5 cm either way.
  expect(haut - hDessine(0.4, 0.62)).toBeCloseTo(dessus, 1);
});

test.each([
  [true, true, 0.8, 0],
  [false, true, 1.16, 0],
  [false, false, 1.16, 1],
])('a log, sunk %s and along the slope %s, stands %f m out of the snow', (...cas) => {
  const [ENABLE_TRONC_OLLIABLE, ENABLE_TRONC_PENTE, dessus, droit] = cas;
  // Registered before the settings change, so that they are put back even when a check fails.
  onTestFinished(() => {
    Object.assign(reglagesTroncs, { ENABLE_TRONC_OLLIABLE: true, ENABLE_TRONC_PENTE: true });
  });
  Object.assign(reglagesTroncs, { ENABLE_TRONC_OLLIABLE, ENABLE_TRONC_PENTE });
  edCustomTmpl.set('tronc.glb', modele(['tronc', [4, 1.16, 1.16], 0.58]));
  const { root } = pose('glb:tronc.glb');
  expect(root.localToWorld(new Vector3(0, 1.16, 0)).y - hDessine(0.4, 0.62)).toBeCloseTo(dessus, 1);
  // Height of the turned up axis, which is the cosine of the lean: above 0.9999 the log leans less
  // than one degree and counts as upright.
  const vertical = new Vector3(0, 1, 0).applyQuaternion(root.quaternion).y;
  expect(vertical > 0.9999 ? 1 : 0).toBe(droit);
});

test('the snow of ramps is the mountain’s, drawn at once; their wood and what they carry stay', async () => {
  etatVue.snowMat = new MeshStandardMaterial();
  dossier.set(custom('pumptrack-a.glb'), await glb(['pumptrack', [42, 2, 20], 1, 'Snow-neige']));
  dossier.set(
    custom('Kicker.glb'),
    await glb(['kicker', [4, 1, 8], 0.5, 'Snow-neige'], ['planches', [4, 1, 8], 1.5]),
  );
  const objects = [
    { t: 'glb:pumptrack-a.glb', u: 0.6, v: 0.4 },
    { t: 'glb:pumptrack-a.glb', u: 0.62, v: 0.4 },
    { t: 'glb:Kicker.glb', u: 0.4, v: 0.4 },
  ];
  dossier.set(FICHIER, montagne(objects));
  // The second time as the first: nothing is drawn twice.
  for (let fois = 0; fois < 2; fois++) {
    // One mesh must draw the snow of the three ramps: 3 boxes of 36 vertices. It reaches from the
    // kicker at -500 - 2 m to the second pumptrack at 600 + 21 m, so its vertices are in world
    // metres.
    await loadMountainFile(MAP_FILE);
    const neiges = etatVue.scene.getObjectsByProperty('material', etatVue.snowMat) as Mesh[];
    expect(neiges).toHaveLength(1);
    const { geometry } = neiges[0];
    expect(geometry.attributes.position.count).toBe(3 * 36);
    geometry.computeBoundingBox();
    expect(geometry.boundingBox!.min.x).toBeCloseTo(-502, 1);
    expect(geometry.boundingBox!.max.x).toBeCloseTo(621, 1);
    // Names of what the ramps still draw themselves. Their snow is hidden, as it would otherwise
    // be drawn twice; the planks stay.
    const vus: string[] = [];
    for (const { root } of editObjects) {
      pourChaqueMesh(root, ({ visible, material }) => {
        if (visible) vus.push((material as Material).name);
      });
    }
    expect(vus).toEqual(['planches']);
    expect(kickList).toHaveLength(3);
  }
  await loadMountainFile('');
  expect(etatVue.scene.getObjectByName('neige-tremplins')).toBeUndefined();
  etatVue.snowMat = null;
});

test('a kicker of wood and snow stands on its skirt of snow, not on its wood', () => {
  // The snow fills 0 to 1 m and the wood 1 to 2 m, so the model's y = 0 is the foot of the snow.
  edCustomTmpl.set('Kicker.glb', modele(['bois', [9, 1, 3], 1.5], ['neige', [9, 1, 3], 0.5]));
  const { root } = pose('glb:Kicker.glb');
  const bout = (x: number) => root.localToWorld(new Vector3(x, 0, 0));
  // From world metres back to the map: -500 / 5000 + 0.5 = 0.4. Both ends are checked, as a kicker
  // that didn't follow the slope would be buried at one and hang at the other.
  const sol = ({ x, z }: Vector3) => hDessine(x / 5000 + 0.5, z / 5000 + 0.5);
  for (const p of [bout(4.5), bout(-4.5)]) expect(sol(p) - p.y).toBeCloseTo(0.15, 1);
});

test('characters sit on the nearest bench, or in the air when there is none', () => {
  const debout = mavineSeatY(0.4, 0.62);
  edCustomTmpl.set('Banc-02.glb', modele(['corps', [2, 0.5, 1], 0.25]));
  pose('glb:Banc-02.glb', { s: 2 });
  expect(mavineSeatY(0.4, 0.62)).toBeCloseTo(boite().max.y, 4);
  // u 0.41 is 50 m away, too far for the bench to count.
  expect(mavineSeatY(0.41, 0.62)).not.toBeCloseTo(boite().max.y, 1);
  expect(Number.isFinite(debout)).toBe(true);
});

test('objects of one look are drawn at once, and singly again when the lots go', () => {
  edCustomTmpl.set('Cube.glb', modele(['corps', [1, 2, 1], 1], ['neige', [1, 1, 1], 2]));
  for (let i = 0; i < 8; i++) pose('glb:Cube.glb', { u: 0.4 + i / 100 });
  const dessines = (): string[] => {
    const noms: string[] = [];
    // `traverseVisible` skips whatever is hidden, with its children, so pieces that a lot draws
    // are not listed.
    etatVue.scene.traverseVisible((o) => void ((o as Mesh).isMesh && noms.push(o.name)));
    return noms;
  };
  decorRegroupeBascule();
  // Two materials make two lots, whatever the number of cubes.
  expect(dessines()).toEqual(['lot-decor', 'lot-decor']);
  const { root } = editObjects[3];
  // 77 is no cube's own x, as those go from -500 to -150 in steps of 50. It must turn up once in
  // each lot: both pieces of the cube move, and no other does. Element 12 is the shift along x.
  root.position.x = 77;
  root.updateWorldMatrix(true, true);
  bougeRacine(root);
  const places = etatVue.scene.children
    .filter((o): o is BatchedMesh => o.name === 'lot-decor')
    .map((lot) =>
      Array.from({ length: 8 }, (_, i) => lot.getMatrixAt(i, new Matrix4()).elements[12]),
    );
  for (const xs of places) expect(xs.filter((x) => x === 77)).toHaveLength(1);
  // What no file places joins them, however late it comes.
  const tardifs = Array.from({ length: 4 }, () => modele(['corps', [1, 2, 1], 1]));
  etatVue.scene.add(...tardifs);
  poseFixes(tardifs);
  expect(dessines()).toEqual(['lot-decor', 'lot-decor', 'lot-decor']);
  // These four have no record, so they leave the scene and `racinesFixes` by hand. What remains is
  // 8 cubes of 2 pieces, the 16 below.
  etatVue.scene.remove(...tardifs);
  racinesFixes.length = 0;
  decorRegroupeBascule(false);
  expect(dessines()).toHaveLength(16);
});

test('lamps that are gathered by day shine at night', () => {
  const lampe = modele(['pied', [1, 2, 1], 1], ['bulb', [1, 1, 1], 2]);
  const bulb = lampe.getObjectByName('bulb') as Mesh<BoxGeometry, MeshStandardMaterial>;
  bulb.material.emissive.set('white');
  edCustomTmpl.set('Lampe.glb', lampe);
  for (const u of [0.4, 0.41]) pose('glb:Lampe.glb', { u });
  // The order matters: the lots are made by day, while lamps are dark, and night falls afterwards.
  // A lot that kept the daylight values would stay dark.
  jourLumieres(true);
  decorRegroupeBascule();
  jourLumieres(false);
  const lots = etatVue.scene.children.filter(({ name }) => name === 'lot-decor') as BatchedMesh[];
  const matieres = lots.map(({ material }) => material as MeshStandardMaterial);
  // The post gives no light, the bulb its full white: emissive colour times intensity.
  expect(matieres.map((m) => m.emissive.r * m.emissiveIntensity)).toEqual([0, 1]);
  decorRegroupeBascule(false);
});

test.each<[string, (o: Object3D) => void]>([
  ['moved', ({ position }) => void (position.x += 5)],
  ['turned', ({ rotation }) => void (rotation.y += 1)],
  ['resized', ({ scale }) => void scale.setScalar(3)],
])('what a lot draws sleeps, and is drawn in its new place once it is %s', (_quoi, ecris) => {
  edCustomTmpl.set('Cube.glb', modele(['corps', [1, 2, 1], 1]));
  for (let i = 0; i < 8; i++) pose('glb:Cube.glb', { u: 0.4 + i / 100 });
  decorRegroupeBascule();
  const { scene } = etatVue;
  const [{ root }, { root: voisin }] = editObjects;
  const lot = scene.getObjectByName('lot-decor') as BatchedMesh;
  // Copies the matrix into a new one, so that values taken before a move stay as they were.
  const dessinee = (id: number): Matrix4 => lot.getMatrixAt(id, new Matrix4());
  endortDecor(scene);
  expect(endormis(scene)).toBe(8);
  // Twice: whoever moves once may move again.
  for (let fois = 0; fois < 2; fois++) {
    const avant = [dessinee(0), dessinee(1)];
    ecris(root);
    // Setting the scale to 3 again changes nothing, so the second round also lifts the cube to
    // make a real move.
    if (fois) root.position.y += 1;
    scene.updateMatrixWorld();
    expect(dessinee(0).equals(avant[0])).toBe(false);
    for (const [k, x] of root.matrixWorld.elements.entries()) {
      expect(dessinee(0).elements[k]).toBeCloseTo(x, 3);
    }
    expect(dessinee(1).equals(avant[1])).toBe(true);
  }
  // The others are left out, until all wake.
  voisin.children[0].position.x += 5;
  const { matrixWorld } = voisin.children[0];
  const x = matrixWorld.elements[12];
  // The neighbour sleeps: its child has a new position, yet the usual update leaves its world
  // matrix alone. Only after the lots go does the same call bring the 5 m in.
  scene.updateMatrixWorld();
  expect(matrixWorld.elements[12]).toBe(x);
  decorRegroupeBascule(false);
  scene.updateMatrixWorld();
  expect(matrixWorld.elements[12]).toBeCloseTo(x + 5, 3);
});

test('a record of a retired type that comes from no file stands as its current one', () => {
  edCustomTmpl.set('Kicker.glb', modele(['corps', [4, 2, 6], 1]));
  expect(pose('kicker')).toMatchObject({ type: 'glb:Kicker.glb' });
});

test('retired types become current ones, and a second time changes nothing', () => {
  const anciens: objetPose[] = [
    { t: 'kicker', u: 0.5, v: 0.5, r: 1 },
    { t: 'glb:Tremplin.glb', u: 0.5, v: 0.5, r: 1, k: 3.8 },
    { t: 'glb:Rochers/rock-stylized-08.glb', u: 0.5, v: 0.5 },
  ];
  const actuels = edMigreTypes(anciens);
  expect(actuels.map((o) => o.t)).toEqual([
    'glb:Kicker.glb',
    'glb:tremplin-bois.glb',
    'glb:Rochers/rock-stylized-03.glb',
  ]);
  // The old model needs a quarter turn more to face the same way, and its depth of 3.8 m is
  // dropped.
  expect(actuels[1]).toMatchObject({ r: 1 + Math.PI / 2, k: 0 });
  expect(actuels[2].r).toBeCloseTo(1.371225042, 6);
  // Needed because records are migrated twice: `objetsDe` does it for a file, and
  // `spawnEditorObject` again for each object.
  expect(edMigreTypes(actuels)).toEqual(actuels);

  const mur = migreMuretAlpage({ t: 'glb:Muret-alpage-batiment.glb', u: 0, v: 0, s: 1, p: 0.2 });
  expect(mur).toMatchObject({ t: 'glb:muret-slides.glb', s: 0.253125 });
  expect(mur.k).toBeCloseTo(-0.5975, 8);
  expect(mur.p).toBeUndefined();
});

test('a record is stored short and read back the same', () => {
  edCustomTmpl.set('Cube.glb', modele(['corps', [1, 1, 1], 0.5]));
  const rec = pose('glb:Cube.glb', { u: 0.123456789, k: -0.0004 });
  const stocke = edObjRec(rec);
  // Five decimals of u are steps of 5 cm on 5000 m. The depth comes out as plain 0: `toEqual`
  // would not accept -0, which rounding -0.0004 can give.
  expect(stocke).toEqual({ t: 'glb:Cube.glb', u: 0.12346, v: 0.62, s: 1, r: 0, k: 0 });
  expect(objetsLus(JSON.parse(JSON.stringify([stocke])))).toEqual([stocke]);
  const loin = { ...stocke, u: 1e6 };
  // A place far off the map and a coordinate stored as text drop their record; the good one after
  // them is still read.
  expect(objetsLus([loin, { ...stocke, v: '0.5' }, stocke])).toEqual([stocke]);
});

test('the copy kept on this machine stands only where the file placed nothing', async () => {
  dossier.set(custom('Bon.glb'), await glb(['corps', [2, 4, 2], 2]));
  const copie = [{ t: 'glb:Bon.glb', u: 0.3, v: 0.3 }];
  vi.stubGlobal('document', {});
  vi.stubGlobal('localStorage', { getItem: () => JSON.stringify(copie) });
  dossier.set(FICHIER, montagne([{ t: 'glb:Bon.glb', u: 0.4, v: 0.4 }]));
  await loadMountainFile(MAP_FILE);
  await loadEditorObjects();
  expect(editObjects.map((r) => r.u)).toEqual([0.4]);

  // Without the file nothing is placed, so the copy at 0.3 stands. `loadEditorObjects` has to come
  // second, since it depends on what the file left.
  dossier.delete(FICHIER);
  await loadMountainFile(MAP_FILE);
  await loadEditorObjects();
  expect(editObjects.map((r) => r.u)).toEqual([0.3]);
});
