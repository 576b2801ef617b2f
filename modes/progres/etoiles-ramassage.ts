// The sled takes a star. Every tenth unlocks a look, and somebody calls out to the rider.
import { CRIS, playBrut } from '../../audio/audio-jeu';
import { worldMeters } from '../../commun/coordonnees';
import { hudFlyPop } from '../../commun/message';
import { etatLuge } from '../../etat/etat-luge';
import { npcExchange } from '../descentes/bulles';
import { NEON_PALETTE } from './apparence-luge';
import { chasseMontre } from './etoiles';
import { type Etoile, PICKUPS, spawnPop } from './etoiles-dessin';
import {
  CHASSE_PAR_PALIER,
  CHASSE_TOTAL,
  chasseEcrit,
  chasseTrouves,
  etatChasse,
  reglages,
} from './etoiles-trouvees';
import { banniereEtoiles, compteurEtoiles } from './hud-etoiles';
import { etatParties } from './parties';

/** Metres on the map, and above or below a flying sled. */
const PICKUP_RADIUS = 4.2;
const PICKUP_PORTEE_V = 5;

const CHOISIR = '« Apparence de la luge »';
const AMIS = ['rudo', 'pellan', 'oskel'];

/** Title of the reward for `n` stars, and where to find it. */
function texteRecompense(n: number): [titre: string, suite?: string] {
  const gain = NEON_PALETTE.find(({ need }) => need === n);
  if (!gain) return [`Palier\u00a0: ${n} étoiles`];
  if (gain.seul === 'jour') {
    return ['Le JOUR débloqué\u00a0!', `Les ${n} étoiles\u00a0! À activer dans ${CHOISIR}`];
  }
  return gain.seul === 'glass'
    ? ['Luge en verre débloquée\u00a0!', `Choisis-la dans ${CHOISIR}`]
    : [`Nouveau néon\u00a0: ${gain.name}`, `À activer dans ${CHOISIR}`];
}

/** Records that star `i` is found; false when it was, or when there is no such star. */
export function chasseRamasse(i: number): boolean {
  const masque = etatChasse.chasseMask;
  if (!reglages.ENABLE_CHASSE || masque[i] !== '0') return false;
  chasseEcrit(`${masque.slice(0, i)}1${masque.slice(i + 1)}`);
  chasseMontre();
  const n = chasseTrouves();
  if (n % CHASSE_PAR_PALIER === 0) {
    playBrut(CRIS.oui, 0.7);
    banniereEtoiles(n, ...texteRecompense(n));
  }
  return true;
}

function prend(etoile: Etoile, i: number): void {
  etoile.collected = true;
  spawnPop(etoile);
  if (!chasseRamasse(i)) return;
  hudFlyPop('+1', compteurEtoiles(), '#ffdf9e', '255,210,110');
  etatParties.gameSaved = false;
  if (chasseTrouves() % CHASSE_PAR_PALIER === 0) {
    npcExchange(AMIS[Math.floor(Math.random() * AMIS.length)]);
  }
  playBrut(CRIS.oui, 0.35);
}

/** In each step: takes what is within reach. */
export function etoilesPas(): void {
  const { rx, rz, ry, airborne } = etatLuge;
  for (let i = 0; i < PICKUPS.length && i < CHASSE_TOTAL; i++) {
    const etoile = PICKUPS[i];
    if (etoile.collected) continue;
    const du = etoile.u - rx;
    const dv = etoile.v - rz;
    // A sled whose place isn't a number is near nothing.
    if (!(du * du + dv * dv < (PICKUP_RADIUS / worldMeters) ** 2)) continue;
    if (airborne && !(Math.abs(ry - etoile.baseY) < PICKUP_PORTEE_V)) continue;
    prend(etoile, i);
  }
}
