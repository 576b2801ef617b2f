/*
 * Sends fake key events through the real shortcut handlers and watches who receives them: the
 * front screen, the screen beneath, the game's own keys or the record of held keys. The handlers
 * are installed once on a stubbed `window`, so the stub has to stand before `raccourcisInstalle`
 * runs. Each test then starts from the same two screens, but `keys` carries over from one test to
 * the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * `vi.mock` is lifted above the imports, so the spy its factory returns must be created through
 * `vi.hoisted` to exist by then.
 */
const toggleFullscreen = vi.hoisted(() => vi.fn());
vi.mock('../camera/camera-suivi', () => ({ introAbrege() {} }));
vi.mock('../modes/descentes/relance', () => ({ instantRestart() {} }));
vi.mock('../ui/ecrans/reglages', () => ({ toggleFullscreen }));

import { raccourcisInstalle } from '../ui/ecrans/raccourcis';
import { type Ecran, ecransPose } from './devant';
import { keys } from './touches';

/** A window over the game: Escape closes it, and the game hears what it leaves. */
let ouverte = true;
const entendues: string[] = [];
const fenetre: Ecran = {
  ouvert: () => ouverte,
  touche(e) {
    if (e.code !== 'Escape') return false;
    ouverte = false;
    return true;
  },
};
const jeu: Ecran = {
  ouvert: () => true,
  // `push` returns the new length, at least 1, so this notes the key and answers false: the key is
  // left for others.
  touche: (e) => entendues.push(e.code) < 0,
};

const ecoutes: Record<string, (e: object) => void> = {};
vi.stubGlobal('window', {
  addEventListener: (type: string, f: (e: object) => void) => {
    ecoutes[type] = f;
  },
});
raccourcisInstalle();

const presse = (code: string, balise = 'BODY') =>
  ecoutes.keydown({
    code,
    key: code,
    target: { tagName: balise },
    preventDefault() {},
    stopImmediatePropagation() {},
  });

beforeEach(() => {
  ouverte = true;
  // Emptied in place, because `jeu` keeps writing to this same array.
  entendues.length = 0;
  toggleFullscreen.mockClear();
  ecransPose([fenetre, jeu]);
});

test('the key that closes a window does not reach what is beneath', () => {
  presse('Escape');
  expect(ouverte).toBe(false);
  expect(entendues).toEqual([]);
  expect(keys.Escape).toBeUndefined();
  presse('Escape');
  expect(entendues).toEqual(['Escape']);
});

// `jeu` is open too, but `ecranDevant` stops at the first open screen, so it is not asked.
test("what a window leaves goes to the game's own keys, not to the screen beneath", () => {
  presse('KeyF');
  expect(toggleFullscreen).toHaveBeenCalledTimes(1);
  expect(entendues).toEqual([]);
});

test('Cmd swallows the end of other keys: when it goes up, none counts as held', () => {
  ecransPose([]);
  presse('ArrowLeft');
  presse('KeyS');
  ecoutes.keyup({ code: 'KeyS', key: 's' });
  // An ordinary release writes false, while Meta deletes the entries, hence undefined below.
  expect([keys.ArrowLeft, keys.KeyS]).toEqual([true, false]);
  ecoutes.keyup({ code: 'MetaLeft', key: 'Meta' });
  expect(keys.ArrowLeft).toBeUndefined();
});

test('a name being written is heard by nobody but an on-screen keyboard', () => {
  presse('Escape', 'INPUT');
  presse('KeyF', 'INPUT');
  expect(ouverte).toBe(true);
  expect(toggleFullscreen).not.toHaveBeenCalled();
  // The copy keeps the same closures, so its Escape still changes `ouverte`.
  ecransPose([{ ...fenetre, ecritAussi: true }, jeu]);
  presse('Escape', 'INPUT');
  expect(ouverte).toBe(false);
});
