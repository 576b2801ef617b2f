// Tuning of what lies over the snow: the haze of the valleys, and a rim of light on ridges seen
// against the moon. The rim is off, and the terrain's material knows nothing of it until an author
// switches it on.
import { Color, type IUniform, type Material } from 'three';
import { clampv } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import { bvU, reglages as reglagesBrume } from '../../render/ciel/brume-vallee';
import { rimU } from '../../render/ciel/lune-greffes';
import { declConv, greffe } from '../../render/scene/greffe-cle';

export const reglages = {
  ENABLE_RIM_NEIGE: false,
  /** Strength of the rim while it is on. */
  RN_STR: 0.55,
};

export const rnU: Record<'str' | 'pow' | 'arete' | 'col', IUniform> = {
  str: { value: 0 },
  /** The higher, the more one must look into the moon. */
  pow: { value: 3.2 },
  /** Share of the rim that only ridges have. */
  arete: { value: 0.55 },
  /** As displayed. */
  col: { value: new Color(1, 0.94, 0.82) },
};

const FIN = '#include <dithering_fragment>';

/** Puts the rim on the terrain's snow, once. */
export function applyRimNeige(mat: Material | null | undefined): void {
  if (!mat || mat.userData.__rimNeige) return;
  mat.userData.__rimNeige = true;
  greffe(mat, 'rimNeige', (shader) => {
    for (const [cle, u] of Object.entries(rnU)) shader.uniforms[`uRn_${cle}`] = u;
    shader.uniforms.uRn_dir = rimU.dir;
    shader.vertexShader = `${declConv(shader)}varying float vRnConv;\n${shader.vertexShader.replace(
      '#include <begin_vertex>',
      '#include <begin_vertex>\n  vRnConv = aConv;',
    )}`;
    shader.fragmentShader = `varying float vRnConv;
uniform float uRn_str;
uniform float uRn_pow;
uniform float uRn_arete;
uniform vec3 uRn_col;
uniform vec3 uRn_dir;
${shader.fragmentShader.replace(
  FIN,
  `if (uRn_str > 0.001) {
    vec3 rnV = normalize(vViewPosition);
    float rnDos = pow(max(dot(rnV, -normalize(uRn_dir)), 0.0), uRn_pow);
    float rnBord = pow(1.0 - clamp(dot(normalize(normal), rnV), 0.0, 1.0), 2.4);
    float rnArete = mix(1.0, clamp(vRnConv, 0.0, 1.0), uRn_arete);
    gl_FragColor.rgb += uRn_col * rnDos * rnBord * rnArete * uRn_str;
  }
  ${FIN}`,
)}`;
  });
}

/** Switches the rim. The first time compiles the terrain's material anew. */
export function setRimNeige(on: boolean): void {
  reglages.ENABLE_RIM_NEIGE = on;
  if (on) applyRimNeige(etatVue.snowMat);
  rnU.str.value = on ? reglages.RN_STR : 0;
}

export interface EffetsNeige {
  /** Any value puts the rim out. */
  rim?: number;
  rimArete?: number;
  /** Density of the valleys' haze, 0 to 1, and the height in metres at which it ends. */
  brume?: number;
  brumeHaut?: number;
}

/** Applies what `o` holds, and tells how things stand. */
export function effetsNeigeRegle(o: EffetsNeige = {}) {
  if (o.rim !== undefined) rnU.str.value = 0;
  if (o.rimArete !== undefined) rnU.arete.value = clampv(o.rimArete, 0, 1);
  if (o.brume !== undefined) {
    bvU.max.value = reglagesBrume.ENABLE_BRUME_VALLEE ? clampv(o.brume, 0, 1) : 0;
  }
  if (o.brumeHaut !== undefined) bvU.haut.value = Math.max(10, o.brumeHaut);
  return {
    rim: rnU.str.value,
    rim_aretes: rnU.arete.value,
    brume: bvU.max.value,
    brume_haut_m: bvU.haut.value,
  };
}
