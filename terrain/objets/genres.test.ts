/*
 * Puts the same model names to all the yes-or-no questions about placed objects and compares the
 * full set of answers, so a name that wrongly gains a trait fails just like one that loses it. Two
 * last cases ask `genre` itself how words that disagree are settled.
 */
import { expect, test } from 'vitest';
import { estTronc } from '../../ride/chocs/troncs';
import { estRail } from '../../ride/figures/slide';
import { SOLID_TYPES } from '../../ride/hors-jeu/obstacles-solides';
import { estLampadaire } from '../../world/mobilier/lampadaire';
import { genre } from './genres';
import { estBatiment, estEclaire, estHabitation } from './plats';
import { estTremplin } from './tremplin';

/**
 * Key order matters: the names of the questions answered yes are joined in this order, and the
 * expected strings follow it.
 */
const QUESTIONS = {
  batiment: estBatiment,
  habitation: estHabitation,
  eclaire: estEclaire,
  solide: (type: unknown) => SOLID_TYPES.test(type),
  rail: estRail,
  tremplin: estTremplin,
  tronc: estTronc,
  lampadaire: estLampadaire,
};

test.each([
  ['glb:Chalets/Chalet-02.glb', 'batiment habitation eclaire solide'],
  ['glb:Bâtiment-03.glb', 'batiment habitation eclaire solide'],
  ['glb:Chapelle-building.glb', 'batiment eclaire solide'],
  ['glb:Muret-alpage-batiment.glb', 'batiment solide'],
  ['glb:rpgpp_lt_bird_house_01.glb', ''],
  // Built into the game: no model that could level the ground.
  ['house', 'habitation eclaire solide'],
  ['glb:rail-01.glb', 'rail'],
  ['glb:muret-slides.glb', 'solide rail'],
  ['rail', ''],
  ['glb:barrel-01.glb', ''],
  ['glb:panneau-chute-pierres.glb', ''],
  ['glb:Kicker.glb', 'tremplin'],
  ['glb:pumptrack-a.glb', 'tremplin'],
  ['glb:tour.glb', 'eclaire'],
  ['glb:tronc.glb', 'tronc'],
  ['glb:Lamp-post.glb', 'lampadaire'],
  ['streetlamp2', 'lampadaire'],
  ['glb:Rochers/rock-stylized-03.glb', 'solide'],
  ['glb:roche.glb', 'solide'],
  ['glb:Carriere-paroi-building.glb', 'solide'],
  ['glb:roche-relief-01.glb', ''],
  ['constructor', ''],
  [undefined, ''],
])('%s: %s', (type, attendu) => {
  const oui = Object.entries(QUESTIONS).filter(([, question]) => question(type as string));
  expect(oui.map(([nom]) => nom).join(' ')).toBe(attendu);
});

test('of two words that disagree, the upper one of the table decides', () => {
  // Rows are applied from the bottom up, so `haie` writes its sound over the `maison` of `chalet`.
  expect(genre('glb:Haie-du-chalet.glb').son).toBe('sapin');
  // `rocher` replaces the sound but says nothing of `habite`, which stays true from `chalet`.
  expect(genre('glb:Chalet-des-rochers.glb')).toMatchObject({ son: 'rocher', habite: true });
});
