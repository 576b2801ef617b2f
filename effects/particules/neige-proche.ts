// Snow close to the camera: small flakes that stand in the air while the ride runs through them.
// They give the speed; the large box of falling snow gives the weather.
import { BufferAttribute, BufferGeometry, Color, Points, PointsMaterial, Vector3 } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { poufSnowCol } from '../../render/ciel/couleurs-neige';
import { AMB_SKY } from '../../render/ciel/lumiere-nuit';
import { changeAuJour } from '../../render/ciel/mode-jour';
import { greffe } from '../../render/scene/greffe-cle';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { camera, greffeTraitsFlocons, LIGNE_DESSIN } from './flocons-traits';

export const reglages = { ENABLE_NEIGE_PROCHE: true };

const NOMBRE = 1500;
/** Sides of the box that the flakes fill, in metres, and how far before the camera its middle is. */
const BOITE = new Vector3(80, 20, 80);
const DEVANT = 30;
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

/** Way of the air since the start, less that of the box; way fallen. Both wrapped. */
const decalage = { value: new Vector3() };
const chute = { value: 0 };
/** Speed of the flakes against the camera. */
const vitesse = { value: new Vector3() };

const vec3 = ({ x, y, z }: Vector3): string => `vec3(${x}.0, ${y}.0, ${z}.0)`;

const PLACE = /* glsl */ `
#include <begin_vertex>
float nTemps = 2.0 + mod(float(gl_VertexID), 4.0);
transformed = mod(position + nDecalage - vec3(0.0, nTemps * nChute, 0.0), ${vec3(BOITE)}) - 0.5 * ${vec3(BOITE)};
`;

/** Too thin for a picture: its small copies are all haze. A long line is fainter, and has no ends. */
const DESSIN = /* glsl */ `
diffuseColor.a *= (1.0 - smoothstep(0.15, 0.5, length(flQ))) * sqrt(max(0.15, vFlPart))
  * mix(1.0 - smoothstep(0.05, 0.5, abs(flLe)), 1.0, vFlPart);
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
  material.color.copy(poufSnowCol()).lerp(AMB_SKY, 0.5);
  changeAuJour(material.color, new Color().setScalar(5));
  greffeTraitsFlocons(material, vitesse, 6);
  greffe(material, 'neige-proche', (shader) => {
    shader.uniforms.nDecalage = decalage;
    shader.uniforms.nChute = chute;
    shader.vertexShader = shader.vertexShader
      .replace(
        '#include <common>',
        '#include <common>\nuniform vec3 nDecalage;\nuniform float nChute;',
      )
      .replace('#include <begin_vertex>', PLACE);
    shader.fragmentShader = shader.fragmentShader.replace(LIGNE_DESSIN, DESSIN);
  });
  etatVue.scene.add(flocons);
}

const hasard = (): Vector3 => new Vector3(Math.random(), Math.random(), Math.random());

const milieu = new Vector3();
const avant = new Vector3();

/** Once an image, when the camera has been measured. `part` of the flakes falls. */
export function neigeProcheMaj(
  dt: number,
  vent: { x: number; z: number },
  force: number,
  part: number,
): void {
  flocons.visible = reglages.ENABLE_NEIGE_PROCHE;
  const v = VENT_MS * force;
  const air = vitesse.value.set(DERIVE_MS + v * vent.x, 0, v * vent.z);
  avant.copy(milieu);
  etatVue.camera.getWorldDirection(milieu).multiplyScalar(DEVANT).add(etatVue.camera.position);
  const d = decalage.value.addScaledVector(air, dt).add(avant).sub(milieu);
  d.set(d.x % BOITE.x, d.y % BOITE.y, d.z % BOITE.z);
  chute.value = (chute.value + CHUTE_MS * dt) % BOITE.y;
  air.y = -3.5 * CHUTE_MS;
  air.sub(camera.vitesse);
  flocons.position.copy(milieu);
  flocons.geometry.setDrawRange(0, Math.max(1, Math.round(NOMBRE * part)));
}
