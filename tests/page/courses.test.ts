// A race in the real page: its start asks, the clock runs, the finish shows and keeps the result, and
// the ghost rides along the second time. Simulation steps shorten the way.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { compte, lisCompteurs } from '../outils/compteurs';
import { type Jeu, ouvreJeu } from '../outils/page';
import { COURSES, type ConsoleJeu, nouvellePartie } from '../outils/partie';

declare const __M: ConsoleJeu;

const NOM = 'Le pumptrack';
const course = COURSES.find((c) => c.nom === NOM)!;

let jeu: Jeu;
beforeAll(async () => {
  jeu = await ouvreJeu({ avant: compte });
  await nouvellePartie(jeu.page);
});
afterAll(() => jeu?.ferme());

const texte = (selecteur: string) => jeu.page.locator(selecteur).innerText();

/** Shader programs linked so far. */
const liens = async () => (await lisCompteurs(jeu.page)).liens;

/** Rides down the middle of the race's way until a window opens, or for so many images. */
async function ride(images = 1000): Promise<void> {
  const voie = [
    ...course.chemins![0].map(([x, z]) => [x, z]),
    course.arrivee.map((m, k) => m + 60 * course.dirA[k]),
  ];
  // A sled that was set down before a gate waits for a key.
  await jeu.page.keyboard.down('ArrowUp');
  await jeu.page.evaluate(
    async ([voie, images]) => {
      const fenetre = document.getElementById('raceAgain')!;
      for (let n = 0; fenetre.style.display === 'none' && n < images; n++) {
        const { rx, rz } = __M.brut();
        const [x, z] = [(rx - 0.5) * 5000, (rz - 0.5) * 5000];
        const loin = voie.map(([vx, vz]) => Math.hypot(vx - x, vz - z));
        // Three points, or 15 m, ahead.
        const k = Math.min(voie.length - 1, loin.indexOf(Math.min(...loin)) + 3);
        __M.setYaw((Math.atan2(voie[k][0] - x, voie[k][1] - z) * 180) / Math.PI);
        __M.step(8);
        await new Promise(requestAnimationFrame);
      }
    },
    [voie, images] as const,
  );
  await jeu.page.keyboard.up('ArrowUp');
}

test('question, race, result, and again against the ghost', async () => {
  const { page } = jeu;
  await page.evaluate(
    ([x, z]) => __M.tp(0.5 + x / 5000, 0.5 + z / 5000),
    course.depart.map((m, k) => m - 10 * course.dirD[k]),
  );
  await ride();
  expect(await texte('#raTitre')).toMatch(/pumptrack/i);
  await page.keyboard.press('Enter');
  expect(await page.locator('#raceAgain').isVisible()).toBe(false);

  const { liens: avant, liensAilleurs: confettis } = await lisCompteurs(page);
  expect(confettis).toBeGreaterThan(0);
  await ride(60);
  expect(await texte('.crNom')).toBe(NOM);
  expect(await liens()).toBe(avant);
  await ride();
  expect(await texte('#raTemps')).toMatch(/premier temps\s!/);
  expect(await texte('#raTemps')).toMatch(/SLALOM .*\/\d/);
  expect(await page.locator('.raAutre').count()).toBe(COURSES.length - 1);
  const garde = await page.evaluate(
    (nom) => ({
      ms: JSON.parse(localStorage.getItem('crivane.coursesRecords')!)[nom],
      pts: JSON.parse(localStorage.getItem('crivane.coursesFantomes')!)[nom].pts.length,
    }),
    NOM,
  );
  expect(garde.ms).toBeGreaterThan(0);
  expect(garde.pts).toBeGreaterThan(200);
  // A first time is a record, whose confetti were made ready during the loading.
  await page.locator('#confettiFx').waitFor();
  await page.waitForTimeout(800);
  expect((await lisCompteurs(page)).liensAilleurs).toBe(confettis);

  // From here on only the ghost is new.
  const sansFantome = await liens();
  await page.keyboard.press('Enter');
  await page.locator('#confettiFx').waitFor({ state: 'hidden' });
  await ride(20);
  expect(await texte('#progGhostEcart')).toMatch(/^[+−]\d+,\d s$/);
  expect(await liens()).toBe(sansFantome);
  await page.keyboard.press('r');
  await page.locator('#timer').waitFor({ state: 'hidden' });
  expect(await page.locator('#slalomHud').isVisible()).toBe(false);
  expect(jeu.plaintes.filter((p) => p.startsWith('pageerror') || p.includes('🔇'))).toEqual([]);
});
