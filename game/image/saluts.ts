// The people of the mountain greet the rider who passes close by, once in a game.
import { wX, wZ } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { npcExchange, npcExchangeRudo } from '../../modes/descentes/bulles';

/** Distance in metres at which they call. */
const MAVINE_HAIL_R = 8;

/** Is a placed character of this type close to the sled? */
function passePres(type: string): boolean {
  for (const { type: t, u, v } of editObjects) {
    if (t !== type) continue;
    const d = Math.hypot(wX(u) - wX(etatLuge.rx), wZ(v) - wZ(etatLuge.rz));
    if (d < MAVINE_HAIL_R) return true;
  }
  return false;
}

const mavineDite = (): void => {
  etatDescente.mavineGreeted = true;
};
const rudoDit = (): void => {
  etatDescente.rudoGreeted = true;
};

/** Whoever isn't heard, because another speaks, tries again as long as the rider is near. */
export function saluts(): void {
  if (!etatJeu.playing || !etatLuge.started) return;
  const { mavineGreeted, rudoGreeted } = etatDescente;
  if (!mavineGreeted && passePres('mavine')) npcExchange('mavine', mavineDite);
  if (!rudoGreeted && passePres('rudo')) npcExchangeRudo(rudoDit);
}
