// Stars: how many are found, and what the player is told of each.
import { worldMeters } from '../../commun/coordonnees';
import { chasseCharge } from '../../modes/progres/etoiles';
import { _chasseIndice, CHASSE_POS } from '../../modes/progres/etoiles-placement';
import { _chasseNorm, chasseTrouves, etatChasse } from '../../modes/progres/etoiles-trouvees';
import { repereDe, repereVers } from '../../ui/carte/reperes';

/** Finds the first `n` stars too; 0 forgets them all. */
function chasse(n?: number) {
  if (n === 0) chasseCharge('');
  else if (n) {
    const { _chasseMask } = etatChasse;
    chasseCharge(_chasseNorm('1'.repeat(n) + _chasseMask.slice(n)));
  }
  return chasseTrouves();
}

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
      trouvee: etatChasse._chasseMask[i] === '1',
      rep: repereDe(u, v) ?? '—',
      zoneOk: !!zone && Math.hypot(zone.u - u, zone.v - v) * worldMeters <= CARTE_ZONE_M,
      texte: _chasseIndice(i),
    };
  });
}

export const commandes = { chasse, indices };
