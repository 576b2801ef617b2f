// What flowing snow is made of: the mountain's own, torn up. Small lumps churn on it and go where it goes.
import { MeshStandardMaterial, Vector3 } from 'three';
import { applyMoonSheen, FINESSE_SOL, TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { applyOmbreSol } from '../../render/ombres/horizon-lune';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { otGreffe } from '../../render/ombres-cuites/ombres-tuiles';
import { greffe } from '../../render/scene/greffe-cle';
import {
  LUEUR_NEIGE,
  neigeLustre,
  neigeRugosite,
  neigeSuit,
  POUDREUSE,
} from '../../terrain/neige/neige';
import { applyCreuxNeige } from '../neige/neige-creux';
import { applyGrainNeige, GLSL_BRUIT } from '../neige/neige-grain';

/** Share of its colour that it gives back as light: torn up, it is brighter than the rest. */
const EMISSIF = 0.1;
/** Lumps that are too small for the surface: width in metres, slope, darkness between them. */
const REMOUS = [
  { large: 2.6, pente: 0.17, creux: 0.16 },
  { large: 0.9, pente: 0.16, creux: 0.08 },
];

/**
 * Seconds for which these lumps go with the snow, before others take their place: longer, and its turns
 * would draw them out.
 */
const REMOUS_S = 1.2;
/** Seconds that both sets of them have gone, and the share of the second. */
const uRemous = { value: new Vector3() };

/** Has the surface look churned. */
function applyRemous(mat: MeshStandardMaterial): void {
  const n = (x: number): string => x.toFixed(4);
  const somme = REMOUS.map(
    ({ large, pente, creux }) => `  if (pixel < ${n(0.5 * large)}) {
    float part = 1.0 - smoothstep(${n(0.12 * large)}, ${n(0.5 * large)}, pixel);
    vec3 b = ngBruit(q * ${n(1 / large)});
    r.xy += part * ${n(pente)} * b.xy * b.z * inversesqrt(b.z * b.z + 0.004);
    r.z += part * ${n(creux)} * (1.0 - smoothstep(0.0, 0.16, abs(b.z)));
  }`,
  ).join('\n');
  greffe(mat, 'remous', (shader) => {
    shader.uniforms.uRemous = uRemous;
    shader.vertexShader = `attribute vec3 aCours;
uniform vec3 uRemous;
varying vec4 vRemous;
varying float vEpais;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  vRemous = position.xzxz - vec4(aCours.xy * uRemous.x, aCours.xy * uRemous.y);
  vEpais = aCours.z;`,
)}`;
    shader.fragmentShader = `uniform vec3 uRemous;
varying vec4 vRemous;
varying float vEpais;
float gRemous = 0.0;
${GLSL_BRUIT}vec3 remous(vec2 q) {
  float pixel = max(length(dFdx(q)), length(dFdy(q)));
  vec3 r = vec3(0.0);
${somme}
  return r;
}
${shader.fragmentShader
  .replace(
    '#include <normal_fragment_maps>',
    `#include <normal_fragment_maps>
  {
    vec3 r = mix(remous(vRemous.xy), remous(vRemous.zw), uRemous.z);
    r *= vEpais;
    gRemous = r.z;
    normal = normalize(normal - (viewMatrix * vec4(r.x, 0.0, r.y, 0.0)).xyz);
  }`,
  )
  .replace(
    '#include <emissivemap_fragment>',
    `#include <emissivemap_fragment>
  totalEmissiveRadiance += diffuseColor.rgb * vEpais * ${n(EMISSIF)};`,
  )
  .replace(
    '#include <tonemapping_fragment>',
    'gl_FragColor.rgb *= 1.0 - gRemous;\n  #include <tonemapping_fragment>',
  )}`;
  });
}

/** Snow that looks like the ground's where it lies thin. */
export function creeMatiereAvalanche(): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({
    name: 'avalanche',
    color: POUDREUSE,
    emissive: LUEUR_NEIGE,
    roughness: neigeRugosite(),
    dithering: true,
  });
  neigeSuit(mat);
  applyMoonSheen(mat, neigeLustre(), 0, FINESSE_SOL);
  applyGrainNeige(mat, '(1.0 - vEpais)');
  applyCreuxNeige(mat);
  applyRemous(mat);
  applyOmbreSol(mat);
  otGreffe(mat);
  installeOmbrePrune(mat, TEINTES_LUNE);
  return mat;
}

/** Share of `REMOUS_S` that the first set of lumps has gone. */
let phase = 0;

/** Each image. One set of lumps fades in while the other fades out. */
export function remousVivent(dt: number): void {
  phase = (phase + dt / REMOUS_S) % 1;
  const autre = (phase + 0.5) % 1;
  uRemous.value.set((phase - 0.5) * REMOUS_S, (autre - 0.5) * REMOUS_S, Math.abs(2 * phase - 1));
}
