/*
 * Builds small three.js houses on ground held at 100 m and checks which rail each one registers in
 * the shared list, and what height its roof reports at a point. The houses differ in place, turn
 * and ridge beam, so the ridge must follow the house, and a house without a long top must give no
 * rail.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial, type Object3D } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

vi.mock('../../terrain/hauteurs/elevation', async (vrai) => ({
  ...(await vrai<object>()),
  hU: () => 100,
}));
vi.stubGlobal('localStorage', { getItem: () => null });

import type { recObjet } from '../../etat/etat-objets';
import * as tremplin from '../../terrain/objets/tremplin';
import { dessusToit, faitageEnregistre } from './faitage';
import { RAILS } from './rails';

const mur = new BoxGeometry(8, 4, 10);
const faite = new BoxGeometry(0.6, 1, 10);
const cheminee = new BoxGeometry(1, 3, 1);

/** A flat house 4 m high with a ridge beam 5 m high along its z, and a chimney of 7 m beside it. */
function maison(x: number, z: number, rotY: number, poutre = faite): recObjet {
  const root = new Group();
  const pose = (g: BoxGeometry, px: number, y: number): Object3D => {
    const mesh = new Mesh(g, new MeshBasicMaterial());
    mesh.position.set(px, y, 0);
    return mesh;
  };
  // Each box is placed by its middle: walls reach from 0 to 4 m, the beam from 4 to 5, the chimney
  // from 4 to 7.
  root.add(pose(mur, 0, 2), pose(poutre, 0, 4.5), pose(cheminee, 2, 5.5));
  // Light on the snow around it is no roof.
  const halo = new Mesh(
    new BoxGeometry(30, 20, 30),
    new MeshBasicMaterial({ transparent: true, depthWrite: false }),
  );
  root.add(halo);
  root.position.set(x, 100, z);
  root.rotation.set(0, rotY, 0, 'YXZ');
  const [u, v] = [x / 5000 + 0.5, z / 5000 + 0.5];
  const type = 'glb:Chalets/Chalet-02.glb';
  return { root, type, u, v, scale: 1, rotY, sink: 0, tilt: 0, roll: 0 };
}

beforeEach(() => {
  // Emptied in place, since the tests read rails by index.
  RAILS.length = 0;
});

test('the ridge is a rail at its own height, wherever its house stands', () => {
  const lit = vi.spyOn(tremplin, 'hauteurSurCarte');
  const [droite, tournee] = [maison(0, 0, 0), maison(200, -50, Math.PI / 3)];
  faitageEnregistre(droite);
  const lectures = lit.mock.calls.length;
  faitageEnregistre(tournee);
  // A copy of a house that is known costs no reading of its roof.
  expect(lit.mock.calls.length - lectures).toBeLessThan(lectures / 10);
  for (const [rail, rec] of [
    [RAILS[0], droite],
    [RAILS[1], tournee],
  ] as const) {
    expect(rail.dessus).toBeCloseTo(105, 5);
    expect(rail.demiLong).toBeCloseTo(5, 0);
    // A ridge has no front, so a heading half a turn off passes too.
    expect(Math.abs(Math.sin(rail.cap - rec.rotY))).toBeCloseTo(0, 5);
    expect([rail.u, rail.v]).toEqual([expect.closeTo(rec.u, 4), expect.closeTo(rec.v, 4)]);
  }
  // The chimney's 2 m along the house's own x, turned by 60°: about (201, -51.7).
  const cote = [200 + 2 * Math.cos(Math.PI / 3), -50 - 2 * Math.sin(Math.PI / 3)] as const;
  expect(dessusToit(tournee, ...cote)).toBeCloseTo(107, 5);
  expect(dessusToit(tournee, 200, -50)).toBeCloseTo(105, 5);
  // In the house's own axes this is x 4, z 6.9: past the end at z 5, yet inside the halo, which
  // must not count.
  expect(dessusToit(tournee, 208, -50)).toBe(null);
});

test('a house without a ridge keeps its box', () => {
  const dit = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const rec = maison(0, 0, 0, new BoxGeometry(0.6, 1, 0.6));
  // Shrinks the walls to 0.8 by 1 m, so that their flat top can't pass for a ridge.
  rec.root.children[0].scale.set(0.1, 1, 0.1);
  faitageEnregistre(rec);
  expect([RAILS.length, rec.faitage]).toEqual([0, undefined]);
  expect(dit).toHaveBeenCalledOnce();
});
