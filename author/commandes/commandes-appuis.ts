// What carries the sled and its rider: a live look, and the switches that one compares while riding.
import { WOUHOU_HAUTEUR_M } from '../../audio/wouhou';
import { reglages as camera } from '../../camera/camera-suivi';
import { arrondi, smooth } from '../../commun/calcul';
import { drapeaux } from '../../commun/drapeaux';
import { regle } from '../../commun/regle';
import { etatLuge } from '../../etat/etat-luge';
import { hauteurReliefU, reglages as sol } from '../../ride/appuis/sol-jouable';
import { reglages as chocs } from '../../ride/chocs/choc';
import { reglages as glisse } from '../../ride/glisse/glisse-v2';
import { pasLuge } from '../../ride/glisse/pas-luge';
import { gestes } from '../../ride/lugeur/lugeur-corps';
import { flinchForce } from '../../ride/lugeur/lugeur-pose';
import { reglages as vol } from '../../ride/vol/pas-vertical';
import { type Commandes, champs, oui, prend, rien } from '../prend';

/** Sets a switch when `v` is one; anything else only reads it. */
function bascule<K extends string>(r: Record<K, boolean>, cle: K, v: unknown): boolean {
  return regle(r, { [cle]: v })[cle];
}

/** How good a place to pump the last step met, 0 to 1. */
const prof = () => ({ comp: arrondi(smooth(0.004, 0.018, pasLuge.courbure)) });

/** Why his arms are open, or aren't. */
function bras() {
  const { brasGrandSaut, airborne, vy, rx, rz, ry, chuteBoule } = etatLuge;
  return {
    bigAirArms: arrondi(gestes.tpose, 3),
    seuil_atteint: brasGrandSaut,
    airborne,
    vy: arrondi(vy, 4),
    hauteur_m: arrondi(hauteurReliefU(rx, rz, ry)),
    seuil_hauteur_m: WOUHOU_HAUTEUR_M,
    flinch: arrondi(flinchForce(), 3),
    boule: arrondi(chuteBoule, 3),
    note: 'bigAirArms > 0 = les bras s ouvrent ; seule regle : 7 m reels',
  };
}

/** Rides on the snow as drawn, or on the raw relief. */
const solJouable = (on?: boolean) => ({
  dessine: bascule(sol, 'ENABLE_SOL_JOUABLE_DESSINE', on),
});

const camVirage = (on?: boolean) => ({
  doux: bascule(camera, 'ENABLE_CAM_VIRAGE_DOUX', on),
  suivi: camera.CAM_TURN,
});

const appuis = (o: { carres?: boolean; reception?: boolean } = {}) => ({
  carres: bascule(glisse, 'ENABLE_CHANGE_CARRE_V2', o.carres),
  reception: bascule(drapeaux, 'ENABLE_RECEP_RATTRAPAGE', o.reception),
});

/** Laws by which one rides. `false` takes the game's first one, to compare. */
const lois = (
  o: { glisse?: boolean; envol?: boolean; choc?: boolean; horloge?: boolean } = {},
) => ({
  glisse: bascule(drapeaux, 'ENABLE_GLISSE_V2', o.glisse),
  envol: bascule(vol, 'ENABLE_JUMP_V2', o.envol),
  choc: bascule(chocs, 'ENABLE_IMPACT_DOSE', o.choc),
  horloge: bascule(drapeaux, 'ENABLE_HORLOGE_REELLE', o.horloge),
});

export const commandes = {
  prof: prend(rien, prof),
  bras: prend(rien, bras),
  solJouable: prend(oui, solJouable),
  camVirage: prend(oui, camVirage),
  appuis: prend(champs({ carres: oui, reception: oui }), appuis),
  lois: prend(champs({ glisse: oui, envol: oui, choc: oui, horloge: oui }), lois),
} satisfies Commandes;
