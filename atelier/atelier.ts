// Runs the workshops that make the game's data.
//   npm run atelier               those whose code or inputs changed
//   npm run atelier -- traces     this one too, even if nothing changed
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { isatty } from 'node:tty';
import { pathToFileURL } from 'node:url';
import { virgule } from '../commun/calcul';
import { entiers, lisMemoire, remplace } from '../outils/fichiers.mjs';
import { assemble } from '../outils/lot.mjs';
import { surDesFils } from './coeurs';
import { retouches, signatures } from './contenu';

export type Ecris = (fichier: string, contenu: string | Uint8Array) => void;

/** What each workshop file exports. Paths start at the project's root; a folder counts whole. */
export interface Atelier {
  /** Data that it reads. Its code counts by itself, with all that it imports. */
  entrees: string[];
  /** All that it writes. When one is missing or was cut, it must run again. */
  sorties: string[];
  /** Files appear together once it is done, so a failure leaves the old ones. */
  fabrique(ecris: Ecris): Promise<void> | void;
}

interface Ligne {
  source: string;
  /** Draws committed files, which people then change by hand: runs only when named. */
  contenu?: true;
  /** Takes a minute, and the game can begin without it: it is made behind the player's window. */
  long?: true;
  /** Neither reads the ground nor makes it: runs beside those that do. */
  horsSol?: true;
}

/** In this order: later ones read what earlier ones made. */
export const ATELIERS: Ligne[] = [
  { source: 'atelier/sons.ts', contenu: true },
  { source: 'atelier/secteurs.ts', contenu: true },
  { source: 'atelier/modeles/modeles.ts', horsSol: true },
  { source: 'atelier/images.ts', horsSol: true },
  { source: 'atelier/effets.ts', horsSol: true },
  { source: 'atelier/ciel-objets.ts', horsSol: true },
  { source: 'atelier/mont-fond.ts', horsSol: true },
  { source: 'atelier/relief.ts' },
  { source: 'atelier/maisons.ts' },
  { source: 'atelier/sol.ts' },
  { source: 'atelier/traces.ts', contenu: true },
  { source: 'atelier/pistes.ts' },
  { source: 'atelier/couloirs.ts', contenu: true },
  { source: 'atelier/carte-minimap.ts' },
  { source: 'atelier/objets.ts', contenu: true },
  { source: 'atelier/ombres.ts', long: true },
];

const nomDe = ({ source }: Ligne): string => basename(source, '.ts');

function* fichiersDe(chemin: string): Generator<string> {
  if (!existsSync(chemin)) return;
  if (!statSync(chemin).isDirectory()) yield chemin;
  else {
    // Another start may be writing: what it hasn't finished is nobody's data yet.
    const noms = readdirSync(chemin).filter((nom) => !nom.endsWith('.partiel'));
    for (const nom of noms.sort()) yield* fichiersDe(join(chemin, nom));
  }
}

function empreinte(code: string, entrees: string[]): string {
  const h = createHash('sha256').update(code);
  for (const entree of entrees) {
    for (const fichier of fichiersDe(entree)) h.update(fichier).update(readFileSync(fichier));
  }
  return h.digest('hex');
}

/** What is remembered of a workshop that has run by itself. */
interface Passage {
  /** Of its code and its inputs, as they were. */
  trace: string;
  entrees: string[];
  /** Bytes of each file that it wrote. */
  tailles: Record<string, number>;
}

/** Whether all is there that a workshop wrote, from what is there now. */
function estAJour(memoire: string, marque: string): boolean {
  const passage = lisMemoire(memoire) as Passage | null;
  if (!passage || !entiers(passage.tailles)) return false;
  return passage.trace === empreinte(marque, passage.entrees);
}

/** Files of a workshop, by path. */
export async function produits(atelier: Atelier): Promise<Map<string, Uint8Array>> {
  const faits = new Map<string, Uint8Array>();
  await atelier.fabrique((fichier, contenu) => {
    if (!atelier.sorties.includes(fichier)) throw new Error(`${fichier} manque aux sorties`);
    faits.set(fichier, Buffer.from(contenu));
  });
  return faits;
}

const memoireDe = (ligne: Ligne): string => `.cache/atelier/${nomDe(ligne)}`;

async function perime(ligne: Ligne): Promise<boolean> {
  return !estAJour(memoireDe(ligne), (await assemble(ligne.source)).marque);
}

async function passe(ligne: Ligne): Promise<void> {
  const nom = nomDe(ligne);
  const { fichier, marque } = await assemble(ligne.source);
  const memoire = memoireDe(ligne);
  const atelier = (await import(pathToFileURL(fichier).href)) as Atelier;
  const { entrees } = atelier;
  const trace = empreinte(marque, entrees);
  const signees = ligne.contenu && existsSync(memoire) ? readFileSync(memoire, 'utf8') : '';
  const perdus = ligne.contenu ? retouches(atelier.sorties, signees) : [];
  if (perdus.length) {
    throw new Error(
      `L’atelier ${nom} effacerait ce qui a été changé à la main. À valider dans git, ou à supprimer :\n  ${perdus.join('\n  ')}`,
    );
  }
  const debut = Date.now();
  const faits = await produits(atelier).catch((e: Error) => {
    throw new Error(`Atelier ${nom} : ${e.message}`, { cause: e });
  });
  // Forgotten until all is written: whoever is cut off here starts this workshop again.
  if (!ligne.contenu) rmSync(memoire, { force: true });
  for (const [sortie, octets] of faits) remplace(sortie, octets);
  const tailles = Object.fromEntries([...faits].map(([f, octets]) => [f, octets.length]));
  const passage: Passage = { trace, entrees, tailles };
  remplace(memoire, ligne.contenu ? signatures(faits) : JSON.stringify(passage));
  const duree = virgule((Date.now() - debut) / 1000, 1);
  // A download may be counting on this line.
  process.stdout.write(`${isatty(1) ? '\r\x1b[K' : ''}Atelier ${nom} : ${duree} s\n`);
}

/** Runs those of a row that are stale or named, one after another. */
export async function enchaine(lignes: readonly Ligne[], choix: string[] = []): Promise<void> {
  for (const ligne of lignes) {
    if (choix.includes(nomDe(ligne)) || (await perime(ligne))) await passe(ligne);
  }
}

/** Runs what is stale and what is named; what takes long only when `longs` says so. */
export async function fabriqueTout(choix: string[] = [], longs = false): Promise<void> {
  const inconnu = choix.find((nom) => !ATELIERS.some((ligne) => nomDe(ligne) === nom));
  if (inconnu) throw new Error(`Pas d’atelier « ${inconnu} » : ${ATELIERS.map(nomDe).join(', ')}.`);
  const lignes = ATELIERS.filter(
    (ligne) => choix.includes(nomDe(ligne)) || !(ligne.contenu || (ligne.long && !longs)),
  );
  // What is drawn by name may read all that stands before it.
  if (choix.length) return enchaine(lignes, choix);
  const rangees = [lignes.filter((l) => l.horsSol), lignes.filter((l) => !l.horsSol)];
  const reste = await Promise.all(
    rangees.map(async (rangee) => (await Promise.all(rangee.map(perime))).includes(true)),
  );
  await surDesFils(
    'atelier/rangee.ts',
    rangees.filter((_, i) => reste[i]),
  );
}

/**
 * For whoever started workshops by hand: what they refuse is a sentence, and only a slip in their code
 * needs the way that led there.
 */
export function echoue(e: Error): never {
  const { name } = (e.cause ?? e) as Error;
  console.error(name === 'Error' ? e.message : e);
  process.exit(1);
}

/** Takes away what long workshops made for an earlier mountain. */
export async function retirePerimes(lignes = ATELIERS): Promise<void> {
  for (const ligne of lignes) {
    if (!ligne.long || !(await perime(ligne))) continue;
    const { fichier } = await assemble(ligne.source);
    const { sorties } = (await import(pathToFileURL(fichier).href)) as Atelier;
    for (const sortie of sorties) rmSync(sortie, { force: true });
  }
}
