// A ride through a fog bank, at different numbers of images a second.
import { beforeAll, expect, test, vi } from 'vitest';

// Only drawing and the work around the steps are replaced: the steps themselves are the real ones,
// since the fog must slow a real ride.
vi.mock('./rendu-image', () => ({ renderScene() {} }));
vi.mock('./suite-image', () => ({
  imageDecor() {},
  imageAvant() {},
  imageApres() {},
  imageOutils() {},
}));
// The loop reads `document.hidden` to judge whether a descent is being ridden.
vi.stubGlobal('document', { hidden: false });

import '../../tests/outils/sans-page';
import { worldMeters } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import {
  buildFogBanks,
  etatBrume,
  FOG_BANKS,
  reglages as reglagesBrume,
} from '../../render/ciel/bancs-brume';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { computeFlowField } from '../../terrain/dessin/pente';
import { genFeatures } from '../../terrain/formes/terrain-features';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { loop } from './boucle-jeu';

let t = 1000;
const demandes: FrameRequestCallback[] = [];

beforeAll(() => {
  vi.stubGlobal('requestAnimationFrame', (f: FrameRequestCallback) => demandes.push(f));
  vi.spyOn(performance, 'now').mockImplementation(() => t);
  genFeatures();
  mesureAltitudes();
  computeFlowField();
  buildFogBanks();
  Object.assign(etatJeu, { ready: true, playing: true, paused: false });
});

/** Rides 320 m down the slope through the middle of a bank: seconds that it takes. */
function traverse(hz: number): { secondes: number; fond: number } {
  const { u0, v0, ax } = FOG_BANKS[0];
  const [dx, dz] = [Math.cos(ax), Math.sin(ax)];
  // Signed metres along the axis of the bank, measured from its middle: the ride goes from -160 to
  // 160.
  const loin = (): number => ((etatLuge.rx - u0) * dx + (etatLuge.rz - v0) * dz) * worldMeters;
  const image = (): void => {
    t += 1000 / hz;
    (demandes.shift() ?? loop)(t);
  };
  // The display settles first, at rest.
  lugeEcrite.started = false;
  // With `playing` off the owed fraction is dropped, while the cadence gets one second to settle
  // at `hz`.
  etatJeu.playing = false;
  for (let i = 0; i < hz; i++) image();
  // The axis angle counts from x and the yaw from z, hence `Math.PI / 2 - ax`: an axis of 0 gives
  // a yaw of a quarter turn, toward x.
  lugePosee(u0 - (160 * dx) / worldMeters, v0 - (160 * dz) / worldMeters, Math.PI / 2 - ax);
  Object.assign(lugeEcrite, { started: true, moving: true, s: 0.5 });
  // The ride before may have left a value here.
  etatBrume.fogInside = 0;
  etatJeu.playing = true;
  let fond = 0;
  let n = 0;
  // Gives up after 60 s, so a sled that stands still cannot hang the test.
  for (; loin() < 160 && n < 60 * hz; n++) {
    image();
    fond = Math.max(fond, etatBrume.fogInside);
  }
  // Time is counted in whole images, so at 30 a second it is exact to 0.033 s, within the 0.05 s
  // allowed below.
  return { secondes: n / hz, fond };
}

test('fog takes as long at 30, 60 and 144 images a second', () => {
  reglagesBrume.ENABLE_BRUME_VIVANTE = false;
  const [a, b, c] = [30, 60, 144].map(traverse);
  expect(b.fond).toBeGreaterThan(0.5);
  expect(Math.abs(a.secondes - b.secondes)).toBeLessThan(0.05);
  expect(Math.abs(c.secondes - b.secondes)).toBeLessThan(0.05);
  // The same ride without banks has to be quicker by 0.2 s, or the equal times above would prove
  // nothing about fog.
  reglagesBrume.ENABLE_FOG_BANKS = false;
  const clair = traverse(60);
  expect(clair.secondes).toBeLessThan(b.secondes - 0.2);
  Object.assign(reglagesBrume, { ENABLE_FOG_BANKS: true, ENABLE_BRUME_VIVANTE: true });
});
