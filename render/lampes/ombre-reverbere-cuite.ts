// Shadows of what stands under street lamps. Nothing of it moves: each lamp looks down once and
// keeps in its tile of one picture how far the first thing lies in each direction. A few lamps at a
// time, and behind the title, so that no ride pays for it.
import {
  type BufferGeometry,
  Color,
  CustomBlending,
  DataTexture,
  DoubleSide,
  type IUniform,
  type Matrix4,
  Mesh,
  MinEquation,
  NearestFilter,
  OneFactor,
  PerspectiveCamera,
  RedFormat,
  Scene,
  ShaderMaterial,
  Sphere,
  Vector3,
  type Vector3Like,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { etatJeu } from '../../etat/etat-jeu';
import { lumiereFeu } from './reserve';

export const reglages = { ENABLE_OMBRE_REVERBERE_CUITE: true };

const TUILE_PX = 128;
/** Room for the lamps of villages, pumptrack and forest, and for some more. */
const PAR_LIGNE = 14;
const COTE_PX = TUILE_PX * PAR_LIGNE;
/** Half opening of a lamp's look, as a tangent: 60°. */
const OUVERTURE = Math.sqrt(3);
/** Metres from a lamp between which things cast. Nearer is the lantern itself. */
const PROCHE_M = 1;
const PORTEE_M = 12;
/** Snow doesn't shade itself. */
const BIAIS_M = 0.12;
/** Larger things are ground or sky. */
const RAYON_MAX_M = 40;
const PAR_IMAGE = 6;
/** Draw calls after which an image bakes no further lamp: in a village each costs dozens. */
const APPELS_PAR_IMAGE = 30;

/** Calls `fait` with the shape and the place of everything that stands still and may cast. */
export type Casteurs = (fait: (forme: BufferGeometry, place: Matrix4) => void) => void;

const lampes: Vector3[] = [];
const tuiles = new Map<string, number>();

/** Lamps still to bake; what they see hangs in `decor`. */
const file: number[] = [];
const decor = new Scene();
decor.matrixWorldAutoUpdate = false;
let demandee = false;
let atlas: WebGLRenderTarget | null = null;
/** During play every other image bakes, and draws neither the fire's shadow nor the moon's. */
let cuisson = false;
/** Images since one did. */
let repos = 0;

/** Whether this image bakes lamps. */
export function ombreCuiteOccupe(): boolean {
  return cuisson;
}

const rien = new DataTexture(new Uint8Array([255]), 1, 1, RedFormat);
rien.needsUpdate = true;

/** Shared by all lamp pools. */
export const uniformesOmbreCuite: Record<string, IUniform> = {
  uOrCuite: { value: rien },
  /** 1 once a first bake is complete. */
  uOrCuiteOn: { value: 0 },
};

/** `ombreCuite(P, L, tuile)`: share of the light of a lamp at L that things take from point P. */
export const GLSL_OMBRE_CUITE = `
uniform sampler2D uOrCuite;
uniform float uOrCuiteOn;

// Comparisons are blended, not distances: an edge is a gradient, not a staircase.
float ocLecture(vec2 px, vec2 bas, float d) {
  vec2 p = clamp(px, bas + 2.0, bas + ${TUILE_PX - 3}.0) - 0.5;
  vec2 f = fract(p);
  ivec2 k = ivec2(floor(p));
  vec4 loin = vec4(
    texelFetch(uOrCuite, k, 0).r,
    texelFetch(uOrCuite, k + ivec2(1, 0), 0).r,
    texelFetch(uOrCuite, k + ivec2(0, 1), 0).r,
    texelFetch(uOrCuite, k + ivec2(1, 1), 0).r);
  vec4 cache = step(loin, vec4(d));
  return mix(mix(cache.x, cache.y, f.x), mix(cache.z, cache.w, f.x), f.y);
}

float ombreCuite(vec3 P, vec3 L, float tuile) {
  vec3 v = P - L;
  if (uOrCuiteOn < 0.5 || tuile < -0.5 || v.y > -0.05) return 0.0;
  vec2 vue = vec2(v.x, -v.z) / (-v.y * ${OUVERTURE.toFixed(5)});
  if (max(abs(vue.x), abs(vue.y)) > 0.97) return 0.0;
  float n = floor(tuile + 0.5);
  vec2 bas = vec2(mod(n, ${PAR_LIGNE}.0), floor(n / ${PAR_LIGNE}.0)) * ${TUILE_PX}.0;
  vec2 px = bas + (vue * 0.5 + 0.5) * ${TUILE_PX}.0;
  float d = (length(v) - ${BIAIS_M}) / ${PORTEE_M}.0;
  return 0.25 * (ocLecture(px - 0.75, bas, d) + ocLecture(px + 0.75, bas, d)
    + ocLecture(px + vec2(0.75, -0.75), bas, d) + ocLecture(px + vec2(-0.75, 0.75), bas, d));
}
`;

/**
 * Number of a lamp's tile, -1 when all are taken. The same `cle` keeps its tile wherever the lamp
 * moves; a lamp that is new or has moved is baked.
 */
export function tuileOmbreLampe({ x, y, z }: Vector3Like, cle: string): number {
  const connue = tuiles.get(cle);
  if (connue !== undefined) {
    const place = lampes[connue];
    if (Math.abs(place.x - x) + Math.abs(place.y - y) + Math.abs(place.z - z) > 0.02) {
      place.set(x, y, z);
      demandee = true;
    }
    return connue;
  }
  if (lampes.length === PAR_LIGNE ** 2) return -1;
  tuiles.set(cle, lampes.length);
  demandee = true;
  return lampes.push(new Vector3(x, y, z)) - 1;
}

/** Bakes all lamps anew: something under them has changed. */
export function ombreCuiteRedemande(): void {
  demandee = true;
}

export function etatOmbreCuite() {
  return {
    lampes: lampes.length,
    en_cours: file.length > 0,
    demandee,
    objets: decor.children.length,
  };
}

// The smallest distance stays: that replaces a depth buffer.
const matiere = new ShaderMaterial({
  uniforms: { uLampe: { value: new Vector3() } },
  vertexShader: `
varying vec3 vLieu;
void main() {
  vec4 lieu = modelMatrix * vec4(position, 1.0);
  vLieu = lieu.xyz;
  gl_Position = projectionMatrix * viewMatrix * lieu;
}`,
  fragmentShader: `
uniform vec3 uLampe;
varying vec3 vLieu;
void main() {
  gl_FragColor = vec4(clamp(distance(vLieu, uLampe) / ${PORTEE_M}.0, 0.0, 1.0));
}`,
  side: DoubleSide,
  depthTest: false,
  depthWrite: false,
  blending: CustomBlending,
  blendEquation: MinEquation,
  blendSrc: OneFactor,
  blendDst: OneFactor,
});

const oeil = new PerspectiveCamera(120, 1, PROCHE_M, PORTEE_M);
oeil.up.set(0, 0, -1);

const _sphere = new Sphere();

/** Cells this wide know all lamps whose reach something in them can touch: a wood has few. */
const CASE_M = PORTEE_M + RAYON_MAX_M;
const cases = new Map<string, Vector3[]>();

function rangeLampes(): void {
  cases.clear();
  for (const lampe of lampes) {
    const [i, j] = [lampe.x, lampe.z].map((v) => Math.floor(v / CASE_M));
    for (let k = 0; k < 9; k++) {
      const cle = `${i - 1 + (k % 3)},${j - 1 + Math.floor(k / 3)}`;
      const liste = cases.get(cle);
      if (liste) liste.push(lampe);
      else cases.set(cle, [lampe]);
    }
  }
}

/** Whether something within a sphere stands lower than a lamp and in its reach. */
function sousUneLampe({ center, radius }: Sphere): boolean {
  const cle = `${Math.floor(center.x / CASE_M)},${Math.floor(center.z / CASE_M)}`;
  return !!cases
    .get(cle)
    ?.some(
      ({ x, y, z }) =>
        center.y - radius < y && Math.hypot(center.x - x, center.z - z) < PORTEE_M + radius,
    );
}

function prepare(casteurs: Casteurs): void {
  demandee = false;
  rangeLampes();
  casteurs((forme, place) => {
    if (!forme.boundingSphere) forme.computeBoundingSphere();
    _sphere.copy(forme.boundingSphere!).applyMatrix4(place);
    if (!(_sphere.radius <= RAYON_MAX_M) || !sousUneLampe(_sphere)) return;
    const double = new Mesh(forme, matiere);
    double.matrixWorld.copy(place);
    decor.add(double);
  });
  file.push(...lampes.keys());
}

function creeAtlas(): WebGLRenderTarget {
  const cible = new WebGLRenderTarget(COTE_PX, COTE_PX, {
    format: RedFormat,
    minFilter: NearestFilter,
    magFilter: NearestFilter,
    depthBuffer: false,
  });
  cible.scissorTest = true;
  return cible;
}

function cuit(renderer: WebGLRenderer, cible: WebGLRenderTarget, i: number): void {
  const coin = [(i % PAR_LIGNE) * TUILE_PX, Math.floor(i / PAR_LIGNE) * TUILE_PX] as const;
  cible.viewport.set(...coin, TUILE_PX, TUILE_PX);
  cible.scissor.set(...coin, TUILE_PX, TUILE_PX);
  const { x, y, z } = lampes[i];
  matiere.uniforms.uLampe.value.copy(lampes[i]);
  matiere.uniformsNeedUpdate = true;
  oeil.position.set(x, y, z);
  oeil.lookAt(x, y - 1, z);
  oeil.updateMatrixWorld();
  renderer.setRenderTarget(cible);
  renderer.clear();
  renderer.render(decor, oeil);
}

const _fond = new Color();

/** Each image, the title's too: bakes a few lamps while some wait. */
export function ombreCuiteMaj(renderer: WebGLRenderer, casteurs: Casteurs, actif: boolean): void {
  const on = actif && reglages.ENABLE_OMBRE_REVERBERE_CUITE;
  cuisson = false;
  uniformesOmbreCuite.uOrCuiteOn.value = on && uniformesOmbreCuite.uOrCuite.value !== rien ? 1 : 0;
  if (!on || !lampes.length) return;
  if (demandee && !file.length) prepare(casteurs);
  if (!file.length) return;
  // A fire whose shadow is never drawn must not hold the lamps up.
  cuisson = !etatJeu.playing || repos >= (lumiereFeu.shadow.needsUpdate ? 2 : 1);
  repos = cuisson ? 0 : repos + 1;
  if (!cuisson) return;
  atlas ??= creeAtlas();
  const { autoClear } = renderer;
  const alpha = renderer.getClearAlpha();
  renderer.getClearColor(_fond);
  renderer.setClearColor(0xffffff, 1);
  renderer.autoClear = false;
  let appels = 0;
  try {
    for (let n = 0; n < PAR_IMAGE && file.length && appels < APPELS_PAR_IMAGE; n++) {
      // Taken out first: what can't be baked isn't tried again in each image.
      cuit(renderer, atlas, file.shift()!);
      appels += renderer.info.render.calls;
    }
  } finally {
    renderer.setRenderTarget(null);
    renderer.setClearColor(_fond, alpha);
    renderer.autoClear = autoClear;
  }
  if (file.length) return;
  decor.clear();
  uniformesOmbreCuite.uOrCuite.value = atlas.texture;
}
