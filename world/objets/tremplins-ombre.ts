// Kickers take the moon shadow of the ground on which they stand, or they would shine in the dark.
import { BufferAttribute, type Mesh, Vector3 } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { applyOmbreSol, horizonLune } from '../../render/ombres/horizon-lune';
import { estTremplin } from '../../ride/appuis/tremplin';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { partLune } from '../../terrain/dessin/couleur-sol';
import { hU } from '../../terrain/hauteurs/elevation';
import { editObjects } from './etat-objets';

const _p = new Vector3();

/** To be called when the placed objects stand in their last places. */
export function ombreTremplins(): void {
  for (const { root, type } of editObjects) if (estTremplin(type)) pourChaqueMesh(root, ombre);
}

function ombre(mesh: Mesh): void {
  // Copies of a model share its vertices, but not their places.
  if (!mesh.userData.ombreTremplin) mesh.geometry = mesh.geometry.clone();
  mesh.userData.ombreTremplin = true;
  const { position } = mesh.geometry.attributes;
  const lune = new Float32Array(position.count);
  for (let i = 0; i < lune.length; i++) {
    _p.fromBufferAttribute(position, i).applyMatrix4(mesh.matrixWorld);
    const u = _p.x / worldMeters + 0.5;
    const v = _p.z / worldMeters + 0.5;
    lune[i] = partLune(hU(u, v), horizonLune(u, v));
  }
  mesh.geometry.setAttribute('aLune', new BufferAttribute(lune, 1));
  for (const mat of materiauxDe(mesh)) applyOmbreSol(mat);
}
