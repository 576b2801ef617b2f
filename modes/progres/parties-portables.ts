// A deleted game can come back for a few seconds.
import { PARTIES_MAX, type Partie } from './sauvegarde-locale';

/** How long a deletion can be undone. */
export const DELAI_ANNULATION_MS = 10_000;

export interface AnnulationParties {
  /** False when there is no such game or the list couldn't be stored. */
  efface(id: number): boolean;
  /** Puts the last deleted game back where it stood; throws when its place is taken. */
  annule(): boolean;
  disponible(): boolean;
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
      if (!derniere) return false;
      const parties = lit();
      if (parties.length >= PARTIES_MAX || parties.some((p) => p.id === derniere.partie.id)) {
        throw new Error('La partie ne peut plus être restaurée ici');
      }
      parties.splice(derniere.index, 0, derniere.partie);
      if (!ecrit(parties)) return false;
      pile.pop();
      return true;
    },
    disponible: () => vivantes().length > 0,
  };
}
