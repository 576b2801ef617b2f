// Falls: none starts in play, so this is where they are tried.
import { VLAT, vitesseLaterale } from '../../ride/figures/chute';
import { _chuteDeclenche, _chuteMaj, _chuteRaz, etatChutes } from '../../ride/figures/chute-jeu';
import { etatLuge, PAS_S } from '../../ride/glisse/etat-luge';
import { essaie } from './essai';

const PAS_MAX = 1200;
const arrondi = (v: number): number => Number(v.toFixed(2));

function tombe(kmh: number, deg: number) {
  const v = kmh / 3.6;
  const ecart = (deg * Math.PI) / 180;
  const vLat = vitesseLaterale(v, ecart);
  _chuteRaz();
  if (!_chuteDeclenche(vLat, ecart, v)) {
    return { tombe: false, vlat: Number(vLat.toFixed(1)), seuil: VLAT };
  }
  let n = 0;
  let roulis = 0;
  for (; etatLuge._chute && n < PAS_MAX; n++) {
    _chuteMaj(PAS_S);
    if (etatLuge._chute) roulis = Math.max(roulis, Math.abs(etatLuge._chuteRoulis));
  }
  return {
    tombe: true,
    ...etatChutes._chuteDerniere,
    duree_reelle_s: arrondi(n * PAS_S),
    roulis_total_tours: arrondi(roulis / (2 * Math.PI)),
  };
}

/** Plays a fall to its end: at `kmh`, with the runners `deg` degrees off the path. */
function chute(kmh = 100, deg = 90) {
  return essaie(() => tombe(kmh, deg));
}

export const commandes = { chute };
