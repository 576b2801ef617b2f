// The run as the sled counts it: has it begun, how long does it last, how far has it come. Each step
// asks it at the sled's new place, in the order of `game/image/pas-simulation.ts`.

import { CRIS, playBrut } from '../../audio/audio-jeu';
import { etatLuge, lugeEcrite, PAS_S } from '../../etat/etat-luge';

/** Ring that ends a descent, as a distance from the summit; 1 is the edge of the map. */
export const ARR_R = 0.985;
/** Beyond this the snow ends and the sled stops dead. */
const BORD_R = 0.997;
/** Speed from which a run has begun. */
const DEPART_S = 0.02;

const rayon = (): number => 2 * Math.hypot(etatLuge.rx - 0.5, etatLuge.rz - 0.5);

/** The place that the sled has reached is where its next path begins. */
export function cheminRetenu(): void {
  lugeEcrite.prevU = etatLuge.rx;
  lugeEcrite.prevV = etatLuge.rz;
}

export function bordCarte(): void {
  const e = lugeEcrite;
  if (rayon() <= BORD_R) return;
  e.s = 0;
  if (!e.started || e.arrived) return;
  e.arrived = true;
  playBrut(CRIS.oui, 0.7);
}

/** `chrono`: the descent is timed. */
export function horloges(chrono: boolean): void {
  const e = lugeEcrite;
  if (e.s > DEPART_S) e.started = true;
  if (!e.started) return;
  e.tRun += PAS_S;
  if (chrono) e.elapsed += PAS_S;
}

/** The time of the descent begins here, however slowly the sled has come. */
export function chronoZero(): void {
  lugeEcrite.elapsed = 0;
  lugeEcrite.started = true;
}

/** Only a crossing from the summit's side counts, anywhere around the mountain. */
export function anneauFranchi(): boolean {
  return etatLuge.started && etatLuge.arrPrevR < ARR_R && rayon() >= ARR_R;
}

export function rayonRetenu(): void {
  lugeEcrite.arrPrevR = rayon();
}
