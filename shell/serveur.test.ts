/*
 * Starts one real server on a temporary folder and checks it over HTTP: status codes, the reload
 * stream and the files it leaves open. The tests share that server and folder, and two of them add
 * files of their own. The server runs in the test's own process, so /proc/self lists its open
 * files too.
 */
import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readlinkSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { ouvreServeur, type Serveur } from './serveur';

let racine = '';
let serveur: Serveur;
beforeAll(async () => {
  racine = mkdtempSync(join(tmpdir(), 'crivane-'));
  writeFileSync(join(racine, 'index.html'), '<p>page</p>');
  writeFileSync(join(racine, 'a.json'), '[1]');
  serveur = await ouvreServeur(racine);
});
afterAll(() => {
  serveur.ferme();
  rmSync(racine, { recursive: true });
});

test('serves the folder by the rules of the window', async () => {
  expect(await (await fetch(`${serveur.adresse}a.json?v=2`)).json()).toEqual([1]);
  expect((await fetch(`${serveur.adresse}a.json`, { method: 'POST' })).status).toBe(405);
  // The slash stays encoded so that the URL parser doesn't fold the two dots away before they
  // reach the server.
  expect((await fetch(`${serveur.adresse}..%2Fa.json`)).status).toBe(400);
});

/** Where files can be looked at from outside. */
const linux = existsSync('/proc/self/fd');

test.runIf(linux)('a download that stops leaves no file open', async () => {
  const gros = join(racine, 'gros.wav');
  // Large enough to be still under way after the first chunk; a small file would end and close by
  // itself.
  writeFileSync(gros, Buffer.alloc(20e6));
  const ouverts = () =>
    readdirSync('/proc/self/fd').filter((n) => {
      try {
        return readlinkSync(`/proc/self/fd/${n}`) === gros;
      } catch {
        // A listed descriptor may be gone before its link is read.
        return false;
      }
    }).length;
  const arret = new AbortController();
  const { body } = await fetch(`${serveur.adresse}gros.wav`, { signal: arret.signal });
  await body!.getReader().read();
  expect(ouverts()).toBe(1);
  arret.abort();
  await expect.poll(ouverts).toBe(0);
});

test.runIf(linux)('a file that can’t be read cuts its answer, not the server', async () => {
  symlinkSync('/proc/self/mem', join(racine, 'illisible.json'));
  const reponse = fetch(`${serveur.adresse}illisible.json`).then((r) => r.text());
  await expect(reponse).rejects.toThrow();
  expect((await fetch(`${serveur.adresse}a.json`)).status).toBe(200);
});

test('a page reloads when something was built', async () => {
  expect(await (await fetch(serveur.adresse)).text()).toContain('location.reload');
  const flux = (await fetch(`${serveur.adresse}recharge`)).body!.getReader();
  // Takes the ':' line sent on connection, so that the next read gets the reload event.
  await flux.read();
  serveur.recharge();
  expect(new TextDecoder().decode((await flux.read()).value)).toContain('data:');
  await flux.cancel();
});

test('another site that points its name at this machine reads nothing', async () => {
  const statut = await new Promise((resolve) => {
    // The connection still goes to this machine; only the Host header differs, and `vientDIci`
    // refuses it before the path matters.
    request(`${serveur.adresse}a.json`, { headers: { host: 'exemple.fr' } }, (r) =>
      resolve(r.statusCode),
    ).end();
  });
  expect(statut).toBe(403);
});
