// Baked shadows: which tiles are on the card, and how strongly sky and ground shade what stands there.
import { worldMeters } from '../../../commun/coordonnees';
import { moonLight } from '../../../render/ciel/lumiere-nuit';
import { _omSolU } from '../../../render/ombres/horizon-lune';
import { _ocObjU, reglages as reglagesObjets } from '../../../render/ombres-cuites/ciel-objets';
import {
  _ocuEtat,
  _ocuNiveau,
  reglages as reglagesCarte,
} from '../../../render/ombres-cuites/ombres-carte';
import { _ombreStatiquesRetire } from '../../../render/ombres-cuites/ombres-statiques';
import {
  _otEtat,
  _otMaj,
  _otU,
  OT_VOISINS,
  reglages as reglagesTuiles,
} from '../../../render/ombres-cuites/ombres-tuiles';
import { OT_FORMES, otForme } from '../../../render/ombres-cuites/ombres-tuiles-forme';
import { etatVue } from '../../../render/scene/scene';
import { arrondi } from '../../bancs/mesures';
import { _bancAB, dessins, type Etat } from './banc-cout';
import { poidsTexture } from './inventaires';

/** Is the rider's place among the tiles that are drawn, and in which layer? */
function ici() {
  const { x, z } = etatVue.rider.position;
  const tuileM = worldMeters / 8;
  const [tx, tz] = [x, z].map((m) => Math.floor((m + worldMeters / 2) / tuileM));
  const { x: ax, y: az, z: base } = _otU.neuf.value;
  const trouvee = otForme(OT_VOISINS).off.find(([dx, dz]) => ax + dx === tx && az + dz === tz);
  return {
    tuile_du_lugeur: [tx, tz],
    centre: [ax, az],
    couche: trouvee ? base + trouvee[2] : -1,
    note: trouvee ? '✅ montée' : '⛔ le lugeur est HORS du voisinage monté',
  };
}

/**
 * The tiles around the rider. `true` and `false` switch them: without them seeded decor throws live
 * shadows. "voisins" with 9, 5 or 4 opens the page anew with as many tiles; "ou" tells where the rider is.
 */
function ombresTuiles(quoi?: boolean | 'ou' | 'voisins', n = 0) {
  if (quoi === 'ou') return ici();
  if (quoi === 'voisins') {
    if (!OT_FORMES[n]) return { erreur: '9, 5 ou 4 seulement', actuel: OT_VOISINS };
    const adresse = new URL(location.href);
    adresse.searchParams.set('tuiles', String(n));
    location.href = adresse.href;
    return { recharge: n };
  }
  if (quoi !== undefined) {
    reglagesTuiles.ENABLE_OMBRES_TUILES = quoi;
    _otMaj();
  }
  const carte = _otU.carte.value;
  const px = carte?.image.width ?? 0;
  const tuileM = worldMeters / 8;
  return {
    on: _otU.part.value.y > 0,
    raison: _otEtat.raison,
    ...{ tuile_px: px, tuile_m: tuileM, cm_par_texel: px && arrondi((100 * tuileM) / px, 1) },
    ...{ forme: OT_VOISINS, couches: carte?.image.depth ?? 0 },
    memoire_video_Mo: carte ? arrondi(poidsTexture(carte), 1) : 0,
    distance_garantie_m: OT_VOISINS === 4 ? tuileM / 2 : tuileM,
  };
}

const part = (k: unknown): number => Math.min(1, Math.max(0, Number(k) || 0));

/** Share of the sky's light that a place without any sky loses. */
function ciel(k?: number) {
  if (k !== undefined) _otU.ciel.value = part(k);
  return { force: _otU.ciel.value };
}

/** The same for what objects hide from themselves: under eaves, between logs. */
function cielObjets(k?: number) {
  if (k !== undefined) _ocObjU.value = part(k);
  const maillages = dessins().filter(({ objet }) => objet.geometry.hasAttribute('aOccl')).length;
  return { on: reglagesObjets.ENABLE_CIEL_OBJETS, force: _ocObjU.value, maillages };
}

/** Metres from the rider between which the ground's own, coarser shadow takes over from baked ones. */
function ombreSolFondu(a?: number, b?: number) {
  const [r0, r1] = reglagesTuiles.OMBRE_SOL_FONDU_M;
  if (a !== undefined) {
    Object.assign(reglagesTuiles, { OMBRE_SOL_FONDU_M: [Number(a) || r0, Number(b) || r1] });
    _otMaj();
  }
  return {
    rayons_m: reglagesTuiles.OMBRE_SOL_FONDU_M,
    actifs: _omSolU.rayons.value.toArray(),
    lugeur: _omSolU.lugeur.value.toArray().map((m) => arrondi(m, 1)),
  };
}

/** The coarse picture that serves in place of the tiles, if there is one. */
function ombresCuites() {
  return { drapeau: reglagesCarte.ENABLE_OMBRES_CUITES, ..._ocuEtat, niveau: _ocuNiveau() };
}

/** Draws the same image with the shadows of trees and stones baked, and with live ones. */
function ombresCout() {
  const etat = (nom: string, cuites: boolean): Etat => [
    nom,
    () => {
      _ombreStatiquesRetire(cuites);
      moonLight.shadow.needsUpdate = true;
    },
  ];
  const mesures = _bancAB([etat('cuites', true), etat('vives', false)], 1, 1);
  _ombreStatiquesRetire(_otU.part.value.y > 0);
  return mesures;
}

export const commandes = {
  ombresTuiles,
  ombresCuites,
  ombresCout,
  ciel,
  cielObjets,
  ombreSolFondu,
};
