// Where this system keeps what programs store: the player's games last there, and no other
// program shares the place.
import { mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { peutEcrire } from '../outils/fichiers.mjs';

/** `fenetre` names the program that draws the game: their stores differ. */
export function dossierJoueur(
  fenetre: string,
  env = process.env,
  systeme = process.platform,
): string {
  if (systeme === 'win32') return join(env.LOCALAPPDATA ?? homedir(), 'Crivane', fenetre);
  if (systeme === 'darwin') {
    return join(homedir(), 'Library', 'Application Support', 'Crivane', fenetre);
  }
  // A relative one would mean another folder to each program: the rule is to pass over it.
  const { XDG_DATA_HOME: choisi = '' } = env;
  const donnees = isAbsolute(choisi) ? choisi : join(homedir(), '.local', 'share');
  return join(donnees, 'crivane', fenetre);
}

/**
 * The same folder, ready to be written. Without it a browser would quietly open the player's own
 * profile, and his games would seem to be gone: better to say so before any window opens.
 */
export function assureDossierJoueur(
  fenetre: string,
  env = process.env,
  systeme = process.platform,
): string {
  const dossier = dossierJoueur(fenetre, env, systeme);
  let raison = 'it can’t be written';
  try {
    mkdirSync(dossier, { recursive: true });
    if (peutEcrire(dossier)) return dossier;
  } catch (e) {
    raison = (e as Error).message;
  }
  throw new Error(`Crivane has no place to keep your games, ${dossier}: ${raison}`);
}
