// Builds the ground from its loaded layers, in one go: heights, snow, mesh, slopes. All of it reads
// them once, so every layer must have loaded before.
import type { MeshStandardMaterial } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { poseFormes } from '../../render/ombres/galbe-sol';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { buildTerrainGeo } from '../../terrain/dessin/geometrie-terrain';
import { computeFlowField } from '../../terrain/dessin/pente';
import { creeMaillageTerrain } from '../../terrain/dessin/tuiles-terrain';
import { genFeatures } from '../../terrain/formes/terrain-features';
import { maxE, mesureAltitudes, minE } from '../../terrain/hauteurs/elevation';
import { loadSculpts } from '../../terrain/hauteurs/sculptures';
import { solMeta } from '../../terrain/hauteurs/sol';
import { creeMatiereNeige } from '../../world/neige/neige-terrain';

/** Render layer that the aurora's light reaches: the snow, not the rider. */
const COUCHE_AURORE = 1;

function poseTerrain(mat: MeshStandardMaterial): void {
  const geo = buildTerrainGeo();
  poseFormes(geo);
  const terrain = creeMaillageTerrain(geo, mat);
  terrain.name = 'terrain';
  terrain.layers.enable(COUCHE_AURORE);
  terrain.receiveShadow = true;
  // The dearest pixels of the picture: what stands before them comes first.
  terrain.renderOrder = 1;
  etatVue.snowMat = mat;
  etatVue.terrainMesh = terrain;
  etatVue.scene.add(terrain);
}

/** Once per page. An exception here stops the start: without ground there is no game. */
export function build(): void {
  try {
    loadSculpts(solMeta()?.sculpts);
  } catch (e) {
    muet(e, 'monde:sculptures');
  }
  genFeatures();
  mesureAltitudes();
  poseTerrain(creeMatiereNeige());
  computeFlowField();
  lugePosee(0.5, 0.5, 0);
  etatVue.camAngle = 0;
  const info = document.getElementById('info');
  if (info) info.textContent = resume();
}

function resume(): string {
  const km = (worldMeters / 1000).toFixed(1);
  const sommet = Math.round(maxE - minE);
  return `Montagne facettée (nuit) · ${km} km · sommet ${sommet} m · pars dans la direction que tu veux`;
}
