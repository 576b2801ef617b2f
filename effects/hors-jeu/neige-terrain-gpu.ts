// The drawn snow as a graphics card reads it: heights of the terrain's nodes, with one more row that
// holds the place of each axis, the same along x and z.

import { type GrilleSol, grilleSol } from '../../terrain/dessin/sol-dessine';
import { minE } from '../../terrain/hauteurs/elevation';

export interface SolNeige {
  /** Nodes along a side. */
  n: number;
  /** `n` floats a row, n + 1 rows. */
  hauteurs: Float32Array<ArrayBuffer>;
  /** Where axes lie evenly: place of the first, step, number of the first and of the last. */
  axe: [number, number, number, number];
}

/** Two steps that differ by less are the same, in metres. */
const EGAL = 0.002;

/** The middle of the mountain is an even grid: there a cell is found without a search. */
function partieReguliere(x: ArrayLike<number>): SolNeige['axe'] {
  const pas = Array.from({ length: x.length - 1 }, (_, k) => x[k + 1] - x[k]);
  const court = Math.min(...pas);
  const regulier = (p: number): boolean => Math.abs(p - court) < EGAL;
  const premier = pas.findIndex(regulier);
  const dernier = pas.findLastIndex(regulier) + 1;
  return [x[premier], (x[dernier] - x[premier]) / (dernier - premier), premier, dernier];
}

export function solNeige({ n, x, h }: GrilleSol = grilleSol(), bas = minE): SolNeige {
  const hauteurs = new Float32Array(n * (n + 1));
  for (let k = 0; k < n * n; k++) hauteurs[k] = h[k] - bas;
  hauteurs.set(x, n * n);
  return { n, hauteurs, axe: partieReguliere(x) };
}

/** `solNeige(vec2 p)`: height of the drawn snow at a place in metres from the summit. */
export const GLSL_SOL_NEIGE = `
uniform highp sampler2D uTerrainNeige;
uniform vec4 uTerrainAxe;
float texelNeige(int i, int j) { return texelFetch(uTerrainNeige, ivec2(i, j), 0).r; }
int celluleNeige(float w, int n) {
  int bas = 0;
  if (w >= uTerrainAxe.x && w < uTerrainAxe.x + (uTerrainAxe.w - uTerrainAxe.z) * uTerrainAxe.y) {
    bas = int((w - uTerrainAxe.x) / uTerrainAxe.y + uTerrainAxe.z);
  } else {
    int haut = n - 1;
    for (int k = 0; k < 13; k++) {
      int milieu = (bas + haut) / 2;
      if (texelNeige(milieu, n) <= w) bas = milieu; else haut = milieu;
    }
  }
  return clamp(bas, 0, n - 2);
}
float solNeige(vec2 p) {
  int n = textureSize(uTerrainNeige, 0).x;
  int i = celluleNeige(p.x, n);
  int j = celluleNeige(p.y, n);
  vec2 a = vec2(texelNeige(i, n), texelNeige(j, n));
  vec2 t = clamp((p - a) / (vec2(texelNeige(i + 1, n), texelNeige(j + 1, n)) - a), 0.0, 1.0);
  float h10 = texelNeige(i + 1, j);
  float h01 = texelNeige(i, j + 1);
  if (t.x + t.y <= 1.0) {
    float h00 = texelNeige(i, j);
    return h00 + (h10 - h00) * t.x + (h01 - h00) * t.y;
  }
  float h11 = texelNeige(i + 1, j + 1);
  return h11 + (h01 - h11) * (1.0 - t.x) + (h10 - h11) * (1.0 - t.y);
}`;

/** The same for a computing pass, with the slopes along x and z; `sol` is the texture, `r.axe` its axis. */
export const WGSL_SOL_NEIGE = `
fn texelNeige(i: u32, j: u32) -> f32 { return textureLoad(sol, vec2u(i, j), 0).r; }
fn celluleNeige(w: f32, n: u32) -> u32 {
  var bas = 0u;
  if (w >= r.axe.x && w < r.axe.x + (r.axe.w - r.axe.z) * r.axe.y) {
    bas = u32((w - r.axe.x) / r.axe.y + r.axe.z);
  } else {
    var haut = n - 1u;
    for (var k = 0; k < 13; k++) {
      let milieu = (bas + haut) / 2u;
      if (texelNeige(milieu, n) <= w) { bas = milieu; } else { haut = milieu; }
    }
  }
  return min(bas, n - 2u);
}
fn solNeige(p: vec2f) -> vec3f {
  let n = textureDimensions(sol).x;
  let i = celluleNeige(p.x, n);
  let j = celluleNeige(p.y, n);
  let a = vec2f(texelNeige(i, n), texelNeige(j, n));
  let cote = vec2f(texelNeige(i + 1u, n), texelNeige(j + 1u, n)) - a;
  let t = clamp((p - a) / cote, vec2f(0.0), vec2f(1.0));
  let h10 = texelNeige(i + 1u, j);
  let h01 = texelNeige(i, j + 1u);
  if (t.x + t.y <= 1.0) {
    let h00 = texelNeige(i, j);
    let d = vec2f(h10, h01) - h00;
    return vec3f(h00 + dot(d, t), d / cote);
  }
  let h11 = texelNeige(i + 1u, j + 1u);
  let d = h11 - vec2f(h01, h10);
  return vec3f(h11 - dot(d, 1.0 - t), d / cote);
}`;
