/*
 * Checks how strong the frost veil gets on ice and how fast it comes and goes, with a stub in
 * place of the page element. The sled stands on a patch of ice, and the tests read back the
 * opacity that `updateIceFrost` writes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite } from '../../etat/etat-luge';
import { glacePosee } from '../../terrain/neige/glace-ici';
import { cibleGivre, updateIceFrost } from './hud-voiles';

/**
 * One object for all tests, since the veil keeps the first element that it finds.
 */
const frostFx = { style: { opacity: '0' } };

beforeEach(() => {
  vi.stubGlobal('document', { getElementById: () => frostFx });
  glacePosee([{ u: 0.5, v: 0.5, rad: 40 }]);
  Object.assign(lugeEcrite, { rx: 0.5, rz: 0.5, started: true, airborne: false });
  etatJeu.playing = true;
});
afterEach(() => {
  vi.unstubAllGlobals();
  glacePosee([]);
  Object.assign(lugeEcrite, { started: false, airborne: false });
  etatJeu.playing = false;
});

/** Opacity of the frost after `s` seconds at `ips` images a second. */
function givre(s: number, ips = 60): number {
  for (let i = 0; i < s * ips; i++) updateIceFrost(1 / ips);
  return Number(frostFx.style.opacity);
}

test.each([
  [0, 0],
  [0.15, 0.5],
  [0.3, 1],
  [1, 1],
])('ice of %s makes for frost of %s', (glace, attendu) => {
  expect(cibleGivre(glace)).toBeCloseTo(attendu);
});

test.each([30, 60, 144])('frost comes and goes alike at %s images a second', (ips) => {
  // At 0.022 per sixtieth, 105 sixtieths leave 0.978^105, about 0.10, of the way to go.
  expect(givre(1.75, ips)).toBeCloseTo(0.9, 1);
  lugeEcrite.airborne = true;
  expect(givre(0.75, ips)).toBeCloseTo(0.09, 1);
  etatJeu.playing = false;
  // The frost level outlives a test, so this fade also brings it back to 0 for the next rate.
  expect(givre(5, ips)).toBeCloseTo(0, 2);
});
