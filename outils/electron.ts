// Electron's program, which draws the game's window. It is no package: its maker serves it apart.
import { spawnSync } from 'node:child_process';
import { createWriteStream, existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { trouveNavigateurs } from '../shell/chromium';
import { parDernierJeu } from '../shell/parties-gardees';
import { peutEcrire } from './fichiers.mjs';

const ELECTRON = 'node_modules/electron';
/** Whoever couldn't fetch it is not asked again the same day. */
const REFUS = `${ELECTRON}/.refus`;
const REFUS_MS = 24 * 3600 * 1000;
/** Some networks accept every demand and never answer; a good one may pause on the way. */
const REPONSE_MS = 10_000;
const PAUSE_MS = 60_000;

export function programmePresent(): string | null {
  const chemin = `${ELECTRON}/path.txt`;
  if (!existsSync(chemin)) return null;
  const programme = resolve(ELECTRON, 'dist', readFileSync(chemin, 'utf8'));
  return existsSync(programme) ? programme : null;
}

/** Says how much has come, where somebody watches. */
function annonce(lu: number, total: number): void {
  if (!process.stdout.isTTY) return;
  const mo = (octets: number): string => (octets / 1e6).toFixed(0);
  process.stdout.write(`\r  ${mo(lu)} sur ${total ? mo(total) : '?'} Mo `);
}

export async function telecharge(adresse: string, cible: string): Promise<void> {
  const arret = new AbortController();
  const arrete = (): void => arret.abort(new Error('pas de réponse'));
  let montre = setTimeout(arrete, REPONSE_MS);
  const patiente = (): void => {
    clearTimeout(montre);
    montre = setTimeout(arrete, PAUSE_MS);
  };
  try {
    const reponse = await fetch(adresse, { signal: arret.signal });
    patiente();
    if (!reponse.ok || !reponse.body) throw new Error(`HTTP ${reponse.status}`);
    const total = Number(reponse.headers.get('content-length'));
    let lu = 0;
    const suit = async function* (morceaux: AsyncIterable<Uint8Array>) {
      for await (const morceau of morceaux) {
        patiente();
        annonce((lu += morceau.length), total);
        yield morceau;
      }
    };
    await pipeline(reponse.body, suit, createWriteStream(cible));
    if (process.stdout.isTTY) console.log();
  } finally {
    clearTimeout(montre);
  }
}

/** Fetches the program at the first start. Without it an installed browser draws the game. */
export async function chercheElectron(): Promise<void> {
  if (programmePresent() || !peutEcrire(ELECTRON)) return;
  // Whoever has his games with a browser goes on with it.
  const [premier] = parDernierJeu([{ magasin: 'electron' } as const, ...trouveNavigateurs()]);
  if (premier.magasin !== 'electron') return;
  const refus = statSync(REFUS, { throwIfNoEntry: false });
  if (refus && Date.now() - refus.mtimeMs < REFUS_MS) return;
  console.log('Téléchargement de la fenêtre du jeu, une seule fois (plus de 100 Mo)…');
  const paquet = createRequire(resolve(ELECTRON, 'install.js'));
  try {
    // Into the folder where the package's own installation, which would wait for minutes, finds it.
    await paquet('@electron/get').downloadArtifact({
      version: paquet('./package.json').version,
      artifactName: 'electron',
      checksums: paquet('./checksums.json'),
      downloader: { download: telecharge },
    });
    spawnSync(process.execPath, [`${ELECTRON}/install.js`], { stdio: 'ignore' });
  } catch (e) {
    console.log(`Téléchargement impossible : ${(e as Error).message}`);
  }
  if (!programmePresent()) writeFileSync(REFUS, '');
}
