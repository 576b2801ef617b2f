// How much snow the ride throws: from both runners in turns and under the brake, and a thin veil
// that speed alone raises.
import { clampv, smooth } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, type SledState, surNeige, VITESSE_MS } from '../../etat/etat-luge';
import { chargeCreux, enfoncementM, etatEnfoncement } from '../traces/enfoncement';
import { emitSnowSpray } from './gerbe-jeu';

export const reglages = {
  /** Share of the jet that the other runner throws. */
  INNER_SPRAY_RATIO: 0.5,
  ENABLE_GLIDE_DUST: true,
  /** Speeds in m/s at which the veil begins, and is whole. */
  GLIDE_DUST_V0: 10,
  GLIDE_DUST_V1: 26,
  /** What the bottom of a hollow adds to the veil's strength and to its snow. */
  CHARGE_JET: 0.22,
  CHARGE_GERBE: 1.15,
};

/** The veil as it was last on the snow, which a take-off draws along. For authors: its counts. */
export const poudre = { intensite: 0, echelle: 0, tours: 0, jets: 0, v: 0, neige: 0, allure: 0 };

type Carre = Pick<SledState, 'lastScrub' | 'lastSteer' | 'bdDig' | 'bdSide'>;

/** How hard the edges scrape, 0 to 1: the most of what turning, braking and steering ask for. */
export function forceCarre(l: Carre, v: number): number {
  const racle = l.lastScrub / 0.02;
  const freine = l.bdDig * 0.9 * Math.min(1, v / 8);
  const braque = Math.abs(l.lastSteer) > 0.28 ? Math.abs(l.lastSteer) * 0.45 : 0;
  return Math.min(1, Math.max(racle, freine, braque));
}

/** Runner that throws most. */
export function coteCarre({ bdSide, lastSteer }: Carre): 1 | -1 {
  const cote = Math.abs(bdSide) > 0.05 ? bdSide : lastSteer;
  return cote < -0.05 ? -1 : 1;
}

/** A clean carve throws a thin veil from one runner, a skid a wide spray from both. */
function jetteCarres(v: number, dt: number): void {
  const force = forceCarre(etatLuge, v);
  if (force <= 0.06) return;
  const cote = coteCarre(etatLuge);
  const k = clampv(Math.max(etatLuge.rtSkid, etatLuge.bdDig), 0, 1);
  const autre = reglages.INNER_SPRAY_RATIO * (0.25 + 0.75 * k);
  emitSnowSpray(cote, Math.min(1, force * (0.55 + 0.9 * k)), 0.5 + 0.8 * k, dt);
  emitSnowSpray(-cote, force * autre, autre, dt);
}

/** Writes into `poudre` how much snow speed raises. */
function mesurePoudre(v: number, enfonce: number, charge: number): void {
  const r = reglages;
  const g = smooth(r.GLIDE_DUST_V0, r.GLIDE_DUST_V1, v);
  const p = clampv(enfonce / Math.max(0.01, etatEnfoncement.POWDER_SINK), 0, 1);
  poudre.v = v;
  poudre.allure = g;
  poudre.neige = p;
  poudre.intensite = (0.18 + 0.14 * g) * (0.35 + 0.65 * p) * (1 + r.CHARGE_JET * charge);
  poudre.echelle = (0.72 + 0.58 * g) * (0.35 + 0.65 * p) * (1 + r.CHARGE_GERBE * charge);
}

function levePoudre(v: number, dt: number): void {
  mesurePoudre(v, enfoncementM(v, etatLuge.lastSteer), chargeCreux());
  if (poudre.allure <= 0.02 || poudre.intensite <= 0.045) return;
  poudre.jets++;
  emitSnowSpray(Math.random() < 0.5 ? -1 : 1, poudre.intensite, poudre.echelle, dt);
}

/** Each image, once the spray knows where the sled is. */
export function emetNeige(dt: number): void {
  const { playing, paused, arriveeOuverte } = etatJeu;
  if (!playing || paused || arriveeOuverte || !etatLuge.started || !surNeige()) return;
  const v = etatLuge.s * VITESSE_MS;
  jetteCarres(v, dt);
  poudre.tours++;
  if (reglages.ENABLE_GLIDE_DUST) levePoudre(v, dt);
}
