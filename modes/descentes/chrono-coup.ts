// The time jolts when the rider passes ahead of the record, and when he falls behind it. It answers
// to a change of side alone: a figure that twitched at every hundredth would soon be ignored.

export const ENABLE_CHRONO_COUP = true;
/** Seconds around the record that are on neither side. */
export const COUP_SEUIL = 0.15;

const CLASSES = { 1: 'chrGagne', '-1': 'chrPerd' } as const;

/** Side that the rider was last seen on: 1 ahead, -1 behind, 0 for none yet. */
let _cote: -1 | 0 | 1 = 0;

const chrono = (): HTMLElement | null => document.getElementById('timer');

/** `d`: seconds ahead of the record. */
export function coupChrono(d: number): void {
  if (!ENABLE_CHRONO_COUP || !(Math.abs(d) >= COUP_SEUIL) || !Number.isFinite(d)) return;
  const cote = d > 0 ? 1 : -1;
  if (cote === _cote) return;
  const premier = _cote === 0;
  _cote = cote;
  const el = premier ? null : chrono();
  if (!el) return;
  el.classList.remove(...Object.values(CLASSES));
  // Read, the page forgets the old animation and plays the same one anew.
  void el.offsetWidth;
  el.classList.add(CLASSES[cote]);
}

/** There is nothing to compare: the next side is taken without a jolt. */
export function coupChronoReset(): void {
  if (_cote === 0) return;
  _cote = 0;
  chrono()?.classList.remove(...Object.values(CLASSES));
}

export const coupChronoEtat = () => ({
  actif: ENABLE_CHRONO_COUP,
  seuil: COUP_SEUIL,
  cote: _cote,
});
