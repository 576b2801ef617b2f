// Simulation steps that are tried out: a bench plays them, looks, and takes them back.

export const essai = {
  /** For a bench or a test: a line of the step that fails throws on. */
  entend: false,
  /**
   * The steps under way will be taken back. Whatever they can't take back asks this first: what is
   * paid, asked, written, heard, thrown up or knocked over.
   */
  enCours: false,
};

const etats: object[] = [];

/** Records that simulation steps change. */
export const etatsDuPas: readonly object[] = etats;

/** Marks a record that simulation steps change and that outlives a step: trials put it back. */
export function duPas<T extends object>(etat: T): T {
  etats.push(etat);
  return etat;
}
