// Down each of the four slopes, from the title to the arrival panel and back up, as a player
// rides: by keys. Simulation steps only shorten the way from the arch to the ring.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Jeu, ouvreJeu } from '../outils/page';
import { type ConsoleJeu, nouvellePartie } from '../outils/partie';

declare const __M: ConsoleJeu;

let jeu: Jeu;

const texteDe = (selecteur: string) => jeu.page.locator(selecteur).innerText();
const texte = (id: string) => texteDe(`#${id}`);
const visible = (id: string) => jeu.page.locator(`#${id}`).isVisible();
const distance = () => jeu.page.evaluate(() => Number(__M.state().distM));
/** The wipe is over, and an image has shown the state that it leaves: no time of the last run. */
async function encrePartie(): Promise<void> {
  await jeu.page.locator('.cd-transition-layer.visible').waitFor({ state: 'detached' });
  await jeu.page.locator('#timer').waitFor({ state: 'hidden' });
}

/** Farther from the summit than any arch, in metres. */
const ARCHES_PASSEES = 300;

/**
 * Leans forward and steers toward the arch ahead until the element `id` shows. The keys are pressed
 * in the page, once an image: from outside, a busy machine steers too late. Whoever misses the arch
 * all the same starts again from the summit, where the arch asks again.
 */
async function rideJusqua(id: string): Promise<void> {
  const { page } = jeu;
  await page.keyboard.down('ArrowUp');
  const fin = Date.now() + 120_000;
  while (!(await visible(id)) && Date.now() < fin) {
    if (id !== 'raceAgain' && (await visible('raceAgain'))) await page.keyboard.press('Enter');
    if ((await distance()) > ARCHES_PASSEES) {
      await page.keyboard.press('r');
      await encrePartie();
    }
    await page.evaluate(async () => {
      let tenue = '';
      const touche = (code: string) => {
        if (code === tenue) return;
        if (tenue) window.dispatchEvent(new KeyboardEvent('keyup', { code: tenue, key: tenue }));
        if (code) window.dispatchEvent(new KeyboardEvent('keydown', { code, key: code }));
        tenue = code;
      };
      for (let i = 0; i < 10; i++) {
        const { rx, rz, yaw } = __M.brut();
        const ecarts = __M.objets('arche-depart').map(({ u, v }) => {
          const d = Math.atan2(u - rx, v - rz) - yaw;
          return Math.atan2(Math.sin(d), Math.cos(d));
        });
        const ecart = ecarts.reduce((a, b) => (Math.abs(b) < Math.abs(a) ? b : a));
        touche(Math.abs(ecart) < 0.03 ? '' : ecart > 0 ? 'ArrowLeft' : 'ArrowRight');
        await new Promise(requestAnimationFrame);
      }
      touche('');
    });
  }
  expect(await visible(id), id).toBe(true);
}

/** Plays steps until the arrival panel opens; returns the time that the run must then have. */
function descend(): Promise<number> {
  return jeu.page.evaluate(() => {
    const debut = Number(__M.state().elapsed);
    const panneau = document.getElementById('arrivalPanel')!;
    let n = 0;
    for (; panneau.style.display === 'none' && n < 60 * 300; n++) __M.step(1);
    return debut + n / 60;
  });
}

beforeAll(async () => {
  jeu = await ouvreJeu();
  await nouvellePartie(jeu.page);
});
afterAll(() => jeu?.ferme());

test('four slopes, one after the other, each with the time that its steps add up to', async () => {
  const { keyboard } = jeu.page;
  const restants = new Set(['Zuvuriz', 'Davoriz', 'Vodar', 'Vodivi']);
  while (restants.size > 0) {
    expect(await distance()).toBeLessThan(5);
    // Only the first arch asks: after a timed descent the next one is timed too.
    if (restants.size === 4) {
      await rideJusqua('raceAgain');
      await keyboard.press('Enter');
    }
    await rideJusqua('timer');
    if (restants.size === 1) {
      // To ride the same slope again one only has to say yes.
      await keyboard.press('Escape');
      await jeu.page.click('[data-act=carte]');
      expect(await texteDe('#carteListe .sel')).toContain([...restants][0]);
      await keyboard.press('Escape');
      await keyboard.press('Escape');
    }
    const secondes = await descend();
    // Still held, the key repeats: it must not choose in the panel.
    await keyboard.down('ArrowUp');
    await keyboard.up('ArrowUp');
    expect(await texteDe('#arrivalPanel .sel')).toBe('Retour au sommet');

    const [m, s] = (await texte('pdChrono')).replace(',', '.').split(':').map(Number);
    expect(Math.abs(m * 60 + s - secondes)).toBeLessThan(0.15);
    const titre = await texte('pdTitle');
    const versant = [...restants].find((nom) => titre.includes(nom));
    expect(restants.delete(versant ?? titre)).toBe(true);
    const [suivant] = restants;
    if (suivant) await jeu.page.locator('.pdPiste', { hasText: suivant }).click();
    else await keyboard.press('Enter');
    await encrePartie();
  }
});

test('beside the arches nothing is timed, and R goes back to the summit', async () => {
  const { page } = jeu;
  await page.evaluate(() => __M.setYaw(45));
  await page.keyboard.down('ArrowUp');
  await page.waitForTimeout(300);
  await descend();
  await page.keyboard.up('ArrowUp');
  expect(await texte('pdTitle')).toMatch(/^Arrivée à /);
  for (const id of ['pdChrono', 'pdClassement', 'pdRefaire']) expect(await visible(id)).toBe(false);
  await page.keyboard.press('r');
  await encrePartie();
  expect(await distance()).toBe(0);
});

test('with slow images and a key held, all that isn’t the picture still gets its turn', async () => {
  const { page } = jeu;
  await page.evaluate(() => {
    const vraie = requestAnimationFrame;
    const lente = (fait: FrameRequestCallback) =>
      vraie((temps) => {
        for (const fin = performance.now() + 120; performance.now() < fin; );
        fait(temps);
      });
    const compte = {
      tours: 0,
      rend: () => Object.assign(window, { requestAnimationFrame: vraie }),
    };
    setInterval(() => compte.tours++, 100);
    Object.assign(window, { requestAnimationFrame: lente, compte });
  });
  // Held, a key repeats.
  for (const fin = Date.now() + 4000; Date.now() < fin; ) await page.keyboard.down('ArrowUp');
  const tours = await page.evaluate(() => {
    const { compte } = window as unknown as { compte: { tours: number; rend(): void } };
    compte.rend();
    return compte.tours;
  });
  await page.keyboard.up('ArrowUp');
  expect(tours).toBeGreaterThan(8);
});

test('nothing was thrown on the way, and nothing failed in silence', async () => {
  expect(jeu.plaintes.filter((p) => p.startsWith('pageerror') || p.includes('🔇'))).toEqual([]);
});
