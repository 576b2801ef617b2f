/*
 * Checks the whole path from a mesh to the height that carries the sled. Hand-made height maps
 * feed the reading of one surface, the index, the rules of access, walls and take-off, and then
 * the three ground readings built on them. Kicker maps hold only a grid, while rock maps add exact
 * triangles and limits on access and exit. The last group starts from real three.js meshes, to
 * test how such a map is made.
 */
import { BufferAttribute, BufferGeometry, Mesh } from 'three';
import { describe, expect, test } from 'vitest';
import type { CarteHauteurs } from '../../etat/etat-objets';
import { ajouteTriangleSurface, creeSurfaceExacte } from '../../terrain/objets/surface-triangles';
import { carteSurface, hauteurSurCarte, VIDE } from '../../terrain/objets/tremplin';
import { creeAppuisJouables } from './appuis-jouables';
import {
  contactEntreeRelief,
  departSurface,
  indexeSurfaces,
  penteSurSurfaces,
  solSurSurfaces,
} from './surfaces-portantes';

/** Grid of 1 m nodes from 0 to 10 m; `h` gives the height at x. */
function tremplin(h: (x: number) => number): CarteHauteurs {
  const n = 11;
  // Nodes run along x first, so `k % n` is x in metres and the height is the same for every z.
  const grille = Float32Array.from({ length: n * n }, (_, k) => h(k % n));
  const hMax = Math.max(...grille);
  return {
    x0: 0,
    z0: 0,
    pas: 1,
    pasZ: 1,
    nx: n,
    nz: n,
    h: grille,
    hMax,
    plein: n * n,
    cx: 5,
    cz: 5,
    r2: 100,
  };
}

/** Rock of exact triangles, 10 m wide, whose top stands at h(x). */
function rocher(h: (x: number) => number): CarteHauteurs {
  const exact = creeSurfaceExacte();
  for (let x = 0; x < 10; x++) {
    const a = { x, y: h(x), z: 0 };
    const b = { x: x + 1, y: h(x + 1), z: 0 };
    const c = { x, y: h(x), z: 10 };
    const d = { x: x + 1, y: h(x + 1), z: 10 };
    ajouteTriangleSurface(exact, a, b, c);
    ajouteTriangleSurface(exact, b, d, c);
  }
  // `hMax` must be the rock's own: left at the flat grid's 0, the rock would be skipped as no
  // higher than the ground.
  return {
    ...tremplin(() => 0),
    exact,
    hMax: exact.haut,
    margeAccesDessus: 0.65,
    hauteurSortieMax: 0.75,
  };
}

describe('height of a surface', () => {
  test('nothing outside, and no hole at its edge', () => {
    const K = tremplin((x) => (x > 5 ? VIDE : 2));
    // 5.5 lies between the last filled node and an empty one, 7.5 between two empty ones.
    expect(hauteurSurCarte(K, 5.5, 3)).toBe(2);
    expect(hauteurSurCarte(K, 7.5, 3)).toBeNaN();
    expect(hauteurSurCarte(K, 10.001, 3)).toBeNaN();
    expect(solSurSurfaces([K], 7.5, 3, 1)).toBe(1);
  });

  test('beyond its rim a slope goes on: no sill stands out of the snow at the end of a ramp', () => {
    const K = tremplin((x) => (x > 5 ? VIDE : 10 - x));
    expect(hauteurSurCarte(K, 5.5, 3)).toBeCloseTo(4.5, 5);
  });

  test('an index finds what the list finds, also across cells', () => {
    // Its circle spans x from -75 to -55, across the cell border at -64, so it must be filed on
    // both sides.
    const loin = { ...tremplin(() => 3), x0: -70, cx: -65 };
    const index = indexeSurfaces([tremplin(() => 2), loin]);
    expect(solSurSurfaces(index, -65, 5, 0)).toBe(3);
    expect(solSurSurfaces(index, 1, 1, 0)).toBe(2);
    expect(solSurSurfaces(index, 40, 5, 0)).toBe(0);
  });
});

describe('a rock', () => {
  const bloc = rocher(() => 2);
  const dalle = rocher((x) => x * 0.5);

  // The top at 2 m admits a sled from 2 - 0.65 = 1.35 m up. At 1.5 m no approach is needed; at 0 m
  // the way in is read, and its jump of 2 m refuses the top.
  test.each([
    ['from the foot of its wall', 0, { x: -1, z: 5 }, 0],
    ['from the air, just below the top', 1.5, null, 2],
    ['from above', 5, null, 2],
  ])('%s', (_nom, altitude, avant, sol) => {
    expect(solSurSurfaces([bloc], 1, 5, 0, altitude, avant)).toBe(sol);
  });

  test('a slab carries whoever climbs it, however far a step goes', () => {
    // Altitude 0 is far below 4.5, but the 10 m are read every 0.2 m, and each reading rises by
    // 0.1 m at most.
    expect(solSurSurfaces([dalle], 9, 5, 0, 0, { x: -1, z: 5 })).toBe(4.5);
    expect(penteSurSurfaces([dalle], 4, 5, 0, 2)).toMatchObject({ gx: 0.5, gz: 0 });
  });

  test('its side is a wall that faces the sled', () => {
    const mur = contactEntreeRelief(bloc, -1, 5, 1, 5, 0);
    expect(mur?.x).toBeCloseTo(0, 1);
    expect([mur?.nx, mur?.nz]).toEqual([-1, 0]);
    // One metre in, the slab is only 0.5 m high, under the 0.65 m that makes a wall.
    expect(contactEntreeRelief(dalle, -1, 5, 1, 5, 0)).toBeNull();
  });
});

describe('leaving a surface', () => {
  const G = 0.01021875;
  const rampe = (x: number): number => 0.4 * x;

  test.each([
    ['a kicker gives its last rise', tremplin(rampe), 0.2],
    ['a rock gives no more than its cap', rocher(rampe), Math.sqrt(2 * G * 0.75)],
  ])('%s', (_nom, K, vy) => {
    // The last 0.5 m climb from 3.72 to 3.92, a rise of 0.2 per step. The rock's cap cuts this to
    // about 0.124.
    const depart = departSurface([K], 9.8, 5, 10.3, 5, 3.92, 0, 0, G);
    expect(depart?.y).toBeCloseTo(3.92, 5);
    expect(depart?.vy).toBeCloseTo(vy, 5);
  });

  test('not while it carries on, and not for a sled that passes below', () => {
    const K = tremplin(rampe);
    // The ground at 2.2 is above the free flight, 2 + 0.2 - G - 0.02, or about 2.17. The next two
    // calls fail on a height 3.92 m off and on a move of no length.
    expect(departSurface([K], 5, 5, 5.5, 5, 2, 0, 2.2, G)).toBeNull();
    expect(departSurface([K], 9.8, 5, 10.3, 5, 0, 0, 0, G)).toBeNull();
    expect(departSurface([K], 9.8, 5, 9.8, 5, 3.92, 0, 0, G)).toBeNull();
  });
});

test('a kicker carries the sled but is no part of the profile ahead', () => {
  const lecture = creeAppuisJouables({
    terrain: () => 1,
    actif: () => true,
    metres: 5000,
    kickers: () => [tremplin(() => 3)],
    roches: () => [],
  });
  const u = 0.5 + 5 / 5000;
  // The kicker carries even at altitude 0, since its reading asks for no altitude.
  expect(lecture.appui(u, u, 0, 0, null)).toBe(3);
  expect(lecture.profil(u, u, 0, null)).toBe(1);
  expect(lecture.hauteur(u, u, 4.5)).toBe(1.5);
  expect(lecture.hauteur(u, u, 0)).toBe(0);
});

describe('surface of a placed object', () => {
  /** A ramp 4 m long and 3 m wide that rises by 2 m, and a wall at its end. */
  function rampe(nom: string): Mesh {
    const geo = new BufferGeometry();
    // Three triangles: two for the ramp, then one standing upright at x = 4.
    const p = [0, 0, 0, 0, 0, 3, 4, 2, 0, 4, 2, 0, 0, 0, 3, 4, 2, 3, 4, 2, 0, 4, 0, 0, 4, 2, 3];
    geo.setAttribute('position', new BufferAttribute(new Float32Array(p), 3));
    const mesh = new Mesh(geo);
    mesh.name = nom;
    return mesh;
  }

  test('follows the object, displayed or not, and ends with it', () => {
    const mesh = rampe('bois');
    mesh.position.set(100, 50, -20);
    mesh.scale.setScalar(2);
    mesh.visible = false;
    const K = carteSurface(mesh)!;
    // World x 104 is 2 m along the unscaled ramp, where it is 1 m high: doubled and lifted by 50,
    // that gives 52.
    expect(hauteurSurCarte(K, 104, -17)).toBeCloseTo(52, 5);
    expect(hauteurSurCarte(K, 108, -14)).toBeCloseTo(54, 5);
    expect(hauteurSurCarte(K, 108.01, -17)).toBeNaN();
    expect(K.hMax).toBeCloseTo(54, 5);
  });

  // The ramp rises 2 m over 4 m, a slope of 0.5, so the two `penteMax` values fall just either
  // side of it.
  test.each([
    ['neige posée', {}, false],
    ['neige posée', { neigePortante: true }, true],
    ['kicker neige', {}, true],
    ['bois', { penteMax: 0.49 }, false],
    ['bois', { penteMax: 0.51 }, true],
    ['bois', { maillage: () => false }, false],
  ])('%s, %j: carries %s', (nom, options, porte) => {
    expect(carteSurface(rampe(nom), options) !== null).toBe(porte);
  });
});
