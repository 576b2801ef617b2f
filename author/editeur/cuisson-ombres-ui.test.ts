// The bake button of an editing page, against a server that answers what the test says.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { reliefOutilVerrouille, reliefRouteVerrouillee } from '../../world/hors-jeu/relief-verrou';
import { type CommandeCuisson, duree, installeCuissonOmbres } from './cuisson-ombres-ui';

type Faux = Record<string, unknown> & { dataset: Record<string, string>; clic?: () => void };
/**
 * Just enough of an element for the code under test. removeAttribute deletes the property, because
 * the bar's value is set as a property and removed as an attribute. addEventListener keeps the
 * last handler as `clic`, which the tests call to press the button.
 */
const faux = (): Faux => ({
  dataset: {},
  textContent: '',
  hidden: true,
  setAttribute: () => {},
  removeAttribute(nom: string) {
    delete this[nom];
  },
  addEventListener(_: string, f: () => void) {
    this.clic = f;
  },
});

/**
 * Started 65.4 s ago, which reads as 1 min 05 s once rounded down.
 */
const enCours = (pourcent?: number) => ({
  ...{ version: 2, debut: Date.now() - 65_400, enCours: true },
  progression: { pourcent, fait: 3, total: 64, etape: 'Tuiles' },
});
/**
 * `plus` is spread last, so a case can replace the exit code or add an error.
 */
const finie = (pourcent: number, plus = {}) => ({
  ...{ version: 2, debut: 1, fin: 187_001, enCours: false, code: 0 },
  ...{ progression: { pourcent }, ...plus },
});

let page: Record<'bouton' | 'panneau' | 'barre' | 'etat' | 'temps', Faux>;
/** Answers to come, first to last; the last one stays. Null: nobody answers. */
let reponses: (object | null)[];
/**
 * Emptied through its length before each test, since the fake fetch keeps writing to this same
 * array.
 */
const demandes: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  demandes.length = 0;
  page = { bouton: faux(), panneau: faux(), barre: faux(), etat: faux(), temps: faux() };
  page.bouton.textContent = 'Cuire';
  // `reponses` is looked up at each request, so a test can change the answers midway. A POST gets
  // 409 here, which the page must take as a bake that is already running.
  vi.stubGlobal('fetch', async (url: string, { method = 'GET' } = {}) => {
    demandes.push(`${method} ${url}`);
    if (method === 'POST') return Response.json({ raison: 'déjà' }, { status: 409 });
    const r = reponses.length > 1 ? reponses.shift() : reponses[0];
    if (!r) throw new Error('injoignable');
    return Response.json(r);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const installe = async (plus: Partial<CommandeCuisson> = {}): Promise<void> => {
  installeCuissonOmbres({ ...page, ...plus } as unknown as CommandeCuisson);
  // Moving the clock by 0 ms lets the opening request and its promises finish without firing the
  // one-second follow-up.
  await vi.advanceTimersByTimeAsync(0);
};

// A state without `debut` leaves the panel hidden, and so does a wrong version, whose error is
// swallowed on opening. Exit code 0 is not enough for success: at 99.5 % the bake still counts as
// interrupted.
test.each([
  ['no bake yet', { version: 2 }, true, '', undefined],
  ['one that runs', enCours(4.7), false, 'Tuiles (3/64)', undefined],
  [
    'a good one',
    finie(100),
    false,
    'Toutes les ombres sont cuites et vérifiées. Recharge le jeu.',
    'ok',
  ],
  [
    'one short of its end',
    finie(99.5),
    false,
    'Cuisson interrompue : le résultat n’a pas pu être vérifié.',
    'erreur',
  ],
  [
    'a failed one',
    finie(100, { code: 1, erreur: 'plus de place' }),
    false,
    'Cuisson interrompue : plus de place',
    'erreur',
  ],
  ['a server of another time', { version: 1, debut: 1 }, true, '', undefined],
])('a page that opens on %s', async (_nom, etat, cache, texte, resultat) => {
  reponses = [etat];
  await installe();
  expect(page.panneau).toMatchObject({ hidden: cache });
  expect(page.etat.textContent).toBe(texte);
  expect(page.panneau.dataset.resultat).toBe(resultat);
});

test('it starts a bake, follows it through three lost answers, and gives the button back', async () => {
  reponses = [{ version: 2 }];
  await installe();
  // The click reads the first answer, posts, then reads the second. The three nulls fall at 1, 2
  // and 3 s, the half-done state at 4 s and the end at 5 s.
  reponses = [{ version: 2 }, enCours(), null, null, null, enCours(50), finie(100)];
  page.bouton.clic!();
  // The second press must do nothing: the first marks the page busy before it waits for any
  // answer.
  page.bouton.clic!();
  await vi.advanceTimersByTimeAsync(0);
  expect(demandes.filter((d) => d.startsWith('POST'))).toHaveLength(1);
  expect(page.bouton).toMatchObject({ disabled: true, textContent: 'Cuisson en cours…' });
  expect(page.temps.textContent).toBe('1 min 05 s');
  await vi.advanceTimersByTimeAsync(3000);
  expect(page.etat.textContent).toBe('Suivi momentanément indisponible…');
  await vi.advanceTimersByTimeAsync(1000);
  // Both running states were built at the same instant, so 65.4 s plus the 4 s since elapsed give
  // 69 s.
  expect(page.temps.textContent).toBe('1 min 09 s · 50 %');
  await vi.advanceTimersByTimeAsync(1000);
  expect(page.panneau.dataset.resultat).toBe('ok');
  expect(page.bouton).toMatchObject({ disabled: false, textContent: 'Cuire' });
  // Once the bake has ended, no timer may be left asking for its state.
  const n = demandes.length;
  await vi.advanceTimersByTimeAsync(5000);
  expect(demandes).toHaveLength(n);
});

test('four lost answers in a row, or a refusal, end it', async () => {
  reponses = [enCours(), null];
  await installe();
  // The opening answer sets the failure count to 0; the losses at 1, 2, 3 and 4 s then reach the
  // limit.
  await vi.advanceTimersByTimeAsync(4000);
  expect(page.etat.textContent).toMatch(/^Suivi interrompu/);
  expect(page.bouton).toMatchObject({ disabled: false });
  reponses = [{ version: 2 }];
  // Installed again on the same elements, with a new handler in place of the old. The refusal
  // comes after the state is read but before the POST, so none may be sent.
  await installe({ avantDemarrage: () => 'Enregistre d’abord.' });
  page.bouton.clic!();
  await vi.advanceTimersByTimeAsync(0);
  expect(page.etat.textContent).toBe('Enregistre d’abord.');
  expect(demandes.some((d) => d.startsWith('POST'))).toBe(false);
});

test('times are read in minutes and seconds', () => {
  expect(duree(187_000)).toBe('3 min 07 s');
  expect(duree(-5)).toBe('0 min 00 s');
});

test('the lock holds relief tools and their routes, and nothing while it is open', () => {
  const outils = ['relief-monte', 'forme:cone', 'sculpt', undefined];
  // Sculpting, or no tool at all, passes even when the lock is closed. Without a second argument
  // the lock's default applies, expected here to be open.
  expect(outils.map((o) => reliefOutilVerrouille(o, true))).toEqual([true, true, false, false]);
  expect(outils.some((o) => reliefOutilVerrouille(o))).toBe(false);
  expect(reliefRouteVerrouillee('/api/sol-save', true)).toBe(true);
  expect(reliefRouteVerrouillee('/api/sol-save?x', true)).toBe(false);
  expect(reliefRouteVerrouillee('/api/sol-save')).toBe(false);
});
