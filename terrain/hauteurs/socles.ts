// Measures the flat pad under each placed building.

import { Box3, type Mesh, type Object3D } from 'three';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { estBatiment, platRayons, platTropHaut } from '../objets/plats';
import { elevAt } from './elevation';
import { housePads, padSampling } from './sculptures';

const boite = new Box3();
const boiteMesh = new Box3();

function mesure(root: Object3D): number {
  boite.makeEmpty();
  root.updateMatrixWorld(true);
  root.traverse((o) => {
    const { geometry } = o as Mesh;
    if (!geometry?.attributes?.position) return;
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    // The copy spares the geometry's cached box, which applyMatrix4 would overwrite. The result
    // stays aligned with the world axes, so a 10 m square turned by 45° measures about 14.1 m.
    boite.union(boiteMesh.copy(geometry.boundingBox!).applyMatrix4(o.matrixWorld));
  });
  // Only the ground plan counts: 12 m by 8 m gives 12. Without any geometry the result is 0, and
  // the caller skips the object.
  return boite.isEmpty() ? 0 : Math.max(boite.max.x - boite.min.x, boite.max.z - boite.min.z);
}

/** Measures the pads anew, on the ground without pads. Call it when the placed objects change. */
export function computeHousePads(): void {
  const avant = padSampling.lecture;
  housePads.length = 0;
  // Makes `padsSur` leave out the pads already pushed by this loop, so that no height depends on
  // the order of the buildings.
  padSampling.lecture = true;
  try {
    for (const o of editObjects) {
      if (!o.root || !estBatiment(o.type) || platTropHaut(o.u, o.v, worldMeters)) continue;
      const cote = mesure(o.root);
      if (!(cote > 0)) continue;
      const { r, rp } = platRayons(cote);
      const wx = wX(o.u);
      const wz = wZ(o.v);
      housePads.push({ wx, wz, r, rp, h: elevAt(o.u, o.v) });
    }
  } finally {
    // Puts back the earlier value, even after an exception, since a caller may already be reading
    // without pads.
    padSampling.lecture = avant;
  }
}
