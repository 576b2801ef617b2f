// What would cost an evening of play without a word: the page believes that all is stored, and its
// browser can't write. It is said before any window opens.
import { existsSync, readdirSync, statfsSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { peutEcrire } from '../outils/fichiers.mjs';
import { dossierJoueur, type Magasin } from './dossier-joueur';
import { lieuMagasin } from './parties-gardees';

/** Room for an evening's games, and for what the browser writes beside them. */
const PLACE_MIN = 20e6;

const refuse = (lieu: string): boolean => existsSync(lieu) && !peutEcrire(lieu);

/** Throws what the player must know when a program couldn't keep his games, or couldn't find them. */
export function verifieMagasin(magasin: Magasin): void {
  const dossier = dossierJoueur(magasin);
  const etranger = fichierEtranger(dossier, lieuMagasin(magasin));
  if (etranger) {
    const { uid } = statSync(etranger);
    const qui = uid === 0 ? 'root' : `l’utilisateur ${uid}`;
    throw new Error(
      `Tes parties appartiennent à ${qui}, et le jeu ne peut pas les ouvrir. Tape « sudo chown -R "$USER" "${dossier}" », puis relance le jeu sans sudo.`,
    );
  }
  let disque = dossier;
  while (!existsSync(disque)) disque = dirname(disque);
  const { bavail, bsize } = statfsSync(disque);
  if (bavail * bsize < PLACE_MIN) throw new Error('ENOSPC');
}

/** Throws when the player himself may not write a program's store, as after restoring a backup. */
export function verifieEcriture(magasin: Magasin): void {
  const store = lieuMagasin(magasin);
  // A failing disk, closed by the system, bears no such mark: nothing typed here would open it.
  const ferme = (lieu: string): boolean => refuse(lieu) && (statSync(lieu).mode & 0o200) === 0;
  if (![store, join(store, 'LOCK')].some(ferme)) return;
  const dossier = dossierJoueur(magasin);
  const remede =
    process.platform === 'win32' ? `attrib -R "${dossier}\\*" /S` : `chmod -R u+rwX "${dossier}"`;
  throw new Error(
    `Tes parties sont protégées en écriture, et le jeu n’en garderait rien de neuf. Tape « ${remede} », puis relance le jeu.`,
  );
}

/** What somebody else owns on the way to the store or in it, and has closed to the player. */
function fichierEtranger(dossier: string, store: string): string | undefined {
  // Windows knows no such numbers, and has 0 everywhere.
  const joueur = process.getuid?.() ?? 0;
  const etranger = (lieu: string): boolean => refuse(lieu) && statSync(lieu).uid !== joueur;
  const chemin = [dossier, dirname(dirname(store)), dirname(store), store];
  const ferme = chemin.find(etranger);
  if (ferme || !peutEcrire(store)) return ferme;
  return readdirSync(store)
    .map((nom) => join(store, nom))
    .find(etranger);
}
