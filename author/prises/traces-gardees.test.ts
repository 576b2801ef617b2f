/*
 * Presses F8 through `tracesDecorGarde` against a stubbed `fetch`, with one variable as the file
 * on disk, and reads the outcome from the last message shown. Rides are made by filling the arrays
 * that the module itself reads. Its state outlives a test, so most of it is reset before each one,
 * but not the switch for the tracks: the first test expects that off and has to run first. The
 * last test checks encoding and search without the key.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { crMsg } from '../../commun/message';
import {
  type DocTraces,
  etatTracesDecor,
  setTracesDecor,
  traceDecorEncode,
  traceDecorLongueur,
  tracesDecorDans,
  tracesDecorIndex,
} from '../../effects/hors-jeu/traces-decor';
import { ppath, ppProf } from '../../effects/traces/trace-lugeur';
import { commandes, tracesDecorGarde } from './traces-gardees';

vi.mock('../../commun/message', () => ({ crMsg: vi.fn() }));

const dit = (): string => vi.mocked(crMsg).mock.lastCall?.[0] ?? '';
/** The file on the author's disk; null when there is none. */
let disque: string | null;
let panne = false;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.stubGlobal('location', { protocol: 'http:', hostname: 'localhost' });
  vi.stubGlobal('fetch', async (url: string, envoi?: RequestInit) => {
    if (panne) throw new Error('hors ligne');
    // A missing file answers 404 and counts as an empty list that can take a first ride; a damaged
    // one has to block saving.
    if (!url.includes('/api/'))
      return new Response(disque, { status: disque === null ? 404 : 200 });
    disque = String(envoi?.body);
    return Response.json({ ok: true });
  });
  disque = null;
  panne = false;
  Object.assign(etatTracesDecor, { tdDoc: null, tdIndex: null, tdEssai: false });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** A ride of `m` metres down +z, `x` metres beside the summit. */
function roule(m: number, x = 0): void {
  // Emptied in place, since the code under test holds these same arrays. `ppath` takes x and z in
  // turn, `ppProf` one value per point: 150 m gives 76 points.
  ppath.length = ppProf.length = 0;
  for (let z = 0; z <= m; z += 2) {
    ppath.push(x, z);
    ppProf.push(1);
  }
}
const gardees = (): number => JSON.parse(disque ?? '{}').descentes?.length ?? 0;

test('a ride is kept once, and another one that is as long beside it', async () => {
  await tracesDecorGarde();
  expect(dit()).toContain('éteintes');
  await setTracesDecor(true);
  roule(148);
  await tracesDecorGarde();
  expect(dit()).toContain('trop courte pour le décor (148 m)');
  roule(150);
  await tracesDecorGarde();
  expect(dit()).toBe('🛷 Descente gardée dans le décor (1/20, 150 m)');
  // Its first 150 m are the same points, so it counts as the kept ride grown longer.
  roule(180);
  await tracesDecorGarde();
  expect(dit()).toContain('déjà gardée');
  roule(150, 3);
  await tracesDecorGarde();
  expect([dit(), gardees()]).toEqual(['🛷 Descente gardée dans le décor (2/20, 150 m)', 2]);
  expect(await commandes.tracesDecor()).toMatchObject({ descentes: 2, metres: 300, essai: false });
  await tracesDecorGarde(true);
  await tracesDecorGarde(true);
  await tracesDecorGarde(true);
  expect([dit(), gardees()]).toEqual(['🛷 Aucune descente gardée à retirer', 0]);
});

test.each<[string, () => void | Promise<void>, string]>([
  ['the file is damaged', () => void (disque = '{"descentes": 3'), 'illisibles'],
  ['the server was away', () => void (panne = true), 'illisibles'],
  [
    'the tracks are a trial',
    async () => {
      const essai: DocTraces = { version: 1, unite: 'dm', descentes: [] };
      await commandes.tracesDecor({ essai });
    },
    'ESSAI',
  ],
])('nothing is saved when %s', async (_nom, prepare, motif) => {
  await prepare();
  const avant = disque;
  await setTracesDecor(true);
  // The server is back before the key is pressed, so the refusal comes from tracks that could not
  // be read, not from a failed save.
  panne = false;
  roule(200);
  await tracesDecorGarde();
  expect(dit()).toContain(motif);
  expect(disque).toBe(avant);
});

test('a save that fails changes nothing', async () => {
  await setTracesDecor(true);
  panne = true;
  roule(200);
  await tracesDecorGarde();
  expect(dit()).toBe('⛔ Traces du décor NON enregistrées : le programme local ne répond pas');
  expect(etatTracesDecor.tdDoc?.descentes).toEqual([]);
});

test('a line is interrupted by teleports, and each stretch lies on one kind of snow', () => {
  const ligne = [0, 0, 0, 10, 0, 20, Number.NaN, Number.NaN, 0, 30, 0, 40, 0, 70];
  const t = traceDecorEncode(ligne, [0.4, 12], (_x, z) => z >= 10);
  expect(t).toEqual({
    p: [0, 0, 0, 100, 0, 200, 0, 300, 0, 400, 0, 700],
    ...{ c: [40, 999, 100, 100, 100, 100], d: '011111', r: [3] },
  });
  // 20 m before the teleport and 10 m after it; the step from z = 40 to 70 isn't counted, though
  // `r` doesn't list it.
  expect(traceDecorLongueur(t)).toBe(30);
  const sans = { p: [0, 0] };
  const doc = { descentes: [sans, null, t] } as unknown as DocTraces;
  const index = tracesDecorIndex(doc);
  const passages: unknown[] = [];
  const cherche = (z: number, demi: number) =>
    tracesDecorDans(index, 0, z, demi, (...p) => passages.push(p));
  expect(cherche(20, 50)).toBe(3);
  // A stretch takes the snow of its first point: 0 to 1 starts at z = 0, off the groomed part,
  // hence false.
  expect(passages.splice(0)).toEqual([
    [0, 0, 1, false],
    [0, 1, 2, true],
    [0, 3, 4, true],
  ]);
  // No recorded point lies between 35 and 37, yet the stretch from 30 to 40 crosses it.
  expect([cherche(36, 1), passages]).toEqual([1, [[0, 3, 4, true]]]);
  expect(tracesDecorIndex(null).D).toEqual([]);
});
