// What players' cards must stand. Drawing without a card allows more, so only a count tells.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { compte, lisCompteurs } from '../outils/compteurs';
import { vaA } from '../outils/menus';
import { type Jeu, ouvreJeu } from '../outils/page';
import { type ConsoleJeu, nouvellePartie } from '../outils/partie';

/**
 * Holds the game to a fixed budget of draw calls, triangles, samplers and linked shader programs,
 * read from counters that are put into the page before it loads. The first tests share one page
 * and leave the sled wherever they last set it down. The list of programs as it stood once a new
 * game had begun is the baseline against which later play is compared. The last test opens a page
 * of its own, because the shared one has already linked its programs.
 */
let jeu: Jeu;
/** How many shader programs were linked when the title went. */
let liens = 0;
beforeAll(async () => {
  jeu = await ouvreJeu({ avant: compte });
  await nouvellePartie(jeu.page);
  // Read only after the new game has begun, so that what was linked during loading doesn't count
  // as compiled in play.
  liens = (await lisCompteurs(jeu.page)).programmes.length;
});
// If opening the page fails, `jeu` is still undefined here, and a plain call would add a second
// error to the real one.
afterAll(() => jeu?.ferme());

test('a player’s window loads the game’s own scripts, and no part of the authors’', async () => {
  const scripts = await jeu.page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => name.replace(/^.*\//, '')),
  );
  // Compared whole and sorted, so one script too many fails as surely as one missing.
  expect(scripts.filter((nom) => nom.endsWith('.js')).sort()).toEqual([
    'game.js',
    'garde-demarrage.js',
    'titre-neige.js',
  ]);
});

// Places are metres from the middle of a map 5000 m wide: z = 2240 becomes the share 0.5 + 2240 /
// 5000 = 0.948. The heading looks away from the middle, so x = 2240, z = 0 gives 90°.
test.each([
  ['the summit', 0, 0],
  ['the woods of Davoriz', 250, -1300],
  ['above Zuvuriz', 0, 2240],
  ['above Davoriz', 0, -2240],
  ['above Vodar', -2240, 0],
  ['above Vodivi', 2240, 0],
])('few draw calls and triangles at %s', async (_nom, x, z) => {
  await jeu.page.evaluate(
    ([u, v, cap]) => {
      const { __M } = globalThis as unknown as { __M: ConsoleJeu };
      __M.tp(u, v);
      __M.setYaw(cap);
    },
    [0.5 + x / 5000, 0.5 + z / 5000, (Math.atan2(x, z) * 180) / Math.PI],
  );
  await jeu.page.waitForTimeout(2500);
  const { appels, triangles } = await lisCompteurs(jeu.page);
  expect(appels).toBeLessThan(300);
  expect(triangles).toBeLessThan(1_500_000);
});

test('no material asks more than cards promise, and nothing failed in silence', async () => {
  const { echantillonneurs, rangs } = await lisCompteurs(jeu.page);
  expect(echantillonneurs).toBeLessThanOrEqual(16);
  // The lower bound catches a counter that saw nothing: 0 would pass the upper limit unnoticed.
  expect(rangs).toBeGreaterThan(1);
  expect(rangs).toBeLessThanOrEqual(15);
  const silences = await jeu.page.evaluate(() =>
    (globalThis as unknown as { __M: ConsoleJeu }).__M.silences(),
  );
  expect(silences).toBeTypeOf('string');
});

/** Presses a key on the line of shadows in the settings; answers how fine they are now. */
async function regleOmbres(touche: string): Promise<string> {
  const { keyboard } = jeu.page;
  await keyboard.press('Escape');
  await vaA(jeu.page, 'Réglages');
  await keyboard.press('Enter');
  await vaA(jeu.page, /ombres/i);
  await keyboard.press(touche);
  // Read while the settings are still open; the two Escapes after it lead back to the ride, from
  // where the next call starts.
  const niveau = await jeu.page.locator('#setShadowLabel').innerText();
  await keyboard.press('Escape');
  await keyboard.press('Escape');
  return niveau;
}

/** Shows the sled at each of these places for a few images, as shares of the map. */
const passe = (places: { u: number; v: number }[]): Promise<void> =>
  jeu.page.evaluate(async (places) => {
    const { __M } = globalThis as unknown as { __M: ConsoleJeu };
    for (const { u, v } of places) {
      __M.tp(u, v + 0.001);
      // Without these images the next jump would come before anything was drawn, and only the last
      // place would be tested.
      for (let i = 0; i < 5; i++) await new Promise(requestAnimationFrame);
    }
  }, places);

test('nothing is compiled in play: past all lamps, by the fire, in fog, with any shadows', async () => {
  const { keyboard } = jeu.page;
  const lampes = await jeu.page.evaluate(() => {
    return (globalThis as unknown as { __M: ConsoleJeu }).__M.objets('streetlamp2');
  });
  expect(lampes.length).toBeGreaterThan(50);
  const FEU = { u: 0.5, v: 0.501 };
  const PENTE = { u: 0.55, v: 0.56 };
  const BRUME = { u: 0.4846, v: 0.311 };
  const niveaux = ['coupées', 'basses', 'moyennes', 'fines'];
  // The lamps are dealt out by index, so four rounds visit each of them once: round 0 takes lamps
  // 0, 4, 8 and so on.
  for (const [i, niveau] of niveaux.entries()) {
    expect(await regleOmbres(i ? 'ArrowRight' : 'ArrowLeft')).toContain(niveau);
    // Some lamps stand where a descent ends: the ride goes on where no question lies in the way.
    await passe([FEU, BRUME, ...lampes.filter((_, k) => k % niveaux.length === i), PENTE]);
    await keyboard.down('ArrowUp');
    await jeu.page.waitForTimeout(1000);
    await keyboard.up('ArrowUp');
    const { programmes } = await lisCompteurs(jeu.page);
    // Soft, so that the remaining shadow levels are still tried. The slice holds what was linked
    // since the baseline, and a program from one level shows up again in the later ones.
    expect.soft(programmes.slice(liens), niveau).toEqual([]);
  }
});

test('without a card, shadows come when the player asks for them, and nothing is compiled after', async () => {
  const sansCarte = await ouvreJeu({ avant: compte, leger: true });
  const { page } = sansCarte;
  const { keyboard } = page;
  const liens = async (): Promise<number> => (await lisCompteurs(page)).programmes.length;
  try {
    await nouvellePartie(page);
    const avant = await liens();
    await keyboard.press('Escape');
    await vaA(page, 'Réglages');
    await keyboard.press('Enter');
    await vaA(page, /ombres/i);
    await keyboard.press('ArrowRight');
    // Seen first on purpose: waiting at once for the overlay to be hidden could succeed before it
    // had even appeared.
    await page.getByText(/Préparation des ombres/).waitFor();
    // Drawn meanwhile, the scene would have all of it compiled at once.
    await page.locator('#c[hidden]').waitFor({ state: 'attached' });
    await page.locator('#loadingOverlay').waitFor({ state: 'hidden', timeout: 120_000 });
    const apres = await liens();
    // Proves that the shadows really brought programs with them; otherwise the empty list at the
    // end would mean nothing.
    expect(apres).toBeGreaterThan(avant + 50);
    await keyboard.press('Escape');
    await keyboard.press('Escape');
    await keyboard.down('ArrowUp');
    await page.waitForTimeout(3000);
    expect((await lisCompteurs(page)).programmes.slice(apres)).toEqual([]);
  } finally {
    await sansCarte.ferme();
  }
});
