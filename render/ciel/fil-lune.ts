// Light that comes through thin snow: looking towards the moon, one sees it glow along the edges that
// stand before it. Lips of jumps, roofs and drifts have it. The terrain's crests can have it too, but
// it is off there, and the terrain's material knows nothing of it until it is switched on.
import { Color, type IUniform, type Material } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { declConv, greffe } from '../scene/greffe-cle';
import { estEclairee, MOON_RIM, rimU } from './lune-greffes';

export const reglages = {
  ENABLE_FIL_LUNE: false,
  ENABLE_ARETES_TRANSLUCIDES: true,
  /** Strength on crests and on snow objects. */
  CJ_STR_CRETE: 0.55,
  CJ_STR_OBJ: 0.42,
  /** The higher, the finer the edge, and the nearer to the moon one must look. */
  CJ_EXPO_B: 2.4,
  CJ_EXPO_T: 2.6,
};

/** Shared by every material that has it. */
export const cjU: Record<'col' | 'sc' | 'so' | 'eb' | 'et', IUniform> = {
  col: { value: new Color(MOON_RIM) },
  sc: { value: 0 },
  so: { value: reglages.CJ_STR_OBJ },
  eb: { value: reglages.CJ_EXPO_B },
  et: { value: reglages.CJ_EXPO_T },
};

const FIN = '#include <dithering_fragment>';

/** Puts the light on a snow material, once. `crete` is the terrain, which doses it by its bumps (`aConv`). */
export function applyContreJour(mat: Material | null | undefined, crete = false): void {
  if (!estEclairee(mat) || mat.userData._filLune) return;
  mat.userData._filLune = true;
  greffe(mat, crete ? 'filLuneC' : 'filLuneO', (shader) => {
    shader.uniforms.uFlCol = cjU.col;
    shader.uniforms.uFlForce = crete ? cjU.sc : cjU.so;
    shader.uniforms.uFlBord = cjU.eb;
    shader.uniforms.uFlVise = cjU.et;
    shader.uniforms.uFlDir = rimU.dir;
    if (crete) {
      shader.vertexShader = `${declConv(shader)}varying float vFlConv;\n${shader.vertexShader.replace(
        '#include <begin_vertex>',
        '#include <begin_vertex>\n  vFlConv = aConv;',
      )}`;
    }
    const dose = crete ? '(0.12 + 0.88 * smoothstep(0.22, 0.82, vFlConv))' : '1.0';
    shader.fragmentShader = `uniform vec3 uFlCol;
uniform float uFlForce;
uniform float uFlBord;
uniform float uFlVise;
uniform vec3 uFlDir;
${crete ? 'varying float vFlConv;\n' : ''}${shader.fragmentShader.replace(
  FIN,
  `if (uFlForce > 0.001) {
    vec3 flN = normalize(normal);
    vec3 flV = normalize(vViewPosition);
    float flBord = pow(1.0 - clamp(dot(flN, flV), 0.0, 1.0), uFlBord);
    float flVise = pow(max(0.0, -dot(uFlDir, flV)), uFlVise);
    float flDos = 0.30 + 0.70 * clamp(-dot(flN, uFlDir), 0.0, 1.0);
    gl_FragColor.rgb += uFlCol * uFlForce * flBord * flVise * flDos * ${dose};
  }
  ${FIN}`,
)}`;
  });
}

function pose(): void {
  const r = reglages;
  if (r.ENABLE_FIL_LUNE) applyContreJour(etatVue.snowMat, true);
  cjU.sc.value = r.ENABLE_FIL_LUNE ? r.CJ_STR_CRETE : 0;
  cjU.so.value = r.ENABLE_ARETES_TRANSLUCIDES ? r.CJ_STR_OBJ : 0;
  cjU.eb.value = r.CJ_EXPO_B;
  cjU.et.value = r.CJ_EXPO_T;
}

/** Switches the terrain's crests. The first time compiles the terrain's material anew. */
export function filLuneRegle(on: boolean) {
  reglages.ENABLE_FIL_LUNE = on;
  pose();
  const { sc, eb, et } = cjU;
  return { actif: on, force: sc.value, finesse: eb.value, visee_lune: et.value };
}

export interface ReglageContreJour {
  crete?: number;
  objets?: number;
  bord?: number;
  vise?: number;
  /** Crests alone; `on` switches crests and objects. */
  filLune?: boolean;
  on?: boolean;
}

/** Tunes it; what is off keeps its new strength for later. */
export function contreJourRegle(o: ReglageContreJour): void {
  const r = reglages;
  if (o.crete !== undefined) r.CJ_STR_CRETE = Math.max(0, o.crete);
  if (o.objets !== undefined) r.CJ_STR_OBJ = Math.max(0, o.objets);
  if (o.bord !== undefined) r.CJ_EXPO_B = Math.max(0.2, o.bord);
  if (o.vise !== undefined) r.CJ_EXPO_T = Math.max(0.2, o.vise);
  if (o.on !== undefined) r.ENABLE_FIL_LUNE = r.ENABLE_ARETES_TRANSLUCIDES = o.on;
  if (o.filLune !== undefined) r.ENABLE_FIL_LUNE = o.filLune;
  pose();
}
