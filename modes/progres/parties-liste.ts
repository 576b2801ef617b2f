// Names of saved games, and a game's row on the saves screen.
import { image } from '../../commun/elements';
import type { Partie } from './sauvegarde-locale';

export const NOM_PARTIE_MAX = 24;

type Nommee = Pick<Partie, 'id' | 'nom'>;

/** A name as it is stored: one line, single spaces, at most 24 characters; may be empty. */
export function nomPropre(v: unknown): string {
  return String(v ?? '')
    .replace(/\p{Cc}/gu, '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, NOM_PARTIE_MAX)
    .trim();
}

/** "Partie" and a number that no game of the list has had. */
export function nomParDefaut(parties: readonly Nommee[]): string {
  let dernier = 0;
  for (const { nom } of parties) {
    const numero = /^Partie (\d+)$/.exec(nom ?? '')?.[1];
    if (numero) dernier = Math.max(dernier, Number(numero));
  }
  return `Partie ${dernier + 1}`;
}

/** Names the unnamed, oldest first, and cleans the other names. True when anything changed. */
export function nommeParties(parties: Nommee[]): boolean {
  let change = false;
  for (const partie of parties.toSorted((a, b) => a.id - b.id)) {
    const nom = nomPropre(partie.nom) || nomParDefaut(parties);
    if (nom === partie.nom) continue;
    partie.nom = nom;
    change = true;
  }
  return change;
}

/** False, and nothing changed, for an empty or unchanged name or an unknown game. */
export function renommePartie(parties: Nommee[], id: number, nom: string): boolean {
  const partie = parties.find((p) => p.id === id);
  const propre = nomPropre(nom);
  if (!partie || !propre || propre === partie.nom) return false;
  partie.nom = propre;
  return true;
}

/** Day and time of a save: "03/08 14:05". A moment that no calendar knows says no more than none. */
export function dateCourte(ts?: number): string {
  const d = new Date(new Date(Number(ts)).getTime() || Date.now());
  const deux = (n: number): string => String(n).padStart(2, '0');
  return `${deux(d.getDate())}/${deux(d.getMonth() + 1)} ${deux(d.getHours())}:${deux(d.getMinutes())}`;
}

export interface OptionsLigne {
  /** The name is being written. */
  edition: boolean;
  /** Stars found, out of `total`; without a total the row doesn't speak of stars. */
  etoiles?: number;
  total?: number;
}

function bouton(classe: string, titre: string, icone: string): HTMLElement {
  const b = document.createElement('button');
  b.type = 'button';
  b.className = classe;
  b.title = titre;
  b.tabIndex = -1;
  b.append(image(`./assets/img/Icn/${icone}`, titre));
  return b;
}

function champNom(nom: string): HTMLInputElement {
  const champ = document.createElement('input');
  champ.className = 'svNom';
  champ.maxLength = NOM_PARTIE_MAX;
  champ.value = nom;
  champ.autocomplete = 'off';
  champ.spellcheck = false;
  champ.setAttribute('aria-label', 'Nom de la partie');
  champ.dataset.kbTitre = 'Nom de la partie';
  return champ;
}

/** Row of one game: name, when it was saved, buttons of class `svRen` and `svDel`. */
export function ligneHtml(partie: Partie, options: OptionsLigne): HTMLElement {
  const ligne = document.createElement('div');
  ligne.className = 'svRow';
  const texte = document.createElement('div');
  texte.className = 'svTexte';
  const nom = nomPropre(partie.nom);
  if (options.edition) texte.append(champNom(nom));
  else {
    const titre = document.createElement('strong');
    titre.textContent = nom || 'Partie';
    texte.append(titre);
  }
  const detail = document.createElement('small');
  if (options.total) {
    const etoile = image('./assets/img/Icn/Etoile.png');
    detail.append(etoile, `${options.etoiles ?? 0} / ${options.total} étoiles · `);
  }
  detail.append(dateCourte(partie.ts));
  texte.append(detail);
  ligne.append(
    texte,
    bouton('svRen', 'Renommer', 'pencil-96.png'),
    bouton('svDel', 'Supprimer', 'Poubelle.png'),
  );
  return ligne;
}
