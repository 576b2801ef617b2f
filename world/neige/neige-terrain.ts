// The snow of the mountain: one material, and the order in which its features are grafted on.
import { MeshStandardMaterial, Vector3 } from 'three';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { _rimU } from '../../render/ciel/lune-greffes';
import { applyOmbreSol } from '../../render/ombres/horizon-lune';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { _neigeRough, _neigeSheen, applyMoonSheen } from './neige-matiere';

/** What snow turned from the moon is multiplied by, at most. */
const OMBRE_PRUNE_COULEUR = new Vector3(0.7, 0.48, 0.78);

/** Makes the terrain's snow. Its colour comes from the vertices, its height from nowhere else. */
export function creeMatiereNeige(): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({
    vertexColors: true,
    roughness: _neigeRough(),
    metalness: 0,
  });
  mat.name = 'neige';
  mat.userData.neigeSurface = true;
  // The order is the look: see greffe-cle.ts before you add a line.
  applyMoonSheen(mat, _neigeSheen());
  applyOmbreSol(mat);
  installeOmbrePrune(mat, { couleur: OMBRE_PRUNE_COULEUR, direction: _rimU.dir });
  applyBrumeVallee(mat);
  return mat;
}
