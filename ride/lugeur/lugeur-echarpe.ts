// The loose tail of the scarf: it lifts and flutters in the wind of the ride, swings into turns and
// twists about its own axis. Its knot holds still, its end moves most.
import {
  BackSide,
  type BufferAttribute,
  DoubleSide,
  type Material,
  type Mesh,
  type Object3D,
  Quaternion,
  Vector3,
} from 'three';
import { partEn } from '../../commun/cadence';
import { clampv, smooth } from '../../commun/calcul';
import { etatLuge, leanMax, PAS_S } from '../../etat/etat-luge';
import { pourChaqueMesh } from '../modeles/models';

export const reglages = {
  /** Speed of the sled at which the wind blows fully. */
  PAN_WIND_REF: 0.42,
  PAN_WIND_LERP: 0.14,
  /** Angles in radians at full wind: lift of the end, its flutter, its swing in a full turn. */
  PAN_LIFT: 0.3,
  PAN_FLUTTER_AMP: 0.16,
  PAN_SWAY: 0.5,
  PAN_SWAY_LERP: 0.12,
  PAN_TWIST: 0.62,
  /** In radians per second. */
  PAN_FLUTTER_FREQ: 9,
  PAN_TWIST_SPEED: 2.6,
  /** Higher keeps the knot stiffer and whips the end more. */
  PAN_STIFF: 2.6,
  PAN_REST_LIFT: 0,
};

interface Pan {
  position: BufferAttribute;
  /** Places from the pivot at rest, and how much each follows. */
  repos: Float32Array;
  poids: Float32Array;
  pivot: Vector3;
  axe: Vector3;
}

let pans: Pan[] = [];
let vent = 0;
let balance = 0;
/** Where flutter and twist are in their own swing. */
let phaseFlotte = 0;
let phaseTorsion = 0;

const p = new Vector3();
const torsion = new Quaternion();

function centre({ geometry }: Mesh): Vector3 {
  const { position } = geometry.attributes;
  const somme = new Vector3();
  for (let i = 0; i < position.count; i++) somme.add(p.fromBufferAttribute(position, i));
  return somme.divideScalar(Math.max(1, position.count));
}

function mesurePan(mesh: Mesh, tour: Mesh | undefined): Pan {
  const position = mesh.geometry.attributes.position as BufferAttribute;
  const n = position.count;
  const pivot = centre(tour?.geometry.attributes.position.count ? tour : mesh);
  const repos = new Float32Array(3 * n);
  const loin = new Float32Array(n);
  const axe = new Vector3();
  for (let i = 0; i < n; i++) {
    p.fromBufferAttribute(position, i)
      .sub(pivot)
      .toArray(repos, 3 * i);
    axe.add(p);
    loin[i] = p.length();
  }
  const pres = loin.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  const etendue = Math.max(0.0001, loin.reduce((a, b) => Math.max(a, b), 0) - pres);
  const poids = loin.map((d) => ((d - pres) / etendue) ** reglages.PAN_STIFF);
  // Without a loop round the neck the tail has no direction of its own: it hangs.
  if (axe.length() < 1e-4 * n) axe.set(0, -1, 0);
  return { position, repos, poids, pivot, axe: axe.normalize() };
}

/** Finds the scarf of a new rider. */
export function echarpeMesure(lugeur: Object3D): void {
  const nommes = (nom: string): Mesh[] => {
    const trouves: Mesh[] = [];
    pourChaqueMesh(lugeur, (mesh) => {
      if ((mesh.material as Material).name === nom) trouves.push(mesh);
    });
    return trouves;
  };
  const [tour] = nommes('Echarpe');
  pans = nommes('Pan').map((mesh) => {
    // A thin ribbon seen from its back would vanish; its shadow needs one side only.
    Object.assign(mesh.material, { side: DoubleSide, shadowSide: BackSide, needsUpdate: true });
    return mesurePan(mesh, tour);
  });
}

/** Bends a tail: `leve` and `cote` are the angles of its end, `tord` that of all of it. */
function plie(
  { position, repos, poids, pivot, axe }: Pan,
  leve: number,
  cote: number,
  tord: number,
) {
  torsion.setFromAxisAngle(axe, tord);
  const { array } = position;
  for (let i = 0; i < position.count; i++) {
    const w = poids[i];
    // Read and written number by number: helpers for any array take memory at each point.
    p.set(repos[3 * i], repos[3 * i + 1], repos[3 * i + 2]).applyQuaternion(torsion);
    const sa = Math.sin(cote * w);
    const ca = Math.cos(cote * w);
    const x = p.x * ca - p.z * sa;
    const z = p.x * sa + p.z * ca;
    const sb = Math.sin(leve * w);
    const cb = Math.cos(leve * w);
    const y = p.y * cb - z * sb + reglages.PAN_REST_LIFT * (1 - w);
    array[3 * i] = pivot.x + x;
    array[3 * i + 1] = pivot.y + y;
    array[3 * i + 2] = pivot.z + p.y * sb + z * cb;
  }
  position.needsUpdate = true;
}

/** Each image, `dt` seconds long. Its garments are shaded flat: they need no normals. */
export function updatePanWind(dt: number): void {
  if (pans.length === 0) return;
  const r = reglages;
  const n = dt / PAS_S;
  const souffle = etatLuge.airborne ? 1 : smooth(0, Math.max(0.0001, r.PAN_WIND_REF), etatLuge.s);
  vent += (souffle - vent) * partEn(n, r.PAN_WIND_LERP);
  const virage = clampv(etatLuge.carveLean / leanMax(), -1, 1);
  balance += (virage - balance) * partEn(n, r.PAN_SWAY_LERP);
  phaseFlotte += r.PAN_FLUTTER_FREQ * dt;
  phaseTorsion += r.PAN_TWIST_SPEED * dt;
  const leve = vent * (r.PAN_LIFT + r.PAN_FLUTTER_AMP * Math.sin(phaseFlotte));
  const tord = r.PAN_TWIST * (0.4 + 0.6 * vent) * Math.sin(phaseTorsion);
  for (const pan of pans) plie(pan, leve, balance * r.PAN_SWAY * vent, tord);
}
