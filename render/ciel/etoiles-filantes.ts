// Shooting stars of two kinds: a comet before the rider every few seconds, and now and then a thin
// meteor anywhere in the sky.

import {
  AdditiveBlending,
  BufferGeometry,
  Float32BufferAttribute,
  Line,
  MathUtils,
  ShaderMaterial,
  type Sprite,
  Vector3,
} from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { hasardEntre } from '../../commun/hasard';
import { etatVue } from '../../etat/etat-vue';
import { lueur } from './ciel-nuit';

export const reglages = {
  /** The rare meteors. */
  ENABLE_FILANTES: true,
  /** Seconds between two of them, at least and at most, and how long one burns. */
  FIL_PAUSE_MIN: 45,
  FIL_PAUSE_MAX: 140,
  FIL_DUREE: 0.85,
};

function eclat(couleur: number): Sprite {
  const sprite = lueur(couleur, 0);
  sprite.renderOrder = -6;
  sprite.visible = false;
  sprite.userData.lampe = true;
  return sprite;
}

const RAYON = 1.35 * worldMeters;

/** The comet: there is never more than one, and it comes back. */
const comete = {
  trainee: eclat(0xeaf3ff),
  tete: eclat(0xffffff),
  az: 0,
  el: 0,
  vaz: 0,
  vel: 0,
  age: 0,
  duree: 0,
  eclat: 0,
};

let attente = hasardEntre(2, 7);

const _vers = new Vector3();
const _a = new Vector3();
const _b = new Vector3();

/** Highest angle that the camera sees at `ecart` radians beside its heading: in a ride it looks down. */
function hautVu(ecart: number): number {
  const { camera } = etatVue;
  const bord = Math.asin(camera.getWorldDirection(_vers).y) + MathUtils.degToRad(camera.fov / 2);
  return Math.atan(Math.tan(bord) * Math.cos(ecart));
}

/** Lower, mountains hide it. */
const EL_MIN = 0.13;

function lanceComete(): void {
  const grande = Math.random() < 0.18;
  const ecart = hasardEntre(-0.8, 0.8);
  Object.assign(comete, {
    az: etatVue.camAngle + ecart,
    el: Math.max(EL_MIN, Math.min(hasardEntre(0.5, 0.9), hautVu(ecart) - 0.02)),
    vaz: hasardEntre(0.35, 0.65) * (Math.random() < 0.5 ? 1 : -1),
    vel: -hasardEntre(0.02, 0.08),
    age: 0,
    duree: hasardEntre(0.9, 1.4),
    eclat: grande ? 1.05 : 0.9,
  });
  comete.trainee.scale.set(RAYON * (grande ? 0.075 : 0.05), RAYON * (grande ? 0.0066 : 0.0045), 1);
  comete.tete.scale.setScalar(RAYON * (grande ? 0.012 : 0.0085));
}

/** Each image. */
export function updateShoots(dt: number): void {
  attente -= dt;
  if (attente <= 0) {
    attente = hasardEntre(4, 12);
    lanceComete();
  }
  const { trainee, tete } = comete;
  comete.age += dt;
  trainee.visible = tete.visible = comete.age < comete.duree;
  if (!trainee.visible) return;
  const { camera } = etatVue;
  comete.az += comete.vaz * dt;
  comete.el += comete.vel * dt;
  const { az, el, vaz, vel } = comete;
  const [sa, ca, se, ce] = [Math.sin(az), Math.cos(az), Math.sin(el), Math.cos(el)];
  trainee.position
    .set(sa * ce, se, ca * ce)
    .multiplyScalar(RAYON)
    .add(camera.position);
  _vers.set(ca * ce * vaz - sa * se * vel, ce * vel, -sa * ce * vaz - ca * se * vel).normalize();
  tete.position.copy(trainee.position).addScaledVector(_vers, 0.45 * trainee.scale.x);
  // The streak lies along its way on the screen, whichever way the camera looks.
  _a.copy(trainee.position).project(camera);
  _b.copy(trainee.position)
    .addScaledVector(_vers, 0.02 * RAYON)
    .project(camera);
  trainee.material.rotation = Math.atan2(_b.y - _a.y, (_b.x - _a.x) * camera.aspect);
  const o = comete.eclat * Math.sin((Math.PI * comete.age) / comete.duree);
  trainee.material.opacity = o;
  tete.material.opacity = 1.1 * o;
}

/** Points of the meteor's line, from the end of its tail to its head. */
const POINTS = 16;
/** Share of its way that the tail covers. */
const QUEUE = 0.35;

function ligneMeteore(): Line<BufferGeometry, ShaderMaterial> {
  const geo = new BufferGeometry();
  const part = Array.from({ length: POINTS }, (_, i) => i / (POINTS - 1));
  geo.setAttribute('position', new Float32BufferAttribute(new Float32Array(3 * POINTS), 3));
  geo.setAttribute('aT', new Float32BufferAttribute(part, 1));
  const matiere = new ShaderMaterial({
    uniforms: { uVie: { value: 0 } },
    vertexShader: `
attribute float aT;
varying float vT;
void main() {
  vT = aT;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`,
    fragmentShader: `
uniform float uVie;
varying float vT;
void main() {
  float a = pow(vT, 2.2) * uVie;
  if (a < 0.004) discard;
  gl_FragColor = vec4(mix(vec3(0.75, 0.85, 1.0), vec3(1.0, 0.95, 0.85), vT), a);
}`,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    toneMapped: false,
    fog: false,
  });
  const ligne = new Line(geo, matiere);
  ligne.frustumCulled = false;
  ligne.renderOrder = -15;
  ligne.visible = false;
  ligne.userData.lampe = true;
  return ligne;
}

const meteore = ligneMeteore();
const depart = new Vector3();
const arrivee = new Vector3();
/** Seconds until the next meteor, and age of the one in flight (-1 without one). */
export let filT = 8;
export let filVie = -1;

/** A way that starts anywhere around the camera and always falls. */
function lanceMeteore(): void {
  const d = 2.2 * worldMeters;
  const a = hasardEntre(0, 2 * Math.PI);
  const h = hasardEntre(0.42, 0.77);
  const b = a + hasardEntre(-0.5, 0.5);
  const l = hasardEntre(0.16, 0.34);
  depart.set(d * Math.cos(a), h * d, d * Math.sin(a));
  const r = d * (1 - 0.1 * l);
  arrivee.set(r * Math.cos(b), (h - l) * d, r * Math.sin(b));
}

/** Brightness of a meteor at a share of its life: it lights up faster than it fades. */
export function eclatMeteore(t: number): number {
  return Math.min(1, 6 * t) * (1 - t) ** 2;
}

/** Each image. */
export function updateFilantes(dt: number): void {
  const { ENABLE_FILANTES, FIL_PAUSE_MIN, FIL_PAUSE_MAX, FIL_DUREE } = reglages;
  meteore.visible = false;
  if (!ENABLE_FILANTES) return;
  if (filVie < 0) {
    filT -= dt;
    if (filT > 0) return;
    lanceMeteore();
    filVie = 0;
    return;
  }
  filVie += dt;
  if (filVie >= FIL_DUREE) {
    filVie = -1;
    filT = hasardEntre(FIL_PAUSE_MIN, FIL_PAUSE_MAX);
    return;
  }
  const t = filVie / FIL_DUREE;
  const fin = Math.max(0, t - QUEUE);
  const { position } = meteore.geometry.attributes;
  for (let i = 0; i < POINTS; i++) {
    _a.lerpVectors(depart, arrivee, fin + ((t - fin) * i) / (POINTS - 1));
    position.setXYZ(i, _a.x, _a.y, _a.z);
  }
  position.needsUpdate = true;
  const { x, z } = etatVue.camera.position;
  meteore.position.set(x, 0, z);
  meteore.material.uniforms.uVie.value = eclatMeteore(t);
  meteore.visible = true;
}

/** Hangs them in the scene, unseen. Called once, before anything is compiled. */
export function etoilesFilantesInstalle(): void {
  etatVue.scene.add(comete.trainee, comete.tete, meteore);
}
