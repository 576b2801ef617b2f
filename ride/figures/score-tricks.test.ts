/*
 * Runs the trick chain and its counter on a made-up store and page, and checks score, record and
 * pop-up image by image. Tricks go in through trickAjoute, trickFerme or trickRepart banks them,
 * and trickHudMaj writes what the tests read from `page`. The modules load once, so their state
 * passes from test to test: beforeEach resets score and record but not the open chain, which a
 * test must not leave behind.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted above the imports, since scoreRecordHeritage reads the store while its module loads and
 * would miss the 500 otherwise.
 */
const stock = vi.hoisted(() => {
  const s = { record: '500' as string | null, plein: false };
  vi.stubGlobal('localStorage', {
    getItem: () => s.record,
    setItem(_cle: string, v: string) {
      if (s.plein) throw new Error('QuotaExceededError');
      s.record = v;
    },
    removeItem: () => (s.record = null),
  });
  return s;
});
const showSaveToast = vi.hoisted(() => vi.fn());
vi.mock('../../commun/message', () => ({ showSaveToast, crMsg: vi.fn() }));
vi.spyOn(console, 'log').mockImplementation(() => {});

/** As much of a page element as the counter touches. */
class Faux {
  classes = new Set<string>();
  hidden = true;
  textContent = '';
  classList = {
    add: (c: string) => void this.classes.add(c),
    remove: (c: string) => void this.classes.delete(c),
    contains: (c: string) => this.classes.has(c),
    toggle: (c: string, on: boolean) => void (on ? this.classes.add(c) : this.classes.delete(c)),
  };
  enfants: Faux[] = [];
  replaceChildren = (...e: Faux[]) => void (this.enfants = e);
  append() {}
}
const page: Record<string, Faux> = {};
vi.stubGlobal('document', {
  // Keeps one element per id: the counter looks its elements up once and holds on to them, so
  // tests must read those same objects.
  getElementById: (id: string) => (page[id] ??= new Faux()),
  createElement: () => new Faux(),
});

import { setCatchVoix } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite as e } from '../../etat/etat-luge';
import { croixRotation } from '../vol/rotation-verdict';
import {
  chaineInstalle,
  trickAjoute,
  trickCasse,
  trickFerme,
  trickRepart,
  trickSauveRecord,
} from './chaine-tricks';
import {
  scoreRecordCharge,
  scoreRecordHeritage,
  trickHudMaj,
  trickRecordEgal,
  trickRecordNeuf,
} from './score-tricks';

setCatchVoix(false);
const aSauver = vi.fn();
chaineInstalle({ aSauver });

/** Banks a chain of so many half-turns. */
function gagne(demi: number): void {
  trickAjoute({ type: 'rot', demi });
  trickFerme();
}

beforeEach(() => {
  stock.plein = false;
  Object.assign(etatJeu, { playing: true, paused: false });
  Object.assign(e, { score: 0, switchOn: 0 });
  // Needs `plein` off first, or the write would throw and the store would keep the record of the
  // last test.
  scoreRecordCharge(325);
  aSauver.mockClear();
});

test('the record of the store is that of games saved without one', () => {
  expect(scoreRecordHeritage).toBe(500);
  scoreRecordCharge(0);
  expect(stock.record).toBeNull();
});

test('only more than the record at the start of the descent is a new one', () => {
  gagne(1);
  expect([trickRecordNeuf(), trickRecordEgal()]).toEqual([false, false]);
  // The record at the start stays 325. One half-turn gives 100, two in one trick give 325, which
  // only equals it, and a further 100 makes 425.
  e.score = 0;
  gagne(2);
  expect([trickRecordNeuf(), trickRecordEgal(), aSauver.mock.calls.length]).toEqual([
    ...[false, true, 0],
  ]);
  gagne(1);
  expect(aSauver).toHaveBeenCalled();
  expect(trickSauveRecord()).toBe(true);
  // Saved on the way, it still is the news of this descent, and the old record of the next.
  expect([stock.record, trickRecordNeuf()]).toEqual(['425', true]);
  trickRepart();
  expect([e.score, trickRecordNeuf(), e.scoreRecordDebut]).toEqual([0, false, 425]);
});

test('what is open at the end of a descent is banked', () => {
  trickAjoute({ type: 'rot', demi: 3 });
  trickRepart();
  expect([stock.record, e.score]).toEqual(['647', 0]);
});

test('a record that cannot be stored is no record, and the player knows', () => {
  // setItem throws from here on, so the 647 points of this chain don't become the record.
  stock.plein = true;
  gagne(3);
  expect([trickSauveRecord(), e.scoreRecord]).toEqual([false, 325]);
  expect(showSaveToast).toHaveBeenCalledWith('Record de figures non enregistré', false);
});

test('the pop-up shows the open chain, then what was won for 2 s, at any image rate', () => {
  trickAjoute({ type: 'rot', demi: 2 });
  trickHudMaj(1 / 30);
  const { trickPop: pop, trickScore, trickBest } = page;
  expect([...pop.classes].sort()).toEqual(['encours', 'on']);
  expect(pop.enfants.map((l) => l.textContent)).toEqual(['360°', '+325', '']);
  // Has to be set before the chain is banked: (325 + 325) × 1.25 × 1.3 = 1056.25, shown as 1056.
  e.switchOn = 1;
  gagne(2);
  trickHudMaj(1 / 30);
  expect([...pop.classes]).toEqual(['on']);
  expect(pop.enfants[2].textContent).toBe('×1.25 · switch +30%');
  expect([trickScore.textContent, trickBest.textContent]).toEqual(['1056', 'record 1056']);
  // 59 images leave about 1/30 s of the 2 s, and the next one lasts 1/15 s, so rounding can't
  // decide the outcome.
  for (let i = 0; i < 59; i++) trickHudMaj(1 / 30);
  expect(pop.classes.has('on')).toBe(true);
  trickHudMaj(1 / 15);
  expect(pop.classes.has('on')).toBe(false);
});

test.each([
  ['a hit', trickCasse],
  ['a return to the summit', trickRepart],
])('%s takes the open chain off the screen', (_nom, fait) => {
  trickAjoute({ type: 'rot', demi: 2 });
  // These 15 s outlast the 2 s of a banked chain: an open one has infinite time left, from which
  // `dt` takes nothing.
  for (let i = 0; i < 900; i++) trickHudMaj(1 / 60);
  expect(page.trickPop.classes.has('on')).toBe(true);
  fait();
  trickHudMaj(1 / 60);
  expect(page.trickPop.classes.has('on')).toBe(false);
});

test('cross, pop-up and counter go when play stops', () => {
  croixRotation();
  gagne(2);
  trickHudMaj(1 / 60);
  const { trickPop, trickRate, trickHud } = page;
  const montres = () => [trickPop, trickRate].map((el) => el.classes.has('on'));
  expect([...montres(), trickHud.hidden]).toEqual([true, true, false]);
  // The pop-up has its full 2 s left, but without play `reste` returns 0 at once and removes the
  // class.
  etatJeu.playing = false;
  trickHudMaj(1 / 60);
  expect([...montres(), trickHud.hidden]).toEqual([false, false, true]);
});
