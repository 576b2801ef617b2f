// Cracks of a slab that has just broken: dark steps across the slope, nearest the runners first. The
// slab breaks as they open, so that one sees at once how far the snow will go.
import {
  BufferAttribute,
  BufferGeometry,
  DynamicDrawUsage,
  Mesh,
  type MeshBasicMaterial,
  type Scene,
} from 'three';
import { clampv } from '../../commun/calcul';
import { greffe } from '../../render/scene/greffe-cle';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { PROPAGATION } from './avalanche-blocs';
import { bombePlaque, VOLUME } from './avalanche-volume';
import type { FormePlaque } from './plaque-forme';

/** The largest slab needs 320 pieces of line. */
const TRAITS_MAX = 384;
/** Height over the snow on which they lie, in metres. */
const SUR_M = 0.06;
/** Seconds until they have sunk into the snow, and for how long they sink. */
const VIE_S = 3;
const FONTE_S = 1;
/** Seconds in which a broken slab sinks away. */
export const CHUTE_S = 0.25;

/** What the largest pixels cover at a distance of one metre. */
const PIXEL = 0.003;

/**
 * Lets the lower edge of cracks stand up by a pixel. Seen flat from afar they would be thinner than that,
 * and break into dashes where edges aren't smoothed.
 */
export function dresseFissures(mat: MeshBasicMaterial): void {
  greffe(mat, 'fissures', (shader) => {
    shader.vertexShader = shader.vertexShader.replace(
      '#include <project_vertex>',
      `if (gl_VertexID % 2 == 0)
    transformed.y += ${PIXEL} * distance(cameraPosition, (modelMatrix * vec4(transformed, 1.0)).xyz);
  #include <project_vertex>`,
    );
  });
}

export interface Rupture {
  mesh: Mesh<BufferGeometry, MeshBasicMaterial>;
  /** Metres from the break to each piece, the nearest first. */
  loin: Float32Array;
  n: number;
  /** Height of each shown corner once the slab is gone; `aTerre` tells that they lie there. */
  sol: Float32Array;
  aTerre: boolean;
  plaque: FormePlaque | null;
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
    plaque: null,
  };
}

/** Both edges of a line at one of its points: x, z, x, z. */
type Bords = [number, number, number, number];

/**
 * Draws the cracks of a slab that breaks at `hit`, along `chemins`. None shows yet, and none knows its
 * height: the image in which a slab breaks has enough to do.
 */
export function rompt(
  r: Rupture,
  p: FormePlaque & { graine: number },
  hit: { x: number; z: number },
  chemins: readonly (readonly { x: number; z: number }[])[],
): void {
  const traits: { d: number; de: Bords; a: Bords }[] = [];
  for (const chemin of chemins) {
    let avant: Bords | null = null;
    chemin.forEach(({ x, z }, k) => {
      const a = chemin[Math.max(0, k - 1)];
      const b = chemin[Math.min(chemin.length - 1, k + 1)];
      const l = Math.hypot(b.x - a.x, b.z - a.z) || 1;
      const w = (VOLUME.FISSURE / l) * (0.7 + 0.3 * Math.sin(1.7 * k + p.graine));
      const ex = (b.z - a.z) * w;
      const ez = (b.x - a.x) * w;
      const bords: Bords = [x + ex, z - ez, x - ex, z + ez];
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
    [de, a].forEach(([ax, az, bx, bz], i) => {
      places.setXYZ(4 * k + 2 * i, ax, 0, az);
      places.setXYZ(4 * k + 2 * i + 1, bx, 0, bz);
    });
  }
  r.mesh.geometry.setDrawRange(0, 0);
  r.mesh.position.y = 0;
  r.mesh.visible = true;
  r.aTerre = false;
  r.plaque = p;
}

/** Lays piece `k` on the snow. */
function poseTrait(r: Rupture, k: number): void {
  const places = r.mesh.geometry.attributes.position as BufferAttribute;
  for (let o = 4 * k; o < 4 * k + 4; o++) {
    const x = places.getX(o);
    const z = places.getZ(o);
    r.sol[o] = hDessineXZ(x, z) + SUR_M;
    places.setY(o, r.aTerre ? r.sol[o] : r.sol[o] + bombePlaque(r.plaque!, x, z));
  }
}

/** `temps` is the time since the break. */
export function ruptureVit(r: Rupture, temps: number): void {
  r.mesh.visible = temps < VIE_S;
  if (!r.mesh.visible) return;
  const places = r.mesh.geometry.attributes.position as BufferAttribute;
  const avant = r.mesh.geometry.drawRange.count / 6;
  let k = avant;
  let change = avant;
  if (!r.aTerre && temps > CHUTE_S) {
    r.aTerre = true;
    change = 0;
    for (let o = 0; o < 4 * avant; o++) places.setY(o, r.sol[o]);
  }
  while (k < r.n && r.loin[k] <= PROPAGATION * temps) poseTrait(r, k++);
  if (k > change) {
    places.addUpdateRange(12 * change, 12 * (k - change));
    places.needsUpdate = true;
  }
  r.mesh.geometry.setDrawRange(0, 6 * k);
  r.mesh.position.y = -0.3 * clampv((temps - VIE_S + FONTE_S) / FONTE_S, 0, 1);
}
