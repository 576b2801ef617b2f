// Pins of the author, over a store that can be full or hold anything.
import { PerspectiveCamera } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted above the imports, so the stubbed store stands before a module can read it, and the
 * mocked `crMsg` can write to `h`.
 */
const h = vi.hoisted(() => {
  const h = { lu: null as string | null, plein: false, dit: '' };
  vi.stubGlobal('localStorage', {
    getItem: (cle: string) => (cle === 'crivane.notes' ? h.lu : null),
    setItem(_cle: string, texte: string) {
      // Thrown before the assignment, so a full store keeps its old text.
      if (h.plein) throw new Error('plein');
      h.lu = texte;
    },
    removeItem() {},
  });
  return h;
});
vi.mock('../commun/message', () => ({ crMsg: (texte: string) => void (h.dit = texte) }));

import { etatJeu } from '../etat/etat-jeu';
import { lugeEcrite } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { notePose } from './notes';

const notes = () => JSON.parse(h.lu ?? 'null');

beforeEach(() => {
  Object.assign(h, { lu: null, plein: false, dit: '' });
  Object.assign(etatJeu, { playing: true, freeCam: false });
  Object.assign(lugeEcrite, { rx: 0.123456789, rz: 0.5 });
});

test('the newest of 80 notes comes first, the oldest goes', () => {
  // With the new note there are 81; the cut at 80 drops text 79, which leaves 78 last.
  h.lu = JSON.stringify(Array.from({ length: 80 }, (_, i) => ({ txt: `${i}` })));
  notePose();
  expect(notes()).toHaveLength(80);
  expect(notes()[0]).toMatchObject({ u: 0.12346, v: 0.5, rep: 'C11', txt: '' });
  expect(notes()[79].txt).toBe('78');
  expect(h.dit).toMatch(/^📌 Épingle posée en C11\n80 note/);
});

// Valid JSON that is no array and text that doesn't parse both count as an empty list.
test.each(['{"u":1}', 'pas du JSON'])('a store that holds %s begins anew', (lu) => {
  h.lu = lu;
  notePose();
  expect(notes()).toHaveLength(1);
});

test('the free camera pins where it is, also beyond the mountain', () => {
  etatJeu.playing = false;
  notePose();
  // The refusal comes before any write, so the store is still null.
  expect([h.lu, h.dit]).toEqual([null, expect.stringContaining('Rien à épingler')]);
  etatJeu.freeCam = true;
  etatVue.camera = new PerspectiveCamera();
  etatVue.camera.position.set(3000, 0, 0);
  notePose();
  // Where no square has a name, `rep` is empty and the message leaves out its " en …".
  expect(notes()[0]).toMatchObject({ u: 1.1, v: 0.5, rep: '' });
  expect(h.dit).toMatch(/^📌 Épingle posée\n1 note/);
});

test('a full store never claims success', () => {
  h.plein = true;
  notePose();
  expect(h.dit).toContain('non posée');
});
