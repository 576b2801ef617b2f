// Live state of the sled and its rider. The whole game reads `etatLuge`; only `ride/` writes it,
// through `lugeEcrite`, and `remise-luge.ts` puts it back for everyone who moves the sled to
// another place.
//
// `rx`, `rz` are map coordinates, heights are metres above the lowest point of the map, and a
// heading of 0 looks toward +z: forward is (sin, cos). Steering right makes a heading smaller.
// Durations are in seconds and move on by 1/60 in each simulation step.

import { drapeaux } from '../commun/drapeaux';
import { duPas } from '../commun/essai';
import type { RailRec } from './etat-objets';

/** Share of the map that a speed of 1 covers in one step: 0.8 m, or 172.8 km/h. */
export const MOVE_SCALE = 0.00016;
/** Metres per second for a speed of 1. */
export const VITESSE_MS = 48;
export const BASE_SPEED = 0.333;
export const MAX_SPEED = 0.821;
/** Half the width of the sled in metres. */
export const LUGE_SEAT_HALFW = 0.33;
/** Full lean in radians (41°), and that of the first carve. */
export const G2_LEAN_MAX = 0.72;
export const CARVE_LEAN_MAX = 0.62;

/** Whoever shows the lean divides `carveLean` by this: the result is 1 at full lean. */
export function leanMax(): number {
  return drapeaux.ENABLE_GLISSE_V2 ? G2_LEAN_MAX : CARVE_LEAN_MAX;
}

/** Length of one simulation step in seconds. */
export const PAS_S = 1 / 60;

/** Adds `pas` steps to a time in seconds. Sixtieths summed up drift: 27 would fall short of 0.45 s. */
export function compteS(s: number, pas = 1): number {
  return Math.round(s * 60 + pas) / 60;
}

/** Stretch of a rail ridden in one stance: 1 nose grind, -1 five-o, 0 plain. */
export interface Appui {
  type: number;
  m: number;
}

/** A slide under way. */
export interface EtatSlide {
  rail: RailRec;
  /** 1 along the heading of the rail, -1 against it. */
  sens: 1 | -1;
  /** Metres from the middle of the rail along its heading, now and at the start. */
  s: number;
  s0: number;
  /** Angle in degrees between the rider as drawn and the rail, when it caught him. */
  angle: number;
  /** Stance: 1 nose grind, -1 five-o, 0 none. */
  grind: number;
  /** Metres ridden in each stance, in order. */
  appuis: Appui[];
}

const luge = duPas({
  // Place and motion
  rx: 0.5,
  rz: 0.5,
  ry: 0,
  /** Metres per step, positive upwards. */
  vy: 0,
  /** Speed along the motion; `VITESSE_MS` turns it into m/s. */
  s: 0,
  /** Heading of the runners and the rider. */
  ryaw: 0,
  /** Heading of the motion on the ground; the runners slip against it. */
  tyaw: 0,
  /** Lean on the edge in radians, positive to the right; `leanMax()` is full lean. */
  carveLean: 0,
  airborne: false,
  /** Direction of the flight on the map, a unit vector. */
  airVx: 0,
  airVz: 1,
  /** Pitch in radians, positive when the path goes down ahead. */
  simPitch: 0,
  /** Ground under the sled at the end of the last step. Whoever moves the sled sets it too. */
  prevGroundY: 0,
  /** Where the last step ended: start of everything that looks along the path. */
  prevU: 0.5,
  prevV: 0.5,
  /** World place of the sled before this step moved it. */
  avantRelief: { x: 0, z: 0 },

  // The run
  /** The sled has moved since it was put at its start. */
  started: false,
  /** Time of the descent, which the start arch sets going. */
  elapsed: 0,
  /** Time since the sled first moved. */
  tRun: 0,
  /** The player has leaned: from then on the sled keeps gliding on the flat. */
  moving: false,
  /** Set down before a line, the sled waits there for the player's first gesture. */
  retenue: false,
  /** Stopped by the edge of the map. */
  arrived: false,
  /** Distance from the summit in the last step, 1 at the edge of the map. */
  arrPrevR: 0,

  // What the controls did in the last step
  /** -1 left to 1 right. */
  lastSteer: 0,
  /** Brake key, 0 or 1. For how long the stick has braked is `brakeHoldT`. */
  lastBrake: 0,
  /** Speed lost to turning in the last step. */
  lastScrub: 0,
  /** Right stick of the gamepad, -1 forward to 1 back: the stance asked for on a rail. */
  grindY: 0,
  /** Body weight, 1 forward, -1 back; and as the pump last felt it. */
  pWeight: 0,
  pPrevWeight: 0,
  /** The GO was held: only a fresh press sets it off. */
  rtPrev: false,
  /** The sled stood on a kicker, which pushes once, as one comes onto it. */
  surTremplin: false,

  // Edges in the snow
  /** Turn of the path in rad/s. */
  yawRate: 0,
  /** Sideways speed of the runners in m/s. */
  vLat: 0,
  /** How far the edge has let go, 0 to 1, because the turn asks for more than the snow holds. */
  g2Slip: 0,
  /** Edge that engaged last, 1 right, -1 left, 0 none yet. */
  g2Side: 0,
  /** Linked turns, 0 to 4, which make a clean carve pay more; seconds until one is forgotten. */
  g2Flow: 0,
  g2FlowT: 0,
  /** Speed that the carve gave in the last step. */
  g2Gain: 0,
  /** The edge let go and hasn't gripped again yet. */
  g2Lache: false,
  /** Share of its grip that the snow leaves the edge: 1 off the ice, 0.08 on it. */
  iceGrip: 1,
  /** How far the edge bites, and how far it skids, 0 to 1. */
  rtBite: 0,
  rtSkid: 0,
  /** Seconds until gravity may turn the path toward the fall line; steering sets them anew. */
  lineHold: 0,

  // Brake
  /** Side of the brake drift, -1 to 1, and how deep the brake digs, 0 to 1. */
  bdSide: 0,
  bdDig: 0,
  /** Seconds for which the stick has braked. */
  brakeHoldT: 0,
  /** How far the rider stands up to brake, 0 to 1: at an even pace, and eased, as shown. */
  brakeStandRaw: 0,
  brakePosture: 0,
  /** Seconds for which a forward stroke gives nothing, because the stick brakes. */
  pumpSuppress: 0,

  // Pumping
  /** Charge of the jump, built by leaning back, 0 to 1. */
  pPopCharge: 0,
  /** Forward stroke of the body, 0 to 1. */
  pumpPush: 0,
  /** Strength of the flick that jumps, 0 to 1.2; it fades within some steps. */
  crestPop: 0,
  /** Strongest flick kept for later, while a landing or a climb holds the sled down. */
  olliePoseTampon: 0,
  /** Seconds until a pump may pay again. */
  pumpRewardCD: 0,
  /** Good pumps gathered toward the GO. */
  pumpStreak: 0,

  // Shown after a boost or a landing; the frame lets them fade
  /** Blur of speed after a GO, 1 to 0, and whether one is on. */
  pumpBlur: 0,
  boostBlurOn: false,
  /** Seconds for which the gauge stays lit after a GO. */
  boostFlash: 0,
  /** Jerk of the gauge after a good pump (1) or a GO (1.8). */
  glideBump: 0,
  /** Strength of the camera shake after a hit, 0 to 1. */
  camShake: 0,
  /** How far a landing presses the drawn rider together, 0 to 0.9. */
  squash: 0,

  // Landing; `rec…` is the skid after a crooked one
  /** Sideways speed left, in m/s, and at touchdown. */
  recV: 0,
  recV0: 0,
  /** Share of the skid that is left. */
  recU: 0,
  /** Motion minus runners, in radians. */
  recEcart: 0,
  /** Side to which the skid goes: the sign of `recEcart` at touchdown. */
  recSigne: 1,
  /** Share of the speed that the whole skid costs, its length, and how long it has lasted. */
  recPerte: 0,
  recDuree: 0,
  recT: 0,
  /** Shock of the last landing, 0 to 1.6: while it fades, knees bend and no jump is possible. */
  landComp: 0,
  /** How well the last landing matched the slope, 0 to 1. */
  landAlign: 1,
  /** Worst angle across the path at the last landing, and the sideways speed that it makes. */
  dyawLand: 0,
  vLatLand: 0,
  /** Drawn rider against the fall line and against the flight, half-turns taken out. */
  epLand: 0,
  evLand: 0,

  // Flight and crests
  /** Length of this flight. */
  airT: 0,
  /** The rider has jumped by himself: nothing threw him up. */
  sautPropre: false,
  /** Greatest height above the ground in this flight. */
  airPeak: 0,
  /** Time since take-off, counted only while a late flick still jumps, and whether it does. */
  coyoteT: 99,
  coyoteArme: false,
  /** General slope, from which bumps stand out: metres of rise in a step, smoothed. */
  trend: 0,
  /** Steepest rise of the climb under way, in metres per step: above `trend`, and as it is. */
  climbPeak: 0,
  climbPeakReal: 0,
  /** The sled is on its way up a bump. */
  wasClimbingV: false,
  /** Steepest rise of the last climb, in metres per step: what its lip gives. */
  lipClimb: 0,
  /** The flight is high enough for open arms. */
  brasGrandSaut: false,
  /** The flight has hit something: it pays nothing. */
  volGache: false,

  // Spins in the air and riding backwards: turns of the drawn rider, positive to the left
  spin: 0,
  /** Turns per second. */
  spinV: 0,
  /** Both as they were at the last contact. */
  spinFin: 0,
  spinVFin: 0,
  /** 1 while riding backwards. */
  switchOn: 0,
  /** Turn of the drawn rider for his stance, in radians: half a turn when he rides backwards. */
  switchVis: 0,
  /** Shoulder that the rider looks over, 1 left, and how far he does, 0 to 1. */
  switchCote: 1,
  switchTete: 0,
  /** Turn to another stance: 0 at its start to 1, where it began, which stance it ends in. */
  swT: 1,
  swDe: 0,
  swDeK: 0,
  swCible: 0,

  // Fall: turns and lift in metres of the drawn rider
  /** Fall under way, a record of `chute-jeu.ts`. */
  chute: null as object | null,
  chuteLacet: 0,
  chuteRoulis: 0,
  chuteTangage: 0,
  chuteBoule: 0,
  chuteLift: 0,

  // Tricks
  /** Points of this descent. */
  score: 0,
  /** Best points of any descent. */
  scoreRecord: 0,
  /** Record that stood when this descent began. */
  scoreRecordDebut: 0,

  // Rail
  /** Slide under way. */
  slide: null as EtatSlide | null,
  /** What the rider is turned against his way along the rail, positive to the left. */
  slideVis: 0,
  /** 1 as he leaves a rail to 0 once his nose has turned back to the fall line. */
  slideRealign: 0,
  /** The rail that he has left, which doesn't catch him again until then. */
  slideQuitte: null as RailRec | null,
  /** Seconds on the snow since the last flight. */
  slideCoyote: 99,
  /** Where the sled met the rail, seen from the rail, and what is left of that way, 1 to 0. */
  slideOffX: 0,
  slideOffZ: 0,
  slideOffY: 0,
  slideOffT: 0,
  /** Stance on the rail as shown: 1 nose grind, -1 five-o. */
  grindVis: 0,

  // Snow that carries the sled: seconds for which it still does, its direction and speed in m/s
  avalT: 0,
  avalDX: 0,
  avalDZ: 0,
  avalV: 0,

  /** Strength of the gusts, 0.15 to 1; 0 before the first step. */
  windNow: 0,
  /** Time that the gusts follow. */
  windT: 0,
});

export type SledState = typeof luge;

export const etatLuge: Readonly<SledState> = luge;
/** Does the sled ride on the snow? On a rail it neither flies nor touches any. */
export const surNeige = (): boolean => !luge.airborne && !luge.slide;
/** The same record, for `ride/`, the author's tools and tests. */
export const lugeEcrite = luge;
