/*
 * Drives the quality controller with invented image times, a fixed clock and a store in memory,
 * then reads the level, the pace and what was remembered. `roule` feeds a steady rate whatever the
 * level, while `surEcran` lets the level change the cost of an image, so that the controller's
 * choices act back on what it measures. The lengths of the rides follow from 2.5 seconds of
 * warm-up after each change and windows of 2.5 seconds.
 */
import { expect, test, vi } from 'vitest';
import { CLE_QUALITE_AUTO, creeQualiteAuto, profilAuto } from './qualite-auto';

const BASE = { resolution: 1, ombres: 1 };
const JOUR = 24 * 3600 * 1000;

function monte(memoire: unknown = null, leger = false) {
  const stocke = new Map([[CLE_QUALITE_AUTO, JSON.stringify(memoire)]]);
  const applique = vi.fn();
  const q = creeQualiteAuto({
    base: BASE,
    signature: 'ecran',
    leger,
    stockage: { getItem: (c) => stocke.get(c) ?? null, setItem: (c, v) => void stocke.set(c, v) },
    applique,
    // The clock stands still at day 100, so a memory dated `99 * JOUR` is one day old.
    maintenant: () => 100 * JOUR,
  });
  let t = 0;
  /** Rides for `s` seconds at `fps` images a second. */
  const roule = (s: number, fps: number) => {
    // `t` lives on between calls, so two rides in a row join without a gap and a half-filled
    // window carries over.
    for (let fin = t + s * 1000; t < fin; ) q.note((t += 1000 / fps), true);
  };
  return {
    q,
    applique,
    roule,
    niveau: () => q.etat().niveau,
    memoire: () => stocke.get(CLE_QUALITE_AUTO),
  };
}

test('a fast machine keeps everything and remembers it', () => {
  const m = monte();
  m.roule(60, 60);
  expect(m.q.etat()).toMatchObject({ niveau: 0, changements: 0, confirme: true });
  expect(JSON.parse(m.memoire()!)).toMatchObject({ signature: 'ecran', niveau: 0 });
});

test('two slow windows in a row cost a step, one alone nothing, a collapse a step at once', () => {
  const m = monte();
  // Images of 20 ms: 2.5 s of warm-up and one window of 125 images fit into 5.2 s. The next 2.6 s
  // complete the second slow window.
  m.roule(5.2, 50);
  expect(m.niveau()).toBe(0);
  m.roule(2.6, 50);
  expect(m.niveau()).toBe(1);
  expect(m.applique).toHaveBeenLastCalledWith({ resolution: 0.85, ombres: 1, flocons: 1 });
  // 30 images a second lie below the 35 that count as a collapse, so one window is enough.
  m.roule(5.2, 30);
  expect(m.niveau()).toBe(2);
});

test('after 30 smooth seconds a step up is tried; one slow window ends the try for 2 minutes', () => {
  const m = monte({ signature: 'ecran', niveau: 1, date: 99 * JOUR, rythme: 60 });
  expect(m.niveau()).toBe(1);
  // 2.5 s of warm-up and twelve smooth windows make 32.5 s, so the try starts just before the end.
  m.roule(34, 60);
  expect(m.niveau()).toBe(0);
  m.roule(5.2, 50);
  expect(m.niveau()).toBe(1);
  // The lock runs down only with measured images, not in warm-up. These 100 s leave some of its
  // 120 s; the next ride uses up the rest.
  m.roule(100, 60);
  expect(m.niveau()).toBe(1);
  m.roule(60, 60);
  expect(m.niveau()).toBe(0);
});

/** Rides for `s` seconds on a screen of `hz`, with a card that takes `couts[level]` ms for an image. */
function surEcran(m: ReturnType<typeof monte>, s: number, hz: number, couts: number[]): void {
  const vue = 1000 / hz;
  let pret = 0;
  for (let t = vue, n = 1; t < s * 1000; n++) {
    // The card works one image ahead; each shows when the screen next looks.
    pret = Math.max(pret, t - vue) + couts[m.niveau()];
    // At 60 Hz and 22 ms an image, work ends at 22, 44, 66 and 88 ms and shows at 33.3, 50, 66.7
    // and 100. The 0.01 keeps a rounding error from costing a whole refresh.
    t = Math.max(t + vue, Math.ceil(pret / vue - 0.01) * vue);
    // Now and then one comes late.
    if (n % 60 === 0) t += vue;
    m.q.note(t, true);
  }
}

const FORTE = [5, 4, 3, 3, 2];
const MOYENNE = [26, 22, 14, 11, 9];
const FAIBLE = [70, 58, 45, 37, 33];

// On 50 Hz the middling card reaches 20 ms on levels 2, 3 and 4, but takes longer on 0 and 1. It
// goes down to 4, finds that no faster than 2, and returns there with a pace of 50. The weak card
// gets faster down to level 4 and stays, its pace still 60. Above 60 Hz the pace is held at 60.
test.each([
  [30, 'a strong card', FORTE, 0, 30],
  [40, 'a strong card', FORTE, 0, 40],
  [48, 'a strong card', FORTE, 0, 48],
  [50, 'a strong card', FORTE, 0, 50],
  [60, 'a strong card', FORTE, 0, 60],
  [144, 'a strong card', FORTE, 0, 60],
  [50, 'a middling card', MOYENNE, 2, 50],
  [60, 'a middling card', MOYENNE, 2, 60],
  [144, 'a middling card', MOYENNE, 2, 60],
  [50, 'a weak card', FAIBLE, 4, 60],
  [60, 'a weak card', FAIBLE, 4, 60],
])('a screen of %i Hz and %s', (hz, _carte, couts, niveau, rythme) => {
  const m = monte();
  surEcran(m, 45, hz, couts);
  expect(m.niveau()).toBe(niveau);
  const retenu = JSON.parse(m.memoire()!);
  expect(retenu).toMatchObject({ niveau, rythme: expect.closeTo(rythme, 0) });
  // The next start knows, and stays.
  const suivant = monte(retenu);
  // 25 s end before the 30 smooth seconds after which a finer level would be tried.
  surEcran(suivant, 25, hz, couts);
  expect(suivant.q.etat()).toMatchObject({ niveau, changements: 0 });
});

test('a screen that shows more than was thought is judged as any other', () => {
  const m = monte({ signature: 'ecran', niveau: 0, date: 99 * JOUR, rythme: 30 });
  m.roule(6, 60);
  // The first ride has raised the pace from 30 to 60. At a pace of 30, 45 images a second would
  // count as 90 and pass as smooth.
  m.roule(8, 45);
  expect(m.niveau()).toBe(1);
});

test('a pace found under light settings doesn’t judge finer ones, and is known when they return', () => {
  const m = monte();
  m.q.base({ resolution: 0.55, ombres: -1 });
  m.q.redimensionne('leger');
  m.roule(45, 40);
  expect(m.q.etat()).toMatchObject({ niveau: 0, confirme: true, rythme: expect.closeTo(40, 0) });
  m.q.base(BASE);
  m.q.redimensionne('ecran');
  m.roule(8, 40);
  expect(m.niveau()).toBe(1);
  // `base` comes first because it resets the pace to 60; called after `redimensionne`, it would
  // wipe out the restored 40. The memory for 'leger' is still there, as nothing was confirmed
  // under 'ecran'.
  m.q.base({ resolution: 0.55, ombres: -1 });
  m.q.redimensionne('leger');
  expect(m.q.etat()).toMatchObject({ niveau: 0, rythme: expect.closeTo(40, 0) });
});

test('a card that is as slow in full screen as it was on finer levels in a window isn’t a slow screen', () => {
  const m = monte();
  surEcran(m, 45, 60, MOYENNE);
  // This forgets the image lengths noted for levels 0 and 1 in the window. If they stayed, the 33
  // ms of level 4 would seem no faster than level 0, and the controller would go back there with a
  // pace of 30.
  m.q.redimensionne('plein');
  surEcran(m, 45, 60, FAIBLE);
  expect(m.q.etat()).toMatchObject({ niveau: 4, changements: 4, rythme: 60 });
});

test('who begins in a window and rides in full screen gets what was found for full screen', () => {
  const m = monte({ signature: 'plein', niveau: 2, date: 99 * JOUR, rythme: 60 });
  expect(m.niveau()).toBe(0);
  m.q.redimensionne('plein');
  expect(m.q.etat()).toMatchObject({ niveau: 2, confirme: true });
  expect(m.applique).toHaveBeenLastCalledWith(profilAuto(2, BASE));
  m.q.redimensionne('autre');
  expect(m.q.etat()).toMatchObject({ niveau: 2, confirme: false });
});

test('three images in a row of more than a second cost a step, scattered stalls nothing', () => {
  const m = monte();
  for (let i = 0; i < 4; i++) {
    // Two images of 1111 ms, then smooth ones that set the count of stalls back to zero. One
    // second is also too short to end the warm-up, so no window is judged.
    m.roule(2.2, 0.9);
    m.roule(1, 60);
  }
  expect(m.niveau()).toBe(0);
  m.roule(3.3, 0.9);
  expect(m.niveau()).toBe(1);
  m.roule(100, 0.5);
  expect(m.niveau()).toBe(4);
});

test('without a card the lightest picture comes first, and a better one once all runs smoothly', () => {
  const m = monte(null, true);
  expect(m.applique).toHaveBeenLastCalledWith({ resolution: 0.55, ombres: -1, flocons: 0.45 });
  m.roule(34, 60);
  expect(m.niveau()).toBe(3);
  expect(monte({ signature: 'ecran', niveau: 1, date: 99 * JOUR, rythme: 60 }, true).niveau()).toBe(
    1,
  );
});

// Limits worth noting: exactly seven days is already too old, and the last level is 4. A missing
// date gives an age of NaN, which fails both comparisons.
test.each([
  ['another screen', { signature: 'autre', niveau: 2, date: 99 * JOUR, rythme: 60 }],
  ['half a level', { signature: 'ecran', niveau: 1.5, date: 99 * JOUR, rythme: 60 }],
  ['an unknown level', { signature: 'ecran', niveau: 5, date: 99 * JOUR, rythme: 60 }],
  ['a week ago', { signature: 'ecran', niveau: 2, date: 93 * JOUR, rythme: 60 }],
  ['tomorrow', { signature: 'ecran', niveau: 2, date: 101 * JOUR, rythme: 60 }],
  ['no date', { signature: 'ecran', niveau: 2, rythme: 60 }],
  ['no pace', { signature: 'ecran', niveau: 4, date: 99 * JOUR }],
  ['a text', 'rien'],
])('a memory of %s is ignored', (_nom, memoire) => {
  expect(monte(memoire).niveau()).toBe(0);
});

test('the player’s own choices are caps', () => {
  const legere = { resolution: 0.7, ombres: 2 };
  expect(profilAuto(1, legere)).toEqual({ ...legere, flocons: 1 });
  expect(profilAuto(4, legere)).toEqual({ resolution: 0.55, ombres: -1, flocons: 0.45 });
  // -1 needs its own case: the larger of -1 and 0 would be 0 and switch the shadows on again.
  expect(profilAuto(0, { resolution: 1, ombres: -1 }).ombres).toBe(-1);
});
