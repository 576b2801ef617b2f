/*
 * Checks how generated objects are named, and how edit records change them by those names. Records
 * are injected into a table that the module keeps between calls, then applied to a list of
 * objects, and encoded back to be stored. As that table outlives a test, each one starts from an
 * empty list.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  appliqueObjetsGeneres,
  identifieObjetsGeneres,
  objetGenereBase,
  objetGenereEtat,
  objetGenereModifie,
  objetGenereSupprime,
  objetsGeneresEncode,
  objetsGeneresInjecte,
} from './objets-generes-editables';

beforeEach(() => void objetsGeneresInjecte([]));

const ids = (liste: object[]) => liste.map((p) => objetGenereEtat(p)?.id);
/**
 * Makes new objects at each call, so that nothing left on one list reaches the next.
 */
const jumeaux = () => [0, 1, 2].map(() => ({ u: 0.4, v: 0.5, h: 5, rotY: 1 }));

test('an object is named by its own place; those that share it are counted', () => {
  const canon = { piste: 'Flacé', cote: -1, s: 150, x: 123.456, z: -789.1, rotY: 0.5 };
  const borne = { _genereSource: 'Le Mur/120 m' };
  expect(ids(identifieObjetsGeneres('canon-neige', [canon, borne]))).toEqual([
    'canon-neige:Flac_:-1::150:123.46:-789.10::0.500',
    'canon-neige:Le_Mur_120_m',
  ]);
  const sapins = identifieObjetsGeneres('sapin', jumeaux());
  const racine = 'sapin:::::0.40000:0.50000:5.000:1.000';
  const noms = [racine, `${racine}#2`, `${racine}#3`];
  expect(ids(sapins)).toEqual(noms);
  // Names stick to objects already named: counted anew, the reversed list would begin with the
  // bare name again.
  expect(ids(identifieObjetsGeneres('sapin', sapins.reverse()))).toEqual(noms.reverse());
  expect(JSON.stringify(sapins[0])).not.toContain('0.40000');
});

test('changes move, turn, grow, sink or delete one object, and no other', () => {
  const poteaux = () => [1, 2, 3].map((x) => ({ x, z: 0.1, rotY: 2, echelle: 2, sink: 0.5 }));
  const [a, b] = ids(identifieObjetsGeneres('poteau', poteaux()));
  const lus = objetsGeneresInjecte([
    { id: a, u: 0.6, s: 1.5, r: 0, k: 0.25 },
    { id: b, d: true, n: 1 },
    { id: '', d: 1 },
    null,
    { id: 'poteau:autre', s: 0, u: 'x' },
  ]);
  // The empty id and the null are dropped; the last record counts although its u is no number and
  // no post has its name.
  expect(lus).toBe(3);
  const [premier, reste, ...fin] = appliqueObjetsGeneres('poteau', poteaux());
  // Scale multiplies, 2 × 1.5 = 3, and sinking adds, 0.5 + 0.25 = 0.75, while the heading replaces
  // the old one. z stays, as the record has no v.
  expect(premier).toMatchObject({ z: 0.1, rotY: 0, echelle: 3, sink: 0.75 });
  expect(premier.x).toBeCloseTo(500, 9);
  expect(reste).toMatchObject({ x: 3, z: 0.1, rotY: 2, echelle: 2 });
  expect(fin).toEqual([]);
  expect(objetsGeneresInjecte('rien')).toBe(0);
});

test('trees keep their names while filters move them; changes count from the last place', () => {
  const sapins = identifieObjetsGeneres('sapin', [{ u: 0.4, v: 0.5, h: 5, rotY: 0 }]);
  objetsGeneresInjecte([{ id: ids(sapins)[0], s: 2 }]);
  sapins[0].u = 0.41;
  sapins[0].h = 6;
  const options = { taille: 'h', baseActuelle: true } as const;
  // The scale applies to the height as it is now, 6 × 2 = 12; the height at naming would give 10.
  expect(appliqueObjetsGeneres('sapin', sapins, options)[0]).toMatchObject({ u: 0.41, h: 12 });
});

test.each<[string, object, number[]]>([
  ['a deletion takes them all', { d: 1 }, []],
  ['a move takes the nearest', { u: 0.41, v: 0.5 }, [0.4, 0.4, 0.41]],
  ['a turn takes the first', { r: 3 }, [0.4, 0.4, 0.4]],
])('of an old record for several objects, %s', (_nom, ecart, places) => {
  const liste = jumeaux();
  const [racine] = ids(identifieObjetsGeneres('sapin', liste));
  objetsGeneresInjecte([{ id: racine, ...ecart }]);
  const apres = () => appliqueObjetsGeneres('sapin', jumeaux(), { taille: 'h' });
  expect(
    apres()
      .map((p) => p.u)
      .sort(),
  ).toEqual(places);
  // Once the old record, which has no n, has been applied, what is encoded speaks of single
  // objects.
  expect(objetsGeneresEncode().every((e) => e.n === 1)).toBe(true);
  // Read back from a file, the new records say the same.
  objetsGeneresInjecte(JSON.parse(JSON.stringify(objetsGeneresEncode())));
  expect(apres().filter((p) => p.rotY === 3)).toHaveLength('r' in ecart ? 1 : 0);
  expect(apres()).toHaveLength(places.length);
});

test('an edit that changes nothing leaves no record; a deletion can be taken back', () => {
  const [p] = identifieObjetsGeneres('sapin', jumeaux());
  const { id, ...etat } = objetGenereEtat(p)!;
  const base = objetGenereBase(p);
  expect(objetGenereModifie(id, 'sapin', { ...etat, scale: 2 }, base)).toBe(true);
  objetGenereSupprime(id, 'sapin');
  expect(objetsGeneresEncode()).toEqual([{ id, f: 'sapin', s: 2, d: 1, n: 1 }]);
  // Taking back the deletion removes d alone; the scale set before it is still there.
  objetGenereSupprime(id, 'sapin', false);
  expect(objetsGeneresEncode()).toEqual([{ id, f: 'sapin', s: 2, n: 1 }]);
  objetGenereModifie(id, 'sapin', etat, base);
  expect(objetsGeneresEncode()).toEqual([]);
});
