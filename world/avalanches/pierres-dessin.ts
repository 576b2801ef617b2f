// How the stones of avalanches look: white boulders, and the shadows that the moon throws from
// them onto the snow.
import {
  BufferAttribute,
  BufferGeometry,
  DynamicDrawUsage,
  Float32BufferAttribute,
  IcosahedronGeometry,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Quaternion,
  type Scene,
  Vector3,
} from 'three';

import { dirLumiere } from '../../render/ciel/lumiere-nuit';
import { TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { neigeSuit } from '../../terrain/neige/neige';
import { ROCHER_ROUGH } from '../../terrain/rochers/rochers-pack';

/** Shapes of the stones, and how many may lie at once: eight for each corridor. */
export const FORMES = 4;
export const PIERRES_MAX = 208;
const PIERRE_AVALANCHE_COL = 0xffffff;
const EMISSIF = 0.2;
/** Distance in metres from which no stone is drawn. */
const PORTEE_M = 650;
/** Corners around a shadow, and its height over the snow in metres. */
const COTES = 12;
const SUR_M = 0.035;

export interface PierreVue {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  taille: number;
  k: number;
  q: Quaternion;
}

let maillages: InstancedMesh[] = [];
let ombres: Mesh<BufferGeometry>;
/** Corners of each shape: the lowest one carries the stone. */
let coins: Vector3[][] = [];
const _p = new Vector3();
const _taille = new Vector3();
const _pose = new Matrix4();

/** Relief of the stones. */
interface Relief {
  /** How often the faces of an icosahedron are cut. */
  coupes: number;
  creux: number;
  haut: number;
  /** By how much each shape is wider and lower than the one before. */
  large: number;
  bas: number;
  /** Shades between its faces. */
  gris: number;
}

/** Balls with slight dents. */
const GALETS: Relief = { coupes: 1, creux: 0.06, haut: 1.04, large: 0.025, bas: 0.025, gris: 0.08 };

/** Corners move by their place alone, so that no crack opens. */
function forme(k: number, r = GALETS): BufferGeometry {
  const geo = new IcosahedronGeometry(0.5, r.coupes);
  const { position } = geo.attributes;
  const bosse = (x: number, y: number, z: number): number =>
    1 - r.creux + r.creux * Math.sin(23 * x + 37 * y + 19 * z + 7 * k);
  const uniques = new Map<string, Vector3>();
  for (let i = 0; i < position.count; i++) {
    _p.fromBufferAttribute(position, i);
    const gain = bosse(_p.x, _p.y, _p.z);
    _p.set(_p.x * gain * (1 + r.large * k), _p.y * gain * (r.haut - r.bas * k), _p.z * gain);
    position.setXYZ(i, _p.x, _p.y, _p.z);
    uniques.set(
      _p
        .toArray()
        .map((c) => c.toFixed(4))
        .join(),
      _p.clone(),
    );
  }
  coins[k] = [...uniques.values()];
  const gris: number[] = [];
  for (let i = 0; i < position.count; i += 3) {
    const somme = (en: (j: number) => number): number => en(i) + en(i + 1) + en(i + 2);
    const x = somme((j) => position.getX(j));
    const y = somme((j) => position.getY(j));
    const z = somme((j) => position.getZ(j));
    const c = 1 - r.gris + r.gris * Math.sin(4 * x + 3 * y - 2 * z + 1.8 * k);
    gris.push(c, c, c, c, c, c, c, c, c);
  }
  geo.setAttribute('color', new Float32BufferAttribute(gris, 3));
  geo.computeVertexNormals();
  return geo;
}

function creeOmbres(): Mesh<BufferGeometry> {
  const geo = new BufferGeometry();
  const places = new Float32Array(PIERRES_MAX * (COTES + 1) * 3);
  geo.setAttribute('position', new BufferAttribute(places, 3).setUsage(DynamicDrawUsage));
  const index: number[] = [];
  for (let p = 0; p < PIERRES_MAX; p++) {
    const o = p * (COTES + 1);
    for (let c = 0; c < COTES; c++) index.push(o, o + 1 + ((c + 1) % COTES), o + 1 + c);
  }
  geo.setIndex(index);
  const mat = new MeshBasicMaterial({
    name: 'ombres-pierres',
    color: 0x151324,
    transparent: true,
    opacity: 0.24,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -1,
    polygonOffsetUnits: -1,
  });
  const mesh = new Mesh(geo, mat);
  mesh.name = 'Ombres des pierres avalanche';
  mesh.renderOrder = 1;
  return mesh;
}

/** Once. */
export function pierresDessinInstalle(scene: Scene): void {
  const mat = new MeshStandardMaterial({
    name: 'pierres-avalanche',
    color: PIERRE_AVALANCHE_COL,
    roughness: ROCHER_ROUGH,
    flatShading: true,
    vertexColors: true,
  });
  // Without light of their own they would look like coal before the snow.
  neigeSuit(mat, EMISSIF).emissive.copy(mat.color).multiplyScalar(EMISSIF);
  installeOmbrePrune(mat, TEINTES_LUNE);
  coins = [];
  maillages = Array.from({ length: FORMES }, (_, k) => {
    const m = new InstancedMesh(forme(k), mat, PIERRES_MAX);
    m.name = `Pierres avalanche ${k}`;
    m.count = 0;
    m.instanceMatrix.setUsage(DynamicDrawUsage);
    return m;
  });
  ombres = creeOmbres();
  for (const m of [...maillages, ombres]) {
    m.frustumCulled = m.visible = false;
    m.userData.pasDeTri = m.userData.pasOmbreContact = true;
    scene.add(m);
  }
}

/** Gives all stones other shapes. */
export function pierresReforme(r: Relief): void {
  maillages.forEach((m, k) => {
    m.geometry.dispose();
    m.geometry = forme(k, r);
  });
}

/** Height at which the middle of a stone stands so that its lowest corner touches the snow. */
export function supportPierre(b: PierreVue): number {
  let haut = Number.NEGATIVE_INFINITY;
  for (const coin of coins[b.k]) {
    _p.copy(coin).multiplyScalar(b.taille).applyQuaternion(b.q);
    haut = Math.max(haut, hDessineXZ(b.x + _p.x, b.z + _p.z) - _p.y);
  }
  return haut;
}

/** Where the moon throws the shadow of a stone on the slope. */
function ombre(b: PierreVue, x: number, y: number, z: number, n: number): void {
  const l = dirLumiere();
  const plat = Math.hypot(l.x, l.z) || 1;
  const lx = l.x / plat;
  const lz = l.z / plat;
  const d = Math.max(0, y - hDessineXZ(x, z)) / Math.max(0.18, l.y / plat);
  const cx = x - lx * d;
  const cz = z - lz * d;
  const large = 0.46 * b.taille;
  const long = large / Math.max(0.55, l.y);
  const places = ombres.geometry.attributes.position as BufferAttribute;
  const o = n * (COTES + 1);
  places.setXYZ(o, cx, hDessineXZ(cx, cz) + SUR_M, cz);
  for (let c = 0; c < COTES; c++) {
    const a = (2 * Math.PI * c) / COTES;
    const travers = Math.cos(a) * large;
    const avant = Math.sin(a) * long;
    const px = cx + travers * lz + avant * lx;
    const pz = cz - travers * lx + avant * lz;
    places.setXYZ(o + 1 + c, px, hDessineXZ(px, pz) + SUR_M, pz);
  }
}

/** Draws the stones near x, z; `avance` is the time since their last step. */
export function dessinePierres(
  pierres: readonly PierreVue[],
  avance: number,
  x: number,
  z: number,
): void {
  for (const m of maillages) m.count = 0;
  let n = 0;
  for (const b of pierres) {
    if ((b.x - x) ** 2 + (b.z - z) ** 2 > PORTEE_M * PORTEE_M) continue;
    _p.set(b.x + b.vx * avance, b.y + b.vy * avance, b.z + b.vz * avance);
    const m = maillages[b.k];
    m.setMatrixAt(m.count++, _pose.compose(_p, b.q, _taille.setScalar(b.taille)));
    ombre(b, _p.x, _p.y, _p.z, n++);
  }
  for (const m of maillages) {
    m.visible = m.count > 0;
    m.instanceMatrix.needsUpdate = m.visible;
  }
  ombres.visible = n > 0;
  ombres.geometry.setDrawRange(0, 3 * COTES * n);
  ombres.geometry.attributes.position.needsUpdate = ombres.visible;
}
