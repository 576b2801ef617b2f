// What the player is told of each star, and whether it leads there.
import { worldMeters } from '../../commun/coordonnees';
import { repereDe, repereVers } from '../../commun/reperes';
import { CHASSE_POS, chasseIndice } from '../../modes/progres/etoiles-placement';
import { etatChasse } from '../../modes/progres/etoiles-trouvees';
import { type Commandes, prend, rien } from '../prend';
import { ou } from '../probes/world/lieux';

/** Metres around the middle of its square in which a star can be looked for. */
const CARTE_ZONE_M = 300;

/** Middle of the square that holds star `i`; null without one. */
function _carteZoneCentre(i: number): { u: number; v: number } | null {
  const place = CHASSE_POS[i];
  return place ? repereVers(repereDe(place.u, place.v)) : null;
}

function indices() {
  return CHASSE_POS.map(({ u, v }, i) => {
    const zone = _carteZoneCentre(i);
    return {
      n: i + 1,
      trouvee: etatChasse.chasseMask[i] === '1',
      rep: ou(u, v),
      zoneOk: !!zone && Math.hypot(zone.u - u, zone.v - v) * worldMeters <= CARTE_ZONE_M,
      texte: chasseIndice(i),
    };
  });
}

export const commandes = {
  indices: prend(rien, indices),
} satisfies Commandes;
