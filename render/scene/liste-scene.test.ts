/*
 * Follows meshes through a live list while their parents change, driven by the events that three
 * sends on add and remove.
 */
import { Group, Mesh, type Object3D, Scene } from 'three';
import { expect, test } from 'vitest';
import { creeListeScene } from './liste-scene';

const estMaille = (o: Object3D): o is Mesh => (o as Mesh).isMesh;

test('meshes enter and leave with the group that holds them, and survive a change of parent', () => {
  const scene = new Scene();
  const a = new Group();
  const b = new Group();
  const maille = new Mesh();
  scene.add(a, b);
  const { objets, detruit } = creeListeScene(scene, estMaille);
  a.add(maille);
  expect([...objets]).toEqual([maille]);
  // `add` first takes the mesh out of `a`, so it leaves the set and enters it again.
  b.add(maille);
  expect([...objets]).toEqual([maille]);
  scene.remove(b);
  expect(objets.size).toBe(0);
  // `b` lost its listeners when it left; its return walks the children and finds both meshes.
  b.add(new Mesh());
  expect(objets.size).toBe(0);
  scene.add(b);
  expect(objets.size).toBe(2);
  detruit();
  scene.add(new Mesh());
  expect(objets.size).toBe(0);
});
