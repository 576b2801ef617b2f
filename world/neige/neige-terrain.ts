// The snow of the mountain: one material, and the order in which its features are grafted on.
import { MeshStandardMaterial } from 'three';
import { applySkiTracks } from '../../effects/traces/traces-neige';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import {
  applyMoonSheen,
  FINESSE_SOL,
  neigeRough,
  neigeSheen,
  TEINTES_LUNE,
} from '../../render/neige/neige-matiere';
import { applyOmbreSol } from '../../render/ombres/horizon-lune';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { otGreffe } from '../../render/ombres-cuites/ombres-tuiles';
import { LUEUR_NEIGE } from '../../terrain/neige/neige';
import { finitTerrain } from '../decor/massif';
import { applyPistes } from '../pistes/pistes-matiere';
import { applyIceGloss } from './glace-aspect';
import { applyCreuxNeige } from './neige-creux';
import { applySnowSparkle } from './neige-eclats';
import { applyGrainNeige } from './neige-grain';
import { applyReperesShader } from './reperes-neige';
import { applySastrugi } from './sastrugi';

/** Makes the terrain's snow. Its colour comes from the vertices, its height from nowhere else. */
export function creeMatiereNeige(): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({
    vertexColors: true,
    roughness: neigeRough(),
    metalness: 0,
    emissive: LUEUR_NEIGE,
    dithering: true,
  });
  mat.name = 'neige';
  mat.userData.neigeSurface = true;
  // The order is the look: see greffe-cle.ts before you add a line.
  applyMoonSheen(mat, neigeSheen(), 0, FINESSE_SOL);
  applyIceGloss(mat);
  applySnowSparkle(mat);
  applyGrainNeige(mat);
  applyCreuxNeige(mat);
  applySkiTracks(mat);
  applySastrugi(mat);
  applyPistes(mat);
  applyOmbreSol(mat);
  otGreffe(mat);
  installeOmbrePrune(mat, TEINTES_LUNE);
  applyReperesShader(mat);
  applyBrumeVallee(mat);
  finitTerrain(mat);
  return mat;
}
