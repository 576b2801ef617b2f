// Two ways in which the moon shows on surfaces: a thin bright edge on the side that faces it
// (riders and decor), and a sheen on every grazing edge (snow). Both work on the final colour.
import { Color, type IUniform, type Material, Vector3 } from 'three';
import { cleLumiereNeige, greffeLumiereNeige } from '../neige/neige-lumiere';
import { greffe } from '../scene/greffe-cle';

/** Warm orange of the moonlight. */
export const AMB_WARM = new Color(0xffb472);
/** Colour of the moon on edges and on snow seen at a grazing angle. */
export const MOON_RIM = AMB_WARM.clone().lerp(new Color(0xffffff), 0.35);

/** Metres from the camera between which the edge light of decor fades out. */
export const RIM_D0 = 120;
export const RIM_D1 = 420;

/** Shared by every material with an edge light; `dir` points to the light, in view space. */
export const rimU = {
  col: { value: new Color(0xe6f0ff) },
  str: { value: 0.85 },
  strD: { value: 0.55 },
  dir: { value: new Vector3(0, 0, 1) },
  d0: { value: RIM_D0 },
  d1: { value: RIM_D1 },
};

/** Formulas shared by the moon's grafts: n and v are unit vectors in view space. */
export const GLSL_LUNE = `
#ifndef LG_LUNE
#define LG_LUNE
float lgLustre(vec3 n, vec3 v, float mn, float finesse) {
  return max(mn, pow(1.0 - clamp(dot(n, v), 0.0, 1.0), finesse));
}
float lgContreJour(vec3 n, vec3 v, vec3 dir) {
  return pow(1.0 - clamp(dot(n, v), 0.0, 1.0), 2.2) * clamp(dot(n, dir), 0.0, 1.0);
}
#endif
`;

/** Share of moon and sky light that reaches the fragment; baked shadows lower it when present. */
export const GLSL_LUMIERE_OMBRE = `
#ifndef OT_LUM
#define OT_LUM
float gOtLum = 1.0;
#endif
`;

const FIN = '#include <dithering_fragment>';

export function estEclairee(mat: Material | null | undefined): mat is Material {
  return (
    !!mat &&
    (mat.type.startsWith('MeshStandard') ||
      mat.type.startsWith('MeshPhysical') ||
      mat.type === 'MeshLambertMaterial')
  );
}

/** Puts the moon's edge light on a material, once. Decor loses it with distance, riders don't. */
export function greffeContreJour(
  mat: Material | null | undefined,
  decor: boolean,
  U: typeof rimU,
): void {
  if (!estEclairee(mat) || mat.userData._rimLune) return;
  mat.userData._rimLune = true;
  greffe(mat, decor ? 'cjD' : 'cjL', (shader) => {
    shader.uniforms.uCjCol = U.col;
    shader.uniforms.uCjStr = decor ? U.strD : U.str;
    shader.uniforms.uCjDir = U.dir;
    let tete = `${GLSL_LUNE}uniform vec3 uCjCol;\nuniform float uCjStr;\nuniform vec3 uCjDir;\n`;
    let garde = 'uCjStr > 0.001';
    let fondu = '1.0';
    if (decor) {
      shader.uniforms.uCjD0 = U.d0;
      shader.uniforms.uCjD1 = U.d1;
      tete += 'uniform float uCjD0;\nuniform float uCjD1;\nvarying float vCjLoin;\n';
      garde += ' && vCjLoin < uCjD1';
      fondu = '(1.0 - smoothstep(uCjD0, uCjD1, vCjLoin))';
      shader.vertexShader = `varying float vCjLoin;\n${shader.vertexShader.replace(
        '#include <project_vertex>',
        '#include <project_vertex>\n  vCjLoin = -mvPosition.z;',
      )}`;
    }
    shader.fragmentShader = `${tete}${shader.fragmentShader.replace(
      FIN,
      `if (${garde}) {
    float cjBord = lgContreJour(normalize(normal), normalize(vViewPosition), uCjDir);
    gl_FragColor.rgb += uCjCol * cjBord * uCjStr * ${fondu};
  }
  ${FIN}`,
    )}`;
  });
}

/**
 * Puts the moon sheen on a surface, once. `plancher` is the share that it keeps when it faces
 * the camera; the higher `finesse`, the nearer to the edge the sheen stays.
 */
export function greffeLustre(
  mat: Material | null | undefined,
  strength: number,
  plancher: number | undefined,
  rimCol: Color,
  finesse = 2.4,
): void {
  if (!estEclairee(mat) || mat.userData.moonSheen) return;
  const u = mat.userData;
  u.moonSheen = true;
  u.moonSheenVal = strength;
  u.moonSheenMin = Number(plancher) || 0;
  const marque = () => `sheen${u.moonSheenMin.toFixed(2)}:${finesse}${cleLumiereNeige(mat)}`;
  greffe(mat, marque, (shader) => {
    shader.uniforms.uRimCol = { value: rimCol };
    shader.uniforms.uRimStr = { value: u.moonSheenVal };
    shader.uniforms.uRimMin = { value: u.moonSheenMin };
    u.moonSheenU = shader.uniforms satisfies Record<string, IUniform>;
    shader.fragmentShader = `${GLSL_LUNE}${GLSL_LUMIERE_OMBRE}uniform vec3 uRimCol;
uniform float uRimStr;
uniform float uRimMin;
${shader.fragmentShader.replace(
  FIN,
  `{
    float rim = lgLustre(normalize(normal), normalize(vViewPosition), uRimMin, ${finesse.toFixed(2)});
    gl_FragColor.rgb += uRimCol*rim*uRimStr*gOtLum;
  }
  ${FIN}`,
)}`;
    greffeLumiereNeige(mat, shader);
  });
}
