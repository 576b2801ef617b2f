/*
 * Checks how stored settings are read, cleaned and written back, over a store made of a map. The
 * module reads and cleans while it is being imported, so a test fills the map first and imports
 * afterwards. Modules are forgotten before each test; forgetting them again within a test plays a
 * new start of the page over the same store.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const magasin = new Map<string, string>();
const ecritures: string[] = [];
let plein = false;

beforeEach(() => {
  magasin.clear();
  ecritures.length = 0;
  plein = false;
  vi.resetModules();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // An empty object will do: the module asks just whether `document` exists before it cleans.
  vi.stubGlobal('document', {});
  vi.stubGlobal('localStorage', {
    getItem: (k: string) => magasin.get(k) ?? null,
    removeItem: (k: string) => magasin.delete(k),
    setItem(k: string, v: string) {
      if (plein) throw new Error('plein');
      magasin.set(k, v);
      ecritures.push(v);
    },
  });
});

const charge = (texte?: string) => {
  if (texte !== undefined) magasin.set('crivane.prefs', texte);
  return import('./preferences');
};
const range = () => JSON.parse(magasin.get('crivane.prefs') ?? '{}');

test.each(['', 'pas du JSON', '[1, 2]', '"texte"', '7', 'null', 'true'])(
  'a stored %j is an empty start',
  async (texte) => {
    const p = await charge(texte);
    expect(p.prefGet('shadowQ')).toBeUndefined();
    p.prefSet('shadowQ', 0);
    expect(range().shadowQ).toBe(0);
  },
);

test('a value of the wrong kind is not handed out, nor lost', async () => {
  const p = await charge(
    '{"renderScale": 1e999, "shadowQ": "2", "qualiteAuto": false, "neuf": {"a": 1}}',
  );
  // JSON reads `1e999` as Infinity, which the finite check turns away.
  expect(p.prefGet('renderScale')).toBeUndefined();
  expect(p.prefGet('shadowQ')).toBeUndefined();
  // Objects inherit this name, but `prefHas` looks at own keys.
  expect(p.prefGet('toString')).toBeUndefined();
  expect(p.prefGet('qualiteAuto')).toBe(false);
  // Setting the markers on import wrote the whole object back, unknown entries included.
  expect(range().neuf).toEqual({ a: 1 });
});

test('retired settings go, a changed default returns once, the others stay', async () => {
  for (const cle of ['crivane.balade', 'crivane.waypoints']) magasin.set(cle, '[]');
  const p = await charge('{"lpDalle": 1, "lpBvMax": 54, "shadowQ": 0}');
  expect(p.prefs).toMatchObject({ shadowQ: 0, bvOff0309: 1, gerbeOp2709: 1 });
  expect(range()).not.toHaveProperty('lpDalle');
  expect(range()).not.toHaveProperty('lpBvMax');
  expect(magasin.has('crivane.balade')).toBe(false);
  expect(magasin.has('crivane.waypoints')).toBe(true);
  // The player chooses again: from now on the choice holds.
  p.prefSet('lpBvMax', 30);
  // Forgets the writes so far: with its markers stored, the second start must retire nothing and
  // write nothing.
  ecritures.length = 0;
  vi.resetModules();
  expect((await charge()).prefGet('lpBvMax')).toBe(30);
  expect(ecritures).toEqual([]);
});

test('with a full store a setting holds for this run, and is stored once there is room', async () => {
  plein = true;
  const p = await charge('{"shadowQ": 2}');
  // No reset came in between, so this is the same instance that `preferences` saves through.
  const { gardeAttente, gardeReglage } = await import('./reglages-gardes');
  p.prefSet('shadowQ', 1);
  gardeReglage('crivane.tailleTextes', '1.25');
  expect(p.prefGet('shadowQ')).toBe(1);
  expect(gardeAttente()).toBe(false);
  expect(range()).toEqual({ shadowQ: 2 });
  plein = false;
  expect(gardeAttente()).toBe(true);
  expect(range().shadowQ).toBe(1);
  expect(magasin.get('crivane.tailleTextes')).toBe('1.25');
});
