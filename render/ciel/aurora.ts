// Aurora curtains: tall drapes that wind across the sky behind the mountains, sharp below, fading
// upwards, with fine rays. All of them are one mesh, and the shader moves them.
import {
  AdditiveBlending,
  BufferGeometry,
  Color,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  Mesh,
  ShaderMaterial,
} from 'three';
import { clampv } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { NOISE2D_GLSL } from '../scene/shaders';
import { etatBrume } from './bancs-brume';
import { etatNuit } from './lumiere-nuit';

export const reglages = {
  ENABLE_AURORA2: true,
  /** Flat curtains hang in place of the drapes. */
  ENABLE_AURORE_PREMIERE: false,
  ENABLE_AURORA_WAVE: true,
  /** How far and how fast the drapes sway. */
  AURORA_ONDU: 2.2,
  AURORA_SPD: 1,
  /** Height of the drapes' foot above the camera, in metres, and what the valley adds to it. */
  AURORA2_LIFT: 50,
  AURORA2_LIFT_BOTTOM: 800,
  /** The aurora tints the snow. */
  FX_AURORA_SNOW: false,
};

const ECHELLE = 14;
/** Strength against this deep sky. */
const ECLAT = 1.5;
const COLONNES = 130;

/** Radius, angle that it spans, heading, height, foot, seed, strength. */
const DRAPES = [
  [300, 2.6, 0, 115, 34, 1, 1],
  [235, 1.9, 0.55, 88, 52, 4.2, 0.85],
  [400, 2.2, -0.4, 95, 24, 7.7, 0.7],
  [340, 1.7, 3.14, 100, 30, 11.3, 0.8],
  [260, 1.4, 2.6, 70, 46, 14.9, 0.6],
];

function formeDrapes(): BufferGeometry {
  const places: number[] = [];
  const uv: number[] = [];
  const drape: number[] = [];
  const faces: number[] = [];
  for (const [rayon, etendue, cap0, haut, pied, graine, force] of DRAPES) {
    for (let i = 0; i <= COLONNES; i++) {
      const t = i / COLONNES;
      const cap = cap0 + etendue * (t - 0.5);
      const plis =
        0.16 * Math.sin(9.4 * t + graine) +
        0.09 * Math.sin(23.7 * t + 2.7 * graine) +
        0.05 * Math.sin(51 * t + 5.1 * graine);
      const r = rayon * (1 + plis);
      const h = haut * (0.85 + 0.3 * Math.sin(6.3 * t + 1.7 * graine));
      const k = places.length / 3;
      for (const v of [0, 1]) {
        places.push(r * Math.sin(cap), pied + v * h, r * Math.cos(cap));
        uv.push(t, v);
        drape.push(graine, force);
      }
      if (i < COLONNES) faces.push(k, k + 2, k + 1, k + 1, k + 2, k + 3);
    }
  }
  const geo = new BufferGeometry().setIndex(faces);
  geo.setAttribute('position', new Float32BufferAttribute(places, 3));
  geo.setAttribute('uv', new Float32BufferAttribute(uv, 2));
  geo.setAttribute('aDrape', new Float32BufferAttribute(drape, 2));
  return geo;
}

const AURORA2_VERT = `
attribute vec2 aDrape;
uniform float uTime;
uniform float uOndu;
uniform float uSpd;
varying vec2 vUv;
varying vec2 vDrape;
void main() {
  vUv = uv;
  vDrape = aDrape;
  float T = uTime * uSpd;
  float g = aDrape.x;
  vec3 p = position;
  // The foot stays, the top sways.
  float balance = uv.y * uOndu;
  float houle = (0.30 + 0.70 * uv.y) * uOndu;
  p.x += balance * (10.0 * sin(0.21 * T + g + 0.010 * position.z) + 6.0 * sin(0.34 * T + 0.013 * position.x))
    + 4.0 * houle * sin(0.12 * T + 1.9 * g + 8.0 * uv.x);
  p.z += balance * 10.0 * cos(0.17 * T + 1.7 * g + 0.011 * position.x)
    + 4.0 * houle * cos(0.09 * T + 1.3 * g + 6.0 * uv.x);
  gl_Position = projectionMatrix * modelViewMatrix * vec4(p, 1.0);
  // Behind the farthest mountains.
  gl_Position.z = 0.99999 * gl_Position.w;
}`;

const AURORA2_FRAG = `${NOISE2D_GLSL}
uniform float uTime;
uniform float uForce;
varying vec2 vUv;
varying vec2 vDrape;
float plis(vec2 p) { return 0.55 * _n2(p) + 0.30 * _n2(2.7 * p) + 0.15 * _n2(6.1 * p); }
void main() {
  float x = vUv.x;
  float h = vUv.y;
  float g = vDrape.x;
  float q = plis(vec2(6.0 * x + 3.1 * g, 0.045 * uTime + g));
  float dense = smoothstep(0.24, 0.78, q);
  float r1 = _n2(vec2(90.0 * x + 2.2 * q + 7.0 * g, 0.55 * uTime));
  float r2 = _n2(vec2(160.0 * x - 0.8 * uTime, 9.0 * g));
  float rayons = pow(smoothstep(0.30, 1.0, 0.75 * r1 + 0.25 * r2), 1.6);
  float chute = exp(-3.4 * h);
  float bande = smoothstep(0.0, 0.05, h) * (chute + 0.85 * exp(-16.0 * h));
  float bouts = smoothstep(0.0, 0.10, x) * (1.0 - smoothstep(0.90, 1.0, x));
  float a = dense * (0.35 + 0.65 * rayons) * bande * bouts * vDrape.y * uForce;
  a *= 0.78 + 0.22 * sin(0.16 * uTime + 2.0 * g + 3.0 * x);
  vec3 c = mix(vec3(0.16, 1.0, 0.42), vec3(0.30, 0.55, 1.0), smoothstep(0.22, 0.95, h));
  c = mix(vec3(0.35, 0.62, 1.0), c, smoothstep(0.015, 0.14, h));
  gl_FragColor = vec4(c * (1.15 + 0.9 * rayons * chute), a);
}`;

const matiere = new ShaderMaterial({
  vertexShader: AURORA2_VERT,
  fragmentShader: AURORA2_FRAG,
  uniforms: {
    uTime: { value: 0 },
    uForce: { value: 1 },
    uOndu: { value: reglages.AURORA_ONDU },
    uSpd: { value: reglages.AURORA_SPD },
  },
  transparent: true,
  blending: AdditiveBlending,
  depthWrite: false,
  side: DoubleSide,
  toneMapped: false,
  fog: false,
});

export const aurora2Group = new Group();
aurora2Group.name = 'aurores';
aurora2Group.scale.setScalar(ECHELLE);
aurora2Group.visible = reglages.ENABLE_AURORA2;
const drapes = new Mesh(formeDrapes(), matiere);
drapes.frustumCulled = false;
drapes.renderOrder = -8;
aurora2Group.add(drapes);

/** Hangs them in the scene. Called once, before anything is compiled. */
export function auroresInstalle(): void {
  etatVue.scene.add(aurora2Group);
  if (reglages.ENABLE_AURORE_PREMIERE) ancienne().catch((e) => muet(e, 'aurore:premiere'));
}

async function ancienne(): Promise<void> {
  const { rideauxAurore } = await import('../hors-jeu/aurore-premiere');
  aurora2Group.remove(drapes).add(rideauxAurore(matiere));
}

let temps = 0;

/** Height of the drapes' foot above a camera at x, z: the valley's mountains stand higher around it. */
export function hauteurAurores(x: number, z: number): number {
  const r = Math.hypot(x, z) / 2500;
  return reglages.AURORA2_LIFT + clampv((r - 0.6) / 0.4, 0, 1) * reglages.AURORA2_LIFT_BOTTOM;
}

/** Each image of the night: the drapes stay around the camera, and pale in deep night and in fog. */
export function auroresMaj(dt: number): void {
  if (!aurora2Group.visible) return;
  temps += dt;
  const { x, y, z } = etatVue.camera.position;
  aurora2Group.position.set(x, y + hauteurAurores(x, z), z);
  const { uTime, uForce, uOndu, uSpd } = matiere.uniforms;
  const { ENABLE_AURORA_WAVE: vagues, AURORA_ONDU, AURORA_SPD } = reglages;
  uTime.value = temps;
  uForce.value = ECLAT * Math.max(0, 1 - etatNuit.NIGHT) ** 2 * (1 - etatBrume.fogInside);
  uOndu.value = vagues ? AURORA_ONDU : 1;
  uSpd.value = vagues ? AURORA_SPD : 1;
}

const teinte = new Color();
let lueurNeige: Color | null = null;

/**
 * Each image: the aurora shines on the snow. It changes what the snow glows by itself: one more light
 * would compile every material anew.
 */
export function updateAuroraSnow(): void {
  const sol = etatVue.snowMat;
  if (!sol || (!lueurNeige && !reglages.FX_AURORA_SNOW)) return;
  lueurNeige ??= sol.emissive.clone();
  sol.emissive.copy(lueurNeige);
  if (!reglages.FX_AURORA_SNOW) {
    lueurNeige = null;
    return;
  }
  const cap = 0.55 + 0.28 * Math.sin(0.35 * temps) + 0.06 * Math.sin(0.9 * temps);
  const force = 0.05 * (0.8 + 0.35 * Math.sin(0.7 * temps));
  sol.emissive.add(teinte.setHSL(cap, 0.85, 0.6).multiplyScalar(force));
}
