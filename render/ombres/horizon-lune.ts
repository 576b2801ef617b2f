// Which points of the mountain see the moon. The terrain casts nothing into the live shadow map,
// so ridges would leave the hollows behind them lit: one grid, built once, holds for each place
// the height from which the moon is seen. It answers for the ground itself and for objects,
// whose shadow would otherwise show on the lit side of the ridge that hides them.

import type { Material } from 'three';
import { lerpv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { etatJeu } from '../../etat/etat-jeu';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { bilineaire } from '../../terrain/hauteurs/echantillon';
import { hU } from '../../terrain/hauteurs/elevation';
import { moonDir } from '../ciel/lumiere-nuit';
import { greffe } from '../scene/greffe-cle';
import { GLSL_LUMIERE_LUNE } from './lumiere-lune';

/** Points along it. */
export let OM_N = 768;
/** The grid reaches 2,500 m beyond the play square on each side. */
export const OM_E0 = -0.25;
export const OM_E1 = 1.25;

export const reglages = {
  /** Objects hidden from the moon by the ground cast no shadow. */
  ENABLE_OMBRE_MASQUEE: true,
  /** The ground shades itself. */
  ENABLE_OMBRE_SOL: true,
  /** Share of direct moonlight left in the ground's own shadow. */
  OMBRE_SOL_FORCE: 0,
};

/** Seen from any height. */
const TOUJOURS = -1e9;

let _omH: Float32Array | null = null;

function solEn(u: number, v: number): number {
  const dedans = u > 0.002 && u < 0.998 && v > 0.002 && v < 0.998;
  const y = dedans ? hU(u, v) : hDessine(u, v);
  return Number.isFinite(y) ? y : 0;
}

let _omG: Float32Array | null = null;

/** Milliseconds that the grid took: to read the ground, then to find the horizons. */
export const omMs = { sol: 0, balayage: 0 };

function chronometre<T>(cle: keyof typeof omMs, fait: () => T): T {
  const debut = performance.now();
  const resultat = fait();
  omMs[cle] = Math.round(performance.now() - debut);
  return resultat;
}

/** Ground heights at the grid's points, read once. */
export function omSolGrille(): Float32Array {
  _omG ??= chronometre('sol', () => grilleSol(OM_N));
  return _omG;
}

/** For authors: builds the grid anew with `n` points along it. */
export function omRefait(n: number): void {
  OM_N = n;
  _omG = _omH = null;
  omGrille();
}

function grilleSol(n: number): Float32Array {
  const sol = new Float32Array(n * n);
  const pas = (OM_E1 - OM_E0) / (n - 1);
  for (let j = 0; j < n; j++)
    for (let i = 0; i < n; i++) sol[j * n + i] = solEn(OM_E0 + i * pas, OM_E0 + j * pas);
  return sol;
}

/**
 * Heights from which the moon is seen over the ground `sol` (n x n cells of `carreau` metres),
 * with the moon at (x, y, z). Each cell asks its neighbour towards the moon, already known.
 */
export function balayeHorizon(
  sol: Float32Array,
  n: number,
  carreau: number,
  lune: { x: number; y: number; z: number },
): Float32Array {
  const plat = Math.hypot(lune.x, lune.z) || 1;
  const parLignes = Math.abs(lune.z) >= Math.abs(lune.x);
  // `long` runs towards the moon line by line, `large` along a line.
  const long = (parLignes ? lune.z : lune.x) / plat;
  const large = (parLignes ? lune.x : lune.z) / plat;
  const pasLong = parLignes ? n : 1;
  const pasLarge = parLignes ? 1 : n;
  const sens = long > 0 ? 1 : -1;
  const derive = large / Math.abs(long);
  const chute = ((lune.y / plat) * carreau) / Math.abs(long);
  const h = new Float32Array(n * n).fill(TOUJOURS);
  for (let k = 1; k < n; k++) {
    const ligne = sens > 0 ? n - 1 - k : k;
    const base = (ligne + sens) * pasLong;
    for (let i = 0; i < n; i++) {
      const x = i + derive;
      if (x < 0 || x > n - 1) continue;
      const a = Math.floor(x);
      const ia = base + a * pasLarge;
      const ib = base + Math.min(n - 1, a + 1) * pasLarge;
      const terre = lerpv(sol[ia], sol[ib], x - a);
      // The higher of two horizons: a mean would let the moon through a ridge.
      h[ligne * pasLong + i * pasLarge] = Math.max(terre, h[ia], h[ib]) - chute;
    }
  }
  return h;
}

/** Builds the grid, once. Call it when the ground is final: later changes don't reach it. */
export function omGrille(): Float32Array {
  const sol = omSolGrille();
  _omH ??= chronometre('balayage', () => balayeHorizon(sol, OM_N, omCarreau(), moonDir));
  return _omH;
}

/** Metres from one point of the grid to the next. */
export const omCarreau = (): number => ((OM_E1 - OM_E0) * worldMeters) / (OM_N - 1);

/** Line of the grid nearest to a share of the map. */
export const omRang = (t: number): number =>
  Math.round(((t - OM_E0) / (OM_E1 - OM_E0)) * (OM_N - 1));

/** Reads a table of the grid between its points. */
export function omLit(table: Float32Array, u: number, v: number): number {
  const pos = (t: number) => ((t - OM_E0) / (OM_E1 - OM_E0)) * (OM_N - 1);
  return bilineaire(table, OM_N, pos(u), pos(v));
}

function horsGrille(u: number, v: number): boolean {
  return u < OM_E0 || u > OM_E1 || v < OM_E0 || v > OM_E1;
}

/** Height above `minE` from which the moon is seen at a map point. */
export function horizonLune(u: number, v: number): number {
  if (!reglages.ENABLE_OMBRE_SOL || horsGrille(u, v)) return TOUJOURS;
  return omLit(omGrille(), u, v);
}

/** Does the top of an object at this world point see the moon? */
export function voitLaLune(wx: number, wy: number, wz: number): boolean {
  const u = enCarte(wx);
  const v = enCarte(wz);
  if (!reglages.ENABLE_OMBRE_MASQUEE || horsGrille(u, v)) return true;
  return wy + 0.5 >= omLit(omGrille(), u, v);
}

/** The same for what lights the mountain now: by day all of them see the sun. */
export function omEclaire(wx: number, wy: number, wz: number): boolean {
  return etatJeu.ENABLE_MODE_JOUR || voitLaLune(wx, wy, wz);
}

const uForce = { value: 0 };

/** Switches the ground's own shadow on or off at once. */
export function setOmbreSol(on: boolean): void {
  uForce.value = on ? reglages.OMBRE_SOL_FORCE : 1;
}

/**
 * Takes the direct moonlight from snow that the ground hides from the moon. Hooks in before
 * the lights; reads the vertex attribute `aLune`.
 */
export function applyOmbreSol(mat: Material): void {
  if (!(mat as { isMeshStandardMaterial?: boolean }).isMeshStandardMaterial) return;
  if (mat.userData.ombreSol) return;
  mat.userData.ombreSol = true;
  setOmbreSol(reglages.ENABLE_OMBRE_SOL);
  greffe(mat, 'omSol', (shader) => {
    shader.uniforms.uOmSolF = uForce;
    shader.vertexShader = `attribute float aLune;
varying float vLuneW;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  // On the ranges around, whose cells are wide, its edge would show as pale stains.
  vLuneW = mix(aLune, 1.0, smoothstep(2500.0, 3100.0, length(position.xz)));`,
)}`;
    shader.fragmentShader = `${GLSL_LUMIERE_LUNE}uniform float uOmSolF;
varying float vLuneW;
${shader.fragmentShader.replace(
  '#include <lights_fragment_begin>',
  `gLuneSol = mix(uOmSolF, 1.0, clamp(vLuneW, 0.0, 1.0));
  #include <lights_fragment_begin>`,
)}`;
  });
}
