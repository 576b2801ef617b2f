/*
 * Tables of cases for the window's three rules: keys refused outright, keys kept from the browser,
 * and addresses that the page may move to. Each row is a plain call with no window behind it, so a
 * new rule needs only a new row.
 */
import { expect, test } from 'vitest';
import { navigationPermise, toucheDuNavigateur, toucheRefusee } from './regles';

test.each([
  [{ key: 'F12' }, true],
  [{ key: 'F12', shift: true }, true],
  [{ key: 'I', shift: true, control: true }, true],
  [{ key: 'j', shift: true, control: true }, true],
  [{ key: 'C', shift: true, meta: true }, true],
  [{ key: 'i', control: true }, false],
  [{ key: 'c', shift: true }, false],
  [{ key: 'F11' }, false],
])('%j refused: %s', (frappe, refus) => {
  expect(toucheRefusee(frappe)).toBe(refus);
});

// Ctrl+Alt+@ passes in a field because it writes a character; Alt+D writes none that is spared, so
// it is kept in both states.
test.each([
  // Keys, then whether the browser loses them during play and while a name is typed.
  [{ key: 'Escape', shift: true }, true, true],
  [{ key: 'Escape' }, false, false],
  [{ key: 'F5' }, true, true],
  [{ key: 'F4', alt: true }, false, false],
  [{ key: 'r', control: true }, true, true],
  [{ key: 'R', control: true, shift: true }, true, true],
  [{ key: 'w', control: true }, true, true],
  [{ key: 'q', meta: true }, false, false],
  [{ key: 'w', meta: true }, true, true],
  [{ key: 'BrowserRefresh' }, true, true],
  [{ key: 'Tab' }, true, true],
  [{ key: 'Tab', shift: true }, true, true],
  [{ key: 'ArrowLeft', shift: true }, false, false],
  [{ key: 'f' }, false, false],
  [{ key: 'v', control: true }, true, false],
  [{ key: '@', control: true, alt: true }, true, false],
  [{ key: 'd', alt: true }, true, true],
])('%j kept from the browser in play: %s, in a field: %s', (frappe, enJeu, enChamp) => {
  expect([toucheDuNavigateur(frappe, false), toucheDuNavigateur(frappe, true)]).toEqual([
    enJeu,
    enChamp,
  ]);
});

// An empty address must give false, not throw.
test.each([
  ['crivane://game/index.html', true],
  ['https://game.crivane.invalid/index.html', true],
  ['https://exemple.fr/', false],
  ['crivane://autre/', false],
  ['file:///etc/hosts', false],
  ['javascript:alert(1)', false],
  ['', false],
])('navigation to %s: %s', (adresse, permise) => {
  expect(navigationPermise(adresse)).toBe(permise);
});
