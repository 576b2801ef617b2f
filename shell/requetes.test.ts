// What an author's page saves, through the server as the page asks it.
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { threadId } from 'node:worker_threads';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ouvreServeur, type Serveur } from './serveur';

/**
 * These paths serve twice: from the working directory to read the real file, and below `projet`
 * for its copy.
 */
const MONTAGNE = 'en-ligne/edits/Vuriziv-id-ozoz-A2.json';
const GLACE = 'en-ligne/assets/img/Relief/glace.json';
/** One pixel. */
const PNG =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

let projet = '';
let serveur: Serveur;
const chemin = (f: string): string => join(projet, f);
const lis = (f: string): string => readFileSync(chemin(f), 'utf8');
const pose = (f: string, texte: string | Uint8Array): void => {
  mkdirSync(dirname(chemin(f)), { recursive: true });
  writeFileSync(chemin(f), texte);
};

beforeAll(async () => {
  projet = mkdtempSync(join(tmpdir(), 'crivane-'));
  // The tests must be started from the project's root. They save over copies, so the real
  // mountain, ice and stars stay as they are.
  for (const f of [MONTAGNE, GLACE, 'en-ligne/edits/etoiles.json']) pose(f, readFileSync(f));
  serveur = await ouvreServeur(chemin('en-ligne'));
});
afterAll(() => {
  serveur.ferme();
  rmSync(projet, { recursive: true });
});

/**
 * Without a body this is a GET. A text goes out as it stands, so that a case can send broken JSON.
 * Lists are fetched directly instead: spread in here, they would become numbered fields.
 */
async function demande(nom: string, corps?: unknown, headers = {}) {
  const body = typeof corps === 'string' ? corps : JSON.stringify(corps);
  const r = await fetch(`${serveur.adresse}api/${nom}`, {
    headers,
    ...(corps !== undefined && { method: 'POST', body }),
  });
  return { statut: r.status, ...((await r.json()) as Record<string, unknown>) };
}
const OK = { statut: 200, ok: true };

test('one moved chalet is one changed line, and what stood there is kept', async () => {
  const avant = lis(MONTAGNE);
  const doc = JSON.parse(avant);
  // The same mountain sent back changes no byte, which holds only while the file is laid out as
  // the server writes it. Nothing is put in `sauvegardes/precedent/` either.
  expect(await demande('editor-save?name=Vuriziv-id-ozoz-A2', doc)).toEqual({
    ...OK,
    name: 'Vuriziv-id-ozoz-A2.json',
  });
  expect(lis(MONTAGNE)).toBe(avant);
  doc.objects[12].u += 0.001;
  await demande('editor-save?name=Vuriziv-id-ozoz-A2', doc);
  const lignes = avant.split('\n');
  // Lines are compared by their place, so one line added or lost would make all that differ after
  // it count too.
  const changees = lis(MONTAGNE)
    .split('\n')
    .filter((l, i) => l !== lignes[i]);
  expect(changees).toHaveLength(1);
  expect(lis(`sauvegardes/precedent/${MONTAGNE}`)).toBe(avant);
  // `etoiles.json` lies in the same folder, but has no list of objects and isn't named.
  expect(await (await fetch(`${serveur.adresse}api/editor-list`)).json()).toEqual([
    'Vuriziv-id-ozoz-A2.json',
  ]);
});

test('a game comes back as it was sent', async () => {
  // Before the first save there is no file, and the answer is null rather than a refusal.
  expect(await demande('partie-get')).toEqual({ ...OK, partie: null });
  const partie = { 'crivane.saves': '[]', 'crivane.dev': '1' };
  expect(await demande('partie-save', partie)).toEqual(OK);
  expect(await demande('partie-get')).toEqual({ ...OK, partie });
  // One key without the `crivane.` prefix refuses the whole game. This request gives its reason in
  // `erreur`, where the others use `err`.
  expect(await demande('partie-save', { autre: '1' })).toMatchObject({
    ok: false,
    erreur: expect.any(String),
  });
  expect(await demande('partie-get')).toEqual({ ...OK, partie });
});

// `neuf` replaces the file, so `hier` is gone; without it lines are added at the end.
test('a journal starts anew with each page', async () => {
  const envoie = (neuf: boolean, ...lignes: string[]) =>
    demande('log', { nom: 'journal', neuf, lignes });
  await envoie(true, 'hier');
  await envoie(true, 'un');
  await envoie(false, 'deux', 'trois');
  expect(lis('captures/journal.log')).toBe('un\ndeux\ntrois\n');
});

test('an older picture of the same name stays', async () => {
  const texte = { 'content-type': 'text/plain' };
  // Sent as plain text, the body must still be read as JSON.
  const envoie = (nom: string) => demande('capture', { nom, png: PNG }, texte);
  expect(await envoie('cap001-Vodar')).toMatchObject({ ok: true, nom: 'cap001-Vodar' });
  expect(await envoie('cap001-Vodar')).toMatchObject({ ok: true, nom: 'cap001-Vodar-2' });
  // Only names that begin with `cap` or `rejeu` are counted. Any other is written over, so both
  // answers bear the same name.
  expect(await envoie('banc')).toEqual(await envoie('banc'));
  expect(await demande('rejeu-save', { nom: 'rejeu1', doc: { points: [] } })).toMatchObject(OK);
  // The journal comes from the test before, in the same project.
  expect(readdirSync(chemin('captures')).filter((f) => f !== 'journal.log')).toEqual([
    'banc.png',
    'cap001-Vodar-2.png',
    'cap001-Vodar.png',
    'rejeu1.json',
  ]);
});

test('ice, rock and tracks lie where the game reads them', async () => {
  const glace = lis(GLACE);
  expect(await demande('glace-save', JSON.parse(glace))).toEqual(OK);
  expect(lis(GLACE)).toBe(glace);
  // The body is the data URL itself, not JSON. A single pixel passes because the picture must be
  // square.
  expect(await demande('roche-save', PNG)).toEqual(OK);
  expect(existsSync(chemin('en-ligne/assets/img/Relief/roche.png'))).toBe(true);
  const traces = { version: 1, unite: 'dm', descentes: [{ p: [1, 2] }] };
  expect(await demande('traces-decor-save', traces)).toEqual(OK);
  expect(JSON.parse(lis('en-ligne/edits/traces-decor.json'))).toEqual(traces);
  pose('en-ligne/assets/models/custom/Chalets/a.glb', '');
  pose('en-ligne/assets/models/custom/b.glb', '');
  const modeles = await fetch(`${serveur.adresse}api/glb-list`);
  // Folders are searched too, and capitals sort before small letters.
  expect(await modeles.json()).toEqual(['Chalets/a.glb', 'b.glb']);
});

const objet = { t: 'tree', u: 0.5, v: 0.5 };
// `constructor` is a name that every plain object inherits, and must not pass for a request. The
// long body is 66,560 bytes against a limit of 65,536. The stars are refused although the objects
// sent are good: the file already there is no mountain.
test.each([
  ['an unknown request', 'constructor', {}, 404],
  ['a save by GET', 'glace-save', undefined, 405],
  ['half a JSON text', 'glace-save', '[{', 400],
  ['ice off the mountain', 'glace-save', [{ u: 2, v: 0, rad: 9 }], 400],
  ['a body over the limit', 'glace-save', ' '.repeat(65 * 1024), 413],
  ['a path for a name', 'capture', { nom: '../../page', png: PNG }, 400],
  ['a picture that is none', 'capture', { nom: 'a', png: 'data:image/png;base64,AAAA' }, 400],
  ['a path in the address', 'editor-save?name=..%2Findex', { objects: [objet] }, 400],
  ['stars overwritten by a mountain', 'editor-save?name=etoiles', { objects: [objet] }, 400],
  ['an object without a place', 'editor-save?name=a', { objects: [{ ...objet, u: null }] }, 400],
  ['21 tracks', 'traces-decor-save', { descentes: Array(21).fill({}) }, 400],
])('%s is refused with a reason', async (_nom, requete, corps, statut) => {
  const avant = readdirSync(projet, { recursive: true }).sort();
  expect(await demande(requete, corps)).toEqual({ statut, ok: false, err: expect.any(String) });
  // This compares names only: it shows that no file came or went, not that none was rewritten.
  expect(readdirSync(projet, { recursive: true }).sort()).toEqual(avant);
});

test('a page from elsewhere changes nothing', async () => {
  const avant = lis(GLACE);
  // `null` is what a browser sends for a page without an origin of its own. The body `[]` is a
  // valid list that would empty the ice, so only the origin can have it refused.
  for (const origin of ['https://exemple.fr', 'http://localhost:1', 'null']) {
    const r = await fetch(`${serveur.adresse}api/glace-save`, {
      method: 'POST',
      body: '[]',
      headers: { origin },
    });
    expect(r.status).toBe(403);
  }
  expect(lis(GLACE)).toBe(avant);
  // The server's own origin must still pass, or the author's page could save nothing.
  const ici = { origin: new URL(serveur.adresse).origin };
  expect(await demande('glace-save', JSON.parse(avant), ici)).toEqual(OK);
});

test('a save cut off leaves the old file', async () => {
  const avant = lis(GLACE);
  // 4000 bytes are announced and two are sent. Those two are valid JSON by themselves: a server
  // that didn't wait for the rest would save an empty list.
  const entete = { method: 'POST', headers: { 'content-length': 4000 } };
  const envoi = request(`${serveur.adresse}api/glace-save`, entete);
  const coupe = vi.fn();
  envoi.on('error', coupe);
  // The bytes must have been handed over before the connection is cut, or the server might see no
  // body at all.
  await new Promise((ecrit) => envoi.write('[]', ecrit));
  envoi.destroy();
  await expect.poll(() => coupe).toHaveBeenCalled();
  expect(lis(GLACE)).toBe(avant);
  // The disk refuses half-way: the new text can't even be begun.
  mkdirSync(chemin(`${GLACE}.${process.pid}-${threadId}.partiel`));
  // A folder stands where the new text would first be written, so the write fails. The server runs
  // in this same process and thread, which is why the name can be foretold. A failing disk is
  // answered with 500, unlike the 400 of a refused body.
  expect(await demande('glace-save', [])).toMatchObject({ statut: 500, ok: false });
  expect(lis(GLACE)).toBe(avant);
});
