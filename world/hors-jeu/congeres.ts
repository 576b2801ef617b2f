// Wind drifts: tongues of snow in the dead air behind what stands in the wind, all in one mesh. Waiting:
// their settings and their shape are here for whoever builds them.
import type { Material, Mesh, Scene } from 'three';

export const CONG = {
  /** Smaller obstacles have none; at most so many, and one for every few nets. */
  RAD_MIN: 0.75,
  MAX: 850,
  FILET_UN_SUR: 4,
  /** Length against the obstacle's height, and its limit in metres. */
  LONG: 5.2,
  LONG_MAX: 14,
  /** Width against the obstacle's radius, and at least against its height. */
  LARG: 1.25,
  LARG_H: 0,
  /** Cushion on the windy side: share of the length, share of the height. */
  AMONT: 0.34,
  AMONT_H: 0.38,
  /** Height against the obstacle's, and its limits in metres. */
  H_FACT: 0.34,
  H_MIN: 0.22,
  H_MAX: 1.15,
  /** 1 ends in a point. */
  AFFILE: 0.52,
  ENFONCE: 0.05,
  /** Steps of the mesh along and across the wind. */
  NS: 7,
  NT: 5,
};

const etat = {
  mesh: null as Mesh | null,
  congeres: 0,
  triangles: 0,
  vent_deg: 0,
  centres: [] as { x: number; z: number }[],
};

/**
 * Height of a drift, 0 to 1: `s` runs along the wind from the cushion (below 0) to the tip at 1, `w`
 * across from -1 to 1.
 */
export function profilCongere(s: number, w: number): number {
  const travers = Math.max(0, 1 - w * w) ** 0.8;
  return s < 0
    ? CONG.AMONT_H * Math.max(0, 1 + s / CONG.AMONT) ** 0.75 * travers
    : Math.max(0, 1 - s) ** 1.25 * travers;
}

export function congeresVisibles(v: boolean): void {
  if (etat.mesh) etat.mesh.visible = v;
}

/** What stands, and the three drifts nearest to a place in metres. */
export function congeresEtat(joueur?: { x: number; z: number }) {
  const { mesh, congeres, triangles, vent_deg, centres } = etat;
  const releve = {
    installees: !!mesh,
    visibles: !!mesh?.visible,
    congeres,
    triangles,
    vent_deg,
    appels_de_dessin: mesh ? 1 : 0,
  };
  if (!joueur || centres.length === 0) return releve;
  const les_plus_proches = centres
    .map(({ x, z }) => ({
      x: Math.trunc(x),
      z: Math.trunc(z),
      distance_m: Math.round(Math.hypot(x - joueur.x, z - joueur.z)),
    }))
    .sort((a, b) => a.distance_m - b.distance_m)
    .slice(0, 3);
  return { ...releve, les_plus_proches };
}

/** Takes the drifts away; false when there are none. */
export function congeresRetire(scene: Scene): boolean {
  const { mesh } = etat;
  if (!mesh) return false;
  scene.remove(mesh);
  mesh.geometry.dispose();
  (mesh.material as Material).dispose();
  etat.mesh = null;
  etat.congeres = etat.triangles = etat.centres.length = 0;
  return true;
}
