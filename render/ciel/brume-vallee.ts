// Haze over low, distant ground: the valley melts into the horizon, heights and surroundings of
// the rider stay clear. One graft on each material and one set of shared values, no pass.
import { type Material, Vector3 } from 'three';
import { smooth } from '../../commun/calcul';
import { positionMonde } from '../ombres-cuites/ombre-coordonnees';
import { greffe } from '../scene/greffe-cle';
import { bancU, GLSL_BANC } from './bancs-brume';
import { cielU, GLSL_CIEL } from './voute-nuit';

export interface ReglageBrume {
  /** Metres above the mountain's lowest point between which the haze thins out. */
  readonly bas: number;
  readonly haut: number;
  /** Greatest opacity. */
  readonly densite: number;
  /** Metres from the camera between which it grows. */
  readonly distanceDebut: number;
  readonly distancePleine: number;
  /** As displayed, not linear: it is laid on after the colours are converted. */
  readonly couleur: readonly [number, number, number];
}

export const BRUME_VALLEE: ReglageBrume = {
  bas: 0,
  haut: 260,
  densite: 0.72,
  distanceDebut: 220,
  distancePleine: 900,
  couleur: [0.25, 0.29, 0.48],
};

/** Shared by every material with haze. */
export const bvU = {
  bas: { value: BRUME_VALLEE.bas },
  haut: { value: BRUME_VALLEE.haut },
  max: { value: BRUME_VALLEE.densite },
  d0: { value: BRUME_VALLEE.distanceDebut },
  d1: { value: BRUME_VALLEE.distancePleine },
  /** Metres over which the air takes two thirds of a thing's own colour. */
  portee: { value: 9000 },
  col: { value: new Vector3(...BRUME_VALLEE.couleur) },
  /** Far colours become this, by their brightness. */
  froid: { value: new Vector3(0.87, 0.9, 1.42) },
};

/** Opacity of the haze at a height above the lowest point, seen from `distance` metres. */
export function opaciteBrumeVallee(
  altitude: number,
  distance: number,
  reglage = BRUME_VALLEE,
): number {
  const h = 1 - smooth(reglage.bas, reglage.haut, altitude);
  const d = smooth(reglage.distanceDebut ** 2, reglage.distancePleine ** 2, distance ** 2);
  return h * d * reglage.densite;
}

export const reglages = {
  ENABLE_BRUME_VALLEE: true,
  /** The haze follows the hollows of the ground instead of one height. */
  ENABLE_BRUME_COMBES: false,
  /** Density while it is on. */
  BV_MAX: BRUME_VALLEE.densite,
};

export function setBrumeVallee(on: boolean): void {
  reglages.ENABLE_BRUME_VALLEE = on;
  bvU.max.value = on ? reglages.BV_MAX : 0;
}

/** Share of the haze that a height gets. */
export const HAUTEUR_BRUME = 'float bvBas = 1.0 - smoothstep(uBv_bas, uBv_haut, vBv.y);';

const ANCRE = '#include <fog_fragment>';
/** Moonlit edges and sparkles come before it: a fog bank hides them like all else. */
const FIN = '#include <dithering_fragment>';

/**
 * Lets a material fade into the valley's haze, once. It hooks in after the material's own fog.
 * `part` is the share of the haze that it takes: dark things pierce it.
 */
export function applyBrumeVallee(mat: Material | null | undefined, part = 1): void {
  if (!mat || mat.userData.__brumeVal) return;
  mat.userData.__brumeVal = true;
  greffe(mat, `brumeVal${part}`, (shader) => {
    if (!shader.fragmentShader.includes(ANCRE)) return;
    Object.assign(shader.uniforms, cielU, bancU);
    for (const [cle, u] of Object.entries(bvU)) shader.uniforms[`uBv_${cle}`] = u;
    shader.vertexShader = `varying vec3 vBv;
${shader.vertexShader.replace(
  '#include <project_vertex>',
  `#include <project_vertex>${positionMonde('bvMonde')}  vBv = bvMonde.xyz;`,
)}`;
    shader.fragmentShader = `${GLSL_CIEL}${GLSL_BANC}varying vec3 vBv;
uniform float uBv_bas;
uniform float uBv_haut;
uniform float uBv_max;
uniform float uBv_d0;
uniform float uBv_d1;
uniform float uBv_portee;
uniform vec3 uBv_col;
uniform vec3 uBv_froid;
${shader.fragmentShader
  .replace(
    ANCRE,
    `${ANCRE}
  vec3 bvVers = vBv - cameraPosition;
  float bvD2 = dot(bvVers, bvVers);
  // Lit windows are what one rides to: they pierce the air.
  float bvFeu = 1.0 - smoothstep(0.22, 0.45, gl_FragColor.r - gl_FragColor.b);
  // Moonlit air turns all else cold and pale.
  float bvGris = dot(gl_FragColor.rgb, vec3(0.3, 0.5, 0.2));
  gl_FragColor.rgb = mix(gl_FragColor.rgb, bvGris * uBv_froid, bvFeu * smoothstep(500.0, 3200.0, sqrt(bvD2)));
  if (uBv_max > 0.001) {
    float bvLoin = smoothstep(uBv_d0 * uBv_d0, uBv_d1 * uBv_d1, bvD2);
    ${HAUTEUR_BRUME}
    gl_FragColor.rgb = mix(gl_FragColor.rgb, uBv_col, bvFeu * clamp(bvBas * bvLoin * uBv_max, 0.0, 1.0) * ${part.toFixed(2)});
  }
  bvVers = normalize(bvVers);
  gl_FragColor.rgb = mix(teinteCiel(vec3(bvVers.x, max(0.0, bvVers.y), bvVers.z)), gl_FragColor.rgb, exp(-sqrt(bvD2) / uBv_portee));`,
  )
  .replace(
    FIN,
    `${FIN}
  gl_FragColor.rgb = mix(gl_FragColor.rgb, uBancTeinte, mix(0.4, 1.0, bvFeu) * bancBrume(cameraPosition, bvVers, sqrt(bvD2)));`,
  )}`;
  });
}
