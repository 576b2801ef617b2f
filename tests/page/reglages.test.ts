// Settings where the processor draws in place of a card: the game begins with the lightest picture.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { vaA } from '../outils/menus';
import { type Jeu, ouvreJeu } from '../outils/page';
import { nouvellePartie } from '../outils/partie';

/**
 * One page serves the three tests in order: each starts from the settings that the one before
 * left, with the menu open.
 */
let jeu: Jeu;
beforeAll(async () => {
  jeu = await ouvreJeu({ leger: true });
  await nouvellePartie(jeu.page);
  await ouvreReglages();
});
afterAll(() => jeu?.ferme());

async function ouvreReglages(): Promise<void> {
  await jeu.page.keyboard.press('p');
  await vaA(jeu.page, 'Réglages');
  await jeu.page.keyboard.press('Enter');
}

/** Presses a key on a line, and tells what all of them say then. */
async function regle(ligne: string | RegExp, touche: string): Promise<string> {
  await vaA(jeu.page, ligne);
  await jeu.page.keyboard.press(touche);
  return lignes();
}

const lignes = async (): Promise<string> => {
  // `Promise.all` keeps this order, so the words read as resolution, shadows, quality. From each
  // label comes its first number, or its last word if it has none.
  const textes = ['#setResLabel', '#setShadowLabel', '#setQualiteAutoLabel'].map((id) =>
    jeu.page.locator(id).textContent(),
  );
  return (await Promise.all(textes)).map((t) => t?.match(/\d+|\S+\s*$/)?.[0].trim()).join(' ');
};

const cache = () => jeu.page.locator('#loadingOverlay').isVisible();

test('asked for a lighter picture, it makes nothing heavier', async () => {
  expect(await lignes()).toBe('55 coupées automatique');
  expect(await regle('Résolution', 'ArrowLeft')).toBe('55 coupées manuelle');
  expect(await cache()).toBe(false);
  expect(await regle('Résolution', 'ArrowRight')).toBe('70 coupées manuelle');
  // The dot takes whatever single character stands before the colon, a no-break space included.
  // Back in automatic the 70 set by hand gives way to 55, and leaving automatic keeps that 55.
  expect(await regle(/Qualité.:/, 'ArrowRight')).toBe('55 coupées automatique');
  expect(await regle(/Qualité.:/, 'ArrowLeft')).toBe('55 coupées manuelle');
  expect(await cache()).toBe(false);
});

test('shadows that are asked for come alone, and stay', async () => {
  expect(await regle('ombres', 'ArrowRight')).toBe('55 basses manuelle');
  // Shadows may need a loading screen, for which five minutes are allowed; without one this
  // returns at once.
  await jeu.page.locator('#loadingOverlay').waitFor({ state: 'hidden', timeout: 300_000 });
  await jeu.page.reload();
  await nouvellePartie(jeu.page);
  await ouvreReglages();
  expect(await lignes()).toBe('55 basses manuelle');
});

test('what automatic quality had chosen is no limit to it', async () => {
  await regle(/Qualité.:/, 'ArrowRight');
  const prefs = await jeu.page.evaluate(() => localStorage.getItem('crivane.prefs') ?? '');
  // Other stored keys are ignored by `toMatchObject`.
  expect(JSON.parse(prefs)).toMatchObject({ renderScale: 0.7, shadowQ: 2 });
});
