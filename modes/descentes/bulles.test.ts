/*
 * Runs exchanges of speech bubbles on fake timers and a mock page, then reads the texts in the
 * column. Tests advance the clock past a line's moment and compare what is shown. The column, its
 * busy flag and the storage map outlive a test, so the order of tests can matter.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { etatJeu } from '../../etat/etat-jeu';
import { firstPlayHello, npcBox, npcExchange, npcExchangeRudo, npcTais, reponseA } from './bulles';

/** As much of a page as bubbles need. */
class Element {
  children: Element[] = [];
  dataset = {};
  classes = new Set<string>();
  classList = {
    add: (c: string) => this.classes.add(c),
    remove: (c: string) => this.classes.delete(c),
  };
  textContent = '';
  append(...enfants: Element[]): void {
    this.children.push(...enfants);
  }
  replaceChildren(): void {
    this.children = [];
  }
  get texte(): string {
    // Plain strings are appended as children too and have no `texte`, so they stand for
    // themselves.
    return this.textContent + this.children.map((e) => e.texte ?? e).join('');
  }
}

/**
 * Never emptied: once the welcome is marked as seen, it stays so for later tests.
 */
const magasin = new Map<string, string>();
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('requestAnimationFrame', (f: () => void) => f());
  vi.stubGlobal('navigator', { getGamepads: () => [] });
  vi.stubGlobal('localStorage', {
    getItem: (cle: string) => magasin.get(cle) ?? null,
    setItem: (cle: string, texte: string) => magasin.set(cle, texte),
  });
  vi.stubGlobal('document', {
    body: new Element(),
    createElement: () => new Element(),
    querySelectorAll: () => [],
  });
});
afterEach(() => {
  // A test may end in mid-exchange; without this the next one would be refused as busy.
  npcTais();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const dit = (): string[] => [...(npcBox().children as unknown as Element[])].map((b) => b.texte);

test('one exchange at a time, and none after it for those who were not heard', () => {
  npcExchangeRudo();
  npcExchange('pellan');
  vi.advanceTimersByTime(1000);
  expect(dit()).toEqual(['Yo Rudo\u00a0!', 'Ça va Tobrik\u00a0! T’as pas vu Vesko\u00a0?']);
  // Had Pellan been queued, he would start at 6700 ms and stay until 11800, so an empty column at
  // 11000 shows he was dropped.
  vi.advanceTimersByTime(10_000);
  expect(dit()).toEqual([]);
});

test('whoever is cut short says no more, and another may speak at once', () => {
  npcExchangeRudo();
  vi.advanceTimersByTime(100);
  npcTais();
  expect(dit()).toEqual([]);
  npcExchange('mavine');
  // Rudo's cut lines would fall due 900 and 2300 ms from here, within this wait.
  vi.advanceTimersByTime(2500);
  expect(dit()).toHaveLength(2);
  expect(dit().join()).not.toMatch(/Hawaï|Vesko|Merci Tobrik/);
});

test('nobody speaks or leaves while the game is paused, and all go on after it', () => {
  npcExchange('pellan');
  vi.advanceTimersByTime(500);
  etatJeu.paused = true;
  vi.advanceTimersByTime(60_000);
  expect(dit()).toHaveLength(1);
  etatJeu.paused = false;
  // The reply was due at 900 ms and 500 had passed, so 400 remain after the pause.
  vi.advanceTimersByTime(600);
  expect(dit()).toHaveLength(2);
  vi.advanceTimersByTime(3000);
  expect(dit()).toHaveLength(2);
  vi.advanceTimersByTime(2000);
  expect(dit()).toEqual([]);
});

test('the welcome waits until nobody speaks, then comes once for ever', () => {
  npcExchangeRudo();
  firstPlayHello();
  // The refused welcome must not be marked as seen, or the next call would stay silent.
  vi.advanceTimersByTime(8000);
  firstPlayHello();
  vi.advanceTimersByTime(1600);
  expect(dit()[0]).toMatch(/^Pompe bien Tobrik/);
  expect(dit()[1]).toMatch(/les boosts\u00a0Maj$/);
  vi.advanceTimersByTime(8000);
  firstPlayHello();
  vi.advanceTimersByTime(100);
  expect(dit()).toEqual([]);
});

// Replies may be drawn at random, so the patterns check only the name and that no `{n}` is left.
test.each([
  ['pellan', 'Do a kickflip Tobrik\u00a0!', /^Switch tré\u00a0!$/],
  ['mavine', 'Do a kickflip Tobrik\u00a0!', /^Switch tré\u00a0!$/],
  ['mavine', 'Salut Tobrik\u00a0!', /^Salut Mavine$/],
  ['pellan', 'Salut Tobrik\u00a0!', /^[^{}]+ Pellan\u00a0!$/],
  ['vesko', 'À demain Tobrik\u00a0!', /^[^{}]+ vesko\u00a0!$/],
])('%s says "%s"', (qui, salut, attendu) => {
  expect(reponseA(qui, salut)).toMatch(attendu);
});
