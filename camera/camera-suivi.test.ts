// The picture from image to image: what a player would feel as a jolt.
import { Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * vi.mock is lifted above the imports, so the object its factory reads must be hoisted too. A test
 * changes the ground by replacing `sol`.
 */
const monde = vi.hoisted(() => ({ sol: (_z: number): number => 0 }));
vi.mock('../terrain/dessin/sol-dessine', () => ({
  // Inverse of what `image` writes into `rz`: v = 0.6 is z = 500 m. The ground is the same for
  // every u.
  hDessine: (_u: number, v: number) => monde.sol((v - 0.5) * 5000),
}));
/** Panel of the camera's sliders, once an author has opened it. */
let curseurs: { hidden: boolean } | null = null;
// While `curseurs` is null the slider panel counts as closed, so a pause holds the picture.
vi.stubGlobal('document', { getElementById: () => curseurs });

import { suitEn } from '../commun/cadence';
import { etatJeu } from '../etat/etat-jeu';
import { lugeEcrite as e } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { lugePosee } from '../ride/glisse/remise-luge';
import {
  cameraSuiviMaj,
  introAbrege,
  introArme,
  introJoue,
  recalageCameraInstantane,
  reglages,
} from './camera-suivi';

const { camera, rider } = etatVue;
let imageS = 1 / 60;
let t = 1000;
let z = 0;

/** One image in which the sled slides on by `v` m/s. */
function image(v = 0): void {
  // The clock is in milliseconds and must advance before `cameraSuiviMaj`, which takes its time
  // step from it.
  t += imageS * 1000;
  z += v * imageS;
  e.rz = z / 5000 + 0.5;
  e.ry = monde.sol(z);
  e.s = v / 48;
  Object.assign(etatVue, { RX: e.rx, RZ: e.rz, RY: e.ry, RYAW: e.ryaw });
  rider.position.set(0, e.ry, z);
  cameraSuiviMaj();
  // Nothing is rendered here, so the matrices that `project` reads must be refreshed by hand.
  camera.updateMatrixWorld(true);
}

/** The rider in the picture: 0, 0 is its centre, 1 its right and upper edge. */
function aLImage(): Vector3 {
  return rider.position
    .clone()
    .setY(rider.position.y + 0.7)
    .project(camera);
}

/**
 * Clears `camInit`, so the next image puts the camera straight on its target. It also ends an
 * intro: arm one only afterwards.
 */
function pose(sol: (z: number) => number): void {
  monde.sol = sol;
  z = 0;
  lugePosee(0.5, 0.5, 0);
  recalageCameraInstantane();
}

beforeEach(() => {
  imageS = 1 / 60;
  vi.spyOn(performance, 'now').mockImplementation(() => t);
  Object.assign(etatJeu, { playing: true, paused: false });
  camera.aspect = 16 / 9;
  camera.updateProjectionMatrix();
});

test('over the edge of a steep face the camera neither leaps nor loses the rider', () => {
  // Both slopes give -18 at z = 60, so the ground has a kink but no step. At 40 m/s the sled gets
  // there after 90 images.
  pose((z) => (z < 60 ? -0.3 * z : -18 - 1.1 * (z - 60)));
  e.started = true;
  const y: number[] = [];
  const vue: Vector3[] = [];
  for (let i = 0; i < 200; i++) {
    image(40);
    y.push(camera.position.y);
    vue.push(camera.getWorldDirection(new Vector3()));
    expect(camera.position.y - monde.sol(camera.position.z)).toBeGreaterThan(1);
    expect(Math.abs(aLImage().y)).toBeLessThan(0.8);
    if (i < 2) continue;
    // Second difference: steady motion gives 0 at any speed, and only a change of pace from one
    // image to the next counts.
    expect(Math.abs(y[i] - 2 * y[i - 1] + y[i - 2])).toBeLessThan(0.2);
    const tour = vue[i]
      .clone()
      .addScaledVector(vue[i - 1], -2)
      .add(vue[i - 2]);
    expect(tour.length()).toBeLessThan(0.02);
  }
});

test('over rollers the rider bobs and the horizon stays calm; no crest cuts him off', () => {
  // A steep face with a roller every 50 m, at 137 km/h.
  pose((z) => -0.35 * z + 2 * Math.sin((z * Math.PI) / 25));
  e.started = true;
  const horizon: number[] = [];
  for (let i = 0; i < 480; i++) {
    image(38);
    const pente = Math.asin(camera.getWorldDirection(new Vector3()).y);
    // Height of the horizon above the centre, in half pictures: looking 10° down with a 46° field
    // gives 0.176 / 0.424, about 0.42.
    horizon.push(Math.tan(-pente) / Math.tan((camera.fov * Math.PI) / 360));
    if (i < 120) continue;
    expect(Math.abs(aLImage().y)).toBeLessThan(0.8);
    // Half the picture is 1.
    expect(Math.abs(horizon[i] - horizon[i - 30])).toBeLessThan(0.3);
    // Here `t` is the share of the way from knee to camera, and hides the clock of the same name.
    for (let t = 0.05; t <= 1; t += 0.05) {
      const genou = rider.position.clone().setY(rider.position.y + 0.5);
      const { y, z } = genou.lerp(camera.position, t);
      expect(y).toBeGreaterThan(monde.sol(z));
    }
  }
});

test('a game starts framed like the title and moves to the follow camera', () => {
  pose(() => 0);
  introArme();
  image();
  // The sled is 3.7 m to the left and about 8.7 m deep; half the picture's width there is 0.755 of
  // the depth, which gives about -0.56.
  expect(aLImage().x).toBeCloseTo(-0.6, 1);
  introJoue();
  let avant = camera.position.clone();
  let pas = 0;
  // Three seconds outlast the 150 ms delay and the 2800 ms move.
  for (let i = 0; i < 180; i++) {
    image();
    const d = camera.position.distanceTo(avant);
    expect(Math.abs(d - pas)).toBeLessThan(0.01);
    pas = d;
    avant = camera.position.clone();
  }
  expect(aLImage().x).toBeCloseTo(0, 1);
  expect(camera.position.z).toBeCloseTo(-12.5, 0);
});

test('a key cuts that move short; a pause holds it', () => {
  pose(() => 0);
  introArme();
  introJoue();
  for (let i = 0; i < 60; i++) image();
  etatJeu.paused = true;
  const tenue = camera.position.clone();
  // Five seconds, longer than the whole move: had the tween run on in the pause, the next image
  // would leap to its end.
  for (let i = 0; i < 300; i++) image();
  expect(camera.position).toEqual(tenue);
  etatJeu.paused = false;
  image();
  expect(camera.position.distanceTo(tenue)).toBeLessThan(0.1);
  introAbrege();
  // 550 ms, just past the 500 ms of the shortened move.
  for (let i = 0; i < 33; i++) image();
  // The idle sway is all that is left.
  expect(Math.abs(aLImage().x)).toBeLessThan(0.08);
});

test('a sled moved in a pause is framed, then the picture stands still', () => {
  pose(() => 0);
  image();
  etatJeu.paused = true;
  lugePosee(0.5, 0.6, Math.PI);
  // Must match v = 0.6, or `image` would write the old place back into `rz`.
  z = 500;
  etatVue.camInit = false;
  image();
  expect(camera.position.z).toBeCloseTo(512.5, 0);
  const tenue = camera.position.clone();
  for (let i = 0; i < 10; i++) image();
  expect(camera.position).toEqual(tenue);

  // Its author turns a slider in that pause, and sees what it does.
  const { CAM_BACK } = reglages;
  reglages.CAM_BACK = 3 * CAM_BACK;
  // The closed panel comes first, because the open one lets the camera leave `tenue`.
  for (const hidden of [true, false]) {
    curseurs = { hidden };
    for (let i = 0; i < 100; i++) image();
    expect(camera.position.distanceTo(tenue) > 5).toBe(!hidden);
  }
  // The settings are shared by the whole module, so a tripled distance would reach the next test.
  reglages.CAM_BACK = CAM_BACK;
  curseurs = null;
});

test('a ride looks the same at every image rate', () => {
  /** Twice a second: the rider's place and size in the picture, and the camera's tilt. */
  const descente = (ips: number): number[] => {
    imageS = 1 / ips;
    // The idle sway depends on absolute time, so every rate must start at the same phase.
    t = 1000;
    pose((z) => -0.3 * z + 1.5 * Math.sin(z / 15));
    const vues: number[] = [];
    for (let i = 1; i <= 5 * ips; i++) {
      // He waits for a second, sets off, and slides at 40 m/s from the third on.
      e.started = i > ips;
      image(40 * Math.min(1, Math.max(0, i / ips - 1)));
      if (i % (ips / 2)) continue;
      const { x, y } = aLImage();
      const tete = rider.position.clone().setY(rider.position.y + 1.7);
      vues.push(x, y, tete.project(camera).y - y, camera.getWorldDirection(new Vector3()).y);
    }
    return vues;
  };
  const juste = descente(60);
  // Tolerances in the order of the push: x, y, size, tilt.
  const ecarts = [0.001, 0.015, 0.001, 0.008];
  for (const ips of [30, 144]) {
    descente(ips).forEach((v, i) => {
      expect(Math.abs(v - juste[i]), `${ips} images/s, value ${i}`).toBeLessThan(ecarts[i % 4]);
    });
  }
});

test('a sixtieth of a second is the tuned share, and two halves make a whole', () => {
  expect(suitEn(1, 3, 5, 9, 0.16)).toBeCloseTo(3 + 0.16 * 6, 12);
  // The target passes 7 halfway from 5 to 9, so each half step gets its own stretch of the
  // target's path.
  const moitie = suitEn(0.5, 3, 5, 7, 0.16);
  expect(suitEn(0.5, moitie, 7, 9, 0.16)).toBeCloseTo(suitEn(1, 3, 5, 9, 0.16), 12);
});
