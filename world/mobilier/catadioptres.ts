// Reflectors on the poles, which flash in the headlight.

/** The beam that they answer: place, unit direction and reach in metres. */
export interface Faisceau {
  /** Seconds since the last image. */
  dt: number;
  /** Off, lit reflectors fade. */
  actif: boolean;
  x?: number;
  y?: number;
  z?: number;
  dx?: number;
  dy?: number;
  dz?: number;
  portee?: number;
}

const faisceau: Faisceau = { dt: 0, actif: false };

/** Each image: reads the headlight and lights what it meets. There is no headlight yet. */
export function _cataMaj(dt: number): void {
  faisceau.dt = dt;
  majCatadioptres(faisceau);
}

/** Lights the reflectors in the beam and lets the others fade. Neutral: no reflector. */
export function majCatadioptres(_faisceau: Faisceau): void {}
