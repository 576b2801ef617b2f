// Line of the timed run, which becomes the ghost of a record. No ghost rides yet.
import { wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../commun/etat-jeu';
import { etatLuge } from '../../ride/glisse/etat-luge';
import { etatDescente } from '../descentes/etat-descente';

/** Distance in metres between two points of the line, and how many numbers it holds. */
const FANT_PAS = 6;
const DESC_MAX = 9000;

/** The next point begins a new line. */
export function traceVide(): void {
  etatDescente._crTrace.length = 0;
  etatDescente._crTLx = 1e9;
  etatDescente._crTLz = 1e9;
}

/** Each simulation step: records the line of a timed descent. */
export function traceNote(): void {
  const e = etatLuge;
  const d = etatDescente;
  if (d._crEnCours >= 0 || !e.started || !d._chrono || etatJeu.arriveeOuverte) return;
  const x = wX(e.rx);
  const z = wZ(e.rz);
  if (Math.hypot(x - d._crTLx, z - d._crTLz) < FANT_PAS) return;
  d._crTLx = x;
  d._crTLz = z;
  if (d._crTrace.length >= DESC_MAX) return;
  const centiemes = Math.round(e.elapsed * 100) / 100;
  d._crTrace.push(Math.round(x * 10) / 10, Math.round(z * 10) / 10, centiemes);
}

/** Neutral: no ghost. */
export function _fantEteint(): void {}
