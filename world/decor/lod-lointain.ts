// A simpler form of a detailed model, for far away: its vertices are gathered on a grid, so that
// twigs fall away and the silhouette stays.
import { BufferGeometry, Float32BufferAttribute, Vector3 } from 'three';

/** A new geometry with faceted normals; `pas` is the side of the grid. */
export function simplifieGrille(geo: BufferGeometry, pas: number): BufferGeometry {
  const sommets = geo.getAttribute('position');
  const cases = new Map<string, { somme: Vector3; n: number }>();
  const p = new Vector3();
  const deSommet = Array.from({ length: sommets.count }, (_, i) => {
    p.fromBufferAttribute(sommets, i);
    const cle = [p.x, p.y, p.z].map((m) => Math.floor(m / pas)).join();
    const c = cases.get(cle) ?? { somme: new Vector3(), n: 0 };
    cases.set(cle, c);
    c.somme.add(p);
    c.n++;
    return c;
  });
  for (const { somme, n } of cases.values()) somme.divideScalar(n);
  const coins = geo.index ? Array.from(geo.index.array) : deSommet.map((_, i) => i);
  const points: number[] = [];
  for (let k = 0; k < coins.length; k += 3) {
    const face = coins.slice(k, k + 3).map((i) => deSommet[i]);
    if (new Set(face).size === 3) for (const { somme } of face) points.push(...somme);
  }
  const simple = new BufferGeometry();
  simple.setAttribute('position', new Float32BufferAttribute(points, 3));
  simple.computeVertexNormals();
  return simple;
}
