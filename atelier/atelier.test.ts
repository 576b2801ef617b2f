/*
 * Lets the workshop runner and the guard on hand-made content act on real files. The runner test
 * moves the process into a scratch folder, since sources, products and the record under .cache are
 * named by relative paths; the content test passes its folder as an argument instead. Whether a
 * workshop ran is read from what it prints. Each scratch folder is removed when its test finishes.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ATELIERS, type Atelier, enchaine, produits, retirePerimes } from './atelier';
import { lisFichierJson, retouches, signatures } from './contenu';

/**
 * With -z, git leaves accented names unquoted, so they compare equal to declared paths. Where git
 * can't be started, stdout is null and the list is empty.
 */
const suivis = spawnSync('git', ['ls-files', '-z'], { encoding: 'utf8' }).stdout?.split('\0') ?? [];

// A git that fails prints nothing, which splits into one empty string: hence more than 1, not more
// than 0.
test.runIf(suivis.length > 1)('what runs by itself writes no file that git tracks', async () => {
  for (const { source, contenu } of ATELIERS) {
    if (contenu) continue;
    const { sorties } = (await import(/* @vite-ignore */ `../${source}`)) as Atelier;
    // An empty list would pass the next check without having tested anything.
    expect(sorties.length, source).toBeGreaterThan(0);
    expect(
      sorties.filter((s) => suivis.includes(s)),
      source,
    ).toEqual([]);
  }
});

test('a workshop writes what it declares, and nothing else', async () => {
  const atelier: Atelier = { entrees: [], sorties: ['a'], fabrique: (ecris) => ecris('a', 'é') };
  expect(await produits(atelier)).toEqual(new Map([['a', Buffer.from('é')]]));
  // The closure still writes 'a', and the list is looked up at each write, so changing the list
  // alone is enough for a refusal.
  atelier.sorties = ['b'];
  await expect(produits(atelier)).rejects.toThrow('a manque aux sorties');
});

test('a workshop runs again when its code, its data or one of its files isn’t as it was', async () => {
  const [ici, la] = [process.cwd(), mkdtempSync(join(tmpdir(), 'crivane-atelier-'))];
  // A run ends by printing one line, so a recorded call means that the workshop ran.
  const dit = vi.spyOn(process.stdout, 'write').mockReturnValue(true);
  process.chdir(la);
  onTestFinished(() => {
    dit.mockRestore();
    process.chdir(ici);
    rmSync(la, { recursive: true });
  });
  // File a depends on the code alone and b on the data alone, so each kind of change shows in its
  // own product.
  const code = (lettre: string) => `
    import { readFileSync } from 'node:fs';
    export const entrees = ['data'];
    export const sorties = ['a', 'b'];
    export const fabrique = (ecris) => {
      ecris('a', '${lettre}');
      ecris('b', readFileSync('data/n', 'utf8'));
    };`;
  mkdirSync('data');
  writeFileSync('data/n', '12');
  writeFileSync('essai.ts', code('x'));
  const court = async () => {
    dit.mockClear();
    await enchaine([{ source: 'essai.ts' }]);
    return dit.mock.calls.length > 0;
  };
  expect([await court(), await court()]).toEqual([true, false]);

  // These add up in one folder, in order. While data/n holds '12', b must be 2 bytes: '1' and
  // '123' miss by one either way. The empty data/o adds no content, but its path goes into the
  // hash too.
  const derange: [string, () => void][] = [
    ['missing', () => rmSync('b')],
    ['empty', () => writeFileSync('b', '')],
    ['cut', () => writeFileSync('b', '1')],
    ['longer', () => writeFileSync('b', '123')],
    ['record cut', () => writeFileSync('.cache/atelier/essai', '{"trace":')],
    ['data', () => writeFileSync('data/n', '13')],
    ['new data', () => writeFileSync('data/o', '')],
    ['code', () => writeFileSync('essai.ts', code('y'))],
  ];
  for (const [quoi, fait] of derange) {
    fait();
    // The second run must stay silent, which also gives the next case an up-to-date start.
    expect([await court(), await court()], quoi).toEqual([true, false]);
    expect(readFileSync('b', 'utf8')).toBe(readFileSync('data/n', 'utf8'));
  }
  expect(readFileSync('a', 'utf8')).toBe('y');

  // What takes long goes as soon as it no longer holds, and comes again later.
  const ombres = [{ source: 'essai.ts', long: true as const }];
  // The record still matches here, so nothing is taken away.
  await retirePerimes(ombres);
  expect([existsSync('a'), existsSync('b')]).toEqual([true, true]);
  writeFileSync('data/n', '14');
  await retirePerimes(ombres);
  expect([existsSync('a'), existsSync('b')]).toEqual([false, false]);
});

test('content is drawn anew over committed or own lines, never over a hand’s work', () => {
  const dossier = mkdtempSync(join(tmpdir(), 'crivane-contenu-'));
  onTestFinished(() => rmSync(dossier, { recursive: true }));
  // The identity is given on the command line so that the commit works on a machine where git has
  // none set.
  const git = (...args: string[]) =>
    execFileSync('git', ['-c', 'user.name=a', '-c', 'user.email=a@b', ...args], { cwd: dossier });
  const pose = (fichier: string, texte: string) => writeFileSync(join(dossier, fichier), texte);
  const fichiers = ['courses.json', 'pistes.json'];
  const perdus = (signees = '') => retouches(fichiers, signees, dossier);

  expect(perdus()).toEqual([]);
  for (const f of fichiers) pose(f, 'dessin');
  // Outside a repository git lists nothing, so no file counts as committed; the same holds below
  // after init, while HEAD has no commit.
  expect(perdus()).toEqual(fichiers);
  git('init', '-q');
  expect(perdus()).toEqual(fichiers);
  git('add', '.');
  git('commit', '-qm', 'a');
  expect(perdus()).toEqual([]);

  pose('courses.json', 'main');
  expect(perdus()).toEqual(['courses.json']);
  // 'dessin 2' is never committed: the signatures alone must vouch for it.
  const signees = signatures(new Map(fichiers.map((f) => [f, Buffer.from('dessin 2')])));
  for (const f of fichiers) pose(f, 'dessin 2');
  expect(perdus(signees)).toEqual([]);
  // Now its hash is neither in the signatures nor in the last commit, while courses.json stays
  // covered.
  pose('pistes.json', 'dessin 2, puis la main');
  expect(perdus(signees)).toEqual(['pistes.json']);
});

test('a slip in a file written by hand is reported with the name of that file', () => {
  const dossier = mkdtempSync(join(tmpdir(), 'crivane-json-'));
  onTestFinished(() => rmSync(dossier, { recursive: true }));
  const fichier = join(dossier, 'objets.json');
  // The comma missing between the two objects makes the parse fail.
  writeFileSync(fichier, '{ "objects": [{} {}] }');
  expect(() => lisFichierJson(fichier)).toThrow(fichier);
});
