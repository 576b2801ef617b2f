/*
 * Plays a whole exit from the game against a fake page and a storage kept in a Map. The figure
 * added first is still in an open chain when the dialog is confirmed, so it reaches the stored
 * save only if quitting closes the chain before saving.
 */
import { expect, test, vi } from 'vitest';

/**
 * Hoisted above the imports, because the modules under test may read these globals while they
 * load.
 */
const magasin = vi.hoisted(() => {
  const magasin = new Map<string, string>();
  // It has no `hidden`, so `qcBtns` counts it as visible and the dialog selects it.
  const quitte = { dataset: { qc: 'quit' }, classList: { toggle() {} } };
  const dialogue = { style: {}, querySelectorAll: () => [quitte] };
  vi.stubGlobal('document', {
    querySelector: () => null,
    getElementById: (id: string) => (id === 'quitConfirm' ? dialogue : null),
    querySelectorAll: () => [],
  });
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('localStorage', {
    getItem: (cle: string) => magasin.get(cle) ?? null,
    setItem: (cle: string, v: string) => void magasin.set(cle, v),
    removeItem: (cle: string) => void magasin.delete(cle),
  });
  return magasin;
});
vi.mock('./titre', () => ({ titleHome: vi.fn() }));
vi.mock('../../commun/message', () => ({ showSaveToast: vi.fn(), crMsgCache: vi.fn() }));
vi.spyOn(console, 'log').mockImplementation(() => {});

import { trickAjoute } from '../../ride/figures/chaine-tricks';
import { openQuitConfirm, quitConfirmActivate } from './quitter';
import { titleHome } from './titre';

test('whoever quits takes the figures of an open chain along', async () => {
  trickAjoute({ type: 'rot', demi: 2 });
  openQuitConfirm();
  await quitConfirmActivate();
  expect(titleHome).toHaveBeenCalled();
  expect(JSON.parse(magasin.get('crivane.saves')!)[0].tricksBest).toBe(325);
});
