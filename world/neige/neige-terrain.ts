// The snow of the mountain: one material, and the order in which its features are grafted on.
import { MeshStandardMaterial } from 'three';
import { applyOmbreSol } from '../../render/ombres/horizon-lune';
import { _neigeRough, _neigeSheen, applyMoonSheen } from './neige-matiere';

/** Makes the terrain's snow. Its colour comes from the vertices. */
export function creeMatiereNeige(): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({
    vertexColors: true,
    roughness: _neigeRough(),
    metalness: 0,
  });
  mat.name = 'neige';
  mat.userData.neigeSurface = true;
  applyMoonSheen(mat, _neigeSheen());
  applyOmbreSol(mat);
  return mat;
}
