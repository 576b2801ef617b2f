// What each texel of a shadow tile sees of the moon and of the sky. Knows nothing of the game: all that
// bakes is here, so that a tile is baked anew only when this, its casters or its ground change.
import { clampv, lerpv } from '../commun/calcul';
import { hauteurCase } from '../terrain/dessin/triangle-sol';

/** The square of the game in metres, tiles along one side, and texels along one side of a tile. */
const CARTE_M = 5000;
export const TUILES = 8;
export const TUILE_M = CARTE_M / TUILES;
export const TUILE_PX = 2048;

/** Nodes of the drawn snow: the place of each axis, the same along x and z, and heights by rows. */
export interface Neige {
  axes: Float64Array;
  sol: Float32Array;
}

/** What throws a shadow: corners, three numbers each, and triangles, three corners each. */
export interface Forme {
  coins: Float32Array;
  faces: Uint16Array | Uint32Array;
  /** Has an inside: the light meets it from outside alone. */
  fermee: boolean;
}

/** A shape from its triangles, nine numbers each. Those that meet share their corners. */
export function creeForme(triangles: Float32Array): Forme {
  const rangs = new Map<string, number>();
  const coins: number[] = [];
  const faces: number[] = [];
  for (let i = 0; i < triangles.length; i += 3) {
    const coin = triangles.subarray(i, i + 3);
    const cle = coin.join();
    let rang = rangs.get(cle);
    if (rang === undefined) {
      rangs.set(cle, (rang = rangs.size));
      coins.push(...coin);
    }
    faces.push(rang);
  }
  // Closed where each edge is followed as often one way as the other.
  const n = rangs.size;
  const aretes = new Map<number, number>();
  for (let i = 0; i < faces.length; i++) {
    const de = faces[i];
    const a = faces[i % 3 === 2 ? i - 2 : i + 1];
    const cle = Math.min(de, a) * n + Math.max(de, a);
    aretes.set(cle, (aretes.get(cle) ?? 0) + Math.sign(a - de));
  }
  return {
    coins: Float32Array.from(coins),
    faces: n < 65536 ? Uint16Array.from(faces) : Uint32Array.from(faces),
    fermee: [...aretes.values()].every((reste) => reste === 0),
  };
}

/** Rank of a caster's shape, then its matrix without the last row, by columns. */
export const PAR_POSE = 13;

/**
 * Bounding sphere of a caster: x, y, z, radius; its first number among the corners; rank of its shape;
 * and the sign that the area of its triangles has on the side of the light, 0 when both sides count.
 */
const PAR_CASTEUR = 7;

/** What throws shadows, its corners in world metres. */
export interface Casteurs {
  formes: readonly Forme[];
  coins: Float32Array;
  spheres: Float32Array;
}

/** Stands copies of shapes where `poses` say. */
export function poseCasteurs(formes: readonly Forme[], poses: Float32Array): Casteurs {
  const n = poses.length / PAR_POSE;
  let taille = 0;
  for (let k = 0; k < n; k++) taille += formes[poses[k * PAR_POSE]].coins.length;
  const coins = new Float32Array(taille);
  const spheres = new Float32Array(n * PAR_CASTEUR);
  let o = 0;
  for (let k = 0; k < n; k++) {
    const m = poses.subarray(k * PAR_POSE + 1, (k + 1) * PAR_POSE);
    const rang = poses[k * PAR_POSE];
    const { coins: forme, fermee } = formes[rang];
    const debut = o;
    const min = [Infinity, Infinity, Infinity];
    const max = [-Infinity, -Infinity, -Infinity];
    for (let i = 0; i < forme.length; i += 3) {
      for (let a = 0; a < 3; a++, o++) {
        const v = m[a] * forme[i] + m[a + 3] * forme[i + 1] + m[a + 6] * forme[i + 2] + m[a + 9];
        coins[o] = v;
        if (v < min[a]) min[a] = v;
        if (v > max[a]) max[a] = v;
      }
    }
    const rayon = Math.hypot(max[0] - min[0], max[1] - min[1], max[2] - min[2]) / 2;
    const milieu = min.map((v, a) => (v + max[a]) / 2);
    // A mirrored copy turns its triangles round.
    const volume =
      m[0] * (m[4] * m[8] - m[5] * m[7]) +
      m[3] * (m[7] * m[2] - m[8] * m[1]) +
      m[6] * (m[1] * m[5] - m[2] * m[4]);
    const cote = fermee ? -Math.sign(volume) : 0;
    spheres.set([...milieu, rayon, debut, rang, cote], k * PAR_CASTEUR);
  }
  return { formes, coins, spheres };
}

/** A direction to the light, and where in its texel it looks from. */
export interface Regard {
  x: number;
  y: number;
  z: number;
  /** Shares of a texel. */
  jx: number;
  jz: number;
}

/** Angle between neighbours that spreads any number of points evenly over a disc. */
const ANGLE_OR = 2.399963;
/** Half the apparent width of the moon, as a tangent: shadows soften by 1.75 cm a metre. */
const DEMI_LUNE = Math.tan((0.5 * Math.PI) / 180);
const fraction = (x: number): number => x - Math.floor(x);

/** Points spread over the moon's disc, whose middle lies towards `lune`. */
export function regardsLune(lune: { x: number; y: number; z: number }, n = 16): Regard[] {
  const plat = Math.hypot(lune.x, lune.z);
  // Two axes across the way to the moon.
  const a = [lune.z / plat, 0, -lune.x / plat];
  const b = [(-lune.x * lune.y) / plat, plat, (-lune.z * lune.y) / plat];
  return Array.from({ length: n }, (_, k) => {
    const r = DEMI_LUNE * Math.sqrt((k + 0.5) / n);
    const ca = r * Math.cos(ANGLE_OR * k);
    const cb = r * Math.sin(ANGLE_OR * k);
    return {
      x: lune.x + a[0] * ca + b[0] * cb,
      y: lune.y + a[1] * ca + b[1] * cb,
      z: lune.z + a[2] * ca + b[2] * cb,
      jx: fraction(0.5 + k * 0.7548776662),
      jz: fraction(0.5 + k * 0.569840291),
    };
  });
}

/** Directions that carry equal shares of an even sky's light to level ground. */
export function regardsCiel(anneaux = 4, azimuts = 16): Regard[] {
  return Array.from({ length: anneaux * azimuts }, (_, n) => {
    const k = Math.floor(n / azimuts);
    const y = Math.sqrt((k + 0.5) / anneaux);
    const plat = Math.sqrt(1 - y * y);
    const cap = ((n + 0.618 * k) / azimuts) * 2 * Math.PI;
    return { x: Math.sin(cap) * plat, y, z: Math.cos(cap) * plat, jx: 0.5, jz: 0.5 };
  });
}

/** Heights of the drawn snow at the middles of n × n texels of `pas` metres. */
function hauteurs(
  { axes, sol }: Neige,
  x0: number,
  z0: number,
  n: number,
  pas: number,
): Float32Array {
  const nAxes = axes.length;
  const cases = new Int32Array(n);
  const place = (m0: number, parts: Float32Array): Int32Array => {
    let i = 0;
    const numeros = cases.slice();
    for (let k = 0; k < n; k++) {
      const m = m0 + (k + 0.5) * pas;
      while (i < nAxes - 2 && axes[i + 1] <= m) i++;
      numeros[k] = i;
      parts[k] = (m - axes[i]) / (axes[i + 1] - axes[i]);
    }
    return numeros;
  };
  const tx = new Float32Array(n);
  const tz = new Float32Array(n);
  const ix = place(x0, tx);
  const iz = place(z0, tz);
  const h = new Float32Array(n * n);
  for (let j = 0; j < n; j++) {
    const ligne = iz[j] * nAxes;
    for (let i = 0; i < n; i++) {
      const o = ligne + ix[i];
      h[j * n + i] = hauteurCase(
        sol[o],
        sol[o + 1],
        sol[o + nAxes],
        sol[o + nAxes + 1],
        tx[i],
        tz[j],
      );
    }
  }
  return h;
}

/** Highest caster over each point of a plane, seen along the light. */
export interface Carte {
  large: number;
  haut: number;
  y: Float32Array;
}

/**
 * Draws a triangle: the plane's places `a`, `b`, `c` in cells, and the height at each. With `cote`, only
 * when its area has that sign.
 */
export function dessine(
  { large, haut, y }: Carte,
  ax: number,
  az: number,
  ay: number,
  bx: number,
  bz: number,
  by: number,
  cx: number,
  cz: number,
  cy: number,
  cote = 0,
): void {
  const aire = (bx - ax) * (cz - az) - (cx - ax) * (bz - az);
  if (aire === 0 || aire * cote < 0) return;
  const i0 = Math.max(0, Math.ceil(Math.min(ax, bx, cx)));
  const i1 = Math.min(large - 1, Math.floor(Math.max(ax, bx, cx)));
  const j0 = Math.max(0, Math.ceil(Math.min(az, bz, cz)));
  const j1 = Math.min(haut - 1, Math.floor(Math.max(az, bz, cz)));
  if (i0 > i1 || j0 > j1) return;
  // Shares of b and c at a cell, and how they change along x and z.
  const bi = (cz - az) / aire;
  const bj = (ax - cx) / aire;
  const ci = (az - bz) / aire;
  const cj = (bx - ax) / aire;
  const dby = by - ay;
  const dcy = cy - ay;
  let b0 = (i0 - ax) * bi + (j0 - az) * bj;
  let c0 = (i0 - ax) * ci + (j0 - az) * cj;
  for (let j = j0; j <= j1; j++, b0 += bj, c0 += cj) {
    let b = b0;
    let c = c0;
    for (let o = j * large + i0, fin = o + i1 - i0; o <= fin; o++, b += bi, c += ci) {
      if (b < 0 || c < 0 || b + c > 1) continue;
      const h = ay + dby * b + dcy * c;
      if (h > y[o]) y[o] = h;
    }
  }
}

/** Where the light falls on the plane, and where the map of it begins. */
interface Projection {
  sx: number;
  sz: number;
  xa: number;
  za: number;
  cellule: number;
}

/** Draws caster k. `plan` takes its corners, seen along the light: place, height, place. */
function dessineCasteur(
  { formes, coins, spheres }: Casteurs,
  k: number,
  carte: Carte,
  plan: Float64Array,
  { sx, sz, xa, za, cellule }: Projection,
): void {
  const debut = spheres[k + 4];
  const { coins: forme, faces } = formes[spheres[k + 5]];
  const cote = spheres[k + 6];
  for (let i = 0; i < forme.length; i += 3) {
    const h = coins[debut + i + 1];
    plan[i] = (coins[debut + i] - h * sx - xa) / cellule;
    plan[i + 1] = h;
    plan[i + 2] = (coins[debut + i + 2] - h * sz - za) / cellule;
  }
  for (let t = 0; t < faces.length; t += 3) {
    const a = 3 * faces[t];
    const b = 3 * faces[t + 1];
    const c = 3 * faces[t + 2];
    dessine(
      carte,
      plan[a],
      plan[a + 2],
      plan[a + 1],
      plan[b],
      plan[b + 2],
      plan[b + 1],
      plan[c],
      plan[c + 2],
      plan[c + 1],
      cote,
    );
  }
}

/** Texels that are baked together: their casters fit the processor's memory. */
const BLOC = 256;

/** How many of `regards` reach each texel past the casters. `sol` holds the texels' heights. */
export function compteVus(
  casteurs: Casteurs,
  sol: Float32Array,
  n: number,
  x0: number,
  z0: number,
  regards: readonly Regard[],
  { pas, cellule, biais }: { pas: number; cellule: number; biais: number },
): Uint8Array {
  const vus = new Uint8Array(n * n);
  const carte: Carte = { large: 0, haut: 0, y: new Float32Array(0) };
  const { formes, spheres } = casteurs;
  const plan = new Float64Array(Math.max(0, ...formes.map((f) => f.coins.length)));
  const bloc = Math.min(n, BLOC);
  const colonnes = new Float64Array(bloc);
  for (let bj = 0; bj < n; bj += bloc) {
    for (let bi = 0; bi < n; bi += bloc) {
      const fi = Math.min(n, bi + bloc);
      const fj = Math.min(n, bj + bloc);
      let bas = Infinity;
      let haut = -Infinity;
      for (let j = bj; j < fj; j++) {
        for (let i = bi; i < fi; i++) {
          const h = sol[j * n + i];
          if (h < bas) bas = h;
          if (h > haut) haut = h;
        }
      }
      // Directions in which nothing stands.
      let libres = 0;
      for (const { x, y, z, jx, jz } of regards) {
        const sx = x / y;
        const sz = z / y;
        // The plane's part that the block asks about.
        const etendue = (m0: number, m1: number, s: number) => [
          m0 - Math.max(bas * s, haut * s) - cellule,
          m1 - Math.min(bas * s, haut * s) + cellule,
        ];
        const [xa, xb] = etendue(x0 + bi * pas, x0 + fi * pas, sx);
        const [za, zb] = etendue(z0 + bj * pas, z0 + fj * pas, sz);
        carte.large = Math.ceil((xb - xa) / cellule) + 1;
        carte.haut = Math.ceil((zb - za) / cellule) + 1;
        const taille = carte.large * carte.haut;
        if (carte.y.length < taille) carte.y = new Float32Array(taille);
        let seul = true;
        for (let k = 0; k < spheres.length; k += PAR_CASTEUR) {
          const r = spheres[k + 3];
          const cy = spheres[k + 1];
          // Below the block's ground it can hide nothing.
          if (cy + r < bas) continue;
          const rx = r * (1 + Math.abs(sx));
          const rz = r * (1 + Math.abs(sz));
          const cx = spheres[k] - cy * sx;
          const cz = spheres[k + 2] - cy * sz;
          if (cx + rx < xa || cx - rx > xb || cz + rz < za || cz - rz > zb) continue;
          if (seul) carte.y.fill(-1e9, 0, taille);
          seul = false;
          dessineCasteur(casteurs, k, carte, plan, { sx, sz, xa, za, cellule });
        }
        if (seul) {
          libres++;
          continue;
        }
        for (let i = bi; i < fi; i++) colonnes[i - bi] = x0 + (i + jx) * pas - xa;
        const marge = biais / y;
        for (let j = bj; j < fj; j++) {
          const wz = z0 + (j + jz) * pas - za;
          for (let i = bi; i < fi; i++) {
            const o = j * n + i;
            const h = sol[o];
            const a = ((colonnes[i - bi] - h * sx) / cellule + 0.5) | 0;
            const b = ((wz - h * sz) / cellule + 0.5) | 0;
            if (carte.y[b * carte.large + a] <= h + marge) vus[o]++;
          }
        }
      }
      for (let j = bj; j < fj; j++) {
        for (let i = bi; i < fi; i++) vus[j * n + i] += libres;
      }
    }
  }
  return vus;
}

/** A square table of the ground, its first point at the square's corner. */
export interface Table {
  v: Float32Array;
  n: number;
  pas: number;
}

/** Value of a table between its points, metres from the summit. */
function lis({ v, n, pas }: Table, x: number, z: number): number {
  const a = clampv((x + CARTE_M / 2) / pas, 0, n - 1.001);
  const b = clampv((z + CARTE_M / 2) / pas, 0, n - 1.001);
  const i = Math.floor(a);
  const o = Math.floor(b) * n + i;
  const haut = lerpv(v[o], v[o + 1], a - i);
  const bas = lerpv(v[o + n], v[o + n + 1], a - i);
  return lerpv(haut, bas, b - Math.floor(b));
}

export interface Sol {
  neige: Neige;
  /** Height from which the moon is seen past the ground. */
  horizon: Table;
  /** Share of the sky that the ground leaves open. */
  ciel: Table;
}

/** Metres of height over which the ground's own shadow softens. */
const DOUX_M = 1.5;
/** The sky is soft: it is baked in texels four times as wide, with one more on each side. */
const LARGE = 4;
const CIEL_PX = TUILE_PX / LARGE;
/** Steps of grey of the sky: with more the files are larger, not finer. */
const GRIS = 64;

/** Pixels of a tile: moonlight in red, sky in green, and no blue. */
export function cuisTuile(
  tx: number,
  tz: number,
  casteurs: Casteurs,
  sol: Sol,
  lune: { x: number; y: number; z: number },
): Uint8Array {
  const x0 = tx * TUILE_M - CARTE_M / 2;
  const z0 = tz * TUILE_M - CARTE_M / 2;
  const pas = TUILE_M / TUILE_PX;
  const h = hauteurs(sol.neige, x0, z0, TUILE_PX, pas);
  const vers = regardsLune(lune);
  const vus = compteVus(casteurs, h, TUILE_PX, x0, z0, vers, { pas, cellule: 0.15, biais: 0.05 });

  const large = pas * LARGE;
  const n = CIEL_PX + 2;
  const ciel = regardsCiel();
  const [cx, cz] = [x0 - large, z0 - large];
  const hCiel = hauteurs(sol.neige, cx, cz, n, large);
  const options = { pas: large, cellule: 0.6, biais: 0.2 };
  const ouverts = compteVus(casteurs, hCiel, n, cx, cz, ciel, options);
  const parts = Float32Array.from(ouverts, (v, k) => {
    const x = cx + ((k % n) + 0.5) * large;
    const z = cz + (Math.floor(k / n) + 0.5) * large;
    return (v / ciel.length) * lis(sol.ciel, x, z);
  });

  const px = new Uint8Array(3 * TUILE_PX * TUILE_PX);
  for (let j = 0; j < TUILE_PX; j++) {
    const z = z0 + (j + 0.5) * pas;
    const b = (j + 0.5) / LARGE + 0.5;
    const jb = Math.floor(b);
    for (let i = 0; i < TUILE_PX; i++) {
      const k = j * TUILE_PX + i;
      const clair = (h[k] - lis(sol.horizon, x0 + (i + 0.5) * pas, z)) / DOUX_M + 0.5;
      px[3 * k] = Math.round((255 * vus[k] * clampv(clair, 0, 1)) / vers.length);
      const a = (i + 0.5) / LARGE + 0.5;
      const ia = Math.floor(a);
      const o = jb * n + ia;
      const haut = lerpv(parts[o], parts[o + 1], a - ia);
      const bas = lerpv(parts[o + n], parts[o + n + 1], a - ia);
      const part = lerpv(haut, bas, b - jb);
      px[3 * k + 1] = Math.round((Math.round(part * (GRIS - 1)) * 255) / (GRIS - 1));
    }
  }
  return px;
}
