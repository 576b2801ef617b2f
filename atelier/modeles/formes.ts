// Shapes that all models are cut from. Metres, y up, front toward +Z.
import { ShapeUtils, Vector2 } from 'three';
import { tirage } from '../images/bruit';

export type Vec = readonly [number, number, number];
/** Share of each bone in the movement of a point. */
export type Poids = Readonly<Record<string, number>>;

/** Surface of flat faces whose corners turn counter-clockwise seen from outside. */
export interface Solide {
  points: Vec[];
  faces: number[][];
  /** One entry a point, on rigged models. */
  os?: Poids[];
}

export const somme = (a: Vec, b: Vec): Vec => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
export const ecart = (a: Vec, b: Vec): Vec => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
export const fois = (a: Vec, k: number): Vec => [a[0] * k, a[1] * k, a[2] * k];
const scalaire = (a: Vec, b: Vec) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
export const produit = (a: Vec, b: Vec): Vec => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
export const unite = (a: Vec): Vec => fois(a, 1 / (Math.hypot(...a) || 1));

/** Triangles of a solid as triples of point numbers; faces must be convex. */
export function triangles(s: Solide): [number, number, number][] {
  return s.faces.flatMap((f) =>
    Array.from({ length: f.length - 2 }, (_, i): [number, number, number] => [
      f[0],
      f[i + 1],
      f[i + 2],
    ]),
  );
}

/** Above 0 when the faces of a closed solid look outward. */
export function volume(s: Solide): number {
  return triangles(s).reduce(
    (v, [a, b, c]) => v + scalaire(s.points[a], produit(s.points[b], s.points[c])) / 6,
    0,
  );
}

function versDehors(s: Solide): Solide {
  return volume(s) < 0 ? { ...s, faces: s.faces.map((f) => [...f].reverse()) } : s;
}

/** Every point through a function; a mirror keeps its faces outward. */
export function transforme(s: Solide, f: (p: Vec) => Vec): Solide {
  const sens = volume(s);
  const change = { ...s, points: s.points.map(f) };
  if (sens * volume(change) >= 0) return change;
  return { ...change, faces: s.faces.map((face) => [...face].reverse()) };
}

export const deplace = (s: Solide, d: Vec) => transforme(s, (p) => somme(p, d));

/** Turned by `angle` about an axis through the origin. */
export function tourne(s: Solide, axe: 'x' | 'y' | 'z', angle: number): Solide {
  const i = (axe.charCodeAt(0) - 'x'.charCodeAt(0) + 1) % 3;
  const j = (i + 1) % 3;
  const [c, d] = [Math.cos(angle), Math.sin(angle)];
  return transforme(s, (p) => {
    const q: [number, number, number] = [...p];
    q[i] = p[i] * c - p[j] * d;
    q[j] = p[i] * d + p[j] * c;
    return q;
  });
}

/** The other side of a rigged or plain solid: x turned round, L_ bones become R_. */
export function miroir(s: Solide): Solide {
  const cote = (os: string) => os.replace(/^L_/, 'R_');
  return {
    ...transforme(s, ([x, y, z]) => [-x, y, z]),
    os: s.os?.map((o) => Object.fromEntries(Object.entries(o).map(([k, w]) => [cote(k), w]))),
  };
}

/** Several solids as one. */
export function joint(...solides: Solide[]): Solide {
  const tout: Solide = { points: [], faces: [] };
  if (solides.some((s) => s.os)) tout.os = [];
  for (const s of solides) {
    const debut = tout.points.length;
    tout.points.push(...s.points);
    tout.faces.push(...s.faces.map((f) => f.map((i) => i + debut)));
    tout.os?.push(...s.os!);
  }
  return tout;
}

/** Every point moved at random by up to `ampleur` on each axis, so that no two faces match. */
export function secoue(s: Solide, ampleur: number, graine: number): Solide {
  const t = tirage(graine);
  return transforme(s, ([x, y, z]) => [
    x + ampleur * (2 * t() - 1),
    y + ampleur * (2 * t() - 1),
    z + ampleur * (2 * t() - 1),
  ]);
}

/** Skin between rings of the same number of points; a ring of one point is a tip. */
export function peau(anneaux: Vec[][], os?: Poids[]): Solide {
  const points: Vec[] = [];
  const poids: Poids[] = [];
  const faces: number[][] = [];
  const debuts = anneaux.map((anneau, k) => {
    const debut = points.length;
    points.push(...anneau);
    for (const _ of anneau) if (os) poids.push(os[k]);
    return debut;
  });
  for (let k = 0; k + 1 < anneaux.length; k++) {
    const [a, b] = [anneaux[k].length, anneaux[k + 1].length];
    const n = Math.max(a, b);
    for (let i = 0; i < n; i++) {
      const j = (i + 1) % n;
      const bas = a === 1 ? [debuts[k]] : [debuts[k] + i, debuts[k] + j];
      const haut = b === 1 ? [debuts[k + 1]] : [debuts[k + 1] + j, debuts[k + 1] + i];
      faces.push([...bas, ...haut]);
    }
  }
  const dernier = anneaux.length - 1;
  if (anneaux[0].length > 2) faces.push(anneaux[0].map((_, i) => i).reverse());
  if (anneaux[dernier].length > 2) faces.push(anneaux[dernier].map((_, i) => debuts[dernier] + i));
  return versDehors({ points, faces, ...(os && { os: poids }) });
}

/**
 * Ring of `n` points round `centre`; `u` and `v` are its half axes. `carre` above 1 flattens the
 * sides toward a square.
 */
export function anneau(n: number, centre: Vec, u: Vec, v: Vec, carre = 1, phase = 0): Vec[] {
  return Array.from({ length: n }, (_, i) => {
    const a = ((i + phase) * 2 * Math.PI) / n;
    const plat = (t: number) => Math.sign(t) * Math.abs(t) ** (1 / carre);
    return somme(centre, somme(fois(u, plat(Math.cos(a))), fois(v, plat(Math.sin(a)))));
  });
}

/** Half-widths of a limb across and along its bend; 0 makes a tip. */
export type Grosseur = number | readonly [number, number];

/** Limb along a path, its rings square to it. `cote` shows where the first half-width lies. */
export function tuyau(
  chemin: Vec[],
  grosseurs: Grosseur[],
  n = 6,
  { cote = [1, 0, 0], carre = 1, os }: { cote?: Vec; carre?: number; os?: Poids[] } = {},
): Solide {
  const dernier = chemin.length - 1;
  return peau(
    chemin.map((p, i) => {
      const long = unite(ecart(chemin[Math.min(i + 1, dernier)], chemin[Math.max(i - 1, 0)]));
      const u = unite(ecart(cote, fois(long, scalaire(cote, long))));
      const g = grosseurs[i];
      const [a, b] = typeof g === 'number' ? [g, g] : g;
      return a === 0 ? [p] : anneau(n, p, fois(u, a), fois(produit(long, u), b), carre, 0.5);
    }),
    os,
  );
}

/** Its lowest point on the ground. */
export function auSol(s: Solide): Solide {
  const bas = Math.min(...s.points.map((p) => p[1]));
  return deplace(s, [0, -bas, 0]);
}

/** Box between two corners. */
export function boite(a: Vec, b: Vec): Solide {
  const coins = (y: number): Vec[] => [
    [a[0], y, a[2]],
    [b[0], y, a[2]],
    [b[0], y, b[2]],
    [a[0], y, b[2]],
  ];
  return peau([coins(a[1]), coins(b[1])]);
}

/** Beam of square section from one point to another; `haut` tells where its top looks. */
export function poutre(a: Vec, b: Vec, largeur: number, hauteur = largeur, haut: Vec = [0, 1, 0]) {
  const long = unite(ecart(b, a));
  const cote = fois(unite(produit(long, haut)), largeur / 2);
  const dessus = fois(unite(produit(cote, long)), hauteur / 2);
  const bout = (p: Vec): Vec[] => [
    somme(p, somme(cote, dessus)),
    somme(p, ecart(dessus, cote)),
    ecart(p, somme(cote, dessus)),
    somme(p, ecart(cote, dessus)),
  ];
  return peau([bout(a), bout(b)]);
}

/** Faces turned so that they look along `vers`. */
export function regarde(s: Solide, vers: Vec): Solide {
  const faces = s.faces.map((f) => {
    const [a, b, c] = f.map((i) => s.points[i]);
    return scalaire(produit(ecart(b, a), ecart(c, a)), vers) < 0 ? [...f].reverse() : f;
  });
  return { ...s, faces };
}

export interface Baie {
  x: number;
  y: number;
  l: number;
  h: number;
}

/**
 * Wall with openings, each a niche closed at its back. The outline runs to the right of someone who
 * looks at the wall, and up.
 */
export function facade(
  contour: [number, number][],
  baies: Baie[],
  origine: Vec,
  droite: Vec,
  profondeur: number,
): Solide {
  const dehors = produit(droite, [0, 1, 0]);
  const place = (x: number, y: number, creux = 0): Vec =>
    somme(origine, somme(fois(droite, x), ecart([0, y, 0], fois(dehors, creux))));
  const trous = baies.map(({ x, y, l, h }): [number, number][] => [
    [x, y],
    [x + l, y],
    [x + l, y + h],
    [x, y + h],
  ]);
  const plat = (c: [number, number][]) => c.map(([x, y]) => new Vector2(x, y));
  const faces = ShapeUtils.triangulateShape(plat(contour), trous.map(plat));
  const mur = { points: [contour, ...trous].flat().map(([x, y]) => place(x, y)), faces };
  const niches = trous.map((t) => ({
    points: [...t.map(([x, y]) => place(x, y)), ...t.map(([x, y]) => place(x, y, profondeur))],
    // The four sides, then the back, seen from the opening.
    faces: [
      [0, 1, 5, 4],
      [1, 2, 6, 5],
      [2, 3, 7, 6],
      [3, 0, 4, 7],
      [4, 5, 6, 7],
    ],
  }));
  return joint(regarde(mur, dehors), ...niches);
}

/** Point of space for a point of a flat drawing. */
export type Place = (x: number, y: number) => Vec;

/** Solid with the same flat outline at two depths; the outline may be hollow. */
export function prisme(contour: [number, number][], devant: Place, derriere: Place): Solide {
  const n = contour.length;
  const face = ShapeUtils.triangulateShape(
    contour.map(([x, y]) => new Vector2(x, y)),
    [],
  );
  // The ends come out turned the same way whichever way the outline runs; the sides don't.
  const sens = ShapeUtils.area(contour.map(([x, y]) => new Vector2(x, y)));
  const cote = (i: number) => [i, i + n, ((i + 1) % n) + n, (i + 1) % n];
  return versDehors({
    points: [...contour.map(([x, y]) => devant(x, y)), ...contour.map(([x, y]) => derriere(x, y))],
    faces: [
      ...face,
      ...face.map((f) => f.map((i) => i + n).reverse()),
      ...contour.map((_, i) => (sens < 0 ? cote(i).reverse() : cote(i))),
    ],
  });
}

/** Outline moved inward by `d` in its own plane; convex outlines only. */
export function retrait(contour: Vec[], normale: Vec, d: number): Vec[] {
  const n = contour.length;
  return contour.map((p, i) => {
    const a = unite(ecart(p, contour[(i + n - 1) % n]));
    const b = unite(ecart(contour[(i + 1) % n], p));
    const [na, nb] = [unite(produit(normale, a)), unite(produit(normale, b))];
    const milieu = somme(na, nb);
    return somme(p, fois(milieu, d / Math.max(0.3, 1 + scalaire(na, nb))));
  });
}

/** Thick snow on a flat top: a slab, one sloped rim, the lower edge hanging over. */
export function coussinNeige(contour: Vec[], normale: Vec, epais: number, deborde = 0.05): Solide {
  const leve = (c: Vec[], h: number) => c.map((p) => somme(p, fois(normale, h)));
  const tour = retrait(contour, normale, -deborde);
  return peau([
    leve(tour, -Math.min(deborde, epais * 0.3)),
    leve(retrait(contour, normale, -deborde * 0.6), epais * 0.5),
    leve(retrait(contour, normale, epais * 0.55), epais),
  ]);
}

/** The faces that `choix` wants, then the others: one volume in two materials. */
export function partage(
  s: Solide,
  choix: (normale: Vec, milieu: Vec) => boolean,
): [Solide, Solide] {
  const voulue = s.faces.map((f) => {
    const p = f.map((i) => s.points[i]);
    const milieu = fois(p.reduce(somme), 1 / p.length);
    return choix(unite(produit(ecart(p[1], p[0]), ecart(p[2], p[0]))), milieu);
  });
  return [
    { ...s, faces: s.faces.filter((_, i) => voulue[i]) },
    { ...s, faces: s.faces.filter((_, i) => !voulue[i]) },
  ];
}

/** Log from one point to another, its ends bevelled; a lying one is flat on top. */
export function rondin(a: Vec, b: Vec, rayon: number, n = 8, biseau = rayon * 0.25): Solide {
  const long = unite(ecart(b, a));
  const cote = unite(produit(long, Math.abs(long[1]) > 0.95 ? [1, 0, 0] : [0, 1, 0]));
  const haut = produit(cote, long);
  const tour = (p: Vec, r: number) => anneau(n, p, fois(cote, r), fois(haut, r), 1, 0.5);
  const [debut, fin] = [somme(a, fois(long, biseau)), ecart(b, fois(long, biseau))];
  const bout = rayon - biseau * 0.7;
  return peau([tour(a, bout), tour(debut, rayon), tour(fin, rayon), tour(b, bout)]);
}

/** Solids brought together to an exact size, centred over their foot. */
export function ajuste(taille: Vec, ...solides: Solide[]): Solide[] {
  const points = solides.flatMap((s) => s.points);
  const axe = (k: 0 | 1 | 2) => {
    const valeurs = points.map((p) => p[k]);
    const [min, max] = [Math.min(...valeurs), Math.max(...valeurs)];
    return (v: number) => ((v - min) / (max - min) - (k === 1 ? 0 : 0.5)) * taille[k];
  };
  const [x, y, z] = [axe(0), axe(1), axe(2)];
  return solides.map((s) => transforme(s, (p) => [x(p[0]), y(p[1]), z(p[2])]));
}
