// Puts the commands of many files into one console.

/** A file's commands, by their names. */
export interface FichierCommandes {
  commandes?: object;
}

/**
 * Adds the commands of each file to `console`. Two of one name are an error: one of them would
 * answer for the other without a word.
 */
export async function rassemble(
  console: object,
  fichiers: Readonly<Record<string, () => Promise<FichierCommandes>>>,
): Promise<void> {
  const lus = await Promise.all(Object.values(fichiers).map((charge) => charge()));
  lus.forEach(({ commandes }, i) => {
    // Getters stay getters: they answer for the moment in which they are read.
    const ajouts = Object.getOwnPropertyDescriptors(commandes ?? {});
    const double = Object.keys(ajouts).find((nom) => Object.hasOwn(console, nom));
    if (double) {
      throw new Error(`[console] « ${double} » existe déjà : ${Object.keys(fichiers)[i]}`);
    }
    Object.defineProperties(console, ajouts);
  });
}
