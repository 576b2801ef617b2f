// Console commands for light, shadow and the camera's eye: two pictures of one place, without loading
// the page anew. Without an answer each only tells how things stand.
import type { Mesh } from 'three';
import { CAM_RECEPTION, etatReception, reglages as vise } from '../../camera/camera-reception';
import { arrondi } from '../../commun/calcul';
import { reglages as atterrit, receptionLisibleEtat } from '../../effects/gerbe/neige-atterrissage';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import {
  contreJourRegle,
  reglages as fil,
  filLuneRegle,
  type ReglageContreJour,
} from '../../render/ciel/fil-lune';
import { rimLuneMaj } from '../../render/ciel/rim-lune';
import { reglages as flaques, flaquesLoinMaj, flaquesReleve } from '../../render/lampes/flaques';
import { portesOmbre } from '../../render/lampes/ombre-reverbere';
import { lumiereNeigeRegle } from '../../render/neige/neige-lumiere';
import { TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { reglages as ombre, setOmbreSol } from '../../render/ombres/horizon-lune';
import { regleOmbrePrune } from '../../render/ombres/ombre-prune';
import { contoursColoresRegle, type ReglageContours } from '../../render/scene/contours-colores';
import { traitementTonal } from '../../render/scene/traitement-tonal';
import { effetsNeigeRegle, setRimNeige } from '../../world/hors-jeu/effets-neige';
import { feuAllume, reglages as foyer } from '../../world/vie/feu-de-camp';
import { dit } from '../bancs/mesures';
import { type Commandes, champs, DOSE, doses, nombre, oui, prend, requis, tout } from '../prend';

const DEG = 180 / Math.PI;

/** The rider's shadow in the light of windows. */
function ombreFenetres(on?: unknown) {
  const porte = portesOmbre.fenetres;
  if (on != null) porte.value = on ? 1 : 0;
  return { drapeau: porte.value > 0, flaques: flaquesReleve('fenetres').total };
}

/** Size on the screen in pixels below which light on the snow isn't drawn. */
function flaquesSeuil(px?: number) {
  if (px !== undefined) flaques.FLAQUE_CULL_PX = px;
  flaquesLoinMaj();
  return { seuil_px: flaques.FLAQUE_CULL_PX, ...flaquesReleve() };
}

/** The shadows that the campfire throws. */
function feu(on = true): string {
  if (!feuAllume()) return 'pas de feu de camp ici';
  foyer.ENABLE_CAMPFIRE_SHADOW = on !== false;
  return `ombre du feu : ${foyer.ENABLE_CAMPFIRE_SHADOW}`;
}

/** The mountain's own shadow, and the share of moonlight left in it. */
function ombreSol(on = true, force?: number) {
  if (force != null) ombre.OMBRE_SOL_FORCE = force;
  ombre.ENABLE_OMBRE_SOL = on !== false;
  setOmbreSol(ombre.ENABLE_OMBRE_SOL);
  return { actif: ombre.ENABLE_OMBRE_SOL, lumiere_directe_restante: ombre.OMBRE_SOL_FORCE };
}

/** The plum tint of snow in the shade, which all its materials share. */
export function etatPrune() {
  const { snowMat, renderer } = etatVue;
  const prune = snowMat?.userData.ombrePrune;
  const connu = renderer?.properties.get(snowMat) as { currentProgram?: object } | undefined;
  return {
    greffee: !!prune,
    actif: prune?.uActif.value === 1,
    intensite: arrondi(prune?.uIntensite.value ?? 0),
    compilee: !!connu?.currentProgram,
    couleur_multiplicative: TEINTES_LUNE.couleur.toArray().map((c) => arrondi(c)),
  };
}

type Dose = boolean | number | { actif?: boolean; intensite?: number };

export function ombrePruneRegle(o?: Dose) {
  rimLuneMaj();
  const valeurs = typeof o === 'object' ? [o.actif, o.intensite] : [o];
  etatVue.scene.traverse((objet) => {
    for (const mat of [(objet as Mesh).material ?? []].flat()) {
      for (const v of valeurs) if (v !== undefined) regleOmbrePrune(mat, v);
    }
  });
  return dit('[ombre prune]', etatPrune());
}

/** Outlines around the sled and what stands near it. */
async function contoursColores(o?: ReglageContours | boolean | number) {
  return dit('[contours colorés]', await contoursColoresRegle(o));
}

/** In flight the camera keeps the place of the landing in the picture. */
function camReception(on?: unknown) {
  if (on != null) vise.ENABLE_CAM_VISE_RECEPTION = !!on;
  const { camRec, reception, versReception, visee, cible } = etatReception;
  const { x, y, z, t, touche } = reception;
  return {
    drapeau: vise.ENABLE_CAM_VISE_RECEPTION,
    baisse_deg: arrondi(camRec * DEG),
    en_vol: etatLuge.airborne,
    derniere: t
      ? {
          reception: [x, y, z].map((m) => arrondi(m, 1)),
          dans_s: arrondi(t),
          touche,
          vers_reception_deg: arrondi(versReception * DEG, 1),
          visee_deg: arrondi(visee * DEG, 1),
          cible_deg: arrondi(cible * DEG),
        }
      : null,
    reglages: CAM_RECEPTION,
  };
}

/** Snow that a landing throws: from both runners, or in a circle. */
function receptionLisible(on?: unknown) {
  if (on != null) atterrit.ENABLE_RECEPTION_LISIBLE = !!on;
  return { drapeau: atterrit.ENABLE_RECEPTION_LISIBLE, derniere: receptionLisibleEtat };
}

/** Strong light keeps its hue (true), or burns out to white. Compiles all materials anew. */
const renduAgX = (on?: unknown) =>
  on == null ? traitementTonal?.etat() : traitementTonal?.regle(on);

/** The moonlit line along ridges: on, off, or how it stands. */
function filLune(on = fil.ENABLE_FIL_LUNE) {
  const { actif, force, finesse, visee_lune } = filLuneRegle(on);
  rimLuneMaj();
  return {
    ...{ actif, force_posee: force },
    ...{ finesse_du_lisere: finesse, il_faut_viser_la_lune: visee_lune },
  };
}

/** Tunes light through thin edges of snow, and answers with what holds. */
function contreJour(o: ReglageContreJour) {
  contreJourRegle(o);
  return { ...fil };
}

/** Light through thin edges of snow. */
function rimNeige(on: boolean) {
  setRimNeige(on);
  return effetsNeigeRegle();
}

/** Of light through thin edges of snow. */
export const CONTRE_JOUR = champs({
  ...{ crete: nombre(), objets: nombre(), bord: nombre(), vise: nombre() },
  ...{ filLune: oui, on: oui },
});

export const commandes = {
  ombreFenetres: prend(tout, ombreFenetres),
  flaquesSeuil: prend(nombre(0.5, 1e4, 'des pixels'), flaquesSeuil),
  feu: prend(tout, feu),
  ombreSol: prend([tout, nombre(0, 1, 'la part de lumière directe')], ombreSol),
  ombrePrune: prend(DOSE, ombrePruneRegle),
  contoursColores: prend(
    [[oui], [nombre(0, 1)], [champs({ actif: oui, epaisseur: nombre(), intensite: nombre() })]],
    contoursColores,
  ),
  neigeLumiere: prend(oui, lumiereNeigeRegle),
  camReception: prend(tout, camReception),
  receptionLisible: prend(tout, receptionLisible),
  contreJourRegle: prend(requis(CONTRE_JOUR), contreJour),
  filLune: prend(oui, filLune),
  effetsNeigeRegle: prend(doses('rim', 'rimArete', 'brume', 'brumeHaut'), effetsNeigeRegle),
  rimNeige: prend(requis(oui), rimNeige),
  renduAgX: prend(tout, renduAgX),
} satisfies Commandes;
