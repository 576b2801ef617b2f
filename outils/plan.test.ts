// The plan of the house: who may import from whom, and what a player never loads. Imports of types
// count too, so that a room can be read without its neighbours to the right.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { SCRIPTS } from './construit';

interface Import {
  vers: string;
  type: boolean;
  /** Loaded together with the file: neither a mere type, nor asked for later. */
  charge: boolean;
}

const fichiers = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '*.ts'], {
  encoding: 'utf8',
})
  .trim()
  .split('\n')
  .filter((f) => !/(^tests\/|\.test\.ts$)/.test(f));
const connus = new Set(fichiers);

function importsDe(fichier: string): Import[] {
  const texte = readFileSync(fichier, 'utf8').replace(/^\s*(\/\/|\/?\*).*$/gm, '');
  const trouves: Import[] = [];
  const motif =
    /(?:^(?:import|export)\b(?<noms>[^;'"]*?)\bfrom\s*|^import\s*|(?<tard>\bimport\(\s*))['"](?<ou>\.[^'"]+)['"]/gm;
  for (const { groups } of texte.matchAll(motif)) {
    const { noms = '', tard, ou } = groups!;
    const vers = path.posix.join(path.dirname(fichier), ou);
    const type = /^\s*type\b/.test(noms) || /^\s*\{(\s*type\s[^,}]*,?)+\s*\}\s*$/.test(noms);
    const cible = [vers, `${vers}.ts`].find((f) => connus.has(f));
    if (cible) trouves.push({ vers: cible, type, charge: !tard && !type });
  }
  return trouves;
}

const imports = new Map(fichiers.map((f) => [f, importsDe(f)]));
const dossier = (f: string): string => f.split('/')[0];
const dort = (f: string): boolean => f.includes('/hors-jeu/');

/** The row as `docs/code.md` shows it to a newcomer. */
const rang = [
  ...readFileSync('docs/code.md', 'utf8')
    .match(/folders to its left in this row:(.*?)\./)![1]
    .matchAll(/`([a-z-]+)`/g),
].map((m) => m[1]);

test('a folder imports only from folders to its left', () => {
  expect(rang[0]).toBe('commun');
  const aDroite = [...imports].flatMap(([f, liste]) =>
    rang.includes(dossier(f))
      ? liste
          .filter(({ vers }) => rang.indexOf(dossier(vers)) > rang.indexOf(dossier(f)))
          .map(({ vers }) => `${f} → ${vers}`)
      : [],
  );
  expect(aDroite).toEqual([]);
});

/** All files that the page's scripts reach over such imports. */
function atteints(par: (i: Import) => boolean): Set<string> {
  const vus = new Set(SCRIPTS.map((s) => s.entree));
  for (const f of vus) for (const i of imports.get(f) ?? []) if (par(i)) vus.add(i.vers);
  return vus;
}

test('what no player loads lies in `hors-jeu`, and nothing else does', () => {
  const charges = atteints((i) => i.charge);
  const vivants = atteints((i) => i.charge || (i.type && !dort(i.vers)));
  const jeu = fichiers.filter((f) => rang.includes(dossier(f)) && dossier(f) !== 'author');
  expect(jeu.filter((f) => (dort(f) ? charges.has(f) : !vivants.has(f)))).toEqual([]);
});

test('no import leads back to its own file', () => {
  const suite = (f: string): string[] =>
    imports
      .get(f)!
      .filter((i) => i.charge || i.type)
      .map((i) => i.vers);
  const revient = (f: string): boolean => {
    const vus = new Set(suite(f));
    for (const g of vus) for (const vers of suite(g)) vus.add(vers);
    return vus.has(f);
  };
  expect(fichiers.filter(revient)).toEqual([]);
});
