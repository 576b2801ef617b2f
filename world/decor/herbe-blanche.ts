// White tufts of frosted grass. Only those around the camera are drawn, and the last of them shrink
// into the snow.
import type { MeshStandardMaterial } from 'three';
import { cloneNatureModel, materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { hU } from '../../terrain/hauteurs/elevation';
import { couleurVive } from '../mobilier/couleur-vive';
import { decorEffects } from '../neige/matieres-decor';
import { buildInstancedDecor } from './decor-instancie';
import { genPlacements, type Semis } from './decor-semis';

export const reglages = { ENABLE_WHITE_GRASS: true };

const SEMIS_HERBE: Semis = {
  count: 8000,
  minH: 0.6,
  maxH: 1.4,
  seed: 4242,
  thin: true,
  dblAxis: true,
};

/** Dry straw under its frost: as white as the snow, it would be lost on it. */
const PAILLE = 0xf7e7c4;

function touffe() {
  const herbe = cloneNatureModel(['HerbeBlanche']);
  if (!herbe) return null;
  decorEffects(herbe, false);
  pourChaqueMesh(herbe, (mesh) => {
    const mat = materiauxDe(mesh)[0] as MeshStandardMaterial;
    mat.color.set(PAILLE);
    couleurVive(mat, 0.25);
  });
  return herbe;
}

/** Stands the grass, once the nature models have settled. */
export function buildWhiteGrass(): void {
  if (!reglages.ENABLE_WHITE_GRASS) return;
  buildInstancedDecor(touffe, 1, genPlacements(SEMIS_HERBE, hU), false, {
    noObstacle: true,
    sansOmbre: true,
    portee: 220,
    fondu: 70,
  });
}
