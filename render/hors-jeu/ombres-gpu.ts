// Bakes what the ground of a square sees of the moon and of the sky, on the graphics card: a picture of
// depths as seen from the light, then one question for each place of the ground. For authors.
import {
  AddEquation,
  type BufferGeometry,
  Color,
  CustomBlending,
  DepthTexture,
  DoubleSide,
  FloatType,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  NearestFilter,
  NoBlending,
  OneFactor,
  OrthographicCamera,
  Scene,
  ShaderMaterial,
  Vector2,
  Vector3,
  type Vector3Like,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';

export const reglages = {
  /** Side of the picture of depths. */
  OG_CARTE_PX: 4096,
  /** Metres by which a place is lifted towards the light, so that it doesn't hide from itself. */
  OG_BIAIS_M: 0.25,
  /** Texels of that picture: widest soft edge, and the edge of the sky's shadows. */
  OG_PEN_MAX_TX: 24,
  OG_CIEL_FILTRE_TX: 4,
};

/** Metres from the light's camera to the middle of the square. */
const RECUL_M = 4000;
/** Rows that are read back at once: a whole picture would take too much memory. */
const BANDE = 64;

/** Places in a disc, for the search of what hides the light and for its soft edge. */
const DISQUE = [
  [-0.94201624, -0.39906216],
  [0.94558609, -0.76890725],
  [-0.0941841, -0.9293887],
  [0.34495938, 0.2938776],
  [-0.91588581, 0.45771432],
  [-0.81544232, -0.87912464],
  [-0.38277543, 0.27676845],
  [0.97484398, 0.75648379],
  [0.44323325, -0.97511554],
  [0.53742981, -0.4737342],
  [-0.26496911, -0.41893023],
  [0.79197514, 0.19090188],
  [-0.2418884, 0.99706507],
  [-0.81409955, 0.9143759],
  [0.19984126, 0.78641367],
  [0.14383161, -0.1410079],
  ...[
    [-0.62, 0.05],
    [0.42, 0.42],
    [0.18, 0.32],
    [0.72, 0.55],
  ].flatMap(([a, b]) => [
    [a, b],
    [-a, -b],
    [b, -a],
    [-b, a],
  ]),
].map(([x, y]) => new Vector2(x, y));

export interface CasteurGPU {
  geo: BufferGeometry;
  mat: Matrix4;
}

export interface Carre {
  renderer: WebGLRenderer;
  terrain: Mesh;
  casteurs: readonly CasteurGPU[];
  /** Corner and side in metres, and the side in texels. */
  x0: number;
  z0: number;
  cote: number;
  n: number;
  hauteurAt(x: number, z: number): number;
  /** Metres around the square within which something may hide the light. */
  margeM: number;
  /** Height of the tallest caster. */
  hautMax: number;
}

export interface Cuit {
  /** Rows along z, columns along x; 255 where all of the light arrives. */
  buf: Uint8Array;
  nObj: number;
}

/** Directions that carry equal shares of an even sky's light to level ground. */
export function directionsCiel(anneaux = 3, azimuts = 8): Vector3[] {
  return Array.from({ length: anneaux * azimuts }, (_, n) => {
    const k = Math.floor(n / azimuts);
    const e = Math.asin(Math.sqrt((k + 0.5) / anneaux));
    const az = (((n % azimuts) + 0.5 * (k % 2)) * 2 * Math.PI) / azimuts;
    return new Vector3(Math.sin(az) * Math.cos(e), Math.sin(e), Math.cos(az) * Math.cos(e));
  });
}

/** All that hides the light, in a scene of its own, and the heights between which it lies. */
function sceneDe({ terrain, casteurs, x0, z0, cote, hauteurAt, margeM, hautMax }: Carre) {
  const scene = new Scene();
  const mat = new MeshBasicMaterial({ side: DoubleSide, colorWrite: false });
  const formes = new Map<BufferGeometry, Matrix4[]>();
  let nObj = 0;
  for (const { geo, mat: place } of casteurs) {
    const { 12: x, 14: z } = place.elements;
    const demi = cote / 2 + margeM;
    if (Math.abs(x - x0 - cote / 2) > demi || Math.abs(z - z0 - cote / 2) > demi) continue;
    const places = formes.get(geo);
    if (places) places.push(place);
    else formes.set(geo, [place]);
    nObj++;
  }
  const lots = [...formes].map(([geo, places]) => {
    const lot = new InstancedMesh(geo, mat, places.length);
    for (const [i, place] of places.entries()) lot.setMatrixAt(i, place);
    lot.frustumCulled = false;
    return lot;
  });
  const sol = new Mesh(terrain.geometry, mat);
  sol.matrixAutoUpdate = false;
  sol.matrix.copy(terrain.matrixWorld);
  sol.frustumCulled = false;
  scene.add(sol, ...lots);
  let bas = Infinity;
  let haut = -Infinity;
  for (let k = 0; k < 81; k++) {
    const a = ((k % 9) / 8) * (cote + 2 * margeM) - margeM;
    const b = (Math.floor(k / 9) / 8) * (cote + 2 * margeM) - margeM;
    const h = hauteurAt(x0 + a, z0 + b);
    bas = Math.min(bas, h);
    haut = Math.max(haut, h);
  }
  const libere = (): void => {
    mat.dispose();
    for (const lot of lots) lot.dispose();
  };
  return { scene, nObj, bas: bas - 5, haut: haut + hautMax + 5, libere };
}

type Boite = Pick<Carre, 'x0' | 'z0' | 'cote' | 'margeM'> & { bas: number; haut: number };

const _coin = new Vector3();

/** Sees the square and all around it from the light; answers the side of its picture in metres. */
function viseLumiere(camera: OrthographicCamera, vers: Vector3, boite: Boite): number {
  const { x0, z0, cote, margeM, bas, haut } = boite;
  const centre = new Vector3(x0 + cote / 2, (bas + haut) / 2, z0 + cote / 2);
  camera.position.copy(centre).addScaledVector(vers, RECUL_M);
  camera.lookAt(centre);
  camera.updateMatrixWorld();
  const min = new Vector2(Infinity, Infinity);
  const max = new Vector2(-Infinity, -Infinity);
  for (const x of [x0 - margeM, x0 + cote + margeM]) {
    for (const y of [bas, haut]) {
      for (const z of [z0 - margeM, z0 + cote + margeM]) {
        const { x: a, y: b } = _coin.set(x, y, z).applyMatrix4(camera.matrixWorldInverse);
        min.set(Math.min(min.x, a), Math.min(min.y, b));
        max.set(Math.max(max.x, a), Math.max(max.y, b));
      }
    }
  }
  // A square: a texel covers the same metres both ways.
  const large = Math.max(max.x - min.x, max.y - min.y) + 4;
  const milieu = min.add(max).multiplyScalar(0.5);
  camera.left = milieu.x - large / 2;
  camera.right = milieu.x + large / 2;
  camera.bottom = milieu.y - large / 2;
  camera.top = milieu.y + large / 2;
  camera.near = 1;
  camera.far = 2 * RECUL_M;
  camera.updateProjectionMatrix();
  return large;
}

/** Sees the square from above, x to the right and z down. */
function viseSol({ x0, z0, cote, bas, haut }: Boite): OrthographicCamera {
  const demi = cote / 2;
  const camera = new OrthographicCamera(-demi, demi, demi, -demi, 1, haut - bas + 400);
  camera.up.set(0, 0, -1);
  camera.position.set(x0 + demi, haut + 200, z0 + demi);
  camera.lookAt(x0 + demi, 0, z0 + demi);
  return camera;
}

const SOMMETS = `
varying vec3 vLieu;
varying vec3 vNormale;
void main() {
  vec4 lieu = modelMatrix * vec4(position, 1.0);
  vLieu = lieu.xyz;
  vNormale = mat3(modelMatrix) * normal;
  gl_Position = projectionMatrix * viewMatrix * lieu;
}`;

const LUMIERE = `
uniform sampler2D uProf;
uniform mat4 uVue;
uniform vec3 uVers;
uniform float uPx;
uniform float uTexelM;
uniform float uProfM;
uniform float uBiaisM;
uniform float uTanPen;
uniform float uPenMax;
uniform float uPenFixe;
uniform float uPoids;
uniform vec2 uDisque[${DISQUE.length}];
varying vec3 vLieu;
varying vec3 vNormale;
float eclaire() {
  vec3 n = normalize(vNormale);
  float rase = 1.0 - abs(dot(n, uVers));
  vec3 p = vLieu + n * uBiaisM * (0.5 + 1.5 * rase) + uVers * uBiaisM;
  vec3 c = (uVue * vec4(p, 1.0)).xyz * 0.5 + 0.5;
  if (c.x < 0.0 || c.y < 0.0 || c.x > 1.0 || c.y > 1.0) return 1.0;
  float prof = c.z - uBiaisM / uProfM;
  float rayon = uPenFixe;
  if (rayon == 0.0) {
    // How far away is what hides the light? The farther, the softer its edge.
    float somme = 0.0;
    float caches = 0.0;
    for (int i = 0; i < ${DISQUE.length}; i++) {
      float d = texture2D(uProf, c.xy + uDisque[i] * uPenMax / uPx).r;
      if (d < prof) {
        somme += d;
        caches += 1.0;
      }
    }
    if (caches == 0.0) return 1.0;
    rayon = clamp((c.z - somme / caches) * uProfM * uTanPen / uTexelM, 0.75, uPenMax);
  }
  float vus = 0.0;
  for (int i = 0; i < ${DISQUE.length}; i++) {
    vus += step(prof, texture2D(uProf, c.xy + uDisque[i] * rayon / uPx).r);
  }
  return vus / ${DISQUE.length}.0;
}
void main() {
  gl_FragColor = vec4(vec3(eclaire() * uPoids), 1.0);
}`;

function lisTampon(renderer: WebGLRenderer, cible: WebGLRenderTarget, n: number): Uint8Array {
  const buf = new Uint8Array(n * n);
  const bande = new Uint8Array(4 * n * Math.min(BANDE, n));
  for (let y = 0; y < n; y += BANDE) {
    const lignes = Math.min(BANDE, n - y);
    renderer.readRenderTargetPixels(cible, 0, y, n, lignes, bande);
    // The card's first row is the last one along z.
    for (let j = 0; j < lignes; j++) {
      const vers = (n - 1 - y - j) * n;
      for (let i = 0; i < n; i++) buf[vers + i] = bande[4 * (j * n + i)];
    }
  }
  return buf;
}

/** Leaves the renderer as it was, whatever happens. */
function avecRenderer<T>(renderer: WebGLRenderer, fait: () => T): T {
  const cible = renderer.getRenderTarget();
  const { autoClear } = renderer;
  const couleur = renderer.getClearColor(new Color());
  const alpha = renderer.getClearAlpha();
  try {
    return fait();
  } finally {
    renderer.setRenderTarget(cible);
    renderer.autoClear = autoClear;
    renderer.setClearColor(couleur, alpha);
  }
}

interface Eclairage {
  regards: readonly Vector3[];
  /** Tangent of the light's apparent width; 0 for the fixed soft edge of the sky. */
  tanPen: number;
  biaisM(vers: Vector3): number;
  /** What stands where the ground doesn't: 1 lit, 0 dark. */
  fond: 0 | 1;
}

function cuis(carre: Carre, { regards, tanPen, biaisM, fond }: Eclairage): Cuit {
  const { renderer, terrain, n } = carre;
  const { OG_CARTE_PX, OG_PEN_MAX_TX, OG_CIEL_FILTRE_TX } = reglages;
  const px = Math.min(OG_CARTE_PX, renderer.capabilities.maxTextureSize);
  const { scene, nObj, bas, haut, libere } = sceneDe(carre);
  const boite = { ...carre, bas, haut };
  const profondeurs = new WebGLRenderTarget(px, px, {
    minFilter: NearestFilter,
    magFilter: NearestFilter,
    depthTexture: new DepthTexture(px, px, FloatType),
  });
  const image = new WebGLRenderTarget(n, n, { depthBuffer: fond === 1 });
  const lumiere = new OrthographicCamera();
  const uniforms = {
    uProf: { value: profondeurs.depthTexture },
    uVue: { value: new Matrix4() },
    uVers: { value: new Vector3() },
    uPx: { value: px },
    uTexelM: { value: 1 },
    uProfM: { value: 2 * RECUL_M - 1 },
    uBiaisM: { value: 0 },
    uTanPen: { value: tanPen },
    uPenMax: { value: OG_PEN_MAX_TX },
    uPenFixe: { value: tanPen ? 0 : OG_CIEL_FILTRE_TX },
    uPoids: { value: 1 / regards.length },
    uDisque: { value: DISQUE },
  };
  const question = new ShaderMaterial({
    uniforms,
    vertexShader: SOMMETS,
    fragmentShader: LUMIERE,
    side: DoubleSide,
    toneMapped: false,
    // Many directions add up; one replaces what was there.
    blending: regards.length > 1 ? CustomBlending : NoBlending,
    blendEquation: AddEquation,
    blendSrc: OneFactor,
    blendDst: OneFactor,
    depthTest: fond === 1,
    depthWrite: fond === 1,
  });
  const sol = new Mesh(terrain.geometry, question);
  sol.matrixAutoUpdate = false;
  sol.matrix.copy(terrain.matrixWorld);
  sol.frustumCulled = false;
  const dessous = new Scene().add(sol);
  const deHaut = viseSol(boite);
  try {
    return avecRenderer(renderer, () => {
      renderer.setRenderTarget(image);
      renderer.setClearColor(fond ? 0xffffff : 0x000000, 1);
      renderer.clear();
      for (const vers of regards) {
        uniforms.uTexelM.value = viseLumiere(lumiere, vers, boite) / px;
        uniforms.uVers.value.copy(vers);
        uniforms.uBiaisM.value = biaisM(vers);
        uniforms.uVue.value.multiplyMatrices(lumiere.projectionMatrix, lumiere.matrixWorldInverse);
        renderer.autoClear = true;
        renderer.setRenderTarget(profondeurs);
        renderer.render(scene, lumiere);
        renderer.autoClear = false;
        renderer.setRenderTarget(image);
        renderer.render(dessous, deHaut);
      }
      return { buf: lisTampon(renderer, image, n), nObj };
    });
  } finally {
    libere();
    question.dispose();
    image.dispose();
    profondeurs.depthTexture?.dispose();
    profondeurs.dispose();
  }
}

/** Moonlight on a square; `penombreDeg` is the apparent width of the moon. */
export function cuireTuileGPU(carre: Carre, lune: Vector3Like, penombreDeg = 1): Cuit {
  return cuis(carre, {
    regards: [new Vector3().copy(lune).normalize()],
    tanPen: Math.tan((penombreDeg * Math.PI) / 180),
    biaisM: () => reglages.OG_BIAIS_M,
    fond: 1,
  });
}

/** Share of the sky that a square sees. */
export function cuireCielGPU(carre: Carre, regards = directionsCiel()): Cuit {
  // Low directions graze the slopes.
  const biaisM = ({ y }: Vector3) => reglages.OG_BIAIS_M * (1 + 2 * (1 - y));
  return cuis(carre, { regards, tanPen: 0, biaisM, fond: 0 });
}
