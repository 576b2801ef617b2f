/*
 * Runs the real launch module against fakes for the message box, the rider, the page and
 * `resetRun`. The first test presses twice during loading and follows label, message and final
 * state; the second makes a start throw, then starts again. Both share the modules imported once
 * below, so the second relies on the loading that the first has ended.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Mock factories are lifted above the imports, so what they use must be hoisted too.
 */
const resetRun = vi.hoisted(() => vi.fn());
vi.mock('../../modes/descentes/relance', () => ({ resetRun }));
vi.mock('../../ride/lugeur/lugeur', () => ({
  RIDER_CHOICE: 'tobrik',
  riderPrefetchDone: () => true,
  buildRider: () => {},
  etatLugeur: { riderLuge: null },
}));
/**
 * Stands for the message box: `patiente` compares its text with what it last wrote, to notice that
 * something else has spoken.
 */
const boite = vi.hoisted(() => ({ dit: '' }));
vi.mock('../../commun/message', () => ({
  crMsg: vi.fn((texte: string) => void (boite.dit = texte)),
  crMsgCache: () => void (boite.dit = ''),
  crMsgDit: () => boite.dit,
}));
vi.mock('./reglages', () => ({ enterFullscreenOnPlay: () => {} }));

const titre = { style: { display: 'flex' } };
// It lies beneath the list of saved games.
const bouton = {
  textContent: 'Continuer',
  offsetParent: null,
  classList: { add() {}, remove() {} },
};
vi.stubGlobal('document', {
  // Other ids give null, `titlePlay` included, so a new game has no button to write on.
  getElementById: (id: string) => ({ title: titre, titleContinue: bouton })[id] ?? null,
  body: { classList: { add() {}, remove() {} } },
  createElement: () => ({ getContext: () => null }),
});
vi.stubGlobal('localStorage', { getItem: () => null, setItem() {}, removeItem() {} });
vi.stubGlobal('requestAnimationFrame', (suite: () => void) => setTimeout(suite, 0));

/**
 * Loaded only here: the stubbed globals must stand before a module body runs.
 */
const { finChargementOuvre, enChargement, etatJeu } = await import('../../etat/etat-jeu');
const { etatParties } = await import('../../modes/progres/parties');
const { crMsg } = await import('../../commun/message');
const { titlePlayResume, etatLancement } = await import('./lancement');

const fini = () => expect.poll(() => etatLancement.playPending).toBe(false);

beforeEach(() => {
  resetRun.mockReset();
  vi.mocked(crMsg).mockClear();
  etatJeu.playing = false;
  titre.style.display = 'flex';
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('a press during loading tells what is missing and starts one game; a second one changes nothing', async () => {
  titlePlayResume({ id: 4, ts: 1 });
  // Turned away by `playPending` before it can reset `resumeId`, which is why 4 survives below.
  titlePlayResume(null);
  Object.assign(enChargement, { manque: 'Pose du décor', part: 0.42 });
  await vi.waitFor(() => expect(bouton.textContent).toBe('Pose du décor… 42\u00a0%'));
  expect(boite.dit).toBe('Pose du décor… 42\u00a0%');
  expect(resetRun).not.toHaveBeenCalled();
  const panne = 'Le jeu n’a pas pu se charger en entier.';
  // Differs from the last progress text, so the wait neither overwrites it nor clears it when it
  // ends.
  crMsg(panne, 0);
  finChargementOuvre();
  await fini();
  expect(boite.dit).toBe(panne);
  expect(bouton.textContent).toBe('Continuer');
  expect(resetRun).toHaveBeenCalledTimes(1);
  expect(etatParties.resumeId).toBe(4);
  expect(etatJeu.playing).toBe(true);
  expect(titre.style.display).toBe('none');
});

test('a failed start says so and leaves a title that starts the next game', async () => {
  // Thrown after `playNow` has set `playing`: the false expected below comes from
  // `revientAuTitre`.
  resetRun.mockImplementationOnce(() => {
    throw new Error('panne');
  });
  titlePlayResume(null);
  await fini();
  expect(crMsg).toHaveBeenCalledTimes(1);
  expect(etatJeu.playing).toBe(false);
  expect(titre.style.display).toBe('flex');
  titlePlayResume(null);
  await fini();
  expect(etatJeu.playing).toBe(true);
  expect(titre.style.display).toBe('none');
});
