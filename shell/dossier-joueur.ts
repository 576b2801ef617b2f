// Where this system keeps what programs store: the player's games last there, and no other
// program shares the place.
import { homedir } from 'node:os';
import { join } from 'node:path';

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
  return join(env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'crivane', fenetre);
}
