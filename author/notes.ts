// Field notes: a pin where something is wrong, dropped without stopping the ride. Their texts are
// written later, in the map editor, which reads the same store.

import { arrondi } from '../commun/calcul';
import { crMsg } from '../commun/message';
import { repereDe } from '../commun/reperes';
import { etatJeu } from '../etat/etat-jeu';
import { ecrisJson, lisJson } from '../modes/progres/stockage';
import { placeRegardee } from '../ui/carte/reperes-jeu';

const NOTES_CLE = 'crivane.notes';
const NOTES_MAX = 80;
const DUREE_MS = 2200;

/** Stored notes, newest first. */
export function notesLit(): unknown[] {
  const lu = lisJson(NOTES_CLE);
  return Array.isArray(lu) ? lu : [];
}

/** Pins the place where the sled is, or the free camera. */
export function notePose(): void {
  if (!etatJeu.playing && !etatJeu.freeCam) {
    crMsg('📌 Rien à épingler : il faut être en descente ou en balade libre', DUREE_MS);
    return;
  }
  const { u, v } = placeRegardee();
  const rep = repereDe(u, v) ?? '';
  const note = { u: arrondi(u, 5), v: arrondi(v, 5), rep, quand: Date.now(), txt: '' };
  const notes = [note, ...notesLit()].slice(0, NOTES_MAX);
  const texte = ecrisJson(NOTES_CLE, notes)
    ? `📌 Épingle posée${rep && ` en ${rep}`}\n${notes.length} note(s) — à relire dans l'éditeur`
    : "📌 Épingle non posée : le stockage du jeu n'accepte plus rien";
  crMsg(texte, DUREE_MS);
}
