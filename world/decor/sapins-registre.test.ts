/*
 * Exercises the tree registry against the shared scene. Meshes made here reuse one geometry and
 * one material unless told otherwise, which is what lets the registry recognise a copy.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { etatVue } from '../../etat/etat-vue';
import { SAPINS, sapinNote, sapinOublie, sapinsParRole, setSapins } from './sapins-registre';

const [forme, habit] = [new BoxGeometry(), new MeshBasicMaterial()];
const arbre = (geo = forme, mat = habit): Mesh => {
  const mesh = new Mesh(geo, mat);
  etatVue.scene.add(mesh);
  return mesh;
};

// Registry, switch and scene are module state and outlive a test, so each is put back.
afterEach(() => {
  setSapins(true);
  for (const objet of SAPINS.keys()) sapinOublie(objet);
  etatVue.scene.clear();
});

test('one switch hides all trees and what comes meanwhile, and shows what it has hidden', () => {
  const [vu, cache] = [arbre(), arbre()];
  cache.visible = false;
  sapinNote(vu, 'sapin', 'essai', () => 7);
  sapinNote(cache, 'imposteur', 'essai', () => 7);
  // A second note for the same object is ignored, so shades stay at 0.
  sapinNote(vu, 'ombre', 'encore');
  expect(sapinsParRole()).toEqual({ sapins: 7, billboards: 0, imposteurs: 7, ombres: 0 });
  // Only vu counts: cache was hidden beforehand, so the switch neither counts it nor shows it
  // later.
  expect(setSapins(false)).toBe(1);
  expect(setSapins(false)).toBe(0);
  const montre = vi.fn();
  sapinNote(new Group(), 'sapin', 'essai', undefined, montre);
  expect(montre).toHaveBeenLastCalledWith(false);
  expect(setSapins(true)).toBe(0);
  expect(montre).toHaveBeenLastCalledWith(true);
  expect([vu.visible, cache.visible]).toEqual([true, false]);
});

test('a copy of a tree that nobody has noted is found by its form and its dress together', () => {
  const plainte = vi.spyOn(console, 'warn').mockImplementation(() => {});
  sapinNote(arbre(), 'sapin', 'essai');
  const copie = arbre();
  // Each shares just one of the two with the noted tree, so neither is taken for a copy.
  const autres = [arbre(new BoxGeometry()), arbre(forme, new MeshBasicMaterial())];
  setSapins(false);
  expect(copie.visible).toBe(false);
  expect(autres.map(({ visible }) => visible)).toEqual([true, true]);
  expect(plainte).toHaveBeenCalledOnce();
});
