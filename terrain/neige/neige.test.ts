/*
 * Checks that one matte level reaches both the terrain and the objects that follow the matter,
 * that odd levels end between 0 and 1, and that a gate rules the light of thick snow. Level and
 * gate outlive a test, so both are put back after each one.
 */
import { MeshLambertMaterial, MeshStandardMaterial } from 'three';
import { afterEach, expect, test } from 'vitest';
import { etatVue } from '../../etat/etat-vue';
import { applyMoonSheen, neigeMatRegle, neigeObjMin } from '../../render/neige/neige-matiere';
import { creeMatiereNeige } from '../../world/neige/neige-terrain';
import { neigeEmissifPorte, neigeLustre, neigeMatiereMaj, neigeRugosite, neigeSuit } from './neige';

afterEach(() => {
  neigeMatRegle(0.75);
  neigeEmissifPorte(true);
  etatVue.snowMat = null;
});

test('one level makes terrain and objects matte together, and survives a recompilation', () => {
  const sol = creeMatiereNeige();
  etatVue.snowMat = sol;
  const toit = neigeSuit(new MeshStandardMaterial());
  // The roof needs its floor before the level changes: `neigeMatiereMaj` renews `moonSheenMin`
  // only where it is already above 0.
  applyMoonSheen(toit, neigeLustre(), neigeObjMin());
  const branche = neigeSuit(new MeshLambertMaterial());
  neigeMatRegle(1);
  expect(sol.roughness).toBeCloseTo(0.97);
  expect(toit.roughness).toBeCloseTo(neigeRugosite());
  expect(sol.userData.moonSheenVal).toBeCloseTo(neigeLustre());
  expect(toit.userData.moonSheenMin).toBeCloseTo(neigeObjMin());
  expect(branche.userData.moonSheenVal).toBeCloseTo(neigeLustre());
  // The terrain has no floor: it must never get one from the objects.
  expect(sol.userData.moonSheenMin).toBe(0);
});

test.each([
  [2, 1],
  [-1, 0],
  [Number.NaN, 0.75],
  [undefined, 0.75],
])('matte level %s counts as %s', (v, attendu) => {
  neigeMatRegle(0.75);
  expect(neigeMatRegle(v).matite).toBe(attendu);
});

test('the gate puts out the light of thick snow and brings it back', () => {
  const mat = neigeSuit(new MeshStandardMaterial({ color: 0xffffff }), 0.25);
  neigeSuit(mat, 0.25);
  // `neigeSuit` only stores the factor; this call writes the light, as colour times factor: 1 ×
  // 0.25. Following twice therefore doesn't double it.
  neigeMatiereMaj();
  expect(mat.emissive.r).toBeCloseTo(0.25);
  neigeEmissifPorte(false);
  neigeMatiereMaj();
  expect(mat.emissive.r).toBe(0);
});
