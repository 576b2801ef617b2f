// Snow close to the camera: small flakes that stand in the air while the ride runs through them.
// They give the speed; the large box of falling snow gives the weather.
import { BufferAttribute, BufferGeometry, Points, PointsMaterial, Vector3 } from 'three';
import { TEINTE_FLOCONS } from '../../render/ciel/couleurs-neige';
import { etatVue } from '../../render/scene/scene';
import { greffe } from '../../world/neige/greffe-cle';
import { getSoftGlowTexture } from '../../world/neige/textures';
import { creeAspectFlocons } from './flocons-aspect';
import { greffeTraitsFlocons } from './flocons-traits';

export const reglages = { ENABLE_NEIGE_PROCHE: true };

const NOMBRE = 1500;
/** Sides of the box around the camera in metres, and its lowest corner. */
const BOITE = new Vector3(80, 20, 80);
const COIN = new Vector3(-40, -9, -40);
/** Flakes fall at 2 to 5 times this speed, in m/s: whole numbers let them wrap without a jump. */
const CHUTE_MS = 0.6;
/** Drift in m/s, and what a wind of 1 adds. */
const DERIVE_MS = 0.6;
const VENT_MS = 6;

const flocons = new Points(
  new BufferGeometry(),
  new PointsMaterial({
    size: 0.13,
    alphaTest: 0.02,
    transparent: true,
    opacity: 0.9,
    depthWrite: false,
    fog: false,
  }),
);
flocons.name = 'neige-proche';
flocons.frustumCulled = false;

/** Way of the air since the start, less that of the camera; way fallen. Both wrapped. */
const decalage = { value: new Vector3() };
const chute = { value: 0 };
/** Speed of the flakes against the camera. */
const vitesse = { value: new Vector3() };

const vec3 = ({ x, y, z }: Vector3): string => `vec3(${x}.0, ${y}.0, ${z}.0)`;

const PLACE = /* glsl */ `
#include <begin_vertex>
float nTemps = 2.0 + mod(float(gl_VertexID), 4.0);
transformed = mod(position + nDecalage - vec3(0.0, nTemps * nChute, 0.0), ${vec3(BOITE)}) + ${vec3(COIN)};
`;

export function neigeProcheInstalle(): void {
  const places = new Float32Array(3 * NOMBRE);
  for (let i = 0; i < NOMBRE; i++)
    BOITE.clone()
      .multiply(hasard())
      .toArray(places, 3 * i);
  flocons.geometry.setAttribute('position', new BufferAttribute(places, 3));
  const { material } = flocons;
  material.map = getSoftGlowTexture();
  material.color = TEINTE_FLOCONS;
  greffeTraitsFlocons(material, vitesse);
  greffe(material, 'neige-proche', (shader) => {
    shader.uniforms.nDecalage = decalage;
    shader.uniforms.nChute = chute;
    shader.vertexShader = shader.vertexShader
      .replace(
        '#include <common>',
        '#include <common>\nuniform vec3 nDecalage;\nuniform float nChute;',
      )
      .replace('#include <begin_vertex>', PLACE);
  });
  creeAspectFlocons(material);
  etatVue.scene.add(flocons);
}

const hasard = (): Vector3 => new Vector3(Math.random(), Math.random(), Math.random());

/**
 * Once an image, after the camera has moved by `trajet` metres at `allure` m/s. `part` of the
 * flakes falls.
 */
export function neigeProcheMaj(
  dt: number,
  vent: { x: number; z: number },
  force: number,
  trajet: Vector3,
  allure: Vector3,
  part: number,
): void {
  flocons.visible = reglages.ENABLE_NEIGE_PROCHE;
  const v = VENT_MS * force;
  vitesse.value.set(DERIVE_MS + v * vent.x, 0, v * vent.z);
  const d = decalage.value.addScaledVector(vitesse.value, dt).sub(trajet);
  d.set(d.x % BOITE.x, d.y % BOITE.y, d.z % BOITE.z);
  chute.value = (chute.value + CHUTE_MS * dt) % BOITE.y;
  vitesse.value.y = -3.5 * CHUTE_MS;
  vitesse.value.sub(allure);
  flocons.position.copy(etatVue.camera.position);
  flocons.geometry.setDrawRange(0, Math.max(1, Math.round(NOMBRE * part)));
}
