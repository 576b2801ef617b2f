/*
 * Checks how the commands of several files are merged into one console object, and how each
 * command tests its arguments before it runs. The first tests build small consoles from fake
 * files, functions that resolve to `commandes` as a lazy import would. The last group sets up the
 * author's console once, reads it back from the global `__M`, and shares that object between its
 * tests. Refusals are checked by the sentence they return, since a refused call answers in words
 * instead of throwing.
 */
import '../tests/outils/sans-page';
import { readFileSync } from 'node:fs';
import { beforeAll, describe, expect, test, vi } from 'vitest';
import {
  autre,
  type Commande,
  type Commandes,
  champs,
  entier,
  garde,
  mot,
  nombre,
  oui,
  prend,
  requis,
  rien,
} from './prend';
import { rassemble } from './rassemble';
import { sondesAuteurPose } from './sondes-auteur';

// The rest of the module stays real; only the answer to whether author mode is on is fixed. Vitest
// lifts these mocks above the imports, so they already hold when the console's modules load.
vi.mock('../commun/mode-auteur', async (vrai) => ({
  ...(await vrai<object>()),
  modeAuteurActif: () => true,
}));
vi.mock('./touches-auteur', () => ({ touchesAuteurInstalle() {} }));

const fichier = (commandes?: Commandes) => async () => ({ commandes });
const dit = (texte: string) => prend(rien, () => texte);

test('commands of all files join the core, and their values stay live', async () => {
  const M = { step: () => 'noyau' };
  let vent = [1];
  const lecteur = {
    get vent() {
      return vent;
    },
  };
  await rassemble(M, {
    './a.ts': fichier({ abri: dit('abri') }),
    './b.ts': fichier(lecteur),
    './c.ts': fichier(),
  });
  // Replaced after the merge on purpose: had the getter been copied as a plain value, the console
  // would still answer [1].
  vent = [2];
  expect(M).toMatchObject({ vent: [2] });
  expect(Object.keys(M)).toEqual(['step', 'abri', 'vent']);
});

test.each([
  [
    'of two files',
    {},
    { './a.ts': fichier({ photo: dit('1') }), './b.ts': fichier({ photo: dit('2') }) },
  ],
  ['of a file and the core', { photo: 0 }, { './b.ts': fichier({ photo: dit('2') }) }],
])('two commands %s with one name are an error', async (_nom, M, fichiers) => {
  // Files are added in the order of their keys, so the clash shows at b.ts and the error names
  // that file. In the core any own property is enough, even the plain 0.
  await expect(rassemble(M, fichiers)).rejects.toThrow(/photo.*b\.ts/);
});

test('a command takes what it says, and refuses all else in one sentence', async () => {
  const M: Record<string, (...args: unknown[]) => unknown> = {};
  // Answers with the number of arguments it got, so the result also shows that they came through:
  // [undefined] gives 1, not 0.
  const recu = vi.fn((...args: unknown[]) => args.length);
  const essai = prend(
    [[mot('essai'), requis(entier(0, 9, 'des pas'))], [champs({ on: oui, k: nombre(0, 1) })]],
    recu,
  );
  await rassemble(M, {
    './a.ts': fichier({ essai, mesure: prend([[mot('ici')], [autre]], recu) }),
  });
  for (const bons of [[], [undefined], ['essai', 3], [{}], [{ on: true, k: 0.5 }]]) {
    expect(M.essai(...bons), JSON.stringify(bons)).toBe(bons.length);
  }
  recu.mockClear();
  for (const faux of [
    ...[['essai'], ['essai', 10], ['essai', 2.5], ['essai', 3, 4], ['esai', 3], [null], [[]]],
    ...[[{ on: 1 }], [{ k: Number.NaN }], [{ ON: true }]],
  ]) {
    expect(M.essai(...faux), JSON.stringify(faux)).toBe(
      "« essai » prend 'essai' puis des pas de 0 à 9, ou { on: true ou false, k: un nombre de 0 à 1 }, ou rien.",
    );
  }
  expect(recu).not.toHaveBeenCalled();

  // It answers any other word as none, and says so.
  const alerte = vi.spyOn(console, 'warn').mockReturnValue();
  expect(M.mesure('ici')).toBe(1);
  expect(alerte).not.toHaveBeenCalled();
  // The unknown word is dropped before the command runs, so `recu` gets no argument and answers 0.
  expect(M.mesure('la')).toBe(0);
  expect(alerte).toHaveBeenCalledExactlyOnceWith("« mesure » prend 'ici', ou rien.");
});

describe('on the console of the game', () => {
  let M: Record<string, (...args: unknown[]) => unknown>;
  beforeAll(async () => {
    await sondesAuteurPose({} as never);
    M = Reflect.get(globalThis, '__M');
  });

  /** They go by the truth of what comes, or answer anything unknown as no question. */
  const TOUT = new Set(
    `dev jour feu sapins casteurs gerbe troncs ruban voirPoses neigeUnie renduAgX switch ombreSol
    ombreFenetres camReception receptionLisible lotBascule triCasteurs ombreContact
    pump plaq recep saut slide gap ollie banking faute coutTriangles lumierePassage
    tremplinNeige`.split(/\s+/),
  );

  test('every command refuses nonsense', () => {
    const commandes = Object.keys(M).filter((nom) => typeof M[nom] === 'function');
    // A floor, so that a console left half empty can't pass the loop below unnoticed.
    expect(commandes.length).toBeGreaterThan(280);
    for (const nom of commandes) {
      const refus = expect.stringMatching(new RegExp(`^« ${nom} » (ne )?prend .+\\.$`));
      const sottises = [Number.NaN, 1e9, { gribouille: 1 }];
      if (!TOUT.has(nom))
        for (const v of sottises) expect(M[nom](v), `${nom}(${v})`).toEqual(refus);
      // Nine arguments at once: here the commands in TOUT, spared above, must refuse as well.
      expect(M[nom](...sottises, ...sottises, ...sottises), nom).toEqual(refus);
    }
  });

  test('all that the guide tells to type is taken', () => {
    const guide = readFileSync('docs/auteur.md', 'utf8');
    const appels = [...guide.matchAll(/`(?:__M\.)?([a-z]\w*)\((.*?)\)`/g)];
    expect(appels.length).toBeGreaterThan(150);
    for (const [appel, nom, args] of appels) {
      const recu = vi.fn();
      // Only the declaration of what the command takes is borrowed and put before a mock, so the
      // guide's calls are checked without running the real commands.
      const { prend: prise } = M[nom] as unknown as Commande;
      // Some are told with names in place of numbers.
      const dits: never[] = new Function('u', 'v', 'x', 'z', `return [${args}]`)(0.5, 0.5, 0, 0);
      garde(nom, prend(prise, recu))(...dits);
      expect(recu, appel).toHaveBeenCalledExactlyOnceWith(...dits);
    }
  });

  test.each([
    ['canons', '[canons] pas encore posés'],
    ['guirlandes', '[guirlandes] pas construites'],
  ])('%s says in words that none stand', (nom, dit) => {
    const ligne = vi.spyOn(console, 'log').mockReturnValue();
    expect(M[nom]()).toBeUndefined();
    expect(ligne).toHaveBeenLastCalledWith(dit);
  });

  test('it tells what a command takes, by its name or a part of it', () => {
    expect(M.aide('tp')).toBe('« tp » prend u de 0 à 1 puis v de 0 à 1.');
    expect(M.aide('Reset')).toHaveLength(3);
    expect(M.aide('_cacheDbg')).toMatch(/se lit/);
  });
});
