// Snow thrown by the rider: the one door through which all that throws some must go.
import type { Color, Material } from 'three';
import { essai } from '../../commun/essai';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, surNeige, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { dirLumiere } from '../../render/ciel/lumiere-nuit';
import { horizonLune } from '../../render/ombres/horizon-lune';
import { partLune } from '../../terrain/dessin/couleur-sol';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { assise } from '../traces/enfoncement';
import { creeEtatGerbe, type Point } from './gerbe-ejection';
import { changeCarre, emetPatin, finitSalve, tireMatiere } from './gerbe-patin';
import { G3 } from './gerbe-reglages';
import { GerbeV3, relaie, vieNuage } from './gerbe-v3';
import { mottesInstalle, mottesRaz, mottesSeme } from './mottes-blocs';
import { modelePanacheForce } from './panache-modele';
import { RECEPTION_NEIGE, type Reception } from './reception-neige';

export const reglages = {
  ENABLE_CARVE_SPRAY: true,
  /** Off, runners throw their snow by the earlier engine's law, without clods. */
  ENABLE_GERBE_V3: true,
  ENABLE_MOTTES_BLOCS: true,
  /** Snow hangs still in the air while the sled rides on, so that one can judge its light. */
  GERBE_FIGE: false,
};

/** Runners throw snow from this height above the sled's ground, in metres. */
const HAUT_PATIN = 0.1;
/** Snow in the air catches the moon from all sides: this much brighter, it stands out from the rest. */
const ECLAT = 3;
/** A sled that has moved farther between two images was set down elsewhere. */
const SAUT_M = 6;

const etatGerbe = creeEtatGerbe();
/** The game's own engine, and the one that has the rider's snow. */
let propre: GerbeV3 | null = null;
let gerbe: GerbeV3 | null = null;

/** The rider's engine; null until the decor is built. */
export const gerbe3 = (): GerbeV3 | null => gerbe;

interface Contexte {
  /** Gives a material the look of the game's snow. */
  habille(m: Material): void;
  /** Light that snow gives back where this share of the moonlight comes. */
  neigeVue(lune: number): Color;
}
let neigeVue: Contexte['neigeVue'];

/** Once. */
export function buildSnowSpray(ctx: Contexte): void {
  neigeVue = ctx.neigeVue;
  gerbe = propre = new GerbeV3({ eclairee: true });
  gerbe.points.name = 'gerbe';
  mottesInstalle(ctx.habille);
  if (!reglages.ENABLE_GERBE_V3) {
    import('../hors-jeu/gerbe-v2')
      .then(({ GerbeV2 }) => gerbeConfie(new GerbeV2()))
      .catch((e) => muet(e, 'gerbe:v2'));
  }
}

/** Hands the rider's snow to an engine on trial, or back to the game's own. */
export function gerbeConfie(essai: GerbeV3 | null): void {
  if (gerbe && propre) gerbe = relaie(gerbe, essai ?? propre);
}

/**
 * Throws snow on one side (-1 or 1). `intensity` 0 to 1, `countScale` scales the number of
 * grains, `duree` is the time in seconds that they stand for.
 */
export function emitSnowSpray(
  side: number,
  intensity: number,
  countScale = 1,
  duree = 1 / 60,
): void {
  if (!gerbe || !reglages.ENABLE_CARVE_SPRAY || reglages.GERBE_FIGE || essai.enCours) return;
  emetPatin(gerbe, etatGerbe, side, intensity, countScale, duree);
  if (reglages.ENABLE_MOTTES_BLOCS && reglages.ENABLE_GERBE_V3) {
    mottesSeme(etatGerbe, side, intensity, countScale, duree);
  }
}

/** Each image. In a pause all hangs in the air. */
export function updateSnowSpray(dt: number): void {
  if (!gerbe) return;
  const fige = etatJeu.paused || reglages.GERBE_FIGE;
  if (!fige) {
    suisLaLuge();
    if (!surNeige()) finitJets();
    if (reglages.ENABLE_CARVE_SPRAY) changeCarre(gerbe, etatGerbe, dt);
    poursuitReception(gerbe, dt);
  }
  // Ridges hide the moon, not the sun.
  const lune = etatJeu.ENABLE_MODE_JOUR
    ? 1
    : partLune(etatGerbe.gnd, horizonLune(etatVue.RX, etatVue.RZ));
  gerbe.setColor(neigeVue(lune).multiplyScalar(ECLAT));
  gerbe.setMoon(dirLumiere());
  gerbe.setLugeur(etatVue.rider.position);
  gerbe.setModeling(modelePanacheForce());
  gerbe.update(dt, fige);
}

/** Hands the displayed sled over: snow must leave from where the player sees it. */
function suisLaLuge(): void {
  const st = etatGerbe;
  const l = etatLuge;
  const { RX, RZ, RY, rider } = etatVue;
  const { avant } = st;
  avant.x = st.x;
  avant.y = st.y;
  avant.z = st.z;
  st.x = rider.position.x;
  st.y = RY + (surNeige() ? HAUT_PATIN : 0);
  st.z = rider.position.z;
  if (Math.hypot(st.x - avant.x, st.y - avant.y, st.z - avant.z) > SAUT_M) {
    avant.x = st.x;
    avant.y = st.y;
    avant.z = st.z;
  }
  st.gnd = hDessine(RX, RZ);
  st.hdg = l.ryaw;
  st.trav = l.tyaw;
  st.v = l.s * VITESSE_MS;
  st.lean = l.carveLean;
  st.yawRate = l.yawRate;
  st.sink = assise.enfonceM;
}

/** The landing whose snow is being thrown, how long ago it was, and its puffs so far. */
const pose = { o: null as Reception | null, depuis: 0, jetes: 0, dens: 1, vie: 1 };

/** Throws up the snow of a landing, from the next image on. */
export function jetteReception(o: Reception): void {
  pose.o = o;
  pose.depuis = pose.jetes = 0;
  pose.dens = RECEPTION_NEIGE.VOILE * (0.55 + 0.45 * Math.min(1, (o.dose.k - 0.55) / 0.9));
  pose.vie = vieNuage(Math.hypot(o.vx, o.vz));
}

const naitPose = (lieu: Point, vitesse: Point, sol: number): number =>
  gerbe!.nait(tireMatiere(0, G3.GRAIN), lieu, vitesse, pose.dens, sol, pose.vie);

/** Each image: the sled draws the snow of its landing out, less and less of it. */
function poursuitReception(moteur: GerbeV3, dt: number): void {
  const { o } = pose;
  if (!o) return;
  const { x, z, v, trav } = etatGerbe;
  o.x = x;
  o.z = z;
  o.vx = v * Math.sin(trav);
  o.vz = v * Math.cos(trav);
  pose.depuis += dt;
  const reste = Math.max(0, 1 - pose.depuis / RECEPTION_NEIGE.DUREE_S);
  const n = Math.round(o.dose.nombre * (1 - reste * reste)) - pose.jetes;
  pose.jetes += n;
  moteur.recoit(o, naitPose, n, dt);
  if (!reste) pose.o = null;
}

/** Ends what the sled throws over several images. */
function finitJets(): void {
  pose.o = null;
  finitSalve();
}

/** Nothing flies or lies any more: the rider is somewhere else. */
export function gerbeRaz(): void {
  finitJets();
  gerbe?.reset();
  mottesRaz();
}
