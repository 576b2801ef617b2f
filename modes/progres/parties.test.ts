/*
 * Runs the save modules against a localStorage kept in a Map, from writing and resuming a game to
 * repairing a damaged list. Tests mostly put a list into the store as JSON, act, then read it back
 * through getSaves. The game's state lives in module objects such as `etatParties` and `records`,
 * which the tests share, so beforeEach sets the save state back and empties the store but for its
 * reset marks. A closed window is played by loading the modules afresh over the same Map.
 */
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted above the imports, so that the stubs already stand when an imported module is evaluated.
 */
const stock = vi.hoisted(() => {
  const textes = new Map<string, string>();
  const etat = { textes, plein: false };
  vi.stubGlobal('localStorage', {
    getItem: (cle: string) => textes.get(cle) ?? null,
    setItem: (cle: string, v: string) => {
      const place = textes.get(cle)?.length ?? -1;
      // Full means that no text may grow: one of equal or smaller length still replaces the old
      // one. An absent key counts as -1, so even an empty text is refused there.
      if (etat.plein && v.length > place) throw new Error('QuotaExceededError');
      textes.set(cle, v);
    },
    removeItem: (cle: string) => textes.delete(cle),
  });
  vi.stubGlobal('document', { getElementById: () => null, querySelector: () => null });
  return etat;
});
const { showSaveToast, crMsg } = vi.hoisted(() => ({ showSaveToast: vi.fn(), crMsg: vi.fn() }));
vi.mock('../../commun/message', () => ({
  showSaveToast,
  crMsg,
  crMsgCache: vi.fn(),
}));

import { setCatchVoix } from '../../commun/muet';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu, finChargementOuvre } from '../../etat/etat-jeu';
import { demarrePartie } from '../descentes/descente';
import { resetRun } from '../descentes/relance';
import { chasseRamasse } from './etoiles-ramassage';
import { medGagnees } from './medailles-jeu';
import { partieMarque } from './partie-interrompue';
import { autoSaveLocal, etatParties, getSaves, partiesInstalle, saveGame } from './parties';
import { creeArchive, importeArchive } from './parties-portables';
import { records, recordsEcrit } from './records';
import { CLE_PARTIES, dernierePartie, type Partie, retireLivraisons } from './sauvegarde-locale';

setCatchVoix(false);

const range = (parties: unknown) => stock.textes.set(CLE_PARTIES, JSON.stringify(parties));

beforeEach(() => {
  for (const cle of stock.textes.keys()) {
    // Without its marks a start forgets all times.
    if (!cle.startsWith('crivane.reset')) stock.textes.delete(cle);
  }
  stock.plein = false;
  showSaveToast.mockClear();
  crMsg.mockClear();
  Object.assign(etatParties, { resumeId: null, pendingResume: null, partieNeuve: true });
  demarrePartie();
  partieMarque(null);
});

/** The window closes without a word, and opens again on the same store. */
async function rouvre(): Promise<Partie[]> {
  // Fresh modules forget everything held in memory, while the stubbed store stays. What getSaves
  // returns afterwards can only have come through the store.
  vi.resetModules();
  return (await import('./parties')).getSaves();
}

test('what a game reached before its window closed is in the saved game', async () => {
  const ghost = { ms: 40_000, pts: [0, 0, 0, 9, 9, 40] };
  const avant = { d: { 1: 50_000 }, dd: { 1: 5 }, c: { MACBA: 70_000 }, f: {} };
  const partie = {
    id: 9,
    ts: 1,
    versant: 3,
    neon: 'green',
    chasse: '01',
    temps: avant,
    nom: 'Nuit',
  };
  range([{ id: 10, ts: 2 }, partie]);
  Object.assign(etatParties, { partieNeuve: true, pendingResume: partie, resumeId: 9 });
  resetRun();
  // Index 4 is the fifth mark: the resumed "01" becomes "01001", with zeros up to 50.
  chasseRamasse(4);
  // `c` is left out on purpose: its MACBA time has to come from the resumed game, while d, dd and
  // f take the new values.
  Object.assign(records, { d: { 1: 40_000 }, dd: { 1: 7 }, f: { Davoriz: ghost } });
  recordsEcrit();

  const [autre, reprise] = await rouvre();
  expect(autre).toEqual({ id: 10, ts: 2 });
  expect(reprise).toMatchObject({
    id: 9,
    versant: 3,
    neon: 'green',
    nom: 'Nuit',
    chasse: '01001'.padEnd(50, '0'),
    temps: { d: { 1: 40_000 }, dd: { 1: 7 }, c: { MACBA: 70_000 }, f: { Davoriz: ghost } },
  });
  // Once is enough: the next start adds nothing.
  expect(reprise.ts).toBeGreaterThan(1);
  expect(await rouvre()).toEqual([autre, reprise]);
});

test('a new game whose window closes is kept as soon as it holds anything', async () => {
  resetRun();
  Object.assign(etatParties, { partieNeuve: true, resumeId: null });
  resetRun();
  expect(await rouvre()).toEqual([]);
  // The star is found while no stored text may grow, so it survives only if it overwrites a text
  // already there without lengthening it.
  stock.plein = true;
  chasseRamasse(0);
  stock.plein = false;
  expect(await rouvre()).toMatchObject([{ nom: 'Partie 1', chasse: '1'.padEnd(50, '0') }]);
});

test('a game keeps its place, identity and name from one save to the next', async () => {
  range([
    { id: 7, ts: 1, nom: 'Ma luge' },
    { id: 5, ts: 2 },
  ]);
  // With this id writeSaveSlot finds game 7 and replaces it at index 0 instead of putting a new
  // game in front. Game 5 is named on the way: "Ma luge" carries no number, so it becomes "Partie
  // 1".
  etatParties.resumeId = 7;
  records.d[2] = 50_000;
  expect(await saveGame()).toBe(true);
  const [premiere, seconde] = getSaves();
  expect(premiere).toMatchObject({ id: 7, nom: 'Ma luge', temps: { d: { 2: 50_000 } } });
  expect(premiere.ts).toBeGreaterThan(1);
  expect(seconde).toMatchObject({ id: 5, nom: 'Partie 1' });
});

test.each([
  ['an unreadable list', '{"id":1}', /illisibles/],
  ['a list of something else', '[1]', /illisibles/],
  ['eight games already', JSON.stringify(Array(8).fill({ id: 1, ts: 1 })), /8 parties au maximum/],
])('%s: nothing is written, and the player knows', async (_nom, texte, raison) => {
  stock.textes.set(CLE_PARTIES, texte);
  expect(await saveGame()).toBe(false);
  // In the case of eight games the list has been read and its games named in memory before the
  // limit stops the save. The same text shows that none of this reached the store.
  expect(stock.textes.get(CLE_PARTIES)).toBe(texte);
  expect(showSaveToast).toHaveBeenCalledWith(expect.stringMatching(raison), false);
  expect(etatParties.resumeId).toBeNull();
});

test.each([
  ['one damaged game among good ones', '[{"id":3,"ts":1},null,{"id":4,"ts":1}]', [3, 4]],
  ['a text cut short', '[{"id":3,"ts":1},{"id":4', []],
  ['no list at all', '{"id":3}', []],
])('%s: set aside as it was, said once, and the game saves again', async (_nom, texte, gardees) => {
  stock.textes.set(CLE_PARTIES, texte);
  // The notice waits for finChargement, so loading has to end before crMsg can be called.
  finChargementOuvre();
  partiesInstalle({ refreshTitleContinue() {} });
  partiesInstalle({ refreshTitleContinue() {} });
  await expect.poll(() => crMsg).toHaveBeenCalledTimes(1);
  // A single key holds the damaged text, so the second start has not set it aside again.
  expect([...stock.textes.values()].filter((t) => t === texte)).toHaveLength(1);
  expect(getSaves().map((p) => p.id)).toEqual(gardees);
  expect(await saveGame()).toBe(true);
  expect(getSaves()).toHaveLength(gardees.length + 1);
});

test('a game that somebody copied in the store is another game from the next start on', () => {
  // The first holder of 5 keeps it. New ids also avoid those further down the list: 1 belongs to
  // the last game, so the copy gets 2 and the game without an id gets 3.
  range([{ id: 5, nom: 'Une' }, { id: 5, nom: 'Copie' }, { nom: 'Sans' }, { id: 1, nom: 'Autre' }]);
  partiesInstalle({ refreshTitleContinue() {} });
  expect(getSaves().map(({ id, nom }) => [id, nom])).toEqual([
    [5, 'Une'],
    [2, 'Copie'],
    [3, 'Sans'],
    [1, 'Autre'],
  ]);
});

test('a record where a name or a time should be costs that game only that', async () => {
  // Survives JSON, yet String() and Number() both throw on it, since neither of its conversion
  // methods can be called. One such field could otherwise make the whole list fail.
  const fou = { toString: 1, valueOf: 1 };
  range([
    { id: 6, ts: 2, nom: 'Saine' },
    { id: 5, ts: fou, nom: fou, tricksBest: fou, chasse: '01' },
  ]);
  expect(await saveGame()).toBe(true);
  const parties = getSaves();
  expect(parties.slice(1)).toEqual([
    { id: 6, ts: 2, nom: 'Saine' },
    { id: 5, nom: 'Partie 1', chasse: '01' },
  ]);
  expect(dernierePartie(parties)).toBe(parties[0]);
  expect(creeArchive(localStorage).donnees.saves).toHaveLength(3);
});

test('a game saved under a wrong clock is not the last one for a year', () => {
  const maintenant = Date.now();
  // In hours from now: 20 ahead, 400 days ahead, 5 ago. A lead of 20 hours still counts as the
  // latest save; one of 400 days loses to any other game here and wins only when alone.
  const [demain, tard, avant] = [20, 400 * 24, -5].map((h, i) => {
    return { id: i + 1, ts: maintenant + h * 3_600_000 };
  });
  expect(dernierePartie([tard, avant])).toBe(avant);
  expect(dernierePartie([avant, demain, tard])).toBe(demain);
  expect(dernierePartie([tard])).toBe(tard);
});

test('a full store fails aloud and leaves the former list', async () => {
  range([{ id: 3, ts: 1 }]);
  // From here on neither a new key nor a longer list gets in.
  stock.plein = true;
  expect(await saveGame()).toBe(false);
  expect(getSaves()).toEqual([{ id: 3, ts: 1 }]);
  expect(showSaveToast).toHaveBeenCalledWith('Enregistrement local impossible', false);
});

test('a resumed game brings its slope, times and medals, and loses nothing when saved', () => {
  const partie: Partie = {
    id: 9,
    ts: 1,
    versant: 3,
    neon: 'pink',
    glass: true,
    chasse: '1'.repeat(40).padEnd(50, '0'),
    temps: { d: { 3: 30_000 }, dd: { 3: 5 }, c: { MACBA: 70_000 }, f: {} },
    medailles: { d0: 'or' },
    tricksBest: 5000,
    nom: 'Nuit',
  };
  range([partie]);
  // A time left by another game. Resuming must replace it, or it would be saved into game 9.
  records.d[0] = 1;
  Object.assign(etatParties, { partieNeuve: true, pendingResume: partie, resumeId: 9 });
  resetRun();
  expect(etatDescente.versantCible).toBe(3);
  // applyResume hands medCharge no saved medals and calls it after the times are loaded. The
  // stored d0 has no time behind it and goes; the 30 s under key 3 gives d3.
  expect(medGagnees).toEqual({ d3: 'or' });
  // autoSaveLocal returns at once unless a game is being played. The flag goes back to false
  // afterwards because getSaves looks at it too, and the next test counts on it.
  etatJeu.playing = true;
  autoSaveLocal();
  etatJeu.playing = false;
  expect(getSaves()).toEqual([{ ...partie, ts: expect.any(Number), medailles: { d3: 'or' } }]);
});

test('nothing is saved from the title screen', () => {
  autoSaveLocal();
  expect(stock.textes.has(CLE_PARTIES)).toBe(false);
});

test('former deliveries leave their slope behind', () => {
  stock.textes.set('crivane.skills', '{}');
  range([
    { id: 1, ts: 1, target: 3, score: 10 },
    { id: 2, ts: 1, versant: 1, target: 3 },
  ]);
  retireLivraisons(localStorage);
  // The old `target` fills in a missing `versant` only: game 1 takes 3, game 2 keeps its 1. Both
  // lose the old fields.
  expect(getSaves()).toEqual([
    { id: 1, ts: 1, versant: 3 },
    { id: 2, ts: 1, versant: 1 },
  ]);
  expect(stock.textes.has('crivane.skills')).toBe(false);
});

test('imported games owe nothing to a game whose window closed', async () => {
  etatParties.partieNeuve = true;
  resetRun();
  expect(await rouvre()).toEqual([]);
  const nuit = { id: 3, ts: 1, nom: 'Nuit' };
  // The archive's 900 becomes the store's trick record. importeArchive sets a running game's mark
  // back to 0, so that the next start doesn't take this record for that game's progress and add a
  // second game beside "Nuit".
  const donnees = { saves: [nuit], tricksBest: 900 };
  importeArchive(localStorage, { format: 'crivane', version: 1, date: '', donnees });
  expect(await rouvre()).toEqual([nuit]);
});
