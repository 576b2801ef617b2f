// Avalanches on demand, and their dust, which the game goes without.
import { COULOIRS } from '../../world/avalanches/avalanche-couloirs';
import { nuageRegle, type ReglageNuage } from '../../world/avalanches/avalanche-nuage';
import { avalancheEtat } from '../../world/avalanches/avalanche-releve';
import { avalancheDeclenche } from '../../world/avalanches/avalanches';

/**
 * Lists the corridors. A record tunes the dust. A number, or the name of a square, arms corridors;
 * with `part` the one of that number lets its snow go.
 */
function avalanche(quoi?: ReglageNuage | number | string, part = false) {
  if (quoi && typeof quoi === 'object') return nuageRegle(quoi);
  COULOIRS.forEach((c, i) => {
    if (quoi === i || (typeof quoi === 'string' && c.rep === quoi.toUpperCase())) c.on = true;
  });
  if (typeof quoi === 'number' && part) avalancheDeclenche(quoi);
  const etat = avalancheEtat();
  const lignes = COULOIRS.map(({ rep, on, lg, den, pente, axe }, i) => ({
    ...{ i, repere: rep, arme: on, long_m: lg, deniv_m: den, pente_deg: pente, dist_axe_m: axe },
    parti: etat.partis.includes(i),
  }));
  console.table(lignes);
  return etat;
}

export const commandes = { avalanche };
