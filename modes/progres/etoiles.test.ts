/*
 * Drives the star hunt from the stored mask through pickup to the looks it unlocks, with the
 * sound, the speech bubbles and the counter mocked. Each test starts from an empty store, a mask
 * of zeros and one star, number 0, within reach of `etoilesPas`. Tests place the sled through
 * `lugeEcrite` or load a mask with `chasseCharge`, then read the store and the state of the looks.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted above the imports because `etoiles-trouvees` reads `localStorage` as it loads, to fill
 * `etatChasse`.
 */
const magasin = vi.hoisted(() => {
  const textes = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (cle: string) => textes.get(cle) ?? null,
    setItem: (cle: string, v: string) => textes.set(cle, v),
    removeItem: (cle: string) => textes.delete(cle),
  });
  vi.stubGlobal('document', { getElementById: () => null, querySelector: () => null });
  return textes;
});
const { banniereEtoiles } = vi.hoisted(() => ({ banniereEtoiles: vi.fn() }));
vi.mock('./hud-etoiles', () => ({
  banniereEtoiles,
  compteurEtoiles: () => null,
  hudChasseMaj: () => {},
  chasseResume: () => [],
}));
vi.mock('../descentes/bulles', () => ({ npcExchange: vi.fn(), firstPlayHello: vi.fn() }));
// The rest of the module stays real: the pickup code still reads `CRIS.oui` from it.
vi.mock('../../audio/audio-jeu', async (vrai) => ({
  ...(await vrai<object>()),
  playBrut: vi.fn(),
}));

import { setCatchVoix } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite } from '../../etat/etat-luge';
import { etatAspect } from '../../ride/lugeur/luge-aspect';
import { apparenceCharge, chooseNeon, etatApparence } from './choix-apparence';
import { chasseCharge } from './etoiles';
import { PICKUPS } from './etoiles-dessin';
import { etoilesPas } from './etoiles-ramassage';
import { chasseNorm, chasseTrouves } from './etoiles-trouvees';

setCatchVoix(false);

/**
 * Finds stars 0 to n - 1; `chasseNorm` fills the mask up to fifty with zeros.
 */
const trouve = (n: number) => chasseCharge('1'.repeat(n));

beforeEach(() => {
  magasin.clear();
  banniereEtoiles.mockClear();
  // Removes up to fifty stars and leaves this one at index 0, so a pickup can only set the first
  // character of the mask.
  PICKUPS.splice(0, 50, { u: 0.6, v: 0.5, baseY: 100, collected: false });
  // Comes after the clearing, so the store holds fifty zeros even in a test that takes nothing.
  chasseCharge('');
});

test.each([
  ['1x1', '11'],
  ['1'.repeat(60), '1'.repeat(50)],
  [null, ''],
])('%j holds the stars %j', (lu, debut) => {
  expect(chasseNorm(lu)).toBe(debut.padEnd(50, '0'));
});

test.each([
  ['beside it on the snow', 4, 0, false, 1],
  ['out of reach', 4.3, 0, false, 0],
  ['far above it in the air', 0, 6, true, 0],
  ['through it in the air', 0, 4, true, 1],
  ['whose place is lost', Number.NaN, 0, false, 0],
  ['whose height is lost', 0, Number.NaN, true, 0],
])('a sled %s', (_nom, metres, dessus, airborne, pris) => {
  // Metres become shares of a map 5000 m wide: 4 m lies within the reach of 4.2 m, 4.3 m outside
  // it.
  Object.assign(lugeEcrite, { rx: 0.6 + metres / 5000, rz: 0.5, ry: 100 + dessus, airborne });
  etoilesPas();
  // The second step finds the star already collected and skips it, so it counts once.
  etoilesPas();
  expect(chasseTrouves()).toBe(pris);
  expect(magasin.get('crivane.chasse')).toBe(String(pris).padEnd(50, '0'));
});

test('the tenth star unlocks a neon; a new game hides nothing and locks it again', () => {
  // Star 0 is the one still missing, so taking it makes ten, a multiple of `CHASSE_PAR_PALIER`.
  chasseCharge(`0${'1'.repeat(9)}`);
  Object.assign(lugeEcrite, { rx: 0.6, rz: 0.5, airborne: false });
  etoilesPas();
  expect(banniereEtoiles).toHaveBeenCalledExactlyOnceWith(
    10,
    'Nouveau néon\u00a0: Vert',
    'À activer dans « Apparence de la luge »',
  );
  chooseNeon('green');
  expect(etatAspect).toMatchObject({ ENABLE_SLED_NEON: true, NEON_COL: 0x36e05a });
  chasseCharge('');
  expect(PICKUPS[0].collected).toBe(false);
  expect(etatAspect.ENABLE_SLED_NEON).toBe(false);
  // Locking takes the neon off the sled but keeps the stored choice.
  expect(magasin.get('crivane.neonChoice')).toBe('green');
});

test('one neon at a time, none that is locked, and glass beside it', () => {
  trouve(29);
  chooseNeon('pink');
  expect(etatApparence.neonChoice).toBe('');
  trouve(40);
  chooseNeon('green');
  chooseNeon('pink');
  chooseNeon('glass');
  expect(etatApparence).toMatchObject({ neonChoice: 'pink', glassChosen: true });
  // Choosing the neon already worn takes it off and leaves the glass alone.
  chooseNeon('pink');
  expect(etatApparence).toMatchObject({ neonChoice: '', glassChosen: true });
  expect(magasin.get('crivane.neonChoice')).toBe('');
});

test('the day outlives a game that has not earned it', () => {
  trouve(50);
  chooseNeon('jour');
  expect(etatJeu.ENABLE_MODE_JOUR).toBe(true);
  chasseCharge('');
  expect(etatJeu.ENABLE_MODE_JOUR).toBe(false);
  // Nothing is chosen anew here: the day returns because the choice outlasted the lock.
  trouve(50);
  expect(etatJeu.ENABLE_MODE_JOUR).toBe(true);
  chooseNeon('jour');
});

test('a colour of older versions becomes green', () => {
  magasin.set('crivane.neonChoice', 'cyan');
  apparenceCharge();
  expect(etatApparence.neonChoice).toBe('green');
  expect(magasin.get('crivane.neonChoice')).toBe('green');
});
