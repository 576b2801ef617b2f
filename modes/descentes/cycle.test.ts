// The cycle of descents without a page: arches, question, time, arrival.
import { beforeEach, expect, test, vi } from 'vitest';

// Hoisted above the imports, so that modules which read these globals while loading find the
// stubs. Lookups give null or an empty list, which means that no panel can open here.
vi.hoisted(() => {
  vi.stubGlobal('document', {
    getElementById: () => null,
    querySelector: () => null,
    querySelectorAll: () => [],
  });
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {}, removeItem() {} });
});
/**
 * The factory of vi.mock runs before the ordinary constants of this file exist, hence the
 * hoisting. The mock keeps a name because one test makes it throw.
 */
const replaceLesBetes = vi.hoisted(() => vi.fn());
vi.mock('../../world/vie/animaux', () => ({ replaceLesBetes }));
vi.mock('./bulles', () => ({
  npcMakeBubble: vi.fn(),
  npcShow: vi.fn(),
  firstPlayHello: vi.fn(),
}));
vi.mock('../../commun/message', () => ({
  showSaveToast: vi.fn(),
  crMsg: vi.fn(),
  crMsgCache: vi.fn(),
}));

import { Object3D } from 'three';
import { keys } from '../../commandes/touches';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { crMsgCache } from '../../commun/message';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { trickAjoute } from '../../ride/figures/chaine-tricks';
import { POST_AXES } from '../../terrain/formes/versants';
import { ARCHE_TYPE } from '../../world/objets/arche-depart';
import {
  closeRaceAgain,
  ecranQuestion,
  openDescenteStart,
  raceAgainActivate,
} from '../courses/dialogue-course';
import { records } from '../progres/records';
import { termineDescente } from './arrivee';
import { choisitVersant, retourSommet, versantDescendu } from './descente';
import { chronoMaj } from './porte-depart';
import { instantRestart, resetRun, retourDepuisArrivee } from './relance';

/** Metres from the summit to each arch. */
const R_ARCHE = 200;

/** Arches that open down their slope, 18 m wide. */
function poseArches(): void {
  // An imported binding can't be reassigned, so the shared array is emptied in place. Arches go in
  // by slope index, and a later test relies on editObjects[0] being the arch of slope 0.
  editObjects.length = 0;
  for (const axe of POST_AXES) {
    editObjects.push({
      root: new Object3D(),
      type: ARCHE_TYPE,
      u: enCarte(Math.cos(axe) * R_ARCHE),
      v: enCarte(Math.sin(axe) * R_ARCHE),
      scale: 79.5,
      rotY: -axe,
      sink: 0,
      tilt: 0,
      roll: 0,
    });
  }
}

/** One image later the sled is `r` metres down a slope's axis, `ecart` metres beside it. */
function glisse(versant: number, r: number, ecart = 0): void {
  // The unit vector along the axis is (cos, sin) and the one across it is (-sin, cos). A gate
  // counts when it is crossed between two images, so a test needs one call on either side of the
  // line.
  const axe = POST_AXES[versant];
  lugeEcrite.rx = enCarte(Math.cos(axe) * r - Math.sin(axe) * ecart);
  lugeEcrite.rz = enCarte(Math.sin(axe) * r + Math.cos(axe) * ecart);
  chronoMaj();
}

/**
 * Metres from the summit, which is map point 0.5, 0.5 and the origin of wX and wZ.
 */
const distance = () => Math.hypot(wX(etatLuge.rx), wZ(etatLuge.rz));

// The state modules are real and live through the whole file. Slope 0 is forced rather than drawn,
// so the tests know their target and the draw's bag stays untouched.
beforeEach(() => {
  poseArches();
  records.d = {};
  etatJeu.playing = true;
  etatJeu.arriveeOuverte = false;
  resetRun(0);
});

test('an untimed ride leads to the village below, a timed one to that of its arch', () => {
  // hypot(240, 30) is about 242 m, inside the 250 m of SOMMET_M, so the target slope 0 still holds
  // although he is on slope 2. At 300 m with 50 m aside he is 304 m out, and his position decides.
  glisse(2, 240, 30);
  expect(versantDescendu()).toBe(0);
  for (const r of [300, 2450]) {
    glisse(2, r, 50);
    expect(versantDescendu()).toBe(2);
    expect(versantDescendu(true)).toBe(0);
  }
});

test('a timed descent: question at the arch, start from rest before it, time from the line', () => {
  glisse(0, 198);
  expect(etatJeu.raOpen).toBe(false);
  glisse(0, 201);
  expect(etatJeu).toMatchObject({ raOpen: true, paused: true });
  // A speed left over from the ride, so that the 0 expected below proves a start from rest.
  lugeEcrite.s = 0.5;
  raceAgainActivate();
  expect(etatJeu).toMatchObject({ raOpen: false, paused: false });
  // The arch stands at 200 m and DEPART_AMONT_M is 2.
  expect(distance()).toBeCloseTo(198);
  expect(etatLuge).toMatchObject({ s: 0, started: false, ryaw: expect.closeTo(0) });
  expect(etatLuge.retenue).toBe(true);
  expect(etatVue.camAngle).toBeCloseTo(0);

  // Setting the rider down clears chrPrevOk, so one image passes at the new place before he moves.
  // The 3 seconds given next must be gone once the line is crossed, which shows that waiting
  // before the arch costs no time.
  chronoMaj();
  lugeEcrite.elapsed = 3;
  glisse(0, 199.9);
  expect(etatDescente.chrono).toBe(false);
  glisse(0, 200.1);
  expect(etatDescente.chrono).toBe(true);
  expect(etatLuge.elapsed).toBe(0);
});

// The arch is 18 m wide, 9 m to either side of its axis, so a rider 10 m aside misses it by one
// metre.
test.each([
  ['uphill', [0, 201, 0], [0, 199, 0]],
  ['beside the arch', [0, 199, 10], [0, 201, 10]],
])('no question when the line is passed %s', (_nom, avant, apres) => {
  glisse(...(avant as [number, number, number]));
  glisse(...(apres as [number, number, number]));
  expect(etatJeu.raOpen).toBe(false);
});

test('the arch decides the slope; a refusal holds until the summit', () => {
  glisse(2, 199);
  glisse(2, 201);
  expect(etatDescente.versantCible).toBe(2);
  closeRaceAgain();
  glisse(2, 202);
  glisse(3, 199);
  glisse(3, 201);
  expect(etatDescente.versantCible).toBe(3);
  expect(etatJeu.raOpen).toBe(false);
  expect(etatDescente.chrono).toBe(false);

  resetRun(3);
  glisse(3, 199);
  glisse(3, 201);
  expect(etatJeu.raOpen).toBe(true);
  closeRaceAgain();
});

test.each([
  ['the return to the summit', () => retourSommet(0)],
  [
    'a yes at an arch',
    () => {
      openDescenteStart();
      raceAgainActivate();
    },
  ],
])('%s ends a race, armed or under way', (_nom, fait) => {
  // Both fields hold a race index with -1 for none. Race 0 is used because a plain truth test
  // would take it for no race.
  for (const etat of [{ crArme: 0 }, { crEnCours: 0 }]) {
    Object.assign(etatDescente, etat);
    fait();
    expect(etatDescente).toMatchObject({ crArme: -1, crEnCours: -1 });
  }
});

// A browser marks the events of a key still held with repeat. Enter confirms the selected answer,
// so an armed time shows that the held arrow did not move the choice away from yes.
test('a key held since the ride does not change the answer', () => {
  const presse = (code: string, repeat = false) =>
    ecranQuestion.touche?.({ key: code, code, repeat } as KeyboardEvent);
  keys.ArrowLeft = true;
  glisse(0, 199);
  glisse(0, 201);
  presse('ArrowLeft', true);
  presse('Enter');
  expect(etatDescente.chrArme).toBe(true);
});

test('a yes times the descent even when the arch cannot take the rider back', () => {
  glisse(0, 199);
  glisse(0, 201);
  // This is the summit itself. poseDevantArche needs more than 2 m between arch and summit, so it
  // returns false and cannot set the rider down.
  editObjects[0].u = 0.5;
  editObjects[0].v = 0.5;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  raceAgainActivate();
  poseArches();
  chronoMaj();
  expect(etatDescente.chrono).toBe(true);
});

// The bag outlives a call, so groups of four match its fillings only if it is empty at the start:
// a test that draws must not come before this one. At a refill the slope drawn last goes to the
// far end: with 1 as the current slope, [2, 0, 3, 1] becomes [1, 2, 0, 3] and 3 is drawn.
test('each slope comes once in four draws, never twice in a row', () => {
  let precedent = etatDescente.versantCible;
  for (let serie = 0; serie < 50; serie++) {
    const tires = new Set<number>();
    for (let i = 0; i < 4; i++) {
      choisitVersant();
      expect(etatDescente.versantCible).not.toBe(precedent);
      precedent = etatDescente.versantCible;
      tires.add(precedent);
    }
    expect(tires.size).toBe(4);
  }
});

// 'length' is a key that arrays do have, so a check by property lookup would accept it;
// choisitVersant compares with whole indices instead. These draws leave the bag partly used, hence
// their place after the test above.
test.each([4, -1, 1.5, 'length', null])('no slope is called %j: one is drawn', (versant) => {
  choisitVersant(versant as number);
  expect([0, 1, 2, 3]).toContain(etatDescente.versantCible);
});

// Records are kept in milliseconds. The untimed 40 s is the quickest, yet it neither becomes the
// best time nor joins the sum of 50 + 60. The slope is set before each arrival because the return
// to the summit may choose another.
test('the arrival keeps the best time and adds up the timed descents', () => {
  const arrive = (s: number, chrono = true) => {
    etatDescente.chrono = chrono;
    etatDescente.versantCible = 1;
    lugeEcrite.elapsed = s;
    termineDescente();
  };
  arrive(50);
  arrive(60);
  arrive(40, false);
  expect(records.d).toEqual({ 1: 50_000 });
  expect(etatDescente.totalDescentTime).toBe(110);
  // This page has no arrival panel: the rider goes on from the summit all the same.
  expect(etatJeu.arriveeOuverte).toBe(false);
  expect(distance()).toBe(0);
});

test('a reset takes away what the message box says of a timed run, and nothing else', () => {
  // The mock also counted the calls of earlier tests and of beforeEach.
  vi.mocked(crMsgCache).mockClear();
  resetRun();
  expect(crMsgCache).not.toHaveBeenCalled();
  etatDescente.chrono = true;
  resetRun();
  expect(crMsgCache).toHaveBeenCalled();
});

test('a retry of a timed descent starts before an arch, of an untimed one at the summit', () => {
  // A total that the timed retry below must leave alone.
  etatDescente.totalDescentTime = 100;
  instantRestart();
  expect(distance()).toBe(0);
  expect(etatDescente.chrArme).toBe(false);

  etatDescente.chrono = true;
  lugeEcrite.spin = 1;
  instantRestart();
  expect(distance()).toBeCloseTo(198);
  expect(etatDescente).toMatchObject({ chrono: false, chrArme: true, totalDescentTime: 100 });
  expect(etatLuge.spin).toBe(0);
});

test.each([
  ['a timed descent: the next arch starts the time', true],
  ['an untimed one: the next arch asks', false],
])('back from the arrival of %s', (_nom, chrono) => {
  etatJeu.arriveeOuverte = true;
  // What the arrival remembers of the finished run decides whether the next arch starts the time
  // or asks.
  etatDescente.pdEtaitChrono = chrono;
  retourDepuisArrivee(2);
  expect(etatJeu.arriveeOuverte).toBe(false);
  expect(etatDescente.versantCible).toBe(2);
  glisse(2, 199);
  glisse(2, 201);
  expect(etatDescente.chrono).toBe(chrono);
  expect(etatJeu.raOpen).toBe(!chrono);
  if (!chrono) closeRaceAgain();
});

test('a return that fails half-way still puts the rider at the summit, free to ride', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  glisse(0, 2470);
  etatJeu.arriveeOuverte = true;
  // choisitVersant calls this mock, and retourSommet does so before poseAuSommet; the error
  // therefore strikes while the rider is still 2470 m out. It is thrown once, so later calls work
  // again.
  replaceLesBetes.mockImplementationOnce(() => {
    throw new Error('essai');
  });
  retourDepuisArrivee();
  expect(etatJeu.arriveeOuverte).toBe(false);
  expect(distance()).toBe(0);
});

test('an arrival with a record, its ghost, a medal and an open chain writes the saved games once', () => {
  const ecrit = vi.spyOn(localStorage, 'setItem');
  etatDescente.chrono = true;
  lugeEcrite.elapsed = 40;
  etatDescente.crTrace = [0, 0, 0, 9, 9, 40];
  // The chain is still open when the descent ends. Its score has to be settled before the single
  // write, or tricksBest would be absent from it.
  trickAjoute({ type: 'rot', demi: 2 });
  termineDescente();
  const cles = ecrit.mock.calls.map(([cle]) => cle);
  expect(cles.filter((cle) => cle === 'crivane.saves')).toHaveLength(1);
  const [, texte] = ecrit.mock.calls.find(([cle]) => cle === 'crivane.saves')!;
  // Slope 0 comes from the resetRun(0) in beforeEach, and 40 s is stored as 40_000.
  const [{ temps, medailles, tricksBest }] = JSON.parse(texte);
  expect([temps.d[0], Object.keys(temps.f), medailles.d0]).toEqual([40_000, ['Zuvuriz'], 'or']);
  expect(tricksBest).toBe(325);
});
