/*
 * Checks what a lost WebGL context sets off, without a real canvas or page: `window` and
 * `location` are stubs and a bare EventTarget receives the event. The cases differ in the page's
 * age, which decides whether a reload follows.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { etatJeu } from '../../etat/etat-jeu';
import { imagePerdueInstalle } from './image-perdue';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([
  ['after a ride', 300_000, 1],
  ['at every start', 20_000, 0],
])('a card that fails %s stops the ride', (_nom, age, departs) => {
  vi.useFakeTimers();
  const reload = vi.fn();
  const garde = vi.fn();
  vi.stubGlobal('location', { reload });
  vi.stubGlobal('window', { __crivaneBootGuard: garde });
  // The limit is 60000 ms: at 300000 one reload is planned, 4000 ms later, and at 20000 none.
  vi.spyOn(performance, 'now').mockReturnValue(age);
  const toile = new EventTarget() as HTMLCanvasElement;
  imagePerdueInstalle(toile);
  Object.assign(etatJeu, { playing: true, paused: false });

  toile.dispatchEvent(new Event('webglcontextlost'));
  expect(garde).toHaveBeenCalledOnce();
  expect(reload).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(reload).toHaveBeenCalledTimes(departs);
});
