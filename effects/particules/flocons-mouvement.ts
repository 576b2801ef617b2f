// Path of each flake, as a law of time: the graphics card places all of them by itself. The same
// law runs here where it can't, and now and then to start time anew before it grows inexact.
import {
  BufferAttribute,
  type Points,
  type PointsMaterial,
  Sphere,
  Vector3,
  type Vector3Like,
  Vector4,
} from 'three';
import { greffe } from '../../render/scene/greffe-cle';

export const SNOWN = 8000;
/** Half the side of the box that the flakes fill around the camera, in metres. */
export const SNOW_BOX = 800;
/** Metres above the camera at which a flake starts, and how far it falls before it starts again. */
const HAUT = 170;
const CHUTE = 210;
/** Seconds after which time starts anew. */
const RECALE_S = 512;
const DT_MAX_S = 0.1;
const SELS = [374761393, 668265263] as const;

interface Vent {
  x: number;
  z: number;
}

export interface Graines {
  /** x, y, z of each flake at time 0. */
  positions: Float32Array;
  /** Metres fallen in 1/60 s. */
  vitesses: Float32Array;
}

export function creeGrainesFlocons(hasard: () => number = Math.random): Graines {
  const positions = new Float32Array(3 * SNOWN);
  const vitesses = new Float32Array(SNOWN);
  for (let i = 0; i < SNOWN; i++) {
    positions[3 * i] = (hasard() - 0.5) * 2 * SNOW_BOX;
    positions[3 * i + 1] = hasard() * 200 - 30;
    positions[3 * i + 2] = (hasard() - 0.5) * 2 * SNOW_BOX;
    vitesses[i] = 0.25 + hasard() * 0.55;
  }
  return { positions, vitesses };
}

/**
 * Must stay the same as `positionsFlocons`. `uFlocons` holds time, wind offsets and epoch;
 * `uFloconsMontee` is how far the camera has risen since time 0.
 */
export const FLOCONS_GLSL = /* glsl */ `
attribute vec3 aNeigeOrigine;
attribute float aNeigeVitesse;
uniform vec4 uFlocons;
uniform float uFloconsGpu;
uniform float uFloconsMontee;
float floconsHasard(uint cycle, uint sel) {
  uint h = (uint(gl_VertexID) + 1u) ^ ((cycle + 131u * uint(uFlocons.w)) * 747796405u) ^ sel;
  h = (h ^ (h >> 16)) * 2246822507u;
  h = (h ^ (h >> 13)) * 3266489909u;
  h ^= h >> 16;
  return float(h >> 8) / 16777216.0;
}
vec3 floconsPlace() {
  float parcouru = (${HAUT}.0 - aNeigeOrigine.y) + 60.0 * aNeigeVitesse * uFlocons.x + uFloconsMontee;
  float cycle = floor(parcouru / ${CHUTE}.0);
  vec2 p = aNeigeOrigine.xz;
  if (cycle > 0.0) {
    uint k = uint(cycle);
    p = vec2(floconsHasard(k, ${SELS[0]}u), floconsHasard(k, ${SELS[1]}u)) * ${2 * SNOW_BOX}.0 - ${SNOW_BOX}.0;
  }
  p = mod(p + uFlocons.yz + ${SNOW_BOX}.0, ${2 * SNOW_BOX}.0) - ${SNOW_BOX}.0;
  return vec3(p.x, ${HAUT}.0 - (parcouru - ${CHUTE}.0 * cycle), p.y);
}
`;

/** Where in the box flake `i` starts its fall number `cycle`, 0 to 1. */
function hasardFlocon(i: number, cycle: number, epoque: number, sel: number): number {
  let h = (i + 1) ^ Math.imul(cycle + 131 * epoque, 747796405) ^ sel;
  h = Math.imul(h ^ (h >>> 16), 2246822507);
  h = Math.imul(h ^ (h >>> 13), 3266489909);
  h ^= h >>> 16;
  return (h >>> 8) / 2 ** 24;
}

const { fround } = Math;
const enroule = (n: number): number => n - Math.floor(n / (2 * SNOW_BOX)) * 2 * SNOW_BOX;
const dansBoite = (n: number): number => fround(enroule(fround(n + SNOW_BOX)) - SNOW_BOX);

/** Places of all flakes, rounded as the card rounds them. `dans` may be `base` itself. */
export function positionsFlocons(
  { positions: base, vitesses }: Graines,
  { x: t, y: ventX, z: ventZ, w: epoque }: Vector4,
  dans: Float32Array,
  montee = 0,
): Float32Array {
  for (let i = 0; i < SNOWN; i++) {
    const n = 3 * i;
    const chute = fround(fround(60 * vitesses[i]) * fround(t));
    const parcouru = fround(fround(fround(HAUT - base[n + 1]) + chute) + fround(montee));
    const cycle = Math.floor(fround(parcouru / CHUTE));
    const depart = (sel: number): number =>
      fround(hasardFlocon(i, cycle, epoque, sel) * 2 * SNOW_BOX - SNOW_BOX);
    const x = cycle > 0 ? depart(SELS[0]) : base[n];
    const z = cycle > 0 ? depart(SELS[1]) : base[n + 2];
    dans[n] = dansBoite(fround(x + ventX));
    dans[n + 1] = HAUT - (parcouru - CHUTE * cycle);
    dans[n + 2] = dansBoite(fround(z + ventZ));
  }
  return dans;
}

/** The older law, one image of 1/60 s: kept as the reference that the law of time is judged by. */
export function avanceFloconsHistorique(
  { positions, vitesses }: Graines,
  vent: Vent,
  force: number,
  hasard: () => number = Math.random,
): void {
  for (let i = 0; i < SNOWN; i++) {
    const n = 3 * i;
    positions[n] += 0.05 + vent.x * force * 0.5;
    positions[n + 1] -= vitesses[i];
    positions[n + 2] += vent.z * force * 0.5;
    if (positions[n + 1] >= HAUT - CHUTE) continue;
    positions[n] = (hasard() - 0.5) * 2 * SNOW_BOX;
    positions[n + 1] = HAUT;
    positions[n + 2] = (hasard() - 0.5) * 2 * SNOW_BOX;
  }
}

export interface OptionsMouvement {
  gpu?: boolean;
  /** The renderer compiles grafts. */
  compatible?: boolean;
}

/** Moves the flakes of `points`, whose ordinary positions serve only while the card doesn't. */
export function creeMouvementFlocons(
  points: Points,
  graines: Graines,
  { gpu = true, compatible = true }: OptionsMouvement = {},
) {
  const { geometry } = points;
  const base = new BufferAttribute(graines.positions, 3);
  const dessin = geometry.getAttribute('position') as BufferAttribute;
  const dessine: Graines = {
    positions: dessin.array as Float32Array,
    vitesses: graines.vitesses,
  };
  /** Time, wind offsets, epoch. */
  const temps = new Vector4();
  const montee = { value: 0 };
  const porte = { value: gpu && compatible ? 1 : 0 };
  let historique = false;
  let recalages = 0;
  let calculsCPU = 0;

  geometry.setAttribute('aNeigeOrigine', base);
  geometry.setAttribute('aNeigeVitesse', new BufferAttribute(graines.vitesses, 1));
  geometry.boundingSphere = new Sphere(new Vector3(), Math.hypot(SNOW_BOX, SNOW_BOX, HAUT));
  if (compatible) {
    greffe(points.material as PointsMaterial, 'flocons-mouvement', (shader) => {
      shader.uniforms.uFlocons = { value: temps };
      shader.uniforms.uFloconsGpu = porte;
      shader.uniforms.uFloconsMontee = montee;
      shader.vertexShader = shader.vertexShader
        .replace('#include <common>', `#include <common>\n${FLOCONS_GLSL}`)
        .replace(
          '#include <begin_vertex>',
          '#include <begin_vertex>\nif (uFloconsGpu > 0.5) transformed = floconsPlace();',
        );
    });
  }

  const calcule = (): void => {
    positionsFlocons(graines, temps, dessine.positions, montee.value);
    dessin.needsUpdate = true;
    calculsCPU += SNOWN;
  };

  /** The places `source` become those of time 0; later starts differ from the earlier ones. */
  const recommence = (source: Float32Array): void => {
    graines.positions.set(source);
    base.needsUpdate = true;
    temps.set(0, 0, 0, temps.w + 1);
    montee.value = 0;
  };

  /** `dt` seconds of the game's time; `force` of the wind is 0 to 1. */
  const avance = (dt: number, vent: Vent, force: number): void => {
    if (!(dt > 0 && dt < Infinity)) return;
    if (historique) {
      avanceFloconsHistorique(dessine, vent, force);
      dessin.needsUpdate = true;
      calculsCPU += SNOWN;
      return;
    }
    const pas = Math.min(dt, DT_MAX_S);
    temps.x += pas;
    temps.y = dansBoite(temps.y + (0.05 + vent.x * force * 0.5) * 60 * pas);
    temps.z = dansBoite(temps.z + vent.z * force * 0.5 * 60 * pas);
    if (temps.x >= RECALE_S) {
      recommence(positionsFlocons(graines, temps, graines.positions, montee.value));
      recalages++;
    }
    if (!porte.value) calcule();
  };

  /** The camera has moved: the box goes with it, the flakes stay where they are. */
  const laisse = ({ x: dx, y: dy, z: dz }: Vector3Like): void => {
    montee.value += dy;
    temps.y = dansBoite(temps.y - dx);
    temps.z = dansBoite(temps.z - dz);
  };

  const active = (on: boolean, reference = false): void => {
    const gpuVoulu = on && compatible ? 1 : 0;
    const historiqueVoulu = reference && !gpuVoulu;
    if (gpuVoulu === porte.value && historiqueVoulu === historique) return;
    if (historique) recommence(dessine.positions);
    porte.value = gpuVoulu;
    historique = historiqueVoulu;
    if (!gpuVoulu) calcule();
  };

  const etat = () => ({
    gpu: porte.value === 1,
    compatible,
    historique,
    temps: temps.x,
    ventX: temps.y,
    ventZ: temps.z,
    recalages,
    calculsCPU,
    octetsPositionsParImage: porte.value ? 0 : dessine.positions.byteLength,
  });

  const sauve = () => ({
    temps: temps.clone(),
    montee: montee.value,
    base: graines.positions.slice(),
    gpu: porte.value === 1,
    historique,
  });

  const restaure = (s: ReturnType<typeof sauve>): void => {
    graines.positions.set(s.base);
    base.needsUpdate = true;
    temps.copy(s.temps);
    montee.value = s.montee;
    porte.value = s.gpu && compatible ? 1 : 0;
    historique = s.historique;
    if (!porte.value) calcule();
  };

  return { avance, laisse, active, etat, sauve, restaure };
}
