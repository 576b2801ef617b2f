// Names that say where a picture was taken, and the rows of a recorded descent.
import { expect, test, vi } from 'vitest';

vi.stubGlobal('location', new URL('http://localhost/'));
const envois: { nom: string; doc: { points: number[][] } }[] = [];
// Stands in for the server: keeps each body as parsed and answers with the name it was sent.
vi.stubGlobal('fetch', async (_adresse: string, { body }: { body: string }) => {
  envois.push(JSON.parse(body));
  return { json: async () => ({ ok: true, nom: envois.at(-1)!.nom }) };
});

import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite, VITESSE_MS } from '../../etat/etat-luge';
import * as captures from './captures';
import { reglages, rjBuf, rjEchantillonne, rjSauve } from './rejeu';

// In the second row, 20 m/s × 3.6 = 72 km/h, and 0.3 lies 0.2 from the middle at 0.5, giving r40.
// Numbers are padded to three digits, but 1000 keeps its four.
test.each([
  [1, 0.5, 0.24, 0, 'cap001-Davoriz-r52-1200m-0kmh'],
  [1000, 0.3, 0.5, 20, 'cap1000-Vodar-r40-1500m-72kmh'],
  [12, 0.3, 0.7, 0, 'cap012-Zuvuriz-Vodar-r57-1086m-0kmh'],
])('picture %i at %f, %f', (n, rx, rz, ms, nom) => {
  expect(captures.nomCapture(n, { rx, rz, s: ms / VITESSE_MS })).toBe(nom);
});

test('a descent is recorded twenty times a second, up to a cap, and kept whole', async () => {
  vi.spyOn(captures, 'capToast').mockImplementation(() => {});
  const averti = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(await rjSauve()).toContain('⛔');
  rjEchantillonne(900);
  expect(rjBuf).toEqual([]);
  lugeEcrite.started = etatJeu.playing = true;
  lugeEcrite.rx = 0.25;
  // 101 calls, 10 ms apart, leave a row every 50 ms: 1000 / 50 + 1 = 21.
  for (let t = 1000; t <= 2000; t += 10) rjEchantillonne(t);
  expect(rjBuf).toHaveLength(21);
  expect(rjBuf[1].slice(0, 2)).toEqual([0.05, 0.25]);
  // One more row fits; the other calls add none and together warn once.
  reglages.RJ_MAX = 22;
  for (let t = 2050; t <= 2500; t += 50) rjEchantillonne(t);
  expect(rjBuf).toHaveLength(22);
  expect(averti).toHaveBeenCalledTimes(1);
  await rjSauve('départ n° 2');
  // The accent, the spaces and the degree sign are dropped.
  expect(envois[0].nom).toBe('departn2');
  expect(envois[0].doc.points).toHaveLength(22);
});
