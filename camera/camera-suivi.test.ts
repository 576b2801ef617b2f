// The picture from image to image: what a player would feel as a jolt.
import { Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

const monde = vi.hoisted(() => ({ sol: (_z: number): number => 0 }));
vi.mock('../terrain/dessin/sol-dessine', () => ({
  _hDessine: (_u: number, v: number) => monde.sol((v - 0.5) * 5000),
}));
vi.stubGlobal('document', { getElementById: () => null });

import { etatJeu } from '../commun/etat-jeu';
import { etatVue } from '../render/scene/scene';
import { lugeEcrite as e } from '../ride/glisse/etat-luge';
import { lugePosee } from '../ride/glisse/remise-luge';
import {
  _recalageCameraInstantane,
  cameraSuiviMaj,
  introAbrege,
  introArme,
  introJoue,
} from './camera-suivi';

const { camera, rider } = etatVue;
const IMAGE_S = 1 / 60;
let t = 1000;
let z = 0;

/** One image in which the sled slides on by `v` m/s. */
function image(v = 0): void {
  t += IMAGE_S * 1000;
  z += v * IMAGE_S;
  e.rz = z / 5000 + 0.5;
  e.ry = monde.sol(z);
  e.s = v / 48;
  Object.assign(etatVue, { _RX: e.rx, _RZ: e.rz, _RY: e.ry, _RYAW: e.ryaw });
  rider.position.set(0, e.ry, z);
  cameraSuiviMaj();
  camera.updateMatrixWorld(true);
}

/** The rider in the picture: 0, 0 is its centre, 1 its right and upper edge. */
function aLImage(): Vector3 {
  return rider.position
    .clone()
    .setY(rider.position.y + 0.7)
    .project(camera);
}

function pose(sol: (z: number) => number): void {
  monde.sol = sol;
  z = 0;
  lugePosee(0.5, 0.5, 0);
  _recalageCameraInstantane();
}

beforeEach(() => {
  vi.spyOn(performance, 'now').mockImplementation(() => t);
  Object.assign(etatJeu, { playing: true, paused: false });
  camera.aspect = 16 / 9;
  camera.updateProjectionMatrix();
});

test('over the edge of a steep face the camera neither leaps nor loses the rider', () => {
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
    expect(Math.abs(y[i] - 2 * y[i - 1] + y[i - 2])).toBeLessThan(0.2);
    const tour = vue[i]
      .clone()
      .addScaledVector(vue[i - 1], -2)
      .add(vue[i - 2]);
    expect(tour.length()).toBeLessThan(0.02);
  }
});

test('a game starts framed like the title and moves to the follow camera', () => {
  pose(() => 0);
  introArme();
  image();
  expect(aLImage().x).toBeCloseTo(-0.6, 1);
  introJoue();
  let avant = camera.position.clone();
  let pas = 0;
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
  for (let i = 0; i < 300; i++) image();
  expect(camera.position).toEqual(tenue);
  etatJeu.paused = false;
  image();
  expect(camera.position.distanceTo(tenue)).toBeLessThan(0.1);
  introAbrege();
  for (let i = 0; i < 33; i++) image();
  // The idle sway is all that is left.
  expect(Math.abs(aLImage().x)).toBeLessThan(0.08);
});

test('a sled moved in a pause is framed, then the picture stands still', () => {
  pose(() => 0);
  image();
  etatJeu.paused = true;
  lugePosee(0.5, 0.6, Math.PI);
  z = 500;
  etatVue.camInit = false;
  image();
  expect(camera.position.z).toBeCloseTo(512.5, 0);
  const tenue = camera.position.clone();
  for (let i = 0; i < 10; i++) image();
  expect(camera.position).toEqual(tenue);
});
