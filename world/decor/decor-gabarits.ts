// Models of the seeded trees and stones, and what stands for them far away.
import { MeshStandardMaterial, type Object3D } from 'three';
import { OBSTACLES } from '../../ride/chocs/obstacles';
import {
  materiauxDe,
  measureObjectSize,
  pourChaqueMesh,
  SIDE_TREE_KEYS,
} from '../../ride/modeles/models';
import { POUDREUSE } from '../../terrain/neige/neige';
import type { placement } from '../../terrain/objets/decor-semis';
import { decorEffects, sapinMatiere } from '../neige/matieres-decor';
import { buildRockCluster, buildSideWinterTree } from './builders';
import { arbreSimple, matiereImage, planImage } from './decor-formes';
import { buildInstancedDecor, type Debout, type OptionsDecor, poseImages } from './decor-instancie';
import { firBBTex } from './decor-lointain';
import { SAPIN_VARIANTE_COUNT, sapinClesVariante, sapinVarianteIndex } from './sapins-variantes';

export const reglages = {
  /** Asleep: boulders far away are pictures. */
  ENABLE_PIERRES_IMAGES: false,
};

function sapin(variante: number, seme: boolean): Object3D {
  const arbre = buildSideWinterTree(sapinClesVariante(variante, SIDE_TREE_KEYS));
  decorEffects(arbre, true);
  pourChaqueMesh(arbre, (mesh) => {
    mesh.material = sapinMatiere(materiauxDe(mesh)[0], seme);
  });
  return arbre;
}

/** A fir, or the beech that stands among them, for whoever places it by hand. */
export const sapinGabarit = (variante: number): Object3D => sapin(variante, false);
const sapinSeme = (variante: number): Object3D => sapin(variante, true);

const POUSSE: OptionsDecor = {
  variantIndex: sapinVarianteIndex,
  // Firs and beeches look the same from afar: dark, under snow.
  loin: (_modele, hauteur, largeur) => ({
    // A crown of its own: whole trees wear theirs at the same time.
    simple: {
      geo: arbreSimple(hauteur, largeur),
      mat: sapinMatiere(new MeshStandardMaterial({ name: 'feuillage', color: POUDREUSE })),
    },
    image: { geo: planImage(hauteur), mat: matiereImage(firBBTex()) },
  }),
};

/** Seeded trees as they stand, by what has sown them. */
export const sapinsSemes: { source: string; arbres: readonly { u: number; v: number }[] }[] = [];

/** Stands trees on the mountain. Every seeded tree passes here, once the nature models have settled. */
export function buildSapinsInstancies(
  arbres: placement[],
  source: string,
  options: OptionsDecor = {},
): void {
  const debut = OBSTACLES.length;
  buildInstancedDecor(sapinSeme, SAPIN_VARIANTE_COUNT, arbres, true, { ...POUSSE, ...options });
  sapinsSemes.push({ source, arbres: OBSTACLES.slice(debut) });
}

/** Shows trees that somebody placed by the picture of the seeded ones, far away; false without one. */
export const imagesDeSapins = (arbres: readonly Debout[]): boolean => poseImages(sapinSeme, arbres);

/**
 * Each of these seeds chooses another model. The two highest boulders are sown: the smallest would be
 * lost in the snow.
 */
const PIERRES = [1, 2, 13];
const K_PIERRE = 2;
let pierres: Object3D[] = [];

function _pierreGabarit(k: number): Object3D {
  if (!pierres.length) {
    const hauteur = new Map(
      PIERRES.map((graine) => {
        const pierre = buildRockCluster(undefined, graine);
        decorEffects(pierre, false);
        return [pierre, measureObjectSize(pierre).y];
      }),
    );
    pierres = [...hauteur.keys()].sort((a, b) => hauteur.get(b)! - hauteur.get(a)!);
  }
  return pierres[k];
}

let hauteurs: number[] = [];

/**
 * For authors: heights in metres of the seeded boulders, and for each model its own height as a share of
 * the highest; the last one is left out.
 */
export function pierresReleve(): { hauteurs: readonly number[]; parts: number[] } {
  const modeles = pierres.map((pierre) => measureObjectSize(pierre).y);
  return { hauteurs, parts: modeles.map((haut) => haut / modeles[0]) };
}

let pierresLoin: OptionsDecor = { portee: 1500 };

/** Lays boulders on the mountain. */
export function buildPierres(places: placement[]): void {
  hauteurs = places.map(({ h }) => h);
  buildInstancedDecor(_pierreGabarit, K_PIERRE, places, false, { ...pierresLoin, sink: 0.85 });
}

/** Makes what seeded trees and boulders look like, before the first of them stands. */
export async function aspectsSemes(): Promise<void> {
  buildInstancedDecor(sapinSeme, SAPIN_VARIANTE_COUNT, [], true, POUSSE);
  if (reglages.ENABLE_PIERRES_IMAGES)
    pierresLoin = (await import('../hors-jeu/pierres-images')).PIERRES_EN_IMAGES;
  buildPierres([]);
}
