/*
 * Checks the shade spots worked out from placed objects, using bare records around a plain box
 * mesh, so that no model is loaded.
 */
import { BoxGeometry, Group, Mesh, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { worldMeters, wX } from '../../commun/coordonnees';
import type { recObjet } from '../../etat/etat-objets';
import { ombragesPoses } from './ombres-lointaines';

const pose = (type: string, reste: Partial<recObjet> = {}): recObjet => {
  // The box spans -3 to 3 in height, which is where the tree's expected shade of 6 comes from.
  const root = new Group().add(new Mesh(new BoxGeometry(2, 6, 2)));
  return { root, type, u: 0.5, v: 1.04, scale: 1, rotY: 0, sink: 0, tilt: 0, roll: 0, ...reste };
};

test('the far shade of a house turns with it, and stays on its floor', () => {
  const box = { hx: 10, hz: 4 };
  const rotY = 0.7;
  const quarts = ombragesPoses([pose('glb:Chalets/Chalet-01.glb', { box, h: 7, rotY })]);
  expect(quarts).toHaveLength(4);
  for (const { u, v, h } of quarts) {
    const place = new Vector3(wX(u), 0, (v - 1.04) * worldMeters);
    // Turning back by the same angle leaves plain offsets: half of hx 10 is 5, half of hz 4 is 2.
    place.applyAxisAngle(new Vector3(0, 1, 0), -rotY);
    expect([Math.abs(place.x), Math.abs(place.z), h]).toEqual([
      expect.closeTo(5, 6),
      expect.closeTo(2, 6),
      7,
    ]);
  }
});

test('a tree throws shade of its own height; what stands like a post throws none', () => {
  expect(ombragesPoses([pose('tree'), pose('streetlamp2')])).toEqual([{ u: 0.5, v: 1.04, h: 6 }]);
});
