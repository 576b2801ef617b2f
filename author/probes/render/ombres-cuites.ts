// Baked shadows beside the tiles: the single picture that may stand in for them, and how strongly sky
// and ground shade what stands there.

import { Box3, type BufferGeometry } from 'three';
import { arrondi, clampv } from '../../../commun/calcul';
import { worldMeters } from '../../../commun/coordonnees';
import { editObjects } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { moonLight } from '../../../render/ciel/lumiere-nuit';
import { ocuEmpreinte } from '../../../render/hors-jeu/ombre-empreinte-jeu';
import { reglages as reglagesBalayage } from '../../../render/hors-jeu/ombres-balayage';
import { SHADOW_NOMS } from '../../../render/ombres/ombres-lune';
import {
  cielObjetsCharge,
  ocCle,
  ocObjU,
  ocPose,
  reglages as reglagesObjets,
} from '../../../render/ombres-cuites/ciel-objets';
import {
  ocuCharge,
  ocuEtat,
  ocuMaj,
  ocuNiveau,
  ocuU,
  reglages as reglagesCarte,
} from '../../../render/ombres-cuites/ombres-carte';
import { ombreStatiquesRetire } from '../../../render/ombres-cuites/ombres-statiques';
import {
  otEtat,
  otMaj,
  otU,
  reglages as reglagesTuiles,
} from '../../../render/ombres-cuites/ombres-tuiles';
import { shadowEtat } from '../../../render/scene/scene';
import { pourChaqueMesh } from '../../../ride/modeles/models';
import { decorRegroupeBascule } from '../../../world/decor/decor-regroupe';
import { type Commandes, FONCTION, faux, mot, nombre, oui, prend, rien } from '../../prend';
import { cielObjetsCuire, tuilesMontre } from '../../prises/cuisson-ombres';
import { nomCourt } from '../world/lieux';
import { bancAB, dessins, type Etat } from './banc-cout';
import { plafond } from './tuiles-ombre';

// ---- the single picture ----

/** Half way between what a painted shadow leaves and full light: reduced pictures have greys between. */
const MI_OMBRE = 158;

/** Pixels from one edge to the next along a row of RG pixels; 0 with fewer than two edges. */
export function periode(octets: ArrayLike<number>, n: number, ligne: number): number {
  const bords: number[] = [];
  for (let i = 1; i < n; i++) {
    const k = 2 * (ligne * n + i);
    if (octets[k] < MI_OMBRE !== octets[k - 2] < MI_OMBRE) bords.push(i);
  }
  return bords.length < 2 ? 0 : (bords.at(-1)! - bords[0]) / (bords.length - 1);
}

/** Metres from the western end of the drawn ground to the eastern one. */
function etendueTerrain(): number {
  const forme = new Box3().setFromObject(etatVue.terrainMesh!);
  return Math.round(forme.max.x - forme.min.x);
}

/** Follows the picture from its file to the snow. Paint squares first: `ombresCuire('damier')`. */
function chaine() {
  const carte = ocuU.uOcuMap.value;
  if (!carte) return { erreur: 'aucune carte montée', raison: ocuEtat.raison };
  const { data, width: n } = carte.image as { data: Uint8Array; width: number };
  const px = periode(data, n, n >> 1);
  return {
    ...{ a_fichier: ocuEtat.n, a_montee: n, a_diviseur_joueur: 2 ** ocuNiveau() },
    a_plafond_materiel: etatVue.renderer!.capabilities.maxTextureSize,
    ...{ b_periode_lue_px: arrondi(px), b_carreau_lu_m: arrondi((px * worldMeters) / n) },
    b_carreau_attendu_m: reglagesBalayage.OCU_DAMIER_M,
    ...{ c_image_couvre_m: worldMeters, c_etendue_maillage_m: etendueTerrain() },
    ...{ mipmaps: carte.generateMipmaps, anisotropie: carte.anisotropy },
    temoin: 'b_carreau_lu_m doit valoir b_carreau_attendu_m',
  };
}

/** How fine the picture is that the player's choice of shadows shows. */
function niveau() {
  const affichee = ocuU.uOcuMap.value?.image.width ?? 0;
  return {
    ...{ cuite: ocuEtat.n, diviseur: 2 ** ocuNiveau(), affichee },
    cm_par_pixel: affichee && Math.round((100 * worldMeters) / affichee),
    qualite_ombres: SHADOW_NOMS[shadowEtat()] ?? '?',
  };
}

/**
 * The coarse picture that serves in place of the tiles, if there is one: `true` and `false` allow it
 * or not, "plafond" shows it, and blackens all shadows until "normal".
 */
async function ombresCuites(quoi?: boolean | 'plafond' | 'normal' | 'chaine' | 'niveau') {
  if (quoi === 'chaine') return chaine();
  if (quoi === 'niveau') return niveau();
  if (typeof quoi === 'boolean') {
    reglagesCarte.ENABLE_OMBRES_CUITES = quoi;
    if (quoi && !ocuU.uOcuMap.value) await ocuCharge();
    ocuMaj();
  } else if (quoi) {
    await tuilesMontre(quoi === 'normal');
    plafond(quoi === 'plafond');
  }
  const { ENABLE_OMBRES_CUITES: drapeau } = reglagesCarte;
  const greffees = dessins().flatMap(({ materiaux }) =>
    materiaux.filter(({ userData }) => userData.ombreCarte),
  );
  return {
    ...{ drapeau, ...ocuEtat, affichee: ocuU.uOcuOn.value > 0 },
    empreinte_actuelle: await ocuEmpreinte(),
    uniformes_greffes: new Set(greffees).size,
  };
}

// ---- how strong ----

const part = (k: unknown): number => clampv(Number(k) || 0, 0, 1);

/** Share of the sky's light that a place without any sky loses. */
function ciel(k?: number) {
  if (k !== undefined && otEtat.canaux < 2) {
    return {
      erreur: `pas de ciel dans les tuiles (${otEtat.raison}) : npm run atelier -- ombres`,
    };
  }
  if (k !== undefined) otU.ciel.value = part(k);
  return { force: otU.ciel.value, cuit: otEtat.canaux === 2 };
}

/** Shapes of placed models, those that hide most of the sky from themselves first. */
function occlusions() {
  const vues = new Map<BufferGeometry, string>();
  for (const { type, root } of editObjects) {
    pourChaqueMesh(root, ({ geometry, name }) => {
      if (geometry.hasAttribute('aOccl') && !vues.has(geometry)) {
        vues.set(geometry, `${nomCourt(type)} ${name}`.trim());
      }
    });
  }
  return [...vues]
    .map(([{ attributes }, nom]) => {
      const { aOccl, position } = attributes;
      let somme = 0;
      for (let i = 0; i < aOccl.count; i++) somme += aOccl.getX(i);
      return { nom, sommets: position.count, occlusion_moyenne: arrondi(somme / aOccl.count, 3) };
    })
    .sort((a, b) => b.occlusion_moyenne - a.occlusion_moyenne);
}

/** Lays what the file says on the shapes of placed models, and builds their lots anew. */
async function poseOcclusions(relue: boolean) {
  const carte = await cielObjetsCharge(relue);
  const vues = new Set<BufferGeometry>();
  const posees = new Set<BufferGeometry>();
  for (const { root } of editObjects) {
    pourChaqueMesh(root, (mesh) => {
      const { geometry } = mesh;
      if (vues.has(geometry)) return;
      vues.add(geometry);
      if (!carte.has(ocCle(geometry))) return;
      ocPose(mesh, carte);
      posees.add(geometry);
    });
  }
  if (posees.size) decorRegroupeBascule();
  const sans_valeur = vues.size - posees.size;
  return { fichier: carte.size > 0, cles: carte.size, geometries_posees: posees.size, sans_valeur };
}

/**
 * The same for what objects hide from themselves: under eaves, between logs. "liste" tells how much,
 * "cuireTout" bakes it anew, "recharge" reads the file again and shows it, "applique" shows what was read.
 */
function cielObjets(
  k?: number | 'liste' | 'cuireTout' | 'recharge' | 'applique',
  progression?: Parameters<typeof cielObjetsCuire>[0],
) {
  if (k === 'cuireTout') return cielObjetsCuire(progression);
  if (k === 'liste') return occlusions();
  if (k === 'recharge' || k === 'applique') return poseOcclusions(k === 'recharge');
  if (k !== undefined) ocObjU.value = part(k);
  const maillages = dessins().filter(({ objet }) => objet.geometry.hasAttribute('aOccl')).length;
  return { on: reglagesObjets.ENABLE_CIEL_OBJETS, force: ocObjU.value, maillages };
}

const FONDU_M = reglagesTuiles.OMBRE_SOL_FONDU_M;

/**
 * Metres from the rider between which the ground's own, coarser shadow takes over from baked ones;
 * `false` keeps it everywhere.
 */
function ombreSolFondu(a?: number | false, b?: number) {
  const avant = reglagesTuiles.OMBRE_SOL_FONDU_M;
  if (a !== undefined) {
    const [, r1] = avant[1] > 0 ? avant : FONDU_M;
    const rayons = a === false ? [0, 0] : [a, b ?? r1];
    Object.assign(reglagesTuiles, { OMBRE_SOL_FONDU_M: rayons });
    otMaj();
  }
  return {
    on: reglagesTuiles.OMBRE_SOL_FONDU_M[1] > 0,
    rayons_m: reglagesTuiles.OMBRE_SOL_FONDU_M,
    actifs: otU.pres.value.toArray(),
    lugeur: otU.lugeur.value.toArray().map((m) => arrondi(m, 1)),
  };
}

/** Draws the same image with the shadows of trees and stones baked, and with live ones. */
function ombresCout() {
  const etat = (nom: string, cuites: boolean): Etat => [
    nom,
    () => {
      ombreStatiquesRetire(cuites);
      moonLight.shadow.needsUpdate = true;
    },
  ];
  const mesures = bancAB([etat('cuites', true), etat('vives', false)], 1, 1);
  ombreStatiquesRetire(otU.part.value.y > 0);
  return mesures;
}

const FONDU = nombre(0, 5000, 'des mètres');

export const commandes = {
  ombresCuites: prend([[oui], [mot('plafond', 'normal', 'chaine', 'niveau')]], ombresCuites),
  ombresCout: prend(rien, ombresCout),
  ciel: prend(nombre(0, 1, 'une part'), ciel),
  cielObjets: prend(
    [
      [nombre(0, 1, 'une part')],
      [mot('liste', 'recharge', 'applique')],
      [mot('cuireTout'), FONCTION],
    ],
    cielObjets,
  ),
  ombreSolFondu: prend([[faux], [FONDU, FONDU]], ombreSolFondu),
} satisfies Commandes;
