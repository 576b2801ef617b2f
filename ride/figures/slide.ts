// Rails to slide on: which placed models they are, and how far they show.
import { genre } from '../../world/objets/genres';

/** Depth in metres to which a rail is sunk, and what then stands out of the snow. */
export const RAIL_ENFONCE = 2;
export const RAIL_DESSUS_M = 0.8;

export function estRail(type: unknown): boolean {
  return genre(type).rail === true;
}

/** Heights in metres around the top of a rail within which it catches the sled. */
export const RAIL_PRISE_M = 0.95;
/** Widest angle to a rail at which it does. */
export const TOLERANCE_DEG = 30;

/** Angle in degrees, 0 to 90, between a heading and a rail, which has no direction. */
export function angleAuRail(capLuge: number, capRail: number): number {
  return (Math.asin(Math.abs(Math.sin(capLuge - capRail))) * 180) / Math.PI;
}

export function slideAccepte(ecartDeg: number): boolean {
  return ecartDeg <= TOLERANCE_DEG;
}

/** Does a flying sled climb onto the end of a rail from a little below its top? */
export function monteeSurRail(
  enAir: boolean,
  ecartDeg: number,
  altitude: number,
  dessus: number,
): boolean {
  return enAir && slideAccepte(ecartDeg) && altitude >= dessus - RAIL_PRISE_M;
}
