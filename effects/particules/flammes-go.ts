// Drawn flames behind the sled, where the blast of the GO can't be loaded. They exist from their
// first burst on.
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  DynamicDrawUsage,
  NormalBlending,
  Points,
  ShaderMaterial,
  type Texture,
  Vector2,
  type Vector3,
} from 'three';
import { essai } from '../../commun/essai';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { reglages as reglagesNeige } from '../../render/ciel/couleurs-neige';
import { getCartoonPuffAtlas } from '../../render/scene/canvas-textures';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { hU } from '../../terrain/hauteurs/elevation';

export const FL_MAX = 160;
const PAR_JET = 38;
/** Height of the picture in pixels that the sizes are written for. */
const HAUTEUR_REF = 900;

const VERT = /* glsl */ `
attribute float aSize;
attribute float aLife;
attribute float aFrame;
uniform float uEchelle;
varying float vLife;
varying vec2 vTuile;
void main() {
  vLife = aLife;
  vTuile = vec2(mod(aFrame, 2.0), floor(aFrame / 2.0));
  vec4 vue = modelViewMatrix * vec4(position, 1.0);
  gl_Position = projectionMatrix * vue;
  // A flame that has burnt out leaves the picture.
  if (aLife >= 1.0) gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
  gl_PointSize = aSize * 240.0 * uEchelle / max(1.0, -vue.z);
}`;

const TETE = 'uniform sampler2D uTex;\nvarying float vLife;\nvarying vec2 vTuile;\n';

/** Cut-outs whose colour changes in steps. */
const DESSINEE = /* glsl */ `${TETE}
void main() {
  vec2 p = (gl_PointCoord + vTuile) / 2.0;
  vec4 t = texture2D(uTex, vec2(p.x, 1.0 - p.y));
  if (t.a < 0.5) discard;
  vec3 c = vLife < 0.34 ? vec3(1.0, 0.88, 0.25)
    : vLife < 0.67 ? vec3(1.0, 0.46, 0.06) : vec3(0.80, 0.11, 0.03);
  gl_FragColor = vec4(c * t.rgb, 1.0);
}`;

/** Soft light that cools down. */
const DOUCE = /* glsl */ `${TETE}
void main() {
  vec3 c = vLife < 0.5 ? mix(vec3(1.0, 0.95, 0.6), vec3(1.0, 0.42, 0.08), vLife * 2.0)
    : mix(vec3(1.0, 0.42, 0.08), vec3(0.6, 0.05, 0.02), vLife * 2.0 - 1.0);
  float reste = pow(1.0 - vLife, 1.3);
  gl_FragColor = vec4(c * reste * 1.7, texture2D(uTex, gl_PointCoord).a * reste);
}`;

let atlas: Texture | null = null;

/** The four drawn puffs in one picture. */
export function _cartoonAtlasTex(): Texture {
  atlas ??= getCartoonPuffAtlas();
  return atlas;
}

function matiere(): ShaderMaterial {
  const dessinee = reglagesNeige.ENABLE_CARTOON_PUFF;
  const uTex = { value: dessinee ? _cartoonAtlasTex() : getSoftGlowTexture() };
  return new ShaderMaterial({
    uniforms: { uTex, uEchelle: { value: 1 } },
    vertexShader: VERT,
    fragmentShader: dessinee ? DESSINEE : DOUCE,
    blending: dessinee ? NormalBlending : AdditiveBlending,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
  });
}

/** A ring of flames: a burst takes the slots of the oldest. */
export function creeFlammes() {
  const reel = (taille: number, valeur = 0) =>
    new BufferAttribute(new Float32Array(FL_MAX * taille).fill(valeur), taille);
  const place = reel(3).setUsage(DynamicDrawUsage);
  const part = reel(1, 1).setUsage(DynamicDrawUsage);
  const taille = reel(1);
  const tuile = reel(1);
  const elan = new Float32Array(FL_MAX * 3);
  const age = new Float32Array(FL_MAX).fill(9);
  const vie = new Float32Array(FL_MAX).fill(1);
  let tete = 0;

  /** Throws flames from a place of the world, against the unit heading `(fx, fz)`. */
  const jaillis = (x: number, y: number, z: number, fx: number, fz: number): void => {
    const u = Math.random;
    for (let n = 0; n < PAR_JET; n++) {
      const i = tete;
      tete = (tete + 1) % FL_MAX;
      const ecart = 0.24;
      place.setXYZ(i, x + (u() - 0.5) * ecart, y + (u() - 0.35) * ecart, z + (u() - 0.5) * ecart);
      const s = 1.5 + 2.1 * u();
      elan[3 * i] = -fx * s + (u() - 0.5) * 1.1;
      elan[3 * i + 1] = 0.35 + 1.3 * u();
      elan[3 * i + 2] = -fz * s + (u() - 0.5) * 1.1;
      age[i] = 0;
      vie[i] = 0.28 + 0.3 * u();
      taille.setX(i, 2.2 + 2.6 * u());
      tuile.setX(i, Math.floor(4 * u()));
    }
    taille.needsUpdate = tuile.needsUpdate = true;
  };

  /** Moves the flames; false once none burns. */
  const brule = (dt: number): boolean => {
    const [freinPlan, freinHaut] = [0.88 ** (dt * 60), 0.93 ** (dt * 60)];
    const p = place.array;
    let vives = 0;
    for (let i = 0; i < FL_MAX; i++) {
      if (age[i] >= vie[i]) {
        part.setX(i, 1);
        continue;
      }
      vives++;
      age[i] += dt;
      part.setX(i, Math.min(1, age[i] / vie[i]));
      for (let c = 0; c < 3; c++) {
        p[3 * i + c] += elan[3 * i + c] * dt;
        elan[3 * i + c] *= c === 1 ? freinHaut : freinPlan;
      }
    }
    place.needsUpdate = part.needsUpdate = true;
    return vives > 0;
  };

  const geometrie = new BufferGeometry()
    .setAttribute('position', place)
    .setAttribute('aLife', part)
    .setAttribute('aSize', taille)
    .setAttribute('aFrame', tuile);
  return { geometrie, jaillis, brule };
}

let flammes: (ReturnType<typeof creeFlammes> & { points: Points }) | null = null;

export function buildGoFlames(): void {
  if (flammes) return;
  const feu = creeFlammes();
  const points = new Points(feu.geometrie, matiere());
  points.name = 'flammes-go';
  points.frustumCulled = false;
  points.renderOrder = 41;
  points.visible = false;
  etatVue.scene.add(points);
  flammes = { ...feu, points };
}

/** Throws flames from a place behind the rider, in the rider's own frame. */
export function flammesJaillissent({ y, z }: Vector3): void {
  if (essai.enCours) return;
  buildGoFlames();
  if (!flammes) return;
  const { rx, rz, ryaw } = etatLuge;
  const [fx, fz] = [Math.sin(ryaw), Math.cos(ryaw)];
  const { position } = etatVue.rider;
  flammes.jaillis(position.x + fx * z, hU(rx, rz) + y, position.z + fz * z, fx, fz);
  flammes.points.visible = true;
}

const tampon = new Vector2();

/** Once an image. */
export function flammesBrulent(dt: number): void {
  if (!flammes?.points.visible) return;
  flammes.points.visible = flammes.brule(dt);
  const hauteur = etatVue.renderer?.getDrawingBufferSize(tampon).y ?? HAUTEUR_REF;
  (flammes.points.material as ShaderMaterial).uniforms.uEchelle.value = hauteur / HAUTEUR_REF;
}
