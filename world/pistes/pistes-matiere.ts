// Groomed look of the pistes: the comb lines of the groomer on planed snow, the seams between its
// passes, a fine grain. It bends the light and changes no colour, so that a piste always has the
// snow of its surroundings. Hooks in after colour, roughness and normal are known.
import {
  type IUniform,
  LinearMipmapLinearFilter,
  type Material,
  MirroredRepeatWrapping,
  type Texture,
  TextureLoader,
  Vector2,
  Vector3,
} from 'three';
import { muet } from '../../commun/muet';
import { greffe } from '../../render/scene/greffe-cle';
import { PISTE_FONDU_LECTURE, PISTE_SEUIL_BORD } from '../../terrain/pistes/bord-piste-visible';
import { GLSL_DAMEE } from '../neige/neige-grain';
import { LECTURE, pistesLisibles } from './pistes-lisibles';
import { pisteCharge } from './pistes-texture';

export const reglages = {
  ENABLE_PISTES: true,
  /** Roughness of groomed snow, and how far the terrain's own moves toward it. */
  PISTE_LISSE: 0.26,
  PISTE_RUGOSITE_PROPRE: 0,
  /** Strength of the comb lines, side of their tile in metres, share of other relief planed away. */
  PISTE_VELOURS: 0.85,
  PISTE_TEX_M: 3,
  PISTE_APLAT: 1,
  ENABLE_PISTE_GRAIN: true,
  /** Grain: strength, size in metres, roughness that it adds. */
  PISTE_GRAIN: 0.11,
  PISTE_GRAIN_M: 0.13,
  PISTE_GRAIN_RGH: 0.08,
  /** Metres from the eye over which the lines fade out: finer than a pixel they would shimmer. */
  PISTE_VEL_FAR: [60, 140],
};

/** The groomer pushes a low bank of snow up along its edge, so that it reads at speed. */
const TALUS = {
  /** Steepness of its sides, and half its width in shares of the piste's soft edge. */
  pente: 1.25,
  large: 0.1,
  /** Share of light that its foot loses: where the moon shines along the edge, nothing else shows. */
  creux: 0.3,
  /** Metres from the eye over which it fades. */
  loin: [160, 420],
};

const SILLONS = './assets/img/Textures/Neige-damee/1K-snow_4_normal.png';

let sillons: Texture | null = null;

/** Comb lines as a normal texture; without the file the snow has none. */
export function pisteNormale(): Texture {
  if (sillons) return sillons;
  sillons = new TextureLoader().load(SILLONS, undefined, undefined, () =>
    muet(new Error(`${SILLONS} introuvable`), 'pistes:sillons'),
  );
  // The two edges of the picture differ: mirrored, they meet.
  sillons.wrapS = sillons.wrapT = MirroredRepeatWrapping;
  sillons.minFilter = LinearMipmapLinearFilter;
  return sillons;
}

/** Shared by every material with the look, so that a change shows at once on all of them. */
const uniformes = {
  uPisOn: { value: 1 },
  uPisRgh: { value: new Vector2() },
  uPisVel: { value: new Vector3() },
  uPisGrain: { value: new Vector3() },
  uPisFar: { value: new Vector2() },
  uPisLecture: pistesLisibles.uniforme,
} satisfies Record<string, IUniform>;

/** Applies the settings of this file. */
export function majPistes(): void {
  const r = reglages;
  uniformes.uPisOn.value = r.ENABLE_PISTES ? 1 : 0;
  uniformes.uPisRgh.value.set(r.PISTE_LISSE, r.PISTE_RUGOSITE_PROPRE);
  uniformes.uPisVel.value.set(r.PISTE_VELOURS, r.PISTE_TEX_M, r.PISTE_APLAT);
  const grain = r.ENABLE_PISTE_GRAIN ? r.PISTE_GRAIN : 0;
  uniformes.uPisGrain.value.set(grain, r.PISTE_GRAIN_M, r.PISTE_GRAIN_RGH);
  uniformes.uPisFar.value.set(r.PISTE_VEL_FAR[0], r.PISTE_VEL_FAR[1]);
}
majPistes();

const nombre = (x: number): string => x.toFixed(6);

const TETE = `${GLSL_DAMEE}
uniform highp sampler2D uPisMap;
uniform sampler2D uPisNrm;
uniform float uPisOn;
uniform vec2 uPisRgh;
uniform vec3 uPisVel;
uniform vec3 uPisGrain;
uniform vec2 uPisFar;
uniform float uPisLecture;
varying vec3 vPisW;
varying vec3 vPisN;
// Groomed share, the same with a crisper edge, metres beside the axis, direction of the piste.
float pisK = 0.0;
float pisBord = 0.0;
// Place across the bank, -1 to 1 from its outer to its inner foot, and its strength.
float pisT = 0.0;
float pisTalus = 0.0;
float pisC = 0.0;
vec2 pisD = vec2(0.0);
float pisHash(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453123); }
float pisBruit(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(pisHash(i), pisHash(i + vec2(1.0, 0.0)), f.x),
    mix(pisHash(i + vec2(0.0, 1.0)), pisHash(i + vec2(1.0, 1.0)), f.x), f.y);
}
// Slope of the grain on a lattice turned by r.
vec2 pisGrain(vec2 p, mat2 r) {
  p = r * p;
  float c = pisBruit(p);
  return vec2(c - pisBruit(p + vec2(1.0, 0.0)), c - pisBruit(p + vec2(0.0, 1.0))) * r;
}
void pisLis(vec2 m) {
  vec2 uv = m / 5000.0 + 0.5;
  if (uv.x <= 0.0 || uv.y <= 0.0 || uv.x >= 1.0 || uv.y >= 1.0) return;
  // Cards blend in steps of a centimetre of ground, which would shake the comb's lines: what is left
  // of the way goes straight across them.
  vec2 t = uv * 2048.0 - 0.5;
  vec2 pas = floor(256.0 * t + 0.5) / 256.0;
  vec4 q = textureLod(uPisMap, (pas + 0.5) / 2048.0, 0.0);
  pisK = q.r;
  pisD = q.ba;
  pisC = q.g + 5000.0 / 2048.0 * dot(t - pas, vec2(-pisD.y, pisD.x));
}
float pisMasque(vec2 m) { return textureLod(uPisMap, m / 5000.0 + 0.5, 0.0).r; }
// Away from groomed snow; at a piste's round end, too.
vec2 pisDehors(vec2 m) {
  vec2 e = vec2(5000.0 / 2048.0, 0.0);
  vec2 d = vec2(pisMasque(m - e.xy) - pisMasque(m + e.xy), pisMasque(m - e.yx) - pisMasque(m + e.yx));
  return d / max(length(d), 0.05);
}
// Where two pistes meet, the map blends their lines into whorls: distances no longer grow straight
// across.
bool pisMele() {
  vec2 flanc = vec2(-pisD.y, pisD.x) / max(length(pisD), 0.001);
  vec2 dx = dFdx(vPisW.xz);
  vec2 dy = dFdy(vPisW.xz);
  vec2 ecart = vec2(dFdx(pisC) - dot(dx, flanc), dFdy(pisC) - dot(dy, flanc));
  return length(ecart) > 0.1 * length(vec4(dx, dy));
}
// Gives a place there to one of them: to the one that holds more of the four texels around it.
void pisChoisit(vec2 m) {
  vec2 t = (m / 5000.0 + 0.5) * 2048.0 - 0.5;
  vec2 f = fract(t);
  vec4 poids = vec4((1.0 - f.x) * (1.0 - f.y), f.x * (1.0 - f.y), (1.0 - f.x) * f.y, f.x * f.y);
  // How far the place lies from the axis by each of them, and its direction.
  vec3 lus[4];
  for (int i = 0; i < 4; i++) {
    ivec2 coin = ivec2(i % 2, i / 2);
    vec4 q = texelFetch(uPisMap, ivec2(t) + coin, 0);
    lus[i] = vec3(q.g + 5000.0 / 2048.0 * dot(f - vec2(coin), vec2(-q.a, q.b)), q.ba);
  }
  float plus = 0.0;
  for (int i = 0; i < 4; i++) {
    vec4 siens = vec4(0.0);
    for (int j = 0; j < 4; j++) {
      if (abs(lus[i].x - lus[j].x) < 0.5 && dot(lus[i].yz, lus[j].yz) > 0.9) siens += poids[j] * vec4(lus[j], 1.0);
    }
    if (siens.w <= plus) continue;
    plus = siens.w;
    pisC = siens.x / plus;
    pisD = siens.yz / plus;
  }
}
vec3 pisVue(vec2 m) { return (viewMatrix * vec4(m.x, 0.0, m.y, 0.0)).xyz; }
`;

const MASQUE = `
if (uPisOn > 0.5) pisLis(vPisW.xz);
pisBord = pisK;
if (pisK > 0.004) {
  // A groomer's edge is sharp, but never a perfect curve.
  float n = pisBruit(vPisW.xz / 7.0) - 0.5;
  if (uPisLecture > 0.5) pisBord = smoothstep(${nombre(PISTE_SEUIL_BORD - PISTE_FONDU_LECTURE)}, ${nombre(PISTE_SEUIL_BORD + PISTE_FONDU_LECTURE)}, pisK + n * 0.065);
  pisT = (pisK + n * 0.065 - ${nombre(PISTE_SEUIL_BORD)}) / ${nombre(TALUS.large)};
  if (abs(pisT) < 3.0) {
    pisTalus = 1.0 - smoothstep(${nombre(TALUS.loin[0])}, ${nombre(TALUS.loin[1])}, length(vViewPosition));
    diffuseColor.rgb *= 1.0 - ${nombre(TALUS.creux)} * pisTalus * exp(-2.0 * (pisT - 1.0) * (pisT - 1.0));
  }
}
`;

const RUGOSITE = `
if (pisK > 0.004) {
  roughnessFactor = mix(roughnessFactor, clamp(uPisRgh.x, 0.02, 1.0), pisK * uPisRgh.y);
  if (uPisGrain.x > 0.001) {
    float grain = pisBruit(vPisW.xz / max(0.01, uPisGrain.y));
    roughnessFactor = clamp(roughnessFactor + uPisGrain.z * pisK * (0.55 + 0.9 * grain), 0.02, 1.0);
  }
}
`;

const NORMALE = `
gDamee = pisBord;
if (pisTalus > 0.002) {
  normal = normalize(normal - pisVue(pisDehors(vPisW.xz)) * (${nombre(TALUS.pente)} * pisT * exp(-pisT * pisT) * pisTalus));
}
if (pisBord > 0.004) {
  if (pisMele()) pisChoisit(vPisW.xz);
  float loin = length(vViewPosition);
  float pres = 1.0 - smoothstep(uPisFar.x, uPisFar.y, loin);
  float pente = length(vPisN.xz) / max(vPisN.y, 0.001);
  // On the flat a groomer leaves no lines.
  float raide = smoothstep(0.07, 0.20, pente);
  if (uPisVel.x > 0.001 && pres > 0.002 && raide > 0.002) {
    vec2 axe = length(pisD) < 0.05 ? vPisN.xz : pisD;
    axe = length(axe) > 0.0001 ? normalize(axe) : vec2(1.0, 0.0);
    vec2 flanc = vec2(-axe.y, axe.x);
    vec2 peigne = texture2D(uPisNrm, vec2(pisC, dot(vPisW.xz, axe)) / uPisVel.y).xy * 2.0 - 1.0;
    vec3 plan = normalize((viewMatrix * vec4(vPisN, 0.0)).xyz);
    normal = normalize(mix(normal, plan, pisBord * uPisVel.z * raide));
    normal = normalize(normal + pisVue(flanc * peigne.x + axe * peigne.y)
      * uPisVel.x * mix(1.0, ${nombre(LECTURE.sillons)}, uPisLecture) * pisBord * pres * raide);
  }
  vec2 p = vPisW.xz / max(0.01, uPisGrain.y);
  // Seen flat it is finer than a pixel long before it is far. The face of a jump is seen from the front:
  // there it would come back, coarse as felt.
  float grain = (1.0 - smoothstep(0.5, 1.2, length(fwidth(p)))) * (1.0 - smoothstep(9.0, 24.0, loin));
  if (uPisGrain.x > 0.001 && grain > 0.002) {
    // Two sizes, each turned its own way: one alone, in rows along x and z, looks like felt.
    vec2 g = pisGrain(p, mat2(0.80, 0.60, -0.60, 0.80)) + pisGrain(p / 2.7, mat2(0.39, -0.92, 0.92, 0.39));
    normal = normalize(normal + pisVue(g) * 0.7 * uPisGrain.x * pisBord * grain);
  }
  // Ridges of snow between two passes; gone before they are finer than a pixel.
  float fin = (1.0 - smoothstep(100.0, 230.0, loin)) * (1.0 - smoothstep(0.18, 0.65, fwidth(pisC)));
  if (uPisLecture > 0.5 && length(pisD) > 0.05 && fin > 0.002) {
    vec2 axe = normalize(pisD);
    float c = (fract(pisC / ${nombre(LECTURE.passage)} + 0.5) - 0.5) * ${nombre(LECTURE.passage)};
    float p = c / ${nombre(LECTURE.largeur)};
    float bord = ${nombre((2 * LECTURE.hauteur) / LECTURE.largeur)} * p * exp(-p * p);
    normal = normalize(normal + pisVue(vec2(-axe.y, axe.x)) * bord * pisBord * fin);
  }
}
`;

/** Adds code after an anchor of a shader. */
function apres(texte: string, ancre: string, code: string): string {
  return texte.replace(`#include <${ancre}>`, `#include <${ancre}>\n${code}`);
}

/** Draws the groomed pistes on a material, once. */
export function applyPistes(mat: Material | null | undefined): void {
  if (!mat || !('isMeshStandardMaterial' in mat) || mat.userData.pistes) return;
  mat.userData.pistes = true;
  greffe(mat, 'pistes', (shader, renderer) => {
    const peigne = pisteNormale();
    peigne.anisotropy = renderer.capabilities.getMaxAnisotropy();
    Object.assign(shader.uniforms, uniformes, {
      uPisMap: { value: pisteCharge() },
      uPisNrm: { value: peigne },
    });
    let v = apres(
      shader.vertexShader,
      'begin_vertex',
      'vPisW = (modelMatrix * vec4(position, 1.0)).xyz;',
    );
    v = apres(v, 'beginnormal_vertex', 'vPisN = normalize(mat3(modelMatrix) * objectNormal);');
    shader.vertexShader = `varying vec3 vPisW;\nvarying vec3 vPisN;\n${v}`;
    let f = apres(shader.fragmentShader, 'map_fragment', MASQUE);
    f = apres(f, 'roughnessmap_fragment', RUGOSITE);
    shader.fragmentShader = TETE + apres(f, 'normal_fragment_maps', NORMALE);
  });
}
