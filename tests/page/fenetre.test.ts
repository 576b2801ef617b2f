// What a page inside the game's window can't do.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Jeu, ouvreJeu } from '../outils/page';

let jeu: Jeu;
beforeAll(async () => {
  jeu = await ouvreJeu({ chemin: 'assets/img/Favicon.png' });
});
afterAll(() => jeu?.ferme());

test('a link to the outside leaves the page where it is', async () => {
  const avant = jeu.page.url();
  await jeu.page.evaluate(() => {
    location.href = 'https://exemple.fr/';
  });
  await jeu.page.waitForTimeout(300);
  expect(jeu.page.url()).toBe(avant);
});

test('only files of the game folder are answered', async () => {
  const statuts = await jeu.page.evaluate(async () => {
    const statut = (adresse: string, method = 'GET') =>
      fetch(adresse, { method }).then((r) => r.status);
    return [
      await statut('/index.html?v=3'),
      await statut('/assets'),
      await statut('/..%2Fpackage.json'),
      await statut('/index.html', 'POST'),
    ];
  });
  expect(statuts).toEqual([200, 404, 400, 405]);
});
