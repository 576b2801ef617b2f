/*
 * Loads the finished mountain and wants no fault from the checks on its real pistes, races and
 * ice, then passes in one bent piste to show that a fault does get reported.
 */
import { expect, test } from 'vitest';
import { plaquesLues } from '../terrain/neige/glace-facteur';
import { tracesLues } from '../terrain/pistes/pistes';
import { controle } from './controle-pistes';
import { lisCourses } from './courses';
import { chargeMontagne, lisJson } from './montagne';

test('the mountain can be ridden: pistes, races, slabs, lips, ice, room for the stars', async () => {
  await chargeMontagne();
  const courses = lisCourses();
  const glace = plaquesLues(lisJson('glace'));
  const pistes = tracesLues(lisJson('pistes'));
  expect(controle(pistes, courses, glace).fautes).toEqual([]);

  const [premiere] = pistes;
  // Only the sixth point moves, and it keeps its width.
  const surUneMaison = premiere.map((p, i) => (i === 5 ? [-1330, 1335, p[2]] : p));
  const fautes = controle([surUneMaison as typeof premiere], courses.slice(0, 1), []).fautes;
  expect(fautes.join()).toMatch(/maison/);
});
