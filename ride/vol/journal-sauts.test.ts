/*
 * Drives the shared sled state and a hand-moved clock through short flights, calling the journal
 * once per image. Each flight ends in a pause, which makes the journal write its queue to an
 * in-memory store that the tests read back. The store is emptied before each test, but the
 * journal's own list carries over.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const stock = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (cle: string) => stock.get(cle) ?? null,
  setItem: (cle: string, v: string) => stock.set(cle, v),
});
vi.stubGlobal('location', { protocol: 'http:', hostname: 'localhost' });
vi.mock('../../terrain/hauteurs/elevation', () => ({ hU: () => 0 }));

import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite as e, VITESSE_MS } from '../../etat/etat-luge';
import { SAUTS_CLE, sautJ, sautsMaj } from './journal-sauts';
import { VGRAV } from './vol';

let t = 0;
vi.spyOn(performance, 'now').mockImplementation(() => t);

/** Flies `pas` steps off flat ground at 72 km/h, then pauses. */
function saute(pas: number): void {
  Object.assign(e, { started: true, airborne: true, s: 20 / VITESSE_MS, ry: 0, rz: 0.5, ryaw: 0 });
  e.vy = (VGRAV * pas) / 2;
  for (let i = 0; i <= pas; i++) {
    // The last pass is the touchdown, so a flight lasts `pas` / 60 s: 60 steps give 1 s.
    e.airborne = i < pas;
    sautsMaj();
    e.rz += 20 / 60 / 5000;
    t += 1000 / 60;
  }
  etatJeu.paused = true;
  sautsMaj();
  etatJeu.paused = false;
}

const ranges = (): { duree_s: number }[] => JSON.parse(stock.get(SAUTS_CLE) ?? '[]');

beforeEach(() => {
  stock.clear();
  Object.assign(etatJeu, { playing: true, paused: false, arriveeOuverte: false });
});

test('a flight is measured beside the law, and stored once nobody rides', () => {
  saute(60);
  const [saut] = ranges();
  expect(saut).toMatchObject({ v_levre_kmh: 98, duree_s: 1, portee_mesuree_m: 20, gravite: 1.5 });
  expect(saut).toMatchObject({ duree_calculee_s: 1, portee_calculee_m: 20, cap_ecart_deg: 0 });
  expect(sautJ.at(-1)!.pts.length / 3).toBeCloseTo(10, -1);
});

// 17 steps last 0.28 s, under the 0.3 s that storing asks for; 18 just reach it.
test('a hop is noted but not stored', () => {
  const n = sautJ.length;
  saute(17);
  expect([sautJ.length, ranges().length]).toEqual([n + 1, 0]);
  saute(18);
  expect(ranges()).toHaveLength(1);
});

// The first text fails to parse; the second parses, but not to an array.
test.each(['{oups', '{"a":1}'])('a list that reads %s is replaced', (texte) => {
  stock.set(SAUTS_CLE, texte);
  saute(30);
  expect(ranges()).toHaveLength(1);
});

// The new flight, 30 steps or 0.5 s, goes in front and pushes the last one out.
test('the list keeps the newest 300', () => {
  stock.set(SAUTS_CLE, JSON.stringify(Array(300).fill({ duree_s: 9 })));
  saute(30);
  expect([ranges().length, ranges()[0].duree_s]).toEqual([300, 0.5]);
});
