/*
 * Checks the quantiles and the reader that works image by image, on a page run by hand. `page`
 * replaces the document and the animation-frame functions and keeps the one callback that was
 * asked for; `image(t)` then runs it at time `t`. A test therefore calls `page` before `parImage`,
 * and shows its images before it awaits the answer, which would otherwise never come.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { mediane, parImage, quantile } from './mesures';

// `[10, 9, 100]` needs sorting by number: as text, 9 would come last. A share of 1 gives index 3,
// held back to 2.
test.each([
  [[3, 1, 2], 0.5, 2],
  [[4, 1, 3, 2], 0.5, 3],
  [[10, 9, 100], 1, 100],
  [[10, 9, 100], 0, 9],
  [[], 0.5, Number.NaN],
])('quantile of %j at %d', (valeurs, p, attendu) => {
  expect(quantile(valeurs, p)).toBe(attendu);
  if (p === 0.5) expect(mediane(valeurs)).toBe(attendu);
});

/** A page whose images are shown by hand. */
function page() {
  let suivante: FrameRequestCallback | undefined;
  const document = Object.assign(new EventTarget(), { hidden: false });
  vi.stubGlobal('document', document);
  vi.stubGlobal('requestAnimationFrame', (f: FrameRequestCallback) => {
    suivante = f;
    return 1;
  });
  vi.stubGlobal('cancelAnimationFrame', () => {
    suivante = undefined;
  });
  return {
    image(t: number) {
      const f = suivante;
      // Cleared before the call, because `f` may ask for the next image while it runs.
      suivante = undefined;
      f?.(t);
    },
    cache() {
      document.hidden = true;
      document.dispatchEvent(new Event('visibilitychange'));
    },
  };
}
afterEach(() => vi.unstubAllGlobals());

test('reads image by image, as often as asked or until it has seen enough', async () => {
  const { image } = page();
  const trois = parImage(3, (i, t) => [i, t]);
  for (const t of [10, 20, 30, 40]) image(t);
  expect(await trois).toEqual([
    [0, 10],
    [1, 20],
    [2, 30],
  ]);
  const assez = parImage(
    100,
    (_, t) => t,
    (t) => t > 10,
  );
  for (const t of [5, 15, 25]) image(t);
  expect(await assez).toEqual([5, 15]);
});

test('a window that is hidden is told, and a failure reaches the caller', async () => {
  const { image, cache } = page();
  const rate = parImage(3, () => {
    throw new Error('panne');
  });
  image(1);
  await expect(rate).rejects.toThrow('panne');
  const dit = vi.spyOn(console, 'warn').mockReturnValue();
  const lus = parImage(3, (i) => i);
  image(1);
  cache();
  expect(await lus).toBeNull();
  expect(dit).toHaveBeenCalledOnce();
});
