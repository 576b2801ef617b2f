// Sparks when runners strike stone.
import {
  BufferAttribute,
  BufferGeometry,
  DynamicDrawUsage,
  MathUtils,
  type Object3D,
  Points,
  PointsMaterial,
  Vector3,
} from 'three';
import { clampv } from '../../commun/calcul';
import { greffe } from '../../render/scene/greffe-cle';

const N = 28;
const GRAVITE = 8.5;
/** Width in metres. Points are sized as if the camera saw a right angle; it sees 46 degrees. */
const TAILLE = 0.075;
/** Where sparks wait that don't burn: all of them are drawn together. */
const LOIN = -1e4;

/** Place in metres, direction of the ride, normal of the stone; `force` is 0 to 1. */
export interface ChocPatin {
  x: number;
  y: number;
  z: number;
  dx: number;
  dz: number;
  nx: number;
  nz: number;
  force: number;
}

/** One pool of sparks: `frappe` throws some, `maj` moves them in each simulation step. */
export function creeEtincellesPatin(scene: Object3D) {
  const places = new BufferAttribute(new Float32Array(3 * N).fill(LOIN), 3).setUsage(
    DynamicDrawUsage,
  );
  const vies = new Float32Array(N);
  const vitesses = Array.from({ length: N }, () => new Vector3());
  let curseur = 0;

  const points = new Points(
    new BufferGeometry().setAttribute('position', places),
    new PointsMaterial({
      color: 0xffc45c,
      size: TAILLE / Math.tan(MathUtils.degToRad(46 / 2)),
      transparent: true,
      opacity: 0.92,
      depthWrite: false,
      // Light added to moonlit snow would be white: these stay orange.
      toneMapped: false,
    }),
  );
  // Round, and white-hot in the middle.
  greffe(points.material, 'etincelles', (shader) => {
    shader.fragmentShader = shader.fragmentShader.replace(
      '#include <color_fragment>',
      `#include <color_fragment>
  float eRayon = length(gl_PointCoord - 0.5);
  diffuseColor.a *= 1.0 - smoothstep(0.2, 0.5, eRayon);
  diffuseColor.rgb = mix(diffuseColor.rgb, vec3(1.0, 0.9, 0.6), 1.0 - smoothstep(0.0, 0.3, eRayon));`,
    );
  });
  points.name = 'etincelles-patin';
  points.frustumCulled = false;
  points.visible = false;
  points.renderOrder = 4;
  scene.add(points);

  const frappe = ({ x, y, z, dx, dz, nx, nz, force }: ChocPatin): void => {
    const r = Math.random;
    for (let n = 3 + Math.round(3 * clampv(force, 0, 1)); n > 0; n--) {
      const i = curseur;
      curseur = (curseur + 1) % N;
      const cote = (0.2 + 0.8 * r()) * (r() < 0.5 ? -1 : 1);
      places.setXYZ(i, x + 0.18 * nx, y + 0.08 + 0.1 * r(), z + 0.18 * nz);
      vitesses[i].set(
        -dx * (2.2 + 2.2 * r()) + cote * nx,
        0.8 + 1.7 * r(),
        -dz * (2.2 + 2.2 * r()) + cote * nz,
      );
      vies[i] = 0.11 + 0.17 * r();
    }
    places.needsUpdate = true;
    points.visible = true;
  };

  const maj = (dt = 1 / 60): void => {
    if (!points.visible) return;
    let vivantes = 0;
    for (let i = 0; i < N; i++) {
      if (vies[i] <= 0) continue;
      vies[i] -= dt;
      if (vies[i] <= 0) {
        places.setY(i, LOIN);
        continue;
      }
      vivantes++;
      const v = vitesses[i];
      v.y -= GRAVITE * dt;
      places.setXYZ(
        i,
        places.getX(i) + v.x * dt,
        places.getY(i) + v.y * dt,
        places.getZ(i) + v.z * dt,
      );
    }
    points.visible = vivantes > 0;
    places.needsUpdate = true;
  };

  return { frappe, maj, points };
}
