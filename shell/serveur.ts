// Local server for authors: the game folder on this machine alone, by the rules of the player's
// window, and pages that reload themselves when something was built.
import { createReadStream } from 'node:fs';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline, type Readable } from 'node:stream';
import { HOST, repond, SCHEME } from './fichiers';

const CHEMIN_RECHARGE = '/recharge';
const SCRIPT_RECHARGE = `<script>new EventSource('${CHEMIN_RECHARGE}').onmessage = () => location.reload();</script>`;

export interface Serveur {
  adresse: string;
  /** Reloads every open page. */
  recharge(): void;
  ferme(): void;
}

/** Only pages of this machine are answered: another site must not read through the browser. */
function vientDIci({ headers }: IncomingMessage): boolean {
  const hote = (headers.host ?? '').replace(/:\d+$/, '');
  return hote === 'localhost' || hote === '127.0.0.1';
}

async function* suivi(fichier: Readable, fin: string): AsyncGenerator<string | Buffer> {
  yield* fichier;
  yield fin;
}

function sert(req: IncomingMessage, res: ServerResponse, racine: string): void {
  const r = repond(req.method ?? '', `${SCHEME}://${HOST}${req.url}`, racine);
  if (r.statut !== 200) {
    res.writeHead(r.statut, { 'content-type': 'text/plain; charset=utf-8' }).end(r.texte);
    return;
  }
  res.writeHead(200, { 'content-type': r.type, 'cache-control': 'no-store' });
  if (req.method === 'HEAD') {
    res.end();
    return;
  }
  const fichier = createReadStream(r.fichier);
  // Closes the file when the page goes away, and the answer when the file can't be read.
  pipeline(
    r.type.startsWith('text/html') ? suivi(fichier, SCRIPT_RECHARGE) : fichier,
    res,
    () => {},
  );
}

/** Serves `racine`; port 0 takes any free one. */
export async function ouvreServeur(racine: string, port = 0): Promise<Serveur> {
  const pages = new Set<ServerResponse>();
  const serveur: Server = createServer((req, res) => {
    if (!vientDIci(req)) {
      res.writeHead(403).end();
    } else if (req.url === CHEMIN_RECHARGE) {
      res.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
      res.write(':\n\n');
      pages.add(res);
      res.on('close', () => pages.delete(res));
    } else {
      sert(req, res, racine);
    }
  });
  await new Promise<void>((pret, echec) => {
    serveur.once('error', echec);
    serveur.listen(port, '127.0.0.1', pret);
  });
  return {
    adresse: `http://localhost:${(serveur.address() as AddressInfo).port}/`,
    recharge() {
      for (const page of pages) page.write('data: 1\n\n');
    },
    ferme() {
      serveur.close();
      serveur.closeAllConnections();
    },
  };
}
