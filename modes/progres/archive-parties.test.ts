/*
 * Takes games out of a store as text, damages or repeats them and puts them back, to check that an
 * import is either complete or changes nothing. `creeArchive` reads a store and `exporte` makes
 * text of it; `litArchive` checks a text, and `importeArchive` writes what it returns. The way out
 * drops odd values one by one, while the way in refuses the whole file. Each test fills stores of
 * its own with `magasin`, so none depends on another.
 */
import { expect, test } from 'vitest';
import { NEON_PALETTE } from './apparence-luge';
import { litArchive } from './archive-parties';
import { NOM_PARTIE_MAX } from './parties-liste';
import {
  archiveAvantImport,
  CLE_AVANT_IMPORT,
  creeArchive,
  importeArchive,
} from './parties-portables';
import { CLE_PARTIES, type Stockage } from './sauvegarde-locale';

/**
 * Three numbers a point in one flat list: `fantome(2)` has the `pts` 0, 5, 0, 0.5, 4.5, 0.1.
 */
const fantome = (points: number, ms = 44_000) => ({
  ms,
  pts: Array.from({ length: points }, (_, i) => [i / 2, 5 - i / 2, i / 10]).flat(),
});

const PARTIES = [
  {
    id: 1767_000_000_000,
    ts: 1767_000_100_000,
    versant: 2,
    neon: 'green',
    glass: false,
    chasse: '1'.repeat(12).padEnd(50, '0'),
    temps: {
      d: { 0: 44_000, 2: 53_210 },
      dd: { 0: 1767_000_000_000 },
      c: { 'La Bécassière': 57_123.5 },
      f: { Zuvuriz: fantome(40) },
    },
    medailles: { d0: 'or', d2: 'argent' },
    tricksBest: 5200,
    nom: 'Nuit d’étoiles',
  },
  { id: 5, ts: 9 },
];

/** Stored keys as a player has them. */
const CLES = {
  [CLE_PARTIES]: JSON.stringify(PARTIES),
  'crivane.tricksBest': '5200',
  'crivane.medailles': '{"d0":"or"}',
  'crivane.neonChoice': 'green',
  'crivane.glassChosen': '0',
  'crivane.jourChoisi': '1',
};

/** `place`: characters that the store takes. */
function magasin(cles: Record<string, string> = {}, place = Number.POSITIVE_INFINITY) {
  const textes = new Map(Object.entries(cles));
  const stockage: Stockage = {
    getItem: (cle) => textes.get(cle) ?? null,
    setItem(cle, texte) {
      // Only the values count, not the keys, and the old text under `cle` is left out because the
      // new one replaces it. The throw comes before `set`, so a refused write leaves the old text
      // in place.
      let pris = texte.length;
      for (const [autre, t] of textes) if (autre !== cle) pris += t.length;
      if (pris > place) throw new Error('QuotaExceededError');
      textes.set(cle, texte);
    },
    removeItem: (cle) => textes.delete(cle),
  };
  return { stockage, lit: () => Object.fromEntries(textes) };
}

const exporte = (stockage: Stockage) => JSON.stringify(creeArchive(stockage));

test('games that are exported, wiped and imported are the same', () => {
  const fichier = exporte(magasin(CLES).stockage);
  const neuf = magasin({ 'crivane.prefs': '{}', 'crivane.medailles': '{"d3":"or"}' });
  importeArchive(neuf.stockage, litArchive(fichier));
  const { [CLE_AVANT_IMPORT]: avant, 'crivane.prefs': prefs, ...reste } = neuf.lit();
  expect(reste).toEqual(CLES);
  expect(prefs).toBe('{}');
  // What the import has replaced comes back the same way.
  expect(avant).toContain('d3');
  // This store had no games and no colour of its own, so going back writes an empty list and
  // removes the colour's key.
  importeArchive(neuf.stockage, archiveAvantImport(neuf.stockage));
  expect(neuf.lit()).toMatchObject({ 'crivane.medailles': '{"d3":"or"}', [CLE_PARTIES]: '[]' });
  expect(neuf.lit()['crivane.neonChoice']).toBeUndefined();
});

// "cyan" is what older versions offered.
const couleurs = ['cyan', ...NEON_PALETTE.filter((a) => !a.seul).map((a) => a.key)];

test.each(couleurs)('a game in %s keeps its colour', (neon) => {
  const parties = JSON.stringify([{ id: 1, neon }]);
  const cles = { [CLE_PARTIES]: parties, 'crivane.neonChoice': neon };
  const neuf = magasin();
  importeArchive(neuf.stockage, litArchive(exporte(magasin(cles).stockage)));
  expect(neuf.lit()).toMatchObject(cles);
});

test('a file imported twice still leaves the way back to the player’s own games', () => {
  const fichier = litArchive(exporte(magasin(CLES).stockage));
  const siennes = '[{"id":3,"ts":1}]';
  const { stockage, lit } = magasin({ [CLE_PARTIES]: siennes });
  importeArchive(stockage, fichier);
  // Now the store holds the file's own games. If these were kept as the replaced ones, the
  // player's would be lost.
  importeArchive(stockage, fichier);
  importeArchive(stockage, archiveAvantImport(stockage));
  expect(lit()[CLE_PARTIES]).toBe(siennes);
  // And forth again.
  importeArchive(stockage, archiveAvantImport(stockage));
  expect(lit()).toMatchObject(CLES);
});

test('a store that is full at any moment of an import loses nothing', () => {
  const fichier = litArchive(exporte(magasin(CLES).stockage));
  const avant = {
    ...CLES,
    [CLE_PARTIES]: '[{"id":3,"ts":1}]',
    // Games that an earlier import has replaced.
    [CLE_AVANT_IMPORT]: JSON.stringify({ saves: '[{"id":4,"ts":1}]' }),
  };
  const taille = Object.values(CLES).join('').length;
  let refus = 0;
  // The values in `avant` come to 72 characters, which fit under even the smallest limit. The
  // limit then grows by 50 each time, so that the import runs out of room at different moments.
  for (let place = taille / 4; place < 3 * taille; place += 50) {
    const { stockage, lit } = magasin(avant, place);
    try {
      importeArchive(stockage, fichier);
      expect(lit()).toMatchObject(CLES);
    } catch (e) {
      refus++;
      expect((e as Error).message).toContain('La place manque');
      // `toEqual` covers the copy from the earlier import too: a failed import must not use it up.
      expect(lit()).toEqual(avant);
    }
  }
  // Without refusals the loop would say nothing about how a failed import is undone.
  expect(refus).toBeGreaterThan(2);
});

test('one odd value is left out of the file, alone', () => {
  const [partie] = PARTIES;
  const bizarre = {
    ...partie,
    neon: 'glass',
    chasse: 7,
    nom: 'Un nom bien trop long pour une partie',
    temps: {
      ...partie.temps,
      d: { 0: 44_000, 1: -1 },
      f: {
        Zuvuriz: fantome(3001),
        Davoriz: fantome(9),
        Vodar: { ms: 1, pts: [0, 0, 0, 9e9, 0, 1] },
      },
    },
  };
  // The second game repeats the first one's id and the third has none. They come out as 1 and 2,
  // while the first keeps its own.
  const { stockage } = magasin({
    ...CLES,
    [CLE_PARTIES]: JSON.stringify([bizarre, { ...bizarre, temps: 3 }, { ts: 1 }]),
    'crivane.neonChoice': 'glass',
    'crivane.tricksBest': 'abc',
  });
  const { donnees } = creeArchive(stockage);
  // In the palette `glass` is a switch and no colour, and `chasse` should be a string, so the
  // exported game lacks both fields.
  const { neon, chasse, ...reste } = partie;
  expect(donnees.saves).toEqual([
    {
      ...reste,
      nom: bizarre.nom.slice(0, NOM_PARTIE_MAX),
      temps: { ...partie.temps, d: { 0: 44_000 }, f: { Davoriz: fantome(9) } },
    },
    expect.objectContaining({ id: 1, medailles: partie.medailles }),
    { id: 2, ts: 1 },
  ]);
  expect(donnees).not.toHaveProperty('neonChoice');
  expect(donnees).not.toHaveProperty('tricksBest');
  expect(donnees.medailles).toEqual({ d0: 'or' });
});

/**
 * Takes text and not an object, so that a row can hold broken JSON or a `__proto__` key, which an
 * object literal would take for its prototype.
 */
const archive = (donnees: string) => `{"format":"crivane","version":1,"donnees":${donnees}}`;

// A long name is refused here, though the export cuts it. `replace` meets the 1 of the version
// first and makes it a string, which is not accepted as the number. Blanks alone are no JSON
// either, so the complaint about size shows that the length is checked before the text is parsed.
test.each([
  ['nothing', '', /invalide/],
  ['a text cut short', archive('{').slice(0, -9), /invalide/],
  ['no object', 'null', /compatible/],
  ['another version', archive('{"saves":[]}').replace('1', '"1"'), /compatible/],
  ['other keys', archive('{"saves":[],"bestTimes":{}}'), /non reconnues/],
  ['no games', archive('{}'), /maximum huit parties/],
  ['one game twice', archive('{"saves":[{"id":1},{"id":1}]}'), /invalide/],
  ['a long name', archive(`{"saves":[{"id":1,"nom":"${'x'.repeat(25)}"}]}`), /Nom/],
  ['a key that changes its object', archive('{"saves":[{"id":1,"__proto__":{}}]}'), /invalide/],
  ['a colour that is none', archive('{"saves":[],"neonChoice":"glass"}'), /invalide/],
  ['three million blanks', ' '.repeat(3e6), /volumineux/],
])('refuses %s', (_nom, texte, raison) => {
  expect(() => litArchive(texte)).toThrow(raison);
});

test('a file of nine games is refused, one of eight is taken', () => {
  const parties = (n: number) =>
    JSON.stringify(Array.from({ length: n }, (_, i) => ({ id: i + 1 })));
  expect(litArchive(archive(`{"saves":${parties(8)}}`)).donnees.saves).toHaveLength(8);
  expect(() => litArchive(archive(`{"saves":${parties(9)}}`))).toThrow('maximum huit');
});

/** Same files each time. */
function tirage(graine: number): (n: number) => number {
  let s = graine;
  return (n) => {
    // `Math.imul` keeps the product within 32 bits and `>>> 0` makes the sum unsigned, so the
    // quotient stays below 1 and the result below `n`. From seed 7 the first state is 1025555898,
    // about 0.239 of the range, and `hasard(2)` gives 0.
    s = (Math.imul(s, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((s / 2 ** 32) * n);
  };
}

const MORCEAUX = [
  ...[
    'null',
    '-1',
    '0',
    '1e999',
    '1e-9',
    '""',
    '[]',
    '{}',
    'true',
    '"__proto__"',
    '"or"',
    '"blue"',
  ],
  ...[',', ':', '}', ']', '"', '\\u0000', '9'.repeat(20), `"${'é'.repeat(200)}"`],
];

/** `FICHIERS=100000` tries as many. */
const FICHIERS = Number(process.env.FICHIERS) || 3000;

test('a damaged file is refused in French, or read whole and exported again', () => {
  const sain = exporte(magasin(CLES).stockage);
  // Places in the undamaged text. Once a first blow has changed the length, the second may land
  // beside a value.
  const valeurs = [...sain.matchAll(/-?\d[\d.]*|"[^"]*"|true|false/g)];
  const hasard = tirage(7);
  let lus = 0;
  for (let n = 0; n < FICHIERS; n++) {
    let texte = sain;
    for (let coups = 1 + hasard(2); coups > 0; coups--) {
      // Half of the time a whole value changes, which often leaves a file that can be read.
      const valeur = hasard(2) ? valeurs[hasard(valeurs.length)] : undefined;
      const debut = valeur?.index ?? hasard(texte.length);
      // Without a value, 0 to 8 characters go; at 0 the piece is only inserted.
      const fin = debut + (valeur?.[0].length ?? hasard(9));
      texte = texte.slice(0, debut) + MORCEAUX[hasard(MORCEAUX.length)] + texte.slice(fin);
    }
    const { stockage, lit } = magasin(CLES);
    try {
      importeArchive(stockage, litArchive(texte));
    } catch (e) {
      // An error of `JSON.parse` that came through unchanged would fail here.
      expect((e as Error).message).toMatch(/^(Fichier|Ce fichier|Le fichier|Nom de) /);
      expect(lit()).toEqual(CLES);
      continue;
    }
    lus++;
    // What is accepted must come out as it was read, so a value that the import dropped in silence
    // would show.
    expect(exporte(stockage)).toContain(JSON.stringify(JSON.parse(texte).donnees.saves));
  }
  // With 3000 files at least 61 must be read, or the check above would hardly ever run.
  expect(lus).toBeGreaterThan(FICHIERS / 50);
});
