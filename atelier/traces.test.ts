// Whoever draws content anew on an unchanged mountain must find it as it was.
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { nomPiste, type PointPiste, poseMetaPiste, tracesLues } from '../terrain/pistes/pistes';
import { produits } from './atelier';
import { creeBois } from './bois';
import { chargeSol, lisJson } from './montagne';
import * as secteurs from './secteurs';
import { dessinePistes } from './traces';

test('sectors are as their workshop shapes them', async () => {
  // Keeps only the paths whose bytes on disk differ, so that a failure names the files to make
  // again.
  const changes = [...(await produits(secteurs))].flatMap(([fichier, octets]) =>
    readFileSync(fichier).equals(octets) ? [] : [fichier],
  );
  expect(changes, 'npm run atelier -- secteurs').toEqual([]);
});

test('pistes that follow the table are as wide as the ground allows', async () => {
  // `dessinePistes` reads the relief, so the ground has to be installed first.
  await chargeSol();
  const ecrites = tracesLues(lisJson('pistes'));
  // Compares the axis alone, without widths: a piste whose points were moved by hand finds no
  // match and is left out.
  const axe = (trace: readonly PointPiste[]) => trace.map(([x, z]) => `${x} ${z}`).join();
  const suivent = dessinePistes().flatMap((voulue) => {
    const ecrite = ecrites.find((trace) => axe(trace) === axe(voulue));
    return ecrite ? [{ ecrite, voulue }] : [];
  });
  // Without a match the loop below would check nothing and pass.
  expect(suivent.length).toBeGreaterThan(0);
  for (const { ecrite, voulue } of suivent) {
    expect(ecrite, 'npm run atelier -- traces').toEqual(voulue);
  }
});

test('a piste that is renamed in one place alone is refused, or its woods would be gone', () => {
  const pistes = tracesLues(lisJson('pistes'));
  const ours = pistes.findIndex((p) => nomPiste(p) === 'Le Pas de l’Ours');
  // Only the apostrophe changes, from curly to straight: names are matched as exact text.
  pistes[ours] = poseMetaPiste(pistes[ours], { nom: "Le Pas de l'Ours", couleur: 'bleu' });
  expect(() => creeBois(pistes)).toThrow('« Le Pas de l’Ours »');
});
