/*
 * Drives the frame loop by hand, with a false clock and a queue of image requests, and counts the
 * simulation steps that it plays. The step, the rendering and the work around them are stubs, so
 * what runs is the loop's own reckoning of time and its placing of the sled between two steps.
 * Each `image` moves the clock on and calls the queued callback, which queues the next one. Clock,
 * queue and loop state carry over from test to test, so `beforeEach` first plays a second at the
 * title.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { drapeaux } from '../../commun/drapeaux';
import { essai } from '../../commun/essai';
import { muetReset, muetSites, setCatchVoix } from '../../commun/muet';
import { majChuteNeige } from '../../effects/particules/chute-neige';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { loop } from './boucle-jeu';
import { CIEL } from './entretien-ciel';
import { joue } from './liste';

/**
 * `vi.mock` is lifted above the imports, so the spy that its factory uses has to be lifted as
 * well.
 */
const { pas } = vi.hoisted(() => ({ pas: vi.fn() }));
vi.mock('../../effects/particules/chute-neige', () => ({ majChuteNeige: vi.fn() }));
vi.mock('./pas-simulation', () => ({ pasSimulation: pas }));
vi.mock('./rendu-image', () => ({ renderScene() {} }));
vi.mock('./suite-image', () => ({
  imageDecor() {},
  imageAvant() {},
  imageApres() {},
  imageOutils() {},
}));

let t = 1000;
const demandes: FrameRequestCallback[] = [];

/** One image, `ms` after the one before. */
function image(ms: number): void {
  t += ms;
  // Only the very first image finds the queue empty and calls the loop directly.
  (demandes.shift() ?? loop)(t);
}

beforeEach(() => {
  vi.stubGlobal('requestAnimationFrame', (f: FrameRequestCallback) => demandes.push(f));
  // After a slow image the next one is asked for by a timer.
  vi.stubGlobal('setTimeout', (f: () => void) => f());
  vi.spyOn(performance, 'now').mockImplementation(() => t);
  // Every step moves the sled by a fixed amount, so a place between two steps can be told from
  // both ends.
  pas.mockReset().mockImplementation(() => {
    lugeEcrite.rx += 0.001;
    lugeEcrite.spin += 0.1;
  });
  Object.assign(etatJeu, { ready: true, playing: false, paused: false });
  // While `playing` is false the loop drops the fraction of a step it owes, so each test starts
  // with no debt.
  for (let i = 0; i < 60; i++) image(1000 / 60);
  Object.assign(etatJeu, { playing: true });
  Object.assign(lugeEcrite, { started: true, rx: 0.5 });
});

test.each([30, 60, 75, 144, 240])('a second lasts 60 steps at %d images a second', (hz) => {
  // This second is left out of the count: until now the cadence has seen 60 images a second.
  for (let i = 0; i < hz; i++) image(1000 / hz);
  pas.mockClear();
  for (let i = 0; i < hz; i++) image(1000 / hz);
  expect(Math.abs(pas.mock.calls.length - 60)).toBeLessThanOrEqual(1);
});

test('a stall plays 8 steps and the rest is forgotten; time at the title is never owed', () => {
  // The loop cuts the image to 0.25 s, which is still 15 steps' worth, above the 8 that one image
  // may play.
  image(1000);
  expect(pas).toHaveBeenCalledTimes(8);
  image(1000 / 60);
  expect(pas.mock.calls.length).toBeLessThanOrEqual(9);
  etatJeu.playing = false;
  pas.mockClear();
  for (let i = 0; i < 600; i++) image(1000 / 60);
  etatJeu.playing = true;
  image(1000 / 60);
  expect(pas.mock.calls.length).toBeLessThanOrEqual(1);
});

test('between two steps the sled is shown on its way, and a pause holds it there', () => {
  // The spin is interpolated only in the air.
  lugeEcrite.airborne = true;
  for (let i = 0; i < 144; i++) image(1000 / 144);
  const { RX } = etatVue;
  expect(RX).toBeGreaterThan(etatVue.ipPrevRx);
  expect(RX).toBeLessThan(etatLuge.rx);
  expect(etatVue.RSPIN).toBeGreaterThan(etatVue.ipPrevSpin);
  expect(etatVue.RSPIN).toBeLessThan(etatLuge.spin);
  etatJeu.paused = true;
  // A pause leaves the owed fraction as it is, so each image computes the same place again.
  for (let i = 0; i < 20; i++) image(1000 / 144);
  expect(etatVue.RX).toBe(RX);
});

test('with the real clock off each image plays one step, and the snow falls by as much', () => {
  drapeaux.ENABLE_HORLOGE_REELLE = false;
  const chute = CIEL.find(({ nom }) => nom === 'ciel:flocons')!;
  for (const hz of [20, 60, 144]) {
    pas.mockClear();
    for (let i = 0; i < 50; i++) {
      image(1000 / hz);
      expect(etatVue.RX).toBe(etatLuge.rx);
    }
    expect(pas).toHaveBeenCalledTimes(50);
    chute.fait(1 / hz);
    expect(majChuteNeige).toHaveBeenLastCalledWith(1 / 60);
  }
  drapeaux.ENABLE_HORLOGE_REELLE = true;
  chute.fait(1 / 20);
  expect(majChuteNeige).toHaveBeenLastCalledWith(1 / 20);
});

test('one image is asked for at a time, whoever else calls the loop', () => {
  expect(demandes).toHaveLength(1);
  // The request of the last image is still pending, so this call adds none.
  loop();
  expect(demandes).toHaveLength(1);
});

test('a line that fails is reported and the others are played; a bench hears it', () => {
  muetReset();
  setCatchVoix(false);
  const apres = vi.fn();
  const panne = () => {
    throw new Error('panne');
  };
  const lignes = [
    { nom: 'essai', fait: panne },
    { nom: 'non', si: () => false, fait: panne },
    { nom: 'b', fait: apres },
  ];
  joue(lignes, 0.02);
  expect(apres).toHaveBeenCalledWith(0.02);
  expect(muetSites()).toMatchObject([{ site: 'essai', n: 1 }]);
  // `joue` now throws the error on instead of noting it. The flag is shared, hence the reset
  // below.
  essai.entend = true;
  expect(() => joue(lignes, 0.02)).toThrow('panne');
  essai.entend = false;
});
