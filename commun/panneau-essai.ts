// A look on trial: the page's address opens a small panel, in which the player compares it with the
// usual one while riding.

interface Essai {
  id: string;
  titre: string;
  /** Id and text of the one switch. */
  choix: [id: string, texte: string];
  aide: string;
}

/** Adds the panel to the page. `regle` hears each change; answers the switch. */
export function panneauEssai(
  { id, titre, choix, aide }: Essai,
  regle: (on: boolean) => void,
): HTMLInputElement {
  const panneau = document.createElement('details');
  panneau.id = id;
  panneau.className = 'essai';
  panneau.open = true;
  const tete = document.createElement('summary');
  tete.textContent = titre;
  const ligne = document.createElement('label');
  const coche = document.createElement('input');
  coche.type = 'checkbox';
  coche.id = choix[0];
  coche.addEventListener('change', () => regle(coche.checked));
  ligne.append(coche, ` ${choix[1]}`);
  const texte = document.createElement('small');
  texte.textContent = aide;
  panneau.append(tete, ligne, texte);
  document.body.append(panneau);
  return coche;
}
