// Haze in the hollows in place of haze up to one height, and how far the ground rises out of it.
import { arrondi } from '../../../commun/calcul';
import { enCarte } from '../../../commun/coordonnees';
import { etatVue } from '../../../etat/etat-vue';
import { bvU, reglages as vallee } from '../../../render/ciel/brume-vallee';
import { brumeCombesPose, epU, hautSurFond, reglages } from '../../../render/hors-jeu/brume-combes';
import { type Commandes, champs, mot, nombre, prend } from '../../prend';

/** Metres of the ground above its floor, on the slopes: their spread tells whether a layer can lie there. */
function releve() {
  const geo = etatVue.terrainMesh?.geometry;
  const hauts: number[] = [];
  const total = geo?.attributes.aFond ? geo.attributes.position.count : 0;
  const pas = Math.max(1, Math.floor(total / 4000));
  for (let k = 0; k < total; k += pas) {
    const { position } = geo!.attributes;
    const [u, v] = [enCarte(position.getX(k)), enCarte(position.getZ(k))];
    if (Math.hypot(u - 0.5, v - 0.5) <= 0.5) hauts.push(hautSurFond(geo!, k));
  }
  const somme = hauts.reduce((s, h) => s + h, 0);
  return {
    actif: vallee.ENABLE_BRUME_COMBES,
    epaisseur_posee_m: epU.value,
    rayon_du_fond_m: reglages.BV_RAYON,
    plafond_absolu_m: bvU.haut.value,
    opacite: bvU.max.value,
    attribut_sur_le_terrain: total > 0,
    au_dessus_du_fond_m: hauts.length
      ? {
          min: arrondi(Math.min(...hauts), 1),
          moy: arrondi(somme / hauts.length, 1),
          max: arrondi(Math.max(...hauts), 1),
          points: hauts.length,
        }
      : null,
    note: note(total > 0),
  };
}

function note(fond: boolean): string {
  if (!fond)
    return '⛔ la brume reste par altitude — __M.brumeCombes("avec") la couche dans les creux';
  if (epU.value <= 0) return "⛔ épaisseur à zéro — règle d'altitude";
  if (bvU.max.value <= 0.001) return '⛔ opacité à zéro — la brume est éteinte';
  return '✅ la nappe suit le fond local';
}

/**
 * "avec" lays the haze into the hollows, "sans" gives back the one height. A record tunes it: metres over
 * the floor, radius of the ground that makes the floor, opacity.
 */
function brumeCombes(o?: 'avec' | 'sans' | { ep?: number; rayon?: number; max?: number }) {
  if (o === undefined) return releve();
  vallee.ENABLE_BRUME_COMBES = o !== 'sans';
  if (o === 'sans') {
    epU.value = 0;
    return releve();
  }
  if (typeof o === 'object') {
    if (o.ep !== undefined) reglages.BV_EP = o.ep;
    if (o.rayon !== undefined) reglages.BV_RAYON = o.rayon;
    if (o.max !== undefined) vallee.BV_MAX = o.max;
    bvU.max.value = vallee.ENABLE_BRUME_VALLEE ? vallee.BV_MAX : 0;
  }
  brumeCombesPose();
  return releve();
}

export const commandes = {
  brumeCombes: prend(
    [
      [mot('avec', 'sans')],
      [champs({ ep: nombre(1, 1000), rayon: nombre(20, 2500), max: nombre(0, 1) })],
    ],
    brumeCombes,
  ),
} satisfies Commandes;
