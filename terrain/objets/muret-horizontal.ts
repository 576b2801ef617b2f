// Level walls that serve as rails: their crown is level and their lower courses go into the slope.
import { Box3, type Mesh, type Object3D } from 'three';
import type { objetPose, recObjet } from '../../etat/etat-objets';
import { RAIL_DESSUS_M } from './pose-decor';

const TYPE = 'glb:muret-slides.glb';
const ANCIEN = 'glb:Muret-alpage-batiment.glb';
/** Readings of the ground along each long edge. */
const INTERVALLES = 32;

export function estMuretHorizontal(type: string): boolean {
  return type === TYPE;
}

/** Box of the wall in its model's own coordinates. */
function dimensions(racine: Object3D): Box3 {
  const connues: unknown = racine.userData.muretDimensions;
  if (connues instanceof Box3) return connues;
  const boite = new Box3();
  racine.updateWorldMatrix(true, true);
  const versRacine = racine.matrixWorld.clone().invert();
  racine.traverse((o) => {
    const { isMesh, geometry, matrixWorld } = o as Mesh;
    if (!isMesh) return;
    geometry.computeBoundingBox();
    const place = versRacine.clone().multiply(matrixWorld);
    boite.union(geometry.boundingBox!.clone().applyMatrix4(place));
  });
  racine.userData.muretDimensions = boite;
  return boite;
}

/** Sets a wall's crown level, a little above the highest ground along its edges. */
export function caleMuretHorizontal(
  racine: Object3D,
  rec: recObjet,
  sol: (u: number, v: number) => number,
  metres = 5000,
): void {
  racine.rotation.set(0, rec.rotY, 0);
  const { min, max } = dimensions(racine);
  const echelle = rec.scale || 1;
  const c = Math.cos(rec.rotY);
  const s = Math.sin(rec.rotY);
  let haut = Number.NEGATIVE_INFINITY;
  for (let i = 0; i <= INTERVALLES; i++) {
    const x = min.x + ((max.x - min.x) * i) / INTERVALLES;
    for (const z of [min.z, max.z]) {
      const u = rec.u + (echelle * (x * c + z * s)) / metres;
      const v = rec.v + (echelle * (z * c - x * s)) / metres;
      haut = Math.max(haut, sol(u, v));
    }
  }
  racine.position.y = haut + (RAIL_DESSUS_M - max.y) * echelle - rec.sink;
  rec.muretDessus = racine.position.y + max.y * echelle;
}

/** An old alpine wall as a wall to slide on, of the same length; other records come back as is. */
export function migreMuretAlpage(objet: objetPose): objetPose {
  if (objet.t !== ANCIEN) return objet;
  const { p: _p, l: _l, ...reste } = objet;
  const e = objet.s ?? 1;
  const s = (e * 8.1) / 32;
  // The old wall stood 8 m deep by itself; what its author added to that is kept.
  return { ...reste, t: TYPE, s, k: (objet.k ?? 8 * e) - 8 * e - RAIL_DESSUS_M * (e - s) };
}
