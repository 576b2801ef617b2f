/*
 * Drives the living parts of the world by hand: fire shadows, a seated character, fireflies,
 * plumes and ambient sounds. No render loop runs, so tests pass their own time steps, often 1/60
 * s, to the update functions and read back counts, positions or callbacks. Placed objects,
 * characters and fireflies sit in module-level lists that tests share, so deleting each record
 * after a test is what lets the next one expect a length of exactly 0 or 1. Terrain heights are
 * measured once, before any test places something.
 */
import {
  BoxGeometry,
  InstancedMesh,
  Matrix4,
  Mesh,
  PointLight,
  TorusGeometry,
  Vector3,
} from 'three';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { ecrisGlb } from '../../atelier/modeles/ecriture';
import { mavine } from '../../atelier/modeles/personnages';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { ombreTriee } from '../../render/ombres/ombre-locale';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { edDeleteRec } from '../objets/objets-poses';
import { ombreFeuVoulue } from './feu-de-camp';
import { luciolesLandmarks, spawnLuciolesRec } from './lucioles';
import { PAN, panacheSource, panachesEssai, panachesVivent } from './panaches';
import { personnagesMaj, spawnMavineRec, standNPCs } from './personnages';
import { creeTour } from './vie-chalets';

beforeAll(mesureAltitudes);

/** A canvas on which nothing is drawn: pictures don't matter here. */
const trait = new Proxy({}, { get: () => () => trait, set: () => true });
beforeEach(() => {
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => trait }) });
  vi.stubGlobal('createImageBitmap', async () => ({ width: 1, height: 1 }));
});
afterEach(() => {
  // The spread copies the list, so a deletion that shortens editObjects can't make the loop skip a
  // record.
  for (const rec of [...editObjects]) edDeleteRec(rec);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([
  ['beside the fire', 10, 1.5, true],
  ['riding past it', 10, 2.5, false],
  ['far from it', 24, 0, false],
])('the fire throws shadows for a sled %s: %s m, %s m/s', (_nom, d, vitesse, voulue) => {
  expect(ombreFeuVoulue(d, vitesse)).toBe(voulue);
});

test('a cell of woods enters the shadow of a fire only with a tree near it', () => {
  const lumiere = new PointLight(0xffffff, 1, 24);
  lumiere.updateMatrixWorld();
  ombreTriee(lumiere);
  const { camera } = lumiere.shadow;
  // This is the shadow's own frustum, filled by hand because no renderer does it here; a new
  // Frustum would bypass anything ombreTriee set up on this one.
  const champ = lumiere.shadow.getFrustum();
  champ.setFromProjectionMatrix(
    new Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse),
  );
  const bois = new InstancedMesh(new BoxGeometry(), undefined, 2);
  // Two trees share one mesh, the second fixed at x = -150. With the first at 150, the mesh's
  // bounding sphere surrounds the light though both trees stand far beyond its reach of 24, so a
  // plain sphere test would wrongly accept it. At x = 15, z = -10 the tree is about 18 away and
  // counts.
  const plante = (x: number): boolean => {
    bois.setMatrixAt(0, new Matrix4().makeTranslation(x, 0, -10));
    bois.setMatrixAt(1, new Matrix4().makeTranslation(-150, 0, -10));
    bois.instanceMatrix.needsUpdate = true;
    bois.computeBoundingSphere();
    return bois.intersectsFrustum(champ);
  };
  expect(plante(150)).toBe(false);
  expect(plante(15)).toBe(true);
  // A ring of pennants over the fire, and one mesh of things that stand all around it.
  const anneau = (rayon: number, y: number): boolean => {
    const mesh = new Mesh(new TorusGeometry(rayon, 0.1).rotateX(Math.PI / 2).translate(0, y, 0));
    mesh.geometry.computeBoundingSphere();
    return champ.intersectsObject(mesh);
  };
  // The ring at height 3 is about 20.2 from the light, within its reach, so distance alone would
  // not reject it; the same ring at height 0 is kept.
  expect([anneau(20, 3), anneau(200, 0), anneau(20, 0)]).toEqual([false, false, true]);
});

/**
 * The model loads asynchronously, so the character joins standNPCs some time after the spawn call
 * has returned.
 */
const attend = () => expect.poll(() => standNPCs.length).toBe(1);

test('a character sits: thighs level, feet down, and its breath and gaze live on', async () => {
  const glb = await ecrisGlb(mavine());
  // A response body can be read only once, hence a new Response over a copy of the bytes for each
  // call.
  vi.stubGlobal('fetch', async () => new Response(glb.slice()));
  const rec = spawnMavineRec(0.4, 0.4, 1, 0);
  await attend();
  rec.root.updateMatrixWorld(true);
  const os = (nom: string) => rec.root.getObjectByName(nom)!;
  // Positions are taken in the root's own frame, so terrain height and heading don't affect the
  // limits below. A negative y is beneath the root's origin.
  const place = (nom: string) => rec.root.worldToLocal(os(nom).getWorldPosition(new Vector3()));
  const [hanche, genou, pied, main] = ['L_Thigh', 'L_Calf', 'L_Foot', 'L_Hand'].map(place);
  expect(place('Pelvis').y).toBeCloseTo(0.12, 2);
  expect(Math.abs(genou.y - hanche.y)).toBeLessThan(0.08);
  expect(genou.z).toBeGreaterThan(0.3);
  expect(pied.y).toBeLessThan(-0.2);
  expect(main.y).toBeLessThan(place('L_Upperarm').y - 0.4);
  etatVue.camera.position.copy(rec.root.position);
  const avant = os('Head').quaternion.clone();
  let tourne = 0;
  // Each starts elsewhere in its swing, and comes back.
  for (let i = 0; i < 600; i++) {
    personnagesMaj(1 / 60);
    // The largest angle over 10 s is kept, because the head may be back near its starting pose on
    // the last step.
    tourne = Math.max(tourne, os('Head').quaternion.angleTo(avant));
  }
  expect(tourne).toBeGreaterThan(0.01);
  edDeleteRec(rec);
  expect(standNPCs).toHaveLength(0);
});

test('a character whose model is missing leaves nothing to run into', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async () => new Response(null, { status: 404 }));
  spawnMavineRec(0.4, 0.4);
  await expect.poll(() => editObjects.length).toBe(0);
  expect(console.warn).toHaveBeenCalledOnce();
});

test('fireflies go with their object', () => {
  const rec = spawnLuciolesRec(0.4, 0.4, 2, 0);
  expect(rec.root.position.toArray().every(Number.isFinite)).toBe(true);
  expect(luciolesLandmarks).toHaveLength(1);
  edDeleteRec(rec);
  expect(luciolesLandmarks).toHaveLength(0);
});

test('plumes: a steady pace near the rider, nothing owed from afar, and a cap that all share', () => {
  const calme = { x: 0, z: 0 };
  for (let i = 0; i < 20; i++) panacheSource({ fam: 0, x: 0, y: 50, z: i, sol: 0 });
  const ici = { x: 0, z: 0 };
  const loin = { x: PAN.CAN_LOIN + 30, z: 0 };
  let n = 0;
  for (let i = 0; i < 120; i++) n += panachesVivent(1 / 60, ici, calme);
  // 20 sources over 120 steps of 1/60 s, thus 2 s: dividing by both gives the rate of one source
  // per second, which must be within 0.5 of CAN_DEBIT.
  expect(n / 20 / 2).toBeCloseTo(PAN.CAN_DEBIT, 0);
  for (let i = 0; i < 120; i++) expect(panachesVivent(1 / 60, loin, calme)).toBe(0);
  expect(panachesVivent(1 / 60, ici, calme)).toBeLessThanOrEqual(PAN.MAX_IMAGE);
  expect(panachesVivent(1, ici, calme)).toBe(PAN.MAX_IMAGE);
  // A zero step straight after the capped one yields nothing, so what the cap cut off is not
  // carried over.
  expect(panachesVivent(0, ici, calme)).toBe(0);
});

test('snow of cannons flies some 20 m, smoke climbs and leans with the wind', () => {
  panacheSource({ fam: 1, x: 0, y: 60, z: 0, sol: 0 });
  panacheSource({ fam: 0, x: 0, y: 50, z: 0, dx: 1, dy: 0, sol: 0 });
  const essai = panachesEssai(6);
  // The trial returns either an error or its measurements; throwing shows the message and narrows
  // the type for the lines below.
  if ('erreur' in essai) throw new Error(essai.erreur);
  const { portee_jet_m, montee_fumee_m } = essai;
  expect(portee_jet_m).toBeGreaterThan(15);
  expect(portee_jet_m).toBeLessThan(24);
  expect(montee_fumee_m).toBeGreaterThan(6);
  expect(montee_fumee_m).toBeLessThan(14);
});

test('sounds come from all that is within earshot, on their side, and only in a ride', () => {
  const joue = vi.fn();
  // Facing +z, the rider has -x on his right.
  const points = [
    { x: -20, z: 0 },
    { x: 0, z: 30 },
    { x: 48, z: 0 },
  ];
  const maj = creeTour(points, () => ({ actif: true, rayon: 48, delai: [4, 5] }), joue);
  const vit = (s: number) => {
    for (let i = 0; i < 60 * s; i++) maj(1 / 60);
  };
  // Here 0.5 stands for world 0, as the distances of exactly 20 and 30 expected below show. The
  // third point then lies right on the radius of 48 and must stay silent.
  Object.assign(lugeEcrite, { rx: 0.5, rz: 0.5, ryaw: 0, started: false });
  Object.assign(etatJeu, { playing: true, paused: false });
  vit(20);
  expect(joue).not.toHaveBeenCalled();
  lugeEcrite.started = true;
  vit(200);
  // One delay of 4 to 5 s is shared by all points: 200 s gives 40 to 50 sounds, with one spare at
  // the low end. A timer per point would give about twice as many.
  expect(joue.mock.calls.length).toBeGreaterThanOrEqual(39);
  expect(joue.mock.calls.length).toBeLessThanOrEqual(50);
  const entendus = new Map(joue.mock.calls.map(([d, pan, p]) => [p, [d, Math.round(pan)]]));
  expect(entendus).toEqual(
    new Map([
      [points[0], [20, 1]],
      [points[1], [30, 0]],
    ]),
  );
  etatJeu.paused = true;
  joue.mockClear();
  vit(20);
  expect(joue).not.toHaveBeenCalled();
  // The shared hook doesn't reset the game and sled state, so the test puts it back itself.
  Object.assign(etatJeu, { playing: false, paused: false });
  lugeEcrite.started = false;
});
