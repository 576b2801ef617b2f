// Runs the workshops that make the game's data, each only when its code or its inputs changed.
//   npm run atelier               all of them
//   npm run atelier -- modeles    one, made anew
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { assemble } from '../outils/lot.mjs';

/** What each workshop file exports. Paths start at the project's root; a folder counts whole. */
export interface Atelier {
  nom: string;
  /** Data that it reads. Its code counts by itself, with all that it imports. */
  entrees: string[];
  /** Files without which it must run again. */
  sorties: string[];
  fabrique(): Promise<void> | void;
}

/** In this order: later ones read what earlier ones made. Files that don't exist yet are skipped. */
const ATELIERS = [
  'atelier/modeles/modeles.ts',
  'atelier/images.ts',
  'atelier/secteurs.ts',
  'atelier/relief.ts',
  'atelier/sol.ts',
  'atelier/pistes.ts',
  'atelier/objets.ts',
  'atelier/etoiles.ts',
];

/** Made only when named: what they write is committed, and they need programs of their own. */
const A_LA_DEMANDE = ['atelier/sons.ts'];

function* fichiersDe(chemin: string): Generator<string> {
  if (!existsSync(chemin)) return;
  if (!statSync(chemin).isDirectory()) yield chemin;
  else for (const nom of readdirSync(chemin).sort()) yield* fichiersDe(join(chemin, nom));
}

function empreinte(code: string, entrees: string[]): string {
  const h = createHash('sha256').update(code);
  for (const entree of entrees) {
    for (const fichier of fichiersDe(entree)) h.update(fichier).update(readFileSync(fichier));
  }
  return h.digest('hex');
}

function derniere(memoire: string): string {
  return existsSync(memoire) ? readFileSync(memoire, 'utf8') : '';
}

export async function fabriqueTout(choix: string[] = []): Promise<void> {
  mkdirSync('.cache/atelier', { recursive: true });
  for (const source of choix.length ? [...ATELIERS, ...A_LA_DEMANDE] : ATELIERS) {
    if (!existsSync(source)) continue;
    const { fichier, marque } = await assemble(source);
    const atelier = (await import(pathToFileURL(fichier).href)) as Atelier;
    if (choix.length && !choix.includes(atelier.nom)) continue;
    const memoire = `.cache/atelier/${atelier.nom}`;
    const presentes = atelier.sorties.every((s) => existsSync(s));
    const inchange = presentes && derniere(memoire) === empreinte(marque, atelier.entrees);
    if (inchange && !choix.length) continue;
    const debut = Date.now();
    process.stdout.write(`Atelier ${atelier.nom}… `);
    await atelier.fabrique();
    // Read again: a workshop may write beside its inputs.
    writeFileSync(memoire, empreinte(marque, atelier.entrees));
    console.log(`${((Date.now() - debut) / 1000).toFixed(1)} s`);
  }
}
