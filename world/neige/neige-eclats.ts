// The snow sparkles: short flashes at fixed places, so that they stay on the surface as one rides
// past. They are computed for each pixel from a grid in metres; only a clock and a switch move.
import type { Material } from 'three';
import { etatLuge } from '../../etat/etat-luge';
import { positionMonde } from '../../render/ombres-cuites/ombre-coordonnees';
import { greffe, type Shader } from '../../render/scene/greffe-cle';
import { GLSL_DAMEE } from './neige-grain';

export const reglages = {
  ENABLE_SNOW_SPARKLE: true,
  ENABLE_PAILLETTES_OBJETS: true,
  ENABLE_PAILLETTES_ARBRES: true,
};

/** Shared by every material that sparkles. */
export const sparkU = {
  t: { value: 0 },
  on: { value: 0 },
  str: { value: 0.4 },
};

const COMMUN = `
#ifndef DECL_SPARK
#define DECL_SPARK
uniform float uSparkTime;
uniform float uSparkOn;
uniform float uSparkStr;
float sparkHash(vec2 c) {
  vec3 p = fract(vec3(c.xyx) * 0.1031);
  p += dot(p, p.yzx + 33.33);
  return fract((p.x + p.y) * p.z);
}
// p: place on the surface in metres; part: share of the crystals that ever flash.
float sparkEclat(vec2 p, float part, vec3 oeil) {
  mat2 parPixel = mat2(dFdx(p), dFdy(p));
  float aire = abs(determinant(parPixel));
  if (aire < 1e-9) return 0.0;
  // Crystals are one pixel large at any distance; their grid coarsens so that they stay apart.
  float maille = exp2(ceil(log2(6.0 * sqrt(aire))));
  vec2 c = floor(p / maille);
  float h = sparkHash(c);
  if (h > part) return 0.0;
  float h2 = sparkHash(c + 71.7);
  float h3 = sparkHash(c + 13.1);
  vec2 ecart = inverse(parPixel) * (p - (c + 0.2 + 0.6 * vec2(h2, h3)) * maille);
  // It flashes by itself, and whenever the eye passes its mirror.
  float phase = uSparkTime * (0.7 + 2.3 * h2) + 25.0 * dot(oeil, vec3(h3, h2, 1.0 - h3)) + 40.0 * h;
  return pow(max(sin(phase), 0.0), 24.0) * (0.35 + 0.65 * h3 * h3) * exp(-2.6 * dot(ecart, ecart));
}
#endif
`;

/** Without a card, where nothing casts live shadows, nobody waits for flashes of that size. */
const SI_CARTE = '#if NUM_DIR_LIGHT_SHADOWS > 0\n';

function brille(shader: Shader, si: string, tete: string, eclat: string): void {
  shader.uniforms.uSparkTime = sparkU.t;
  shader.uniforms.uSparkOn = sparkU.on;
  shader.uniforms.uSparkStr = sparkU.str;
  shader.vertexShader = `varying vec3 vSpark;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
${si}${positionMonde('sparkMonde')}  vSpark = sparkMonde.xyz;
#endif`,
)}`;
  shader.fragmentShader = `${COMMUN}${tete}varying vec3 vSpark;
${shader.fragmentShader.replace(
  '#include <dithering_fragment>',
  `${si}  // Far away it would look like stars behind the mountain.
  vec3 sparkOeil = vSpark - cameraPosition;
  float sparkLoin = length(sparkOeil);
  float sparkPres = 1.0 - smoothstep(20.0, 160.0, sparkLoin);
  gl_FragColor.rgb += vec3(0.85, 0.93, 1.0) * uSparkOn * uSparkStr * sparkPres
    * ${eclat.replace('OEIL', 'sparkOeil / sparkLoin')};
#endif
  #include <dithering_fragment>`,
)}`;
}

/** Lets the terrain sparkle, more where it is groomed. Once, on the terrain's snow. */
export function applySnowSparkle(mat: Material): void {
  greffe(mat, 'paillettes', (shader) =>
    brille(shader, '#if 1\n', GLSL_DAMEE, 'sparkEclat(vSpark.xz, mix(0.6, 1.0, gDamee), OEIL)'),
  );
}

/**
 * Lets snow on an object sparkle, once. `vol` for trees and other tall things, whose flanks the
 * flat grid would miss; `part` is GLSL for the share of the fragment that is snow.
 */
export function applySnowSparkleObjet(
  mat: Material | null | undefined,
  vol = false,
  part = '1.0',
): void {
  const { ENABLE_PAILLETTES_OBJETS, ENABLE_PAILLETTES_ARBRES } = reglages;
  if (!ENABLE_PAILLETTES_OBJETS || (vol && !ENABLE_PAILLETTES_ARBRES)) return;
  if (!mat || mat.userData.__sparkObj) return;
  mat.userData.__sparkObj = true;
  const place = vol ? 'vSpark.xy + vec2(0.7, 0.3) * vSpark.z' : 'vSpark.xz';
  greffe(mat, `spkObj${vol ? 3 : ''}${part}`, (shader) =>
    brille(shader, SI_CARTE, '', `sparkEclat(${place}, 0.6 * ${part}, OEIL)`),
  );
}

/** Each image. Snow sparkles from the moment the sled has moved. */
export function updateSnowSparkle(): void {
  const on = reglages.ENABLE_SNOW_SPARKLE && etatLuge.started;
  sparkU.on.value = on ? 1 : 0;
  if (on) sparkU.t.value = performance.now() / 1000;
}
