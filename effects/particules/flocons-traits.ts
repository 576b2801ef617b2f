// Flakes as an eye sees them at speed: each is drawn as the line that it leaves during a short
// exposure. At rest that is a dash of its own fall; in a ride all lines run from one point ahead.
import { type PointsMaterial, Vector2, Vector3, type WebGLRenderer } from 'three';
import { greffe } from '../../render/scene/greffe-cle';

export const reglages = {
  ENABLE_FLOCONS_TRAITS: true,
  /** Exposure in seconds. */
  FLOC_POSE: 0.02,
  /** Longest line, in pixels. Lower it when flakes cost too much, rather than their number. */
  FLOC_MAX_PX: 110,
};

/** Fall and drift in m/s that stand for all flakes; a wind of 1 blows them at 30 m/s. */
const CHUTE_MS = 24;
const DERIVE_MS = 3;
const VENT_MS = 30;
/** A camera faster than this has been put elsewhere. */
const SAUT_MS = 300;

/** Lines that the shapes of the flakes hook into. */
export const LIGNE_TAILLE = 'float flRond = gl_PointSize;';
export const LIGNE_DESSIN = 'diffuseColor *= texture2D(map, flQ + 0.5);';

/** Speed of the far flakes against the camera, in m/s. */
export const vitesseLoin = { value: new Vector3() };

const uniforms = {
  uFlPose: { value: 0 },
  uFlVp: { value: new Vector2(600, 450) },
  uFlMax: { value: reglages.FLOC_MAX_PX },
};

/** Largest flake, as a share of half the picture's height: in fog they swell. */
const FLOCON_MAX = 0.02;

/** Flakes nearer than `pres` metres grow no more: they would be blots. */
const sommet = (pres: number): string => /* glsl */ `
gl_PointSize = min(gl_PointSize, min(size * scale / ${pres.toFixed(1)}, ${FLOCON_MAX} * uFlVp.y));
vec4 flB = projectionMatrix * (mvPosition + vec4(mat3(viewMatrix) * uFlVRel * uFlPose, 0.0));
vec2 flTrait = vec2(0.0);
if (gl_Position.w > 0.001 && flB.w > 0.001)
  flTrait = (flB.xy / flB.w - gl_Position.xy / gl_Position.w) * uFlVp;
float flLong = min(length(flTrait), uFlMax);
vFlDir = flLong > 0.001 ? normalize(flTrait) : vec2(1.0, 0.0);
${LIGNE_TAILLE}
gl_PointSize = flRond + flLong;
vFlPart = flRond / max(gl_PointSize, 0.0001);
`;

// The round flake is cut across its middle and its halves are pushed apart.
const FRAGMENT = /* glsl */ `
#ifdef USE_MAP
  vec2 flC = vec2(gl_PointCoord.x - 0.5, 0.5 - gl_PointCoord.y);
  float flLe = dot(flC, vFlDir);
  float flDemi = 0.5 - 0.5 * vFlPart;
  vec2 flQ = vec2(flLe - clamp(flLe, -flDemi, flDemi), dot(flC, vec2(-vFlDir.y, vFlDir.x)))
    / max(vFlPart, 0.0001);
  // Beyond its rim the picture would repeat its last pixel.
  if (dot(flQ, flQ) > 0.25) discard;
  ${LIGNE_DESSIN}
#endif
`;

/** `vitesse`: of these flakes against the camera, when they aren't those of the large box. */
export function greffeTraitsFlocons(mat: PointsMaterial, vitesse = vitesseLoin, pres = 60): void {
  greffe(mat, `flocons-traits ${pres}`, (shader) => {
    Object.assign(shader.uniforms, uniforms, { uFlVRel: vitesse });
    const varyings = 'varying vec2 vFlDir;\nvarying float vFlPart;';
    shader.vertexShader = shader.vertexShader
      .replace(
        '#include <common>',
        `#include <common>\n${varyings}
uniform vec3 uFlVRel;\nuniform float uFlPose;\nuniform vec2 uFlVp;\nuniform float uFlMax;`,
      )
      .replace('#include <logdepthbuf_vertex>', `${sommet(pres)}\n#include <logdepthbuf_vertex>`);
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', `#include <common>\n${varyings}`)
      .replace('#include <map_particle_fragment>', FRAGMENT);
  });
}

/** What the camera did in the last image: its way in metres, its speed in m/s. */
export const camera = { trajet: new Vector3(), vitesse: new Vector3() };
const avant = new Vector3(Number.NaN);

/** Measures the camera over an image of `dt` seconds. Put elsewhere, it hasn't moved. */
export function cameraMesure(place: Vector3, dt: number): typeof camera {
  camera.trajet.subVectors(place, avant);
  avant.copy(place);
  if (!(camera.trajet.length() <= SAUT_MS * dt)) camera.trajet.set(0, 0, 0);
  camera.vitesse.copy(camera.trajet).divideScalar(dt);
  return camera;
}

/** Once an image, when the camera has been measured. */
export function floconsMaj(
  vent: { x: number; z: number },
  force: number,
  renderer: WebGLRenderer | null,
): void {
  const { uFlPose, uFlVp, uFlMax } = uniforms;
  uFlPose.value = reglages.ENABLE_FLOCONS_TRAITS ? reglages.FLOC_POSE : 0;
  uFlMax.value = reglages.FLOC_MAX_PX;
  renderer?.getDrawingBufferSize(uFlVp.value).multiplyScalar(0.5);
  const v = VENT_MS * force;
  vitesseLoin.value.set(DERIVE_MS + v * vent.x, -CHUTE_MS, v * vent.z).sub(camera.vitesse);
}
