/*
 * Checks the ground and the collisions around rocks with small scenes whose results can be worked
 * out by hand. One helper turns metres from the centre into map shares for a world 5000 m wide,
 * and an inclined plane stands in as natural ground for the bars. Mounds and bars are prepared
 * first and queried afterwards; both keep state between calls, so the order of preparations
 * matters. One small mesh, a wall with a flat top, feeds both the collision index and the surface
 * map.
 */
import { BufferAttribute, BufferGeometry, Mesh, MeshStandardMaterial } from 'three';
import { afterEach, expect, test } from 'vitest';
import { hauteurSurCarte } from '../objets/tremplin';
import { hauteurBarrePreparee, prepareReliefBarres, reliefBarresSol } from './barres-relief';
import { carteSurfaceRoche, estRochePortante } from './barres-rocheuses';
import { prepareReliefsLies, reliefLieGain } from './reliefs-lies';
import { collisionRocheRelief, contactRocheRelief, faceReliefPortante } from './roche-relief';

const u = (x: number): number => x / 5000 + 0.5;
/**
 * Falls 0.3 m per metre towards +z from 1000 m at the centre: z = -25 gives 1007.5, z = 20 gives
 * 994.
 */
const pente = (_u: number, v: number): number => 1000 - 0.3 * (v - 0.5) * 5000;
const rien = (): void => {};

afterEach(() => prepareReliefBarres([], [], pente, rien, 0, []));

test('a mound follows its rock and keeps off the pistes', () => {
  const roche = { t: 'glb:roche-eperon-01.glb', u: u(500), v: u(500), s: 2, r: 0 };
  const [mont] = prepareReliefsLies([roche, { t: 'tree', u: 0.5, v: 0.5 }], 5000, []);
  // Scale 2 makes the half axes 60 and 36 m, but height grows by 1.5 at most: 6 × 1.5 = 9. Along
  // z, 40 / 36 = 1.11 lies past even the widest edge, 1.095.
  expect(reliefLieGain(mont, 500, 500)).toBe(9);
  expect(reliefLieGain(mont, 540, 500)).toBeGreaterThan(0);
  expect(reliefLieGain(mont, 500, 540)).toBe(0);
  const tournee = { type: roche.t, u: roche.u, v: roche.v, scale: 2, rotY: Math.PI / 2 };
  expect(reliefLieGain(prepareReliefsLies([tournee])[0], 500, 540)).toBeGreaterThan(0);

  const piste = [
    [500, 0, 20],
    [500, 1000, 20],
  ] as [number, number, number][];
  // The two probes lie 6.1 m apart, around the 6 m blend: the first gets factor 0, the second 1.
  // `mont` keeps the empty piste list of its own preparation, so it still serves as reference.
  const [loin] = prepareReliefsLies([roche], 5000, [piste]);
  expect(reliefLieGain(loin, 500 + 20 + 12.7, 500)).toBe(0);
  expect(reliefLieGain(loin, 500 + 20 + 18.8, 500)).toBe(reliefLieGain(mont, 538.8, 500));
});

test('a rock bar gets a terrace behind it and a drop before its face', () => {
  // A bar 20 m wide and 30 m deep; the slope falls along its own +z.
  const rec = { u: 0.5, v: 0.5, scale: 1, rotY: 0, sink: 0 };
  const bord = { x0: -10, x1: 10, z: -25, aval: 5, haut: 8 };
  prepareReliefBarres([[rec, bord]], [], pente, rien, 0, []);
  const sol = (x: number, z: number): number =>
    reliefBarresSol(pente(u(x), u(z)), u(x), u(z), 5000);
  // The terrace keeps the slope's height at the back edge, z = -25; the bare slope would give 1006
  // here.
  expect(sol(0, -20)).toBeCloseTo(1007.5, 6);
  expect(sol(0, 20)).toBeCloseTo(991, 0);
  expect(sol(40, 0)).toBe(pente(u(40), 0.5));
  expect(sol(0, -64)).toBe(pente(0.5, u(-64)));
  expect(hauteurBarrePreparee(rec)).toBeCloseTo(1007.5 - 8 - 0.12, 6);
  // The lookup goes by the record object itself, so an equal copy finds nothing; nor does a record
  // whose sink changed after the preparation.
  expect(hauteurBarrePreparee({ ...rec })).toBeNull();
  rec.sink = 1;
  expect(hauteurBarrePreparee(rec)).toBeNull();
});

/** A vertical wall along x at z = 0, 10 m long and 4 m high, that faces +z, and a flat top. */
function mur(nom: string): Mesh {
  const geo = new BufferGeometry();
  const p = [0, 0, 0, 10, 0, 0, 10, 4, 0, 0, 0, 0, 10, 4, 0, 0, 4, 0, 0, 4, 0, 10, 4, 0, 10, 4, -5];
  geo.setAttribute('position', new BufferAttribute(new Float32Array(p), 3));
  return new Mesh(geo, new MeshStandardMaterial({ name: nom }));
}

test('steep stone stops a sled on its own side of the wall', () => {
  const index = collisionRocheRelief(mur('Pierre_taillee'));
  expect(index?.triangles).toHaveLength(2);
  const contact = contactRocheRelief(index, 5, 2, 5, -1, 1, 0.33);
  expect(contact).toMatchObject({ x: 5, nx: 0, nz: 1 });
  expect(contact?.z).toBeCloseTo(0.33, 6);
  expect(contactRocheRelief(index, 5, -2, 5, 1, 1, 0.33)?.nz).toBe(-1);
  expect(contactRocheRelief(index, 5, 2, 5, -1, 4.5, 0.33)).toBeNull();
  expect(contactRocheRelief(index, 12, 2, 12, -1, 1, 0.33)).toBeNull();
  // The sled starts 0.2 m from the wall, inside its radius, but moves away and so isn't held.
  expect(contactRocheRelief(index, 5, 0.2, 5, 1, 1, 0.33)).toBeNull();
});

test('the top of a relief rock carries the sled, a quarry model only with its snow', () => {
  const dessus = (nom: string, type: string): number | undefined => {
    const carte = carteSurfaceRoche(mur(nom), type);
    return carte ? hauteurSurCarte(carte, 8, -1) : undefined;
  };
  expect(dessus('Pierre_relief', 'glb:roche-relief-01.glb')).toBeCloseTo(4, 6);
  expect(dessus('Pierre_taillee', 'glb:roche.glb')).toBeUndefined();
  expect(dessus('Neige', 'glb:roche.glb')).toBeCloseTo(4, 6);
});

test.each([
  ['gentle stone', 1, 1, false, true],
  ['steep stone', 1.08, 1, false, false],
  ['steep snow', 5, 1, true, true],
  ['an overhang', 1, -0.2, true, false],
])('%s', (_nom, x, y, neige, porte) => {
  expect(faceReliefPortante({ x, y, z: 0 }, neige)).toBe(porte);
});

test('types are compared letter by letter', () => {
  expect(estRochePortante('glb:roche.glb')).toBe(true);
  expect(estRochePortante('glb:ROCHE.glb')).toBe(false);
  expect(estRochePortante(null)).toBe(false);
});
