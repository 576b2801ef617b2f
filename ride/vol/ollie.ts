// Law of the ollie, the jump that the rider makes with the body. Its strength isn't tuned: it is
// solved from the height that it must reach, so that another flight weight keeps that height.
//
// Heights are in metres, vertical speeds in metres per simulation step.

import { clampv } from '../../commun/calcul';

const PAS_PAR_S = 60;

/** Weights of flight that an author can try, as factors of the world's weight. */
export const GRAVITE_ESSAIS = [1, 1.5, 2, 3] as const;
export const GRAVITE_DEFAUT = 1.5;

/** Metres per step² for a weight of `gScale` times the earth's. */
export function vgravDe(gScale: number, gWorld = 9.81): number {
  return (gWorld * gScale) / (PAS_PAR_S * PAS_PAR_S);
}

export function vyPourHauteur(vgrav: number, h: number): number {
  return Math.sqrt(2 * vgrav * Math.max(0, h));
}

export function hauteurDeVy(vy: number, vgrav: number): number {
  return (vy * vy) / (2 * Math.max(1e-12, vgrav));
}

/** Seconds in the air of a take-off at `vy` that lands at its own height. */
export function volDeVy(vy: number, vgrav: number): number {
  return (2 * vy) / Math.max(1e-12, vgrav) / PAS_PAR_S;
}

export interface Calage {
  /** Vertical speed for a flick of 1. */
  popGain: number;
  /** What an ollie off a rail has more than one from the snow. */
  ollieK: number;
  hauteur_m: number;
  vol_s: number;
  railHauteur_m: number;
}

/** `hMax`: height of a full ollie; `crestMax`: what a full flick measures; `railT`: seconds off a rail. */
export function calageOllie(
  vgrav: number,
  o: { hMax: number; crestMax?: number; railT?: number },
): Calage {
  const crestMax = o.crestMax || 1;
  const popGain = vyPourHauteur(vgrav, o.hMax) / crestMax;
  const vy = popGain * crestMax;
  const vyRail = (vgrav * (o.railT ?? 0) * PAS_PAR_S) / 2;
  return {
    popGain,
    ollieK: vyRail / Math.max(1e-12, vy),
    hauteur_m: hauteurDeVy(vy, vgrav),
    vol_s: volDeVy(vy, vgrav),
    railHauteur_m: hauteurDeVy(vyRail, vgrav),
  };
}

export function nomGravite(f: number): string {
  return f === 1 ? 'Normale' : `×${String(f).replace('.', ',')}`;
}

function nombre(v: number | null | undefined): number {
  return Number.isFinite(v) ? Number(v) : 0;
}

/** Where an ollie leaves a rail: steering turns the way out by `angleMax` at most. */
export function directionSortieRail(
  cap: number,
  steer: number,
  angleMax: number,
): { x: number; z: number; angle: number } {
  const angle = nombre(cap) - clampv(nombre(steer), -1, 1) * Math.max(0, nombre(angleMax));
  return { x: Math.sin(angle), z: Math.cos(angle), angle };
}

export interface Tampon {
  tampon: number;
  pop: number;
  /** The kept flick was handed back in this step. */
  libere: boolean;
}

/**
 * Keeps the strongest flick given while a landing still presses the sled down (`bloque`) and
 * hands it back once the sled can jump again, so that an early flick isn't lost.
 */
export function olliePoseTampon(
  tampon: number,
  pop: number,
  bloque: boolean,
  seuil: number,
  sortie: Tampon = { tampon: 0, pop: 0, libere: false },
): Tampon {
  const garde = Math.max(0, nombre(tampon));
  const p = Math.max(0, nombre(pop));
  sortie.libere = !bloque && garde > 0;
  sortie.tampon = bloque ? (p > seuil ? Math.max(garde, p) : garde) : 0;
  sortie.pop = sortie.libere ? Math.max(p, garde) : p;
  return sortie;
}
