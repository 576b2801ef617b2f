// Stars: how many are found, and what the player is told of each.
import { chasseCharge } from '../../modes/progres/etoiles';
import { _chasseIndice, CHASSE_POS } from '../../modes/progres/etoiles-placement';
import { _chasseNorm, chasseTrouves, etatChasse } from '../../modes/progres/etoiles-trouvees';

/** Finds the first `n` stars too; 0 forgets them all. */
function chasse(n?: number) {
  if (n === 0) chasseCharge('');
  else if (n) {
    const { _chasseMask } = etatChasse;
    chasseCharge(_chasseNorm('1'.repeat(n) + _chasseMask.slice(n)));
  }
  return chasseTrouves();
}

function indices() {
  const liste = CHASSE_POS.map(({ u, v }, i) => ({ u, v, indice: _chasseIndice(i) }));
  console.table(liste);
  return liste;
}

export const commandes = { chasse, indices };
