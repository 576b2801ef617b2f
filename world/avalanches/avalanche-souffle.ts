// Powder that an avalanche throws up: a burst where the slab breaks, then a cloud that rides on the
// snow's front. From a fast sled one sees it before one sees what moves under it.

import { hasardEntre } from '../../commun/hasard';
import { gerbe3 } from '../../effects/gerbe/gerbe-jeu';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { type BlocAvalanche, COLS } from './avalanche-blocs';

const SOUFFLE = {
  ACTIF: true,
  /** Puffs a second from the front of one avalanche. */
  TAUX: 70,
  /** Share of the blocks whose start throws up a puff. */
  RUPTURE: 0.6,
  /** Metres from the rider beyond which nobody would see it. */
  PORTEE_M: 260,
  /** Speed in m/s from which snow smokes. */
  V_MIN: 4,
};

const bouffee = { x: 0, y: 0, z: 0, vx: 0, vy: 0, vz: 0, vie: 0, taille: 0, sol: 0, dens: 3 };

function souffle(b: BlocAvalanche, taille: number, monte: number): void {
  const o = bouffee;
  o.x = b.x + hasardEntre(-1.5, 1.5);
  o.z = b.z + hasardEntre(-1.5, 1.5);
  o.sol = hDessineXZ(o.x, o.z);
  o.y = o.sol + 0.4 * taille;
  o.vx = b.dx * b.v * 0.9 + hasardEntre(-1, 1);
  o.vz = b.dz * b.v * 0.9 + hasardEntre(-1, 1);
  o.vy = monte;
  o.vie = hasardEntre(1.1, 2.2);
  o.taille = taille;
  gerbe3()?.souffle(o);
}

/** Each image, for the blocks of one slab in the order of their rows. */
export function souffleVit(
  blocs: readonly BlocAvalanche[],
  dt: number,
  luge: { x: number; z: number },
): void {
  const milieu = blocs[blocs.length >> 1];
  const loin = Math.hypot(milieu.x - luge.x, milieu.z - luge.z) > SOUFFLE.PORTEE_M;
  if (!SOUFFLE.ACTIF || loin || !(dt > 0)) return;
  for (const b of blocs) {
    const part = b.t >= b.delai && b.t - dt < b.delai;
    if (part && Math.random() < SOUFFLE.RUPTURE)
      souffle(b, hasardEntre(1.8, 3.2), hasardEntre(2, 4.5));
  }
  // The two lowest rows lead.
  for (let n = SOUFFLE.TAUX * dt; Math.random() < n; n--) {
    const b = blocs[blocs.length - 1 - Math.floor(Math.random() * 2 * COLS)];
    if (b.v > SOUFFLE.V_MIN && !b.arret && b.t > b.delai) {
      souffle(b, hasardEntre(1.8, 3.6), hasardEntre(1.5, 3.5));
    }
  }
}
