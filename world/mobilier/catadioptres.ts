// Reflectors on the poles, which flash in the headlight.
import { Vector3 } from 'three';
import { phare } from '../../render/lampes/reserve';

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
const _vers = new Vector3();

/** Each image: reads the headlight as it really shines, and lights what it meets. */
export function _cataMaj(dt: number): void {
  const { position, target, intensity, distance } = phare;
  const { x, y, z } = position;
  _vers.subVectors(target.position, position);
  faisceau.actif = intensity > 0 && _vers.lengthSq() > 1e-8;
  _vers.normalize();
  Object.assign(faisceau, { dt, x, y, z, dx: _vers.x, dy: _vers.y, dz: _vers.z });
  faisceau.portee = distance;
  majCatadioptres(faisceau);
}

/** Lights the reflectors in the beam and lets the others fade. Neutral: no reflector. */
export function majCatadioptres(_faisceau: Faisceau): void {}
