// Sastrugi: short steep ripples that the wind carves into exposed crests. Held at strength 0, and then
// no part of any program: the drifts of `neige-grain.ts` show the wind.
import { type Material, Vector2 } from 'three';
import { greffe } from '../../render/scene/greffe-cle';
import { NOISE2D_GLSL } from '../../render/scene/shaders';
import { ventU } from '../decor/sapins-vent';

export const reglages = {
  /** Metres between two ripples. */
  SAST_LEN: 1.6,
  /** Strength asked for; kept, never sent. */
  SAST_STR: 0.16,
  /** Metres from the eye over which they fade out. */
  SAST_FAR: [60, 190],
  /** Curvature of the ground (1/m) over which they appear. */
  SAST_COURB: [0.006, 0.022],
  /** Share of the exposure that facing the wind decides. */
  SAST_VENT: 0.55,
  /** 1 is a plain wave. */
  SAST_ASYM: 2.4,
  /** Noise over which they come in patches. */
  SAST_PLAQUE: [0.35, 0.72],
};

/** Shared by every material with the graft. A strength above 0 lets it into the snow's program. */
export const sastU = {
  // The wind in the trees turns, and the ripples with it.
  uSastDir: ventU.dir,
  uSastStr: { value: 0 },
  uSastLen: { value: 0 },
  uSastFar: { value: new Vector2() },
  uSastCb: { value: new Vector2() },
  uSastVent: { value: 0 },
  uSastAsym: { value: 0 },
  uSastPlq: { value: new Vector2() },
};

interface ReglageSastrugi {
  len?: number;
  force?: number;
  vent?: number;
  asym?: number;
  courb?: [number, number];
  loin?: [number, number];
  plaque?: [number, number];
}

/** Changes what is given, and reports. */
export function sastrugiRegle(o: ReglageSastrugi = {}) {
  const r = reglages;
  r.SAST_LEN = o.len ?? r.SAST_LEN;
  r.SAST_STR = o.force ?? r.SAST_STR;
  r.SAST_VENT = o.vent ?? r.SAST_VENT;
  r.SAST_ASYM = o.asym ?? r.SAST_ASYM;
  r.SAST_COURB = o.courb ?? r.SAST_COURB;
  r.SAST_FAR = o.loin ?? r.SAST_FAR;
  r.SAST_PLAQUE = o.plaque ?? r.SAST_PLAQUE;
  sastU.uSastStr.value = 0;
  sastU.uSastLen.value = r.SAST_LEN;
  sastU.uSastVent.value = r.SAST_VENT;
  sastU.uSastAsym.value = r.SAST_ASYM;
  sastU.uSastCb.value.fromArray(r.SAST_COURB);
  sastU.uSastFar.value.fromArray(r.SAST_FAR);
  sastU.uSastPlq.value.fromArray(r.SAST_PLAQUE);
  return {
    on: false,
    force: sastU.uSastStr.value,
    onde_m: r.SAST_LEN,
    asymetrie: r.SAST_ASYM,
    part_du_vent: r.SAST_VENT,
    courbure: r.SAST_COURB,
    eteints_entre_m: r.SAST_FAR,
    plaques: r.SAST_PLAQUE,
  };
}
sastrugiRegle();

const TETE = `${NOISE2D_GLSL}
uniform vec2 uSastDir;
uniform float uSastStr;
uniform float uSastLen;
uniform vec2 uSastFar;
uniform vec2 uSastCb;
uniform float uSastVent;
uniform float uSastAsym;
uniform vec2 uSastPlq;
varying vec3 vSast;
`;

const NORMALE = `{
  vec3 vent = normalize((viewMatrix * vec4(uSastDir.x, 0.0, uSastDir.y, 0.0)).xyz);
  float part = (1.0 - smoothstep(uSastFar.x, uSastFar.y, length(vViewPosition)))
    * smoothstep(uSastCb.x, uSastCb.y, vSast.z)
    * mix(1.0, 0.5 - 0.5 * dot(normal, vent), uSastVent)
    * smoothstep(uSastPlq.x, uSastPlq.y, _n2(vSast.xy * 0.055));
  float phase = dot(vSast.xy, uSastDir) * 6.2831 / uSastLen
    + dot(vSast.xy, vec2(-uSastDir.y, uSastDir.x)) * 0.26 + _n2(vSast.xy * 0.42) * 4.2;
  part *= 1.0 - smoothstep(1.6, 3.4, fwidth(phase));
  float onde = pow(0.5 + 0.5 * sin(phase), uSastAsym) * 2.0 - 1.0;
  normal = normalize(normal + vent * onde * uSastStr * part);
}`;

/** Shows the ripples on the terrain's snow, once, when they have a strength. */
export function applySastrugi(mat: Material): void {
  if (!('isMeshStandardMaterial' in mat) || mat.userData.sastrugi) return;
  if (sastU.uSastStr.value <= 0) return;
  mat.userData.sastrugi = true;
  greffe(mat, 'sastrugi', (shader) => {
    Object.assign(shader.uniforms, sastU);
    shader.vertexShader = `attribute float aCourb;\nvarying vec3 vSast;\n${shader.vertexShader.replace(
      '#include <begin_vertex>',
      '#include <begin_vertex>\n  vSast = vec3((modelMatrix * vec4(position, 1.0)).xz, aCourb);',
    )}`;
    shader.fragmentShader = `${TETE}${shader.fragmentShader.replace(
      '#include <normal_fragment_maps>',
      `#include <normal_fragment_maps>\n${NORMALE}`,
    )}`;
  });
}
