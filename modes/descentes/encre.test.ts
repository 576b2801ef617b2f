// The ink wipe on a page whose animations never report their end, as in a hidden window.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { etatJeu } from '../../etat/etat-jeu';
import { gelPendantEncre, inkToSummit } from './encre';

const classes = new Set<string>();

beforeEach(() => {
  vi.useFakeTimers();
  classes.clear();
  // The listeners do nothing, so animationend never arrives and each animation stage ends through
  // its 950 ms timer.
  const bande = { style: {}, offsetWidth: 1, addEventListener() {}, removeEventListener() {} };
  const couche = {
    querySelector: () => bande,
    classList: {
      add: (...noms: string[]) => noms.forEach((n) => void classes.add(n)),
      remove: (...noms: string[]) => noms.forEach((n) => void classes.delete(n)),
      contains: (nom: string) => classes.has(nom),
    },
  };
  // sizeInkLayer asks for the strip with a selector that contains a space; couches asks for the
  // layer without one.
  vi.stubGlobal('document', { querySelector: (s: string) => (s.includes(' ') ? bande : couche) });
  vi.stubGlobal('innerWidth', 1600);
  vi.stubGlobal('innerHeight', 900);
  // Images follow the fake clock: two of them take 32 ms, well before the 100 ms fallback.
  vi.stubGlobal('requestAnimationFrame', (f: () => void) => setTimeout(f, 16));
});

// Pending wipes must finish first, because inkBusy outlives a test and their last stages still
// need the stubbed requestAnimationFrame.
afterEach(() => {
  vi.runAllTimers();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// Full ink comes at 950 ms, the closing starts at 982 and ends at 1932. The checks at 1000 and
// 2100 ms lie on either side of that end, below the 3000 ms limit of the freeze.
test('the world changes once, unseen, and the game waits until the ink has gone', () => {
  const change = vi.fn(() => expect([...classes]).toContain('visible'));
  inkToSummit(change);
  expect(change).not.toHaveBeenCalled();
  expect(gelPendantEncre()).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(change).toHaveBeenCalledOnce();
  expect(gelPendantEncre()).toBe(true);
  vi.advanceTimersByTime(1100);
  expect(change).toHaveBeenCalledOnce();
  expect(gelPendantEncre()).toBe(false);
  expect(etatJeu).toMatchObject({ inkBusy: false, inkCameraFige: false });
  expect(classes.size).toBe(0);
});

test('a second move during a wipe is made at once, the first still under the ink', () => {
  const ordre: number[] = [];
  inkToSummit(() => ordre.push(1));
  inkToSummit(() => ordre.push(2));
  expect(ordre).toEqual([2]);
  vi.runAllTimers();
  expect(ordre).toEqual([2, 1]);
});

test('the camera is held while the ink withdraws, unless the rider is moved again', () => {
  inkToSummit(() => {});
  // 1100 ms falls within the closing stage, where a further move releases the camera but leaves
  // inkBusy set.
  vi.advanceTimersByTime(1100);
  expect(etatJeu.inkCameraFige).toBe(true);
  inkToSummit(() => {});
  expect(etatJeu.inkCameraFige).toBe(false);
  expect(gelPendantEncre()).toBe(true);
});

test('a wipe that lost its layer is over, and the next one runs', () => {
  // With 'visible' gone, retireEncre finishes at 982 ms without waiting for a closing animation.
  inkToSummit(() => classes.clear());
  vi.advanceTimersByTime(1100);
  expect(etatJeu.inkBusy).toBe(false);
  inkToSummit(() => {});
  expect(classes.has('opening')).toBe(true);
});

// The error is caught around the move alone, so the later stages still run.
test('a move that fails leaves neither ink nor a frozen game', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  inkToSummit(() => {
    throw new Error('essai');
  });
  vi.runAllTimers();
  expect(gelPendantEncre()).toBe(false);
  expect(classes.size).toBe(0);
});
