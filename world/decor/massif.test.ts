/*
 * Builds the ranges once and walks all vertices of their merged ring, checking its faces, its
 * inner edge and its fit to the drawn ground.
 */
import type { Mesh } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { expect, test } from 'vitest';
import { worldMeters } from '../../commun/coordonnees';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { construitMassif, reglages } from './massif';

test('the ranges meet the terrain where it ends, without a step or a gap', () => {
  mesureAltitudes();
  const massif = construitMassif();
  const [bois, ...parts] = massif.children as Mesh[];
  expect(bois).toMatchObject({ foule: { nombre: expect.toSatisfy((n) => n > 5000) } });
  const { position, normal } = mergeGeometries(parts.map((m) => m.geometry)).attributes;
  // No face of the ring is missing or drawn twice.
  expect(position.count).toBe(6 * reglages.secteurs * reglages.rangs);
  let joints = 0;
  for (let k = 0; k < position.count; k++) {
    // Corners aren't shared between faces, so each normal belongs to one face: a face turned over
    // by the random shifts in noeuds would fail here.
    expect(normal.getY(k)).toBeGreaterThan(0);
    const [x, y, z] = [position.getX(k), position.getY(k), position.getZ(k)];
    const r = Math.hypot(x, z);
    // Nobody rides farther; there the terrain alone is drawn.
    expect(r).toBeGreaterThan(worldMeters / 2);
    if (r < 3000 || r > 3200) continue;
    const ecart = hDessineXZ(x, z) - y;
    expect(Math.abs(ecart)).toBeLessThan(12);
    joints++;
  }
  // With no vertex in the band, the height check above would pass without comparing anything.
  expect(joints).toBeGreaterThan(500);
});
