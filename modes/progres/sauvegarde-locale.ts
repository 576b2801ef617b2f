// The list of saved games as it stands in the store.
import type { TempsSlot } from './temps';

/** One saved game. Games saved by older versions may lack everything but `id` and `ts`. */
export interface Partie {
  /** Moment of the first save: the game's identity. */
  id: number;
  /** Moment of the last save. */
  ts: number;
  versant?: number;
  neon?: string;
  glass?: boolean;
  chasse?: string;
  temps?: TempsSlot;
  medailles?: Record<string, string>;
  tricksBest?: number;
  nom?: string;
}

export const CLE_PARTIES = 'crivane.saves';
/** Holds the identity of the game whose progress is in the live keys. */
export const CLE_EN_JEU = 'crivane.enJeu';
export const PARTIES_MAX = 8;

/** A failure that the player reads: its message is a French sentence. */
export class ErreurParties extends Error {}

/** What saves need of the browser's store. */
export type Stockage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

const estPartie = (p: unknown): p is Partie =>
  typeof p === 'object' && p !== null && !Array.isArray(p);

/** Fields that hold one value. A record in its place can't even be made a text. */
const CHAMPS_SIMPLES = ['ts', 'versant', 'neon', 'chasse', 'tricksBest', 'nom'] as const;

/** The saved games, newest first. Throws when the stored text isn't such a list. */
export function litParties(stockage: Pick<Stockage, 'getItem'>): Partie[] {
  const parties = lisTexte(stockage.getItem(CLE_PARTIES) || '[]');
  if (!Array.isArray(parties) || !parties.every(estPartie)) {
    throw new ErreurParties('Liste des parties illisible');
  }
  for (const partie of parties) {
    for (const champ of CHAMPS_SIMPLES) {
      if (typeof partie[champ] === 'object') Reflect.deleteProperty(partie, champ);
    }
  }
  return parties;
}

/** What a text in JSON says; undefined when it isn't one. */
export function lisTexte(texte: string): unknown {
  try {
    return JSON.parse(texte);
  } catch {
    return undefined;
  }
}

/**
 * One damaged game must not hide the others: sets the text of such a list aside, under a key of
 * its own, and keeps the games that can be read. True when it did. Throws when the store is full;
 * then all stays as it was.
 */
export function ecarteIllisibles(stockage: Stockage): boolean {
  const texte = stockage.getItem(CLE_PARTIES) || '[]';
  const lu = lisTexte(texte);
  const parties = Array.isArray(lu) ? lu.filter(estPartie) : [];
  if (Array.isArray(lu) && parties.length === lu.length) return false;
  stockage.setItem(`${CLE_PARTIES}.illisible.${Date.now()}`, texte);
  ecritParties(stockage, parties);
  return true;
}

export function estIdentite(v: unknown): v is number {
  return Number.isSafeInteger(v) && (v as number) > 0;
}

/** An identity for each game of the list: its own, unless it has none or an earlier game has the same. */
export function identites(parties: readonly Partie[]): number[] {
  const prises = new Set(parties.map(({ id }) => id));
  const vues = new Set<number>();
  return parties.map(({ id }) => {
    if (!estIdentite(id) || vues.has(id)) {
      id = 1;
      while (prises.has(id)) id++;
      prises.add(id);
    }
    vues.add(id);
    return id;
  });
}

/** Somebody may copy a game by hand. As long as the two are one, deleting either loses the wrong one. */
export function distingueParties(stockage: Stockage): void {
  const parties = litParties(stockage);
  const ids = identites(parties);
  if (parties.every(({ id }, i) => id === ids[i])) return;
  ecritParties(
    stockage,
    parties.map((p, i) => ({ ...p, id: ids[i] })),
  );
}

/** Throws when the store is full; the former list then stays. */
export function ecritParties(stockage: Stockage, parties: Partie[]): void {
  stockage.setItem(CLE_PARTIES, JSON.stringify(parties));
}

/** What `CLE_EN_JEU` holds, 0 for no game: always as long, so that even a full store takes it. */
export const texteEnJeu = (id: number): string => String(id).padStart(16, '0');

const JOUR_MS = 86_400_000;

/** Moment of a game's last save. One that lies ahead comes from a clock that was wrong: it says nothing. */
export function moment({ ts }: Partie): number {
  const t = Number(ts) || 0;
  return t > Date.now() + JOUR_MS ? 0 : t;
}

/** The game played last, null without any. */
export function dernierePartie(parties: readonly Partie[] = []): Partie | null {
  let derniere: Partie | null = null;
  for (const p of parties) {
    if (!derniere || moment(p) > moment(derniere)) derniere = p;
  }
  return derniere;
}

const CLES_LIVRAISONS = [
  'carriedTotal',
  'deliveredTotal',
  'bestScore',
  'postRecords',
  'skills',
  'gameCompleted',
].map((cle) => `crivane.${cle}`);

const CHAMPS_LIVRAISONS = [
  'target',
  'score',
  'deliveries',
  'remaining',
  'carried',
  'budgetStart',
  'sk',
  'skPts',
  'skProg',
];

/** Removes what the former deliveries left in the store; their slope is kept. */
export function retireLivraisons(stockage: Stockage): void {
  for (const cle of CLES_LIVRAISONS) {
    if (stockage.getItem(cle) !== null) stockage.removeItem(cle);
  }
  const parties = litParties(stockage) as (Partie & Record<string, unknown>)[];
  let change = false;
  for (const p of parties) {
    p.versant ??= p.target as number | undefined;
    for (const champ of CHAMPS_LIVRAISONS) {
      if (!(champ in p)) continue;
      delete p[champ];
      change = true;
    }
  }
  if (change) ecritParties(stockage, parties);
}
