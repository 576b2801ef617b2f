// Start gate: passing an arch times the descent, once the player has agreed. A rider who leaves
// the summit beside the arches rides for nothing but the ride.
import { wX, wZ } from '../../commun/coordonnees';
import { crMsg } from '../../commun/message';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { chronoZero } from '../../ride/glisse/parcours-luge';
import { POST_NOMS } from '../../terrain/formes/versants';
import { estArche, type PorteArche, porteDe } from '../../world/objets/arche-depart';
import { formateTemps, franchie } from '../courses/course';
import { openDescenteStart } from '../courses/dialogue-course';
import { traceVide } from '../courses/fantomes';
import { ICN_DOWNHILL } from '../courses/icones';
import { records } from '../progres/records';
import { choisitVersant } from './descente';

export const reglages = {
  /** Off, every descent is timed from the first movement. */
  ENABLE_CHRONO_PORTE: true,
  /** Off, the first arch starts the time without a question. */
  ENABLE_CONFIRM_DESCENTE: true,
};

const MESSAGE_MS = 2500;

const porte = {} as PorteArche;

/** Slope of the first arch crossed on the way from the remembered place to x, z; -1 for none. */
export function archeFranchie(x: number, z: number): number {
  const { chrPrevX, chrPrevZ } = etatDescente;
  for (const objet of editObjects) {
    if (!estArche(objet)) continue;
    if (franchie(porteDe(objet, porte), chrPrevX, chrPrevZ, x, z)) return porte.i;
  }
  return -1;
}

/** Each simulation step. */
export function chronoMaj(): void {
  const e = etatDescente;
  if (!reglages.ENABLE_CHRONO_PORTE) e.chrono = true;
  if (e.chrono || etatJeu.arriveeOuverte) return;
  const x = wX(etatLuge.rx);
  const z = wZ(etatLuge.rz);
  const versant = e.chrPrevOk ? archeFranchie(x, z) : -1;
  if (versant >= 0) {
    if (versant !== e.versantCible) choisitVersant(versant);
    if (e.chrArme || !reglages.ENABLE_CONFIRM_DESCENTE) {
      lanceChrono();
    } else if (!e.chrRefus) {
      if (!etatJeu.raOpen) openDescenteStart();
      // The place stays remembered: should a yes fail to move the rider, this crossing counts.
      return;
    }
  }
  e.chrPrevX = x;
  e.chrPrevZ = z;
  e.chrPrevOk = true;
}

function lanceChrono(): void {
  const e = etatDescente;
  e.chrArme = false;
  e.chrono = true;
  chronoZero();
  traceVide();
  const record = records.d[e.versantCible];
  const but = record ? `à battre : ${formateTemps(record)}` : 'premier temps sur ce versant';
  crMsg(`${POST_NOMS[e.versantCible]}\n${but}`, MESSAGE_MS, ICN_DOWNHILL);
}
