// Copies what the console says, and what nobody caught, into a file on the author's disk: a run
// played by hand can be read afterwards. Where no local server answers, it falls silent for good.
import { muet } from '../../commun/muet';

export const reglages = { ENABLE_JOURNAL_DISQUE: true };

const ADRESSE = './api/log';
const ENVOI_MS = 2000;
/** A line written in every image must not eat the memory. */
const TAMPON_MAX = 3000;

const MARQUES = { log: '  ', warn: '⚠ ', error: '⛔' };
type Niveau = keyof typeof MARQUES;

let tampon: string[] = [];
let jetees = 0;
let neuf = true;
let enVol = false;
let mort = false;

function texteDe(v: unknown): string {
  if (v instanceof Error) return (v.message || String(v)) + (v.stack ? `\n${v.stack}` : '');
  if (typeof v !== 'object' || v === null) return String(v);
  try {
    return JSON.stringify(v) ?? String(v);
  } catch {
    return String(v);
  }
}

const ILLISIBLE = '(ligne illisible)';

/** The text of a console call. */
export function jrTexte(args: readonly unknown[]): string {
  try {
    return args.map(texteDe).join(' ');
  } catch {
    return ILLISIBLE;
  }
}

export function jrPousse(niveau: Niveau, args: readonly unknown[]): void {
  if (mort) return;
  if (tampon.length > TAMPON_MAX) {
    jetees++;
    return;
  }
  const temps = `${(performance.now() / 1000).toFixed(1)}s`.padStart(8);
  tampon.push(`${temps} ${MARQUES[niveau]} ${jrTexte(args)}`);
}

/** Takes all that waits, as the body of a request. */
function lot(): string {
  const lignes = tampon;
  tampon = [];
  if (jetees) lignes.push(`${' '.repeat(8)}⚠  ${jetees} lignes jetées (tampon plein)`);
  jetees = 0;
  const corps = JSON.stringify({ nom: 'journal', neuf, lignes });
  neuf = false;
  return corps;
}

const TYPE = 'application/json';

export async function jrFlush(): Promise<void> {
  if (mort || enVol || !tampon.length) return;
  enVol = true;
  try {
    const headers = { 'content-type': TYPE };
    const { ok } = await fetch(ADRESSE, { method: 'POST', headers, body: lot() });
    mort = !ok;
  } catch {
    // Not a word on the console: the journal would feed on itself.
    mort = true;
  }
  enVol = false;
}

function ferme(): void {
  if (mort || !tampon.length) return;
  try {
    navigator.sendBeacon(ADRESSE, new Blob([lot()], { type: TYPE }));
  } catch (e) {
    muet(e, 'journal:fermeture');
  }
}

/** A note by hand, written at once. */
function __log(...args: unknown[]): void {
  jrPousse('log', args);
  void jrFlush();
}

function ecoute(niveau: Niveau): void {
  const sortie = console[niveau];
  console[niveau] = (...args: unknown[]) => {
    jrPousse(niveau, args);
    return sortie.apply(console, args);
  };
}

export function journalInstalle(): void {
  if (!reglages.ENABLE_JOURNAL_DISQUE) return;
  ecoute('log');
  ecoute('warn');
  ecoute('error');
  addEventListener('error', ({ message, filename, lineno }) => {
    if (!message) return;
    const fichier = filename?.split('/').pop() || '?';
    jrPousse('error', [`exception : ${message}  @ ${fichier}:${lineno ?? 0}`]);
  });
  addEventListener('unhandledrejection', ({ reason }) => {
    jrPousse('error', [`promesse rejetée : ${reason?.message ?? reason}`]);
  });
  setInterval(jrFlush, ENVOI_MS);
  addEventListener('beforeunload', ferme);
  Object.assign(globalThis, { __log });
  console.log('📓 journal → captures/journal.log (local)');
}
