// What may be hit, and a hit.
import type { recObjet } from '../../etat/etat-objets';

export interface ObstacleRecord {
  u: number;
  v: number;
  /** Radius in metres. */
  rad: number;
  /** Top above the ground in metres; without it the obstacle counts as 3 m high. */
  h?: number;
  tree?: boolean;
  pierre?: boolean;
  haie?: boolean;
  filet?: boolean;
  /** Direction of a net's length: it holds along this line, `rad` metres to both sides of its middle. */
  long?: { x: number; z: number };
  filIdx?: number;
  balise?: boolean;
  canon?: object;
  /** The log that this circle is part of, and the circle's place along it in metres. */
  tronc?: LogRecord;
  tOff?: number;
  /** The instanced meshes that draw this tree, and its place in them. */
  ims?: object[];
  idx?: number;
  /** Family of the sound of a hit; none is silent. */
  son?: SonChoc;
}

export type SonChoc = 'sapin' | 'rocher' | 'maison' | 'poteau';

/** The snow that a log has ploughed, from where it lay to where it is now. */
export interface LogScar {
  x0: number;
  z0: number;
  x1: number;
  z1: number;
  ca: number;
  sa: number;
  L: number;
  ep: number;
}

/** A log: place on the map, lengths in metres, angles in radians. */
export interface LogRecord {
  rec: recObjet;
  u: number;
  v: number;
  rotY: number;
  /** About its length, over all its pushes. */
  roll: number;
  /** Direction of its length, and across it. */
  ca: number;
  sa: number;
  px: number;
  pz: number;
  L: number;
  ep: number;
  /** Radius on which it rolls. */
  ray: number;
  obs: ObstacleRecord[];
  /** The push under way: direction, speed, way that is left, turn in rad/s. */
  actif: boolean;
  dx: number;
  dz: number;
  vit: number;
  reste: number;
  om: number;
  scar: LogScar | null;
}

/** A hit. What comes from a circle is the circle's own record. */
export interface Touche extends ObstacleRecord {
  /** Where the sled is put back, and the way the face looks there. */
  out?: { u: number; v: number };
  n?: { x: number; z: number };
  /** A wall of the mountain: the sled slides along it. */
  paroi?: boolean;
  /** Side or end of a rail. */
  rail?: boolean;
}
