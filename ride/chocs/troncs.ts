// Logs and lookout towers: which placed models they are, and where they may stand. They are sown once,
// into the mountain's edit file; from then on the file says where each is.
import { genre } from '../../terrain/objets/genres';

/** The logs' model, under `assets/models/custom/`. */
export const TRONC_FILE = 'tronc.glb';

export const reglages = {
  /** A log lies so deep in the snow that an ollie clears it; off, it lies on the snow. */
  ENABLE_TRONC_OLLIABLE: true,
  /** It follows the slope along its length; off, it lies level. */
  ENABLE_TRONC_PENTE: true,
};

/** How one kind of object is sown over the mountain. Lengths in metres. */
export interface RegleSemis {
  n: number;
  graine: number;
  /** Nearest to the summit and farthest from it, as shares of the way to the foot. */
  rMin: number;
  rMax: number;
  penteMaxDeg: number;
  /** From every piste, from each other, and from all else that is placed. */
  loinPisteM: number;
  sepM: number;
  poseM: number;
}

/** A log across a slope rolls where a fir still stands. */
export const TRONCS: RegleSemis = {
  n: 340,
  graine: 20260824,
  rMin: 0.06,
  rMax: 0.96,
  penteMaxDeg: 30,
  loinPisteM: 0,
  sepM: 22,
  poseM: 5,
};
export const TOURS: RegleSemis = {
  n: 20,
  graine: 20260901,
  rMin: 0.12,
  rMax: 0.9,
  penteMaxDeg: 30,
  loinPisteM: 250,
  sepM: 400,
  poseM: 25,
};

export function estTronc(type: unknown): boolean {
  return genre(type).tronc === true;
}

export function estTour(type: unknown): boolean {
  return genre(type).tour === true;
}
