// What the sled meets at its new place: the last part of `physics`, in a fixed order. `_prevU` and
// `_prevV` hold where the step began until everything that looks along the path has read them.

import { playBrut } from '../../audio/audio-jeu';
import { sondeLuge } from '../../author/bancs/journal-luge';
import { wX, wZ } from '../../commun/coordonnees';
import { etatJeu } from '../../commun/etat-jeu';
import { termineDescente } from '../../modes/descentes/arrivee';
import { etatDescente } from '../../modes/descentes/etat-descente';
import { hJeuU, solKickU } from '../../ride/appuis/sol-jouable';
import { departSurface, porteQuelquePart } from '../../ride/appuis/surfaces-portantes';
import { surfacesKicker, surfacesRoche } from '../../ride/appuis/tremplins-poses';
import { etatLuge, PAS_S } from '../../ride/glisse/etat-luge';
import { envol } from '../../ride/vol/pas-vertical';
import { VGRAV } from '../../ride/vol/vol';

/** Ring that ends a descent, as a distance from the summit; 1 is the edge of the map. */
export const ARR_R = 0.985;
/** Beyond this the snow ends and the sled stops dead. */
const BORD_R = 0.997;
/** Speed from which a run has begun. */
const DEPART_S = 0.02;
/** Distance in metres between two points of the recorded line, and how many numbers it holds. */
const FANT_PAS = 6;
const DESC_MAX = 9000;

export function rencontres(): void {
  const e = etatLuge;
  sortieSupport();
  e._prevU = e.rx;
  e._prevV = e.rz;
  const rayon = 2 * Math.hypot(e.rx - 0.5, e.rz - 0.5);
  bordCarte(rayon);
  horloges();
  arrivee(rayon);
  ligneParcourue();
}

/** The sled flies on from the end of a kicker or the edge of a rock. */
function sortieSupport(): void {
  const e = etatLuge;
  if (e.airborne || e._slide) return;
  const kickers = surfacesKicker();
  const roches = surfacesRoche();
  if (!porteQuelquePart(kickers) && !porteQuelquePart(roches)) return;
  const x0 = wX(e._prevU);
  const z0 = wZ(e._prevV);
  const x = wX(e.rx);
  const z = wZ(e.rz);
  const avant = hJeuU(e._prevU, e._prevV);
  const sol = solKickU(e.rx, e.rz);
  const depart =
    departSurface(roches, x0, z0, x, z, e.ry, avant, sol, VGRAV) ??
    departSurface(kickers, x0, z0, x, z, e.ry, avant, sol, VGRAV);
  if (!depart) return;
  e.ry = depart.y;
  envol(depart.vy, Math.sin(e.tyaw), Math.cos(e.tyaw), true);
  sondeLuge.launchKind = 'SORTIE';
}

function bordCarte(rayon: number): void {
  const e = etatLuge;
  if (rayon <= BORD_R) return;
  e.s = 0;
  if (!e.started || e._arrived) return;
  e._arrived = true;
  playBrut('./assets/audio/sfx/Yes.mp3', 0.7);
}

function horloges(): void {
  const e = etatLuge;
  if (e.s > DEPART_S) e.started = true;
  if (!e.started) return;
  e._tRun += PAS_S;
  if (etatDescente._chrono) e.elapsed += PAS_S;
}

/** Only a crossing from the summit's side counts, anywhere around the mountain. */
function arrivee(rayon: number): void {
  const e = etatLuge;
  const franchie = e._arrPrevR < ARR_R && rayon >= ARR_R;
  e._arrPrevR = rayon;
  if (franchie && e.started && !etatJeu.arriveeOuverte) termineDescente();
}

/** Records the line of a timed descent, which becomes the ghost of a record. */
function ligneParcourue(): void {
  const e = etatLuge;
  const d = etatDescente;
  if (d._crEnCours >= 0 || !e.started || !d._chrono || etatJeu.arriveeOuverte) return;
  const x = wX(e.rx);
  const z = wZ(e.rz);
  if (Math.hypot(x - e._crTLx, z - e._crTLz) < FANT_PAS) return;
  e._crTLx = x;
  e._crTLz = z;
  if (d._crTrace.length >= DESC_MAX) return;
  const centiemes = Math.round(e.elapsed * 100) / 100;
  d._crTrace.push(Math.round(x * 10) / 10, Math.round(z * 10) / 10, centiemes);
}
