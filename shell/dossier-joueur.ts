// Where this system keeps what programs store: the player's games last there, and no other
// program shares the place.
import { existsSync, mkdirSync, readlinkSync, rmSync } from 'node:fs';
import { homedir, hostname } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { peutEcrire, vit } from '../outils/fichiers.mjs';

/**
 * Programs that draw the game, told apart by the store that they keep: Electron, a browser, and a
 * browser that its system packed as a snap.
 */
export type Magasin = 'electron' | 'fenetre' | 'snap';

export function dossierJoueur(
  magasin: Magasin,
  env = process.env,
  systeme = process.platform,
): string {
  // A snap may write into no hidden folder but its own.
  if (magasin === 'snap') return join(homedir(), 'snap', 'chromium', 'common', 'crivane');
  if (systeme === 'win32') return join(env.LOCALAPPDATA ?? homedir(), 'Crivane', magasin);
  if (systeme === 'darwin') {
    return join(homedir(), 'Library', 'Application Support', 'Crivane', magasin);
  }
  // A relative one would mean another folder to each program: the rule is to pass over it.
  const { XDG_DATA_HOME: choisi = '' } = env;
  const donnees = isAbsolute(choisi) ? choisi : join(homedir(), '.local', 'share');
  return join(donnees, 'crivane', magasin);
}

/** The machine and the process that hold this folder; nothing when none does. */
function lisVerrou(dossier: string): { machine?: string; processus: number } {
  const verrou = readlinkSync(join(dossier, 'SingletonLock'));
  const [, machine, processus] = /^(.*)-(\d+)$/.exec(verrou) ?? [];
  return { machine, processus: Number(processus) };
}

/** Whether another start draws the game already, and writes into this folder. */
export function dejaOuvert(dossier: string): boolean {
  try {
    const { processus } = lisVerrou(dossier);
    // After a power cut its number may be another program's, but its socket is gone.
    const ecoute = existsSync(join(dossier, 'SingletonSocket'));
    return ecoute && processus !== process.pid && vit(processus);
  } catch {
    return false;
  }
}

/**
 * A browser that crashes leaves its lock, which bears the machine's name. Once the machine is called
 * otherwise, the next one takes it for another computer's, and asks in English instead of opening.
 */
function retireVieuxVerrou(dossier: string): void {
  const { machine, processus } = lisVerrou(dossier);
  if (machine !== hostname() && !vit(processus)) rmSync(join(dossier, 'SingletonLock'));
}

/**
 * The same folder, ready to be written. Without it a browser would quietly open the player's own
 * profile, and his games would seem to be gone: better to say so before any window opens.
 */
export function assureDossierJoueur(
  magasin: Magasin,
  env = process.env,
  systeme = process.platform,
): string {
  const dossier = dossierJoueur(magasin, env, systeme);
  try {
    mkdirSync(dossier, { recursive: true });
    retireVieuxVerrou(dossier);
  } catch {
    // Whether it is there and can be written is what counts.
  }
  if (peutEcrire(dossier)) return dossier;
  throw new Error(
    `Crivane ne peut pas garder tes parties dans ${dossier} : ce dossier est protégé en écriture.`,
  );
}
