// Wind-packed snow: soft drifts and ripples that the terrain's 9 m cells are too coarse to carry.
// They bend only the light, never the ground, and give the eye something to measure speed by.
import type { Material } from 'three';
import { greffe } from '../../render/scene/greffe-cle';

/** Length in metres of each size of drift, and the slope that it shows. */
const ONDES = [
  { long: 19, pente: 0.035 },
  { long: 5.3, pente: 0.036 },
  { long: 1.3, pente: 0.09 },
  { long: 0.4, pente: 0.09 },
];

/**
 * Groomed share of the fragment, 0 to 1. The pistes' graft sets it after `normal_fragment_maps`;
 * grafted later than the drifts, it runs before them there, and they lie down on its snow.
 */
export const GLSL_DAMEE = `
#ifndef DAMEE
#define DAMEE
float gDamee = 0.0;
#endif
`;

/** `ngBruit(vec2 p)`: smooth noise in cells of 1. */
export const GLSL_BRUIT = `
#ifndef BRUIT
#define BRUIT
vec2 ngHash(vec2 p) {
  p = fract(p * vec2(0.1031, 0.1030));
  p += dot(p, p.yx + 33.33);
  return fract((p.xx + p.yx) * p.xy) * 2.0 - 1.0;
}
// Gradient noise: its slope along x and y, and its value.
vec3 ngBruit(vec2 p) {
  vec2 i = floor(p);
  vec2 f = p - i;
  vec2 u = f * f * f * (f * (f * 6.0 - 15.0) + 10.0);
  vec2 du = 30.0 * f * f * (f * (f - 2.0) + 1.0);
  vec2 ga = ngHash(i);
  vec2 gb = ngHash(i + vec2(1.0, 0.0));
  vec2 gc = ngHash(i + vec2(0.0, 1.0));
  vec2 gd = ngHash(i + vec2(1.0, 1.0));
  float a = dot(ga, f);
  float b = dot(gb, f - vec2(1.0, 0.0));
  float c = dot(gc, f - vec2(0.0, 1.0));
  float e = dot(gd, f - vec2(1.0, 1.0));
  float k = a - b - c + e;
  float v = a + u.x * (b - a) + u.y * (c - a) + u.x * u.y * k;
  return vec3(ga + u.x * (gb - ga) + u.y * (gc - ga) + u.x * u.y * (ga - gb - gc + gd)
    + du * (u.yx * k + vec2(b, c) - a), v);
}
#endif
`;

const nombre = (x: number) => x.toFixed(5);

// A drift fades out before it gets as small as a pixel, where it would shimmer.
const SOMME = ONDES.map(
  ({ long, pente }) =>
    `  if (pixel < ${nombre(0.5 * long)}) g += ${nombre(pente)} * (1.0 - smoothstep(${nombre(0.12 * long)}, ${nombre(0.5 * long)}, pixel)) * ngPente(q * ${nombre(1 / long)});`,
).join('\n');

/**
 * Grafts the drifts on the terrain's snow, or on what lies on it; `part` is GLSL for the share of the
 * fragment that shows them. Hooks in after the normal is known.
 */
export function applyGrainNeige(mat: Material, part = '1.0'): void {
  if (mat.userData.neigeGrain) return;
  mat.userData.neigeGrain = true;
  greffe(mat, `grain${part}`, (shader) => {
    shader.vertexShader = `varying vec3 vNgMonde;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  '#include <begin_vertex>\n  vNgMonde = (modelMatrix * vec4(position, 1.0)).xyz;',
)}`;
    shader.fragmentShader = `${GLSL_DAMEE}varying vec3 vNgMonde;
${GLSL_BRUIT}// Slope of folded noise: rounded hollows between thin crests, as the wind leaves them.
vec2 ngPente(vec2 p) {
  vec3 n = ngBruit(p);
  return n.xy * (-n.z * inversesqrt(n.z * n.z + 0.004));
}
vec2 ngDerive(vec3 monde, float pixel) {
  // Drifts lie across the wind.
  vec2 q = vec2(monde.x + monde.z * 0.25, (monde.z - monde.x * 0.25) * 0.55);
  vec2 g = vec2(0.0);
${SOMME}
  return g;
}
${shader.fragmentShader.replace(
  '#include <normal_fragment_maps>',
  `#include <normal_fragment_maps>
  {
    // On a steep face the snow slides off its own drifts.
    float ngRaide = 1.0 - dot(normal, (viewMatrix * vec4(0.0, 1.0, 0.0, 0.0)).xyz);
    float ngForce = ${part} * (1.0 - 0.85 * gDamee) * (1.0 - 0.82 * smoothstep(0.03, 0.13, ngRaide));
    // From afar a snowfield with ripples looks like a sea.
    ngForce *= 1.0 - smoothstep(180.0, 600.0, length(vViewPosition));
    float ngPixel = max(length(dFdx(vNgMonde)), length(dFdy(vNgMonde)));
    if (ngForce > 0.0) {
      vec2 ng = ngDerive(vNgMonde, ngPixel) * ngForce;
      normal = normalize(normal - (viewMatrix * vec4(ng.x, 0.0, ng.y, 0.0)).xyz);
    }
  }`,
)}`;
  });
}
