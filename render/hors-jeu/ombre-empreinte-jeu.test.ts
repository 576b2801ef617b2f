/*
 * Checks marks made from invented files and a fixed moon, so that nothing is fetched. The first
 * test compares marks while contents, absences and the moon vary. The second counts readings to
 * show what is remembered and what is shared.
 */
import { expect, test } from 'vitest';
import { creeEmpreinteOmbres } from './ombre-empreinte-jeu';

const octets = (texte: string) => new TextEncoder().encode(texte);

test('the mark changes with each file and with the moon, and with nothing else', async () => {
  const marque = (fichiers: Record<string, string>, y = 1) =>
    creeEmpreinteOmbres({
      sources: [
        { url: 'sol', obligatoire: true },
        { url: 'foret', obligatoire: false },
      ],
      lune: () => ({ x: 0, y, z: 0 }),
      lire: async (url) => (url in fichiers ? octets(fichiers[url]) : null),
    })();
  const base = await marque({ sol: 'a' });
  expect(base).toMatch(/^v2:[0-9a-f]{8}$/);
  // The moon enters the mark with four decimals, so 1.00001 and 1 both count as 1.0000.
  expect(await marque({ sol: 'a' }, 1.00001)).toBe(base);
  const autres: Record<string, string>[] = [
    { sol: 'b' },
    { sol: 'ab' },
    { sol: 'a', foret: '' },
    { sol: 'a', foret: 'c' },
  ];
  const toutes = await Promise.all([...autres.map((f) => marque(f)), marque({ sol: 'a' }, 0.9)]);
  // The base, four other sets of files and one other moon: six marks, none alike.
  expect(new Set([base, ...toutes]).size).toBe(6);
  await expect(marque({})).rejects.toThrow('Source des ombres absente : sol');
});

test('files are read once for all who ask, again after a failure or on demand', async () => {
  let lectures = 0;
  let panne = true;
  const empreinte = creeEmpreinteOmbres({
    sources: [{ url: 'sol', obligatoire: true }],
    lune: () => ({ x: 0, y: 1, z: 0 }),
    async lire() {
      lectures++;
      if (panne) throw new Error('panne');
      return octets('a');
    },
  });
  await expect(empreinte()).rejects.toThrow('panne');
  panne = false;
  // The failure counted one reading and left nothing remembered. These two callers share the
  // second.
  const [a, b] = await Promise.all([empreinte(), empreinte()]);
  expect([a, lectures]).toEqual([b, 2]);
  await empreinte();
  expect(lectures).toBe(2);
  await empreinte(true);
  expect(lectures).toBe(3);
});
