// What reaches the author's disk: lines, bursts, a server that isn't there.
import { beforeEach, expect, test, vi } from 'vitest';

const envois: { neuf: boolean; lignes: string[] }[] = [];
/**
 * Stands in for the server: it keeps each body, already parsed, and accepts it.
 */
const repond = vi.fn(async (_adresse: string, { body }: { body: string }) => {
  envois.push(JSON.parse(body));
  return { ok: true };
});
vi.stubGlobal('fetch', repond);

let journal: typeof import('./journal-disque');
// The journal keeps its buffer and its flags in the module, so each test loads a fresh one. The
// fixed clock makes every line start with 12.5s.
beforeEach(async () => {
  envois.length = 0;
  vi.resetModules();
  journal = await import('./journal-disque');
  vi.spyOn(performance, 'now').mockReturnValue(12_500);
});

const boucle: Record<string, unknown> = {};
// An object that holds itself makes JSON.stringify throw, which leads to the plain String form.
boucle.ici = boucle;
test.each([
  ['abc 2 null undefined', ['abc', 2, null, undefined]],
  ['{"a":1} [2]', [{ a: 1 }, [2]]],
  ['[object Object]', [boucle]],
  ['(ligne illisible)', [{ toJSON: () => undefined, toString: null }]],
  ['raté\nici', [Object.assign(new Error('raté'), { stack: 'ici' })]],
])('a line reads %s', (texte, args) => {
  expect(journal.jrTexte(args)).toBe(texte);
});

// The buffer refuses only once it holds more than 3000 lines, so 3001 of the 3500 get in. The
// other 499 are told in one added line, which makes 3002.
test('a burst is cut and counted, and only the first send starts the file anew', async () => {
  journal.jrPousse('warn', ['abc']);
  for (let i = 1; i < 3500; i++) journal.jrPousse('log', [i]);
  await journal.jrFlush();
  expect(envois[0].neuf).toBe(true);
  expect(envois[0].lignes).toHaveLength(3002);
  expect(envois[0].lignes[0]).toBe('   12.5s ⚠  abc');
  expect(envois[0].lignes.at(-1)).toBe('        ⚠  499 lignes jetées (tampon plein)');
  journal.jrPousse('error', ['deux']);
  await journal.jrFlush();
  expect(envois[1]).toMatchObject({ neuf: false, lignes: ['   12.5s ⛔ deux'] });
});

test('without a server it asks once', async () => {
  repond.mockResolvedValueOnce({ ok: false });
  // `repond` outlives the module reset, so the calls of earlier tests must be forgotten before
  // counting.
  repond.mockClear();
  for (let i = 0; i < 2; i++) {
    journal.jrPousse('log', [i]);
    await journal.jrFlush();
  }
  expect(repond).toHaveBeenCalledTimes(1);
});
