/*
 * Switches one scene between night and day through appliqueModeJour and checks what must change,
 * what must stay, and that night returns as it was. The tests share this scene and the state of
 * the modules behind it, so those that switch to day go back to night at their end. Lamps and
 * shadow casters hang under one group, which is taken out at the end. The last test needs no
 * scene: it hands azimutSoleil pixels of its own.
 */
import {
  Group,
  Mesh,
  MeshStandardMaterial,
  Object3D,
  PlaneGeometry,
  PointLight,
  Vector3,
} from 'three';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { etatVue } from '../../etat/etat-vue';
import { TEINTES_LUNE } from '../neige/neige-matiere';
import { omEclaire } from '../ombres/horizon-lune';
import { ombreCale } from '../ombres/ombres-cadrage';
import { ombresPoseesMaj } from '../ombres/ombres-casteurs';
import { fogBase } from './bancs-brume';
import { azimutSoleil } from './ciel-jour';
import { moon, stars } from './ciel-nuit';
import { etoilesFilantesInstalle, updateShoots } from './etoiles-filantes';
import {
  applyNight,
  dirLumiere,
  etatNuit,
  hemiLight,
  moonDir,
  moonLight,
  SOLEIL_JOUR,
} from './lumiere-nuit';
import { appliqueModeJour, jourMaj } from './mode-jour';
import { cielU } from './voute-nuit';

const scene = new Group();
beforeAll(() => {
  vi.stubGlobal('document', {
    createElement: () => ({ getContext: () => null }),
    createElementNS: () => ({ addEventListener() {}, removeEventListener() {} }),
  });
  etatVue.scene.add(scene);
  // appliqueModeJour runs applyNight too, so the first snapshot needs it to be comparable with the
  // later ones.
  applyNight();
});
afterAll(() => {
  scene.removeFromParent();
  vi.unstubAllGlobals();
});

/**
 * Copies the colours out as numbers, since the switch rewrites the same colour objects in place:
 * references would equal themselves.
 */
function aspect() {
  const couleurs = [hemiLight.color, hemiLight.groundColor, moonLight.color, fogBase];
  return {
    ...etatNuit,
    couleurs: couleurs.map((c) => c.getHex()),
    ciel: cielU.uCielZenith.value.toArray(),
    neige: TEINTES_LUNE.eclat.toArray(),
    lune: moonLight.intensity,
    etoiles: stars.visible && moon.visible,
    fond: etatVue.scene.background,
  };
}

test('a night after a day is the night before it, as often as one likes', () => {
  const nuit = aspect();
  appliqueModeJour(true);
  const jour = aspect();
  expect(jour.neige).not.toEqual(nuit.neige);
  expect(jour.etoiles).toBe(false);
  // A second switch to day must not store the day as the night: `??=` keeps what the first one
  // read.
  appliqueModeJour(true);
  appliqueModeJour(false);
  expect(aspect()).toEqual(nuit);
  appliqueModeJour(true);
  expect(aspect()).toEqual(jour);
  appliqueModeJour(false);
  expect(aspect()).toEqual(nuit);
});

/**
 * Both panes share one material, so a pass by day meets it twice: the first visit stores 3 and
 * writes 0, the second finds `_emNuit` there and leaves the 3 alone.
 */
function lampe(): { vitre: MeshStandardMaterial; halo: Object3D; lumiere: PointLight } {
  const vitre = new MeshStandardMaterial({ emissive: 0xffaa44, emissiveIntensity: 3 });
  const halo = new Object3D();
  halo.userData.lampe = true;
  const lumiere = new PointLight(0xffffff, 7);
  // Two panes of one glass.
  scene.add(new Mesh(new PlaneGeometry(), vitre), new Mesh(new PlaneGeometry(), vitre));
  scene.add(halo, lumiere);
  return { vitre, halo, lumiere };
}

test('lamps go out by day, those built meanwhile too, and burn again at night', () => {
  const avant = lampe();
  const eteinte = lampe();
  // Dark before day breaks, so night has to give back false instead of lighting it.
  eteinte.halo.visible = false;
  appliqueModeJour(true);
  const apres = lampe();
  expect(apres.vitre.emissiveIntensity).toBe(3);
  // 130 / 60 is about 2.17 s, just past the 2 s of RELANCE_S, so one more pass finds the lamp
  // built by day.
  for (let i = 0; i < 130; i++) jourMaj(1 / 60);
  for (const { vitre, halo, lumiere } of [avant, apres]) {
    expect([vitre.emissiveIntensity, halo.visible, lumiere.intensity]).toEqual([0, false, 0]);
  }
  appliqueModeJour(false);
  for (const { vitre, halo, lumiere } of [avant, apres]) {
    expect([vitre.emissiveIntensity, halo.visible, lumiere.intensity]).toEqual([3, true, 7]);
  }
  expect(eteinte.halo.visible).toBe(false);
});

test('day breaks over a comet', () => {
  etoilesFilantesInstalle();
  const comete = () => etatVue.scene.children.filter((o) => 'isSprite' in o && o.visible);
  for (let i = 0; i < 1200 && !comete().length; i++) updateShoots(1 / 60);
  expect(comete()).toHaveLength(2);
  // updateShoots isn't called again, so the switch itself has to hide the sprites.
  appliqueModeJour(true);
  expect(comete()).toHaveLength(0);
  appliqueModeJour(false);
});

test('what is marked keeps its glow by day', () => {
  const { vitre, lumiere } = lampe();
  vitre.userData.repereJeu = lumiere.userData.gardeJour = true;
  appliqueModeJour(true);
  expect([vitre.emissiveIntensity, lumiere.intensity]).toEqual([3, 7]);
  appliqueModeJour(false);
});

test('shadows turn with the light: the sun throws them where the moon is hidden', () => {
  /** How far the grid moves a point along the light: not at all. */
  const glisse = (p: Vector3): number => {
    // A sideways shift is allowed, so just the part along the light is measured. The clone keeps
    // `sub` from writing into the vector that ombreCale returned.
    const ecart = ombreCale(p).clone().sub(p);
    return Math.abs(ecart.dot(dirLumiere()));
  };
  const p = new Vector3(123.4, 56.7, -89.1);
  expect(dirLumiere()).toBe(moonDir);
  expect(glisse(p)).toBeLessThan(1e-9);
  appliqueModeJour(true);
  expect(dirLumiere()).toBe(SOLEIL_JOUR);
  expect(glisse(p)).toBeLessThan(1e-9);
  expect(omEclaire(0, -1e6, 0)).toBe(true);
  appliqueModeJour(false);
});

test('what a ridge hides from the moon throws a shadow in the sun alone', () => {
  const cabane = new Mesh(new PlaneGeometry());
  cabane.position.y = -1e6;
  cabane.castShadow = true;
  // Casts no shadow by default, and day must not make it start.
  const caillou = new Mesh(new PlaneGeometry());
  const groupe = new Group().add(cabane, caillou);
  scene.add(groupe);
  const casteurs = () => [cabane.castShadow, caillou.castShadow];
  ombresPoseesMaj([cabane, caillou]);
  expect(casteurs()).toEqual([false, false]);
  appliqueModeJour(true);
  expect(casteurs()).toEqual([true, false]);
  appliqueModeJour(false);
  expect(casteurs()).toEqual([false, false]);
});

test('the sun of a panorama is found across its borders too', () => {
  const image = (colonnes: number[]): Uint8Array => {
    const pixels = new Uint8Array(4 * 256 * 128).fill(180);
    for (const x of colonnes) pixels.fill(255, 4 * (22 * 256 + x), 4 * (22 * 256 + x) + 4);
    return pixels;
  };
  // The bright columns meet at 192 / 256 = 0.75 of the width, and (0.75 - 0.5) × 2π = π/2.
  expect(azimutSoleil(image([191, 192]))).toBeCloseTo(Math.PI / 2);
  // Columns 255 and 0 meet at the border, which is π or -π, hence the absolute value. A plain mean
  // of the columns would land mid-picture, at 0.
  expect(Math.abs(azimutSoleil(image([255, 0])))).toBeCloseTo(Math.PI);
});
