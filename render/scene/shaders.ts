// Shaders of points and beams that several features draw with materials of their own.

/** Points of `aSize` pixels at any distance. Attributes: aSize, aBright. */
export const STARS_VERT = `
attribute float aSize;
attribute float aBright;
varying float vBright;
void main() {
  vBright = aBright;
  gl_PointSize = aSize;
  // On the far plane: no star shines through a distant mountain.
  gl_Position = (projectionMatrix * modelViewMatrix * vec4(position, 1.0)).xyww;
}`;

/** Uniform: uNight, 0 (stars whole) to 1 (gone). */
export const STARS_FRAG = `
uniform float uNight;
varying float vBright;
void main() {
  float d = length(gl_PointCoord - 0.5);
  float disque = 1.0 - smoothstep(0.08, 0.5, d);
  gl_FragColor = vec4(0.92, 0.95, 1.0, disque * vBright * (1.0 - uNight));
}`;

/**
 * Attributes: aLife (0 at birth, 1 at death), aSize, and aFrame for the drawn flames: which of the
 * sheet's four pictures, 0 to 3. Uniform: uEchelle, by the height of the screen.
 * What has burnt out leaves the picture.
 */
export const FLAMES_VERT = `
attribute float aLife;
attribute float aSize;
attribute float aFrame;
uniform float uEchelle;
varying float vLife;
varying vec2 vTuile;
void main() {
  vLife = aLife;
  vTuile = vec2(mod(aFrame, 2.0), floor(aFrame / 2.0));
  vec4 vue = modelViewMatrix * vec4(position, 1.0);
  gl_PointSize = aSize * 240.0 * uEchelle / max(1.0, -vue.z);
  gl_Position = aLife < 1.0 ? projectionMatrix * vue : vec4(2.0, 2.0, 2.0, 1.0);
}`;
export const CARTOON_FLAMES_VERT = FLAMES_VERT;

/** Uniform: uTex. White-yellow at birth, dark red at death. */
export const FLAMES_FRAG = `
uniform sampler2D uTex;
varying float vLife;
void main() {
  vec3 moyen = vec3(1.0, 0.42, 0.08);
  vec3 teinte = vLife < 0.5 ? mix(vec3(1.0, 0.95, 0.6), moyen, 2.0 * vLife)
    : mix(moyen, vec3(0.6, 0.05, 0.02), 2.0 * vLife - 1.0);
  float fondu = pow(1.0 - vLife, 1.3);
  gl_FragColor = vec4(teinte * fondu * 1.7, texture2D(uTex, gl_PointCoord).a * fondu);
}`;

/** Uniform: uTex, a 2 x 2 sheet. Hard edges, three flat colours. */
export const CARTOON_FLAMES_FRAG = `
uniform sampler2D uTex;
varying float vLife;
varying vec2 vTuile;
void main() {
  vec2 p = (gl_PointCoord + vTuile) / 2.0;
  vec4 t = texture2D(uTex, vec2(p.x, 1.0 - p.y));
  if (t.a < 0.5) discard;
  vec3 teinte = vLife < 0.34 ? vec3(1.0, 0.88, 0.25)
    : vLife < 0.67 ? vec3(1.0, 0.46, 0.06) : vec3(0.80, 0.11, 0.03);
  gl_FragColor = vec4(teinte * t.rgb, 1.0);
}`;

/** Attributes: aPhase (radians), aSize. Uniform: uTime (s). */
export const FIREFLY_VERT = `
attribute float aPhase;
attribute float aSize;
uniform float uTime;
varying float vEclat;
void main() {
  vEclat = 0.30 + 0.70 * sin(5.2 * uTime + aPhase);
  vec3 p = position + vec3(
    0.8 * sin(2.4 * uTime + aPhase),
    0.55 * sin(2.1 * uTime + 1.3 * aPhase),
    0.8 * cos(2.6 * uTime + aPhase));
  vec4 vue = modelViewMatrix * vec4(p, 1.0);
  gl_PointSize = clamp(aSize * (0.4 + vEclat) * 45.0 / max(1.0, -vue.z), 0.0, 12.0);
  gl_Position = projectionMatrix * vue;
}`;

/** Uniform: uCorr, overall strength. */
export const FIREFLY_FRAG = `
uniform float uCorr;
varying float vEclat;
void main() {
  float d = length(gl_PointCoord - 0.5);
  float disque = 1.0 - smoothstep(0.0, 0.5, d);
  gl_FragColor = vec4(1.0, 0.72, 0.34, max(0.0, disque * vEclat * 0.95 * uCorr));
}`;

/** Cone of light in the air. Texture coordinate v: 0 on the ground, 1 at the lamp. */
export const LAMPBEAM_VERT = `
uniform vec3 uSol;
varying float vHaut;
varying float vSol;
varying vec3 vOeil;
varying vec3 vNormale;
void main() {
  vHaut = uv.y;
  vSol = dot(vec3(position.yz, 1.0), uSol);
  vec4 vue = modelViewMatrix * vec4(position, 1.0);
  vOeil = normalize(-vue.xyz);
  vNormale = normalize(normalMatrix * normal);
  gl_Position = projectionMatrix * vue;
}`;

/**
 * Uniforms: uColor, uOp, uBas (share of the height that fades out above the ground), uAxe
 * (0: seen from the side, as under a lamp post; 1: seen along the beam, as from the sled) and uSol,
 * which makes metres over the snow of the cone's own y, z and 1: where it dips in, it fades.
 */
export const LAMPBEAM_FRAG = `
uniform vec3 uColor;
uniform float uOp;
uniform float uBas;
uniform float uAxe;
varying float vHaut;
varying float vSol;
varying vec3 vOeil;
varying vec3 vNormale;
void main() {
  float face = abs(dot(normalize(vNormale), normalize(vOeil)));
  float doux = mix(pow(face, 1.4), 0.30 + 0.70 * pow(1.0 - face, 0.8), uAxe);
  float vertical = (0.22 + 0.78 * vHaut) * (1.0 - smoothstep(0.86, 1.0, vHaut))
    * smoothstep(0.0, max(0.02, uBas), vHaut);
  float a = uOp * doux * max(vertical, 0.0) * smoothstep(0.0, 1.8, vSol);
  if (a < 0.002) discard;
  gl_FragColor = vec4(uColor, a);
}`;

/** Value noise for other shaders: float _n2(vec2). */
export const NOISE2D_GLSL = `
float _n2h(vec2 p) { return fract(sin(dot(p, vec2(41.3, 289.1))) * 43758.5453); }
float _n2(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(_n2h(i), _n2h(i + vec2(1.0, 0.0)), f.x),
    mix(_n2h(i + vec2(0.0, 1.0)), _n2h(i + vec2(1.0, 1.0)), f.x), f.y);
}`;

/** Cell noise for other shaders: float _w2(vec2), distance to the nearest centre, 0 to 1. */
export const WORLEY2D_GLSL = `
vec2 _w2h(vec2 p) {
  return fract(sin(vec2(dot(p, vec2(127.1, 311.7)), dot(p, vec2(269.5, 183.3)))) * 43758.5453);
}
float _w2(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  float d = 8.0;
  for (int y = -1; y <= 1; y++) for (int x = -1; x <= 1; x++) {
    vec2 g = vec2(float(x), float(y));
    vec2 r = g + _w2h(i + g) - f;
    d = min(d, dot(r, r));
  }
  return clamp(sqrt(d), 0.0, 1.0);
}`;
