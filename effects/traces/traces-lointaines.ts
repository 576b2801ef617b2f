// Marks farther away, out to 120 m: coarser, and painted once the rider has left a place.
import { wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { peintContexte } from './contexte';
import { pasPeints } from './pas-neige';
import { peintSillons } from './sillons';
import { majToile, type Peintre } from './toile';
import { tracesActives, trkL } from './traces-neige';

const TRK_BUDGET_MS = 0.7;

export const peintLoin: Peintre = (g, cx, cz, fen, S) => {
  g.fillStyle = 'rgb(0,0,0)';
  g.fillRect(0, 0, S, S);
  return (
    pasPeints(g, cx, cz, fen, S) +
    peintContexte(g, cx, cz, fen, S) +
    peintSillons(g, cx, cz, fen, S)
  );
};

/** Each image. */
export function updateSkiTracks(): void {
  if (!tracesActives()) return;
  majToile(trkL, wX(etatVue.RX), wZ(etatVue.RZ), peintLoin, TRK_BUDGET_MS);
}
