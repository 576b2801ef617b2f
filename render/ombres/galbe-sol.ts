// How the ground swells or sinks over tens of metres. Ridges, knolls and combes show by it from
// afar, where the light on their slopes alone would leave one even white. What stands up before whoever
// rides down is known, too: by day it is shaded.
import { BufferAttribute, type BufferGeometry } from 'three';
import { clampv } from '../../commun/calcul';
import { OM_N, omCarreau, omLit, omRang, omSolGrille } from './horizon-lune';

/** Half the width in grid cells (9.8 m) of the ground around, and the height that counts full. */
const ECHELLES = [
  { rayon: 4, plein: 2.2 },
  { rayon: 13, plein: 9 },
];

/** Means over 2r + 1 points along lines `pas` apart; the ends repeat. */
function lisse(t: Float32Array, n: number, r: number, pas: number, ligne: number): Float32Array {
  const sortie = new Float32Array(t.length);
  for (let l = 0; l < n; l++) {
    const o = l * ligne;
    const en = (i: number) => t[o + clampv(i, 0, n - 1) * pas];
    let somme = 0;
    for (let i = -r; i <= r; i++) somme += en(i);
    for (let i = 0; i < n; i++) {
      sortie[o + i * pas] = somme / (2 * r + 1);
      somme += en(i + r + 1) - en(i - r);
    }
  }
  return sortie;
}

/** -1 in the depth of a hollow, 1 on top of a ridge, 0 on even ground however steep. */
export function galbe(sol: Float32Array, n: number): Float32Array {
  const g = new Float32Array(sol.length);
  for (const { rayon, plein } of ECHELLES) {
    const autour = lisse(lisse(sol, n, rayon, 1, n), n, rayon, n, 1);
    for (let k = 0; k < g.length; k++) {
      g[k] += clampv((sol[k] - autour[k]) / plein, -1, 1) / ECHELLES.length;
    }
  }
  return g;
}

/** How the ground swells or sinks at the terrain's corners; 0 beyond the slopes. */
function galbeSol(geo: BufferGeometry): BufferAttribute {
  const table = galbe(omSolGrille(), OM_N);
  const uv = geo.attributes.uv;
  const valeurs = new Float32Array(uv.count);
  for (let k = 0; k < uv.count; k++) {
    const u = uv.getX(k);
    const v = uv.getY(k);
    // The steep ranges around have forms enough of their own.
    const part = clampv((0.66 - Math.max(Math.abs(u - 0.5), Math.abs(v - 0.5))) / 0.14, 0, 1);
    if (part > 0) valeurs[k] = part * omLit(table, u, v);
  }
  return new BufferAttribute(valeurs, 1);
}

/** Half the width, in grid cells, of the ground whose slope a piste is said to have. */
const LARGE = 13;
let large: Float32Array = new Float32Array(0);
const pente = { x: 0, z: 0, raide: 0, part: 0 };

/** Which way the slope at large falls at a map point, and how steeply; one shared record. */
function penteLarge(u: number, v: number): typeof pente {
  pente.part = clampv((0.56 - Math.max(Math.abs(u - 0.5), Math.abs(v - 0.5))) / 0.06, 0, 1);
  if (pente.part === 0) return pente;
  if (large.length !== OM_N * OM_N) {
    large = lisse(lisse(omSolGrille(), OM_N, LARGE, 1, OM_N), OM_N, LARGE, OM_N, 1);
  }
  const k = omRang(u) + omRang(v) * OM_N;
  const x = large[k - 1] - large[k + 1];
  const z = large[k - OM_N] - large[k + OM_N];
  const chute = Math.hypot(x, z) || 1;
  pente.x = x / chute;
  pente.z = z / chute;
  pente.raide = chute / (2 * omCarreau());
  return pente;
}

/**
 * How much snow with the normal `nx`, `ny`, `nz` stands up before whoever rides down at a map point, in
 * metres per metre over the slope at large.
 */
export function contrePente(u: number, v: number, nx: number, ny: number, nz: number): number {
  const { x, z, raide, part } = penteLarge(u, v);
  return part * clampv(raide - (nx * x + nz * z) / Math.max(0.1, ny), 0, 1);
}

/**
 * The same for the terrain's corners. Each counts with the snow above it, so that a face is darkest at
 * its lip.
 */
function contrePenteSol({ attributes }: BufferGeometry): BufferAttribute {
  const { uv, position: p } = attributes;
  const n = Math.sqrt(uv.count);
  const valeurs = new Float32Array(uv.count);
  for (let k = n; k < uv.count - n; k++) {
    const { x, z, raide, part } = penteLarge(uv.getX(k), uv.getY(k));
    if (part === 0) continue;
    const i = x > 0 ? k - 1 : k + 1;
    const j = z > 0 ? k - n : k + n;
    const y = p.getY(k);
    const monte =
      (x * (y - p.getY(i))) / (p.getX(k) - p.getX(i)) +
      (z * (y - p.getY(j))) / (p.getZ(k) - p.getZ(j));
    valeurs[k] = part * clampv(raide + monte, 0, 1);
  }
  return new BufferAttribute(valeurs, 1);
}

/** Gives the terrain's corners what its snow knows of their place: `aGalbe` and `aContre`. */
export function poseFormes(geo: BufferGeometry): void {
  geo.setAttribute('aGalbe', galbeSol(geo));
  geo.setAttribute('aContre', contrePenteSol(geo));
}
