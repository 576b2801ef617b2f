// A block of snow: a cube with its corners pushed in and out, so that faces stay whole.
import { BufferGeometry, Float32BufferAttribute, Vector3 } from 'three';
import { creeSuite } from '../../commun/hasard';

/** Farthest that a corner moves, as a share of half the edge. */
const CABOS = 0.2;
/** Corners are numbered by the signs of x, y, z, one bit each. */
const FACES = [
  [1, 5, 7, 3],
  [4, 0, 2, 6],
  [2, 3, 7, 6],
  [0, 1, 5, 4],
  [4, 5, 7, 6],
  [1, 0, 2, 3],
];

/** A block with an edge of about 1; the same seed makes the same one. */
export function formeBloc(graine: number): BufferGeometry {
  const R = creeSuite(graine);
  const coord = (i: number, bit: number): number =>
    (i & bit ? 0.5 : -0.5) * (1 + (R() - 0.5) * 2 * CABOS);
  const coins = Array.from(
    { length: 8 },
    (_, i) => new Vector3(coord(i, 1), coord(i, 2), coord(i, 4)),
  );
  const centre = new Vector3();
  for (const coin of coins) centre.addScaledVector(coin, 1 / 8);
  const positions: number[] = [];
  const normales: number[] = [];
  const sommet = (p: Vector3): void => {
    positions.push(...p);
    normales.push(...p.clone().sub(centre).normalize());
  };
  for (const [i, j, k, l] of FACES) {
    for (const [a, b, c] of [
      [coins[i], coins[j], coins[k]],
      [coins[i], coins[k], coins[l]],
    ]) {
      const n = b.clone().sub(a).cross(c.clone().sub(a));
      const dehors = a.clone().add(b).add(c).divideScalar(3).sub(centre);
      for (const p of n.dot(dehors) < 0 ? [a, c, b] : [a, b, c]) sommet(p);
    }
  }
  const forme = new BufferGeometry();
  forme.setAttribute('position', new Float32BufferAttribute(positions, 3));
  forme.setAttribute('normal', new Float32BufferAttribute(normales, 3));
  return forme;
}
