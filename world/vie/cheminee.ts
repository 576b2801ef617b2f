// Where the smoke of a house leaves it. Models name no chimney: it is told by its shape, the only
// thing that stands above the roof on a narrow foot.
import { Box3, type Mesh, type Object3D, Vector3 } from 'three';
import { nomsDe } from '../../terrain/objets/tremplin';

export const reglages = {
  /** Off, the box of the house is enough for every chalet. */
  ENABLE_CHEMINEE_MESUREE: true,
  /** Largest foot of a chimney, as a share of the house's own. */
  CHEM_PART_ETROIT: 0.35,
  /** Fewest corners that tell a shape. */
  CHEM_MIN_PTS: 24,
};

/** Heights, as shares of the house, at which the roof is looked for, from the top down. */
const NIVEAUX = [0.99, 0.975, 0.96, 0.945, 0.93];

export interface Sortie {
  x: number;
  y: number;
  z: number;
  quoi: 'cheminée' | 'faîte';
}

/** A number from 0 to 1 that belongs to a place: the same house smokes from the same spot. */
export function tirage(u: number, v: number, [a, b, c]: readonly [number, number, number]): number {
  return Math.abs(Math.sin(a * u + b * v) * c) % 1;
}
export const FAITE = [271.9, 97.3, 24634.6345] as const;

/** Snow hangs over the ridge, and no flue leaves a window. */
const PAS_UN_MUR = /neige|snow|fen[eê]tre|window|vitre|glass/i;

/** Some corners of the walls and the roof, in the world. */
function murs(root: Object3D): Vector3[] {
  const points: Vector3[] = [];
  root.updateWorldMatrix(true, true);
  root.traverse((o) => {
    const position = (o as Mesh).isMesh && (o as Mesh).geometry.getAttribute('position');
    if (!position || PAS_UN_MUR.test(nomsDe(o))) return;
    for (let i = 0; i < position.count; i += 3) {
      points.push(new Vector3().fromBufferAttribute(position, i).applyMatrix4(o.matrixWorld));
    }
  });
  return points;
}

const _boite = new Box3();

/** Middle and extents of some points. */
function emprise(points: Vector3[]) {
  const taille = _boite.setFromPoints(points).getSize(new Vector3());
  const milieu = points.reduce((s, p) => s.add(p), new Vector3()).divideScalar(points.length);
  return { taille, milieu, haut: _boite.max.y, bas: _boite.min.y };
}

/** Where the house at this map point smokes, or null when its shape doesn't tell. */
export function chemineePoint(root: Object3D, u: number, v: number): Sortie | null {
  const { CHEM_MIN_PTS, CHEM_PART_ETROIT } = reglages;
  const points = murs(root);
  if (points.length < CHEM_MIN_PTS) return null;
  const { taille, haut, bas } = emprise(points);
  if (taille.y <= 0.5) return null;
  const auDessus = (niveau: number) => points.filter((p) => p.y >= bas + taille.y * niveau);
  let pied: Vector3 | null = null;
  for (const niveau of NIVEAUX) {
    const couche = auDessus(niveau);
    if (couche.length < CHEM_MIN_PTS) continue;
    const { taille: large, milieu } = emprise(couche);
    const etroit = Math.max(large.x / Math.max(0.01, taille.x), large.z / Math.max(0.01, taille.z));
    if (etroit > CHEM_PART_ETROIT) break;
    // The lowest layer that is still narrow tells the true axis.
    pied = milieu;
  }
  if (pied) return { x: pied.x, y: haut + 0.1, z: pied.z, quoi: 'cheminée' };
  const { milieu, taille: faite } = emprise(auDessus(0.97));
  const decale = (tirage(u, v, FAITE) - 0.5) * 0.55;
  return {
    x: milieu.x + (faite.x >= faite.z ? faite.x * decale : 0),
    y: haut - Math.min(0.35, 0.05 * taille.y),
    z: milieu.z + (faite.x >= faite.z ? 0 : faite.z * decale),
    quoi: 'faîte',
  };
}
