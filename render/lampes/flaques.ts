// Pools of light on the snow: a disc laid on the drawn ground under each street lamp. It brightens
// what is drawn already, so tracks and grain stay. Neighbours share one draw call.
import {
  BufferAttribute,
  BufferGeometry,
  Color,
  type ColorRepresentation,
  CustomBlending,
  DstColorFactor,
  type IUniform,
  type Material,
  Mesh,
  OneFactor,
  ShaderMaterial,
  type Vector3Like,
  ZeroFactor,
} from 'three';

import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { flaquesAllumees } from './eclairage';
import {
  GLSL_OMBRE_REVERBERE,
  OMBRE_REVERBERE,
  portesOmbre,
  uniformesOmbreReverbere,
} from './ombre-reverbere';
import { GLSL_OMBRE_CUITE, tuileOmbreLampe, uniformesOmbreCuite } from './ombre-reverbere-cuite';

export const reglages = {
  /** Size on the screen in pixels below which a pool of light is hidden. */
  FLAQUE_CULL_PX: 10,
};

/** Width of a lamp's pool in metres. */
export const LAMPADAIRE_FLAQUE_M = 13;
/** All light of a street lamp. Whoever changes its colour changes it here, in each line. */
export const LUMIERE_LAMPADAIRE = {
  /** Brighter, the lantern's amber would burn to white. */
  lanterne: new Color(0xffb25e),
  /** Glow in the air around it, and its beam. */
  halo: 0xffa848,
  faisceau: 0xffc074,
  /** Strength of each colour: snow is drawn up to twice as bright, and turns from blue to amber. */
  neige: new Color(1, 0.62, 0.12),
  /** Warm white on whoever passes. */
  passant: 0xffd9a0,
};
const ANNEAUX = 5;
const SECTEURS = 24;
const LEVE_M = 0.06;
/** A pool on the verge of vanishing must not blink. */
const HYSTERESE = 0.88;
/** Lights within this distance of one another are drawn at once. */
const VOISINS_M = 600;

export interface Flaque {
  /** The bulb. */
  lampe: Vector3Like;
  /** Names a lamp in whose light things throw shadows, wherever it moves. */
  cle?: string;
  /** Handed on to the material, as `lampT`. */
  t?: number;
}

/** Discs on the ground, one for each lamp. */
export function geometrieFlaquesLampadaires(flaques: readonly Flaque[]): BufferGeometry {
  const n = 1 + ANNEAUX * SECTEURS;
  const places = new Float32Array(3 * n * flaques.length);
  const lampes = new Float32Array(4 * n * flaques.length);
  const temps = new Float32Array(n * flaques.length);
  const faces: number[] = [];
  flaques.forEach(({ lampe, cle, t = 0 }, rang) => {
    const tuile = cle ? tuileOmbreLampe(lampe, cle) : -1;
    const debut = rang * n;
    for (let k = 0; k < n; k++) {
      const anneau = Math.ceil(k / SECTEURS);
      const a = (2 * Math.PI * k) / SECTEURS;
      const r = (LAMPADAIRE_FLAQUE_M / 2) * (anneau / ANNEAUX);
      const x = lampe.x + r * Math.cos(a);
      const z = lampe.z + r * Math.sin(a);
      places.set([x, hDessineXZ(x, z) + LEVE_M, z], 3 * (debut + k));
      lampes.set([lampe.x, lampe.y, lampe.z, tuile], 4 * (debut + k));
      temps[debut + k] = t;
    }
    for (let k = 1; k < n; k++) {
      const suivant = k % SECTEURS ? k + 1 : k + 1 - SECTEURS;
      const dedans = Math.max(0, k - SECTEURS);
      faces.push(debut + dedans, debut + suivant, debut + k);
      if (dedans) faces.push(debut + dedans, debut + suivant - SECTEURS, debut + suivant);
    }
  });
  const geo = new BufferGeometry().setIndex(faces);
  geo.setAttribute('position', new BufferAttribute(places, 3));
  geo.setAttribute('aLampe', new BufferAttribute(lampes, 4));
  geo.setAttribute('lampT', new BufferAttribute(temps, 1));
  geo.computeBoundingSphere();
  return geo;
}

/** What a kind of lamp may add: GLSL for its share of light, 0 to 1, which may read `vT`. */
export interface Modulation {
  uniforms: Record<string, IUniform>;
  /** Declarations, then the expression. */
  entete: string;
  part: string;
}

export function materiauFlaqueLampadaire(
  couleur: ColorRepresentation = LUMIERE_LAMPADAIRE.neige,
  module: Modulation = { uniforms: {}, entete: '', part: '1.0' },
): ShaderMaterial {
  return new ShaderMaterial({
    name: 'flaque-lampadaire',
    uniforms: {
      ...uniformesOmbreReverbere,
      ...uniformesOmbreCuite,
      ...module.uniforms,
      uOrPorte: portesOmbre.lampes,
      uTeinte: { value: new Color(couleur) },
    },
    vertexShader: `
attribute vec4 aLampe;
attribute float lampT;
varying vec4 vLampe;
varying vec3 vLieu;
varying float vT;
void main() {
  vLampe = aLampe;
  vT = lampT;
  vLieu = position;
  gl_Position = projectionMatrix * viewMatrix * vec4(position, 1.0);
}`,
    fragmentShader: `
uniform vec3 uTeinte;
uniform float uOrPorte;
varying vec4 vLampe;
varying vec3 vLieu;
varying float vT;
${GLSL_OMBRE_REVERBERE}${GLSL_OMBRE_CUITE}${module.entete}
void main() {
  float r = distance(vLieu.xz, vLampe.xz) / ${(LAMPADAIRE_FLAQUE_M / 2).toFixed(2)};
  if (r > 1.0) discard;
  float part = pow(1.0 - r * r, 2.2) * (${module.part});
  if (part < 0.004) discard;
  float ombre = uOrPorte * ombreLugeur(vLieu, vLampe.xyz, ${OMBRE_REVERBERE.BULBE_M});
  ombre = max(ombre, ombreCuite(vLieu, vLampe.xyz, vLampe.w));
  gl_FragColor = vec4(uTeinte * part * (1.0 - ombre), 1.0);
}`,
    transparent: true,
    depthWrite: false,
    blending: CustomBlending,
    blendSrc: DstColorFactor,
    blendDst: OneFactor,
    blendSrcAlpha: ZeroFactor,
    blendDstAlpha: OneFactor,
    toneMapped: false,
  });
}

/** A mesh of pools, and the size in metres of one of them. */
interface Lot {
  mesh: Mesh;
  taille: number;
}

/** Every light on the snow, by what throws it. */
const lots = new Map<string, Lot[]>();

/** Lists of neighbours: one village, one list. */
function voisins<T extends { lampe: Vector3Like }>(lumieres: readonly T[]): T[][] {
  const groupes: T[][] = [];
  for (const l of lumieres) {
    const proche = groupes.find(
      ([{ lampe }]) => Math.hypot(lampe.x - l.lampe.x, lampe.z - l.lampe.z) < VOISINS_M,
    );
    if (proche) proche.push(l);
    else groupes.push([l]);
  }
  return groupes;
}

/**
 * Lays light on the snow in place of what `source` had laid before: one mesh for each group of
 * neighbours. `taille` is the size of one pool in metres.
 */
export function poseLumieres<T extends { lampe: Vector3Like }>(
  source: string,
  lumieres: readonly T[],
  forme: (groupe: T[]) => BufferGeometry,
  matiere: Material,
  taille: number,
): void {
  for (const { mesh } of lots.get(source) ?? []) {
    mesh.removeFromParent();
    mesh.geometry.dispose();
  }
  const nouveaux = voisins(lumieres).map((groupe): Lot => {
    const mesh = new Mesh(forme(groupe), matiere);
    mesh.name = source;
    mesh.userData.lampe = true;
    mesh.renderOrder = 1;
    mesh.matrixAutoUpdate = false;
    return { mesh, taille };
  });
  lots.set(source, nouveaux);
  if (nouveaux.length) etatVue.scene.add(...nouveaux.map(({ mesh }) => mesh));
}

let matiere: ShaderMaterial | null = null;

export function flaquesPosees(flaques: readonly Flaque[]): void {
  matiere ??= materiauFlaqueLampadaire();
  poseLumieres('flaques', flaques, geometrieFlaquesLampadaires, matiere, LAMPADAIRE_FLAQUE_M);
}

/** For authors: how many sheets of light lie on the snow, and how many of them are drawn. */
export function flaquesReleve(source?: string) {
  const meshes = [...lots].flatMap(([nom, liste]) => (source && nom !== source ? [] : liste));
  return {
    dessinees: meshes.filter(({ mesh }) => mesh.visible).length,
    total: meshes.length,
  };
}

/** Each image: hides what is too small to be seen, and all of it by day. */
export function flaquesLoinMaj(): void {
  const { camera, renderer } = etatVue;
  if (!renderer) return;
  const parMetre = renderer.domElement.height / 2 / Math.tan((camera.fov * Math.PI) / 360);
  const on = flaquesAllumees();
  for (const liste of lots.values()) {
    for (const { mesh, taille } of liste) {
      const { center, radius } = mesh.geometry.boundingSphere!;
      const d = Math.max(1, camera.position.distanceTo(center) - radius);
      const seuil = reglages.FLAQUE_CULL_PX * (mesh.visible ? HYSTERESE : 1);
      mesh.visible = on && (taille * parMetre) / d >= seuil;
    }
  }
}
