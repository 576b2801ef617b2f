// The snow sparkles: short flashes at fixed places, so that they stay on the surface as one rides
// past. They are computed for each pixel from a grid in metres; only a clock and a switch move.
import type { Material } from 'three';
import { positionMonde } from '../../render/ombres-cuites/ombre-coordonnees';
import { etatLuge } from '../../ride/glisse/etat-luge';
import { greffe, type Shader } from './greffe-cle';
import { GLSL_DAMEE } from './neige-grain';

export const reglages = {
  ENABLE_SNOW_SPARKLE: true,
  ENABLE_PAILLETTES_OBJETS: true,
  ENABLE_PAILLETTES_ARBRES: true,
};

/** Grid cells per metre, and radius of a flash in cells. */
const SPARKLE_FREQ = 2.5;
const SPARKLE_RAY = 0.16;
/** Groomed snow: twice as many, half as large. */
const RACINE_2 = Math.SQRT2.toFixed(5);

/** Shared by every material that sparkles. */
export const _sparkU = {
  t: { value: 0 },
  on: { value: 0 },
  str: { value: 0.9 },
};

const COMMUN = `
#ifndef DECL_SPARK
#define DECL_SPARK
uniform float uSparkTime;
uniform float uSparkOn;
uniform float uSparkStr;
// h, h2: two draws of the cell; f: place in it, from its centre.
float sparkEclat(float h, float h2, float f, float rayon) {
  if (h < 0.82) return 0.0;
  float bref = pow(max(sin(uSparkTime * (0.7 + 2.3 * h2) + h * 6.2831), 0.0), 40.0);
  return bref * (1.0 - smoothstep(0.0, rayon, f));
}
float sparkPlan(vec2 p, float rayon) {
  vec2 c = floor(p);
  float h = fract(sin(dot(c, vec2(41.3, 289.1))) * 43758.5453);
  float h2 = fract(sin(dot(c, vec2(93.9, 17.7))) * 24634.6345);
  return sparkEclat(h, h2, length(p - c - 0.5), rayon);
}
float sparkVolume(vec3 p, float rayon) {
  vec3 c = floor(p);
  float h = fract(sin(dot(c, vec3(41.3, 289.1, 113.7))) * 43758.5453);
  float h2 = fract(sin(dot(c, vec3(93.9, 17.7, 57.3))) * 24634.6345);
  return sparkEclat(h, h2, length(p - c - 0.5), rayon);
}
#endif
`;

function brille(shader: Shader, tete: string, eclat: string): void {
  shader.uniforms.uSparkTime = _sparkU.t;
  shader.uniforms.uSparkOn = _sparkU.on;
  shader.uniforms.uSparkStr = _sparkU.str;
  shader.vertexShader = `varying vec3 vSpark;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>${positionMonde('sparkMonde')}  vSpark = sparkMonde.xyz;`,
)}`;
  shader.fragmentShader = `${COMMUN}${tete}varying vec3 vSpark;
${shader.fragmentShader.replace(
  '#include <dithering_fragment>',
  `// Farther away a flash is smaller than a pixel and looks like a star behind the mountain.
  float sparkPres = 1.0 - smoothstep(60.0, 260.0, distance(vSpark, cameraPosition));
  if (uSparkOn * sparkPres > 0.0) {
    gl_FragColor.rgb += vec3(0.85, 0.93, 1.0) * uSparkStr * sparkPres * ${eclat};
  }
  #include <dithering_fragment>`,
)}`;
}

const POUDRE = `sparkPlan(vSpark.xz * ${SPARKLE_FREQ}, ${SPARKLE_RAY})`;

/** Lets the terrain sparkle, finer where it is groomed. Once, on the terrain's snow. */
export function applySnowSparkle(mat: Material): void {
  greffe(mat, 'paillettes', (shader) =>
    brille(
      shader,
      GLSL_DAMEE,
      `mix(${POUDRE}, gDamee > 0.002
      ? sparkPlan(vSpark.xz * ${SPARKLE_FREQ} * ${RACINE_2}, ${SPARKLE_RAY} / ${RACINE_2}) : 0.0, gDamee)`,
    ),
  );
}

/**
 * Lets snow on an object sparkle, once. `vol` for trees and other tall things, whose flanks would
 * show streaks on the flat grid.
 */
export function applySnowSparkleObjet(mat: Material | null | undefined, vol = false): void {
  if (!mat || mat.userData.__sparkObj || !reglages.ENABLE_PAILLETTES_OBJETS) return;
  mat.userData.__sparkObj = true;
  const eclat = vol ? `sparkVolume(vSpark * ${SPARKLE_FREQ}, ${SPARKLE_RAY})` : POUDRE;
  greffe(mat, vol ? 'spkObj3' : 'spkObj', (shader) => brille(shader, '', eclat));
}

/** Each image. Snow sparkles from the moment the sled has moved. */
export function updateSnowSparkle(): void {
  const on = reglages.ENABLE_SNOW_SPARKLE && etatLuge.started;
  _sparkU.on.value = on ? 1 : 0;
  if (on) _sparkU.t.value = performance.now() / 1000;
}
