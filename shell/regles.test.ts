import { expect, test } from 'vitest';
import { navigationPermise, toucheRefusee } from './regles';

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
