// Dust that avalanches lift: a cloud that trails behind the dense snow and spreads. It has an engine
// of its own, and takes so much of the screen that the game goes without: it loads with the first
// rate above 0.

import { arrondi } from '../../commun/calcul';
import { creeSuite, hasardDans } from '../../commun/hasard';
import { muet } from '../../commun/muet';
import { G3 } from '../../effects/gerbe/gerbe-reglages';
import { GerbeV3, relaie, type Souffle } from '../../effects/gerbe/gerbe-v3';
import { modelePanacheForce } from '../../effects/gerbe/panache-modele';
import { dirLumiere } from '../../render/ciel/lumiere-nuit';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { avalancheBlocs, type BlocAvalanche, COLS, RANGS } from '../avalanches/avalanche-blocs';
import { type Rebondissant, rebondBloc } from '../avalanches/avalanche-contact';
import { COULOIRS } from '../avalanches/avalanche-couloirs';
import { avalanchePierresObstacles, type JoueurAvalanche } from '../avalanches/avalanche-pierres';
import { AVAL } from '../avalanches/avalanche-reglages';
import { avalancheAnnexe, lointains } from '../avalanches/avalanches';
import { plaquePour } from '../avalanches/plaques-fragiles';
import { neigeVue } from '../neige/neige-vue';
import {
  cartesPoudreVit,
  POUDRE_AVALANCHE,
  prepareCartesPoudre,
  type SoufflePlaque,
  sillagesPoudreVit,
  soufflePlaque,
  souffleSillagesPierres,
} from './avalanche-poudre';

/** Speed in m/s under which snow doesn't smoke. */
const V_MIN = 1.5;
/** Most puffs that a block gives in an image, and that it may still owe. */
const BOUFFEES_MAX = 3;
/** Share of a block's size at which its middle lies over the snow. */
const ASSISE = 0.45;
/** Dust in the moonlight is this much brighter than snow that lies; many puffs show behind one another. */
const ECLAT = 2.8;

/** What the cloud knows of a block. Nobody sees blocks hop, but the dust starts from where they are. */
interface Poudreux extends SoufflePlaque, Rebondissant {
  /** It lies on a slab. */
  plaque: boolean;
  loin: boolean;
  /** Share of a puff that it owes. */
  nuA: number;
  /** It has begun to move. */
  rompu: boolean;
}

const poudreux = new WeakMap<BlocAvalanche, Poudreux>();
/** The cloud's own engine, and the one that has its dust. */
let propre: GerbeV3 | null = null;
let nuage: GerbeV3 | null = null;
/** Waits for the cloud. */
let suiveur: ((propre: GerbeV3) => void) | null = null;
let tour = 0;
let teintePosee = false;

const bouffee: Required<Omit<Souffle, 'gy' | 'dg'>> = {
  x: 0,
  y: 0,
  z: 0,
  vx: 0,
  vy: 0,
  vz: 0,
  vie: 0,
  taille: 0,
  sol: 0,
  dens: 1,
  rnd: Math.random,
};

/** One puff around a block. */
function _souffleAutour(g: GerbeV3, b: BlocAvalanche, p: Poudreux, force = 1): void {
  if (p.plaque) {
    soufflePlaque(g, b, p, force);
    return;
  }
  const { R } = p;
  const o = bouffee;
  const angle = 2 * Math.PI * R();
  const rayon = Math.sqrt(R()) * b.taille * AVAL.NU_ETAL;
  const emport = b.v * AVAL.NU_EMPORT * (0.55 + 0.6 * R());
  const cote = b.v * (R() - 0.5) * 2 * AVAL.NU_LARGE;
  const elan = 0.45 + 0.55 * Math.min(2, b.v / AVAL.NU_VREF);
  o.vy = AVAL.NU_MONTE * (0.35 + 0.9 * R()) * elan;
  const haut = b.taille * AVAL.NU_HAUT * (0.2 + 0.9 * R());
  o.vie = hasardDans(AVAL.NU_VIE, R) * (p.loin ? AVAL.NU_VIE_L : 1);
  o.taille = hasardDans(AVAL.NU_TAILLE, R) * (p.loin ? AVAL.NU_ECH_L : 1);
  o.dens = force * (p.loin ? AVAL.NU_DENS_L : 1);
  o.x = b.x + Math.cos(angle) * rayon;
  o.z = b.z + Math.sin(angle) * rayon;
  o.sol = hDessineXZ(b.x, b.z);
  o.y = o.sol + ASSISE * b.taille + p.hb + haut;
  o.vx = b.dx * emport - b.dz * cote;
  o.vz = b.dz * emport + b.dx * cote;
  o.rnd = R;
  g.souffle(o);
}

/** Dust that nobody would see isn't thrown up. */
function _pres(b: BlocAvalanche, loin: boolean, j: { x: number; z: number }): boolean {
  const portee = loin ? AVAL.NU_LOIN_L : AVAL.NU_LOIN;
  return (b.x - j.x) ** 2 + (b.z - j.z) ** 2 < portee * portee;
}

/** Marks the blocks of a corridor; what no slab holds smokes at once along its break. */
function lache(i: number, blocs: readonly BlocAvalanche[]): void {
  const loin = lointains.has(i);
  const plaque = loin ? null : plaquePour(i);
  const { graine } = COULOIRS[i];
  blocs.forEach((b, k) => {
    poudreux.set(b, {
      // Reduced first: the product of two large integers would be rounded.
      R: creeSuite(0x51ed + Math.imul(graine, 7919) + Math.imul(k, 104729)),
      s: (2 * (k % COLS)) / (COLS - 1) - 1,
      t: (2 * Math.floor(k / COLS)) / (RANGS - 1) - 1,
      pas: plaque ? Math.sqrt((4 * plaque.a * plaque.b) / (COLS * RANGS)) : 0,
      graine,
      plaque: !!plaque,
      loin,
      nuA: 0,
      rompu: false,
      hb: 0,
      vy: 0,
      v: 0,
    });
  });
  if (plaque || !nuage || !(AVAL.NU_TAUX > 0)) return;
  for (let j = 0; j < AVAL.NU_RUPT; j++) {
    const b = blocs[(7 * j) % blocs.length];
    _souffleAutour(nuage, b, poudreux.get(b)!, 0.85);
  }
}

function fume(g: GerbeV3, b: BlocAvalanche, dt: number, j: JoueurAvalanche): void {
  const p = poudreux.get(b);
  if (!p || b.t < b.delai || b.arret > 0) return;
  if (!p.plaque) {
    p.v = b.v;
    rebondBloc(p, dt, AVAL.G, AVAL.REBOND, AVAL.REBOND_SOL, AVAL.REBOND_MIN);
  }
  const part = !p.rompu;
  p.rompu = true;
  if (!(AVAL.NU_TAUX > 0) || !_pres(b, p.loin, j)) return;
  if (part && p.plaque) _souffleAutour(g, b, p, 0.7);
  if (b.v <= V_MIN) return;
  const section = p.plaque ? POUDRE_AVALANCHE.SECTION : b.taille / AVAL.T_MED;
  const taux = AVAL.NU_TAUX * (p.loin ? AVAL.NU_PART_L : 1);
  p.nuA += taux * (b.v / AVAL.NU_VREF) * section * section * dt;
  for (let n = 0; n < BOUFFEES_MAX && p.nuA >= 1; n++) {
    p.nuA--;
    _souffleAutour(g, b, p);
  }
  p.nuA = Math.min(p.nuA, BOUFFEES_MAX);
}

/** Each image: puffs outlive the snow that threw them up by seconds. */
function vit(dt: number, j: JoueurAvalanche): void {
  if (!nuage) return;
  for (const b of avalancheBlocs()) fume(nuage, b, dt, j);
  if (tour++ % 30 === 0) {
    nuage.setColor(neigeVue(1).multiplyScalar(ECLAT));
    nuage.setMoon(dirLumiere());
    teintePosee = true;
  }
  nuage.setModeling(modelePanacheForce());
  nuage.update(dt);
  const pierres = avalanchePierresObstacles();
  if (AVAL.NU_TAUX > 0) souffleSillagesPierres(nuage, pierres, dt, j);
  sillagesPoudreVit(nuage, pierres, j);
  // An engine on trial has no points.
  cartesPoudreVit(nuage, AVAL.POUDRE_CARTES || nuage !== propre);
}

/** Makes the cloud, once. It rises from the next avalanche on. */
export function nuageInstalle(): void {
  if (nuage) return;
  try {
    nuage = propre = new GerbeV3({
      max: AVAL.NU_MAX,
      opacity: G3.OP * AVAL.NU_OP,
      // Behind the rider's spray.
      renderOrder: 2,
      eclairee: true,
    });
    nuage.points.name = "nuage d'avalanche";
    prepareCartesPoudre(nuage);
    avalancheAnnexe({ lache, vit, raz: () => nuage?.reset() });
    suiveur?.(propre);
  } catch (e) {
    muet(e, 'avalanches:nuage');
  }
}

/** Calls back with the cloud's own engine: now, or when somebody makes it. */
export function nuageSuivi(suit: (propre: GerbeV3) => void): void {
  suiveur = suit;
  if (propre) suit(propre);
}

/** Hands the dust to an engine on trial, or back to the cloud's own. */
export function nuageConfie(essai: GerbeV3 | null): void {
  if (!nuage || !propre) return;
  const avant = nuage;
  nuage = relaie(avant, essai ?? propre);
  cartesPoudreVit(avant, false);
}

export interface ReglageNuage {
  /** Puffs a second from each block at 18 m/s; 0 and nothing smokes. */
  taux?: number;
  /** Mean size in metres and life in seconds. */
  taille?: number;
  vie?: number;
  /** Upward speed in m/s, spread in sizes of a block, metres from the rider beyond which none rises. */
  monte?: number;
  etal?: number;
  loin?: number;
}

/** Settings to try; the first rate above 0 makes the cloud. Answers what holds. */
export function nuageRegle(o: ReglageNuage = {}) {
  const donne = (v: unknown, min: number): v is number => {
    return typeof v === 'number' && Number.isFinite(v) && v >= min;
  };
  if (donne(o.taux, Number.NEGATIVE_INFINITY)) AVAL.NU_TAUX = Math.max(0, o.taux);
  if (donne(o.taille, 0)) {
    const t = Math.max(0.5, o.taille);
    AVAL.NU_TAILLE = [0.62 * t, 1.35 * t];
  }
  if (donne(o.vie, 0)) {
    const v = Math.max(0.5, o.vie);
    AVAL.NU_VIE = [0.72 * v, 1.28 * v];
  }
  if (donne(o.monte, 0)) AVAL.NU_MONTE = o.monte;
  if (donne(o.etal, 0)) AVAL.NU_ETAL = o.etal;
  if (donne(o.loin, 0)) AVAL.NU_LOIN = o.loin;
  if (AVAL.NU_TAUX > 0) nuageInstalle();
  return {
    taux: AVAL.NU_TAUX,
    taille_m: AVAL.NU_TAILLE,
    vie_s: AVAL.NU_VIE,
    monte: AVAL.NU_MONTE,
    etal: AVAL.NU_ETAL,
    loin_m: AVAL.NU_LOIN,
    vu: avalancheNuage(),
  };
}

const etendue = (v: readonly number[]): number => (v.length ? Math.max(...v) - Math.min(...v) : 0);
const moyenne = (v: readonly number[]): number =>
  v.length ? v.reduce((s, x) => s + x, 0) / v.length : 0;

/** For authors: how much dust there is, how far it spreads, and how the blocks hop below it. */
export function avalancheNuage() {
  if (!nuage) return { installe: false as const, vivants: 0, taux: AVAL.NU_TAUX };
  const { age, life, pos, siz, alp, max } = nuage;
  const vivants = Array.from({ length: max }, (_, i) => i).filter((i) => age[i] < life[i]);
  const axe = (k: number): number[] => vivants.map((i) => pos[3 * i + k]);
  const blocs = avalancheBlocs();
  const roulent = blocs.filter((b) => !b.arret);
  const sauts = blocs.map((b) => poudreux.get(b)?.hb ?? 0);
  const emprise = Math.max(etendue(axe(0)), etendue(axe(2)));
  const emprise_blocs = Math.max(etendue(blocs.map((b) => b.x)), etendue(blocs.map((b) => b.z)));
  return {
    installe: true as const,
    vivants: vivants.length,
    vivier: max,
    blocs_roulent: roulent.length,
    vitesse_moy_ms: arrondi(moyenne(roulent.map((b) => b.v)), 1),
    rebond_en_l_air: sauts.filter((h) => h > 0.02).length,
    rebond_moy_cm: Math.round(100 * moyenne(sauts)),
    rebond_max_cm: Math.round(100 * Math.max(0, ...sauts)),
    diametre_moyen_m: arrondi(moyenne(vivants.map((i) => siz[i])) / G3.M_TO_SIZE, 2),
    emprise_nuage_m: arrondi(emprise, 1),
    emprise_blocs_m: arrondi(emprise_blocs, 1),
    couvre: emprise_blocs > 1 ? arrondi(emprise / emprise_blocs, 2) : 0,
    hauteur_m: arrondi(etendue(axe(1)), 1),
    opacite_max: arrondi(Math.max(0, ...vivants.map((i) => alp[i])), 3),
    taux: AVAL.NU_TAUX,
    teinte_posee: teintePosee,
  };
}
