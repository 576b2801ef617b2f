// The aurora of former days: thirteen flat curtains, green above a pink foot, in place of the drapes.
import { BufferAttribute, Mesh, PlaneGeometry, type ShaderMaterial } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { NOISE2D_GLSL } from '../scene/shaders';

/** Width, height, place, turns about the vertical and about its own face, seed. */
const RIDEAUX = [
  [300, 110, 0, 48, 300, 0.02, 0.06, 0],
  [240, 95, -150, 44, 260, 0.16, -0.14, 2],
  [220, 120, 160, 54, 275, -0.15, 0.2, 4],
  [180, 80, -70, 60, 220, 0.08, 0.32, 6],
  [160, 70, 85, 57, 205, -0.1, -0.28, 8],
  [260, 90, -230, 38, 330, 0.18, 0.1, 10],
  [250, 85, 240, 36, 345, -0.18, -0.08, 12],
  [95, 40, 20, 32, 200, 0, 0.45, 14],
  [280, 100, 0, 46, -290, -0.03, -0.06, 16],
  [210, 90, -140, 42, -250, -0.16, 0.18, 18],
  [200, 105, 150, 52, -265, 0.14, -0.22, 20],
  [150, 60, -60, 58, -210, -0.06, 0.36, 22],
  [120, 50, 75, 30, -225, 0.1, -0.45, 24],
];

/**
 * `position` already holds turns and place, baked in by rideauxAurore, so the waves depend on
 * where a curtain hangs; aGraine shifts their phase as well, which keeps the curtains from swaying
 * as one. With z at 0.99999 of w, the depth lands just short of the far plane whatever the
 * distance.
 */
const VERT = `
attribute float aGraine;
uniform float uTime;
varying vec2 vUv;
varying float vGraine;
void main() {
  vUv = uv;
  vGraine = aGraine;
  float x = position.x;
  vec3 p = position;
  p.z += 12.0 * sin(0.025 * x + 0.6 * uTime + aGraine) + 5.0 * sin(0.06 * x - 0.8 * uTime + aGraine);
  p.x += 7.0 * sin(0.018 * x + 0.35 * uTime + aGraine);
  p.y += 6.0 * sin(0.02 * x + 0.5 * uTime + 1.3 * aGraine);
  gl_Position = projectionMatrix * modelViewMatrix * vec4(p, 1.0);
  // Behind the farthest mountains.
  gl_Position.z = 0.99999 * gl_Position.w;
}`;

/**
 * Opacity falls to 0 at the foot, the top and both sides, so the flat rectangles show no border.
 * Pink gives way to green over the lowest 18 % of the height. uTime and uForce come from the
 * drapes' uniforms.
 */
const FRAG = `${NOISE2D_GLSL}
uniform float uTime;
uniform float uForce;
varying vec2 vUv;
varying float vGraine;
void main() {
  float x = vUv.x;
  float h = vUv.y;
  float rayons = mix(0.45, 1.0, _n2(vec2(14.0 * x + vGraine, 0.18 * uTime)))
    * mix(0.6, 1.0, _n2(vec2(40.0 * x - 0.3 * uTime + vGraine, 3.0)));
  float a = 0.4 * smoothstep(0.0, 0.5, h) * (1.0 - smoothstep(0.72, 1.0, h)) * rayons
    * smoothstep(0.0, 0.16, x) * (1.0 - smoothstep(0.84, 1.0, x));
  vec3 c = mix(vec3(0.30, 1.0, 0.60), vec3(0.35, 0.90, 1.0), smoothstep(0.1, 0.7, h));
  c = mix(vec3(1.0, 0.40, 0.78), c, smoothstep(0.0, 0.18, h));
  gl_FragColor = vec4(1.3 * c, a * uForce);
}`;

/** The curtains as one mesh, drawn the way the drapes are. */
export function rideauxAurore(drapes: ShaderMaterial): Mesh {
  const formes = RIDEAUX.map(([large, haut, x, y, z, tour, penche, graine]) => {
    // Both turns come before the translation, while the plane is still centred on the origin, so
    // it turns on the spot. The 90 strips across let the waves bend it.
    const geo = new PlaneGeometry(large, haut, 90, 1).rotateZ(penche).rotateY(tour);
    // One seed for each of the 91 × 2 = 182 corners: once merged, the curtains share one material,
    // and a uniform couldn't tell them apart.
    const graines = new Float32Array(geo.attributes.position.count).fill(graine);
    return geo.translate(x, y, z).setAttribute('aGraine', new BufferAttribute(graines, 1));
  });
  // They share the drapes' clock, not a copy of it.
  const matiere = Object.assign(drapes.clone(), {
    vertexShader: VERT,
    fragmentShader: FRAG,
    uniforms: drapes.uniforms,
  });
  const rideaux = new Mesh(mergeGeometries(formes), matiere);
  // The waves move corners in the shader, which the bounds used for culling know nothing of.
  rideaux.frustumCulled = false;
  rideaux.renderOrder = -8;
  return rideaux;
}
