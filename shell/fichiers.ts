// Which file of the game folder an address names, and what is refused. The rules serve every
// window (Electron, an installed Chromium) and the page tests, so they know none of them.
import { statSync } from 'node:fs';
import { extname, isAbsolute, relative, resolve, sep } from 'node:path';

export const SCHEME = 'crivane';
export const HOST = 'game';
export const START_URL = `${SCHEME}://${HOST}/index.html`;

/** Where a Chromium window finds the game: it knows no private schemes, but a route can answer
 * for an address that exists nowhere else. `commun/mode-auteur.ts` closes the gate for both. */
export const HOTE_CHROMIUM = 'game.crivane.invalid';
export const START_URL_CHROMIUM = `https://${HOTE_CHROMIUM}/index.html`;

export type Reponse =
  { statut: 200; fichier: string; type: string } | { statut: 400 | 404 | 405; texte: string };

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.wav': 'audio/wav',
  '.glb': 'model/gltf-binary',
};

/** Is this address one of the game's own pages? */
export function adresseDuJeu(adresse: string): boolean {
  try {
    const url = new URL(adresse);
    return (
      (url.protocol === `${SCHEME}:` && url.host === HOST) ||
      (url.protocol === 'https:' && url.host === HOTE_CHROMIUM)
    );
  } catch {
    return false;
  }
}

/** The file inside `racine` that an address names, or null when the address is refused. */
export function fichierDemande(adresse: string, racine: string): string | null {
  if (!adresseDuJeu(adresse)) return null;
  let chemin: string;
  try {
    chemin = decodeURIComponent(new URL(adresse).pathname).replace(/^\/+/, '');
  } catch {
    return null;
  }
  if (chemin.includes('\0')) return null;
  const fichier = resolve(racine, chemin || 'index.html');
  const dedans = relative(racine, fichier);
  if (!dedans || dedans === '..' || dedans.startsWith(`..${sep}`) || isAbsolute(dedans)) {
    return null;
  }
  return fichier;
}

/** A larger data file is a mistake, and would freeze the page that reads it whole. */
const DONNEES_MAX = 10e6;

function estFichier(chemin: string): boolean {
  try {
    const f = statSync(chemin);
    return f.isFile() && !(extname(chemin) === '.json' && f.size > DONNEES_MAX);
  } catch {
    // Missing, below another file, too long a name: to the page it's all the same.
    return false;
  }
}

/** What the window answers to a request of the page. */
export function repond(methode: string, adresse: string, racine: string): Reponse {
  if (methode !== 'GET' && methode !== 'HEAD') return { statut: 405, texte: 'Méthode refusée' };
  const fichier = fichierDemande(adresse, racine);
  if (!fichier) return { statut: 400, texte: 'Adresse refusée' };
  if (!estFichier(fichier)) {
    return { statut: 404, texte: 'Fichier introuvable' };
  }
  return { statut: 200, fichier, type: TYPES[extname(fichier)] ?? 'application/octet-stream' };
}
