// Live tables of what people placed on the mountain, and the form of their records.
import type { Group, Object3D, Vector3 } from 'three';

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
  echEff?: number;
  /** World height of the crown of a wall to slide on. */
  muretDessus?: number;
  /** Measured radius, top and box of what it stops, in metres. */
  rad?: number;
  h?: number;
  box?: { hx: number; hz: number; cx?: number; cz?: number };
  /** Surface that carries the sled, and walls that stop it, of a rock of the mountain. */
  obstacleSurface?: CarteHauteurs | null;
  reliefCollision?: IndexParois | null;
  /** What one sees of it: its size in metres, and a ball around it, measured from its place. */
  emprise?: { taille: number; milieu: Vector3; rayon: number };
  /** Far away a picture stands for it. */
  enImage?: boolean;
  /** Ridge of a roof that is a rail: its middle, its direction and its length in metres. */
  faitage?: { x: number; y: number; z: number; dx: number; dz: number; long: number };
}

export interface Triangle {
  ax: number;
  ay: number;
  az: number;
  bx: number;
  by: number;
  bz: number;
  cx: number;
  cy: number;
  cz: number;
  /** Twice the signed area seen from above. */
  d: number;
}

/** Triangles of an exact surface, by cells. */
export interface TriangleSurfaceIndex {
  pas: number;
  grille: Map<number, Triangle[]>;
  /** Highest corner. */
  haut: number;
}

export interface CarteHauteurs {
  /** World place of the first node. */
  x0: number;
  z0: number;
  /** Distance between nodes along x and z. */
  pas: number;
  pasZ: number;
  nx: number;
  nz: number;
  h: Float32Array;
  hMax: number;
  plein: number;
  /** When present it alone answers. */
  exact?: TriangleSurfaceIndex | null;
  /** Circle that holds the surface: centre and squared radius. */
  cx: number;
  cz: number;
  r2: number;
  /** How far below the top a sled may arrive and still be carried; kickers always carry. */
  margeAccesDessus?: number;
  /** Highest flight, in metres, that leaving the edge may give. */
  hauteurSortieMax?: number;
  /** The placed object that it was read from. */
  rec?: recObjet;
}

/** One wall triangle in world metres, with the unit direction that it faces. */
export interface FaceParoi {
  coins: [Vector3, Vector3, Vector3];
  nx: number;
  nz: number;
  minY: number;
  maxY: number;
}

/** Walls of a placed rock, by cells of `pas` metres. */
export interface IndexParois {
  triangles: FaceParoi[];
  grille: Map<number, number[]>;
  pas: number;
}

/** A bar to slide on. */
export interface RailRec {
  /** What carries the bar: a placed object, or the house whose ridge it is. */
  rec: { root?: Object3D; chalet?: recObjet };
  u: number;
  v: number;
  /** Heading of the long axis; a rail has no direction. */
  cap: number;
  demiLong: number;
  demiLargeur: number;
  /** Top above the ground at its centre, in metres. */
  haut: number;
  /** Its top: a surface, or the world height of a level bar. */
  dessus: CarteHauteurs | number;
}

/** Place that seeded decor keeps free; `rayon` is its radius in map units. */
export interface objetEvite {
  u: number;
  v: number;
  t: string;
  s: number;
  rayon: number;
}

/** Every placed object, in the order of the file. Other features refer to its indices. */
export const editObjects: recObjet[] = [];

/** The same objects as places to keep free, known before any decor is seeded. */
export const placedObjs: objetEvite[] = [];

/** Models ready to be copied, by path under `assets/models/custom/`. */
export const edCustomTmpl = new Map<string, Group>();
