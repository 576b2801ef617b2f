// How the ground swells or sinks over tens of metres. Ridges, knolls and combes show by it from
// afar, where the light on their slopes alone would leave one even white.
import { BufferAttribute, type BufferGeometry } from 'three';
import { clampv } from '../../commun/calcul';
import { OM_N, omLit, omSolGrille } from './horizon-lune';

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

/** The terrain's vertex attribute `aGalbe`; 0 beyond the slopes. */
export function galbeSol(geo: BufferGeometry): BufferAttribute {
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
