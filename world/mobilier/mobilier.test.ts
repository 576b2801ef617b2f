/*
 * Runs the real placement, knock-over and wind code on an invented slope, with ground height,
 * sound, model loading and canvas replaced so that neither a browser nor asset files are needed.
 * The sled is driven by writing its state and calling the step functions; the image functions then
 * move whatever fell. The lists of poles and crosses, the sled and the trick chain are shared by
 * the whole file, so tests that knock something down depend on it being stood up again and on the
 * chain being emptied.
 */
import { BoxGeometry, Group, Matrix4, Mesh, MeshStandardMaterial } from 'three';
import { beforeEach, describe, expect, test, vi } from 'vitest';

// A slope of our own, which falls toward +z.
const PENTE = 0.2;
// Both functions must describe the same plane, on a map 5000 m wide with its middle at 0.5: v =
// 0.51 is z = 50, and both answer -10. Vitest lifts this call above the imports, so PENTE may be
// read only inside the functions, not while the factory itself runs.
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (_u: number, v: number) => (0.5 - v) * 5000 * PENTE,
  hDessineXZ: (_x: number, z: number) => -z * PENTE,
}));
// Keeps the real module and swaps only playBrut, so that other imports from it still resolve.
vi.mock('../../audio/audio-jeu', async (vrai) => ({
  ...(await vrai<object>()),
  playBrut: vi.fn(),
}));
vi.mock('../../ride/modeles/glb-parser', () => ({ parseGlb_fetch: async () => signe() }));
vi.stubGlobal('navigator', { getGamepads: () => [] });

import { playBrut } from '../../audio/audio-jeu';
import { wZ } from '../../commun/coordonnees';
import { lugeEcrite as e, VITESSE_MS } from '../../etat/etat-luge';
import { etatChaine } from '../../ride/figures/chaine-tricks';
import { bordPisteGeometrique } from '../../terrain/pistes/bord-piste-visible';
import type { TracePiste } from '../../terrain/pistes/pistes';
import {
  ditLaPiste,
  pisteProche,
  preparerTrace,
  type StationBalise,
  stationsDe,
  surTrace,
} from './balises';
import { construireBalises, formeBalise } from './balises-dessin';
import { catadioptresEteint, lueurDe, majCatadioptres } from './catadioptres';
import { croix, croixPas, croixRedresse, majCroix } from './croix-chute';
import { croixIci, croixPose, croixRegle } from './croix-interdit';
import { construireJalons } from './jalons';
import { jalons, jalonsPas, jalonsRedresse, majJalons } from './jalons-chute';
import { creeLot } from './lots-mobilier';
import { mancheAttache, mancheMaj } from './manche-a-air';
import { DEBOUT, type Piquet, plantePiquet } from './piquets';
import { ptlIntensite } from './pumptrack-lumiere';

/** A straight piste down the slope. */
function trace(nom: string, de: number, a: number, couleur = 'rouge'): TracePiste {
  // Name and colour ride on the first point only. With this width of 20, the poles below are
  // expected at x = 15 and x = -15.
  return [
    [0, de, 20, { nom, couleur }],
    [0, a, 20],
  ];
}
/**
 * The larger z is always the lower end, whichever way a trace is drawn.
 */
const haut = (_u: number, v: number): number => -wZ(v);
const numeros = (s: StationBalise[]) => s.map(({ z, num, total }) => [z, num, total]);

describe('stations', () => {
  // Expected rows are z, number and total, lowest station first. Stations lie 150 m apart, and a
  // piste needs 75 m to get one. Pieces that share a name are numbered together, but distances
  // start anew in each: the piece from 200 to 360 gives 200 and 350, the other 0 and 150, hence a
  // total of 4.
  test.each<[string, TracePiste[], number[][]]>([
    [
      'drawn downhill',
      [trace('a', 0, 300)],
      [
        [300, 1, 3],
        [150, 2, 3],
        [0, 3, 3],
      ],
    ],
    [
      'drawn uphill',
      [trace('a', 300, 0)],
      [
        [300, 1, 3],
        [150, 2, 3],
        [0, 3, 3],
      ],
    ],
    ['too short', [trace('a', 0, 74)], []],
    ['short', [trace('a', 0, 75)], [[0, 1, 1]]],
    ['without a colour', [trace('a', 0, 300, '')], []],
    [
      'two pieces of one piste, the lower one first',
      [trace('a', 0, 160), trace('a', 200, 360)],
      [
        [350, 1, 4],
        [200, 2, 4],
        [150, 3, 4],
        [0, 4, 4],
      ],
    ],
  ])('%s', (_nom, pistes, attendu) => {
    expect(numeros(stationsDe(pistes, haut))).toEqual(attendu);
  });

  // From z = 290 the station at 300 is 10 m off and found; from z = 320 it is exactly 20 m off,
  // which equals the reach and no longer counts.
  test('the nearest one names its piste, strictly within reach', () => {
    const stations = stationsDe([trace('Les Éboulis', 0, 300)], haut);
    expect(pisteProche(0, 290, 20, stations)).toMatchObject({ num: 1, dist: 10 });
    expect(pisteProche(0, 320, 20, stations)).toBeNull();
    expect(ditLaPiste('Les Éboulis', 'rouge')).toBe('la rouge « Les Éboulis »');
    expect(ditLaPiste('', 'rouge')).toBe('');
  });

  // The first segment has length 0, so dividing by it would give NaN; a zero direction is expected
  // instead. Distances of -3 and 99 lie off the trace and are held to its two ends.
  test('a doubled point of a trace has no direction, and breaks nothing', () => {
    const preparee = preparerTrace([
      [5, 5],
      [5, 5],
      [5, 9],
    ])!;
    expect(surTrace(preparee, -3)).toMatchObject({ x: 5, z: 5, tx: 0, tz: 0 });
    expect(surTrace(preparee, 99)).toMatchObject({ x: 5, z: 9, tx: 0, tz: 1 });
  });
});

/**
 * The mast spans 0 to 10 and the board 6 to 12, so the whole is 12 units high and must be scaled
 * to the 2.2 m checked below. It has to stay a function declaration, since the model loader
 * replaced above calls it by name.
 */
function signe(): Group {
  const piece = (nom: string, l: number, h: number, y: number) => {
    const geo = new BoxGeometry(l, h, 0.5).translate(0, y, 0);
    return new Mesh(geo, new MeshStandardMaterial({ name: nom }));
  };
  return new Group().add(piece('MetalSign', 0.3, 10, 5), piece('GreenBoard', 6, 6, 9));
}

test('markers stand without their font', async () => {
  const trait = { fillRect() {}, fillText() {}, measureText: () => ({ width: 0 }) };
  vi.stubGlobal('document', {
    fonts: { load: async () => Promise.reject(new Error('no font')) },
    createElement: () => ({ getContext: () => trait }),
  });
  // Three stations, at 0, 150 and 300 m, with a marker on each edge. The rejected font load must
  // not stop them.
  expect(await construireBalises([trace('a', 0, 300)], bordPisteGeometrique)).toBe(6);
});

test('a sign is read the right way round from both sides, on a mast of the right height', () => {
  const forme = formeBalise(signe())!;
  const { position, normal, face } = forme.attributes;
  const ys = Array.from({ length: position.count }, (_, i) => position.getY(i));
  expect([Math.min(...ys), Math.max(...ys)]).toEqual([expect.closeTo(0), expect.closeTo(2.2)]);
  for (let i = 0; i < position.count; i++) {
    // Vertices marked below -1.5 are left out of the check. For the others the sign flips with the
    // side: at x = 1 on the back, where the normal's z is -1, the product is negative, so face.x
    // must be negative too.
    if (face.getX(i) < -1.5) continue;
    // Right of whoever stands before this face.
    expect(Math.sign(face.getX(i))).toBe(Math.sign(position.getX(i) * normal.getZ(i)));
  }
});

/** Puts the sled `dz` metres before z and lets it ride past it in steps, at `kmh`. */
function passe(x: number, z: number, kmh: number, vol = 0): void {
  // At 100 km/h a step is 100 / 3.6 / 60 = 0.46 m, so nine steps cover the 4 m around the target.
  // Each step starts where the last one ended; a gap between them could let a pole slip through
  // unhit.
  e.s = kmh / 3.6 / VITESSE_MS;
  const pas = kmh / 3.6 / 60;
  e.rx = x / 5000 + 0.5;
  for (let d = -2; d < 2; d += pas) {
    e.prevU = e.rx;
    e.prevV = (z + d) / 5000 + 0.5;
    e.rz = (z + d + pas) / 5000 + 0.5;
    e.ry = -(z + d + pas) * PENTE + vol;
    jalonsPas();
    croixPas();
  }
}

/**
 * Rounded to four decimals, so that float noise from flying and standing up again doesn't count as
 * a move.
 */
const place = ({ lot, j }: Piquet) => {
  const m = new Matrix4();
  lot.getMatrixAt(j, m);
  return m.elements.map((x) => Math.round(x * 1e4));
};

describe('poles', () => {
  // Runs while tests are collected, so the poles exist before the first one starts. Of the steps
  // at 0, 50 and so on up to 300, those at 0, 150 and 300 belong to markers; four remain on each
  // of two sides, which makes eight poles.
  construireJalons([trace('a', 0, 320)], bordPisteGeometrique);
  const en = (x: number, z: number) => jalons.liste.find((p) => p.x === x && p.z === z)!;
  const premier = en(15, 50);

  beforeEach(() => {
    jalonsRedresse();
    etatChaine.combo.length = 0;
    vi.mocked(playBrut).mockClear();
  });

  test('stand on both edges, every 50 m where no marker does', () => {
    // The sort is by text, which is why 100 comes before 50.
    const places = jalons.liste.map(({ x, z }) => `${z} ${x}`).sort();
    expect(places.join()).toBe('100 -15,100 15,200 -15,200 15,250 -15,250 15,50 -15,50 15');
    expect(premier.y).toBeCloseTo(-50 * PENTE - 0.05);
  });

  test('one that is hit flies off, scores, lies and stands again as it stood', () => {
    const avant = place(premier);
    passe(premier.x + 0.3, premier.z, 100);
    expect(etatChaine.combo).toEqual([{ type: 'piquet', n: 1 }]);
    expect(playBrut).toHaveBeenCalledOnce();
    let loin = 0;
    for (let t = 0; t < 3; t += 1 / 60) {
      majJalons(1 / 60);
      loin = Math.max(loin, premier.centre.z - premier.z);
    }
    // 40 m is the margin by which construireJalons widens the bounding sphere of each lot. A pole
    // that flew farther could vanish while in view, because its cell would be culled.
    expect(loin).toBeGreaterThan(10);
    expect(loin).toBeLessThan(40);
    // At rest it lies on the slope, its axis one pole radius above the ground.
    expect(premier.centre.y).toBeCloseTo(-premier.centre.z * PENTE + 0.035);
    // Whoever rides over its place meets nothing until it stands.
    passe(premier.x, premier.z, 100);
    expect(etatChaine.combo).toHaveLength(1);
    for (let t = 0; t < 6; t += 1 / 60) majJalons(1 / 60);
    expect(premier.etat).toBe(DEBOUT);
    expect(place(premier)).toEqual(avant);
  });

  test('is passed beside, above and when the sled is moved', () => {
    // 0.3 m to the side was a hit above and 0.4 m is a miss, so the two tests pin the reach from
    // both sides.
    passe(premier.x + 0.4, premier.z, 100);
    passe(premier.x, premier.z, 100, 2.6);
    Object.assign(e, { prevU: 0.5, prevV: 0.5, rx: 0.5 + premier.x / 5000, rz: 0.6 });
    jalonsPas();
    expect(etatChaine.combo).toEqual([]);
  });

  test('all stand again at once, and nothing goes to the card while nothing moves', () => {
    const avant = place(premier);
    passe(premier.x, premier.z, 60);
    for (let t = 0; t < 4; t += 1 / 60) majJalons(1 / 60);
    // Three.js raises this version when an attribute is flagged for upload. After 4 s the pole
    // lies still but is not yet up, as the answer of 1 below shows, so another image must not flag
    // it.
    const { version } = premier.lot.instanceMatrix;
    majJalons(1 / 60);
    expect(premier.lot.instanceMatrix.version).toBe(version);
    expect(jalonsRedresse()).toBe(1);
    expect(place(premier)).toEqual(avant);
  });

  test('flash in the beam, brighter when near, and fade behind it', () => {
    // The beam starts at z = 24 and looks toward +z: the first pole is 26 m ahead and the far one
    // 76 m, both within the range of 84.
    const faisceau = {
      dt: 1 / 60,
      actif: true,
      x: 15,
      y: premier.y + 1.7,
      z: 24,
      dx: 0,
      dy: 0,
      dz: 1,
      portee: 84,
    };
    for (let i = 0; i < 60; i++) majCatadioptres(faisceau);
    const loin = en(15, 100);
    expect(lueurDe(premier)).toBeCloseTo(0.495, 2);
    expect(lueurDe(loin)).toBeGreaterThan(0);
    expect(lueurDe(loin)).toBeLessThan(lueurDe(premier) / 3);
    for (let i = 0; i < 60; i++) majCatadioptres({ ...faisceau, dz: -1 });
    expect(lueurDe(premier)).toBe(0);
    // On a fast screen each image adds little, and far ones must light all the same.
    for (let i = 0; i < 240; i++) majCatadioptres({ ...faisceau, dt: 1 / 240 });
    expect(lueurDe(loin)).toBeGreaterThan(0.02);
    catadioptresEteint();
    // A long image must not enter a pole twice.
    majCatadioptres({ ...faisceau, dt: 0.1 });
    majCatadioptres({ ...faisceau, dt: 0.1 });
    const allumes = jalons.liste.filter((p) => lueurDe(p) > 0);
    // The count equals the number of lit poles only if none was entered twice.
    expect(catadioptresEteint()).toBe(allumes.length);
    expect(lueurDe(premier)).toBe(0);
  });
});

describe('crosses', () => {
  const lot = creeLot('croix', new BoxGeometry(), new MeshStandardMaterial(), 1);
  const pose = { x: 100, y: -100 * PENTE, z: 100, cap: 0, echelle: 1, H: 2.2, lot, j: 0 };
  const seule = plantePiquet(croix, pose);

  test.each([
    ['the end of its arms', 100.9, true],
    ['past them', 101.2, false],
  ])('%s', (_nom, x, tombe) => {
    etatChaine.combo.length = 0;
    passe(x, 100, 90);
    expect(seule.etat !== DEBOUT).toBe(tombe);
    expect(etatChaine.combo).toEqual([]);
    majCroix(1 / 60);
    // Answers 1 or 0, and also stands the cross up for the next row.
    expect(croixRedresse()).toBe(+tombe);
  });

  test('stand uphill of their rock and face the valley', () => {
    const { u, v, cap } = croixPose({ u: 0.3, v: 0.5, rayon: 2 });
    // 0.30084 is 0.3 + (2 + 2.2) / 5000: the radius of the rock plus the `devant` of 2.2 m that
    // the rule holds by default.
    expect([u, v, cap]).toEqual([expect.closeTo(0.30084, 5), 0.5, expect.closeTo(-Math.PI / 2)]);
    const tires = [
      [0.25, 0.75],
      [0.1, 0.1],
      [0.5, 0.5],
      [0.3, 0.6],
    ].map(([a, b]) => croixIci(a, b));
    expect(tires).toEqual([true, true, false, false]);
  });
});

test.each([
  [
    { uneSur: 2.6, devant: -1 },
    { uneSur: 3, devant: -1, ray: 0.75 },
  ],
  [
    { uneSur: 0.5, ray: 0 },
    { uneSur: 2, devant: 2.2, ray: 0.75 },
  ],
  [
    { uneSur: '4', devant: Number.NaN },
    { uneSur: 2, devant: 2.2, ray: 0.75 },
  ],
])('crosses take %j as %j', (essai, tient) => {
  // The rule is shared state, so it is put back after each row. A number such as 2.6 is rounded to
  // 3, while 0.5, a string or NaN is refused and the value of 2 or 2.2 holds.
  const avant = croixRegle();
  expect(croixRegle(essai as object)).toEqual(tient);
  croixRegle(avant);
});

// Half strength lies midway in each fade: 116.25 between 82.5 and 150 ahead, -58 between -36 and
// -80 behind.
test.each([
  [0, 1],
  [82.5, 1],
  [116.25, 0.5],
  [150, 0],
  [-36, 1],
  [-58, 0.5],
  [-80, 0],
])('a lamp %d m ahead burns at %d', (dl, part) => {
  expect(ptlIntensite(dl)).toBeCloseTo(part);
});

test('a windsock points downwind however it stands, and turns the short way', () => {
  const racine = new Group();
  const mat = new Group();
  const toile = new Group();
  mat.name = 'manche-mat';
  toile.name = 'manche-chaussette';
  racine.rotation.y = 1;
  expect(mancheAttache(racine)).toBeNull();
  racine.add(mat.add(toile));
  const manche = mancheAttache(racine)!;
  const vers = (deg: number) => ({
    x: Math.cos((deg * Math.PI) / 180),
    z: -Math.sin((deg * Math.PI) / 180),
  });
  // The first call takes heading and droop at once, without lag. A force of 5/12 is 5 m/s, at
  // which the sock hangs at 45 degrees. The root is already turned by 1, which the mast must
  // subtract.
  mancheMaj(manche, vers(179), 5 / 12, 0.1);
  expect(racine.rotation.y + mat.rotation.y).toBeCloseTo((179 * Math.PI) / 180);
  expect(toile.rotation.z).toBeCloseTo(-Math.PI / 4);
  // From 179 to -179 the plain difference is -358 degrees, which wraps to +2. In 0.1 s only about
  // 8 % of that is covered, so the heading grows by roughly 0.16 degrees instead of swinging back.
  mancheMaj(manche, vers(-179), 0, 0.1);
  expect(manche.cap! - (179 * Math.PI) / 180).toBeGreaterThan(0);
  expect(manche.cap! - (179 * Math.PI) / 180).toBeLessThan((2 * Math.PI) / 180);
});
