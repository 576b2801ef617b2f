// What shows of a ghost: a pale copy of the player's sled, and the record's line on the snow ahead.
import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Quaternion,
  Vector3,
} from 'three';
import { lerpv } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import { etatLugeur } from '../../ride/lugeur/lugeur';
import { FANT_STRIDE } from '../progres/temps';
import { crSolReel } from './course-bandes';
import { directionEn } from './course-couloir';
import type { PointLigne } from './fantome-ligne';

const COULEUR = 0x8fd8ff;
/** Metres above the snow of the sled; the line lies a little higher. */
const FANT_LEVE = 0.1;
/** Half the width of the line: the sled's own track. */
const FANT_TRACE_L = 0.33;
/** Metres of the record's line that show ahead of the player. */
const LIGNE_RECORD_M = 260;
/** It reads the snow at so many places from one recorded point to the next: lips stand between them. */
const LIGNE_PARTS = 4;
/** Metres around the ghost from which it takes the slope. */
const PENTE_M = 2.5;

const matiereLuge = new MeshBasicMaterial({
  name: 'fantome-luge',
  color: COULEUR,
  transparent: true,
  opacity: 0.45,
  depthWrite: false,
});
const matiereLigne = new MeshBasicMaterial({
  name: 'fantome-ligne',
  color: COULEUR,
  transparent: true,
  opacity: 0.3,
  depthWrite: false,
  side: DoubleSide,
  // Two passes would look up the program anew in each image.
  forceSinglePass: true,
});

const fantome = new Group();
let source: Object3D | null = null;

const vide = new BufferGeometry().setAttribute(
  'position',
  new BufferAttribute(new Float32Array(9), 3),
);
const ligne = new Mesh(vide, matiereLigne);
/** Run that the line shows, and metres along it to each of its points. */
let trace: readonly number[] | null = null;
let metres = new Float64Array(0);

/** Once, before the warm-up: a ghost must not compile when it first rides. */
export function fantomePrepare(): void {
  // Shown by nobody, it has the sled's material compiled while there is no sled yet.
  // A shape without normals would be another program.
  const forme = vide.clone().setAttribute('normal', vide.attributes.position);
  const temoin = new Mesh(forme, matiereLuge);
  for (const o of [fantome, ligne, temoin]) o.visible = false;
  ligne.renderOrder = 6;
  ligne.frustumCulled = false;
  etatVue.scene.add(fantome, ligne, temoin);
}

/** Surfaces of the sled itself, without its neon. */
function estLuge(o: Object3D): o is Mesh {
  return 'isMesh' in o && o.visible && !o.userData.kind && !('isSkinnedMesh' in o);
}

/** Copies the player's sled; its shapes are shared. */
function copie(luge: Object3D): void {
  source = luge;
  fantome.clear();
  etatVue.rider.updateWorldMatrix(true, true);
  const versLugeur = new Matrix4().copy(etatVue.rider.matrixWorld).invert();
  luge.traverse((o) => {
    if (!estLuge(o)) return;
    const mesh = new Mesh(o.geometry, matiereLuge);
    mesh.matrixAutoUpdate = false;
    mesh.matrix.multiplyMatrices(versLugeur, o.matrixWorld);
    fantome.add(mesh);
  });
}

const HAUT = new Vector3(0, 1, 0);
const normale = new Vector3();
const cap = new Quaternion();

/** Lays the ghost onto what one rides on at its place; null hides it. */
export function fantomeMontre(p: PointLigne | null): void {
  const luge = etatLugeur.riderLuge;
  fantome.visible = !!p && !!luge;
  if (!p || !luge) return;
  if (luge !== source) copie(luge);
  const { x, z } = p;
  fantome.position.set(x, crSolReel(x, z) + FANT_LEVE, z);
  normale
    .set(
      crSolReel(x - PENTE_M, z) - crSolReel(x + PENTE_M, z),
      2 * PENTE_M,
      crSolReel(x, z - PENTE_M) - crSolReel(x, z + PENTE_M),
    )
    .normalize();
  cap.setFromAxisAngle(HAUT, p.cap);
  fantome.quaternion.setFromUnitVectors(HAUT, normale).multiply(cap);
}

export function fantomeCache(): void {
  fantome.visible = ligne.visible = false;
}

function deroule(pts: readonly number[]): void {
  const n = pts.length / FANT_STRIDE;
  const axe = Array.from({ length: n }, (_, i): [number, number] => [
    pts[i * FANT_STRIDE],
    pts[i * FANT_STRIDE + 1],
  ]);
  metres = new Float64Array(n);
  /** Left and right end of each point: x, z, x, z. */
  const bords = axe.map(([x, z], i) => {
    if (i > 0) metres[i] = metres[i - 1] + Math.hypot(x - axe[i - 1][0], z - axe[i - 1][1]);
    const [dx, dz] = directionEn(axe, i);
    const [px, pz] = [-dz * FANT_TRACE_L, dx * FANT_TRACE_L];
    return [x + px, z + pz, x - px, z - pz];
  });
  const sommets: number[] = [];
  const faces: number[] = [];
  for (let rang = 0; rang <= (n - 1) * LIGNE_PARTS; rang++) {
    const i = Math.min(n - 2, Math.floor(rang / LIGNE_PARTS));
    const part = rang / LIGNE_PARTS - i;
    for (const k of [0, 2]) {
      const x = lerpv(bords[i][k], bords[i + 1][k], part);
      const z = lerpv(bords[i][k + 1], bords[i + 1][k + 1], part);
      sommets.push(x, crSolReel(x, z) + FANT_LEVE + 0.02, z);
    }
    const k = 2 * rang;
    if (rang > 0) faces.push(k - 2, k - 1, k, k - 1, k + 1, k);
  }
  if (ligne.geometry !== vide) ligne.geometry.dispose();
  ligne.geometry = new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(sommets), 3))
    .setIndex(faces);
  trace = pts;
}

/** Shows the run from its point `de` to its point `a`, or as far ahead as one looks; null hides it. */
export function ligneRecord(pts: readonly number[] | null, de: number, a?: number): void {
  ligne.visible = !!pts;
  if (!pts) return;
  if (pts !== trace) deroule(pts);
  let fin = a ?? de;
  if (a === undefined) {
    while (fin < metres.length - 1 && metres[fin + 1] - metres[de] < LIGNE_RECORD_M) fin++;
  }
  ligne.geometry.setDrawRange(6 * LIGNE_PARTS * de, 6 * LIGNE_PARTS * (fin - de));
}
