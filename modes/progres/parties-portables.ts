// Saved games leave the store and come back: into a file and out of it, and, for a few seconds, after
// a deletion. An import replaces all games, so the former ones are kept beside them.
import { muet } from '../../commun/muet';
import {
  type ArchiveParties,
  CLES,
  type Cle,
  INVALIDE,
  partiesSaines,
  valeurOk,
  verifieArchive,
} from './archive-parties';
import {
  CLE_EN_JEU,
  ErreurParties,
  lisTexte,
  litParties,
  PARTIES_MAX,
  type Partie,
  type Stockage,
  texteEnJeu,
} from './sauvegarde-locale';
import { estTable } from './temps';

/** What the last import has replaced: the stored text of each key, null for one that was absent. */
export const CLE_AVANT_IMPORT = 'crivane.importAvant';

const stockee = (cle: Cle): string => `crivane.${cle}`;

/** A stored text as a file holds it. */
function lisValeur(cle: Cle, texte: string): unknown {
  if (cle === 'neonChoice') return texte;
  return cle === 'glassChosen' || cle === 'jourChoisi' ? texte === '1' : lisTexte(texte);
}

function texteValeur(cle: Cle, v: unknown): string {
  if (cle === 'neonChoice') return String(v);
  return typeof v === 'boolean' ? String(Number(v)) : JSON.stringify(v);
}

/** All saved games as a file holds them. Throws when the list can't be read. */
export function creeArchive(stockage: Pick<Stockage, 'getItem'>): ArchiveParties {
  const donnees: ArchiveParties['donnees'] = { saves: partiesSaines(litParties(stockage)) };
  for (const cle of CLES) {
    const texte = cle === 'saves' ? null : stockage.getItem(stockee(cle));
    const valeur = texte === null ? undefined : lisValeur(cle, texte);
    if (valeurOk(cle, valeur)) donnees[cle] = valeur as never;
  }
  const date = new Date().toISOString();
  return verifieArchive({ format: 'crivane', version: 1, date, donnees });
}

type Copie = Record<Cle, string | null>;

function pose(stockage: Stockage, cle: Cle, texte: string | null): void {
  if (texte === null) stockage.removeItem(stockee(cle));
  else stockage.setItem(stockee(cle), texte);
}

/** Puts every key back as it was. Room first: even a full store then takes what it had. */
function remet(stockage: Stockage, copie: Copie): void {
  const videe: Copie = { ...copie };
  for (const cle of CLES) videe[cle] = null;
  for (const etat of [videe, copie]) {
    for (const cle of CLES) {
      try {
        pose(stockage, cle, etat[cle]);
      } catch (e) {
        muet(e, 'parties:retour');
      }
    }
  }
}

/** The stored list holds just these games, as they are: to replace it changes none. */
function dejaLa(texte: string | null, parties: readonly Partie[]): boolean {
  const stockees = lisTexte(texte ?? '[]');
  const pareille = (stockee: unknown, partie: Partie): boolean =>
    estTable(stockee) &&
    Object.entries(partie).every(([champ, v]) => {
      return JSON.stringify(stockee[champ]) === JSON.stringify(v);
    });
  return (
    Array.isArray(stockees) &&
    stockees.length === parties.length &&
    parties.every((partie) => stockees.some((stockee) => pareille(stockee, partie)))
  );
}

/** Replaces all saved games by those of the archive, or changes nothing and throws. */
export function importeArchive(stockage: Stockage, archive: unknown): void {
  const { donnees } = verifieArchive(archive);
  const copie = {} as Copie;
  for (const cle of CLES) copie[cle] = stockage.getItem(stockee(cle));
  const ancienne = stockage.getItem(CLE_AVANT_IMPORT);
  // The same file once more: the copy still holds the games that its first import replaced.
  let copiee = ancienne !== null && dejaLa(copie.saves, donnees.saves);
  try {
    if (!copiee) stockage.setItem(CLE_AVANT_IMPORT, JSON.stringify(copie));
    copiee = true;
    for (const cle of CLES) {
      pose(stockage, cle, cle in donnees ? texteValeur(cle, donnees[cle]) : null);
    }
    // The trick record is now the archive's: a game cut short must not take it for its own.
    if (stockage.getItem(CLE_EN_JEU)) stockage.setItem(CLE_EN_JEU, texteEnJeu(0));
  } catch (cause) {
    if (copiee) {
      remet(stockage, copie);
      if (ancienne === null) stockage.removeItem(CLE_AVANT_IMPORT);
      else stockage.setItem(CLE_AVANT_IMPORT, ancienne);
    }
    throw new ErreurParties('La place manque sur cet appareil : tes parties n’ont pas changé', {
      cause,
    });
  }
}

/** The games as they were before the last import; null without one. */
export function archiveAvantImport(stockage: Pick<Stockage, 'getItem'>): ArchiveParties | null {
  const texte = stockage.getItem(CLE_AVANT_IMPORT);
  if (!texte) return null;
  const copie = lisTexte(texte);
  const saine =
    estTable(copie) &&
    Object.entries(copie).every(
      ([cle, v]) => CLES.some((c) => c === cle) && (v === null || typeof v === 'string'),
    );
  if (!saine) throw new ErreurParties(INVALIDE);
  const avant = new Map(CLES.map((cle) => [stockee(cle), (copie[cle] as string | null) ?? null]));
  return creeArchive({ getItem: (cle) => avant.get(cle) ?? null });
}

/** How long a deletion can be undone. */
export const DELAI_ANNULATION_MS = 10_000;

export interface AnnulationParties {
  /** False when there is no such game or the list couldn't be stored. */
  efface(id: number): boolean;
  /** Puts the last deleted game back where it stood, and says its id; throws when its place is taken. */
  annule(): number | undefined;
  disponible(): boolean;
  /** What was deleted stays deleted. */
  oublie(): void;
}

interface Options {
  lit(): Partie[];
  /** False when the list couldn't be stored. */
  ecrit(parties: Partie[]): boolean;
  horloge?: () => number;
}

export function creeAnnulationParties({
  lit,
  ecrit,
  horloge = Date.now,
}: Options): AnnulationParties {
  let pile: { partie: Partie; index: number; fin: number }[] = [];
  const vivantes = () => {
    pile = pile.filter((d) => d.fin > horloge());
    return pile;
  };
  return {
    efface(id) {
      const parties = lit();
      const index = parties.findIndex((p) => p.id === id);
      if (index < 0) return false;
      const [partie] = parties.splice(index, 1);
      if (!ecrit(parties)) return false;
      vivantes().push({ partie, index, fin: horloge() + DELAI_ANNULATION_MS });
      return true;
    },
    annule() {
      const derniere = vivantes().at(-1);
      if (!derniere) return;
      const parties = lit();
      if (parties.length >= PARTIES_MAX || parties.some((p) => p.id === derniere.partie.id)) {
        throw new ErreurParties('La partie ne peut plus être restaurée ici');
      }
      parties.splice(derniere.index, 0, derniere.partie);
      if (!ecrit(parties)) return;
      pile.pop();
      return derniere.partie.id;
    },
    disponible: () => vivantes().length > 0,
    oublie() {
      pile = [];
    },
  };
}
