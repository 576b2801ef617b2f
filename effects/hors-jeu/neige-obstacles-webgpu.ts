// Houses and walls that stop flying snow in the trial on the graphics card: the nearest ones, as the
// boxes that stop the sled.
import type { recObjet } from '../../etat/etat-objets';

export const MAX_OBSTACLES_NEIGE = 8;
/** Distance in metres from which a box counts. */
const PORTEE_M = 40;

/** Boxes near a point, the nearest first. */
export function obstaclesProches(objets: readonly recObjet[], x: number, z: number): recObjet[] {
  const loin = ({ root, box }: recObjet): number =>
    Math.hypot(root.position.x - x, root.position.z - z) - Math.hypot(box!.hx, box!.hz);
  return objets
    .filter((rec) => rec.box && loin(rec) < PORTEE_M)
    .sort((a, b) => loin(a) - loin(b))
    .slice(0, MAX_OBSTACLES_NEIGE);
}

/** Writes boxes as the pass reads them: middle and sine of the heading, half sides and its cosine. */
export function ecrisObstacles(objets: readonly recObjet[], sortie: Float32Array): void {
  objets.forEach(({ root, box, h = 0.5, rotY }, k) => {
    const { hx, hz, cx = 0, cz = 0 } = box!;
    const [c, s] = [Math.cos(rotY), Math.sin(rotY)];
    const { x, y, z } = root.position;
    sortie.set([x + cx * c + cz * s, y + h / 2, z + cz * c - cx * s, s, hx, h / 2, hz, c], 8 * k);
  });
}

/** `contact(a, b, rayon)`: share of the way from a to b at which it meets a box, or 2. */
export const WGSL_OBSTACLES = `
struct Boite { milieu: vec3f, sinus: f32, demi: vec3f, cosinus: f32 }
fn dansBoite(b: Boite, v: vec3f) -> vec3f {
  return vec3f(v.x * b.cosinus - v.z * b.sinus, v.y, v.x * b.sinus + v.z * b.cosinus);
}
fn contact(a: vec3f, b: vec3f, rayon: f32) -> f32 {
  var premier = 2.0;
  for (var k = 0u; k < r.nBoites; k++) {
    let boite = r.boites[k];
    let o = dansBoite(boite, a - boite.milieu);
    let e = dansBoite(boite, b - a);
    let h = boite.demi + rayon;
    var entre = 0.0;
    var sort = 1.0;
    for (var axe = 0; axe < 3; axe++) {
      if (abs(e[axe]) < 1e-8) {
        if (abs(o[axe]) > h[axe]) { sort = -1.0; }
        continue;
      }
      let t1 = (-h[axe] - o[axe]) / e[axe];
      let t2 = (h[axe] - o[axe]) / e[axe];
      entre = max(entre, min(t1, t2));
      sort = min(sort, max(t1, t2));
    }
    if (entre <= sort) { premier = min(premier, entre); }
  }
  return premier;
}`;
