// What a ride sounds like, sample by sample.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { crete, type Son } from '../../atelier/sons/synthese';
import { claquements, type Ecoute, ecoute, litSon, niveau } from '../outils/ecoute';
import { type Jeu, ouvreJeu } from '../outils/page';
import { type ConsoleJeu, nouvellePartie } from '../outils/partie';

declare const __ecoute: Ecoute;
declare const __M: ConsoleJeu;

let jeu: Jeu;
let canaux: Son[];

beforeAll(async () => {
  jeu = await ouvreJeu({ avant: ecoute });
  await jeu.page.evaluate(() => Object.assign(globalThis, { __secondes: 12 }));
  await nouvellePartie(jeu.page);
  const son = await jeu.page.evaluate(async () => {
    /** Keys by the times at which they go down and up. */
    const touches: [code: string, de: number, a: number][] = [
      ['ArrowUp', 0, 12],
      // Short: a long turn takes the speed, and with it the sound of the next ones.
      ['ArrowLeft', 5, 5.4],
      ['ArrowRight', 5.8, 6.4],
      ['ArrowLeft', 6.8, 7.2],
      ['Space', 9, 9.1],
      ['Space', 10, 10.1],
    ];
    const tenues = new Set<string>();
    // An open slope: whoever hits something rides, and sounds, another way.
    const pose = (): void => {
      __M.tp(0.6915, 0.3393);
      __M.setYaw(130);
    };
    pose();
    // Sounds take the colour of a new place within some images: no ride begins with such a leap.
    for (let i = 0; i < 90; i++) await new Promise(requestAnimationFrame);
    pose();
    return __ecoute((t) => {
      for (const [code, de, a] of touches) {
        const cle = `${code}${de}`;
        const tenue = t >= de && t < a;
        if (tenue === tenues.has(cle)) continue;
        if (tenue) tenues.add(cle);
        else tenues.delete(cle);
        dispatchEvent(new KeyboardEvent(tenue ? 'keydown' : 'keyup', { code, bubbles: true }));
      }
    });
  });
  canaux = litSon(son);
});
afterAll(() => jeu?.ferme());

test('neither clipping nor clicks, also where the wind loops and where the game is paused', () => {
  for (const x of canaux) {
    expect(crete(x)).toBeLessThan(0.99);
    expect(claquements(x)).toEqual([]);
  }
});

test('the wind goes on where it loops', () => {
  for (const x of canaux) {
    expect(niveau(x, 2.9, 3.1)).toBeGreaterThan(niveau(x, 2, 4) - 5);
  }
});

test('the edge is heard in turns, and nothing in a pause', () => {
  for (const x of canaux) {
    expect(niveau(x, 5, 7.5, 3000)).toBeGreaterThan(niveau(x, 2, 4.9, 3000) + 6);
    expect(crete(x.slice(9.2 * 44_100, 9.9 * 44_100))).toBe(0);
    expect(niveau(x, 10.5, 12)).toBeGreaterThan(-60);
  }
});
