// The placed objects of the game's own mountain, each as it stands: on the snow, off the ways, beside
// one another.

import { beforeAll, expect, test } from 'vitest';
import { diagnostiquePose } from '../author/prises/diagnostic-pose';
import { fauteAssise, poseDe } from '../author/probes/world/assise';
import { worldMeters, wX, wZ } from '../commun/coordonnees';
import { editObjects, type recObjet } from '../etat/etat-objets';
import { diagnosticOriflammes } from '../modes/courses/course';
import { hSolDessine } from '../terrain/dessin/sol-dessine';
import { estBossePumptrack } from '../terrain/formes/pumptrack';
import { ARRIVEES } from '../terrain/formes/versants';
import { genre } from '../terrain/objets/genres';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import { tracesLues } from '../terrain/pistes/pistes';
import { dossierSansPage } from '../tests/outils/decor';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { formePlaque } from '../world/avalanches/plaque-forme';
import { archesPortes } from '../world/objets/arche-depart';
import { loadMountainFile } from '../world/objets/chargement-montagne';
import { MAP_FILE } from '../world/objets/fichier-montagne';
import { type Course, lisCourses } from './courses';
import { lisObjets } from './maisons';
import { chargeMontagne, lisJson } from './montagne';

/**
 * Gives a placed object its pose and a short label for failure messages: a "glb:Kicker.glb" at x
 * 12.4, z -80.6 is called "Kicker.glb 12,-81".
 */
function mesure(rec: recObjet) {
  const pose = poseDe(rec);
  const nom = `${rec.type.replace('glb:', '')} ${pose.x.toFixed(0)},${pose.z.toFixed(0)}`;
  return { ...pose, rec, nom };
}
type Pose = ReturnType<typeof mesure>;

/**
 * Empty until `beforeAll` has run, so only the bodies of tests may read it.
 */
let poses: Pose[] = [];

beforeAll(async () => {
  dossierSansPage();
  // The ground comes before the poses, which `mesure` takes last, once the objects are loaded too.
  await chargeMontagne();
  await loadMountainFile(MAP_FILE);
  // People sit on their seats, and fireflies are light.
  poses = editObjects.filter(({ type }) => !/mavine|rudo|lucioles/.test(type)).map(mesure);
});

test('every model that the file names stands, with a gate on each slope that is crossed downhill', () => {
  // Sorting drops the order but keeps duplicates, so a model placed twice must stand twice.
  // `filter` returns a new array, so `editObjects` keeps its own order.
  const modeles = (types: string[]) => types.filter((t) => t.startsWith('glb:')).sort();
  expect(modeles(editObjects.map((r) => r.type))).toEqual(modeles(lisObjets().map((o) => o.t)));

  const portes = archesPortes();
  expect(portes.map((p) => p.i)).toEqual([0, 1, 2, 3]);
  for (const { x, z, dx, dz, largeur } of portes) {
    const d = Math.hypot(x, z);
    expect(d).toBeGreaterThan(162);
    expect(d).toBeLessThan(226);
    // The dot product with the outward radius is 1 for a unit direction that leads straight away
    // from the summit.
    expect((x * dx + z * dz) / d).toBeCloseTo(1, 5);
    // With 0 digits the tolerance is half a metre: 17.8 to 18.8 passes.
    expect(largeur).toBeCloseTo(18.3, 0);
  }
});

test('each race starts between its two flags', () => {
  const plumes = lisObjets().filter(({ t }) => genre(t).oriflamme);
  const poses = plumes.map(({ u, v, r = 0 }) => ({ x: wX(u), z: wZ(v), r }));
  const { courses } = diagnosticOriflammes(lisCourses(), poses) as { courses: { etat: string }[] };
  expect(
    courses.filter(({ etat }) => !etat.startsWith('✅')),
    'npm run atelier -- objets',
  ).toEqual([]);
});

test('nothing floats and nothing is buried', () => {
  // Kinds marked `nuage` are exempt. Each name stays paired with its fault, so that a failure
  // prints both.
  const fautes = poses
    .filter(({ rec }) => !genre(rec.type).nuage)
    .map((pose) => [pose.nom, fauteAssise(pose)])
    .filter(([, faute]) => faute);
  expect(fautes).toEqual([]);
});

/** What is there to be ridden, and the flags between which a race begins. */
const surLaVoie = ({ type }: recObjet): boolean => {
  const { rail, tremplin, oriflamme } = genre(type);
  return !!(rail || tremplin || oriflamme || /arche/.test(type));
};

test('pistes, races and slabs are free', () => {
  const pistes = tracesLues(lisJson('pistes'));
  // Only the sign counts here, below 0 being inside the groomed edge; the reach of 40 m merely
  // bounds the search.
  const bord = distanceAuxTraces(pistes, 40);
  // Each point carries the width of its race, so a negative distance means within that width, not
  // just on the line.
  const courses = (lisJson('courses') as Course[]).flatMap(({ chemins, largeur }) =>
    chemins.map((c) => c.map(([x, z]): [number, number, number] => [x, z, largeur])),
  );
  const couloir = distanceAuxTraces(courses, 40);
  const plaques = COULOIRS.map((c) => formePlaque(c, hSolDessine, worldMeters));
  const fautes: string[] = [];
  for (const { rec, nom, coins } of poses) {
    // What is ridden may stand on pistes and races, but the slabs below are closed to it as well.
    if (!surLaVoie(rec)) {
      if (coins.some(({ x, z }) => bord(x, z) < 0)) fautes.push(`${nom} : sur une piste`);
      if (coins.some(({ x, z }) => couloir(x, z) < 0)) fautes.push(`${nom} : sur une course`);
    }
    for (const [i, p] of plaques.entries()) {
      const dans = coins.some(({ x, z }) => {
        // Position along the two axes of the slab, each divided by its half-length plus 3 m of
        // margin; a length under 1 is inside the ellipse. With `p.a` at 20, a corner 22 m out on
        // that axis gives 22/23 and counts, 24 m does not.
        const a = ((x - p.x) * p.px + (z - p.z) * p.pz) / (p.a + 3);
        const b = ((x - p.x) * p.dx + (z - p.z) * p.dz) / (p.b + 3);
        return Math.hypot(a, b) < 1;
      });
      if (dans) fautes.push(`${nom} : sur la plaque ${i}`);
    }
  }
  expect(fautes).toEqual([]);
});

/** How deep two boxes are in one another, in metres; 0 when they only touch. */
function dedans(a: Pose, b: Pose): number {
  // Two rectangles are apart exactly when a gap shows along a side direction of one of them, so
  // these four axes suffice.
  const axes = [a, b].flatMap(({ rec: { rotY } }) => [
    [Math.cos(rotY), -Math.sin(rotY)],
    [Math.sin(rotY), Math.cos(rotY)],
  ]);
  // Half the length of a box's shadow on an axis: with `hx` 3 and `hz` 1, a quarter turn leaves 1
  // along x.
  const portee = ({ rec: { rotY }, hx, hz }: Pose, [dx, dz]: number[]): number =>
    hx * Math.abs(dx * Math.cos(rotY) - dz * Math.sin(rotY)) +
    hz * Math.abs(dx * Math.sin(rotY) + dz * Math.cos(rotY));
  const profondeurs = axes.map(
    (axe) =>
      portee(a, axe) + portee(b, axe) - Math.abs((a.x - b.x) * axe[0] + (a.z - b.z) * axe[1]),
  );
  // The smallest overlap is the shortest push that parts them, and one negative value, a gap,
  // makes it 0. Unturned squares of half-side 2 with centres 3 m apart along x overlap by 1 and 4,
  // so the result is 1.
  return Math.max(0, Math.min(...profondeurs));
}

/** Bumps of the pumptrack are one surface. */
const ensemble = (a: Pose, b: Pose): boolean =>
  [a, b].every(({ rec }) => estBossePumptrack(rec.type));

test('nothing stands inside another object', () => {
  const fautes: string[] = [];
  for (const [i, a] of poses.entries()) {
    // Starting after `i` takes each pair once and never an object with itself.
    for (const b of poses.slice(i + 1)) {
      // Circles around the boxes reach their corners, so pairs farther apart than both radii
      // cannot touch and skip the costlier test.
      if (Math.hypot(a.x - b.x, a.z - b.z) > Math.hypot(a.hx, a.hz) + Math.hypot(b.hx, b.hz))
        continue;
      if (ensemble(a, b)) continue;
      const m = dedans(a, b);
      if (m > 0.25) fautes.push(`${a.nom} dans ${b.nom} : ${m.toFixed(1)} m`);
    }
  }
  expect(fautes).toEqual([]);
});

test('the chalets of the arrivals, which the game stands there by itself, have room', () => {
  // Measured from the middle of each object, whatever its size. This local list hides the function
  // `dedans`.
  const dedans = poses.filter(({ x, z }) =>
    ARRIVEES.some(({ wx, wz }) => Math.hypot(wx - x, wz - z) < 12),
  );
  expect(dedans.map(({ nom }) => nom)).toEqual([]);
});

test('houses, stones, rails and kickers sit on the snow as their kind should', () => {
  let juges = 0;
  const faux = poses.flatMap(({ rec, nom }) => {
    const { etat, ecart, raison } = diagnostiquePose(rec, hSolDessine);
    juges += etat === 'non-evalue' ? 0 : 1;
    return ecart ? [`${nom} : ${etat}, ${ecart.toFixed(2)} m (${raison})`] : [];
  });
  expect(faux).toEqual([]);
  // Without this floor the test would also pass if nearly every object came back as "non-evalue".
  expect(juges).toBeGreaterThan(200);
});
