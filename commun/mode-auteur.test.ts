/*
 * Checks which page addresses open the author's tools and which count as served by the local
 * server. The stored switch sways the first answer and has no part in the second; the game's two
 * start addresses are refused by both.
 */
import { expect, test } from 'vitest';
import { START_URL, START_URL_CHROMIUM } from '../shell/fichiers';
import { estMachineAuteur, modeAuteurActif, serveurLocal } from './mode-auteur';

/**
 * The store comes as a function, because merely reaching for it may throw.
 */
const stocke = (valeur: string | null) => () => ({ getItem: () => valeur });

test.each([
  [START_URL, null, false],
  [START_URL, '1', false],
  [START_URL_CHROMIUM, '1', false],
  ['http://LOCALHOST:5173/', null, true],
  ['http://[::1]/', null, true],
  ['file:///jeu/index.html', null, true],
  ['http://localhost/', '0', false],
  ['https://exemple.fr/', null, false],
  ['https://exemple.fr/', '1', true],
  ['https://exemple.fr/', 'yes', false],
])('%s with %s stored: %s', (adresse, valeur, ouvert) => {
  expect(modeAuteurActif(new URL(adresse), stocke(valeur))).toBe(ouvert);
});

test('a store that cannot be read leaves the decision to the place', () => {
  const ferme = () => {
    throw new Error('stockage refusé');
  };
  expect(modeAuteurActif(new URL('http://127.0.0.1/'), ferme)).toBe(true);
  expect(estMachineAuteur(new URL(START_URL_CHROMIUM))).toBe(false);
});

// `10.exemple.fr` begins like a private address but fails the pattern, which wants digits in all
// four places.
test.each([
  [START_URL, false],
  [START_URL_CHROMIUM, false],
  ['https://exemple.fr/', false],
  ['https://10.exemple.fr/', false],
  ['http://localhost/', true],
  ['http://192.168.1.20/', true],
  ['http://10.0.0.2/', true],
])('files of %s are saved: %s', (adresse, ici) => {
  expect(serveurLocal(new URL(adresse))).toBe(ici);
});
