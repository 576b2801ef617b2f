// Cracks of a slab that has just broken: dark lines that run out from under the runners. The slab
// breaks as they pass, so that one sees at once how far the snow will go.
import {
  BufferAttribute,
  BufferGeometry,
  DynamicDrawUsage,
  Mesh,
  type MeshBasicMaterial,
  type Scene,
} from 'three';
import { clampv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { _hDessine } from '../../terrain/dessin/sol-dessine';
import { PROPAGATION } from './avalanche-blocs';
import { bombePlaque, cheminsRupture, VOLUME } from './avalanche-volume';
import type { FormePlaque } from './plaque-forme';

/** The largest slab needs 424 pieces of line. */
const TRAITS_MAX = 512;
/** Height over the snow on which they lie, in metres. */
const SUR_M = 0.06;
/** Seconds until they have sunk into the snow, and for how long they sink. */
const VIE_S = 3;
const FONTE_S = 1;
/** Seconds in which a broken slab sinks away. */
export const CHUTE_S = 0.25;

export interface Rupture {
  mesh: Mesh<BufferGeometry, MeshBasicMaterial>;
  /** Metres from the break to each piece, the nearest first. */
  loin: Float32Array;
  n: number;
  /** Height of each corner once the slab is gone; `aTerre` tells that they lie there. */
  sol: Float32Array;
  aTerre: boolean;
}

export function ruptureInstalle(scene: Scene, mat: MeshBasicMaterial): Rupture {
  const geo = new BufferGeometry();
  const places = new BufferAttribute(new Float32Array(TRAITS_MAX * 12), 3);
  geo.setAttribute('position', places.setUsage(DynamicDrawUsage));
  const coins = Array.from({ length: TRAITS_MAX }, (_, k) =>
    [0, 1, 2, 1, 3, 2].map((i) => 4 * k + i),
  );
  geo.setIndex(coins.flat());
  const mesh = new Mesh(geo, mat);
  mesh.name = 'Fissures du passage';
  mesh.frustumCulled = mesh.visible = false;
  mesh.userData.pasDeTri = mesh.userData.pasOmbreContact = true;
  scene.add(mesh);
  return {
    mesh,
    loin: new Float32Array(TRAITS_MAX),
    n: 0,
    sol: new Float32Array(TRAITS_MAX * 4),
    aTerre: false,
  };
}

/** Both edges of a line at one of its points: x, z, height on the ground, what the slab adds. */
type Bords = number[];

/** Draws the cracks of a slab that breaks at `hit`; none shows yet. */
export function rompt(
  r: Rupture,
  p: FormePlaque & { graine: number },
  hit: { x: number; z: number },
): void {
  const traits: { d: number; de: Bords; a: Bords }[] = [];
  for (const chemin of cheminsRupture(p, hit)) {
    let avant: Bords | null = null;
    chemin.forEach(({ x, z }, k) => {
      const a = chemin[Math.max(0, k - 1)];
      const b = chemin[Math.min(chemin.length - 1, k + 1)];
      const l = Math.hypot(b.x - a.x, b.z - a.z) || 1;
      const w = (VOLUME.FISSURE / l) * (0.7 + 0.3 * Math.sin(1.7 * k + p.graine));
      const bords = [-w, w].flatMap((cote) => {
        const bx = x - (b.z - a.z) * cote;
        const bz = z + (b.x - a.x) * cote;
        const sol = _hDessine(bx / worldMeters + 0.5, bz / worldMeters + 0.5) + SUR_M;
        return [bx, bz, sol, bombePlaque(p, bx, bz)];
      });
      if (avant) traits.push({ d: Math.hypot(x - hit.x, z - hit.z), de: avant, a: bords });
      avant = bords;
    });
  }
  traits.sort((a, b) => a.d - b.d);
  const places = r.mesh.geometry.attributes.position as BufferAttribute;
  r.n = Math.min(TRAITS_MAX, traits.length);
  for (let k = 0; k < r.n; k++) {
    const { d, de, a } = traits[k];
    r.loin[k] = d;
    for (let i = 0; i < 4; i++) {
      const bords = i < 2 ? de : a;
      const o = 4 * (i % 2);
      r.sol[4 * k + i] = bords[o + 2];
      places.setXYZ(4 * k + i, bords[o], bords[o + 2] + bords[o + 3], bords[o + 1]);
    }
  }
  places.needsUpdate = true;
  r.mesh.geometry.setDrawRange(0, 0);
  r.mesh.position.y = 0;
  r.mesh.visible = true;
  r.aTerre = false;
}

/** `temps` is the time since the break. */
export function ruptureVit(r: Rupture, temps: number): void {
  r.mesh.visible = temps < VIE_S;
  if (!r.mesh.visible) return;
  if (!r.aTerre && temps > CHUTE_S) {
    r.aTerre = true;
    const places = r.mesh.geometry.attributes.position as BufferAttribute;
    for (let o = 0; o < 4 * r.n; o++) places.setY(o, r.sol[o]);
    places.needsUpdate = true;
  }
  let k = r.mesh.geometry.drawRange.count / 6;
  while (k < r.n && r.loin[k] <= PROPAGATION * temps) k++;
  r.mesh.geometry.setDrawRange(0, 6 * k);
  r.mesh.position.y = -0.3 * clampv((temps - VIE_S + FONTE_S) / FONTE_S, 0, 1);
}
