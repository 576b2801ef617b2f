// Live tables of what people placed on the mountain, and the form of their records.
import type { Group, Object3D } from 'three';
import type { CarteHauteurs } from '../../ride/appuis/tremplin';
import type { IndexParois } from '../../terrain/rochers/roche-relief';

/** One placed object as the edit file stores it. Lengths in metres, angles in radians. */
export interface objetPose {
  /** "tree", "campfire", … or "glb:" and a path under `assets/models/custom/`. */
  t: string;
  u: number;
  v: number;
  /** Scale. */
  s?: number;
  /** Heading: the model's +Z points to (sin r, cos r). */
  r?: number;
  /** How much deeper than its type it sits in the snow. */
  k?: number;
  /** Tilt, then roll. */
  p?: number;
  l?: number;
  secteur?: string;
}

/** One placed object that stands on the mountain. */
export interface recObjet {
  root: Object3D;
  type: string;
  u: number;
  v: number;
  scale: number;
  rotY: number;
  sink: number;
  tilt: number;
  roll: number;
  secteur?: string;
  /** Scale as drawn, where it differs from the stored one. */
  _echEff?: number;
  /** World height of the crown of a wall to slide on. */
  _muretDessus?: number;
  /** Measured radius, top and box of what it stops, in metres. */
  rad?: number;
  h?: number;
  box?: { hx: number; hz: number; cx?: number; cz?: number };
  /** Surface that carries the sled, and walls that stop it, of a rock of the mountain. */
  _obstacleSurface?: CarteHauteurs | null;
  _reliefCollision?: IndexParois | null;
  /** Ridge of a roof that is a rail: its middle, its direction and its length in metres. */
  _faitage?: { x: number; y: number; z: number; dx: number; dz: number; long: number };
}

/** Place that seeded decor keeps free; `_r` is its radius in map units. */
export interface objetEvite {
  u: number;
  v: number;
  t: string;
  s: number;
  _r: number;
}

/** Every placed object, in the order of the file. Other features refer to its indices. */
export const editObjects: recObjet[] = [];

/** The same objects as places to keep free, known before any decor is seeded. */
export const _placedObjs: objetEvite[] = [];

/** Models ready to be copied, by path under `assets/models/custom/`. */
export const _edCustomTmpl = new Map<string, Group>();
