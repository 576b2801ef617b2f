// Runs the workshops that make the game's data.
//   npm run atelier               those whose code or inputs changed
//   npm run atelier -- traces     this one too, even if nothing changed
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { entiers, lisMemoire, remplace } from '../outils/fichiers.mjs';
import { assemble } from '../outils/lot.mjs';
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
  /** Takes a minute of all cores, and only the player sees it: tests do without. */
  long?: true;
}

/** In this order: later ones read what earlier ones made. Files that don't exist yet are skipped. */
export const ATELIERS: Ligne[] = [
  { source: 'atelier/sons.ts', contenu: true },
  { source: 'atelier/secteurs.ts', contenu: true },
  { source: 'atelier/modeles/modeles.ts' },
  { source: 'atelier/images.ts' },
  { source: 'atelier/effets.ts' },
  { source: 'atelier/relief.ts' },
  { source: 'atelier/maisons.ts' },
  { source: 'atelier/sol.ts' },
  { source: 'atelier/traces.ts', contenu: true },
  { source: 'atelier/pistes.ts' },
  { source: 'atelier/carte-minimap.ts' },
  { source: 'atelier/objets.ts', contenu: true },
  { source: 'atelier/etoiles.ts' },
  { source: 'atelier/ciel-objets.ts' },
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

/** Runs what is stale and what is named; what takes long only when `longs` says so. */
export async function fabriqueTout(
  choix: string[] = [],
  longs = false,
  lignes = ATELIERS,
): Promise<void> {
  const inconnu = choix.find((nom) => !lignes.some((ligne) => nomDe(ligne) === nom));
  if (inconnu) throw new Error(`Pas d’atelier « ${inconnu} » : ${lignes.map(nomDe).join(', ')}.`);
  for (const ligne of lignes) {
    const nom = nomDe(ligne);
    const nomme = choix.includes(nom);
    if (!existsSync(ligne.source) || ((ligne.contenu || (ligne.long && !longs)) && !nomme)) {
      continue;
    }
    const { fichier, marque } = await assemble(ligne.source);
    const memoire = `.cache/atelier/${nom}`;
    if (!nomme && estAJour(memoire, marque)) continue;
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
    process.stdout.write(`Atelier ${nom}… `);
    const faits = await produits(atelier);
    // Forgotten until all is written: whoever is cut off here starts this workshop again.
    if (!ligne.contenu) rmSync(memoire, { force: true });
    for (const [sortie, octets] of faits) remplace(sortie, octets);
    const tailles = Object.fromEntries([...faits].map(([f, octets]) => [f, octets.length]));
    const passage: Passage = { trace, entrees, tailles };
    remplace(memoire, ligne.contenu ? signatures(faits) : JSON.stringify(passage));
    console.log(`${((Date.now() - debut) / 1000).toFixed(1)} s`);
  }
}
