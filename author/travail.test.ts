/*
 * Checks that leaving the page is held up while at least one tool has unsaved work, with a bare
 * event target in place of the window.
 */
import { expect, test, vi } from 'vitest';

const page = new EventTarget();
vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page));

import { nonEnregistre } from './travail';

/** Does the page go without a question? */
const part = (): boolean => page.dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('the page asks until each tool has saved', () => {
  expect(part()).toBe(true);
  nonEnregistre('roche', true);
  // Said twice, yet one false below clears it: tools are kept in a set, not counted.
  nonEnregistre('roche', true);
  nonEnregistre('montagne', true);
  expect(part()).toBe(false);
  nonEnregistre('roche', false);
  expect(part()).toBe(false);
  nonEnregistre('montagne', false);
  expect(part()).toBe(true);
});
