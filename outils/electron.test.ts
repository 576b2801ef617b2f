// Fetching the window program over networks that answer late or never.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type RequestListener, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import { telecharge } from './electron';

const dossier = mkdtempSync(join(tmpdir(), 'crivane-'));
const cible = join(dossier, 'programme');
let serveur: Server | undefined;

// Only these two are faked: `telecharge` measures its limits with them, while network, disk and
// `setImmediate` go on in real time.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => {
  vi.useRealTimers();
  // `close` alone would wait for a request that never gets its answer.
  serveur?.closeAllConnections();
  serveur?.close();
  rmSync(cible, { force: true });
});

afterAll(() => rmSync(dossier, { recursive: true }));

async function ecoute(repond: RequestListener): Promise<string> {
  serveur = createServer(repond);
  await new Promise<void>((suite) => serveur!.listen(0, '127.0.0.1', suite));
  return `http://127.0.0.1:${(serveur.address() as AddressInfo).port}/`;
}

test('a network that accepts and never answers is given up after ten seconds', async () => {
  let demande = (): void => {};
  const demandee = new Promise<void>((suite) => {
    demande = suite;
  });
  // `demande` is the whole server here: it notes the request and writes nothing. The failure is
  // caught at once, as text.
  const fin = telecharge(await ecoute(demande), cible).catch(String);
  await demandee;
  vi.advanceTimersByTime(10_000);
  expect(await fin).toContain('pas de réponse');
});

test('one that has answered may pause before the first byte, and between two', async () => {
  const reponses: ServerResponse[] = [];
  const adresse = await ecoute((_demande, reponse) => {
    reponse.flushHeaders();
    reponses.push(reponse);
  });
  const vrai = globalThis.fetch;
  const entetes = new Promise<void>((suite) => {
    // Tells when `telecharge` has the headers. `setImmediate` lets its continuation run first, so
    // that the limit of ten seconds has given way to that of sixty; any sooner, the 30 seconds
    // below would end the download.
    vi.stubGlobal('fetch', async (...args: Parameters<typeof fetch>) => {
      const reponse = await vrai(...args);
      setImmediate(suite);
      return reponse;
    });
  });
  const fin = telecharge(adresse, cible);
  await entetes;
  vi.advanceTimersByTime(30_000);
  reponses[0].write('cri');
  await vi.waitFor(() => expect(readFileSync(cible, 'utf8')).toBe('cri'));
  // Thirty and thirty make sixty, the whole pause allowed: unless the first piece had started the
  // count again, the download would be given up here.
  vi.advanceTimersByTime(30_000);
  reponses[0].end('vane');
  await fin;
  expect(readFileSync(cible, 'utf8')).toBe('crivane');
});
