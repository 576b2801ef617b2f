// How high the follow camera stands: it rides the shape of the ground under the sled, not its
// small breaks, keeps above the snow behind, and never loses sight of the rider.
import { rapproche } from '../commun/cadence';
import { clampv } from '../commun/calcul';
import { enCarte, wX, wZ } from '../commun/coordonnees';
import { etatLuge, VITESSE_MS } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { hJeuU, solKickU } from '../ride/appuis/sol-jouable';
import { solSurSurfaces } from '../ride/appuis/surfaces-portantes';
import { surfacesRoche } from '../ride/appuis/tremplins-poses';
import { dessusToit } from '../ride/figures/faitage';
import { RAILS } from '../ride/figures/rails';
import { hauteurPlaques } from '../world/avalanches/plaques-fragiles';
import {
  baseSuiviCamera,
  degagementCamera,
  hauteurPourVoir,
  liftSansTraversee,
  lisseHauteurCamera,
  type Point,
  raccourcitBrasRelief,
} from './camera-degagement';

export const reglages = {
  /** Metres above the ground, added to the height that the player's camera asks for. */
  CAM_PLANCHER: 2,
  ENABLE_CAM_LISSE_SOL: true,
  CAM_LISSE_TAU: 0.18,
  /** A jump of the ground by more than this is a teleport, not relief. */
  CAM_LISSE_SAUT: 6,
  ENABLE_CAM_SUIT_VOL: true,
  /** The flight enters after the smoothing: a parabola needs none, and would trail by metres. */
  ENABLE_CAM_LISSE_SOL_SEUL: true,
  ENABLE_CAM_BOSSE: true,
  CAM_BOSSE_UP: 1.6,
  /** Rising speed of the ground, in m/s, that lifts the camera by all of `CAM_BOSSE_UP`. */
  CAM_BOSSE_REF: 6,
  CAM_BOSSE_TAU: 0.084,
  ENABLE_CAM_ANTI_SOL: true,
  CAM_SOL_MARGE: 1.2,
  CAM_SOL_PAS: 3,
  /** Pace per second at which the camera is lifted over the snow, and at which it sinks back. */
  CAM_SOL_MONTE: 12,
  CAM_SOL_DESC: 5,
  /** Seconds before the rider passes an edge in which the camera rises to see him behind it. */
  CAM_SOL_AVANCE_S: 0.35,
  /** Metres that it may rise for that: who has just passed an edge is seen from the sky only. */
  CAM_SOL_AVANCE_M: 3,
};

const PLANCHER_OEIL = 0.35;
const PAS_VUE = 8;
/** From so far above the snow the camera must see the rider: an edge may hide his runners only. */
const VISIBLE_M = 0.3;
/** Seconds in which the step between ground and flight fades from the followed height. */
const RACCORD_S = 0.13;

let sol: number | null = null;
let solBrut: number | null = null;
let suiviAvant: number | null = null;
let suiviT = 0;
/** Metres at which the camera stands over the ground that it follows, on an even one. */
let audessus = 0;
let enVol = false;
let raccord = 0;
let monte = 0;
let lift = 0;
let liftV = 0;
let liftT = 0;
let oeilAvant: number | null = null;

const cible: Point = { x: 0, y: 0, z: 0 };
const cibleFuture: Point = { x: 0, y: 0, z: 0 };
const oeilFutur: Point = { x: 0, y: 0, z: 0 };

/** For authors: metres of lift over the snow, share of the rise on a bump, the followed ground. */
export const sondeHauteur = () => ({ lift, monte, lisse: sol ?? 0 });

/** Rises of the camera in one image, in metres: what the snow asked for, and what it got. */
export interface MarcheCamera {
  demande_m: number;
  applique_m: number;
  en_vol: boolean;
}
/** For authors: the largest, how many were high, and the first of those. */
export const journalLift = { demande: 0, applique: 0, n: 0, hautes: [] as MarcheCamera[] };
const MARCHE_HAUTE_M = 0.35;
const MARCHES_GARDE = 40;

function noteMarche(demande_m: number, applique_m: number): void {
  const j = journalLift;
  j.demande = Math.max(j.demande, demande_m);
  j.applique = Math.max(j.applique, applique_m);
  if (demande_m <= MARCHE_HAUTE_M) return;
  j.n++;
  if (j.hautes.length >= MARCHES_GARDE) return;
  j.hautes.push({ demande_m, applique_m, en_vol: etatLuge.airborne });
}

/** After a teleport nothing is remembered of the old place. */
export function hauteurRaz(): void {
  sol = suiviAvant = oeilAvant = null;
  suiviT = raccord = monte = lift = liftV = liftT = 0;
}

/** A held image would otherwise compare two moments a whole pause apart. */
export function oublieBosse(): void {
  suiviAvant = oeilAvant = null;
}

/** No house is wider: farther from its middle there is no roof. */
const TOIT_M = 20;
/** Metres below its ridge down to which a rider is on a house, or over it, rather than before it. */
const SOUS_FAITE_M = 0.5;

/** Top of the roofs, or of those whose ridge lies below a height; -Infinity beside them. */
function _toitCamera(x: number, z: number, sous = Number.POSITIVE_INFINITY): number {
  let haut = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < RAILS.length; i++) {
    const { chalet } = RAILS[i].rec;
    if (!chalet) continue;
    const { position } = chalet.root;
    if ((position.x - x) ** 2 + (position.z - z) ** 2 > TOIT_M ** 2) continue;
    if ((chalet.faitage?.y ?? position.y) - SOUS_FAITE_M > sous) continue;
    haut = Math.max(haut, dessusToit(chalet, x, z) ?? haut);
  }
  return haut;
}

/** What the camera must stay above: snow, kickers, rocks, slabs, moving avalanches and roofs. */
export function surfaceCamera(x: number, z: number): number {
  const appui = solKickU(enCarte(x), enCarte(z), undefined, Number.POSITIVE_INFINITY);
  return Math.max(hauteurPlaques(x, z, appui), _toitCamera(x, z));
}

/**
 * What the camera rises over to see the rider: snow, and a roof while he is on it or above. To see him
 * at the foot of a wall, or just below the lip of a kicker, it would have to look down from the sky.
 */
function _surfaceVue(x: number, z: number): number {
  const neige = hJeuU(enCarte(x), enCarte(z));
  return Math.max(hauteurPlaques(x, z, neige), _toitCamera(x, z, cible.y));
}

/** Top of the rocks that carry the sled; -Infinity elsewhere. */
function _rocheCamera(x: number, z: number): number {
  return solSurSurfaces(surfacesRoche(), x, z, Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY);
}

function pasBorne(maintenant: number, avant: number, max: number): number {
  return avant ? clampv(maintenant - avant, 1 / 240, max) : 1 / 60;
}

/** Ground under the displayed sled as the camera follows it. */
function solSuivi(dt: number, premier: boolean): number {
  const r = reglages;
  const u = etatVue.RX;
  const v = etatVue.RZ;
  const base = baseSuiviCamera(
    solKickU(u, v),
    etatVue.RY,
    r.ENABLE_CAM_SUIT_VOL,
    r.ENABLE_CAM_LISSE_SOL_SEUL,
    !!etatLuge.slide,
  );
  if (!r.ENABLE_CAM_LISSE_SOL) {
    sol = null;
    return base;
  }
  sol = lisseHauteurCamera(
    premier ? null : sol,
    base,
    dt,
    r.CAM_LISSE_TAU,
    r.CAM_LISSE_SAUT,
    solBrut,
  );
  solBrut = base;
  return sol;
}

/** A take-off and a landing swap ground and flight: the step between the two fades. */
function raccorde(base: number, dt: number): number {
  if (enVol !== etatLuge.airborne) {
    enVol = etatLuge.airborne;
    raccord = suiviAvant === null ? 0 : suiviAvant - base;
  } else raccord *= Math.exp(-dt / RACCORD_S);
  return base + raccord;
}

/** Ground that rises fast lifts the camera, so that a crest doesn't fill the picture. */
function montee(hauteur: number, dt: number): number {
  const r = reglages;
  const ecart = suiviAvant === null ? 0 : hauteur - suiviAvant;
  const vitesse = Math.abs(ecart) > 3 ? 0 : ecart / dt;
  const but = etatLuge.airborne ? 0 : clampv(vitesse / r.CAM_BOSSE_REF, 0, 1);
  monte = rapproche(monte, but, dt, Math.max(0.001, r.CAM_BOSSE_TAU));
  return r.CAM_BOSSE_UP * monte;
}

/** Height of the camera's target, `up` metres over the ground that it follows; `t` in seconds. */
export function hauteurSuivie(up: number, t: number, premier: boolean): number {
  const r = reglages;
  const dt = pasBorne(t, suiviT, 1 / 15);
  suiviT = t;
  let base = solSuivi(dt, premier);
  if (r.ENABLE_CAM_LISSE_SOL_SEUL && r.ENABLE_CAM_SUIT_VOL && etatLuge.airborne) {
    base = Math.max(base, etatVue.RY);
  }
  base = raccorde(base, dt);
  const bosse = r.ENABLE_CAM_BOSSE ? montee(base, dt) : 0;
  suiviAvant = base;
  audessus = up + r.CAM_PLANCHER;
  return base + audessus + bosse;
}

/** Takes the last image's lift away again: smoothing and targets know the bare height only. */
export function retireDegagement(camera: Point): void {
  camera.y -= lift;
}

/**
 * How much higher the eye must stand to see the rider in a moment. Asked only when an edge has
 * come between them, the camera would leap.
 */
function besoinProchain(camera: Point, vy: number): number {
  const avance = reglages.CAM_SOL_AVANCE_S;
  const { airborne, airVx, airVz, tyaw, s } = etatLuge;
  const d = s * VITESSE_MS * avance;
  const dx = d * (airborne ? airVx : Math.sin(tyaw));
  const dz = d * (airborne ? airVz : Math.cos(tyaw));
  oeilFutur.x = camera.x + dx;
  oeilFutur.z = camera.z + dz;
  cibleFuture.x = cible.x + dx;
  cibleFuture.z = cible.z + dz;
  const sol = _surfaceVue(cibleFuture.x, cibleFuture.z);
  cibleFuture.y = sol + VISIBLE_M;
  // A fall ends on the snow, the camera's too.
  oeilFutur.y = Math.max(camera.y + vy * avance, sol + audessus);
  return hauteurPourVoir(oeilFutur, cibleFuture, PAS_VUE, _surfaceVue) - oeilFutur.y;
}

/** Brings the lift toward `but` like a spring that doesn't swing. */
function souleve(but: number, dt: number): void {
  const w = but > lift ? reglages.CAM_SOL_MONTE : reglages.CAM_SOL_DESC;
  const elan = (liftV + w * (lift - but)) * dt;
  const reste = Math.exp(-w * dt);
  liftV = (liftV - w * elan) * reste;
  const avant = lift;
  lift = but + (lift - but + elan) * reste;
  noteMarche(but - avant, lift - avant);
}

/** Lifts the camera as far as the snow behind and the sight of the rider ask. */
export function degage(camera: Point, t: number): void {
  const r = reglages;
  if (!r.ENABLE_CAM_ANTI_SOL) {
    lift = liftV = 0;
    return;
  }
  const { position } = etatVue.rider;
  cible.x = position.x;
  cible.y = position.y + VISIBLE_M;
  cible.z = position.z;
  if (raccourcitBrasRelief(camera, cible, _rocheCamera) < 1) lift = liftV = 0;
  const { minY } = degagementCamera(
    camera,
    cible,
    r.CAM_SOL_PAS,
    PAS_VUE,
    _surfaceVue,
    r.CAM_SOL_MARGE,
  );
  const premier = liftT === 0;
  const dt = pasBorne(t, liftT, 0.1);
  liftT = t;
  const vy = oeilAvant === null ? 0 : (camera.y - oeilAvant) / dt;
  oeilAvant = camera.y;
  const prochain = Math.min(r.CAM_SOL_AVANCE_M, besoinProchain(camera, vy));
  const but = Math.max(0, minY - camera.y, prochain);
  if (premier) lift = but;
  else souleve(but, dt);
  lift = liftSansTraversee(lift, camera.y, surfaceCamera(camera.x, camera.z), PLANCHER_OEIL);
  camera.y += lift;
}

/** The displayed sled in world metres, its ground included. */
export function solDeLaLuge(sortie: Point): Point {
  sortie.x = wX(etatVue.RX);
  sortie.z = wZ(etatVue.RZ);
  sortie.y = hJeuU(etatVue.RX, etatVue.RZ);
  return sortie;
}
