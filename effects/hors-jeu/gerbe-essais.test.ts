/*
 * Checks the trial's snow by figures, with no graphics card. Landings are tried on the bare
 * function, which hands over parcels that can be added up. The twin gets a hand-made `calcul`:
 * what it writes lands in plain buffers that are read by index, and what the card would answer is
 * given by calling `lu`. Those tests share one engine and its buffers, so their order counts.
 */
import { Scene, Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';

vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessine: () => 0 }));

import { etatVue } from '../../etat/etat-vue';
import { creeEtatGerbe } from '../gerbe/gerbe-ejection';
import { GerbeV3 } from '../gerbe/gerbe-v3';
import { MB, mottesInstalle, mottesLache, mottesListe, mottesRaz } from '../gerbe/mottes-blocs';
import { doseReceptionNeige } from '../gerbe/reception-neige';
import type { CalculNeige } from '../hors-jeu/calcul-neige';
import { GerbeV2 } from '../hors-jeu/gerbe-v2';
import { FLAGS_NEIGE_JEU, GerbeWebGPU } from '../hors-jeu/gerbe-webgpu';
import { solNeige } from '../hors-jeu/neige-terrain-gpu';
import { GRAINE, REGLAGES, VUE } from '../hors-jeu/passe-neige';
import { emetPoufReception, type Impact, type Paquet } from '../hors-jeu/reception-pouf-physique';
import { SnowSpray } from '../hors-jeu/snow-spray';

afterEach(() => vi.restoreAllMocks());

describe('a landing by its energy', () => {
  const choc: Impact = {
    x: 0,
    z: 0,
    yaw: 0,
    vx: 0,
    vz: 0,
    vNormal: 6,
    geometrie: { longueur: 0.8, ecartement: 0.33, angle: Math.PI / 6, gravite: 9.81 },
    sol: () => 10,
  };
  // After the changes to the reference shock come number, jet energy, depth and sideways bias.
  // Packed snow gives a fifth of the number and depth, 320 for 1602 and 0.0318 for 0.1589, at the
  // same energy.
  test.each([
    ['of reference', {}, 1602, 7.626, 0.1589, 0],
    ['on packed snow', { damage: 1 }, 320, 7.626, 0.0318, 0],
    ['drifting sideways', { vx: 4 }, 1602, 9.494, 0.1589, 0.244],
    ['hard', { vNormal: 10 }, 1810, 23.94, 0.1795, 0],
    ['soft', { vNormal: 1 }, 105, 0.0139, 0.0104, 0],
    ['that was no flight', { contact: 0 }, 0, 0, 0, 0],
  ])('%s', (_nom, o, nombre, energie, profondeur, biais) => {
    const paquets: Paquet[] = [];
    const b = emetPoufReception({ ...choc, ...o }, (p) => paquets.push(p));
    expect([b.nombre, b.energieJet, b.profondeur, b.biais]).toEqual([
      nombre,
      expect.closeTo(energie, 2),
      expect.closeTo(profondeur, 3),
      expect.closeTo(biais, 3),
    ]);
    // Not a joule comes from nowhere, and nothing leaves after the shock.
    expect(paquets).toHaveLength(b.nombreEmis);
    // Motion plus height above the ground, which lies at 10 here: a parcel starting there brings
    // no height energy.
    const vol = paquets.reduce(
      (s, p) => s + p.masse * ((p.vx ** 2 + p.vy ** 2 + p.vz ** 2) / 2 + 9.81 * (p.y - 10)),
      0,
    );
    if (b.nombreEmis) expect(vol).toBeCloseTo(b.energieJet, 6);
    expect(paquets.every((p) => p.retard >= 0 && p.retard <= b.duree)).toBe(true);
  });

  test('refuses runners without a length', () => {
    const geometrie = { ...choc.geometrie, longueur: 0 };
    expect(() => emetPoufReception({ ...choc, geometrie }, () => {})).toThrow('dimensions');
  });
});

describe('the twin on the graphics card', () => {
  const vues = new ArrayBuffer(4 * GRAINE * 4000);
  const reglages = new ArrayBuffer(4 * REGLAGES);
  // Floats and integers lie over the same bytes, so one record can hold both.
  const deuxVues = (o: ArrayBuffer) => ({ f: new Float32Array(o), u: new Uint32Array(o) });
  let lu = (_vues: Float32Array): void => {};
  const calcul = {
    graines: deuxVues(vues),
    reglages: deuxVues(reglages),
    envoie: vi.fn(),
    avance: vi.fn(),
    // The promise stays open until a test calls `lu` with the numbers, so a reading can be held
    // back at will.
    lis: (recoit: typeof lu) => new Promise<void>((fin) => (lu = (v) => fin(recoit(v)))),
  };
  const x = Float64Array.of(-9, 0, 9);
  const sol = solNeige({ n: 3, x, h: new Float64Array(9) }, 0);
  const flags = { ...FLAGS_NEIGE_JEU, pouf: true };
  const gerbe = new GerbeWebGPU(new GerbeV3({ max: 4000 }), calcul as unknown as CalculNeige, sol, {
    objets: [],
    avalanche: () => [],
    echec: () => {},
    flags,
  });
  // Found only once the constructor above has put its cards in the scene.
  const cartes = etatVue.scene.getObjectByName('Neige expérimentale · calcul WebGPU')!;
  const tombe = (): void => {
    const dose = doseReceptionNeige(6, 0, 0, 1);
    const normale = new Vector3(0, 1, 0);
    const vers = { yaw: 0, vx: 0, vz: 0, travers: 0, lisible: true };
    // A new object each time, because `recoit` ignores a shock that it has just thrown.
    const choc = { x: 0, z: 0, ...vers, normale, sol: () => 0, dose };
    gerbe.recoit(choc, (p, v, h) => gerbe.nait(0, p, v, 1, h, 4));
  };

  test('throws a landing by its energy, while the shock lasts', () => {
    tombe();
    gerbe.update(1 / 60);
    expect(calcul.envoie).toHaveBeenLastCalledWith(0, 1602);
    const retards = Array.from({ length: 1602 }, (_, i) => calcul.graines.f[GRAINE * i + 8]);
    expect(Math.max(...retards)).toBeGreaterThan(0.04);
    expect(Math.max(...retards)).toBeLessThan(0.054);
  });

  test('a third of an avalanche’s puffs are coarse grains; only the others spread in the air', () => {
    gerbe.reset();
    const places = Array.from({ length: 300 }, () => gerbe.souffle({ x: 0, y: 1, z: 0, vx: 9 }));
    gerbe.update(1 / 60);
    const { f } = calcul.graines;
    // Number 16 of a record is the diameter: fine grains end at 0.0003 and coarse ones begin at
    // 0.00065, so 0.0005 parts them. Number 18 below is the spread.
    const gros = places.filter((i) => f[GRAINE * i + 16] > 0.0005);
    expect(gros.length / places.length).toBeCloseTo(0.32, 1);
    for (const i of places) expect(f[GRAINE * i + 18] > 0).toBe(!gros.includes(i));
  });

  test('stands still in a pause', () => {
    calcul.avance.mockClear();
    gerbe.update(1 / 60, true);
    expect(calcul.avance).not.toHaveBeenCalled();
  });

  test('shows what comes back, but not what was cleared meanwhile', async () => {
    const recu = new Float32Array(3 * VUE * 4000).fill(1);
    // The reading begun in an earlier test is still open; the reset makes its answer stale before
    // `lu` brings it.
    gerbe.reset();
    lu(recu);
    await Promise.resolve();
    expect(cartes.visible).toBe(false);
    tombe();
    const revient = () => {
      gerbe.update(1 / 60);
      lu(recu);
      return cartes.visible;
    };
    // Asked repeatedly, because the closed reading frees the next one only some microtasks later;
    // until then `update` starts none and `lu` is still the old one.
    await expect.poll(revient).toBe(true);
    // The answer holds 1 for every place, above the limit of 0.002, so all 4000 count and not just
    // the landing's puffs.
    expect(gerbe.vivants).toBe(4000);
  });
});

test('the earlier engine throws back and out of the turn', () => {
  // At 0.5 the draws become plain: the fan adds no angle, the speed factor is 0.55 + 0.9 * 0.5 =
  // 1, and the rise gets 0.6 + 0.85 * 0.5 = 1.025.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const gerbe = new GerbeV2();
  gerbe.lance({ ...creeEtatGerbe(), trav: Math.asin(0.2), v: 20, lean: 0.62 }, 1, 1, 1, 1, 1);
  expect([...gerbe.vel.subarray(0, 3)]).toEqual(
    [1.751, 2.478, 4.864].map((v) => expect.closeTo(v, 2)),
  );
});

test('clods come off as the sled takes off, as many as there is room for', () => {
  const depart = { x: 5, y: 20, z: 0, dx: 0, dz: 1, v: 15, vy: 4 };
  expect(mottesLache(depart)).toBe(0);
  mottesInstalle(() => {});
  expect(mottesLache({ ...depart, poussiereSeule: true })).toBe(0);
  const n = mottesLache(depart);
  expect(n).toBeGreaterThanOrEqual(10);
  expect(n).toBeLessThanOrEqual(18);
  for (const { v, p } of mottesListe()) {
    expect(Math.abs(v.z - 15)).toBeLessThanOrEqual(0.9);
    expect(Math.abs(v.y - 4)).toBeLessThanOrEqual(1);
    expect(Math.abs(p.x - 5)).toBeCloseTo(0.3, 6);
  }
  let total = n;
  // Later calls give fewer, down to 0, once the room is used up, so the sum stops at MB.MAX.
  for (let i = 0; i < 100; i++) total += mottesLache(depart);
  expect(total).toBe(MB.MAX);
  mottesRaz();
});

test('the oldest spray flies, fades and ends', () => {
  const spray = new SnowSpray(new Scene(), { max: 60, lifeMax: 0.9 });
  const avant = new Vector3(0, 0, 1);
  const vifs = (): number => spray.alp.filter((a) => a > 0).length;
  spray.emit(new Vector3(), avant, 1, 0.5, 0.5);
  spray.update(1 / 60);
  expect(vifs()).toBe(30);
  // Every third number is z, and `avant` points along +z: none may fly forward.
  expect([...spray.vel.subarray(0, 90)].filter((_, k) => k % 3 === 2 && spray.vel[k] > 0)).toEqual(
    [],
  );
  spray.emit(new Vector3(), avant, 1, 1, 2);
  spray.update(1 / 60);
  expect(vifs()).toBe(60);
  // Sixty steps make 1 s, longer than the `lifeMax` of 0.9.
  for (let i = 0; i < 60; i++) spray.update(1 / 60);
  expect(vifs()).toBe(0);
});
