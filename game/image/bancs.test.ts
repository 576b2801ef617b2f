// The authors' ride benches on the finished mountain: what they say of the game must hold.

import { beforeAll, expect, test, vi } from 'vitest';
import { chargeMontagne } from '../../atelier/montagne';
import { aCoups } from '../../author/bancs/camera';
import { analysePose, commandes as cameraVol } from '../../author/bancs/camera-vol';
import { commandes as chutes } from '../../author/bancs/chutes';
import { commandes as conduite } from '../../author/bancs/conduite';
import { sondeLuge } from '../../author/bancs/journal-luge';
import { commandes as ollies } from '../../author/bancs/ollie';
import { commandes as pompe } from '../../author/bancs/pompe';
import { commandes as posture } from '../../author/bancs/posture';
import { contexteConsole } from '../../author/contexte-console';
import { etatDescente } from '../../etat/etat-descente';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { POST_NOMS } from '../../terrain/formes/versants';
// First: the game asks for a page's store as it loads.
import { manette } from '../../tests/outils/sans-page';
import { pasEssai } from './pas-simulation';

beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'table').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A page without elements: whatever the benches look up is null.
  vi.stubGlobal('document', { getElementById: () => null });
  manette.axes.fill(0);
  await chargeMontagne();
  // The benches advance the game through this hook, so they ride with the same steps as the other
  // tests.
  contexteConsole.pas = pasEssai;
  lugePosee(0.5, 0.54, 0);
});

test.each([1, 1.5])('at weight %f a fully charged ollie clears a rail', (poids) => {
  conduite.gravite(poids);
  const gestes = ollies.ollie('essai') as { franchit_le_rail: boolean; vy: number }[];
  // The three gestures are ordered by charge: the first doesn't leave the snow, the second jumps
  // too low, and only the third gets over the rail.
  expect(gestes.map((g) => g.franchit_le_rail)).toEqual([false, false, true]);
  expect(gestes[0].vy).toBe(0);
  expect(gestes[2].vy).toBeGreaterThan(gestes[1].vy);
});

test.each(POST_NOMS.map((nom, i) => [nom, i]))('left to itself the sled goes down %s', (_, i) => {
  // The index picks the side to aim for; the name only serves the test's title.
  etatDescente.versantCible = i as number;
  expect(conduite.capDepart('essai')).toMatchObject({
    verdict: 'OK il part bien vers son versant',
  });
});

test('a slow pump makes no jump', () => {
  expect(ollies.ollie('pump', { geste: 'lent', pas: 1200 })).toMatchObject([{ ollies: 0 }]);
});

test('only a change of edge is slowed', () => {
  const { cout_neutre_s, temoin_appui_meme_cote: temoin } = conduite.carre();
  expect(cout_neutre_s).toBeGreaterThan(0.05);
  // Exact equality is meant: pressing again on the same side must cost nothing at all, not merely
  // little.
  expect(temoin.avec).toBe(temoin.sans);
});

test('in a turn to the right the sled leans to the right', () => {
  expect(posture.banking('luge')).toMatchObject({
    roulis_positif_penche: 'vers la DROITE du lugeur',
    en_virage_a_droite: 'roulis POSITIF',
  });
  // Reversing the sign must turn the lean outwards, which shows that the bench reads the sled and
  // doesn't just repeat a fixed answer. The call after it sets the sign to 1, so that later trials
  // don't lean the wrong way.
  expect(posture.banking({ luge: -1 })).toMatchObject({ penche: "vers l'EXTÉRIEUR" });
  expect(posture.banking({ luge: 1 })).toMatchObject({ sens_luge: 1 });
});

test('a slope moves the sled, which stays where the trial ended', () => {
  // A number copied before the trial, to be compared with the live state after it.
  const { rx } = etatLuge;
  const { vitesse_par_seconde: v } = pompe.pump('essai') as {
    vitesse_par_seconde: { kmh: number }[];
  };
  expect(v.at(-1)!.kmh).toBeGreaterThan(v[0].kmh + 30);
  expect(etatLuge.rx).not.toBe(rx);
});

test('the survey of a descent gathers until it is stopped', () => {
  chutes.chute('mesure');
  posture.inertie('essai', 300);
  const { sol } = chutes.chute('stop') as { sol: { n: number; max: number } };
  expect(sol.n).toBeGreaterThan(100);
  posture.inertie('essai', 60);
  // The second ride comes after the stop, so the count must still be the one that the stop
  // returned.
  expect(chutes.faute()).toMatchObject({ arme: false, sol: { n: sol.n } });
});

test('a survey that grows too long keeps its end', () => {
  chutes.chute('mesure');
  // This notes 200,001 values, one more than is kept. The greatest is the last one written, so a
  // maximum of 200,000 proves that the oldest was dropped; losing the newest would give 199,999.
  for (let v = 0; v <= 200_000; v++) {
    lugeEcrite.vLat = v;
    sondeLuge.fNote!(false, v);
  }
  expect(chutes.chute('stop')).toMatchObject({ sol: { n: 200_000, max: 200_000 } });
});

test('the camera is followed through a jump and back to the snow', () => {
  const { now } = performance;
  const { pose, hauteur_m, apres_pose } = cameraVol.camVol(0.25, { u: 0.5, v: 0.6 });
  // The page's clock must be the same function after the bench as before it.
  expect(performance.now).toBe(now);
  expect(pose).toBeGreaterThan(40);
  expect(hauteur_m).toBeGreaterThan(2);
  expect(apres_pose?.courbe_exces_m).toHaveLength(46);
  // The journal runs from the first image to 90 after the touchdown: a touchdown at image 50 gives
  // 141 entries.
  expect(cameraVol._camVolJ).toHaveLength(pose + 91);
  // Without a touchdown there is nothing to tell.
  expect(cameraVol.camVol(0.25, { elan: 10, images: 10 })).toMatchObject({
    pose: -1,
    vol_s: null,
    apres_pose: null,
  });
});

test('a camera that swings after the touchdown is measured from where it comes to rest', () => {
  const image = { fov: 46, lift: 0, monte: 0, lisse: 0, ry: 0, gy: 0, air: 0, v: 0 };
  // The camera lands at image 2 and rests at 5. Its peak of 7 is 2 too high, and the tilt, its
  // mirror image, is off by 2 as well. One image later 6 is still 1 too high; two images after
  // landing, 5.05 counts as settled.
  const suite = [5, 5, 7, 6, 5.05, 5].map((cy, i) => ({ ...image, i, cy, tang: -cy }));
  expect(analysePose(suite, 2, 3)).toMatchObject({
    exces_camera_pose_m: 2,
    bascule_objectif_deg: 2,
    images_pour_se_poser: 2,
    a_l_image_apres_pose: 1,
  });
});

// The jolt is the change from one stride to the next. The second row has strides 2, 0, 4, 2, whose
// greatest change is 4; two points give a single stride and nothing to compare it with.
test.each([
  ['an even way', [0, 2, 4, 6], 0],
  ['one image that falls behind', [0, 2, 2, 6, 8], 4],
  ['too few images', [0, 9], 0],
])('worst jolt of %s', (_nom, xs, pire) => {
  expect(aCoups(xs.map((x) => [x, 0])).pire).toBe(pire);
});
