// Down each of the four slopes, from the title to the arrival panel and back up, as a player
// rides: by keys. Simulation steps only shorten the way.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Jeu, ouvreJeu } from '../outils/page';

interface Console {
  step(n: number): void;
  state(): { distM: number; kmh: number };
  silences(): unknown;
}

let jeu: Jeu;

/** Waits until the page says yes; `quoi` names what never came. */
async function attend(quoi: string, vrai: () => boolean): Promise<void> {
  await jeu.page.waitForFunction(vrai, null, { timeout: 60_000 }).catch(() => {
    throw new Error(`${quoi} : jamais vu`);
  });
}

const texte = (id: string) => jeu.page.locator(`#${id}`).innerText();
const visible = (id: string) => jeu.page.locator(`#${id}`).isVisible();
const distance = () =>
  jeu.page.evaluate(() => (globalThis as unknown as { __M: Console }).__M.state().distM);

/** Plays steps until the panel opens; returns how many. */
function descend(): Promise<number> {
  return jeu.page.evaluate(() => {
    const { __M } = globalThis as unknown as { __M: Console };
    const panneau = document.getElementById('arrivalPanel')!;
    let n = 0;
    while (panneau.style.display === 'none' && n < 60 * 300) {
      __M.step(1);
      n++;
    }
    return n;
  });
}

beforeAll(async () => {
  jeu = await ouvreJeu();
  await attend('titre', () => !!document.getElementById('titlePlay')?.checkVisibility());
  await jeu.page.locator('#loadingOverlay.is-hidden').waitFor({ state: 'attached' });
  await jeu.page.keyboard.press('Enter');
  await attend('sommet', () => !document.getElementById('title')?.checkVisibility());
});
afterAll(() => jeu?.ferme());

test('four slopes, one after the other', async () => {
  const { keyboard } = jeu.page;
  const versants: string[] = [];
  for (let i = 0; i < 4; i++) {
    expect(await distance()).toBeLessThan(5);
    await keyboard.down('ArrowUp');
    if (i === 0) {
      await attend('question', () => !!document.getElementById('raceAgain')?.checkVisibility());
      await keyboard.press('Enter');
    }
    await attend('chrono', () => !!document.getElementById('timer')?.textContent);
    const pas = await descend();
    await keyboard.up('ArrowUp');
    const [minutes, secondes] = (await texte('pdChrono')).split(':').map(Number);
    console.log(await texte('arrivalPanel'), pas / 60, minutes * 60 + secondes);
    versants.push((await texte('pdTitle')).match(/Arrivée à (\w+)/)?.[1] ?? '');
    const suivant = ['Zuvuriz', 'Davoriz', 'Vodar', 'Vodivi'].find((v) => !versants.includes(v));
    if (suivant) await jeu.page.locator('.pdPiste', { hasText: suivant }).click();
    else await keyboard.press('Enter');
    await attend('encre', () => !document.querySelector('.cd-transition-layer.visible'));
  }
  expect(new Set(versants).size).toBe(4);
});
