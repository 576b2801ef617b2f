// One damaged file, and a browser begins an empty store without a word. Ours still reads the rest
// (`leveldb.ts`): that is done before the browser starts, and a page without games gets them back.
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { basename, extname, join } from 'node:path';
import { CLE_PARTIES } from '../modes/progres/sauvegarde-locale';
import { disquePlein, remplace } from '../outils/fichiers.mjs';
import { dejaOuvert, dossierJoueur, type Magasin } from './dossier-joueur';
import { adresseDuJeu } from './fichiers';
import { CLE_RENDUES, lieuCopie, lisParties } from './parties-gardees';

/** What a program's store held before the window opened: texts under their keys. */
export type Gardees = ReadonlyMap<string, string>;

/**
 * Reads a program's store before the program opens it, and keeps a copy: a browser empties a damaged store
 * at once, and whoever is cut off before the page has written its games anew would lose them all. Throws
 * what the player must see to first.
 */
export function gardeParties(magasin: Magasin): Gardees {
  const dossier = dossierJoueur(magasin);
  const { valeurs, rang, abimes } = lisParties(magasin);
  if (dejaOuvert(dossier)) return valeurs;
  const tables = abimes.filter((place) => extname(place) === '.ldb');
  const copie = lieuCopie(magasin);
  try {
    if (valeurs.has(CLE_PARTIES)) {
      remplace(copie, JSON.stringify({ ...Object.fromEntries(valeurs), rang }));
    } else if (tables.length && existsSync(copie)) {
      // What the disk refuses to show may still hold them all.
      readFileSync(copie);
    }
  } catch (e) {
    const plein = disquePlein(e as Error);
    if (plein) throw new Error(plein);
    const refus = `Crivane ne peut pas copier tes parties dans ${copie} : regarde ce qui s’y trouve, et si le disque est sain.`;
    // The browser would begin an empty store, and nothing else would hold them.
    if (tables.length) throw new Error(`${refus} Le jeu reste fermé : il les perdrait sans copie.`);
    console.error(refus);
  }
  for (const table of tables) ecarte(table, dossier);
  return valeurs;
}

/**
 * With a damaged table a browser goes on, and writes nothing any more. Where one is missing it begins anew.
 * It is kept for whoever can read more of it than we do.
 */
function ecarte(table: string, dossier: string): void {
  try {
    renameSync(table, join(dossier, `${basename(table)}.abime`));
  } catch (e) {
    // Some systems let nobody move what an open game holds.
    console.error((e as Error).message);
  }
}

const SCRIPT = '/parties-rendues.js';

/** Runs in the page, before the game's own scripts: what has survived there is at least as new. */
function rends(gardees: [cle: string, texte: string][]): void {
  for (const [cle, texte] of gardees) {
    if (localStorage.getItem(cle) === null) localStorage.setItem(cle, texte);
  }
}

/**
 * Once written the list never goes, not even with its last game: where it is, nothing was lost. A store
 * may hold megabytes, so they are sent only when it isn't.
 */
const DEMANDE = `<script>
  if (localStorage.getItem('${CLE_PARTIES}') === null) {
    document.write('<script src="${SCRIPT}"><\\/script>');
    localStorage.setItem('${CLE_RENDUES}', Date.now());
  }
</script>`;

/** What a window answers by itself to give games back; null where a file of the game folder does. */
export function repondParties(
  adresse: string,
  racine: string,
  gardees: Gardees,
): { type: string; texte: string } | null {
  if (!gardees.size || !adresseDuJeu(adresse)) return null;
  const { pathname } = new URL(adresse);
  if (pathname === SCRIPT) {
    const texte = `(${rends})(${JSON.stringify([...gardees])})`;
    return { type: 'text/javascript; charset=utf-8', texte };
  }
  if (pathname !== '/index.html') return null;
  const page = readFileSync(join(racine, 'index.html'), 'utf8');
  return { type: 'text/html; charset=utf-8', texte: page.replace('<head>', `<head>${DEMANDE}`) };
}
