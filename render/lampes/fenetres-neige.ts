// What the windows of houses do outside: a glow around each pane, and its light on the snow before
// the wall. A village has a hundred panes: each kind of light is drawn at once.

import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  type Object3D,
  ShaderMaterial,
  Vector2,
  Vector3,
} from 'three';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import {
  FENETRE_DESSIN,
  GLSL_FENETRE_DESSIN,
  lampesDerriereVitres,
  uniformesFenetreDessin,
} from './fenetre-dessin';
import { poseLumieres } from './flaques';
import type { Halo } from './halos';
import {
  GLSL_OMBRE_REVERBERE,
  OMBRE_REVERBERE,
  portesOmbre,
  uniformesOmbreReverbere,
} from './ombre-reverbere';
import { vitresDe } from './vitres';

export const reglages = {
  /** Size of a glow as a share of its pane's, and its strength: a wide one, and its core. */
  WIN_HALO_SIZE: 2.6,
  WIN_HALO_OP: 0.55,
  WIN_CORE_SIZE: 0.8,
  WIN_CORE_OP: 0.6,
  /** How far before the glass the glow hangs, as a share of the pane's size. */
  WIN_OFFSET: 0.12,
  /** Light on the snow: from how far before the wall, up to where, and how many panes wide. */
  SPILL_OUT: 0.3,
  SPILL_LEN: 8,
  SPILL_WIDE: 4.2,
  /** Its strength and colour. */
  SPILL_OP: 1,
  SPILL_COL: 0xffb050,
  /** Panes and bars show in it. */
  ENABLE_FENETRE_DESSIN: true,
};

/** Least length of the light, in metres. */
const LONGUEUR_MIN = 0.1;
const COUPES = 8;
const LEVE_M = 0.08;

/** One pane in the world. */
interface Fenetre {
  lampe: Vector3;
  /** Across the pane, level. */
  travers: Vector3;
  demiLarge: number;
  demiHaut: number;
  tuile: number;
  /** Scale of its house. */
  k: number;
}

function fenetresDe(maison: Object3D): Fenetre[] {
  maison.updateWorldMatrix(true, true);
  const k = new Vector3().setFromMatrixColumn(maison.matrixWorld, 0).length() || 1;
  return vitresDe(maison).map(({ centre, dehors, demiLarge, demiHaut, tuile }) => {
    const n = dehors.clone().transformDirection(maison.matrixWorld).setY(0).normalize();
    return {
      lampe: centre.clone().applyMatrix4(maison.matrixWorld),
      travers: new Vector3(n.z, 0, -n.x),
      demiLarge: demiLarge * k,
      demiHaut: demiHaut * k,
      tuile,
      k,
    };
  });
}

const longueur = (): number => Math.max(LONGUEUR_MIN, reglages.SPILL_LEN - reglages.SPILL_OUT);

/** A sheet on the drawn ground before each pane. */
function nappes(fenetres: readonly Fenetre[]): BufferGeometry {
  const cote = COUPES + 1;
  const n = cote ** 2;
  const places = new Float32Array(3 * n * fenetres.length);
  const vitres = new Float32Array(4 * n * fenetres.length);
  const cadres = new Float32Array(4 * n * fenetres.length);
  const echelles = new Float32Array(n * fenetres.length);
  const faces: number[] = [];
  fenetres.forEach(({ lampe, travers: t, demiLarge, demiHaut, tuile, k }, rang) => {
    const debut = rang * n;
    for (let i = 0; i < n; i++) {
      const loin = reglages.SPILL_OUT + longueur() * (Math.floor(i / cote) / COUPES);
      const travers = reglages.SPILL_WIDE * demiLarge * ((2 * (i % cote)) / COUPES - 1);
      const x = lampe.x + travers * t.x - loin * t.z;
      const z = lampe.z + travers * t.z + loin * t.x;
      places.set([x, hDessineXZ(x, z) + LEVE_M, z], 3 * (debut + i));
      vitres.set([lampe.x, lampe.y, lampe.z, demiLarge], 4 * (debut + i));
      cadres.set([t.x, t.z, demiHaut, tuile], 4 * (debut + i));
      if (i % cote === COUPES || i >= n - cote) continue;
      const [a, b, c, d] = [i, i + 1, i + cote, i + cote + 1].map((q) => debut + q);
      faces.push(a, c, b, b, c, d);
    }
    echelles.fill(k, debut, debut + n);
  });
  const geo = new BufferGeometry().setIndex(faces);
  geo.setAttribute('position', new BufferAttribute(places, 3));
  geo.setAttribute('aVitre', new BufferAttribute(vitres, 4));
  geo.setAttribute('aCadre', new BufferAttribute(cadres, 4));
  geo.setAttribute('aEchelle', new BufferAttribute(echelles, 1));
  geo.computeBoundingSphere();
  return geo;
}

const { FENETRE_R_MIN, FENETRE_R_MAX } = OMBRE_REVERBERE;

const uTeinte = { value: new Color() };
/** Of soft light, and of the window's. */
const uForces = { value: new Vector2() };
/** Recess, length and width. */
const uNappe = { value: new Vector3() };

function matiereNappes(): ShaderMaterial {
  return new ShaderMaterial({
    name: 'flaque-fenetre',
    uniforms: {
      ...uniformesOmbreReverbere,
      ...uniformesFenetreDessin,
      uOrPorte: portesOmbre.fenetres,
      uTeinte,
      uForces,
      uNappe,
    },
    vertexShader: `
attribute vec4 aVitre;
attribute vec4 aCadre;
attribute float aEchelle;
varying vec4 vVitre;
varying vec4 vCadre;
varying float vEchelle;
varying vec3 vLieu;
void main() {
  vVitre = aVitre;
  vCadre = aCadre;
  vEchelle = aEchelle;
  vLieu = position;
  gl_Position = projectionMatrix * viewMatrix * vec4(position, 1.0);
}`,
    fragmentShader: `
uniform vec3 uTeinte;
uniform vec2 uForces;
uniform vec3 uNappe;
uniform float uOrPorte;
varying vec4 vVitre;
varying vec4 vCadre;
varying float vEchelle;
varying vec3 vLieu;
${GLSL_OMBRE_REVERBERE}${GLSL_FENETRE_DESSIN}
void main() {
  vec3 t = vec3(vCadre.x, 0.0, vCadre.y);
  vec3 ecart = vLieu - vVitre.xyz;
  float loin = (dot(ecart, vec3(-t.z, 0.0, t.x)) - uNappe.x) / uNappe.y;
  float cote = abs(dot(ecart, t)) / (uNappe.z * vVitre.w);
  float bord = (1.0 - smoothstep(0.5, 1.0, loin)) * (1.0 - smoothstep(0.5, 1.0, cote));
  // From a room high above, no soft light reaches the foot of the wall.
  float diffus = pow(max(0.0, 1.0 - length(vec2(loin, cote))), 4.0) * (1.0 - smoothstep(7.0, 12.0, -ecart.y));
  float dessin = fenetreDessin(vLieu, vVitre.xyz, t, vec2(vVitre.w, vCadre.z), vCadre.w, vEchelle);
  float part = uForces.x * diffus + uForces.y * dessin * bord * bord;
  if (part <= 0.0) discard;
  part *= 1.0 - uOrPorte * ombreLugeur(vLieu, vVitre.xyz, clamp(vVitre.w, ${FENETRE_R_MIN}, ${FENETRE_R_MAX}));
  gl_FragColor = vec4(uTeinte * part, 1.0);
  #include <colorspace_fragment>
}`,
    transparent: true,
    depthWrite: false,
    blending: AdditiveBlending,
    toneMapped: false,
  });
}

let matiere: ShaderMaterial | null = null;

/** Two glows on each pane, a wide one and its core, just before the glass. */
function halosDe({ lampe, travers, demiLarge, demiHaut }: Fenetre): Halo[] {
  const { WIN_HALO_SIZE, WIN_HALO_OP, WIN_CORE_SIZE, WIN_CORE_OP, WIN_OFFSET } = reglages;
  const d = 2 * Math.max(demiLarge, demiHaut);
  const devant = d * WIN_OFFSET + 0.04;
  const place = {
    x: lampe.x - devant * travers.z,
    y: lampe.y,
    z: lampe.z + devant * travers.x,
  };
  return [
    { place, taille: d * WIN_HALO_SIZE, force: WIN_HALO_OP, couleur: 0xffb050 },
    { place, taille: d * WIN_CORE_SIZE, force: WIN_CORE_OP, couleur: 0xffcf80 },
  ];
}

/** Lights the windows of these houses, which stand in their last place; answers their glows. */
export function fenetresPosees(maisons: readonly Object3D[]): Halo[] {
  const fenetres = maisons.flatMap(fenetresDe);
  const { SPILL_OUT, SPILL_LEN, SPILL_WIDE, SPILL_OP, SPILL_COL } = reglages;
  const { AMBIANT, GAIN } = FENETRE_DESSIN;
  uNappe.value.set(SPILL_OUT, longueur(), SPILL_WIDE);
  uTeinte.value.set(SPILL_COL);
  uForces.value.set(AMBIANT, reglages.ENABLE_FENETRE_DESSIN ? GAIN : 0).multiplyScalar(SPILL_OP);
  lampesDerriereVitres();
  matiere ??= matiereNappes();
  poseLumieres('fenetres', fenetres, nappes, matiere, SPILL_LEN);
  return fenetres.flatMap(halosDe);
}
