import { expect, test, vi } from 'vitest';
import { muetSites } from '../commun/muet';

test('a missing file is asked for once, reported once, and costs nothing else', async () => {
  const prevenu = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const demande = vi.fn(async () => ({ ok: false, status: 404 }));
  const noeud = { gain: {}, connect: (vers: unknown) => vers };
  const contexte = {
    createGain: () => noeud,
    createWaveShaper: () => noeud,
    resume: async () => {},
  };
  vi.stubGlobal('fetch', demande);
  vi.stubGlobal(
    'AudioContext',
    vi.fn(function Contexte() {
      return contexte;
    }),
  );
  const { loadBuf, playBrut, playDistant } = await import('./audio-jeu');
  playBrut('./absent.mp3');
  playDistant('./absent.mp3');
  expect(await loadBuf('./absent.mp3')).toBeNull();
  expect(demande).toHaveBeenCalledTimes(1);
  expect(muetSites()).toMatchObject([{ site: 'son:absent.mp3', n: 1 }]);
  expect(prevenu).toHaveBeenCalledTimes(1);
});
