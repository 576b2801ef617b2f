// Keeps the moon's shadow map steady and cheap: it follows the rider in whole texels, so that
// shadow edges don't crawl, and only decor near the rider is drawn into it.
import { type BatchedMesh, Box3, type InstancedMesh, type Object3D, Vector3 } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { dirLumiere, moonLight } from '../ciel/lumiere-nuit';
import { creeListeScene } from '../scene/liste-scene';
import { presetOmbre, shadowPortee } from './ombres-lune';

export const reglages = {
  ENABLE_OMBRE_CALEE: true,
  ENABLE_OMBRE_PROCHE: true,
  /** Metres beyond the preset's reach at which a batch starts to cast. */
  OP_MARGE: 25,
  /** Metres more before it stops again. */
  OP_HYST: 60,
};

/** Counts of the last pass: batches looked at, left casting, cut; and passes so far. */
export const opEtat = { lots: 0, envoyes: 0, coupes: 0, tours: 0 };

const dx = new Vector3();
const dy = new Vector3();
const dz = new Vector3();
const cale = new Vector3();

/** The grid lies across the light: it turns when the sun takes the moon's place. */
function _ombreCaleBase(): void {
  if (dz.equals(dirLumiere())) return;
  dz.copy(dirLumiere());
  const haut = Math.abs(dz.y) > 0.99 ? cale.set(1, 0, 0) : cale.set(0, 1, 0);
  dx.crossVectors(haut, dz).normalize();
  dy.crossVectors(dz, dx).normalize();
}

/** `p` moved onto the shadow map's texel grid. The result is shared: copy it at once. */
export function ombreCale(p: Vector3): Vector3 {
  if (!reglages.ENABLE_OMBRE_CALEE) return p;
  const preset = presetOmbre();
  const t = (2 * shadowPortee(preset)) / preset.px;
  _ombreCaleBase();
  const a = Math.round(p.dot(dx) / t) * t;
  const b = Math.round(p.dot(dy) / t) * t;
  const c = p.dot(dz);
  return cale.set(0, 0, 0).addScaledVector(dx, a).addScaledVector(dy, b).addScaledVector(dz, c);
}

type Lot = InstancedMesh | BatchedMesh;
interface Emprise {
  x0: number;
  x1: number;
  z0: number;
  z1: number;
}

function estLot(o: Object3D): o is Lot {
  const m = o as Partial<InstancedMesh> & Partial<BatchedMesh>;
  return (
    !!(m.isInstancedMesh || m.isBatchedMesh) && !(o as { isSkinnedMesh?: boolean }).isSkinnedMesh
  );
}

let _opListe: ReturnType<typeof creeListeScene> | null = null;
const boite = new Box3();

function versionDe(o: Lot): number {
  return (o as InstancedMesh).instanceMatrix?.version ?? 0;
}

/** World box of a batch on the ground plane, measured again when its instances are rewritten. */
export function opBoite(o: Lot): Emprise | null {
  const u = o.userData;
  const v = versionDe(o);
  if (u._opBox && u._opBoxV === v) return u._opBox;
  try {
    // An instanced box from before the instances were written would be empty.
    if ((o as InstancedMesh).isInstancedMesh || !o.boundingBox) o.computeBoundingBox();
    if (!o.boundingBox) return null;
    o.updateWorldMatrix(true, false);
    boite.copy(o.boundingBox).applyMatrix4(o.matrixWorld);
  } catch {
    return null;
  }
  u._opBoxV = v;
  u._opBox = { x0: boite.min.x, x1: boite.max.x, z0: boite.min.z, z1: boite.max.z };
  return u._opBox;
}

function touche(b: Emprise, x: number, z: number, d: number): boolean {
  return b.x1 >= x - d && b.x0 <= x + d && b.z1 >= z - d && b.z0 <= z + d;
}

/** Should this batch cast, with the rider at x, z and a map that reaches `portee` metres? */
function doitCaster(o: Lot, b: Emprise, x: number, z: number, portee: number): boolean {
  // What was built without a shadow never gets one.
  if (!o.userData._opAv) return false;
  // A batch that is still empty is judged once it has a real box.
  if (!(b.x1 > b.x0) && !(b.z1 > b.z0)) return true;
  return touche(b, x, z, o.userData._opOn ? portee + reglages.OP_HYST : portee);
}

/** Each image, before drawing: decor casts only while it stands near the rider. */
export function opPasse(): void {
  if (!reglages.ENABLE_OMBRE_PROCHE || !etatVue.renderer || !etatVue.ombresLune) return;
  _opListe ??= creeListeScene(etatVue.scene, estLot);
  const portee = presetOmbre().m + reglages.OP_MARGE;
  const { x, z } = etatVue.rider.position;
  let lots = 0;
  let envoyes = 0;
  for (const o of _opListe.objets) {
    const u = o.userData;
    if (u.pasDeTri || u.bouge) continue;
    const b = opBoite(o as Lot);
    if (!b) continue;
    lots += 1;
    u._opAv ??= o.castShadow;
    const on = doitCaster(o as Lot, b, x, z, portee);
    o.castShadow = on;
    u._opOn = on;
    if (on) envoyes += 1;
  }
  opEtat.lots = lots;
  opEtat.envoyes = envoyes;
  opEtat.coupes = lots - envoyes;
  opEtat.tours += 1;
}

/** Lets it cast or not, for good: the filter would undo what `castShadow` alone says. */
export function projette(o: Object3D, on: boolean): void {
  o.castShadow = o.userData._opAv = on;
}

/** Switches the filter; off, every batch gets back what it had at first. */
export function ombreProcheRegle(on: boolean): void {
  reglages.ENABLE_OMBRE_PROCHE = on;
  if (on || !_opListe) return;
  for (const o of _opListe.objets) {
    if (o.userData._opAv !== undefined) o.castShadow = o.userData._opAv;
    delete o.userData._opAv;
    delete o.userData._opOn;
  }
}

/** Each image: the moon and its shadow map follow the rider, on one steady axis. */
export function ombreLuneSuit(lugeur: Vector3): void {
  const centre = ombreCale(lugeur);
  moonLight.target.position.copy(centre);
  moonLight.target.updateMatrixWorld();
  moonLight.position.copy(centre).addScaledVector(dirLumiere(), 900);
  moonLight.updateMatrixWorld();
}
