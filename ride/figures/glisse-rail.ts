// Rail step of a simulation step: it catches the sled on a rail, carries it along and lets it go.
//
// On a rail the sled travels along the bar while the rider may look across it: `ryaw` is the way of
// the bar, `slideVis` what the rider is turned against it. Whoever is caught or let go is drawn in
// the next image where he was in the last one.
import { railSonDebut, railSonFin, railSonNiveau } from '../../audio/boucles';
import { playPoof } from '../../audio/sons-luge';
import { keys } from '../../commandes/touches';
import { clampv, smooth } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { type EtatSlide, etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import type { RailRec } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { gradAt } from '../../terrain/dessin/pente';
import { angleProche } from '../../terrain/formes/versants';
import { hU } from '../../terrain/hauteurs/elevation';
import { etatChoc, hitObstaclePenalty } from '../chocs/choc';
import { cheminRetenu } from '../glisse/parcours-luge';
import { pasLuge } from '../glisse/pas-luge';
import { inclineRetourne } from '../lugeur/luge-affichee';
import { directionSortieRail } from '../vol/ollie';
import { OLLIE_K, POP_JUMP_GAIN, reglages as reglagesOllie } from '../vol/ollie-reglages';
import { quitteAppui } from '../vol/pas-vertical';
import { switchRecoit, verdictSpin } from '../vol/rotations';
import { VGRAV } from '../vol/vol';
import { trickAir, trickAjoute, trickGap } from './chaine-tricks';
import { gapCleChalet, gapRaz, gapVus } from './gap-jeu';
import { estGrind, grindDemande, grindFigure, grindNote, grindOlliePermis } from './grind';
import { RAILS, railCouvert, railDessus, railsGrille, reglages } from './rails';
import {
  ANGLE_CIBLE_DEG,
  angleAuRail,
  capRealigne,
  type PointRail,
  pointSurRail,
  RAIL_CAPTURE_M,
  RAIL_PRISE_M,
  slideAccepte,
  slideDebut,
  slidePas,
  slideVitesse,
  TOLERANCE_DEG,
  type Visee,
  type Vol,
  viseeRail,
} from './slide';
import { type Figure, SLIDE_MIN_M } from './tricks';

/** Metres from its axis within which a rail that isn't taken along is hit. */
const CONTACT_M = 0.5;
/** Slower than this, in m/s, a sled on a rail makes no sound, and on a climb it slides back … */
const ARRET_MS = 0.6;
/** … and one that lies across a rail slips off, at this speed. */
const GLISSE_MS = 2;
/** Metres below the top of its rail from which a sled that still climbs onto it can't jump. */
const SAUT_M = 0.2;
/** Metres at each end of a rail that don't tell where its bar runs; of a short one, a quarter. */
const BOUT_M = 1;

/** The slide under way as a figure, from 2 m on; null before and off the rail. */
export function slideEnCours(): Figure | null {
  const { slide } = etatLuge;
  return slide && Math.abs(slide.s - slide.s0) >= SLIDE_MIN_M ? grindFigure(slide) : null;
}

/** Runs after `vstep`, `dt` in seconds. */
export function slideMaj(dt: number): void {
  const e = lugeEcrite;
  const slide = e.slide;
  if (RAILS.length === 0 || !e.started) return;
  if (slide && passeSousRoche(slide, dt)) return;
  viseeRailMaj(dt);
  // A race is ridden on the snow.
  if (!slide && etatDescente.crEnCours >= 0) return;
  e.slideCoyote = e.airborne ? 0 : e.slideCoyote + dt;
  if (slide) glisse(slide, dt);
  else {
    if (e.slideRealign > 0) realigne(dt);
    else e.slideQuitte = null;
    cherche();
  }
}

const _point: PointRail = { s: 0, u: 0, v: 0 };

/** World height of the top of a rail, `s` metres from its middle. */
function dessusA(rail: RailRec, s: number): number {
  const { u, v } = pointSurRail(rail, s, _point);
  return railDessus(rail, u, v) ?? hU(u, v) + rail.haut;
}

/**
 * World height of the line that a sled slides along. An end may be cut at a slant, or have no top to
 * read: the bar goes on there as it came.
 */
function ligneA(rail: RailRec, s: number): number {
  const bout = Math.min(BOUT_M, rail.demiLong / 2);
  const lu = clampv(s, bout - rail.demiLong, rail.demiLong - bout);
  const y = dessusA(rail, lu);
  if (lu === s) return y;
  return y + ((y - dessusA(rail, lu - Math.sign(s) * bout)) * Math.abs(s - lu)) / bout;
}

/** Heading of the sled along its rail, in the turn in which it stands. */
function capSlide({ rail, sens }: EtatSlide): number {
  const { ryaw } = etatLuge;
  return ryaw + angleProche(rail.cap + (sens > 0 ? 0 : Math.PI) - ryaw);
}

/** A rock that lies over the rail takes the sled, which rolls on over it. */
function passeSousRoche({ rail, s, sens }: EtatSlide, dt: number): boolean {
  const e = lugeEcrite;
  const ici = railDessus(rail, e.rx, e.rz);
  const { u, v } = pointSurRail(rail, s + sens * e.s * VITESSE_MS * dt, _point);
  const devant = railDessus(rail, u, v);
  const couvert =
    (ici !== null && railCouvert(e.rx, e.rz, ici)) ||
    (devant !== null && railCouvert(u, v, devant));
  if (!couvert) return false;
  rendLaPosture();
  // No boarding before the sled has flown again.
  e.slideCoyote = reglages.SLIDE_COYOTE + dt;
  return true;
}

/** Ends the slide. What the rider is turned against the rail becomes part of his stance. */
function rendLaPosture(): void {
  const e = lugeEcrite;
  switchRecoit(e.slideVis);
  e.slideVis = 0;
  e.slide = null;
  e.slideRealign = 0;
  railSonFin();
}

const ollieTenu = (): boolean => grindOlliePermis(etatLuge.grindY, !!keys.ArrowUp);

function glisse(slide: EtatSlide, dt: number): void {
  const e = lugeEcrite;
  const r = reglages;
  const grind = r.ENABLE_GRIND_POSTURES && estGrind(slide);
  slide.grind = grind ? grindDemande(e.grindY, slide.grind) : 0;
  const arrete = e.s * VITESSE_MS <= ARRET_MS;
  if (arrete && pasLuge.profil.downhill < -0.005) rebrousse(slide);
  e.ryaw = e.tyaw = capSlide(slide);
  e.s = slideVitesse(e.s, dt);
  e.airborne = false;
  if (arrete) railSonFin();
  else railSonNiveau();
  const avant = slide.s;
  const flick = r.ENABLE_SLIDE_OLLIE && e.crestPop > reglagesOllie.POP_JUMP_THRESH;
  const dessus = e.slideOffY * smooth(0, 1, e.slideOffT) > -SAUT_M;
  if (flick && dessus && (!grind || ollieTenu())) {
    quitte(slide, avant, dt, true);
    return;
  }
  const continue_ = slidePas(slide, e.s * VITESSE_MS, dt);
  grindNote(slide, avant);
  if (!continue_) {
    quitte(slide, avant, dt, false);
    return;
  }
  e.slideOffT = Math.max(0, e.slideOffT - dt / r.SLIDE_POSE_TAU);
  const { u, v } = pointSurRail(slide.rail, slide.s, _point);
  pose(u, v, ligneA(slide.rail, slide.s));
  e.vy = 0;
}

/** Who has come to a stand on a climb slides back down, and is drawn as he stood. */
function rebrousse(slide: EtatSlide): void {
  const e = lugeEcrite;
  slide.sens = slide.sens > 0 ? -1 : 1;
  // The way back counts, too.
  slide.s0 = 2 * slide.s - slide.s0;
  e.slideVis = angleProche(e.slideVis + Math.PI);
  etatVue.ipPrevYaw += Math.PI;
  inclineRetourne();
  // His speed grows as after a brake.
  e.bdDig = 1;
}

/** Puts the sled at a place on the rail, or on its way from where it has met it. */
function pose(u: number, v: number, y: number): void {
  const e = lugeEcrite;
  const reste = smooth(0, 1, e.slideOffT);
  e.rx = u + e.slideOffX * reste;
  e.rz = v + e.slideOffZ * reste;
  e.ry = y + e.slideOffY * reste;
  cheminRetenu();
}

/** Leaves the rail, at its end or by a jump; what is left of the step is flown. */
function quitte(slide: EtatSlide, avant: number, dt: number, ollie: boolean): void {
  const e = lugeEcrite;
  const { rail, sens } = slide;
  const { s: fin, u, v } = pointSurRail(rail, slide.s);
  const chemin = Math.abs(fin - avant);
  let y = ligneA(rail, fin);
  let pente = y - ligneA(rail, fin - sens);
  // The very end may be rounded, or missing: the sled then flies on from what carried it before.
  const appui = ligneA(rail, avant);
  const penteAppui = appui - ligneA(rail, avant - sens);
  if (y < appui + penteAppui * chemin - VGRAV) {
    y = appui + penteAppui * chemin;
    pente = penteAppui;
  }
  const metres = e.s * VITESSE_MS * dt;
  const vy = ollie ? POP_JUMP_GAIN * e.crestPop * OLLIE_K : pente * metres;

  trickAjoute(grindFigure(slide));
  if (Math.abs(e.slideVis) > Math.PI / 2) {
    e.switchOn = e.switchOn ? 0 : 1;
    e.switchCote = e.slideVis >= 0 ? 1 : -1;
  }
  rendLaPosture();
  e.slideRealign = 1;
  e.slideQuitte = rail;
  const lateral = ollie && reglages.ENABLE_SORTIE_RAIL_LATERALE;
  const angle = lateral ? (reglages.SORTIE_RAIL_LATERALE_DEG * Math.PI) / 180 : 0;
  const { x, z } = directionSortieRail(e.ryaw, e.lastSteer, angle);
  quitteAppui(vy, x, z, ollie ? 'OLLIE' : null);
  const vole = metres > 0 ? Math.max(0, 1 - chemin / metres) : 0;
  const loin = (metres * vole) / worldMeters;
  pose(u + x * loin, v + z * loin, y + vy * vole);
  e.slideOffT = 0;
  // Whoever leaves an obstacle hasn't cleared it.
  gapVus.add(rail);
  const chalet = gapCleChalet(rail);
  if (chalet) gapVus.add(chalet);
  if (ollie || reglages.ENABLE_GRIND_POSTURES) e.crestPop = 0;
  if (ollie) playPoof(0.28);
}

const _pente = { gx: 0, gz: 0, steep: 0 };

/** The nose turns back to the fall line, wherever the rail has led. */
function realigne(dt: number): void {
  const e = lugeEcrite;
  e.slideRealign = Math.max(0, e.slideRealign - 3 * dt);
  const { gx, gz, steep } = gradAt(e.rx, e.rz, _pente);
  if (steep > 1e-6) e.ryaw = capRealigne(e.ryaw, Math.atan2(-gx, -gz), dt);
}

function cherche(): void {
  const { airborne, slideCoyote } = etatLuge;
  // On the snow a rail is an obstacle.
  if (reglages.ENABLE_SLIDE_AIR && !airborne && slideCoyote > reglages.SLIDE_COYOTE) return;
  for (let i = 0; i < RAILS.length; i++) {
    if (RAILS[i] !== etatLuge.slideQuitte && rencontre(RAILS[i])) return;
  }
}

/** Does the sled meet this rail in this step? It then boards it, or hits it. */
function rencontre(rail: RailRec): boolean {
  const e = lugeEcrite;
  const ax = Math.sin(rail.cap);
  const az = Math.cos(rail.cap);
  const dx = wX(e.rx) - wX(rail.u);
  const dz = wZ(e.rz) - wZ(rail.v);
  const dx0 = e.avantRelief.x - wX(rail.u);
  const dz0 = e.avantRelief.z - wZ(rail.v);
  const travers = dz * ax - dx * az;
  const travers0 = dz0 * ax - dx0 * az;
  const croise = travers * travers0 < 0;
  if (Math.abs(travers) > RAIL_CAPTURE_M && !croise) return false;
  let s = dx * ax + dz * az;
  if (croise) s += ((dx0 * ax + dz0 * az - s) * travers) / (travers - travers0);
  if (Math.abs(s) > rail.demiLong) return false;
  const dessus = dessusA(rail, s);
  if (Math.abs(e.ry - dessus) > RAIL_PRISE_M) return false;
  const { u, v } = pointSurRail(rail, s, _point);
  if (railCouvert(u, v, dessus)) return false;
  const ecart = angleAuRail(e.ryaw, rail.cap);
  if (slideAccepte(ecart)) {
    monte(rail, s, ecart);
    return true;
  }
  // Above its top one flies over it.
  if (e.ry >= dessus || !(croise || Math.abs(travers) <= Math.max(CONTACT_M, rail.demiLargeur))) {
    return false;
  }
  if (e.airborne) {
    // The sled scrapes over it, and doesn't sink in.
    e.ry = dessus;
    e.vy = Math.max(0, e.vy);
    if (e.s * VITESSE_MS < GLISSE_MS) {
      // Nothing else would take him off it again.
      const cote = travers < 0 ? -1 : 1;
      e.airVx = -az * cote;
      e.airVz = ax * cote;
      e.s = GLISSE_MS / VITESSE_MS;
    }
  }
  if (etatChoc.hitCD <= 0 && (croise || Math.abs(travers) <= CONTACT_M)) {
    heurte(rail, u, v, travers0, ecart);
  }
  return true;
}

function heurte(rail: RailRec, u: number, v: number, cote: number, ecart: number): void {
  const sens = cote < 0 ? -1 : 1;
  const n = { x: -Math.cos(rail.cap) * sens, z: Math.sin(rail.cap) * sens };
  hitObstaclePenalty({ u, v, n, son: rail.rec.chalet ? 'maison' : 'poteau' });
  const limite = ANGLE_CIBLE_DEG + TOLERANCE_DEG;
  console.log(`[slide] rate : ${Math.round(ecart)}° du rail, il en faut moins de ${limite}`);
}

/** The rail catches the sled, `s` metres from its middle. */
function monte(rail: RailRec, s: number, ecart: number): void {
  const e = lugeEcrite;
  const slide = slideDebut(rail, Math.cos(e.ryaw - rail.cap) >= 0 ? 1 : -1, s);
  const cap = capSlide(slide);
  // Heading judges the boarding, what the rider shows is his posture.
  const montre = e.ryaw + e.spin;
  slide.angle = angleAuRail(montre, rail.cap);
  const postures = reglages.ENABLE_GRIND_POSTURES;
  if (postures && estGrind(slide)) slide.grind = grindDemande(e.grindY);
  // A flick begun in the air must not throw him off at once.
  if (postures && !ollieTenu()) e.crestPop = 0;
  e.slide = slide;
  e.slideVis = angleProche(montre - cap);
  etatVue.ipPrevYaw += cap - e.ryaw;
  e.ryaw = e.tyaw = cap;

  const { u, v } = pointSurRail(rail, s, _point);
  e.slideOffX = e.rx - u;
  e.slideOffZ = e.rz - v;
  e.slideOffY = e.ry - ligneA(rail, s);
  e.slideOffT = 1;

  const { demi, credite } = verdictSpin();
  if (credite) trickAjoute({ type: 'rot', demi });
  // Whoever lands on an obstacle hasn't cleared it.
  if (gapVus.has(rail) || gapVus.has(gapCleChalet(rail))) gapRaz();
  trickGap();
  trickAir();
  e.spinFin = e.spin;
  e.spinVFin = e.spinV;
  e.spin = e.spinV = 0;
  e.airborne = false;
  railSonDebut();
  const accepte = `cible ${ANGLE_CIBLE_DEG}±${TOLERANCE_DEG}`;
  console.log(`[slide] pris à ${Math.round(ecart)}° du rail (${accepte})`);
}

const vol: Vol = {
  rails: RAILS,
  compte: { examines: 0 },
  u: 0,
  v: 0,
  y: 0,
  vx: 0,
  vz: 0,
  cap: 0,
  dt: PAS_S,
  hFn: hU,
};
/** What the last step of a flight has turned it by, in radians, and toward which rail. */
export const viseeEnCours: Visee = { rot: 0, rail: -1 };

/** Bends the flight toward a rail that the sled would miss narrowly; its speed stays. */
export function viseeRailMaj(dt: number): void {
  const e = lugeEcrite;
  viseeEnCours.rot = 0;
  viseeEnCours.rail = -1;
  if (!reglages.ENABLE_VISEE_RAIL || !e.airborne || e.slide) return;
  vol.grille = railsGrille;
  vol.u = e.rx;
  vol.v = e.rz;
  vol.y = e.ry;
  vol.vx = e.airVx;
  vol.vz = e.airVz;
  vol.cap = e.ryaw;
  vol.dt = dt;
  const { rot } = viseeRail(vol, viseeEnCours);
  if (rot === 0) return;
  const { airVx: x, airVz: z } = e;
  e.airVx = x * Math.cos(rot) + z * Math.sin(rot);
  e.airVz = z * Math.cos(rot) - x * Math.sin(rot);
}
