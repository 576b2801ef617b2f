// Local server for authors: the game folder on this machine alone, by the rules of the player's
// window, the requests of the author's tools, and pages that reload when something was built.
import { createReadStream } from 'node:fs';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline, type Readable } from 'node:stream';
import { HOST, repond, SCHEME } from './fichiers';
import { REQUETES, Refus, type Requete } from './requetes';
import { REQUETES_OMBRES } from './requetes-ombres';

/** What pages may ask for below this address. */
const CHEMIN_REQUETES = '/api/';
const requetes: Readonly<Record<string, Requete>> = { ...REQUETES, ...REQUETES_OMBRES };

const CHEMIN_RECHARGE = '/recharge';
const SCRIPT_RECHARGE = `<script>new EventSource('${CHEMIN_RECHARGE}').onmessage = () => location.reload();</script>`;

export interface Serveur {
  adresse: string;
  /** Reloads every open page. */
  recharge(): void;
  ferme(): void;
}

/** Only this server's own pages are answered: another site must not reach it through the browser. */
function vientDIci({ headers: { host = '', origin } }: IncomingMessage): boolean {
  const hote = host.replace(/:\d+$/, '');
  const locale = hote === 'localhost' || hote === '127.0.0.1';
  return locale && (origin === undefined || origin === `http://${host}`);
}

async function corpsDe(req: IncomingMessage, max: number): Promise<Buffer> {
  const trop = new Refus('trop gros', 413);
  if (Number(req.headers['content-length']) > max) throw trop;
  const morceaux: Buffer[] = [];
  let taille = 0;
  // Kept open when too much comes, so that the page can still read why it was refused.
  for await (const morceau of req.iterator({ destroyOnReturn: false })) {
    taille += morceau.length;
    if (taille > max) throw trop;
    morceaux.push(morceau);
  }
  return Buffer.concat(morceaux);
}

async function execute(req: IncomingMessage, res: ServerResponse, racine: string): Promise<void> {
  const { pathname, searchParams: params } = new URL(req.url!, 'http://localhost');
  const nom = pathname.slice(CHEMIN_REQUETES.length);
  const requete = Object.hasOwn(requetes, nom) ? requetes[nom] : undefined;
  let statut = 200;
  let reponse: object;
  try {
    if (!requete) throw new Refus('requête inconnue', 404);
    const { max } = requete;
    if (req.method !== (max ? 'POST' : 'GET')) throw new Refus('méthode refusée', 405);
    const corps = max ? await corpsDe(req, max) : Buffer.alloc(0);
    const faite = await requete.repond({ corps, params, racine });
    reponse = Array.isArray(faite) ? faite : { ok: true, ...(faite as object | undefined) };
  } catch (e) {
    statut = e instanceof Refus ? e.statut : 500;
    reponse = { ok: false, [requete?.motif ?? 'err']: (e as Error).message };
  }
  req.resume();
  res.writeHead(statut, {
    'content-type': 'application/json; charset=utf-8',
    'cache-control': 'no-store',
  });
  res.end(JSON.stringify(reponse));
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
    } else if (req.url!.startsWith(CHEMIN_REQUETES)) {
      execute(req, res, racine);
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
