// Reads the store that a browser keeps on the disk (a LevelDB), without opening it: whoever opens one
// writes into it.
import { readdirSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';

/** Numbers end before. One that went on would grow past all numbers, and reading from there never ends. */
const COMPACT_MAX = 128 ** 8;

/** Gives one number or piece after another, and throws where the bytes end too soon. */
function lecteur(octets: Buffer) {
  let ou = 0;
  const passe = (n: number): number => {
    if (n > octets.length - ou) throw new RangeError('Données coupées');
    ou += n;
    return ou - n;
  };
  return {
    fini: () => ou >= octets.length,
    morceau: (n: number) => octets.subarray(passe(n), ou),
    entier: (n: number) => octets.readUIntLE(passe(n), n),
    /** A number in as many bytes as it needs, seven bits in each. */
    compact(): number {
      let v = 0;
      for (let poids = 1; poids < COMPACT_MAX; poids *= 128) {
        const octet = octets[passe(1)];
        v += (octet & 127) * poids;
        if (octet < 128) return v;
      }
      throw new RangeError('Nombre illisible');
    },
  };
}

/** What each byte leaves of a checksum (CRC-32C). */
const RESTES = Uint32Array.from({ length: 256 }, (_, octet) => {
  let reste = octet;
  for (let bit = 0; bit < 8; bit++) reste = (reste >>> 1) ^ (reste & 1 ? 0x82f63b78 : 0);
  return reste;
});

/**
 * Throws unless these bytes are as they were written. After a power cut zeros stand in their place: a list
 * of games that ends in them would hide the one stored before it.
 */
function verifie(octets: Buffer, somme: number): void {
  let reste = -1;
  for (const octet of octets) reste = RESTES[(reste ^ octet) & 255] ^ (reste >>> 8);
  reste = ~reste;
  const stockee = ((reste >>> 15) | (reste << 17)) + 0xa282ead8;
  if (stockee >>> 0 !== somme) throw new RangeError('Données abîmées');
}

/** More than any block holds: a length beyond it is damage. */
const BLOC_MAX = 64e6;

/** Unpacks a block: plain pieces, and copies of what has come before. */
function deplie(bloc: Buffer): Buffer {
  const lu = lecteur(bloc);
  const taille = lu.compact();
  if (taille > BLOC_MAX) throw new RangeError('Bloc illisible');
  const sortie = Buffer.alloc(taille);
  let ecrit = 0;
  while (!lu.fini()) {
    const marque = lu.entier(1);
    const [genre, haut] = [marque & 3, marque >> 2];
    if (genre === 0) {
      const n = 1 + (haut < 60 ? haut : lu.entier(haut - 59));
      ecrit += lu.morceau(n).copy(sortie, ecrit);
      continue;
    }
    const n = genre === 1 ? 4 + (haut & 7) : 1 + haut;
    const recul = genre === 1 ? (marque >> 5) * 256 + lu.entier(1) : lu.entier(genre === 2 ? 2 : 4);
    // Byte by byte: a copy may run into what it has just written.
    for (const fin = ecrit + n; ecrit < fin; ecrit++) sortie[ecrit] = sortie[ecrit - recul];
  }
  return sortie;
}

interface Ecriture {
  cle: Buffer;
  /** Null once removed. */
  valeur: Buffer | null;
  /** Later writings have a higher one. */
  rang: number;
}

/** A table's block. Each key leaves out what it shares with the one before. */
function* entrees(table: Buffer, place: Buffer): Generator<[Buffer, Buffer]> {
  const lu = lecteur(place);
  const [debut, taille] = [lu.compact(), lu.compact()];
  const brut = table.subarray(debut, debut + taille);
  verifie(table.subarray(debut, debut + taille + 1), table.readUInt32LE(debut + taille + 1));
  const bloc = table[debut + taille] ? deplie(brut) : brut;
  const reperes = bloc.readUInt32LE(bloc.length - 4);
  const suite = lecteur(bloc.subarray(0, bloc.length - 4 * (reperes + 1)));
  let cle = Buffer.alloc(0);
  while (!suite.fini()) {
    const [commun, propre, valeur] = [suite.compact(), suite.compact(), suite.compact()];
    cle = Buffer.concat([cle.subarray(0, commun), suite.morceau(propre)]);
    yield [cle, suite.morceau(valeur)];
  }
}

function* ecrituresTable(table: Buffer): Generator<Ecriture> {
  const pied = lecteur(table.subarray(-48));
  // The first place is that of a block about blocks.
  pied.compact();
  pied.compact();
  const sommaire = pied.morceau(20);
  let perte: unknown;
  for (const [, place] of entrees(table, sommaire)) {
    try {
      for (const [cle, valeur] of entrees(table, place)) {
        const fin = cle.length - 8;
        const rang = cle.readUIntLE(fin + 1, 6);
        yield { cle: cle.subarray(0, fin), valeur: cle[fin] ? valeur : null, rang };
      }
    } catch (e) {
      // The games may stand in another block.
      perte = e;
    }
  }
  if (perte) throw perte;
}

const PAGE = 32768;
/** Pieces that end a group: one that is a group by itself, and the last of several. */
const ENTIER = 1;
const DERNIER = 4;

/** The journal of the last writings. A group of them may run over several pages. */
function* ecrituresJournal(journal: Buffer): Generator<Ecriture> {
  let groupe: Buffer[] = [];
  for (let ou = 0; ou + 7 <= journal.length; ) {
    const reste = PAGE - (ou % PAGE);
    const [taille, genre] = [journal.readUInt16LE(ou + 4), journal[ou + 6]];
    if (reste < 7 || genre === 0) {
      ou += reste;
      continue;
    }
    const debut = ou;
    groupe.push(journal.subarray(ou + 7, (ou += 7 + taille)));
    // Its end was being written: what comes before stands.
    if (ou > journal.length) return;
    verifie(journal.subarray(debut + 6, ou), journal.readUInt32LE(debut));
    if (genre !== ENTIER && genre !== DERNIER) continue;
    const lu = lecteur(Buffer.concat(groupe));
    groupe = [];
    let rang = lu.entier(6);
    lu.morceau(6);
    for (; !lu.fini(); rang++) {
      const garde = lu.entier(1) === 1;
      const cle = lu.morceau(lu.compact());
      yield { cle, valeur: garde ? lu.morceau(lu.compact()) : null, rang };
    }
  }
}

/** A text of a page's store: its first byte tells how it is written. */
const texte = (octets: Buffer): string =>
  octets.toString(octets[0] === 1 ? 'latin1' : 'utf16le', 1);

/**
 * What the pages of a browser keep under their keys; empty where no such store is. `rangs`: later writings
 * have a higher one. `abimes`: places of which some can't be read.
 */
export function lisMagasin(dossier: string) {
  const derniers = new Map<string, Ecriture>();
  const abimes: string[] = [];
  const essaie = <T>(place: string, lis: (place: string) => T): T | undefined => {
    try {
      return lis(place);
    } catch (e) {
      // No store, or a file that its browser has just put into another.
      if ((e as NodeJS.ErrnoException).code !== 'ENOENT') abimes.push(place);
    }
  };
  for (const nom of essaie(dossier, (place) => readdirSync(place)) ?? []) {
    const ecritures = { '.log': ecrituresJournal, '.ldb': ecrituresTable }[extname(nom)];
    if (!ecritures) continue;
    essaie(join(dossier, nom), (place) => {
      for (const e of ecritures(readFileSync(place))) {
        const cle = e.cle.toString('latin1');
        if (e.rang >= (derniers.get(cle)?.rang ?? 0)) derniers.set(cle, e);
      }
    });
  }
  const valeurs = new Map<string, string>();
  const rangs = new Map<string, number>();
  for (const { cle, valeur, rang } of derniers.values()) {
    // "_", the page's address, a zero, then the page's own key.
    const fin = cle.indexOf(0);
    if (cle[0] === 0x5f && fin > 0 && valeur) {
      const nom = texte(cle.subarray(fin + 1));
      valeurs.set(nom, texte(valeur));
      rangs.set(nom, rang);
    }
  }
  return { valeurs, rangs, abimes };
}
