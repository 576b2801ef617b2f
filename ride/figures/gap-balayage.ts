// Watches what a flight passes over. It asks what hits ask, of the same obstacles: is the sled over
// this one, and above its top? So nothing is both hit and cleared.
import { clampv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { etatLuge } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { hU } from '../../terrain/hauteurs/elevation';
import { genre } from '../../terrain/objets/genres';
import { hauteurReliefU } from '../appuis/sol-jouable';
import { auDessus, hObstacle } from '../chocs/collision';
import {
  aPortee,
  cleRang,
  edGrid,
  edPortee,
  OB_CELL,
  OBSTACLES,
  obGrid,
  obPortee,
} from '../chocs/obstacles';
import { OLLIE_H_MAX } from '../vol/ollie-reglages';
import { reglages as reglagesChaine } from './chaine-tricks';
import { cleObjet, etatGap, gapVus, reglages } from './gap-jeu';
import {
  type Franchi,
  gapBigAir,
  gapCleObstacle,
  gapCompte,
  gapDansEmprise,
  gapDansRail,
  gapFranchissementTechnique,
  gapGroupesFilets,
  gapMarge,
  gapMesure,
  gapPierreAvalanche,
  gapPierrePresSegment,
  gapTroncContact,
  type Pierre,
  type VuePierre,
} from './gap-obstacle';
import { RAILS, railDessus } from './rails';
import { GAP_MAX_M } from './tricks';

/** A longer step is no flight: the sled was moved. */
const PAS_MAX_M = 5;
/** Distance between two looks: no obstacle is thinner. */
const REGARD_M = 0.4;
const REGARDS_MAX = 12;
/** What hardly shows is no obstacle. */
const ENTERRE_M = 0.1;
/** Stones that fly higher than this touch nothing, and can't be cleared. */
const PIERRE_VOL_M = 2;

/** A stone of the avalanche under way. */
export interface PierreAvalanche extends Pierre {
  /** Seconds since the avalanche began, and until the stone is let go. */
  t: number;
  delai: number;
  /** Height above its ground in metres, now and at the start of the image. */
  hb: number;
  imageH?: number;
}

export interface ContexteGap {
  avalanchePierresObstacles(): readonly PierreAvalanche[];
}

let contexte: ContexteGap | undefined;

export function gapInstalle(c: ContexteGap): void {
  contexte = c;
}

/** Each step, after the hits of this step and before the sled's new place counts. */
export function gapMaj(): void {
  const { airborne, started, volGache, rx, rz, ry, prevU, prevV } = etatLuge;
  const actif = reglages.ENABLE_GAP_BONUS && reglagesChaine.ENABLE_TRICK_SCORE;
  if (!actif || !airborne || !started || volGache || etatGap.gapBigAir || !obGrid) return;
  const alt = hauteurReliefU(rx, rz, ry);
  const du = rx - prevU;
  const dv = rz - prevV;
  const metres = Math.hypot(du, dv) * worldMeters;
  if (alt <= 0 || metres > PAS_MAX_M) return;
  pierresProches();
  const n = clampv(Math.ceil(metres / REGARD_M), 1, REGARDS_MAX);
  for (let i = 1; i <= n && !etatGap.gapBigAir; i++) {
    regarde(prevU + (i / n) * du, prevV + (i / n) * dv, alt);
  }
}

type Regard = (rangs: readonly number[], u: number, v: number, alt: number) => void;

/** Looks into the cells of `grille` from which something reaches u, v. */
function autour(
  grille: typeof obGrid,
  portee: number,
  u: number,
  v: number,
  alt: number,
  regard: Regard,
): void {
  if (!grille) return;
  const i = Math.floor((u + portee) / OB_CELL);
  const j = Math.floor((v + portee) / OB_CELL);
  for (let a = Math.floor((u - portee) / OB_CELL); a <= i; a++) {
    for (let b = Math.floor((v - portee) / OB_CELL); b <= j; b++) {
      const rangs = grille.get(cleRang(a, b));
      if (rangs) regard(rangs, u, v, alt);
    }
  }
}

function regarde(u: number, v: number, alt: number): void {
  autour(obGrid, obPortee, u, v, alt, regardeCercles);
  autour(edGrid, edPortee, u, v, alt, regardePoses);
  for (const p of pierres) {
    const dedans = distance2(u, v, p) < p.rad ** 2;
    if (dedans && !gapVus.has(p.pierre)) gapEssaie(p, p.pierre, alt, u, v);
  }
  regardeRails(u, v, alt);
}

function distance2(u: number, v: number, o: { u: number; v: number }): number {
  return ((u - o.u) * worldMeters) ** 2 + ((v - o.v) * worldMeters) ** 2;
}

function regardeCercles(rangs: readonly number[], u: number, v: number, alt: number): void {
  for (let k = 0; k < rangs.length; k++) {
    const o = OBSTACLES[rangs[k]];
    // Nearly all of them are trees.
    if (o.tree) continue;
    const dedans = o.tronc
      ? gapTroncContact(u, v, o.tronc, worldMeters) !== null
      : distance2(u, v, o) < o.rad ** 2;
    if (!dedans) continue;
    const cle = _gapCle(o, rangs[k]);
    if (!gapVus.has(cle)) gapEssaie(o, cle, alt, u, v);
  }
}

/** Only what stands full and solid can be cleared among placed objects. */
function franchissable({ type, box }: recObjet): boolean {
  const { rail, filet, solide } = genre(type);
  if (rail || (filet && !reglages.ENABLE_GAP_FILETS)) return false;
  return type === 'rock' || ((filet || solide) === true && !!box);
}

function regardePoses(rangs: readonly number[], u: number, v: number, alt: number): void {
  for (let k = 0; k < rangs.length; k++) {
    const rec = editObjects[rangs[k]];
    if (!rec) continue;
    const du = (u - rec.u) * worldMeters;
    const dv = (v - rec.v) * worldMeters;
    if (!aPortee(rangs[k], du, dv) || !franchissable(rec) || !gapDansEmprise(du, dv, rec)) continue;
    const cle = _gapCle(rec, cleObjet(rangs[k]));
    if (!gapVus.has(cle)) gapEssaie(rec, cle, alt, u, v);
  }
}

function regardeRails(u: number, v: number, alt: number): void {
  for (let k = 0; k < RAILS.length; k++) {
    const R = RAILS[k];
    const du = (u - R.u) * worldMeters;
    const dv = (v - R.v) * worldMeters;
    if (du * du + dv * dv > (R.demiLong + R.demiLargeur) ** 2) continue;
    // Its true width, not the one in which it catches the sled.
    if (!gapDansRail(du, dv, R, R.demiLargeur) || gapVus.has(R)) continue;
    const dessus = railDessus(R, u, v);
    const h = dessus === null ? R.haut : Math.max(0.1, dessus - hU(u, v));
    gapEssaie({ rad: R.demiLargeur, h }, R, alt, u, v);
  }
}

/** Stones of this step's way. */
const pierres: VuePierre[] = [];

function pierresProches(): void {
  pierres.length = 0;
  if (!reglages.ENABLE_GAP_PIERRES || !drapeaux.ENABLE_AVALANCHE || !contexte) return;
  const { rx, rz, prevU, prevV } = etatLuge;
  const [u0, u1] = rx < prevU ? [rx, prevU] : [prevU, rx];
  const [v0, v1] = rz < prevV ? [rz, prevV] : [prevV, rz];
  for (const b of contexte.avalanchePierresObstacles()) {
    const enVol = b.hb > PIERRE_VOL_M && (b.imageH ?? b.hb) > PIERRE_VOL_M;
    if (b.t < b.delai || enVol) continue;
    if (!gapPierrePresSegment(b, worldMeters, u0, u1, v0, v1)) continue;
    const vue = gapPierreAvalanche(b, worldMeters, hU);
    if (vue) pierres.push(vue);
  }
}

/** The sled is over `o` at u, v, `alt` metres up. Has it jumped it, and does that pay? */
export function gapEssaie(
  o: Omit<Franchi, 'u' | 'v'> & Parameters<typeof hObstacle>[0],
  cle: unknown,
  alt: number,
  u: number,
  v: number,
): void {
  const g = etatGap;
  if (g.gapBigAir || !gapCompte(o) || !auDessus(o, alt, u, v)) return;
  const sommet = hObstacle(o, u, v);
  if (!(sommet > ENTERRE_M)) return;
  gapVus.add(cle);
  if (reglages.ENABLE_GAP_TECHNIQUE) {
    const { son = '?' } = o;
    g.gapEnjambes++;
    if (gapBigAir(g.gapEnjambes)) {
      g.gapBigAir = true;
      g.gapM = 0;
      g.gapN = 0;
      g.gapPourquoi.requalifie = { enjambes: g.gapEnjambes, son, alt_alors: alt };
      return;
    }
    const marge = gapMarge(OLLIE_H_MAX);
    if (!gapFranchissementTechnique(alt, sommet, marge)) {
      g.gapPourquoi.trop_haut = { ecart_m: alt - sommet, marge_m: marge, son };
      return;
    }
  }
  g.gapN++;
  g.gapEffet = { u, v, sommet };
  g.gapM += gapMesure(o, sommet, GAP_MAX_M);
}

type Barriere = Parameters<typeof gapGroupesFilets>[0][number];
/** Barrier of each net and hedge; made when the first one is met. */
let _gapFilets = new Map<Barriere, Barriere>();

/** Key of an obstacle: all parts of one share it. */
function _gapCle(o: Barriere & Franchi, repli: unknown): unknown {
  const barriere = o.haie || o.filet || (o.type && genre(o.type).filet);
  if (!reglages.ENABLE_GAP_FILETS || !barriere) return gapCleObstacle(o, repli);
  if (!_gapFilets.has(o)) {
    const semes = OBSTACLES.filter((p) => p.haie || p.filet);
    const poses = editObjects.filter((p) => genre(p.type).filet);
    _gapFilets = gapGroupesFilets<Barriere>([...semes, ...poses], worldMeters);
  }
  return _gapFilets.get(o) ?? repli;
}
