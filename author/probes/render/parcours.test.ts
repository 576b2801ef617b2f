/*
 * Builds one scene by hand, walks it with parcourt and compares the whole list of what was seen,
 * so both the counts and the order of the walk are held. All shapes share one box, which has 12
 * triangles.
 */
import {
  BoxGeometry,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Points,
  Scene,
} from 'three';
import { expect, test } from 'vitest';
import { agranditFoule, creeFoule, FormeFoule } from '../../../render/scene/foule';
import { type Dessin, parcourt } from './parcours';

const boite = new BoxGeometry();
const mat = new MeshBasicMaterial();

function dans(parent: Object3D, enfant: Object3D, nom = ''): void {
  enfant.name = nom;
  parent.add(enfant);
}

test('counts what shows, by the nearest name', () => {
  const scene = new Scene();
  const chalet = new Group();
  dans(scene, chalet, 'chalet');
  dans(chalet, new Mesh(boite, mat));
  // Six groups, one for each face, of which one material hides none.
  dans(chalet, new Mesh(boite, Array(6).fill(mat)), 'murs');
  dans(chalet, new InstancedMesh(boite, mat, 5), 'tuiles');
  // With no name of its own and none on the scene, it is listed under ''; only meshes count
  // triangles.
  dans(scene, new Points(boite, mat));
  const bois = creeFoule();
  agranditFoule(bois, new Float32Array([...new Matrix4().elements, ...new Matrix4().elements]));
  dans(scene, new FormeFoule(bois, boite, mat), 'bois');
  const cache = new Group();
  cache.visible = false;
  dans(scene, cache, 'cache');
  // Visible itself, but the walk stops at its hidden parent.
  dans(cache, new Mesh(boite, mat), 'dedans');
  const sans = new MeshBasicMaterial({ visible: false });
  // Dropped, because its only material doesn't show.
  dans(scene, new Mesh(boite, sans), 'sans matière');

  const vus: Dessin[] = [];
  parcourt(scene, (d) => vus.push(d));
  expect(vus.map((d) => [d.nom, d.appels, d.copies, d.triangles])).toEqual([
    ['chalet', 1, 1, 12],
    ['murs', 6, 1, 12],
    ['tuiles', 1, 5, 60],
    ['', 1, 1, 0],
    // Drawn by packets of 64, however many of them stand there.
    ['bois', 1, 2, 768],
  ]);
});
