// The game must start and ride whatever it finds, no data at all or a store full of rubbish, and
// the player must read what he misses.
import { expect, test } from 'vitest';
import { ouvreJeu } from '../outils/page';
import { type ConsoleJeu, nouvellePartie } from '../outils/partie';

/**
 * Opens a fresh page for each kind of damage, since missing files and spoilt storage must be in
 * place before the game loads. Where the game can still be played, it begins one and, for the
 * damaged data, rides by simulation steps; then it looks for the message that tells the player.
 * Files go missing in two ways: `absents` names those to be withheld, while the last cases leave a
 * request without any answer.
 */
declare const __M: ConsoleJeu;

const CLES = [
  'bestTimes',
  'coursesRecords',
  'medailles',
  'modelSizes',
  'montagne.edit',
  'montagne.sculpt',
  'mtn',
  'neonChoice',
  'poseLugeur.tobrik',
  'positionLugeur.tobrik',
  'prefs',
  'saves',
  'skills',
  'tailleTextes',
];

/**
 * A lone brace is no valid JSON, so `JSON.parse` throws for each of these keys.
 */
const illisible = Object.fromEntries(CLES.map((cle) => [`crivane.${cle}`, '{']));

/** Readable, in about the right form, and wrong in every value. */
const fausse = {
  ...Object.fromEntries(CLES.map((cle) => [`crivane.${cle}`, '[null,{"u":"a","v":1e999}]'])),
  'crivane.modelSizes': '{"arche-depart.glb":1e999,"tobrik":"grand","luge":-3}',
  'crivane.montagne.sculpt': '[{"x":0,"z":0,"r":50,"a":1e999},{"x":"a","z":9,"r":50,"a":5}]',
  'crivane.mtn': '{"hauteur":1e999,"graine":"x"}',
  'crivane.positionLugeur.tobrik': '{"rider":[1e999,null,"a"],"luge":0}',
  'crivane.poseLugeur.tobrik': '{"legThigh":1e999,"armUp":"haut"}',
  'crivane.prefs': '{"renderScale":1e999,"shadowQ":"fines","qualiteAuto":3}',
  'crivane.saves': '[{"id":null,"name":{"a":1},"time":"hier"},7]',
};

test.each([
  ['no data file', { absents: /\/(assets|edits)\// }, /silhouette de secours/i],
  ['no picture of the ground', { absents: /Relief\/sol\.png/ }, /montagne n’a pas pu/i],
  ['no pistes', { absents: /Relief\/pistes\.json/ }, /montagne n’a pas pu/i],
  ['no placed objects', { absents: /edits\/Vuriziv/ }, /montagne n’a pas pu/i],
  ['a store that cannot be read', { stockage: illisible }, /sauvegarde illisible/i],
  ['a store of wrong values', { stockage: fausse }, /sauvegarde illisible/i],
])('%s', async (_nom, ouverture, message) => {
  const jeu = await ouvreJeu(ouverture);
  try {
    await nouvellePartie(jeu.page);
    const { avant, apres } = await jeu.page.evaluate(() => {
      // Sets the sled 250 m from the middle and turns it outward, then plays 600 steps, ten
      // seconds at 60 a second; a sled that is stuck would not gain the 50 m asked for below.
      __M.tp(0.55, 0.5);
      __M.setYaw(90);
      __M.setPump(1);
      const avant = __M.state();
      __M.step(600);
      return { avant, apres: __M.state() };
    });
    expect(Number(apres.distM)).toBeGreaterThan(Number(avant.distM) + 50);
    // JSON reads 1e999 as Infinity, which still has the type of a number; taken over unchecked, it
    // could surface here as NaN.
    for (const v of Object.values(apres)) expect(v).not.toBeNaN();
    expect(jeu.plaintes.filter((p) => p.startsWith('pageerror'))).toEqual([]);
    expect(await jeu.page.locator('.crMsg').textContent()).toMatch(message);
  } finally {
    await jeu.ferme();
  }
});

test('a game whose script can’t be loaded says so', async () => {
  const jeu = await ouvreJeu({ absents: /build\/game\.js/ });
  try {
    await jeu.page.getByText('Le jeu n’a pas réussi à se lancer.').waitFor({ timeout: 120_000 });
  } finally {
    await jeu.ferme();
  }
});

test.each([
  ['an effect', 'Boost.json', 'pas pu se charger en entier', true],
  ['the ground', 'formes-relief.json', 'pas réussi à se lancer', false],
])('%s that never comes is told, and leaves nobody waiting', async (_nom, absent, dit, joue) => {
  const jeu = await ouvreJeu({
    stockage: { absent },
    // Runs inside the page and can't see the variables of the test, which is why the file's name
    // travels through localStorage.
    avant: () => {
      // The originals are kept before they are replaced; otherwise the new functions would call
      // themselves.
      const { fetch, setInterval } = globalThis;
      // Neither resolves nor rejects, so no error handler runs and only a time limit can end the
      // wait.
      const muet = new Promise<Response>(() => {});
      const absent = localStorage.getItem('absent')!;
      globalThis.fetch = (quoi, ...a) =>
        (quoi instanceof Request ? quoi.url : String(quoi)).includes(absent)
          ? muet
          : fetch(quoi, ...a);
      // Nobody waits a minute here before he gives up.
      globalThis.setInterval = ((fait: () => void, ms: number) =>
        setInterval(fait, ms === 60_000 ? 10_000 : ms)) as typeof globalThis.setInterval;
    },
  });
  try {
    await jeu.page.getByText(dit).waitFor({ timeout: 170_000 });
    // Without the effect a game must still begin; without the ground the message is all there is.
    if (joue) await nouvellePartie(jeu.page);
  } finally {
    await jeu.ferme();
  }
});
