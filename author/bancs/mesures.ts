// Figures of benches: samples taken image by image, their quantiles, and reports in columns.

/** The value below which a share `p` of all values lies; it is always one of them. */
export function quantile(valeurs: readonly number[], p: number): number {
  const triees = [...valeurs].sort((a, b) => a - b);
  return triees[Math.min(triees.length - 1, Math.floor(p * triees.length))] ?? Number.NaN;
}

/** The value whose place among the sorted ones is nearest to the share `p` of the way. */
export function quantileProche(valeurs: readonly number[], p: number): number {
  return [...valeurs].sort((a, b) => a - b)[Math.round(p * (valeurs.length - 1))] ?? Number.NaN;
}

/** Of an even number of values, the upper one of the two in the middle. */
export const mediane = (valeurs: readonly number[]): number => quantile(valeurs, 0.5);

export const moyenne = (valeurs: readonly number[]): number =>
  valeurs.reduce((a, b) => a + b, 0) / valeurs.length;

/** Says a report on the console, which a journal on the disk keeps, and hands it on. */
export function dit<T>(titre: string, releve: T): T {
  console.log(titre, releve);
  return releve;
}

/**
 * Prints a title and rows in columns, as one message. `largeurs`: characters of each column, negative
 * for one whose figures end at the same place; a column without a width isn't padded.
 */
export function tableau(
  titre: string,
  lignes: readonly (readonly (string | number)[])[],
  largeurs: readonly number[] = [],
): void {
  const case_ = (v: string | number, i: number): string => {
    const largeur = largeurs[i] ?? 0;
    return largeur < 0 ? String(v).padStart(-largeur) : String(v).padEnd(largeur);
  };
  console.log([titre, ...lignes.map((l) => `   ${l.map(case_).join('')}`)].join('\n'));
}

/**
 * Reads something after each displayed image, `n` times or until `fini` holds for what was read; `t`
 * is the image's time in milliseconds. A hidden window shows no image: the answer is then null, and
 * the console says so.
 */
export function parImage<T>(
  n: number,
  lis: (i: number, t: number) => T,
  fini: (lu: T) => boolean = () => false,
): Promise<T[] | null> {
  return new Promise((rend, echoue) => {
    const lus: T[] = [];
    let demande = 0;
    const arrete = (): void => {
      cancelAnimationFrame(demande);
      document.removeEventListener('visibilitychange', siCachee);
    };
    const siCachee = (): void => {
      if (!document.hidden) return;
      arrete();
      console.warn('⏳ fenêtre cachée : aucune image ne s’affiche — RIEN MESURÉ.');
      rend(null);
    };
    const image = (t: number): void => {
      try {
        const lu = lis(lus.length, t);
        lus.push(lu);
        if (lus.length < n && !fini(lu)) {
          demande = requestAnimationFrame(image);
          return;
        }
        arrete();
        rend(lus);
      } catch (e) {
        arrete();
        echoue(e);
      }
    };
    document.addEventListener('visibilitychange', siCachee);
    demande = requestAnimationFrame(image);
    siCachee();
  });
}
