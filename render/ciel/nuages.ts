// Placed clouds drift with a steady wind, each over its soft shadow on the ground. The sky of the game
// is clear: they stay hidden until an author switches them on.
import { Box3, Mesh, MeshBasicMaterial, type Object3D, PlaneGeometry, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { hU } from '../../terrain/hauteurs/elevation';
import { creeHalo } from '../scene/textures';

export const reglages = {
  ENABLE_SKY_CLOUDS: false,
  ENABLE_CLOUD_SHADOW: true,
  /** Off, each cloud hangs where it was placed. */
  ENABLE_CLOUD_ORBIT: true,
  /** Metres a second. */
  CLOUD_WIND_SPEED: 40,
};

const CLOUD_WIND_DIR = { x: 0.94, z: 0.34 };
/** A cloud that drifts out of the sky this far on one side comes back on the other. */
const CLOUD_WRAP = 6000;

interface Nuage {
  root: Object3D;
  ombre: Mesh;
  x: number;
  z: number;
}

const nuages: Nuage[] = [];
let forme: PlaneGeometry | null = null;
let matiere: MeshBasicMaterial | null = null;

/** Takes a placed cloud into the sky. */
export function makeCloudShadow(root: Object3D): void {
  forme ??= new PlaneGeometry().rotateX(-Math.PI / 2);
  matiere ??= new MeshBasicMaterial({
    map: creeHalo(64, [
      [0, 'rgba(0,0,0,1)'],
      [1, 'rgba(0,0,0,0)'],
    ]),
    transparent: true,
    opacity: 0.45,
    depthWrite: false,
    fog: false,
  });
  const taille = new Box3().setFromObject(root).getSize(new Vector3());
  const ombre = new Mesh(forme, matiere);
  ombre.scale.setScalar(Math.max(8, 0.8 * Math.max(taille.x, taille.z)));
  ombre.renderOrder = 1;
  ombre.visible = root.visible = false;
  nuages.push({ root, ombre, x: root.position.x, z: root.position.z });
  etatVue.scene.add(ombre);
}

/** Forgets a cloud that was taken away. */
export function nuageParti(root: Object3D): void {
  const i = nuages.findIndex((n) => n.root === root);
  if (i >= 0) nuages.splice(i, 1)[0].ombre.removeFromParent();
}

/** How far along the wind a cloud is after `t` seconds that was placed at `depart` metres. */
export function deriveNuage(depart: number, t: number): number {
  const tour = 2 * CLOUD_WRAP;
  const s = (depart + reglages.CLOUD_WIND_SPEED * t + CLOUD_WRAP) % tour;
  return (s < 0 ? s + tour : s) - CLOUD_WRAP;
}

const carte = (m: number): number => clampv(enCarte(m), 0.001, 0.999);

/** Each image. */
export function updateClouds(): void {
  const { ENABLE_SKY_CLOUDS, ENABLE_CLOUD_SHADOW, ENABLE_CLOUD_ORBIT } = reglages;
  for (const { root, ombre, x: x0, z: z0 } of nuages) {
    root.visible = ENABLE_SKY_CLOUDS;
    ombre.visible = ENABLE_SKY_CLOUDS && ENABLE_CLOUD_SHADOW;
    if (!ENABLE_SKY_CLOUDS) continue;
    const { x: wx, z: wz } = CLOUD_WIND_DIR;
    const depart = x0 * wx + z0 * wz;
    const s = ENABLE_CLOUD_ORBIT ? deriveNuage(depart, performance.now() / 1000) - depart : 0;
    const x = x0 + wx * s;
    const z = z0 + wz * s;
    root.position.set(x, root.position.y, z);
    ombre.position.set(x, hU(carte(x), carte(z)) + 0.5, z);
  }
}
