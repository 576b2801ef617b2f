// A list of named lines, played in order. A line that fails is reported once by its name, and
// the lines after it are played all the same.
import { essai } from '../../commun/essai';
import { muet } from '../../commun/muet';

export interface Ligne {
  /** Place that `muet` names when the line fails. */
  nom: string;
  /** Left out, the line is always played. */
  si?: () => boolean;
  /** Pays, asks, writes or knocks over: left out when steps are only tried out. */
  joueur?: true;
  /** `dt` is in seconds. */
  fait: (dt: number) => void;
}

export function joue(lignes: readonly Ligne[], dt: number): void {
  for (let i = 0; i < lignes.length; i++) {
    const ligne = lignes[i];
    if (ligne.joueur && essai.enCours) continue;
    try {
      if (ligne.si === undefined || ligne.si()) ligne.fait(dt);
    } catch (e) {
      if (essai.entend) throw e;
      muet(e, ligne.nom);
    }
  }
}
