// An eagle that glides over the mountain, always somewhere ahead of the camera.
import { type MeshStandardMaterial, type Object3D, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { applyMoonSheen } from '../../render/neige/neige-matiere';
import { glbSafe } from '../../ride/modeles/glb-parser';
import { materiauxDe, measureObjectSize, pourChaqueMesh } from '../../ride/modeles/models';
import { angleProche } from '../../terrain/formes/versants';
import { hU } from '../../terrain/hauteurs/elevation';

export const ENABLE_AIGLE = true;
/** Metres from wing to wing, above the ground, and m/s. */
const AIGLE_SPAN = 6;
const AIGLE_ALT = 70;
const AIGLE_SPD = 22;
/** It roams a disc of this radius, whose middle lies so far ahead of the camera, in metres. */
const AIGLE_RAYON = 320;
const AIGLE_LEAD = 160;

/** Share of its colour that it gives back as light. */
const VENTRE = 0.6;

const _aigle = {
  x: 0,
  z: 0,
  dir: 0,
  turn: 0,
  turnGoal: 0,
  turnT: 0,
  bob: 2 * Math.PI * Math.random(),
};
let _aigleRoot: Object3D | null = null;
let _aigleCharge: Promise<Object3D | null> | null = null;

/** Loads the eagle, once; null when it can't be had. */
export function buildAigle(): Promise<Object3D | null> | undefined {
  if (!ENABLE_AIGLE) return undefined;
  _aigleCharge ??= charge().catch((e) => {
    console.warn('[aigle FAIL]', e);
    _aigleCharge = null;
    return null;
  });
  return _aigleCharge;
}

async function charge(): Promise<Object3D | null> {
  const root = await glbSafe('./assets/models/Aigle.glb');
  if (!root) {
    console.warn('[aigle] Aigle.glb introuvable');
    _aigleCharge = null;
    return null;
  }
  root.name = 'aigle';
  const { x, z } = measureObjectSize(root);
  root.scale.setScalar(AIGLE_SPAN / Math.max(0.01, x, z));
  pourChaqueMesh(root, (mesh) => {
    mesh.castShadow = false;
    for (const m of materiauxDe(mesh) as MeshStandardMaterial[]) {
      applyMoonSheen(m, 0.4);
      // One sees it from below, where no moonlight falls.
      m.emissive.copy(m.color).multiplyScalar(VENTRE);
    }
  });
  const { position } = etatVue.camera;
  _aigle.x = position.x;
  _aigle.z = position.z + 200;
  _aigle.dir = 2 * Math.PI * Math.random();
  etatVue.scene.add(root);
  _aigleRoot = root;
  return root;
}

const _vers = new Vector3();

/** Each image. */
export function updateAigle(dt: number): void {
  if (!_aigleRoot) return;
  const a = _aigle;
  const { camera } = etatVue;
  camera.getWorldDirection(_vers).setY(0);
  if (_vers.lengthSq() < 1e-4) _vers.set(0, 0, 1);
  _vers.normalize().multiplyScalar(AIGLE_LEAD).add(camera.position);
  a.turnT -= dt;
  if (a.turnT <= 0) {
    a.turnGoal = 0.4 * (2 * Math.random() - 1);
    a.turnT = 2.5 + 3 * Math.random();
  }
  a.turn += (a.turnGoal - a.turn) * Math.min(1, 0.7 * dt);
  a.dir += a.turn * dt;
  const dx = _vers.x - a.x;
  const dz = _vers.z - a.z;
  if (Math.hypot(dx, dz) > AIGLE_RAYON) {
    const court = angleProche(Math.atan2(dx, dz) - a.dir);
    a.dir += clampv(court, -1.5, 1.5) * Math.min(1, 2.2 * dt);
  }
  a.x += Math.sin(a.dir) * AIGLE_SPD * dt;
  a.z += Math.cos(a.dir) * AIGLE_SPD * dt;
  a.bob += 0.5 * dt;
  const sol = hU(clampv(enCarte(a.x), 0.02, 0.98), clampv(enCarte(a.z), 0.02, 0.98));
  _aigleRoot.position.set(a.x, sol + AIGLE_ALT + 10 * Math.sin(a.bob), a.z);
  _aigleRoot.rotation.y = a.dir;
}
