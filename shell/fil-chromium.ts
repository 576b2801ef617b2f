// The line to a Chromium that this process starts: JSON messages, each ended by a zero byte, over
// two pipes. The libraries that test pages have one too, but under theirs a page always believes
// that it has the focus, and what the player saved vanishes with the window.
import { spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';

export type Valeurs = Record<string, unknown>;

interface Message {
  id?: number;
  result?: Valeurs;
  method?: string;
  params?: Valeurs;
}

export interface Fil {
  /** Null when the browser refuses or has ended: what the demand was about is gone. */
  demande(methode: string, valeurs?: Valeurs, session?: string): Promise<Valeurs | null>;
  ecoute(evenement: string, suite: (valeurs: Valeurs) => void): void;
  /** How the browser ended, and the last that it said. */
  fin: Promise<{ code: number | null; dit: string }>;
}

/** Cuts a stream of bytes into its messages. */
export function decoupe(recu: (message: string) => void): (octets: Buffer) => void {
  let debut: Buffer[] = [];
  return (octets) => {
    let lu = 0;
    for (let fin = octets.indexOf(0); fin >= 0; fin = octets.indexOf(0, lu)) {
      const message = Buffer.concat([...debut, octets.subarray(lu, fin)]).toString();
      debut = [];
      lu = fin + 1;
      recu(message);
    }
    debut.push(octets.subarray(lu));
  };
}

export function ouvreFil(programme: string, options: string[]): Fil {
  const navigateur = spawn(programme, ['--remote-debugging-pipe', ...options], {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
  });
  const [, , , versLui, deLui] = navigateur.stdio;
  const attentes = new Map<number, (resultat: Valeurs | null) => void>();
  const ecoutes = new Map<string, (valeurs: Valeurs) => void>();
  let numero = 0;
  let fini = false;
  let dit = '';

  navigateur.stderr?.on('data', (texte) => {
    dit = (dit + texte).slice(-1000);
  });
  (deLui as Readable).on(
    'data',
    decoupe((texte) => {
      const { id, result, method, params } = JSON.parse(texte) as Message;
      if (id === undefined) ecoutes.get(method ?? '')?.(params ?? {});
      attentes.get(id ?? 0)?.(result ?? null);
      attentes.delete(id ?? 0);
    }),
  );
  // A line that breaks is no failure of its own: `fin` tells.
  for (const bout of [versLui, deLui]) bout?.on('error', () => {});

  const fin = new Promise<{ code: number | null; dit: string }>((resolve) => {
    const finit = (code: number | null) => {
      fini = true;
      for (const attente of attentes.values()) attente(null);
      resolve({ code, dit });
    };
    navigateur.once('close', finit);
    navigateur.once('error', (e) => {
      dit = e.message;
      finit(null);
    });
  });
  return {
    fin,
    ecoute: (evenement, suite) => ecoutes.set(evenement, suite),
    demande: (method, params = {}, sessionId) =>
      new Promise((suite) => {
        if (fini) return suite(null);
        attentes.set(++numero, suite);
        (versLui as Writable).write(
          `${JSON.stringify({ id: numero, method, params, sessionId })}\0`,
        );
      }),
  };
}
