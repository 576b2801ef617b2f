// What grows and lies on the finished mountain, all of it.
import '../tests/outils/sans-page';

import { Frustum, InstancedMesh, Matrix4, Vector3 } from 'three';
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { assiseRails, viseeGrille } from '../author/bancs/rails';
import { kicker, pumptrack } from '../author/bancs/tremplins';
import { contexteConsole } from '../author/contexte-console';
import {
  batiments,
  enterres,
  manquants,
  semes,
  semesEnterres,
} from '../author/probes/world/assise';
import { enigmesFausses, relisEnigmes } from '../author/probes/world/enigmes';
import { solPreuve } from '../author/probes/world/terrain';
import { enCarte, worldMeters, wX, wZ } from '../commun/coordonnees';
import { etatVue } from '../etat/etat-vue';
import { pasEssai } from '../game/image/pas-simulation';
import { chasseVersant } from '../modes/progres/etoiles-indices';
import {
  buildChasseEtoiles,
  CHASSE_POS,
  etoilesReady,
  noteEtoile,
} from '../modes/progres/etoiles-placement';
import { reglages as chasse } from '../modes/progres/etoiles-trouvees';
import { tuileOmbreLampe } from '../render/lampes/ombre-reverbere-cuite';
import { hitObstacleAt } from '../ride/chocs/collision';
import { OBSTACLES } from '../ride/chocs/obstacles';
import { materiauxDe } from '../ride/modeles/models';
import { hDessineXZ, hSolDessine } from '../terrain/dessin/sol-dessine';
import { featuresAt } from '../terrain/formes/terrain-features';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import { bordPisteM, tracesPosees } from '../terrain/pistes/pistes-grille';
import { chargeDecor, dossierSansPage } from '../tests/outils/decor';
import { atteint } from '../tests/outils/etoiles';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { formePlaque } from '../world/avalanches/plaque-forme';
import { updateDecorLod } from '../world/decor/decor-paliers';
import { toutesLesStations } from '../world/mobilier/balises';
import { croix } from '../world/mobilier/croix-chute';
import { batirCroix } from '../world/mobilier/croix-interdit';
import { jalons } from '../world/mobilier/jalons-chute';
import { mobilierMaj } from '../world/mobilier/lots-mobilier';
import { lumieresPosees } from '../world/mobilier/lumieres-posees';
import { construirePumptrackLumiere } from '../world/mobilier/pumptrack-lumiere';
import type { Course } from './courses';
import { chargeMontagne, lisJson } from './montagne';

/**
 * A seeded thing with its place in metres added, because some rules below measure in metres and
 * others in u, v.
 */
type Pose = ReturnType<typeof semes>[number] & { x: number; z: number };

let poses: Pose[] = [];

// The mountain is loaded before its decor, and semes is read last, once both are there. The tests
// share this one list and only filter it.
beforeAll(async () => {
  await chargeMontagne();
  await chargeDecor();
  Object.assign(contexteConsole, { pas: pasEssai });
  poses = semes().map((p) => ({ ...p, x: wX(p.u), z: wZ(p.v) }));
});

/** The first few that break a rule, so that a failure names places. */
const fautifs = (faute: (p: Pose, u: number, v: number) => boolean) =>
  poses.filter((p) => faute(p, p.u, p.v)).slice(0, 5);

test('the woods are thick, and boulders lie between them', () => {
  // A tree is counted by its trunk. The number has a ceiling as well as a floor, so woods that
  // grow too thick fail too.
  const arbres = poses.filter((p) => p.lot.includes('tronc')).length;
  expect(arbres).toBeGreaterThan(60_000);
  expect(arbres).toBeLessThan(65_000);
  expect(poses.length - arbres).toBeGreaterThan(500);
});

test('nothing floats, and nothing drowns in the snow', () => {
  // The foot may stand at most 0.01 above the snow, and the top must rise at least 0.4 out of it.
  expect(fautifs((p) => p.pied > 0.01)).toEqual([]);
  expect(fautifs((p) => p.sommet < 0.4)).toEqual([]);
});

test('what authors ask the mountain finds nothing wrong', async () => {
  // These probes print their findings as well as returning them. The log is caught so that both
  // can be checked.
  const dit = vi.spyOn(console, 'log').mockImplementation(() => {});
  // Eight answers, in the order in which they are compared below: a probe added here needs its
  // entry there, at the same place.
  const reponses = [
    ...[enterres(), semesEnterres(), batiments(), assiseRails(), viseeGrille()],
    ...[kicker(), kicker(true), await solPreuve()],
  ];
  // One call may print several lines, so the calls are joined first and then cut again line by
  // line.
  const lignes = dit.mock.calls.flat().join('\n').split('\n');
  dit.mockRestore();
  expect(lignes.filter((l) => /⛔|⚠️/.test(l))).toEqual([]);
  // Having no warnings isn't enough, since a probe that prints nothing has none either. Eight
  // answers need at least nine ticks.
  expect(lignes.filter((l) => l.includes('✅')).length).toBeGreaterThan(reponses.length);
  // Only the named fields are compared. The empty object, for kicker(true), asks for no particular
  // result.
  expect(reponses).toMatchObject([
    ...[{ enterres: 0 }, { entierement_sous_la_neige: 0 }, { invisibles: 0 }],
    ...[{ au_dela_de_25cm: [] }, { ecarts: 0 }, { refuses: 0 }, {}, { points_differents: 0 }],
  ]);
  // Characters are made for the page.
  const absents = manquants().liste.filter(({ t }) => !/mavine|rudo/.test(t));
  expect(absents).toEqual([]);
});

test('no sill on the pumptrack trips the sled', () => {
  const dit = vi.spyOn(console, 'log').mockImplementation(() => {});
  const releve = pumptrack();
  dit.mockRestore();
  // Exact counts, so that a bench that measured less of the track can't pass with a small worst
  // step.
  expect(releve).toMatchObject({ points: 2771, modules_portants: 39 });
  expect((releve as { pire_marche_cm: number }).pire_marche_cm).toBeLessThan(4);
});

/** Metres outside the nearest race's width. */
function loinDesCourses() {
  // Each point takes the race's width as its third value, as points of a piste do, so the distance
  // is negative within the race. A reach of 10 is enough, as the callers compare with 0 and 2 m.
  const courses = (lisJson('courses') as Course[]).flatMap(({ chemins, largeur }) =>
    chemins.map((c) => c.map(([x, z]): [number, number, number] => [x, z, largeur])),
  );
  return distanceAuxTraces(courses, 10);
}

test('pistes, races, slabs and jumps stay free', () => {
  expect(fautifs((_, u, v) => bordPisteM(u, v) < 8)).toEqual([]);
  const loin = loinDesCourses();
  expect(fautifs((p) => loin(p.x, p.z) < 2)).toEqual([]);
  const plaques = COULOIRS.map((c) => formePlaque(c, hSolDessine, worldMeters));
  // Inside a slab's outline: the offset is split along the slab's two axes and divided by its
  // half-lengths, which gives 1 on the outline. With a = 20, a tree 10 m from the centre along
  // that axis gives 0.5 and is a fault.
  const sur = (p: Pose) =>
    plaques.some(({ x, z, dx, dz, px, pz, a, b }) => {
      const [ex, ez] = [p.x - x, p.z - z];
      return Math.hypot((ex * px + ez * pz) / a, (ex * dx + ez * dz) / b) < 1;
    });
  expect(fautifs(sur)).toEqual([]);
  expect(fautifs((_, u, v) => featuresAt(u, v) >= 1)).toEqual([]);
});

test('markers stand on the edges of the pistes, and in nobody’s way', () => {
  const balises = OBSTACLES.filter((o) => o.balise);
  // Guards the next check, which an empty list would pass.
  expect(balises.length).toBeGreaterThan(550);
  const loin = loinDesCourses();
  // Below 0 is inside a piste or a race; a marker exactly on the edge is right.
  const gene = balises.filter(({ u, v }) => bordPisteM(u, v) < 0 || loin(wX(u), wZ(v)) < 0);
  expect(gene).toEqual([]);
});

test('poles and crosses stand off the pistes, in no tree, and close no race', async () => {
  dossierSansPage();
  // The crosses are built here, and the count is awaited before croix.liste is read below.
  expect(await batirCroix()).toBeGreaterThan(400);
  expect(jalons.liste.length).toBeGreaterThan(1100);
  const loin = loinDesCourses();
  // Only a tree counts as a hit, so standing at some other obstacle is no fault.
  const mal = [...jalons.liste, ...croix.liste].filter(({ x, z }) => {
    const [u, v] = [enCarte(x), enCarte(z)];
    return bordPisteM(u, v) < 0 || hitObstacleAt(u, v)?.tree;
  });
  // Crosses alone must keep out of the races; poles may stand within their width.
  const ferment = croix.liste.filter(({ x, z }) => loin(x, z) < 0);
  expect([...mal, ...ferment].map(({ x, z }) => [x, z])).toEqual([]);
});

/** Half the diagonal of the ground that the shadow map covers. */
const OMBRE_M = 85;

/**
 * Draw calls and triangles of all that is seeded and all that stands along the pistes, or only of
 * the materials that `quoi` names, behind a sled at x, z.
 */
function cout(x: number, z: number, cap: number, quoi = /./): [appels: number, triangles: number] {
  const { camera, scene } = etatVue;
  const y = hDessineXZ(x, z);
  // The aspect is set by hand to 16:9, and three.js takes it into account only once the projection
  // matrix is updated.
  camera.aspect = 16 / 9;
  camera.updateProjectionMatrix();
  // The camera hangs 12.5 m behind the sled and 6.5 m above the snow. At heading 0 the sled looks
  // towards +z.
  camera.position.set(x - 12.5 * Math.sin(cap), y + 6.5, z - 12.5 * Math.cos(cap));
  camera.lookAt(x, y + 2, z);
  // The order matters from here: the camera's matrices first, then the two updates that settle
  // what the decor and the furniture show, and only then the count. Otherwise it would count what
  // the previous view had left.
  camera.updateMatrixWorld();
  updateDecorLod();
  mobilierMaj();
  const vue = new Frustum().setFromProjectionMatrix(
    new Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse),
  );
  const luge = new Vector3(x, y, z);
  let appels = 0;
  let triangles = 0;
  for (const m of scene.children) {
    if (!(m instanceof InstancedMesh) || !m.visible) continue;
    // For a mesh that may be culled, intersectsObject also works out a missing bounding sphere,
    // and the shadow distance below relies on it.
    if (m.frustumCulled && !vue.intersectsObject(m)) continue;
    if (!quoi.test(`${m.name} ${materiauxDe(m)[0].name}`)) continue;
    const { index, attributes } = m.geometry;
    // Those that cast near the sled are drawn into the shadow map, too.
    const pres = !m.frustumCulled || m.boundingSphere!.distanceToPoint(luge) < OMBRE_M;
    const fois = m.castShadow && pres ? 2 : 1;
    appels += fois;
    // Three indices make a triangle, or three vertices where there is no index. A mesh of 300
    // indices with 200 instances that also casts near the sled adds 2 × 200 × 300 / 3 = 40,000.
    triangles += (fois * m.count * (index ?? attributes.position).count) / 3;
  }
  return [appels, triangles];
}

test.each([
  ['the summit', 0, 0],
  ['a wood', -800, -1250],
  ['the woods of Davoriz', 250, -1300],
  ['above a village', -2300, 0],
])('decor leaves room for all else to be drawn at %s', (_nom, x, z) => {
  // Quarter turns in radians, since a place that is cheap to look at one way may be dear the other
  // way.
  for (const cap of [0, 1.57, 3.14, 4.71]) {
    const [appels, triangles] = cout(x, z, cap);
    expect(appels).toBeLessThan(115);
    expect(triangles).toBeLessThan(650_000);
  }
});

test('what stands along the pistes costs little from anywhere', () => {
  for (let x = -2000; x <= 2000; x += 400) {
    for (let z = -2000; z <= 2000; z += 400) {
      // The heading points from the summit outwards, so the camera looks down the mountain. The
      // grid has 11 × 11 places, 400 m apart.
      const [appels, triangles] = cout(x, z, Math.atan2(x, z), /balise|jalon|croix|canon|filet/);
      expect(appels).toBeLessThan(60);
      expect(triangles).toBeLessThan(250_000);
    }
  }
});

test('every lamp has room for the shadows of what stands around it', async () => {
  dossierSansPage();
  // The pumptrack's lights are made before lumieresPosees, so they have had their turn when one
  // more lamp asks for room.
  await construirePumptrackLumiere(tracesPosees());
  // The game's start lays them out last.
  lumieresPosees();
  // The global document goes again; the star tests below set up their own.
  Reflect.deleteProperty(globalThis, 'document');
  // A lamp too many gets -1, and which ones go without hangs on what loads first.
  expect(tuileOmbreLampe({ x: 0, y: 0, z: 0 }, 'one more')).toBeGreaterThan(150);
});

describe('the fifty stars', () => {
  const W = worldMeters;
  // Distance from the summit, as 0 at the centre of the map and 1 at the middle of its sides.
  const rayon = (p: { u: number; v: number }) => 2 * Math.hypot(p.u - 0.5, p.v - 0.5);

  beforeAll(async () => {
    // The page has no elements here: each lookup finds null.
    vi.stubGlobal('document', { getElementById: () => null });
    await etoilesReady();
    buildChasseEtoiles();
  });

  test('stand apart on even snow, off the trees, numbered from the summit down', () => {
    expect(CHASSE_POS).toHaveLength(50);
    const arbres = OBSTACLES.filter((o) => o.tree);
    CHASSE_POS.forEach((p, i) => {
      const loin = (q: { u: number; v: number }) => Math.hypot(p.u - q.u, p.v - q.v) * W;
      expect(noteEtoile(p.u, p.v), `star ${i}`).not.toBeNull();
      expect(arbres.filter((a) => loin(a) < 3 + a.rad)).toEqual([]);
      // Looking only at earlier stars compares each pair once, and checks the numbering too: an
      // earlier star may not lie farther from the summit than a later one.
      for (const q of CHASSE_POS.slice(0, i)) {
        expect(loin(q)).toBeGreaterThan(160);
        expect(rayon(q)).toBeLessThanOrEqual(rayon(p));
      }
    });
  });

  test('have riddles that tell the truth: slope, altimeter, markers', () => {
    const enigmes = relisEnigmes();
    // These two floors keep the check below from passing only because hardly any riddle could be
    // read.
    expect(enigmes.filter(({ dit }) => dit !== null).length).toBeGreaterThan(20);
    expect(enigmes.filter(({ citations }) => citations.length).length).toBeGreaterThan(10);
    expect(enigmesFausses(enigmes)).toEqual([]);
    for (const p of CHASSE_POS) {
      const txt = p.txt ?? '';
      expect(txt.toLowerCase()).toContain(chasseVersant(p.u, p.v).toLowerCase());
      // Left and right are those of a rider on his way down.
      for (const [, cote, nom, num] of txt.matchAll(
        /à (gauche|droite) de la \S+ « ([^»]+) »\D*(\d+)/gi,
      )) {
        // A riddle that quotes a marker which doesn't exist stops the test here with an error.
        const { x, z, tx, tz } = toutesLesStations().find(
          (s) => s.nom === nom && s.num === Number(num),
        )!;
        // Positive when the star lies to the right of the trace's direction. The next line turns
        // the sign if that direction leads towards the summit. Take a marker at 0, 1000 and a star
        // 5 m away towards −x: direction 0, 1 gives 5 × 1000, direction 0, −1 gives −5 × −1000,
        // and both say right.
        const aDroite = (wZ(p.v) - z) * tx - (wX(p.u) - x) * tz;
        expect(aDroite * (x * tx + z * tz) > 0, txt).toBe(cote === 'droite');
      }
    }
  });

  test('are all taken by a rider from the summit', () => {
    // Counted as met, without sounds and rewards.
    chasse.ENABLE_CHASSE = false;
    // Gathers the numbers of the stars that weren't reached, so a failure names them together.
    expect(CHASSE_POS.flatMap((_, i) => (atteint(i) ? [] : [i]))).toEqual([]);
  });
});
