// How snow from the graphics card looks: a card that faces the camera for each puff and each fleck,
// in the game's own scene, so that the decor hides what is behind it.
import {
  BufferAttribute,
  DataTexture,
  DynamicDrawUsage,
  FloatType,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  type IUniform,
  Mesh,
  RedFormat,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
  Vector4,
} from 'three';
import { GLSL_OT_LUNE, uniformesLune } from '../../render/ombres-cuites/ombres-tuiles';
import { GLSL_LAMPES, HAUT_REF } from '../gerbe/gerbe-dessin';
import type { GerbeV3 } from '../gerbe/gerbe-v3';
import { AERO_GERBE } from './gerbe-aerodynamique';
import { GLSL_SOL_NEIGE, type SolNeige } from './neige-terrain-gpu';
import { VUE } from './passe-neige';

/** How much wider puffs are drawn on demand: the ride's and a landing's, and how soon after birth. */
export const AMPLEUR_WEBGPU = { GERBE: 0.15, POUF: 0.25, NAISSANCE: 0.12 } as const;

/** What a card's outline number also tells: the snow of a landing, and a puff that may be wider. */
export const POUF = 4;
export const ELARGI = 8;

const f = (x: number): string => x.toFixed(5);

/** What a card knows of the snow below it and of the shadows on it. */
const VERS_NEIGE = `
uniform vec4 uChoix;
varying float vHaut;
varying float vCuite;
`;

const AVANT_SOMMET = `
#include <common>
#include <shadowmap_pars_vertex>
${GLSL_SOL_NEIGE}
${GLSL_OT_LUNE}
${VERS_NEIGE}`;

/** For a corner that stands at `mvPosition` before the camera. */
const SOMMET = `
  // The camera's matrix only turns and moves: its transpose turns back.
  vec4 worldPosition = vec4(transpose(mat3(viewMatrix)) * (mvPosition.xyz - viewMatrix[3].xyz), 1.0);
  #include <shadowmap_vertex>
  vHaut = worldPosition.y - solNeige(worldPosition.xz);
  // Baked shadows lie on the ground: go there along the moonlight.
  vec2 pied = worldPosition.xz - uMoon.xz * max(0.0, vHaut) / max(0.08, uMoon.y);
  vCuite = uChoix.x > 0.5 ? otLune(pied) : 1.0;`;

const AVANT_FRAGMENT = `
#include <common>
#include <packing>
#include <lights_pars_begin>
#include <shadowmap_pars_fragment>
#include <shadowmask_pars_fragment>
${VERS_NEIGE}
float ombreNeige() {
  return uChoix.x > 0.5 ? mix(0.4, 1.0, min(vCuite, getShadowMask())) : 1.0;
}
// No straight line where a card cuts the snow.
float surNeige() { return smoothstep(0.0, 0.22, vHaut); }
`;

const VERS_FRAGMENT = `
varying vec2 vCoin;
varying vec2 vTexte;
varying float vAlpha;
varying float vGrain;
varying float vPhase;
varying float vLueur;
varying vec3 vLune;
varying vec3 vLampes;
`;

const VERT = `${AVANT_SOMMET}
${GLSL_LAMPES}
attribute vec4 aLieuAge;
attribute vec4 aAspect;
uniform float uPersp;
uniform float uNear;
uniform vec3 uMoon;
${VERS_FRAGMENT}void main() {
  if (aAspect.y < 0.002) {
    gl_Position = vec4(0.0, 0.0, 2.0, 1.0);
    return;
  }
  int place = gl_InstanceID / 3;
  vGrain = gl_InstanceID % 3 > 0 ? 1.0 : 0.0;
  vPhase = fract(float(place) * 0.61803399);
  float genre = floor(aAspect.w / 4.0 + 0.01);
  float cellule = aAspect.w - 4.0 * genre;
  float large = genre > 1.5 && vGrain < 0.5 ? 1.0 : 0.0;
  float gain = mod(genre, 2.0) > 0.5 ? ${f(AMPLEUR_WEBGPU.POUF)} * uChoix.z : ${f(AMPLEUR_WEBGPU.GERBE)} * uChoix.y;
  // As wide on the screen as a point of the game's own engine.
  float cote = aAspect.x * uPersp * 2.0 / (${HAUT_REF.toFixed(1)} * projectionMatrix[1][1]);
  cote *= mix(0.76, ${f(AERO_GERBE.TAILLE_GRAINS)}, vGrain);
  cote *= 1.0 + gain * large * smoothstep(0.0, ${f(AMPLEUR_WEBGPU.NAISSANCE)}, max(0.0, aLieuAge.w));
  float co = cos(aAspect.z);
  float si = sin(aAspect.z);
  vCoin = 2.0 * position.xy;
  // Outlines lie in the picture as points read them, whose v runs downward.
  vTexte = (vec2(0.5 + position.x, 0.5 - position.y) + vec2(mod(cellule, 2.0), floor(cellule / 2.0))) * 0.5;
  // A puff spreads over the snow, not into it.
  vec3 lieu = aLieuAge.xyz;
  if (vGrain < 0.5) lieu.y = max(lieu.y, solNeige(lieu.xz) + 0.4 * cote);
  vec4 vue = viewMatrix * vec4(lieu, 1.0);
  float loin = length(vue.xyz);
  vLampes = lampesBouffee(vue.xyz);
  vec4 mvPosition = vue + vec4(cote * vec2(position.x * co - position.y * si, position.x * si + position.y * co), 0.0, 0.0);
  ${SOMMET}
  float contre = max(0.0, -dot(normalize(lieu - cameraPosition), uMoon));
  vLueur = contre * contre * contre;
  vLune = normalize(mat3(viewMatrix) * uMoon);
  vAlpha = aAspect.y * smoothstep(0.3 * uNear, uNear, loin);
  gl_Position = projectionMatrix * mvPosition;
}`;

const FRAG = `${AVANT_FRAGMENT}
uniform sampler2D uTex;
uniform vec3 uColor;
uniform float uBack;
${VERS_FRAGMENT}void main() {
  vec2 q = vCoin;
  float lobes = 0.5 + 0.5 * sin(4.2 * q.x + 13.0 * vPhase) * sin(5.7 * q.y - 9.0 * vPhase);
  float dense = texture2D(uTex, vTexte).a * (0.78 + 0.22 * lobes);
  float eclat = 1.0 - smoothstep(0.35, 0.95, max(0.85 * abs(q.x) + 0.45 * abs(q.y), abs(q.y)));
  float alpha = mix(0.8 * dense, eclat * ${f(1.7 / AERO_GERBE.PART_GRAINS)}, vGrain) * vAlpha;
  alpha *= surNeige();
  if (alpha < 0.002) discard;
  vec3 n = normalize(vec3(q, sqrt(max(0.05, 1.0 - dot(q, q)))));
  float relief = 0.94 + 0.22 * dot(n, vLune) - 0.09 * dense;
  gl_FragColor = vec4((uColor * (1.0 + uBack * vLueur) * ombreNeige() + vLampes) * relief, min(1.0, alpha));
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

/** What draws puffs that the card has reckoned. */
export interface Dessin {
  cartes: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  /** Shadows, wider spray, wider landings: 0 or 1. */
  choix: Vector4;
  /** `nees`: places with a puff that these views don't know yet. */
  recoit(vues: Float32Array, nees: Uint8Array): void;
  jette(): void;
}

/** The snow below the cards and the shadows on them, as their material reads both. */
function uniformesNeige(sol: SolNeige, choix: Vector4) {
  const terrain = new DataTexture(sol.hauteurs, sol.n, sol.n + 1, RedFormat, FloatType);
  terrain.needsUpdate = true;
  return {
    ...UniformsUtils.clone(UniformsLib.lights),
    ...uniformesLune,
    uTerrainNeige: { value: terrain },
    uTerrainAxe: { value: new Vector4(...sol.axe) },
    uChoix: { value: choix },
  };
}

function jette({ cartes }: Pick<Dessin, 'cartes'>): void {
  cartes.removeFromParent();
  cartes.geometry.dispose();
  cartes.material.dispose();
  cartes.material.uniforms.uTerrainNeige.value.dispose();
}

/** Cards for `places` puffs; `uniforms` are those of the engine's own points, so both follow them. */
export function creeCartes(
  places: number,
  uniforms: Record<string, IUniform>,
  sol: SolNeige,
): Dessin {
  const tampon = new InstancedInterleavedBuffer(new Float32Array(3 * VUE * places), VUE);
  tampon.setUsage(DynamicDrawUsage);
  const geometrie = new InstancedBufferGeometry();
  const coins = [-0.5, -0.5, 0, 0.5, -0.5, 0, -0.5, 0.5, 0, 0.5, 0.5, 0];
  geometrie.setAttribute('position', new BufferAttribute(new Float32Array(coins), 3));
  geometrie.setIndex([0, 1, 2, 2, 1, 3]);
  geometrie.setAttribute('aLieuAge', new InterleavedBufferAttribute(tampon, 4, 0));
  geometrie.setAttribute('aAspect', new InterleavedBufferAttribute(tampon, 4, 4));
  geometrie.instanceCount = 3 * places;
  const choix = new Vector4();
  const cartes = new Mesh(
    geometrie,
    new ShaderMaterial({
      uniforms: { ...uniformesNeige(sol, choix), ...uniforms },
      defines: { GERBE_LAMPES: '' },
      lights: true,
      vertexShader: VERT,
      fragmentShader: FRAG,
      transparent: true,
      depthWrite: false,
    }),
  );
  cartes.name = 'Neige expérimentale · calcul WebGPU';
  cartes.frustumCulled = false;
  cartes.receiveShadow = true;
  cartes.userData.pasDeTri = true;
  cartes.visible = false;
  return {
    cartes,
    choix,
    recoit(vues: Float32Array): void {
      (tampon.array as Float32Array).set(vues);
      tampon.needsUpdate = true;
    },
    jette: () => jette({ cartes }),
  };
}

/**
 * Cards of an avalanche's dust, which read the arrays of `gerbe`: there goes what the graphics card has
 * reckoned. They fade into the snow and know its shadows, too.
 */
export function dessinPoudre(gerbe: GerbeV3, cartes: Dessin['cartes'], sol: SolNeige): Dessin {
  const choix = new Vector4();
  const mat = cartes.material;
  Object.assign(mat.uniforms, uniformesNeige(sol, choix));
  mat.lights = cartes.receiveShadow = true;
  mat.vertexShader = `${AVANT_SOMMET}${mat.vertexShader.replace(
    /\}\s*$/,
    `  vec4 mvPosition = vue;${SOMMET}\n}`,
  )}`;
  mat.fragmentShader = `${AVANT_FRAGMENT}${mat.fragmentShader.replace(
    '#include <tonemapping_fragment>',
    `gl_FragColor *= vec4(vec3(ombreNeige()), surNeige());
  #include <tonemapping_fragment>`,
  )}`;
  return {
    cartes,
    choix,
    recoit(vues, nees): void {
      const { max, pos, siz, alp, rot } = gerbe;
      for (let i = 0; i < max; i++) {
        // Its own place must reach the card first.
        if (nees[i]) continue;
        const v = 3 * VUE * i;
        for (let k = 0; k < 3; k++) pos[3 * i + k] = vues[v + k];
        siz[i] = vues[v + 4];
        alp[i] = vues[v + 5];
        rot[i] = vues[v + 6];
      }
    },
    jette: () => jette({ cartes }),
  };
}
