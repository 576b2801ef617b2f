// The dark behind the stars: deep overhead, paler towards the horizon, with the moon's shine
// around it. Distant ground fades into the same colours, so that mountains and sky meet softly.
import { BackSide, Color, type IUniform, Mesh, ShaderMaterial, SphereGeometry } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { moonDir } from './lumiere-nuit';

/** As displayed: the sky is neither lit nor tone mapped. */
const affiche = (hex: number) => new Color().setHex(hex, 'srgb-linear');

/** Shared by the sky and by every material that fades into it. */
export const _cielU: Record<string, IUniform> = {
  uCielZenith: { value: affiche(0x070d20) },
  uCielHorizon: { value: affiche(0x2c3f6b) },
  uCielLune: { value: affiche(0x5d78ab) },
  uCielDir: { value: moonDir },
  /** 1 at the usual night, towards 0 when the night deepens. */
  uCielForce: { value: 1 },
};

/** Declares the uniforms above and `vec3 cielNuit(vec3 d)`, the sky's colour in direction d. */
export const GLSL_CIEL = `
#ifndef CIEL_NUIT
#define CIEL_NUIT
uniform vec3 uCielZenith;
uniform vec3 uCielHorizon;
uniform vec3 uCielLune;
uniform vec3 uCielDir;
uniform float uCielForce;
vec3 cielNuit(vec3 d) {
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
    fragmentShader: `${GLSL_CIEL}
varying vec3 vDir;
void main() {
  gl_FragColor = vec4(cielNuit(normalize(vDir)) + grainCiel(gl_FragCoord.xy), 1.0);
}`,
    uniforms: _cielU,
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
