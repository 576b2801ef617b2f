// Puts the commands of many files into one console.
import { type Commande, type Commandes, garde } from './prend';

/** A file's commands, by their names. */
export interface FichierCommandes {
  commandes?: Commandes;
}

/**
 * Adds the commands of a file to `console`, each behind what it takes. Two of one name are an error:
 * one of them would answer for the other without a word.
 */
export function ajoute(console: object, commandes: Commandes, fichier: string): void {
  // Getters stay getters: they answer for the moment in which they are read.
  for (const [nom, ajout] of Object.entries(Object.getOwnPropertyDescriptors(commandes))) {
    if (Object.hasOwn(console, nom)) {
      throw new Error(`[console] « ${nom} » existe déjà : ${fichier}`);
    }
    if (typeof ajout.value === 'function') {
      if (!ajout.value.prend) throw new Error(`[console] « ${nom} » ne dit pas ce qu’elle prend`);
      ajout.value = garde(nom, ajout.value as Commande);
    }
    Object.defineProperty(console, nom, ajout);
  }
}

export async function rassemble(
  console: object,
  fichiers: Readonly<Record<string, () => Promise<FichierCommandes>>>,
): Promise<void> {
  const noms = Object.keys(fichiers);
  const lus = await Promise.all(noms.map((nom) => fichiers[nom]()));
  lus.forEach(({ commandes = {} }, i) => void ajoute(console, commandes, noms[i]));
}
