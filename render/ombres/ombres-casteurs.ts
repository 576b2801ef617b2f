// Which decor throws a live shadow: what stands near enough to the rider, and sees the moon. The
// ground casts nothing into the live map, so the shadow of what a ridge hides would cross the ridge.
import {
  Box3,
  type BufferGeometry,
  ConeGeometry,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
  type Object3D,
  SphereGeometry,
  Vector3,
} from 'three';
import { etatVue } from '../../etat/etat-vue';
import { omEclaire, voitLaLune } from './horizon-lune';
import { presetOmbre, reglages as reglagesOmbres, shadowPortee } from './ombres-lune';

export const reglages = {
  /** Stand-ins of each kind. */
  SC_N: 200,
  ENABLE_SC_ARBRES: true,
  /** Far animals stop casting, then stop being drawn. */
  ENABLE_BETES_LOIN: true,
  /** Height on the screen in pixels below which an animal is hidden. */
  BETE_CULL_PX: 2.2,
  /** Metres within which an animal marks the snow, moves its legs, and has a spot below it. */
  BETE_TRACES_M: 260,
  BETE_ANIM_M: 520,
  BETE_BLOB_M: 320,
};

/** Place of a tree or a stone: its foot in world metres, its height and its heading. */
export interface Casteur {
  x: number;
  y: number;
  z: number;
  h: number;
  ry: number;
  arbre: boolean;
}

/** Everything that a stand-in may stand for. */
export const scPlace: Casteur[] = [];

/** Writes neither colour nor depth: seen by the shadow map alone. */
const invisible = new MeshBasicMaterial({ colorWrite: false, depthWrite: false });
const NULLE = new Matrix4().makeScale(1e-4, 1e-4, 1e-4);
let doublures: { arbres: InstancedMesh; pierres: InstancedMesh } | null = null;
let tour = 0;

/** Simple forms, one metre high and on 0. */
function _buildShadowCasters() {
  const cree = (forme: BufferGeometry): InstancedMesh => {
    const mesh = new InstancedMesh(forme, invisible, reglages.SC_N);
    mesh.castShadow = true;
    mesh.frustumCulled = false;
    mesh.userData.pasDeTri = true;
    etatVue.scene.add(mesh);
    return mesh;
  };
  return {
    arbres: cree(new ConeGeometry(0.34, 1, 7).translate(0, 0.5, 0)),
    pierres: cree(new SphereGeometry(0.5, 7, 5).scale(1, 0.62, 1).translate(0, 0.31, 0)),
  };
}

const _m = new Matrix4();
const _taille = new Vector3();

/**
 * Each image: stands simple forms for the trees and stones nearest to the rider, when these cast nothing
 * themselves. With `ENABLE_OMBRES_TOUT` all decor does, and nothing is ever built here.
 */
export const updateShadowCasters = (): void => casteursAutour(etatVue.rider.position);

/** The same around another place in metres. */
export function casteursAutour({ x, z }: { x: number; z: number }): void {
  const utiles = !reglagesOmbres.ENABLE_OMBRES_TOUT && scPlace.length > 0;
  if (doublures) {
    doublures.arbres.visible = utiles && reglages.ENABLE_SC_ARBRES;
    doublures.pierres.visible = utiles;
  }
  if (!utiles) return;
  doublures ??= _buildShadowCasters();
  if (tour++ % 3) return;
  const portee = presetOmbre().m * Math.SQRT2 + 30;
  const loin = (c: Casteur): number => Math.hypot(c.x - x, c.z - z);
  const proches = scPlace
    .filter((c) => loin(c) < portee && omEclaire(c.x, c.y + c.h, c.z))
    .sort((a, b) => loin(a) - loin(b));
  for (const [mesh, arbre] of [
    [doublures.arbres, true],
    [doublures.pierres, false],
  ] as const) {
    const siens = proches.filter((c) => c.arbre === arbre);
    for (let i = 0; i < reglages.SC_N; i++) {
      const c = siens[i];
      if (c) {
        if (arbre) _taille.set(0.38 * c.h, c.h, 0.38 * c.h);
        else _taille.set(0.95 * c.h, 0.72 * c.h, 0.95 * c.h);
        _m.makeRotationY(c.ry).scale(_taille).setPosition(c.x, c.y, c.z);
      }
      mesh.setMatrixAt(i, c ? _m : NULLE);
    }
    mesh.instanceMatrix.needsUpdate = true;
  }
}

/** For authors: shows the stand-ins over everything, or hides them again; false when there are none. */
export function casteursMontre(on: boolean): boolean {
  if (!doublures) return false;
  const visible = (color: number): MeshBasicMaterial =>
    new MeshBasicMaterial({ color, transparent: true, opacity: 0.85, depthTest: false });
  doublures.arbres.material = on ? visible(0xff3df0) : invisible;
  doublures.pierres.material = on ? visible(0x3df0ff) : invisible;
  tour = 0;
  return true;
}

/** Casts a shadow now, or may as soon as the rider is near, baked shadows end or an animal comes. */
export function peutCaster(o: Object3D): boolean {
  const { castShadow, userData } = o;
  return castShadow || 'isSkinnedMesh' in o || !!(userData._opAv || userData.ombreCuite);
}

export interface Bete {
  /** Of its back, in metres. */
  hauteur: number;
  /** Metres to the camera, and to the rider on the map. */
  distance: number;
  auLugeur: number;
  /** Pixels that a metre takes at a distance of one metre. */
  parMetre: number;
  /** Its back sees the moon. */
  eclairee: boolean;
  /** Whether it is drawn now. */
  visible: boolean;
}

/** What an animal still shows from so far away. */
export function jugeBete({ hauteur, distance, auLugeur, parMetre, eclairee, visible }: Bete) {
  const { ENABLE_BETES_LOIN, BETE_CULL_PX, BETE_TRACES_M, BETE_ANIM_M, BETE_BLOB_M } = reglages;
  const taille = (hauteur * parMetre) / Math.max(1, distance);
  // One on the verge of vanishing must not blink.
  const vue = ENABLE_BETES_LOIN ? taille > BETE_CULL_PX * (visible ? 0.88 : 1) : visible;
  const ombre = vue && eclairee && (!ENABLE_BETES_LOIN || auLugeur < shadowPortee(presetOmbre()));
  return {
    visible: vue,
    ombre,
    traces: distance < BETE_TRACES_M,
    anime: distance < BETE_ANIM_M,
    pastille: vue && !ombre && distance < BETE_BLOB_M,
  };
}

const boite = new Box3();

/**
 * Takes the shadow from placed objects that never see the moon; `sansLune` has day give it back. Call
 * it when each stands in its last place, before lots are made of them.
 */
export function ombresPoseesMaj(roots: readonly Object3D[]): void {
  for (const root of roots) {
    const haut = boite.setFromObject(root).max.y;
    if (!Number.isFinite(haut) || voitLaLune(root.position.x, haut, root.position.z)) continue;
    root.traverse((o) => {
      if (o.castShadow) o.userData.sansLune = true;
      o.castShadow = false;
    });
  }
}
