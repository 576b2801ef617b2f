/*
 * Drives `saluts` past two placed characters and checks who calls, how often, and when a new game
 * lets them call again. The speech bubbles are replaced by a fake that notes each attempt but
 * confirms it only while `scene.entendu` is true. That confirmation is what stops further
 * attempts.
 */
import '../../tests/outils/sans-page';
import { beforeEach, expect, test, vi } from 'vitest';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { demarrePartie } from '../../modes/descentes/descente';
import { etatParties } from '../../modes/progres/parties';
import { saluts } from './saluts';

/** Greetings that began, and whether the character came to speak. */
const { entames, scene } = vi.hoisted(() => ({
  entames: [] as string[],
  scene: { entendu: true },
}));
vi.mock('../../modes/descentes/bulles', () => {
  const salue = (qui: string, dite?: () => void): void => {
    entames.push(qui);
    if (scene.entendu) dite?.();
  };
  return {
    npcExchange: salue,
    npcExchangeRudo: (dite?: () => void) => salue('rudo', dite),
    firstPlayHello: vi.fn(),
  };
});

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { getElementById: () => null, querySelector: () => null });
  editObjects.length = 0;
  // At 5000 m to the map, 0.501 is 5 m from a sled at 0.5, within the 8 m of a call; 0.55 is 250 m
  // away.
  for (const [type, u] of [
    ['mavine', 0.501],
    ['rudo', 0.55],
  ] as const) {
    editObjects.push({ type, u, v: 0.5 } as recObjet);
  }
  etatJeu.playing = true;
});

function passe(u: number): string[] {
  entames.length = 0;
  Object.assign(lugeEcrite, { started: true, rx: u, rz: 0.5 });
  saluts();
  saluts();
  // A copy, since the next pass empties the shared list.
  return [...entames];
}

test('each character greets once a game, and tries again until he was heard', () => {
  etatParties.partieNeuve = true;
  demarrePartie();
  scene.entendu = false;
  expect(passe(0.5)).toEqual(['mavine', 'mavine']);
  scene.entendu = true;
  expect(passe(0.5)).toEqual(['mavine']);
  expect(passe(0.55)).toEqual(['rudo']);
  expect(passe(0.6)).toEqual([]);
  // Back at the summit for the next run.
  demarrePartie();
  // `partieNeuve` wasn't set again, so this start keeps the greetings as done.
  expect([passe(0.5), passe(0.55)]).toEqual([[], []]);
  etatParties.partieNeuve = true;
  demarrePartie();
  expect([passe(0.5), passe(0.55)]).toEqual([['mavine'], ['rudo']]);
});
