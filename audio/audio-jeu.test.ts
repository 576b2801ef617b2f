/*
 * Runs the players of single sounds against a stubbed fetch and AudioContext, so that loading,
 * reporting and stopping can be checked without a browser. Each test sets its stubs before it
 * imports the module, whose context and buffer cache live at module level; the reset after each
 * test gives the next import fresh ones.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { muetSites } from '../commun/muet';

afterEach(() => {
  vi.resetModules();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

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
  // Both players and this call share one cached promise, so the failure has been reported once
  // this wait ends.
  expect(await loadBuf('./absent.mp3')).toBeNull();
  expect(demande).toHaveBeenCalledTimes(1);
  // The match also fixes the array's length: a second site, such as son:joue, would fail it.
  expect(muetSites()).toMatchObject([{ site: 'son:absent.mp3', n: 1 }]);
  expect(prevenu).toHaveBeenCalledTimes(1);
});

test('a sound from afar can be ended, also while its file is on its way', async () => {
  const source = { start: vi.fn(), stop: vi.fn(), playbackRate: {} };
  const param = { cancelScheduledValues() {}, setValueAtTime() {}, linearRampToValueAtTime() {} };
  const noeud = { gain: param, frequency: {}, Q: {}, connect: (vers: unknown) => vers };
  const cree = () => noeud;
  const contexte = {
    ...{
      createGain: cree,
      createWaveShaper: cree,
      createBiquadFilter: cree,
      createConvolver: cree,
    },
    createBufferSource: () => Object.assign(source, { connect: cree }),
    createBuffer: () => ({ getChannelData: () => [] }),
    decodeAudioData: async () => ({}),
    resume: async () => {},
  };
  // echoVers reaches createConvolver through the context of the master gain, so the node must
  // point back to it.
  Object.assign(noeud, { context: contexte });
  vi.stubGlobal('fetch', async () => ({ ok: true, arrayBuffer: async () => new ArrayBuffer(0) }));
  vi.stubGlobal(
    'AudioContext',
    vi.fn(function Contexte() {
      return contexte;
    }),
  );
  const { loadBuf, playDistant } = await import('./audio-jeu');
  // Ended at once, while the fetch is pending: the decoded sound then finds voulu false and builds
  // no source.
  playDistant('./grondement.wav')();
  await loadBuf('./grondement.wav');
  await Promise.resolve();
  expect(source.start).not.toHaveBeenCalled();

  const silence = playDistant('./grondement.wav');
  await vi.waitFor(() => expect(source.start).toHaveBeenCalledOnce());
  expect(source.stop).not.toHaveBeenCalled();
  silence();
  expect(source.stop).toHaveBeenCalledOnce();
});
