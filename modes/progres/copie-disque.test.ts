/*
 * Exercises the disk copy against a store, a window session, a clock and a server that all live in
 * memory. Each test builds its own machine, changes the store or the next answer through `m`, then
 * checks both the reply and what is left in the store. State carries over between calls on one
 * machine, so the order of steps within a test matters.
 */
import { expect, test, vi } from 'vitest';
import { setCatchVoix } from '../../commun/muet';
import { creeSauvegardeDisque } from './copie-disque';

setCatchVoix(false);

class Magasin extends Map<string, string> {
  place = Number.POSITIVE_INFINITY;
  get length() {
    return this.size;
  }
  key = (i: number) => [...this.keys()][i];
  getItem = (cle: string) => this.get(cle) ?? null;
  setItem(cle: string, v: string) {
    // Counts keys, not characters, and refuses even a key that is already there once the store is
    // full.
    if (this.size >= this.place) throw new Error('QuotaExceededError');
    this.set(cle, v);
  }
  removeItem = (cle: string) => void this.delete(cle);
}

function machine(cles: Record<string, string> = {}, local = true) {
  const magasin = new Magasin(Object.entries(cles));
  const m = {
    magasin,
    t: 0,
    recharge: vi.fn(),
    signale: vi.fn(),
    requete: vi.fn(async (_url: string, _envoi?: RequestInit) => Response.json({ ok: true })),
  };
  // Apart from the main store, so that clearing that one keeps the mark of a restore.
  const session = new Magasin();
  const disque = creeSauvegardeDisque({
    estLocal: () => local,
    stockage: () => magasin as unknown as Storage,
    session: () => session,
    recharge: m.recharge,
    requete: m.requete as unknown as typeof fetch,
    horloge: () => m.t,
    signale: m.signale,
  });
  return { ...disque, m };
}

const PARTIE = { 'crivane.saves': '[]', 'crivane.chasse': '1' };

test('a player’s machine asks for nothing', async () => {
  const { sauve, lis, restaure, m } = machine(PARTIE, false);
  for (const demande of [sauve, lis, restaure]) {
    expect(await demande()).toEqual({ ok: false, local: false });
  }
  expect(m.requete).not.toHaveBeenCalled();
});

test('the copy holds all keys of the game; what changes on its way goes with the next', async () => {
  const { sauve, m } = machine({ ...PARTIE, autre: 'x' });
  const premiere = sauve();
  // One turn lets the first pass read the store and send its request; the change below then comes
  // too late for it.
  await Promise.resolve();
  m.magasin.set('crivane.chasse', '11');
  const reponses = await Promise.all([premiere, sauve(), sauve()]);
  expect(reponses).toEqual(Array(3).fill({ ok: true, cles: 2 }));
  const envois = m.requete.mock.calls.map(([, envoi]) => JSON.parse(String(envoi?.body)));
  expect(envois).toEqual([PARTIE, { ...PARTIE, 'crivane.chasse': '11' }]);
  // The same again at once isn't sent; later it is.
  expect(await sauve()).toEqual({ ok: true, identique: true });
  // The first copies were confirmed at 0, and 2000 - 0 is no longer below the limit of 2000 ms.
  m.t = 2000;
  expect(await sauve()).toEqual({ ok: true, cles: 2 });
});

test('a failure is told once, until a copy has succeeded', async () => {
  const { sauve, etat, m } = machine(PARTIE);
  const panne = () => m.requete.mockResolvedValueOnce(new Response('', { status: 500 }));
  for (let i = 0; i < 2; i++) {
    panne();
    expect(await sauve()).toEqual({ ok: false, erreur: 'Copie locale : HTTP 500' });
  }
  expect(m.signale).toHaveBeenCalledTimes(1);
  expect(etat().statut).toBe('échec');
  await sauve();
  // The clock hasn't moved, so an unchanged store would be answered as identical, without any
  // request to fail.
  m.magasin.set('crivane.chasse', '');
  m.requete.mockResolvedValueOnce(Response.json({ ok: false }));
  expect(await sauve()).toMatchObject({ erreur: 'Copie locale non confirmée' });
  expect(m.signale).toHaveBeenCalledTimes(2);
});

test('an empty store is filled once, and never over a game', async () => {
  const { restaure, m } = machine({ 'crivane.prefs': '{}' });
  m.requete.mockImplementation(async () => Response.json({ ok: true, partie: PARTIE }));
  expect(await restaure()).toEqual({ ok: true, restauree: true, cles: 2 });
  expect(Object.fromEntries(m.magasin)).toEqual({ 'crivane.prefs': '{}', ...PARTIE });
  expect(m.recharge).toHaveBeenCalledTimes(1);
  // Nothing shows progress any more, yet the session's mark still stops a second restore and
  // reload.
  m.magasin.clear();
  expect(await restaure()).toEqual({ ok: true, ignoree: true });

  const joue = machine();
  // The game appears during the request, after the first check has passed; only the check after
  // the answer can see it.
  joue.m.requete.mockImplementation(async () => {
    joue.m.magasin.set('crivane.saves', '[{"id":1}]');
    return Response.json({ ok: true, partie: PARTIE });
  });
  expect(await joue.restaure()).toEqual({ ok: true, ignoree: true });
});

test.each([
  ['a foreign key', { ...PARTIE, autre: 'x' }],
  ['a number', { 'crivane.chasse': 1 }],
  ['an unreadable list', { 'crivane.saves': '{}' }],
  ['more than there is room for', { ...PARTIE, 'crivane.prefs': '{}', 'crivane.rider': 'x' }],
])('a copy with %s leaves the store as it was', async (_nom, partie) => {
  const { restaure, m } = machine({ 'crivane.prefs': '{"a":1}' });
  // In the last case two new keys bring the store from 1 to 3, then `crivane.prefs` throws.
  // Undoing removes those two first, which makes room to write the old value back.
  m.magasin.place = 3;
  m.requete.mockResolvedValue(Response.json({ ok: true, partie }));
  expect(await restaure()).toMatchObject({ ok: false });
  expect(Object.fromEntries(m.magasin)).toEqual({ 'crivane.prefs': '{"a":1}' });
  expect(m.signale).toHaveBeenCalledTimes(1);
});
