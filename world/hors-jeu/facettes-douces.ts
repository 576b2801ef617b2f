// Rounds the edges of a coarse model, so that a cliff of a few hundred triangles doesn't look cut with a
// knife. Its silhouette stays. Only the great cliff asks for it, and none is placed.
import {
  BufferGeometry,
  DoubleSide,
  Float32BufferAttribute,
  type MeshStandardMaterial,
  type Object3D,
  Vector3,
} from 'three';
import { clampv } from '../../commun/calcul';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';

export const reglages = {
  /** Closes the holes that a decimated model has, each by a fan. */
  FALAISE_FILL_HOLES: false,
};

/** Corners this near, as a share of the model's size, are one. */
const SOUDURE = 1e-4;
/** Longest edge of a hole, in corners. */
const TOUR_MAX = 20_000;

const HAUT = new Vector3(0, 1, 0);

/** Corners of a shape, three for each triangle, and the number of the point that each lies on. */
interface Coins {
  places: Vector3[];
  points: number[];
}

function soude(geo: BufferGeometry): Coins {
  const position = geo.getAttribute('position');
  geo.computeBoundingBox();
  const { x, y, z } = geo.boundingBox!.getSize(new Vector3());
  const pas = (Math.max(x, y, z) || 1) * SOUDURE;
  const numeros = new Map<string, number>();
  const places: Vector3[] = [];
  const points: number[] = [];
  for (let i = 0; i < position.count; i++) {
    const p = new Vector3().fromBufferAttribute(position, i);
    const cle = [p.x, p.y, p.z].map((m) => Math.round(m / pas)).join();
    if (!numeros.has(cle)) numeros.set(cle, numeros.size);
    places.push(p);
    points.push(numeros.get(cle)!);
  }
  return { places, points };
}

/** The way that each triangle faces; straight up when it has no extent. */
function normalesFaces({ places }: Coins): Vector3[] {
  const cote = new Vector3();
  return Array.from({ length: Math.floor(places.length / 3) }, (_, f) => {
    const [a, b, c] = places.slice(3 * f, 3 * f + 3);
    const n = new Vector3().subVectors(b, a).cross(cote.subVectors(c, a));
    return n.lengthSq() < 1e-20 ? n.copy(HAUT) : n.normalize();
  });
}

/** A new unit vector along `n`, or `sinon` where its parts cancel out. */
const unite = (n: Vector3 | undefined, sinon: Vector3): Vector3 =>
  (n && n.lengthSq() > 1e-12 ? n : sinon).clone().normalize();

/** Rows of points around the holes: their edges belong to one triangle alone. */
function contours(points: readonly number[]): number[][] {
  const aretes = new Map<string, { a: number; b: number; n: number }>();
  const cle = (a: number, b: number): string => `${Math.min(a, b)} ${Math.max(a, b)}`;
  for (let i = 0; i < points.length; i++) {
    const [a, b] = [points[i], points[i % 3 === 2 ? i - 2 : i + 1]];
    if (a === b) continue;
    const arete = aretes.get(cle(a, b)) ?? { a, b, n: 0 };
    arete.n++;
    aretes.set(cle(a, b), arete);
  }
  const voisins = new Map<number, number[]>();
  for (const { a, b, n } of aretes.values()) {
    if (n !== 1) continue;
    voisins.set(a, [...(voisins.get(a) ?? []), b]);
    voisins.set(b, [...(voisins.get(b) ?? []), a]);
  }
  const prises = new Set<string>();
  const tours: number[][] = [];
  for (const [debut, siens] of voisins) {
    for (const premier of siens) {
      if (prises.has(cle(debut, premier))) continue;
      const tour = [debut];
      let [avant, ici] = [debut, premier];
      prises.add(cle(debut, premier));
      while (ici !== debut && tour.length < TOUR_MAX) {
        tour.push(ici);
        const [d, i] = [avant, ici];
        const suite = voisins.get(i)!.find((v) => v !== d && !prises.has(cle(i, v)));
        if (suite === undefined) break;
        prises.add(cle(i, suite));
        [avant, ici] = [i, suite];
      }
      if (tour.length >= 3) tours.push(tour);
    }
  }
  return tours;
}

/** The shape with its normals turned by `part` toward those of a smooth one, in single triangles. */
function adoucie(source: BufferGeometry, part: number): BufferGeometry {
  const geo = source.index ? source.toNonIndexed() : source;
  const coins = soude(geo);
  const faces = normalesFaces(coins);
  const sommes = new Map<number, Vector3>();
  const lieux = new Map<number, Vector3>();
  coins.points.forEach((p, i) => {
    if (!lieux.has(p)) lieux.set(p, coins.places[i]);
    const somme = sommes.get(p) ?? new Vector3();
    sommes.set(p, somme.add(faces[Math.floor(i / 3)] ?? HAUT));
  });
  const places = coins.places.flatMap((p) => p.toArray());
  const normales = coins.points.flatMap((p, i) => {
    const face = faces[Math.floor(i / 3)] ?? HAUT;
    return unite(unite(sommes.get(p), face).lerp(face, 1 - part), face).toArray();
  });
  const uv = geo.hasAttribute('uv') ? Array.from(geo.getAttribute('uv').array) : null;
  for (const tour of reglages.FALAISE_FILL_HOLES ? contours(coins.points) : []) {
    const centre = new Vector3();
    const n = new Vector3();
    for (const p of tour) {
      centre.addScaledVector(lieux.get(p)!, 1 / tour.length);
      n.add(sommes.get(p)!);
    }
    const axe = unite(n, HAUT);
    tour.forEach((a, i) => {
      const b = tour[(i + 1) % tour.length];
      for (const p of [a, b]) {
        places.push(...lieux.get(p)!.toArray());
        normales.push(...unite(sommes.get(p), axe).toArray());
      }
      places.push(...centre.toArray());
      normales.push(...axe.toArray());
      uv?.push(0, 0, 0, 0, 0, 0);
    });
  }
  const douce = new BufferGeometry();
  douce.setAttribute('position', new Float32BufferAttribute(places, 3));
  douce.setAttribute('normal', new Float32BufferAttribute(normales, 3));
  if (uv) douce.setAttribute('uv', new Float32BufferAttribute(uv, 2));
  return douce;
}

/** Softens all facets of a model: 0 leaves them flat, 1 rounds them off. */
export function adoucisFacettes(modele: Object3D, part = 0.3): void {
  pourChaqueMesh(modele, (mesh) => {
    const source = mesh.geometry;
    if (!source.hasAttribute('position')) return;
    mesh.geometry = adoucie(source, clampv(part, 0, 1));
    source.dispose();
    for (const mat of materiauxDe(mesh)) {
      (mat as MeshStandardMaterial).flatShading = false;
      // Decimation turns single faces round.
      mat.side = DoubleSide;
      mat.needsUpdate = true;
    }
  });
}
