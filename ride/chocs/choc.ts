// What a hit does. The way out of the obstacle is taken at every step in contact, so that nothing
// is ever ridden through; speed, shake and sound are paid once, and again only after a while, so
// that a graze isn't punished sixty times a second. All of it is measured by the speed that went
// into the obstacle.
import { playBrut } from '../../audio/audio-jeu';
import { clampv, lerpv } from '../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { duPas, essai } from '../../commun/essai';
import { creeEtincellesPatin } from '../../effects/particules/etincelles-patin';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { hauteurReliefU } from '../appuis/sol-jouable';
import { trickCasse } from '../figures/chaine-tricks';
import { hautObstacle } from '../figures/gap-obstacle';
import { carreActive } from '../glisse/glisse-v2';
import { lugeEcartee } from '../glisse/remise-luge';
import { flinchChoc } from '../lugeur/lugeur-pose';
import { FREIN_ECART_M, hitObstacleAt, OBSTACLE_HIT_H, touchePose } from './collision';
import { contactRailRepond } from './contact-rail';
import { toucheFlanc } from './flanc-tremplin';
import type { SonChoc, Touche } from './formes-chocs';
import { OBSTACLES } from './obstacles';
import { sapinSecoue } from './sapins-secoues';
import { troncPousse } from './troncs-jeu';

export const reglages = {
  ENABLE_OBSTACLES: true,
  /** Off, every hit is a full one. */
  ENABLE_IMPACT_DOSE: true,
  /** Speed into the obstacle that makes a full hit, in m/s, and the least that one feels. */
  IMPACT_V_REF: 18,
  IMPACT_MIN: 0.1,
  /** Share of its entering motion that a rock wall sends back. */
  OBSTACLE_REBOND: 0.38,
  /** Share of the speed that is left head-on along a rock wall, and along a net. */
  OBSTACLE_SLIDE_MIN: 0.42,
  FILET_GLISSE_MIN: 0.82,
  /** Share of the speed that a full hit leaves. */
  CHOC_FREIN: 0.5,
  SAPIN_FREIN: 0.55,
  ENABLE_SON_CHOC: true,
  SON_CHOC_VOL: 0.75,
  /** For authors: the console names each hit that is paid for. */
  DEBUG_HITS: false,
};

const DOSSIER = './assets/audio/sfx/Collisions';
export const SONS_CHOC: Readonly<Record<SonChoc, string>> = {
  sapin: `${DOSSIER}/sapin.wav`,
  rocher: `${DOSSIER}/rocher.wav`,
  maison: `${DOSSIER}/maison.ogg`,
  poteau: `${DOSSIER}/baton.wav`,
};

export const etatChoc = duPas({
  /** Seconds until the next hit is paid for. */
  hitCD: 0,
});

/** Seconds without a touch after which the sled is free again, and after which it is for other things. */
const LIBRE_S = 0.4;
const AUTRE_S = 0.1;
/** How much harder than the one before it a hit must be to be felt while the sled still leans. */
const PLUS_FORT = 0.2;
/** The hit felt last: where and how strong; and seconds for which the sled still counts as leaning. */
const senti = duPas({ u: 0, v: 0, force: 0, reste: 0 });

const etincelles = creeEtincellesPatin(etatVue.scene);

interface Plan {
  x: number;
  z: number;
}

const _chocDir: Plan = { x: 0, z: 1 };
const _normale: Plan = { x: 0, z: 1 };

/** Unit direction in which the sled moves. */
export function dirDeplacement(out: Plan): Plan {
  const e = etatLuge;
  const cap = carreActive() ? e.tyaw : e.ryaw;
  out.x = e.airborne ? e.airVx : Math.sin(cap);
  out.z = e.airborne ? e.airVz : Math.cos(cap);
  const l = Math.hypot(out.x, out.z) || 1;
  out.x /= l;
  out.z /= l;
  return out;
}

type Contact = Pick<Touche, 'u' | 'v' | 'n'>;

/** The way out of an obstacle. It is overwritten by the next question. */
export function obstacleNormale({ u, v, n }: Contact): Plan {
  const x = n ? n.x : (etatLuge.rx - u) * worldMeters;
  const z = n ? n.z : (etatLuge.rz - v) * worldMeters;
  const l = n ? 1 : Math.max(0.0001, Math.hypot(x, z));
  _normale.x = x / l;
  _normale.z = z / l;
  return _normale;
}

/** How hard a hit is, 0.1 to 1. To be asked before anything moves the sled. */
export function chocForce(o: Contact): number {
  const r = reglages;
  if (!r.ENABLE_IMPACT_DOSE) return 1;
  const n = obstacleNormale(o);
  const d = dirDeplacement(_chocDir);
  const vers = -(d.x * n.x + d.z * n.z);
  if (!(vers > 0)) return r.IMPACT_MIN;
  const force = (Math.abs(etatLuge.s) * VITESSE_MS * vers) / r.IMPACT_V_REF;
  return clampv(force, r.IMPACT_MIN, 1);
}

/** Side to which a hit throws the rider: -1 left, 1 right. */
export function coteChoc(o: Contact): number {
  const n = obstacleNormale(o);
  const d = dirDeplacement(_chocDir);
  return d.x * n.z - d.z * n.x < 0 ? -1 : 1;
}

/** Sound of a hit of strength 0 to 1: a hard one is louder and lower, and no two are alike. */
export function sonneChoc(son: SonChoc, f: number): void {
  if (!reglages.ENABLE_SON_CHOC) return;
  const hauteur = (1.1 - 0.16 * f) * (0.96 + 0.08 * Math.random());
  playBrut(SONS_CHOC[son], reglages.SON_CHOC_VOL * (0.35 + 0.65 * f), hauteur);
}

function autreChose({ u, v }: Contact): boolean {
  return u !== senti.u || v !== senti.v;
}

/** The sled touches something: does it still lean, or has it come to the next obstacle? */
function sAppuie(o: Contact): void {
  if (senti.reste < LIBRE_S - AUTRE_S && autreChose(o)) senti.reste = 0;
  else if (senti.reste > 0) senti.reste = LIBRE_S;
}

/**
 * A sled that leans on a rock or a wall hits it once, however it presses on. Only something else that it
 * hits harder is another one.
 */
function nouveauChoc(o: Contact, f: number): boolean {
  const neuf = senti.reste <= 0 || (autreChose(o) && f > senti.force + PLUS_FORT);
  Object.assign(senti, { u: o.u, v: o.v, force: f, reste: LIBRE_S });
  return neuf;
}

type Frappe = Contact & Pick<Touche, 'tree' | 'son' | 'pierre'>;

/** What one hears and feels of a hit of strength 0 to 1. */
function ressent(o: Frappe, f: number): void {
  if (!nouveauChoc(o, f)) return;
  // A tree gives way: it shakes itself.
  if (!o.tree) lugeEcrite.camShake = f;
  if (o.son) sonneChoc(o.son, f);
  if (essai.enCours) return;
  flinchChoc(f, coteChoc(o));
  if (o.pierre) frappeEtincelles(o, f);
}

/** What a hit of this strength costs. Every hit of the game is paid here. */
export function hitObstaclePenalty(o: Frappe, dose = 1): void {
  const e = lugeEcrite;
  const r = reglages;
  const f = clampv(dose, 0, 1);
  trickCasse();
  e.s *= 1 - (1 - (o.tree ? r.SAPIN_FREIN : r.CHOC_FREIN)) * f;
  if (f > 0.5) e.pumpStreak = 0;
  etatChoc.hitCD = 0.15 + 0.3 * f;
  ressent(o, f);
}

/**
 * Share of its way that a sled makes at least around what it leans on, so that no tree ever holds
 * it. It comes with the time that the sled leans: a hit is felt first.
 */
const TOUR_PART = 0.5;
/** Seconds until then, and for which it keeps to the side that it has chosen. */
const TOUR_S = 0.6;
/** Seconds after which the branches of a thicket let the sled through, and what its trunks keep. */
const FOURRE_S = 1;
const PIED_M = 0.5;
/** Seconds after which trunks do, too: between them and a wall there may be no other way out. */
const PRIS_S = 2;
/** Metres of headway that tell a way round from a corner, and seconds that the sled has for them. */
const COIN_M = 2;
const COIN_S = 1.5;
/**
 * Side around which the sled leaves what it leans on (1 turns x toward z), how long it will keep to
 * it, and how long it has leaned. Then the place from which it has made no headway, and how long.
 */
const tour = duPas({ sens: 1, reste: 0, appui: 0, x: 0, z: 0, bloque: 0 });

/** Metres around the middle of a tree that still hold the sled. */
function tronc(): number {
  if (tour.appui > PRIS_S) return 0;
  return tour.appui > FOURRE_S ? PIED_M : Infinity;
}

/**
 * Between two trees each points at the other: the first choice holds, unless the player steers
 * the other way.
 */
function sensDuTour(n: Plan): number {
  const d = dirDeplacement(_chocDir);
  const sens = d.z * n.x - d.x * n.z < 0 ? -1 : 1;
  if (tour.reste <= 0 || etatLuge.lastSteer * sens < -0.3) tour.sens = sens;
  tour.reste = TOUR_S;
  return tour.sens;
}

/**
 * In the corner between two walls the side first chosen may lead nowhere: the other one does. Tells when
 * it turns to that.
 */
function sortDuCoin(): boolean {
  const x = wX(etatLuge.rx);
  const z = wZ(etatLuge.rz);
  tour.bloque += PAS_S;
  const avance = Math.hypot(x - tour.x, z - tour.z) >= COIN_M;
  if (!avance && tour.bloque < COIN_S) return false;
  if (!avance) tour.sens = -tour.sens;
  tour.x = x;
  tour.z = z;
  tour.bloque = 0;
  return !avance;
}

/** Puts the sled outside, and farther around the obstacle than its push alone would. */
function contourne(o: Touche, n: Plan, rad: number): void {
  const e = etatLuge;
  const sens = sensDuTour(n);
  const tx = -n.z * sens;
  const tz = n.x * sens;
  const r = rad + FREIN_ECART_M;
  let x = o.out ? wX(o.out.u) : wX(o.u) + n.x * r;
  let z = o.out ? wZ(o.out.v) : wZ(o.v) + n.z * r;
  const x0 = wX(e.prevU);
  const z0 = wZ(e.prevV);
  const chemin = Math.hypot(wX(e.rx) - x0, wZ(e.rz) - z0);
  const part = TOUR_PART * Math.min(1, tour.appui / TOUR_S);
  const manque = part * chemin - ((x - x0) * tx + (z - z0) * tz);
  if (manque > 0) {
    x += tx * manque;
    z += tz * manque;
  }
  if (!o.out) {
    // Back onto the circle.
    const k = r / Math.hypot(x - wX(o.u), z - wZ(o.v));
    x = lerpv(wX(o.u), x, k);
    z = lerpv(wZ(o.v), z, k);
  }
  // A fir at the foot of a wall pushes nobody into it, unless there is no other way out: but never into a
  // rock, which lets nobody go again, nor under the deck of a kicker, which would lift him.
  const u = enCarte(x);
  const v = enCarte(z);
  const haut = hauteurReliefU(e.rx, e.rz, e.ry);
  const mur = o.out ? null : (touchePose(u, v, haut) ?? toucheFlanc(u, v));
  if (mur && (mur.paroi || tour.appui <= PRIS_S)) lugeEcartee(x0, z0);
  else lugeEcartee(x, z);
}

/** One step in contact: the way out, and in time around. */
export function obstacleRepousse(o: Touche): void {
  ecarte(o);
  tour.appui += PAS_S;
  sortDuCoin();
}

/** Only nets and the walls of the mountain turn the sled. */
function ecarte(o: Touche): void {
  const r = reglages;
  const { x, z } = obstacleNormale(o);
  if (o.filet || o.paroi) {
    if (o.out) lugeEcartee(wX(o.out.u), wZ(o.out.v));
    if (o.filet) reponseChoc(x, z, r.FILET_GLISSE_MIN, 0, o);
    else reponseChoc(x, z, r.OBSTACLE_SLIDE_MIN, r.OBSTACLE_REBOND, o);
    return;
  }
  contourne(o, _normale, o.tree ? Math.min(o.rad, tronc()) : o.rad);
  if (essai.enCours) return;
  if (o.tree) sapinSecoue(o, -x, -z, etatLuge.s);
  if (o.tronc) troncPousse(o, -x, -z, etatLuge.s);
}

/**
 * Turns the sled along a wall of normal nx, nz. `reste` is the share of its speed that it keeps at
 * least, `rebond` the share of its entering motion that comes back.
 */
export function reponseChoc(
  nx: number,
  nz: number,
  reste: number,
  rebond: number,
  { u, v }: Pick<Touche, 'u' | 'v'>,
): void {
  const e = lugeEcrite;
  const l = Math.hypot(nx, nz);
  if (l < 1e-6) return;
  nx /= l;
  nz /= l;
  const d = dirDeplacement(_chocDir);
  const dn = d.x * nx + d.z * nz;
  if (dn >= 0) return;
  let tx = d.x - nx * dn;
  let tz = d.z - nz * dn;
  const tl = Math.hypot(tx, tz);
  const retour = -dn * rebond;
  e.s *= Math.max(reste, tl);
  if (tl < 1e-4 && retour <= 0) return;
  if (tl < 0.15 && retour > 0) {
    // Nobody is sent straight back up: head-on, one wall always throws to the same side.
    const impair = Math.floor(100_000 * (7919 * u + 104_729 * v)) % 2 !== 0;
    const cote = Math.sign(d.z * nx - d.x * nz) || (impair ? 1 : -1);
    tx = -nz * cote * 0.5;
    tz = nx * cote * 0.5;
  }
  const x = tx + nx * retour;
  const z = tz + nz * retour;
  if (e.airborne) {
    const k = Math.hypot(x, z);
    e.airVx = x / k;
    e.airVz = z / k;
    return;
  }
  e.ryaw = e.tyaw = Math.atan2(x, z);
  e.carveLean *= 0.5;
}

function frappeEtincelles(o: Contact, force: number): void {
  const e = etatLuge;
  const { x: nx, z: nz } = obstacleNormale(o);
  etincelles.frappe({
    x: wX(e.rx),
    // The drawn sled lies in the powder.
    y: e.ry,
    z: wZ(e.rz),
    dx: Math.sin(e.tyaw),
    dz: Math.cos(e.tyaw),
    nx,
    nz,
    force,
  });
}

function distance({ u, v }: Touche): number {
  return Math.hypot(etatLuge.rx - u, etatLuge.rz - v) * worldMeters;
}

/** Who wants to know of each step in which the sled leans on a net, and how hard. */
export const ecouteFilet: { dit: ((o: Touche, force: number) => void) | null } = { dit: null };

/** Strength from which a rail is heard and felt: one glides along it without a sound. */
const RAIL_SENTI = 0.5;

function heurte(o: Touche): void {
  sAppuie(o);
  const force = chocForce(o);
  if (o.rail) {
    if (force >= RAIL_SENTI) ressent(o, force);
    contactRailRepond(o);
    // Up along a rail the slope may take back all headway, and the rail keeps the sled from turning down.
    if (sortDuCoin()) lugeEcrite.ryaw = lugeEcrite.tyaw += Math.PI;
    return;
  }
  if (o.filet) {
    trickCasse();
    if (!essai.enCours) ecouteFilet.dit?.(o, force);
  }
  obstacleRepousse(o);
  // Nets never punish: between two of them the sled would be braked in every step.
  if (etatChoc.hitCD > 0 || o.filet) return;
  if (reglages.DEBUG_HITS && !essai.enCours) ditChoc(o, force);
  hitObstaclePenalty(o, force);
}

function ditChoc(o: Touche, force: number): void {
  const rang = OBSTACLES.findIndex(({ u, v }) => u === o.u && v === o.v);
  const pose = o.tronc?.rec ?? editObjects.find(({ u, v }) => u === o.u && v === o.v);
  const nom = pose?.type ?? `${o.son ?? 'obstacle'} n° ${rang}`;
  const haut = hautObstacle({ h: o.h ?? pose?.h }, OBSTACLE_HIT_H).toFixed(1);
  console.log(
    `[choc] ${nom} · rayon ${o.rad.toFixed(2)} m · haut de ${haut} m · centre à ${distance(o).toFixed(2)} m · force ${force.toFixed(2)}`,
  );
}

/** The sled has reached its new place: does it touch anything there? */
export function obstaclesPas(dt: number): void {
  const e = etatLuge;
  if (!essai.enCours) etincelles.maj(dt);
  senti.reste -= dt;
  tour.reste -= dt;
  if (tour.reste <= 0) tour.appui = 0;
  if (reglages.ENABLE_OBSTACLES) {
    const o = hitObstacleAt(e.rx, e.rz, hauteurReliefU(e.rx, e.rz, e.ry), tronc());
    if (o) heurte(o);
    // Whoever hits the same place again a ride later hasn't been held there all the time.
    else tour.bloque = Math.max(0, tour.bloque - dt);
  }
  if (etatChoc.hitCD > 0) etatChoc.hitCD -= dt;
}
