// Landforms that a sled jumps from, strung along the four axes: rollers, tabletops and hips. A
// seeded draw places them, so that every run and every bake has the same mountain.

import { lerpv } from '../../commun/calcul';
import { creeTirage, ssm } from '../hauteurs/noise';
import { onCouloirWall } from './bandes-axes';
import { inForestBand, mToAng, POST_AXES, POST_FOOT } from './versants';

export const ENABLE_FEATURES = true;

/** Background rollers of the recipe: height and cell in metres, warp and skew in cells. */
export const ROLLER_AMP = 2.75;
export const ROLLER_FREQ = 38;
export const ROLLER_WARP = 0.25;
export const LIP_SKEW = 0.12;

const DEMI_M = 2500;
/** Fall of the mountain's cone, metres per metre. */
export const PENTE_CONE = 700 / ((1 - 0.006) * DEMI_M);

/** Half-length of the rounded lip between ramp and deck. */
const LIP_ROUND = 1.6;
const FEAT_R0 = 0.12;
const FEAT_R1 = 0.92;
const FEAT_PER_AXIS = 57;
/** Sideways scatter in metres. */
const FEAT_DISP_M = 35;
/** Least distance between a landform's lower end and the arrival. */
const FEAT_STOP_M = 150;
/** The rollers come back over the outer metres of a landform's footprint. */
const MARGE_M = 12;

export const ROULEAU = 0;
export const TABLE = 1;
const HANCHE = 2;

export interface FeatureRecord {
  type: number;
  /** Centre, metres from the summit. */
  cx: number;
  cz: number;
  /** Unit vectors down its own axis and across it. */
  dx: number;
  dz: number;
  lx: number;
  lz: number;
  h: number;
  /** Length scale of a roller. */
  La: number;
  /** Ramp, deck and landing of the others. */
  Lup: number;
  Ltab: number;
  Ldown: number;
  Lat: number;
  reachUp: number;
  reachDn: number;
  reachLat: number;
  r: number;
  ang: number;
  /** Rise per metre that keeps the deck level on the falling cone. */
  tilt: number;
  id: number;
}

export const FEATURES: FeatureRecord[] = [];

type Forme = Pick<FeatureRecord, 'h' | 'La' | 'Lup' | 'Ltab' | 'Ldown' | 'Lat'>;

function dimensions(type: number, sz: number, allonge: number): Forme {
  if (type === ROULEAU) {
    const h = 2.4 + 3.0 * sz;
    return { h, La: 4.2 * h * allonge, Lup: 0, Ltab: 0, Ldown: 0, Lat: 13 + 14 * sz };
  }
  if (type === TABLE) {
    const h = 3.0 + 3.4 * sz;
    return { h, La: 0, Lup: 2.6 * h, Ltab: 1.8 * h, Ldown: 4.2 * h, Lat: 15 + 16 * sz };
  }
  const h = 3.0 + 3.0 * sz;
  return { h, La: 0, Lup: 2.4 * h, Ltab: 1.0 * h, Ldown: 3.6 * h, Lat: 14 + 13 * sz };
}

/** Radius of the disc that a landform keeps for itself. */
function place(f: Forme): number {
  const long = f.La > 0 ? 1.5 * f.La : (f.Lup + f.Ltab + f.Ldown) / 2 + 4;
  return Math.max(1.5 * f.Lat, long);
}

/** Size and length that a landing roller must have. */
interface Impose {
  taille: number;
  allonge: number;
}

/** Adds a landform at this angle and radius if there is room. The order of the draws is fixed. */
function tryPlace(
  liste: FeatureRecord[],
  tire: () => number,
  ang: number,
  r: number,
  impose?: Impose,
): boolean {
  if (r > POST_FOOT || inForestBand(ang, r) || onCouloirWall(ang, r)) return false;
  const R = r * DEMI_M;
  const cx = Math.cos(ang) * R;
  const cz = Math.sin(ang) * R;

  let type = ROULEAU;
  if (!impose && tire() >= 0.4) type = tire() < 0.62 ? TABLE : HANCHE;
  const sz = impose ? impose.taille : tire() ** 0.4;

  let dx = Math.cos(ang);
  let dz = Math.sin(ang);
  let cosPhi = 1;
  if (type === HANCHE) {
    const ecart = 0.49 + 0.3 * tire();
    const phi = tire() < 0.5 ? -ecart : ecart;
    const sinPhi = Math.sin(phi);
    cosPhi = Math.cos(phi);
    [dx, dz] = [dx * cosPhi - dz * sinPhi, dx * sinPhi + dz * cosPhi];
  }

  const f = dimensions(type, sz, impose?.allonge ?? 1);
  const aval = type === ROULEAU ? 1.5 * f.La : f.Ltab + f.Ldown;
  if (R + aval > POST_FOOT * DEMI_M - FEAT_STOP_M) return false;

  const rayon = place(f);
  for (const autre of liste) {
    if (Math.hypot(cx - autre.cx, cz - autre.cz) < rayon + place(autre)) return false;
  }
  liste.push({
    type,
    cx,
    cz,
    dx,
    dz,
    lx: -dz,
    lz: dx,
    ...f,
    reachUp: type === ROULEAU ? 2.6 * f.La : f.Lup + 2,
    reachDn: type === ROULEAU ? 2.6 * f.La : f.Ltab + f.Ldown + 2,
    reachLat: 2.6 * f.Lat,
    r,
    ang,
    tilt: type === ROULEAU ? 0 : PENTE_CONE * cosPhi,
    id: 0,
  });
  return true;
}

/** Tries to put a long landing roller where each big jump comes down. */
function placeReceptions(liste: FeatureRecord[], tire: () => number): void {
  for (const saut of liste.filter((f) => f.type !== ROULEAU && f.h > 4)) {
    const rLand = saut.r + (40 + (saut.h - 3) * 11) / DEMI_M;
    if (rLand >= 0.95) continue;
    for (let essai = 0; essai < 8; essai++) {
      const r = rLand * (0.99 + 0.02 * tire());
      const taille = 0.34 + 0.28 * tire();
      if (tryPlace(liste, tire, saut.ang, r, { taille, allonge: 1.8 })) break;
    }
  }
}

/** Fills `FEATURES`, always with the same landforms. Call it before the first height is read. */
export function genFeatures(): void {
  FEATURES.length = 0;
  if (!ENABLE_FEATURES) return;
  const tire = creeTirage(20260701);
  const liste: FeatureRecord[] = [];
  for (const axe of POST_AXES) {
    for (let k = 0; k < FEAT_PER_AXIS; k++) {
      const rk = lerpv(FEAT_R0, FEAT_R1, k / (FEAT_PER_AXIS - 1));
      for (let essai = 0; essai < 10; essai++) {
        const r = rk * (0.95 + 0.1 * tire());
        const ang = axe + (2 * tire() - 1) * mToAng(FEAT_DISP_M, r);
        if (tryPlace(liste, tire, ang, r)) break;
      }
    }
  }
  placeReceptions(liste, tire);
  liste.sort((a, b) => a.r - b.r);
  liste.forEach((f, i) => {
    f.id = i + 1;
  });
  FEATURES.push(...liste);
}

/** Height of a landform, as a share of its own, `a` metres down its axis from the centre. */
export function featProfile(f: FeatureRecord, a: number): number {
  if (f.type === ROULEAU) {
    const q = a / f.La;
    return Math.exp(-q * q);
  }
  if (a <= -f.Lup || a >= f.Ltab + f.Ldown) return 0;
  const s = f.tilt / f.h;
  const montee = (a + f.Lup) / f.Lup;
  if (a < -LIP_ROUND) return montee * montee;
  const dessus = 1 + s * (a < 0 ? 0 : a > f.Ltab ? f.Ltab : a);
  if (a < LIP_ROUND) {
    const t = ssm((a + LIP_ROUND) / (2 * LIP_ROUND));
    return montee * montee * (1 - t) + dessus * t;
  }
  if (a <= f.Ltab) return dessus;
  return dessus * (1 - ssm((a - f.Ltab) / f.Ldown));
}

/** What the landforms do to a point: metres added, share of the rollers kept. */
export interface FeatureSample {
  h: number;
  mask: number;
}

const echantillon: FeatureSample = { h: 0, mask: 1 };

/** Landforms at a map point. One shared record: read both values before the next call. */
export function featuresField(u: number, v: number): FeatureSample {
  const x = (u - 0.5) * 2 * DEMI_M;
  const z = (v - 0.5) * 2 * DEMI_M;
  let h = 0;
  let mask = 1;
  for (let i = 0; i < FEATURES.length; i++) {
    const f = FEATURES[i];
    const px = x - f.cx;
    const pz = z - f.cz;
    const a = px * f.dx + pz * f.dz;
    if (a < -f.reachUp || a > f.reachDn) continue;
    const t = px * f.lx + pz * f.lz;
    if (t < -f.reachLat || t > f.reachLat) continue;
    h += f.h * featProfile(f, a) * Math.exp(-(t * t) / (f.Lat * f.Lat));
    mask *=
      1 -
      ssm((a + f.reachUp) / MARGE_M) *
        ssm((f.reachDn - a) / MARGE_M) *
        ssm((t + f.reachLat) / MARGE_M) *
        ssm((f.reachLat - t) / MARGE_M);
  }
  echantillon.h = h;
  echantillon.mask = mask;
  return echantillon;
}

/** Metres that the landforms add at a map point; above 0.5 one stands on a jump. */
export function featuresAt(u: number, v: number): number {
  return featuresField(u, v).h;
}
