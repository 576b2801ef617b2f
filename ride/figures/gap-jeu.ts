// What the flight under way has cleared.
import { duPas } from '../../commun/essai';
import { editObjects, type RailRec } from '../../etat/etat-objets';

export const reglages = {
  ENABLE_GAP_BONUS: true,
  /** Only a passage close above one obstacle pays; off, all that is flown over does. */
  ENABLE_GAP_TECHNIQUE: true,
  /** A whole barrier of nets or hedges is one obstacle. */
  ENABLE_GAP_FILETS: true,
  ENABLE_GAP_PIERRES: true,
};

/** Keys of the obstacles that this flight has passed, or left, and that it can't clear any more. */
export const gapVus = duPas(new Set<unknown>());

/** Why a flight wasn't paid, for authors. */
interface Pourquoi {
  /** An obstacle was passed this far above its top. */
  trop_haut?: { ecart_m: number; marge_m: number; son: string };
  /** The obstacle that made it a big air. */
  requalifie?: { enjambes: number; son: string; alt_alors: number };
}

export const etatGap = duPas({
  /** Metres and obstacles that pay at the landing. */
  gapM: 0,
  gapN: 0,
  /** Obstacles passed, paid or not. */
  gapEnjambes: 0,
  /** Too many of them: a flight that soars over everything clears nothing. */
  gapBigAir: false,
  /** Last obstacle that pays: its place on the map and its top above the ground. */
  gapEffet: null as { u: number; v: number; sommet: number } | null,
  gapPourquoi: {} as Pourquoi,
});

/** Forgets the obstacles of the flight under way. */
export function gapRaz(): void {
  gapVus.clear();
  etatGap.gapM = 0;
  etatGap.gapN = 0;
  etatGap.gapEnjambes = 0;
  etatGap.gapBigAir = false;
  etatGap.gapEffet = null;
  etatGap.gapPourquoi = {};
}

/** Key of a placed object: its place in the list. */
export const cleObjet = (i: number): string => `e${i}`;

/** Key of the chalet whose ridge is this rail, null for other rails. */
export function gapCleChalet(rail: RailRec): string | null {
  const { chalet } = rail.rec as { chalet?: (typeof editObjects)[number] };
  const i = chalet ? editObjects.indexOf(chalet) : -1;
  return i >= 0 ? cleObjet(i) : null;
}
