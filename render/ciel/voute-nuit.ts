// What stands behind stars, moon and mountains: deep overhead, paler towards the horizon, with the
// shine of moon or sun around it. Distant ground fades into the same colours, so that mountains and
// sky meet softly. By day a painted panorama covers it, drawn by the same program: nothing compiles
// when day breaks.
import {
  BackSide,
  Color,
  type IUniform,
  Mesh,
  ShaderMaterial,
  SphereGeometry,
  Texture,
  Vector3,
} from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { NOISE2D_GLSL } from '../scene/shaders';
import { bancU, GLSL_BANC } from './bancs-brume';
import { moonDir } from './lumiere-nuit';

/** The milky way follows the great circle around this axis, which climbs high across the sky. */
export const VOIE_POLE = new Vector3(0.04, 0.3, 0.95).normalize();

/** As displayed: the sky is neither lit nor tone mapped. */
const affiche = (hex: number) => new Color().setHex(hex, 'srgb-linear');

/** Shared by the sky and by every material that fades into it. */
export const cielU: Record<string, IUniform> = {
  uCielZenith: { value: affiche(0x070d20) },
  uCielHorizon: { value: affiche(0x2c3f6b) },
  uCielLune: { value: affiche(0x5d78ab) },
  /** From the camera to the moon. */
  uCielDir: { value: moonDir.clone() },
  /** 1 at the usual night, towards 0 when the night deepens. */
  uCielForce: { value: 1 },
};

/** Of the vault alone. */
export const vouteU: Record<string, IUniform> = {
  /** Strength of the milky way. */
  uVoie: { value: 1 },
  uVoiePole: { value: VOIE_POLE },
  /** The day's panorama, how much of it shows, and its turn as a share of the full circle. */
  uPanorama: { value: new Texture() },
  uPhoto: { value: 0 },
  uPhotoCap: { value: 0 },
};

/** Declares the uniforms above and `vec3 teinteCiel(vec3 d)`, the sky's colour in direction d. */
export const GLSL_CIEL = `
#ifndef CIEL_NUIT
#define CIEL_NUIT
uniform vec3 uCielZenith;
uniform vec3 uCielHorizon;
uniform vec3 uCielLune;
uniform vec3 uCielDir;
uniform float uCielForce;
vec3 teinteCiel(vec3 d) {
  float bas = exp(-5.5 * max(d.y, 0.0));
  float versLune = max(dot(d, uCielDir), 0.0);
  vec3 c = mix(uCielZenith, uCielHorizon, bas * (0.75 + 0.25 * max(0.0, dot(normalize(d.xz + 1e-5), normalize(uCielDir.xz)))));
  c += uCielLune * (0.30 * pow(versLune, 10.0) + 0.45 * pow(versLune, 120.0));
  return c * uCielForce;
}
// Breaks up the steps between dark shades.
float grainCiel(vec2 p) {
  return (fract(52.9829189 * fract(dot(p, vec2(0.06711056, 0.00583715)))) - 0.5) / 255.0;
}
#endif
`;

export const voute = new Mesh(
  new SphereGeometry(6 * worldMeters, 32, 16),
  new ShaderMaterial({
    vertexShader: `
varying vec3 vDir;
void main() {
  vDir = position;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`,
    fragmentShader: `${GLSL_CIEL}${GLSL_BANC}${NOISE2D_GLSL}
varying vec3 vDir;
uniform vec3 uVoiePole;
uniform float uVoie;
uniform sampler2D uPanorama;
uniform float uPhoto;
uniform float uPhotoCap;
// Faint light of the milky way, torn by dark lanes.
vec3 voieLactee(vec3 d) {
  vec3 cote = normalize(cross(uVoiePole, vec3(0.0, 1.0, 0.0)));
  float large = dot(d, uVoiePole);
  float le = atan(dot(d, cross(uVoiePole, cote)), dot(d, cote));
  vec2 p = vec2(le * 6.0, large * 8.0);
  float nuee = 0.55 * _n2(p) + 0.3 * _n2(p * 2.3 + 7.0) + 0.15 * _n2(p * 5.1 + 3.0);
  float bande = exp(-large * large / 0.022);
  float faille = smoothstep(0.35, 0.62, _n2(p * vec2(0.9, 1.7) + 19.0) + 2.2 * abs(large));
  return vec3(0.105, 0.125, 0.200) * bande * (0.35 + 0.95 * nuee) * mix(0.45, 1.0, faille);
}
void main() {
  vec3 d = normalize(vDir);
  vec3 c = teinteCiel(d) + uCielForce * uVoie * smoothstep(0.0, 0.25, d.y) * voieLactee(d);
  // The moon's disc lets the sky through: light behind it makes it shine.
  c += uCielForce * 0.8 * smoothstep(0.99905, 0.99930, dot(d, uCielDir));
  if (uPhoto > 0.0) {
    vec2 lieu = vec2(atan(d.z, d.x) / 6.2831853 + 0.5 + uPhotoCap, asin(d.y) / 3.1415927 + 0.5);
    c = mix(c, texture2D(uPanorama, lieu).rgb, uPhoto);
  }
  c = mix(c, uBancTeinte, bancBrume(cameraPosition, d, 1e5));
  gl_FragColor = vec4(c + grainCiel(gl_FragCoord.xy), 1.0);
}`,
    uniforms: { ...cielU, ...bancU, ...vouteU },
    side: BackSide,
    depthWrite: false,
    toneMapped: false,
    fog: false,
  }),
);
voute.name = 'voute';
voute.frustumCulled = false;
// After all solid things: only the open sky is shaded.
voute.renderOrder = 1000;
