// Each program that can draw the window keeps a store of its own. This tells where the player's games
// lie, so that he finds them when there is another program than yesterday.
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import {
  CLE_EN_JEU,
  CLE_PARTIES,
  dernierePartie,
  litParties,
  moment,
  type Partie,
} from '../modes/progres/sauvegarde-locale';
import { lisMemoire } from '../outils/fichiers.mjs';
import { dossierJoueur, type Magasin } from './dossier-joueur';
import { lisMagasin } from './leveldb';

/** Something lies there that can't be read, or games in which nothing was reached yet. */
const PEU = 1;

/** What a game reaches is stored here at once, and in its own record at the next pause. */
const CLES_VIVANTES = [
  'chasse',
  'bestTimes',
  'bestTimeDates',
  'coursesRecords',
  'coursesFantomes',
  'tricksBest',
];

/** Another one in each store that was given its games back: there, ranks begin anew. */
export const CLE_RENDUES = 'crivane.rendues';

/** Any star, time or point: all else in there are zeros, signs and names. */
const acquis = (...progres: unknown[]): boolean => /[1-9]/.test(JSON.stringify(progres));

/** Electron keeps one profile in its folder, a browser several. */
export const lieuMagasin = (magasin: Magasin): string =>
  join(dossierJoueur(magasin), magasin === 'electron' ? '' : 'Default', 'Local Storage', 'leveldb');

/** What a store held at its program's last start. */
export const lieuCopie = (magasin: Magasin): string => join(dossierJoueur(magasin), 'parties.json');

const liste = (valeurs: Map<string, string>): Partie[] =>
  litParties({ getItem: (cle) => valeurs.get(cle) ?? null });

/** Moment of the last save in a store, 0 without any. */
function sauveLe(valeurs: Map<string, string>): number {
  try {
    return Math.max(0, ...liste(valeurs).map(moment));
  } catch {
    return 0;
  }
}

/**
 * What a program's store holds, with the settings that only its copy still has; or the copy, where a damaged
 * store shows an earlier list.
 */
export function lisParties(magasin: Magasin) {
  const { valeurs, rangs, abimes } = lisMagasin(lieuMagasin(magasin));
  const copiees = new Map<string, string>(Object.entries(lisMemoire(lieuCopie(magasin)) ?? {}));
  const rangCopie = Number(copiees.get('rang'));
  copiees.delete('rang');
  const rang = rangs.get(CLE_PARTIES) ?? 0;
  if (valeurs.has(CLE_PARTIES)) {
    const marque = valeurs.get(CLE_RENDUES);
    const neuf = marque !== undefined && marque !== copiees.get(CLE_RENDUES);
    if (!neuf && rang < rangCopie) {
      // Where a new store has lost its mark, or had none from an older version, a game saved since tells.
      // One saved before may bear a later date, from a clock that was wrong.
      const copieLe = Math.max(statSync(lieuCopie(magasin)).mtimeMs, sauveLe(copiees));
      if (sauveLe(valeurs) < copieLe) {
        return { valeurs: copiees, rang: rangCopie, abimes, copie: true };
      }
    }
    // Otherwise the game in play could get what another has reached.
    for (const cle of ['enJeu', ...CLES_VIVANTES]) copiees.delete(`crivane.${cle}`);
  }
  const copie = copiees.size > 0 && !valeurs.has(CLE_PARTIES);
  return { valeurs: new Map([...copiees, ...valeurs]), rang, abimes, copie };
}

/**
 * Programs in the order in which they may draw the window: the one last played with comes first, and
 * without games all stand as they stood.
 */
export function parDernierJeu<T extends { magasin: Magasin }>(programmes: T[]): T[] {
  return programmes
    .map((programme) => ({ programme, quand: dernierJeu(programme.magasin) }))
    .sort((a, b) => b.quand - a.quand)
    .map(({ programme }) => programme);
}

/**
 * When a game in a program's store was last played, in ms since 1970. 0 where there is none, `PEU`
 * where little would be missed: whoever only looked in there goes back to his real games.
 */
function dernierJeu(magasin: Magasin): number {
  const { valeurs, abimes, copie } = lisParties(magasin);
  const vivant = CLES_VIVANTES.map((cle) => valeurs.get(`crivane.${cle}`));
  // The window was closed on a ride, and nothing was written since.
  if (Number(valeurs.get(CLE_EN_JEU)) > 0 && acquis(vivant)) {
    return copie ? statSync(lieuCopie(magasin)).mtimeMs : ecritLe(lieuMagasin(magasin));
  }
  try {
    const parties = liste(valeurs);
    const jouee = dernierePartie(parties.filter((p) => acquis(p.chasse, p.temps, p.tricksBest)));
    if (jouee) return Math.max(PEU, moment(jouee));
    return parties.length || abimes.length ? PEU : 0;
  } catch {
    return PEU;
  }
}

function ecritLe(place: string): number {
  // The browser may be at work, and a file gone meanwhile.
  const date = (nom: string) => statSync(join(place, nom), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  return Math.max(...readdirSync(place).map(date));
}
