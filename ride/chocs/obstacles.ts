// Circles that the sled can run into, filled by whoever plants something solid, and the grid that
// finds those near a point.

/** Side of a grid cell as a share of the map: 100 m. */
export const OB_CELL = 0.02;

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
  filIdx?: number;
  balise?: boolean;
  canon?: object;
  /** The instanced meshes that draw this tree, and its place in them. */
  ims?: object[];
  idx?: number;
  /** Family of the sound of a hit; none is silent. */
  son?: 'sapin' | 'rocher' | 'maison' | 'poteau';
}

export const OBSTACLES: ObstacleRecord[] = [];

/** Indices into `OBSTACLES` by the cell of their centre; null before the first build. */
export let _obGrid: Map<string, number[]> | null = null;

export function cleCellule(u: number, v: number): string {
  return `${Math.floor(u / OB_CELL)}_${Math.floor(v / OB_CELL)}`;
}

/** To be called after each change of `OBSTACLES`. */
export function buildObstacleGrid(): void {
  const grille = new Map<string, number[]>();
  OBSTACLES.forEach((o, i) => {
    const cle = cleCellule(o.u, o.v);
    const cellule = grille.get(cle);
    if (cellule) cellule.push(i);
    else grille.set(cle, [i]);
  });
  _obGrid = grille;
}
