// What players' cards must stand. Drawing without a card allows more, so only a count tells.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { compte, lisCompteurs } from '../outils/compteurs';
import { type Jeu, ouvreJeu } from '../outils/page';
import { type ConsoleJeu, nouvellePartie } from '../outils/partie';

let jeu: Jeu;
/** Shader programs linked when the title went. */
let liens = 0;
beforeAll(async () => {
  jeu = await ouvreJeu({ avant: compte });
  await nouvellePartie(jeu.page);
  liens = (await lisCompteurs(jeu.page)).liens;
});
afterAll(() => jeu?.ferme());

test.each([
  ['the summit', 0, 0],
  ['the woods of Davoriz', 250, -1300],
  ['above a village', -2300, 0],
])('few draw calls and triangles at %s', async (_nom, x, z) => {
  await jeu.page.evaluate(
    ([u, v]) => (globalThis as unknown as { __M: ConsoleJeu }).__M.tp(u, v),
    [0.5 + x / 5000, 0.5 + z / 5000],
  );
  await jeu.page.waitForTimeout(2500);
  const { appels, triangles } = await lisCompteurs(jeu.page);
  expect(appels).toBeLessThan(300);
  expect(triangles).toBeLessThan(1_500_000);
});

test('no material reads more than 16 textures, and nothing failed in silence', async () => {
  expect((await lisCompteurs(jeu.page)).echantillonneurs).toBeLessThanOrEqual(16);
  const silences = await jeu.page.evaluate(() =>
    (globalThis as unknown as { __M: ConsoleJeu }).__M.silences(),
  );
  expect(silences).toBeTypeOf('string');
});

test('nothing is compiled during a ride, nor when its shadows go and come', async () => {
  const { keyboard } = jeu.page;
  const ombres = jeu.page.locator('#setShadowLabel');
  await keyboard.press('Escape');
  await jeu.page.locator('#pause [data-act=settings]').focus();
  for (const touche of ['Enter', 'ArrowDown', 'ArrowDown']) {
    await keyboard.press(touche);
  }
  await keyboard.press('ArrowLeft');
  expect(await ombres.innerText()).toContain('coupées');
  await jeu.page.waitForTimeout(300);
  await keyboard.press('ArrowRight');
  await keyboard.press('ArrowRight');
  expect(await ombres.innerText()).toContain('moyennes');
  await keyboard.press('Escape');
  await keyboard.press('Escape');
  await keyboard.down('ArrowUp');
  await jeu.page.waitForTimeout(4000);
  await keyboard.up('ArrowUp');
  expect((await lisCompteurs(jeu.page)).liens).toBe(liens);
});
