// Trees sway in the wind: the foot stays, the crown moves most, and each keeps its own time. All of
// it happens in the shader of their materials.
import { type Material, Vector2 } from 'three';
import { etatLuge } from '../../etat/etat-luge';
import { WIND_DIR } from '../../etat/vent';
import { greffe } from '../../render/scene/greffe-cle';

export const reglages = {
  ENABLE_VENT_SAPINS: true,
  /** Way of a crown in the strongest gust, as a share of the tree's height. */
  VENT_AMP: 0.09,
  /** Seconds of the slow swing. */
  VENT_PERIODE: 4.2,
};

/** Phase in radians, way of a crown, and heading; shared by all trees. */
export const ventU = {
  t: { value: 0 },
  amp: { value: 0 },
  dir: { value: new Vector2() },
};

/** Lets a tree's material sway. Its models are as high as 1. */
export function applyVentSapins(mat: Material): void {
  greffe(mat, 'vent', (shader) => {
    shader.uniforms.uVentT = ventU.t;
    shader.uniforms.uVentA = ventU.amp;
    shader.uniforms.uVentD = ventU.dir;
    shader.vertexShader = `uniform float uVentT;
uniform float uVentA;
uniform vec2 uVentD;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  vec4 ventPied = vec4(0.0, 0.0, 0.0, 1.0);
  #ifdef USE_BATCHING
    ventPied = batchingMatrix * ventPied;
  #endif
  #ifdef USE_INSTANCING
    ventPied = instanceMatrix * ventPied;
  #endif
  ventPied = modelMatrix * ventPied;
  float ventPhase = 0.37 * ventPied.x + 0.29 * ventPied.z;
  float ventHaut = clamp(transformed.y, 0.0, 2.0);
  float ventOnde = sin(uVentT + ventPhase) + 0.45 * sin(1.73 * uVentT + 2.1 * ventPhase);
  transformed.xz += uVentD * (ventOnde * uVentA * ventHaut * ventHaut);`,
)}`;
  });
}

/** Each image, in a pause too: `dt` in seconds. */
export function sapinsVentMaj(dt: number): void {
  const { ENABLE_VENT_SAPINS, VENT_AMP, VENT_PERIODE } = reglages;
  ventU.t.value += (2 * Math.PI * dt) / Math.max(0.1, VENT_PERIODE);
  ventU.amp.value = ENABLE_VENT_SAPINS ? VENT_AMP * (0.35 + 0.65 * etatLuge.windNow) : 0;
  ventU.dir.value.set(WIND_DIR.x, WIND_DIR.z);
}
