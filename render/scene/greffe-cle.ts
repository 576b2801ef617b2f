// How a shader feature hooks into a material, and how the renderer tells materials apart.
//
// A graft edits the shader text of an existing material just before it is compiled. To add one:
//
//   1. Refuse a missing material, a kind that you can't serve, and one that carries your flag
//      (a boolean of your own in `mat.userData`). Set the flag.
//   2. Call `marqueGreffe(mat, 'mon-nom')` BEFORE you replace `mat.onBeforeCompile`. Values that
//      change the shader text belong into the mark; values that feed a uniform don't.
//   3. Keep the current `mat.onBeforeCompile`, install yours: run the kept one first, then add your
//      uniforms, then edit the text at an `#include <…>` anchor, first occurrence only.
//   4. `mat.needsUpdate = true`.
//
// `greffe` does all four. Order: code put AFTER an anchor runs before that of older grafts at the
// same anchor, code put BEFORE an anchor runs after it. Names are your own, or guarded by #ifndef.
// A value tuned in play lives outside the hook (a shared uniform record, or `mat.userData`): the
// hook runs again at each compile and must find it.
//
// The terrain's material carries them all, in the order of `neige-terrain.ts`, and may use 16
// texture samplers at most. Software drawing allows 32 and hides the mistake: `npm run mesure`
// counts them.
import type { Material, WebGLProgramParametersWithUniforms, WebGLRenderer } from 'three';

/** Short, stable print of a text (FNV-1a, base 36), so that keys stay short. */
export function empreinteTexte(texte: unknown): string {
  const t = String(texte);
  let h = 0x811c9dc5;
  for (let i = 0; i < t.length; i++) h = Math.imul(h ^ t.charCodeAt(i), 0x01000193) >>> 0;
  return h.toString(36);
}

/**
 * Adds a graft's mark to the material's program key. Without it two materials whose last graft is
 * the same would share one program, and one of them would lose its other grafts without a word.
 * Call it before you replace the hook.
 */
export function marqueGreffe<M extends Material | null | undefined>(
  mat: M,
  marque: string | (() => string),
): M {
  if (!mat) return mat;
  const cle = Object.hasOwn(mat, 'customProgramCacheKey') ? mat.customProgramCacheKey : null;
  const dessous = empreinteTexte(mat.onBeforeCompile ?? '');
  mat.customProgramCacheKey = () =>
    `${cle ? cle.call(mat) : ''}|${dessous}|${typeof marque === 'function' ? marque() : marque}`;
  return mat;
}

export type Shader = WebGLProgramParametersWithUniforms;

/** Installs a graft: the older hooks run first, then `edite`. */
export function greffe(
  mat: Material,
  marque: string | (() => string),
  edite: (shader: Shader, renderer: WebGLRenderer) => void,
): void {
  marqueGreffe(mat, marque);
  const avant = mat.onBeforeCompile;
  mat.onBeforeCompile = (shader, renderer) => {
    avant.call(mat, shader, renderer);
    edite(shader, renderer);
  };
  mat.needsUpdate = true;
}

/**
 * Declares the terrain's vertex attribute `aConv` (its bumps) for a graft that reads it, unless an
 * older graft has: a name declared twice breaks the whole material.
 */
export function declConv({ vertexShader }: Shader): string {
  const ligne = 'attribute float aConv;\n';
  return vertexShader.includes(ligne) ? '' : ligne;
}
