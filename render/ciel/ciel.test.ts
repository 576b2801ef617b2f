/*
 * Checks the sky's curves by their values, and its switches and comets through state that the
 * modules keep between tests. The comet test therefore sets the shared camera itself and steps
 * time by hand, with no renderer.
 */
import { expect, test } from 'vitest';
import { etatVue } from '../../etat/etat-vue';
import { effetsNeigeRegle } from '../../world/hors-jeu/effets-neige';
import { hauteurAurores } from './aurora';
import { setBrumeVallee } from './brume-vallee';
import { eclatMeteore, etoilesFilantesInstalle, updateShoots } from './etoiles-filantes';
import { eclatLune } from './extras-lune';
import { cjU, contreJourRegle, filLuneRegle } from './fil-lune';
import { deriveNuage } from './nuages';

test('the aurora rises over the mountains around the valley', () => {
  const [sommet, milieu, pied] = [0, 2000, 2600].map((z) => hauteurAurores(0, z));
  expect(milieu - sommet).toBeCloseTo((pied - sommet) / 2);
  expect(pied).toBeGreaterThan(sommet + 500);
});

test('the moon flares only for who looks at it, a meteor lights up faster than it fades', () => {
  expect(eclatLune(1)).toBeCloseTo(0.35);
  // At -1 the base would be negative, and its power 1.3 NaN, without the floor at 0.
  expect([eclatLune(0.55), eclatLune(-1)]).toEqual([0, 0]);
  expect([eclatMeteore(0), eclatMeteore(1)]).toEqual([0, 0]);
  expect(eclatMeteore(1 / 6)).toBeGreaterThan(eclatMeteore(1 / 2));
});

test('a cloud that leaves the sky comes back on the other side', () => {
  expect(deriveNuage(6000, 0)).toBe(-6000);
  // 5990 + 40 = 6030, which wraps by 12000 to -5970; 300 such steps make one whole turn.
  expect(deriveNuage(5990, 1)).toBe(-5970);
  expect(deriveNuage(-250, 300)).toBeCloseTo(-250);
});

test('what is off keeps its tuning, and stays dark', () => {
  contreJourRegle({ crete: 0.8, bord: 0 });
  // The strength 0.8 is kept but not written while crests are off; an edge of 0 is held to 0.2.
  expect([cjU.sc.value, cjU.eb.value]).toEqual([0, 0.2]);
  expect(filLuneRegle(true).force).toBe(0.8);
  expect(filLuneRegle(false).force).toBe(0);
});

test('haze and rim keep within their bounds', () => {
  expect(effetsNeigeRegle({ rim: 0.8, brume: 1.5, brumeHaut: 5 })).toMatchObject({
    rim: 0,
    brume: 1,
    brume_haut_m: 10,
  });
  setBrumeVallee(false);
  expect(effetsNeigeRegle({ brume: 1 }).brume).toBe(0);
  setBrumeVallee(true);
});

test('shooting stars cross what a camera on the slope sees', () => {
  etoilesFilantesInstalle();
  const { camera, scene } = etatVue;
  const [trainee] = scene.children.filter((o) => 'isSprite' in o);
  camera.position.set(0, 700, 0);
  camera.lookAt(0, 680, 100);
  camera.updateMatrixWorld();
  camera.updateProjectionMatrix();
  // Comets start around this heading, where 0 is +z: it must match the way the camera looks.
  etatVue.camAngle = 0;
  let vus = 0;
  let passages = 0;
  for (let t = 0, avant = false; t < 600; t += 1 / 60) {
    updateShoots(1 / 60);
    if (trainee.visible && !avant) {
      passages += 1;
      if (Math.abs(trainee.position.clone().project(camera).y) < 1) vus += 1;
    }
    avant = trainee.visible;
  }
  // Waits last 12 seconds at most, so 600 seconds bring at least 50 comets whatever the draw.
  expect(passages).toBeGreaterThan(40);
  expect(vus).toBe(passages);
});
