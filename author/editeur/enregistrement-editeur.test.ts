/*
 * Checks what an editing page sends when it saves and what it reports back, with `fetch` replaced
 * wherever a layer is sent. The tests follow the path of a save: records are picked, one layer is
 * sent and confirmed, then several steps run under one lock. Stubs and spies are undone after each
 * test, so none reaches the next.
 */
import { Object3D } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import {
  creeEnregistrementEditeur,
  enregistreCouche,
  objetsAEnregistrer,
} from './enregistrement-editeur';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('stars and seeded trees are stored elsewhere', () => {
  const o = (type: string, plus = {}) => ({
    ...{ root: new Object3D(), type, u: 0.5, v: 0.5, scale: 1, rotY: 0, sink: 0, tilt: 0, roll: 0 },
    ...plus,
  });
  const gardes = objetsAEnregistrer([
    o('etoile'),
    o('tree', { _genereId: 'sapin:1' }),
    o('glb:Niche.glb', { g: 3, secteur: 'carriere' }),
  ]);
  // Zero `sink`, `tilt` and `roll` leave no field behind.
  expect(gardes).toEqual([
    { t: 'glb:Niche.glb', u: 0.5, v: 0.5, s: 1, r: 0, g: 3, secteur: 'carriere' },
  ]);
});

test.each([
  ['an error status', new Response('', { status: 500 }), 'HTTP 500'],
  ['a refusal', new Response('{"ok":false,"err":"disque plein"}'), 'disque plein'],
  ['no confirmation', new Response('{"ok":"oui"}'), 'Enregistrement refusé'],
])('%s fails and confirms nothing', async (_nom, reponse, raison) => {
  vi.stubGlobal('fetch', async () => reponse);
  const confirme = vi.fn();
  await expect(enregistreCouche({ url: 'x', encode: () => 'a', confirme })).rejects.toThrow(raison);
  expect(confirme).not.toHaveBeenCalled();
});

test('a layer that was edited while it was being sent stays unsaved', async () => {
  let texte = 'a';
  // The edit falls between the two calls of `encode`: 'a' was sent, 'b' is found afterwards, so
  // `confirme` gets false.
  vi.stubGlobal('fetch', async () => {
    texte = 'b';
    return new Response('{"ok":true}');
  });
  const confirme = vi.fn();
  await enregistreCouche({ url: 'x', encode: () => texte, confirme });
  expect(confirme).toHaveBeenCalledWith(false);
});

test('one save at a time; a failing step is named and the others go on; the page is freed', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const verrous: boolean[] = [];
  const annonce = vi.fn();
  const faits: string[] = [];
  const page = creeEnregistrementEditeur({
    demandeNom: () => 'hiver',
    etapes: [
      { nom: 'objets', enregistre: () => Promise.reject(new Error('hors ligne')) },
      { nom: 'relief', enregistre: () => false },
      { nom: 'pistes', enregistre: (nom) => faits.push(nom) },
    ],
    verrouille: (on) => verrous.push(on),
    annonce,
  });
  const premier = page.lance();
  // `lance` raises its flag before its first wait, so this call is turned away without asking for
  // a name.
  expect(await page.lance()).toEqual({ occupe: true });
  expect(await premier).toEqual({ echecs: ['objets', 'relief'] });
  expect(annonce).toHaveBeenCalledWith(['objets', 'relief']);
  expect(faits).toEqual(['hiver']);
  // One pair only: the refused call never touched the lock.
  expect([verrous, page.enCours]).toEqual([[true, false], false]);
});
