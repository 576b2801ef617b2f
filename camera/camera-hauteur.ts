// How high the follow camera stands: it rides the shape of the ground under the sled, not its
// small breaks, keeps above the snow behind, and never loses sight of the rider.
import { clampv } from '../commun/calcul';
import { worldMeters, wX, wZ } from '../commun/coordonnees';
import { etatVue } from '../render/scene/scene';
import { hJeuU, solKickU } from '../ride/appuis/sol-jouable';
import { solSurSurfaces } from '../ride/appuis/surfaces-portantes';
import { surfacesRoche } from '../ride/appuis/tremplins-poses';
import { etatLuge } from '../ride/glisse/etat-luge';
import { hauteurPlaques } from '../world/avalanches/plaques-fragiles';
import {
  baseSuiviCamera,
  degagementCamera,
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
  CAM_SOL_DESC: 0.06,
  /** Faster than ground can rise under the camera, so it takes away jolts, not protection. */
  CAM_SOL_MONTE_MS: 20,
};

const PLANCHER_OEIL = 0.35;
const PAS_VUE = 8;

let sol: number | null = null;
let solBrut: number | null = null;
let solT = 0;
let suiviAvant: number | null = null;
let monte = 0;
let bosseT = 0;
let lift = 0;
let liftT = 0;

const cible: Point = { x: 0, y: 0, z: 0 };

/** After a teleport nothing is remembered of the old place. */
export function hauteurRaz(): void {
  sol = suiviAvant = null;
  solT = monte = bosseT = lift = liftT = 0;
}

/** A held image would otherwise compare two moments a whole pause apart. */
export function oublieBosse(): void {
  suiviAvant = null;
}

/** What the camera must stay above: snow, kickers, rocks, slabs and moving avalanches. */
export function _surfaceCamera(x: number, z: number): number {
  const u = x / worldMeters + 0.5;
  const v = z / worldMeters + 0.5;
  return hauteurPlaques(x, z, solKickU(u, v, hJeuU(u, v), Number.POSITIVE_INFINITY));
}

/** Top of the rocks that carry the sled; -Infinity elsewhere. */
function _rocheCamera(x: number, z: number): number {
  return solSurSurfaces(surfacesRoche(), x, z, Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY);
}

function pasBorne(maintenant: number, avant: number, max: number): number {
  return avant ? clampv(maintenant - avant, 1 / 240, max) : 1 / 60;
}

/** Ground under the displayed sled as the camera follows it; `t` in seconds. */
function solSuivi(t: number, premier: boolean): number {
  const r = reglages;
  const u = etatVue._RX;
  const v = etatVue._RZ;
  const base = baseSuiviCamera(
    solKickU(u, v, hJeuU(u, v)),
    etatVue._RY,
    r.ENABLE_CAM_SUIT_VOL,
    r.ENABLE_CAM_LISSE_SOL_SEUL,
    !!etatLuge._slide,
  );
  if (!r.ENABLE_CAM_LISSE_SOL) {
    sol = null;
    solT = 0;
    return base;
  }
  const dt = pasBorne(t, solT, 1 / 15);
  solT = t;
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

/** Ground that rises fast lifts the camera, so that a crest doesn't fill the picture. */
function montee(t: number, hauteur: number): number {
  const r = reglages;
  const dt = pasBorne(t, bosseT, 1 / 15);
  bosseT = t;
  const ecart = suiviAvant === null ? 0 : hauteur - suiviAvant;
  suiviAvant = hauteur;
  const vitesse = Math.abs(ecart) > 3 ? 0 : ecart / dt;
  const but = etatLuge.airborne ? 0 : clampv(vitesse / r.CAM_BOSSE_REF, 0, 1);
  monte += (but - monte) * (1 - Math.exp(-dt / Math.max(0.001, r.CAM_BOSSE_TAU)));
  return r.CAM_BOSSE_UP * monte;
}

/** Height of the camera's target, `up` metres over the ground that it follows. */
export function hauteurSuivie(up: number, t: number, premier: boolean): number {
  const r = reglages;
  let base = solSuivi(t, premier);
  if (r.ENABLE_CAM_LISSE_SOL_SEUL && r.ENABLE_CAM_SUIT_VOL && etatLuge.airborne) {
    base = Math.max(base, etatVue._RY);
  }
  if (r.ENABLE_CAM_BOSSE) return base + up + r.CAM_PLANCHER + montee(t, base);
  suiviAvant = null;
  monte = bosseT = 0;
  return base + up + r.CAM_PLANCHER;
}

/** Takes the last image's lift away again: smoothing and targets know the bare height only. */
export function retireDegagement(camera: Point): void {
  camera.y -= lift;
}

/** Lifts the camera just as far as the snow behind and the sight of the rider ask. */
export function degage(camera: Point, t: number): void {
  const r = reglages;
  if (!r.ENABLE_CAM_ANTI_SOL) {
    lift = 0;
    return;
  }
  const { position } = etatVue.rider;
  cible.x = position.x;
  cible.y = position.y + 0.8;
  cible.z = position.z;
  if (raccourcitBrasRelief(camera, cible, _rocheCamera) < 1) lift = 0;
  const { vue, minY } = degagementCamera(
    camera,
    cible,
    r.CAM_SOL_PAS,
    PAS_VUE,
    _surfaceCamera,
    r.CAM_SOL_MARGE,
  );
  const besoin = Math.max(0, minY - camera.y);
  let voulu = besoin;
  if (besoin > lift) {
    const dt = pasBorne(t, liftT, 0.1);
    liftT = t;
    voulu = Math.min(besoin, lift + r.CAM_SOL_MONTE_MS * dt);
  } else {
    voulu = lift + (besoin - lift) * r.CAM_SOL_DESC;
  }
  lift = liftSansTraversee(
    Math.max(voulu, vue - camera.y),
    camera.y,
    _surfaceCamera(camera.x, camera.z),
    PLANCHER_OEIL,
  );
  camera.y += lift;
}

/** The displayed sled in world metres, its ground included. */
export function solDeLaLuge(sortie: Point): Point {
  sortie.x = wX(etatVue._RX);
  sortie.z = wZ(etatVue._RZ);
  sortie.y = hJeuU(etatVue._RX, etatVue._RZ);
  return sortie;
}
