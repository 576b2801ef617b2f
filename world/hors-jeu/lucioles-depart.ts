// A swarm of fireflies that marks the start of the current slope. The arches mark it now: this is
// only loaded when somebody switches it on.
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  MathUtils,
  Points,
  ShaderMaterial,
  Vector3,
} from 'three';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { FIREFLY_FRAG, FIREFLY_VERT } from '../../render/scene/shaders';
import { DEP_R } from '../../terrain/formes/depart';
import { axeDuVersant } from '../../terrain/formes/versants';
import { hU } from '../../terrain/hauteurs/elevation';

/** In the air, and on the ground under them. */
const N = 18;
const N_SOL = 7;
const RAYON = 2.4;

const uTime = { value: 0 };
let points: Points | null = null;

function construit(): Points {
  const place = new Float32Array(3 * (N + N_SOL));
  const p = new Vector3();
  for (let i = 0; i < N + N_SOL; i++) {
    p.randomDirection().multiplyScalar(RAYON * Math.cbrt(Math.random()));
    p.y = i < N ? Math.max(0.3, 1.6 + 0.85 * p.y) : 0.05;
    p.toArray(place, 3 * i);
  }
  const tire = (de: number, a: number) =>
    Float32Array.from({ length: N + N_SOL }, () => MathUtils.randFloat(de, a));
  const geometrie = new BufferGeometry();
  geometrie.setAttribute('position', new BufferAttribute(place, 3));
  geometrie.setAttribute('aPhase', new BufferAttribute(tire(0, 2 * Math.PI), 1));
  geometrie.setAttribute('aSize', new BufferAttribute(tire(3, 7), 1));
  const essaim = new Points(
    geometrie,
    new ShaderMaterial({
      uniforms: { uTime, uCorr: { value: 1 } },
      vertexShader: FIREFLY_VERT,
      fragmentShader: FIREFLY_FRAG,
      blending: AdditiveBlending,
      transparent: true,
      depthWrite: false,
    }),
  );
  essaim.name = 'lucioles-depart';
  essaim.onBeforeRender = () => {
    uTime.value = performance.now() / 1000;
  };
  etatVue.scene.add(essaim);
  return essaim;
}

/** Sets the swarm where the current slope starts. */
export function marqueDepart(): Points {
  points ??= construit();
  const axe = axeDuVersant();
  const r = DEP_R / worldMeters;
  const [u, v] = [0.5 + Math.cos(axe) * r, 0.5 + Math.sin(axe) * r];
  points.position.set(wX(u), hU(u, v), wZ(v));
  return points;
}
