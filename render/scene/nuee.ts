// Small pictures that face the camera, drawn together: a sprite alone costs a draw call, and a fire
// has two dozen of them.
import {
  AdditiveBlending,
  type Color,
  DoubleSide,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  Mesh,
  NormalBlending,
  PlaneGeometry,
  ShaderMaterial,
  type Texture,
} from 'three';

const VERT = `
attribute vec4 aPlace;
attribute vec2 aTaille;
attribute vec3 aTeinte;
varying vec2 vUv;
varying vec4 vTeinte;
uniform float uPenche;
void main() {
  vUv = uv;
  vTeinte = vec4(aTeinte, aPlace.w);
  vec4 vue = modelViewMatrix * vec4(aPlace.xyz, 1.0);
  vue.xy += position.xy * aTaille;
  gl_Position = projectionMatrix * vue;
  // It leans in depth alone: nobody sees that but the ground, which would cut it off in a straight line.
  vue.z = min(vue.z - uPenche * position.y * aTaille.y, -0.5);
  vec4 penchee = projectionMatrix * vue;
  if (uPenche > 0.0) gl_Position.z = penchee.z / penchee.w * gl_Position.w;
}`;

const FRAG = `
uniform sampler2D uTex;
varying vec2 vUv;
varying vec4 vTeinte;
void main() {
  gl_FragColor = vTeinte * texture2D(uTex, vUv);
  #include <colorspace_fragment>
}`;

export interface Nuee {
  objet: Mesh;
  /** Puts picture `i` at a place in the frame of `objet`; sizes in metres. */
  pose(
    i: number,
    x: number,
    y: number,
    z: number,
    opacite: number,
    large: number,
    haut?: number,
  ): void;
  teinte(i: number, couleur: Color): void;
  /** Hands over what has changed; once an image. */
  envoie(): void;
}

export interface OptionsNuee {
  /** Adds its light to what lies behind; else it covers it, like mist. */
  lumiere?: boolean;
  rang?: number;
  /** Metres that a picture near the ground comes towards the eye for each metre below its middle. */
  penche?: number;
}

/** `n` pictures of one texture, unseen until they are placed. The caller adds `objet` to the scene. */
export function creeNuee(n: number, texture: Texture, options: OptionsNuee = {}): Nuee {
  const { lumiere = true, rang = 0, penche = 0 } = options;
  const geometrie = new InstancedBufferGeometry();
  const { index, attributes } = new PlaneGeometry(1, 1);
  geometrie.setIndex(index);
  geometrie.setAttribute('position', attributes.position);
  geometrie.setAttribute('uv', attributes.uv);
  geometrie.instanceCount = n;
  const tableau = (taille: number, valeur = 0) =>
    new InstancedBufferAttribute(new Float32Array(n * taille).fill(valeur), taille);
  const place = tableau(4).setUsage(DynamicDrawUsage);
  const taille = tableau(2).setUsage(DynamicDrawUsage);
  const places = place.array;
  const tailles = taille.array;
  const teinte = tableau(3, 1);
  geometrie.setAttribute('aPlace', place);
  geometrie.setAttribute('aTaille', taille);
  geometrie.setAttribute('aTeinte', teinte);
  const objet = new Mesh(
    geometrie,
    new ShaderMaterial({
      name: 'nuee',
      uniforms: { uTex: { value: texture }, uPenche: { value: penche } },
      vertexShader: VERT,
      fragmentShader: FRAG,
      blending: lumiere ? AdditiveBlending : NormalBlending,
      transparent: true,
      depthWrite: false,
      toneMapped: false,
      // Whoever mirrors a picture shows its back.
      side: DoubleSide,
    }),
  );
  objet.frustumCulled = false;
  objet.renderOrder = rang;
  return {
    objet,
    // Written by hand: setters would take memory for each number of each picture.
    pose(i, x, y, z, opacite, large, haut = large) {
      places[4 * i] = x;
      places[4 * i + 1] = y;
      places[4 * i + 2] = z;
      places[4 * i + 3] = opacite;
      tailles[2 * i] = large;
      tailles[2 * i + 1] = haut;
    },
    teinte(i, { r, g, b }) {
      teinte.setXYZ(i, r, g, b);
      teinte.needsUpdate = true;
    },
    envoie() {
      place.needsUpdate = taille.needsUpdate = true;
    },
  };
}
