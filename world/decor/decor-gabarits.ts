// Models of the seeded trees and stones, and what stands for them far away.
import { type Material, MeshStandardMaterial, type Object3D } from 'three';
import { measureObjectSize, SIDE_TREE_KEYS } from '../../ride/modeles/models';
import { sapinMatiere } from '../neige/matieres-decor';
import { POUDREUSE } from '../neige/neige';
import { buildRockCluster, buildSideWinterTree } from './builders';
import { arbreSimple, cedeLaPlace, matiereImage, planImage } from './decor-formes';
import { buildInstancedDecor, type OptionsDecor } from './decor-instancie';
import { _firBBTex } from './decor-lointain';
import type { placement } from './decor-semis';
import { SAPIN_VARIANTE_COUNT, sapinClesVariante, sapinVarianteIndex } from './sapins-variantes';

/** A fir, or the beech that stands among them. */
export function _sapinGabarit(variante: number): Object3D {
  return buildSideWinterTree(sapinClesVariante(variante, SIDE_TREE_KEYS));
}

const POUSSE: OptionsDecor = {
  variantIndex: sapinVarianteIndex,
  // Firs and beeches look the same from afar: dark, under snow.
  loin: (_modele, hauteur, largeur) => ({
    cones: { geo: arbreSimple(hauteur, largeur), mat: matiereCones() },
    image: { geo: planImage(hauteur), mat: matiereImage(_firBBTex()) },
  }),
};

/** A crown of its own: whole trees wear theirs at the same time. */
function matiereCones(): Material {
  const mat = sapinMatiere(new MeshStandardMaterial({ name: 'feuillage', color: POUDREUSE }));
  cedeLaPlace(mat);
  return mat;
}

/** Stands trees on the mountain. Every seeded tree passes here, once the nature models have settled. */
export function _buildSapinsInstancies(arbres: placement[]): void {
  buildInstancedDecor(_sapinGabarit, SAPIN_VARIANTE_COUNT, arbres, true, POUSSE);
}

/** Of three boulders the two highest are seeded: the smallest would be lost in the snow. */
const PIERRES = [1, 2, 3];
const K_PIERRE = 2;
let pierres: Object3D[] = [];

function _pierreGabarit(k: number): Object3D {
  if (!pierres.length) {
    const hauteur = new Map(
      PIERRES.map((graine) => {
        const pierre = buildRockCluster(undefined, graine);
        return [pierre, measureObjectSize(pierre).y];
      }),
    );
    pierres = [...hauteur.keys()].sort((a, b) => hauteur.get(b)! - hauteur.get(a)!);
  }
  return pierres[k];
}

/** Lays boulders on the mountain. */
export function _buildPierres(places: placement[]): void {
  buildInstancedDecor(_pierreGabarit, K_PIERRE, places, false, { portee: 800 });
}
