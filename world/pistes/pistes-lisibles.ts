// What makes a piste easy to read at speed: stronger comb lines, the seams between two passes of the
// groomer, a crisp edge. It stays on; `?pistes=essai` or `?pistes=lisibles` lets one compare.
import { panneauEssai } from '../../commun/panneau-essai';

export const ENABLE_PISTES_LISIBLES = true;

export const LECTURE = {
  /** Stronger comb lines. */
  sillons: 1.45,
  /** Seams: metres between them, height, width. */
  passage: 4.8,
  hauteur: 0.02,
  largeur: 0.35,
};

/** Switch of the trial; `uniforme` serves all materials, so that nothing is compiled anew. */
export function creeEssaiPistes() {
  const uniforme = { value: ENABLE_PISTES_LISIBLES ? 1 : 0 };
  let coche: HTMLInputElement | null = null;

  /** Switches it on or off; without an answer it only reports. */
  function regle(on?: boolean) {
    if (typeof on === 'boolean') uniforme.value = on ? 1 : 0;
    const actif = uniforme.value > 0;
    if (coche) coche.checked = actif;
    return {
      actif,
      sillons_gain: LECTURE.sillons,
      passage_m: LECTURE.passage,
      couleur: 'poudreuse',
    };
  }

  /** Opens the panel when the page's address asks for it. */
  function installe(adresse: string): void {
    const demande = new URLSearchParams(adresse).get('pistes');
    if (demande !== 'essai' && demande !== 'lisibles') return;
    coche = panneauEssai(
      {
        id: 'essai-pistes',
        titre: 'Essai des pistes',
        choix: ['pistes-lisibles', 'Pistes plus lisibles'],
        aide: 'Sillons renforcés, raccords de dameuse et bords mieux définis.',
      },
      regle,
    );
    regle(demande === 'lisibles');
  }

  return { uniforme, regle, installe };
}

/** The game's own. */
export const pistesLisibles = creeEssaiPistes();
