// What grows and lies on the finished mountain, all of it.
import { readFile } from 'node:fs/promises';
import { beforeAll, expect, test } from 'vitest';
import { worldMeters } from '../commun/coordonnees';
import { preloadNatureModels } from '../ride/modeles/models';
import { _hDessine, hSolDessine } from '../terrain/dessin/sol-dessine';
import { featuresAt } from '../terrain/formes/terrain-features';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { formePlaque } from '../world/avalanches/plaque-forme';
import { chaqueCopie } from '../world/decor/decor-paliers';
import { semePierres, semeSapins } from '../world/decor/decor-semis-jeu';
import { foretCanaux, foretReady } from '../world/decor/foret-peinte';
import { _genVillagePines } from '../world/decor/sapins-village';
import { distanceAuxTraces } from '../world/pistes/distance';
import { _bordPisteM } from '../world/pistes/pistes-grille';
import type { Course } from './courses';
import { chargeMontagne, lisImage, lisJson } from './montagne';

interface Pose {
  x: number;
  z: number;
  /** Height of its foot, and its own. */
  y: number;
  h: number;
  arbre: boolean;
}

const poses: Pose[] = [];

beforeAll(async () => {
  globalThis.fetch = async (adresse) =>
    new Response(new Uint8Array(await readFile(`en-ligne/${adresse}`)));
  await chargeMontagne();
  await foretReady();
  const { px } = await lisImage('foret');
  const { add, cut } = foretCanaux()!;
  for (let k = 0; k < add.length; k++) [add[k], cut[k]] = [px[4 * k], px[4 * k + 1]];
  await preloadNatureModels();
  semeSapins();
  semePierres();
  _genVillagePines();
  chaqueCopie(([{ geo, mat }, ...autres], { elements: e }) => {
    geo.computeBoundingBox();
    const noms = [mat, ...autres.map((p) => p.mat)].map((m) => m.name);
    const h = e[5] * geo.boundingBox!.max.y;
    poses.push({ x: e[12], z: e[14], y: e[13], h, arbre: noms.includes('tronc') });
  });
});

/** The first few that break a rule, so that a failure names places. */
const fautifs = (faute: (p: Pose, u: number, v: number) => boolean) =>
  poses.filter((p) => faute(p, p.x / worldMeters + 0.5, p.z / worldMeters + 0.5)).slice(0, 5);

test('the woods are thick, and boulders lie between them', () => {
  const arbres = poses.filter((p) => p.arbre).length;
  expect(arbres).toBeGreaterThan(60_000);
  expect(arbres).toBeLessThan(65_000);
  expect(poses.length - arbres).toBeGreaterThan(500);
});

test('nothing floats, and nothing drowns in the snow', () => {
  const flotte = fautifs((p, u, v) => p.y > _hDessine(u, v) + 0.01);
  expect(flotte).toEqual([]);
  expect(fautifs((p, u, v) => p.y + p.h < _hDessine(u, v) + 0.4)).toEqual([]);
});

test('pistes, races, slabs and jumps stay free', () => {
  expect(fautifs((_, u, v) => _bordPisteM(u, v) < 8)).toEqual([]);
  const courses = (lisJson('courses') as Course[]).flatMap(({ chemins, largeur }) =>
    chemins.map((c) => c.map(([x, z]): [number, number, number] => [x, z, largeur])),
  );
  const loin = distanceAuxTraces(courses, 10);
  expect(fautifs((p) => loin(p.x, p.z) < 2)).toEqual([]);
  const plaques = COULOIRS.map((c) => formePlaque(c, hSolDessine, worldMeters));
  const sur = (p: Pose) =>
    plaques.some(({ x, z, dx, dz, px, pz, a, b }) => {
      const [ex, ez] = [p.x - x, p.z - z];
      return Math.hypot((ex * px + ez * pz) / a, (ex * dx + ez * dz) / b) < 1;
    });
  expect(fautifs(sur)).toEqual([]);
  expect(fautifs((_, u, v) => featuresAt(u, v) >= 1)).toEqual([]);
});
