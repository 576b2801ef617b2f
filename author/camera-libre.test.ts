// The author's flight over a mountain of 100 m, and the way back into the game.
import { PerspectiveCamera } from 'three';
import { expect, test, vi } from 'vitest';

// The ground is 100 m everywhere here, so with FREECAM_MIN_H at 2 the camera can sink no lower
// than 102.
vi.mock('../terrain/hauteurs/elevation', () => ({ hU: () => 100 }));
const manette = { connected: true, index: 0, axes: [0, 0, 0, 0], buttons: [] as object[] };
vi.stubGlobal('navigator', { getGamepads: () => [manette] });
vi.stubGlobal('document', { createElement: () => ({ style: {} }), body: { append: () => {} } });

import { keys } from '../commandes/touches';
import { etatJeu } from '../etat/etat-jeu';
import { etatVue } from '../etat/etat-vue';
import { etatLibre, freeCamToggle, freeCamUpdate } from './camera-libre';

test('it flies on from the picture, as far on every screen, and never into the snow', () => {
  etatVue.camera = new PerspectiveCamera();
  etatVue.camera.position.set(0, 150, 0);
  // Looking level along +z gives yaw 0 and pitch 0, so KeyW moves z alone.
  etatVue.camera.lookAt(0, 150, 100);
  freeCamToggle();
  expect(etatJeu.freeCam).toBe(true);
  keys.KeyW = true;
  for (let i = 0; i < 60; i++) freeCamUpdate(1 / 60);
  expect(etatVue.camera.position.z).toBeCloseTo(360, 6);
  // Half as many images, each twice as long: `n` is 2, so 30 steps of 12 m add the same 360 m as
  // 60 steps of 6 m.
  for (let i = 0; i < 30; i++) freeCamUpdate(1 / 30);
  expect(etatVue.camera.position.z).toBeCloseTo(720, 6);
  // KeyW is still held and cancels KeyS, so z stays. ShiftLeft makes each step 24 m: 150, 126,
  // 102, and from there the floor holds.
  keys.KeyS = keys.ShiftLeft = keys.KeyC = true;
  for (let i = 0; i < 60; i++) freeCamUpdate(1 / 60);
  expect(etatVue.camera.position.toArray()).toEqual([0, 102, expect.closeTo(720, 6)]);
  manette.axes = [0, 0, 0, -1];
  // Each image adds 0.045 to the pitch, so the limit of 1.4 is reached at the 32nd and the rest
  // must not pass it.
  for (let i = 0; i < 120; i++) freeCamUpdate(1 / 60);
  expect(etatLibre.fcPitch).toBe(1.4);
  // Yaw and position build on their last values, so a single NaN let through would stay in them.
  manette.axes = [Number.NaN, 0, Number.NaN, 0];
  freeCamUpdate(1 / 60);
  expect(etatVue.camera.position.toArray().every(Number.isFinite)).toBe(true);
  freeCamToggle();
  expect(etatJeu.freeCam).toBe(false);
});
