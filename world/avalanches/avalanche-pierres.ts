// Eight stones come down with each avalanche and pass the rider who set it off. They lie where
// they stop, and are in his way until the next start.
import { Quaternion, type Scene, Vector3 } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { DUREE_S, type PointPrevu } from '../../ride/glisse/glisse-prevision';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import type { BlocAvalanche } from './avalanche-blocs';
import type { CorpsAvalanche } from './avalanche-ecoulement';
import { VOLUME } from './avalanche-volume';
import {
  type Passage,
  type PierreVisee,
  type PlanDepassement,
  planDepassement,
  retardeDepassement,
  viseDepassement,
} from './pierre-depassement';
import {
  contactPierre,
  creeTerrain,
  pasPierre,
  RAYON,
  spinPierre,
  terrainPierre,
} from './pierre-roulante';
import {
  dessinePierres,
  FORMES,
  PIERRES_MAX,
  type PierreVue,
  pierresDessinInstalle,
  supportPierre,
} from './pierres-dessin';
import { marquePierre, marquesRaz } from './pierres-traces';

export const PIERRES = {
  ACTIF: true,
  /** Length of their steps in seconds. */
  PAS: 1 / 120,
  /** They pass the rider. Off, two of them cross his way by chance of where they lay. */
  DEPASSEMENT: true,
  /** They roll and fly. Off, they flow like the snow. */
  PHYSIQUE: true,
  /** They are round, and drop out of the slab. Off, they are rough and start on the ground. */
  BALLES: true,
};

/** Sizes in metres, and the blocks from which they start, as shares of the slab's. */
const TAILLES = [1.15, 0.75, 1.6, 2.7, 1.35, 0.9, 2, 1.05];
const EMPLACEMENTS = [0.055, 0.13, 0.29, 0.39, 0.55, 0.69, 0.83, 0.95];
/** A stone that flies higher than this touches nobody. */
const VOL_M = 2;
/** Height under which a stone leaves a furrow. */
const RAS_M = 0.025;
/** Images over which the forecast of the rider's way is spread. */
const PARTS = 4;
/** Room that the sled takes around its middle. */
const LUGE_M = 0.65;

export interface PierreAvalanche extends PierreVisee, PierreVue, CorpsAvalanche {
  /** Index of the corridor that let it go. */
  zone: number;
  /** Age in seconds, and that at which it came to rest. */
  t: number;
  arret: number;
  /** What must still be worked out before it starts. */
  depart: Depart | null;
  dernier: { x: number; z: number } | null;
  /** Where it was in the last image. */
  imageX: number;
  imageZ: number;
  imageH: number;
  /** It touched the rider in the last image. */
  contactLuge: boolean;
  /** For authors: metres on its way, turns, and how often it hit the snow. */
  roule: number;
  tours: number;
  bonds: number;
}

/** Stones that are to pass whoever set their avalanche off, the first to leave first. */
interface Depart {
  passage: Passage;
  /** His way, as far as it is known. */
  prevision: PointPrevu[];
  plan: PlanDepassement | null;
  pierres: PierreAvalanche[];
}

/** The rider as the stones meet him. */
export interface JoueurAvalanche extends Passage {
  auSol: boolean;
  actif: boolean;
}

/** Another way for them to come down. */
export interface AllurePierres {
  /** Chooses other blocks from which they start than `sources`. */
  choisit(blocs: readonly BlocAvalanche[], sources: number[], passage?: Passage): void;
  /** Sets them on their way, each from its block. */
  lance(neuves: PierreAvalanche[], sources: BlocAvalanche[], passage?: Passage): void;
  /** One step; true when the stone struck the ground. */
  pas(b: PierreAvalanche, dt: number): boolean;
}

let allure: AllurePierres | null = null;

export function pierresAllure(a: AllurePierres | null): void {
  allure = a;
}

const pierres: PierreAvalanche[] = [];
const visibles: PierreAvalanche[] = [];
const departs: Depart[] = [];
/** Time not played yet. */
let reste = 0;
/** How often a stone has hit the rider, for authors. */
export let chocsPierres = 0;
/** All lie still, and are drawn so. */
let calme = false;
const avant = { x: 0, z: 0, v: 0, la: false };

/** The live list: stones are obstacles that a flight can clear. */
export const avalanchePierresObstacles = (): readonly PierreAvalanche[] => pierres;

const sol = creeTerrain();

function creePierre(b: BlocAvalanche, rang: number, zone: number): PierreAvalanche {
  const taille = TAILLES[rang];
  const { x, z, dx, dz, v, delai } = b;
  const hb = PIERRES.PHYSIQUE && PIERRES.BALLES ? VOLUME.HAUTEUR : 0;
  const pierre: PierreAvalanche = {
    x,
    y: 0,
    z,
    dx,
    dz,
    v,
    delai,
    rupture: delai,
    taille,
    zone,
    rang,
    vx: dx * v,
    vy: 0,
    vz: dz * v,
    wx: 0,
    wy: 0,
    wz: 0,
    k: rang % FORMES,
    q: new Quaternion(),
    vol: hb > 0,
    altitude: 0,
    hb,
    repos: false,
    t: 0,
    arret: 0,
    depart: null,
    dernier: null,
    imageX: x,
    imageZ: z,
    imageH: 0,
    contactLuge: false,
    roule: 0,
    tours: 0,
    bonds: 0,
  };
  terrainPierre(hDessine, worldMeters, x, z, RAYON * taille, sol);
  pierre.altitude = sol.y + hb;
  spinPierre(pierre, sol);
  return pierre;
}

let prevoit: (passage: Passage, duree: number) => PointPrevu[];

/** Once. `prevision` tells where a sled that comes like this will glide in the next seconds. */
export function pierresInstalle(scene: Scene, prevision: typeof prevoit): void {
  prevoit = prevision;
  pierresDessinInstalle(scene);
}

/** Lets the stones of a corridor go from among its blocks. They will pass whoever came by. */
export function pierresDeclenche(
  blocs: readonly BlocAvalanche[],
  zone: number,
  passage?: Passage,
): void {
  if (!PIERRES.ACTIF || !blocs.length || pierres.some((b) => b.zone === zone)) return;
  const sources = EMPLACEMENTS.map((part) =>
    Math.min(blocs.length - 1, Math.floor(part * blocs.length)),
  );
  allure?.choisit(blocs, sources, passage);
  const neuves = sources
    .slice(0, PIERRES_MAX - pierres.length)
    .map((k, rang) => creePierre(blocs[k], rang, zone));
  pierres.push(...neuves);
  if (allure) {
    const leurs = neuves.map((_, rang) => blocs[sources[rang]]);
    allure.lance(neuves, leurs, passage);
  } else if (passage && passage.v > 1 && neuves.length) {
    // Nobody is met who hardly moves.
    const depart = { passage, prevision: [], plan: null, pierres: neuves };
    for (const b of neuves) {
      b.depart = depart;
      // Known a few images after the break: none starts before the rider has passed it.
      b.delai = Number.POSITIVE_INFINITY;
    }
    departs.push(depart);
  }
  calme = false;
}

/**
 * Works out one thing: a part of the rider's way, or one try at how a stone must start. Each takes
 * a third of a millisecond, so an image does one of them.
 */
function prepare(d: Depart): void {
  if (d.plan) {
    const [b] = d.pierres;
    if (!viseDepassement(d.plan, b, hDessine, worldMeters)) return;
    b.depart = null;
    d.pierres.shift();
    if (!d.pierres.length) departs.splice(departs.indexOf(d), 1);
    return;
  }
  const la = d.prevision.pop() ?? { t: 0, ...d.passage };
  const suite = prevoit({ ...d.passage, x: la.x, z: la.z, v: la.v }, DUREE_S / PARTS);
  for (const p of suite) d.prevision.push({ ...p, t: la.t + p.t });
  if (la.t + 1.5 * (DUREE_S / PARTS) < DUREE_S) return;
  d.plan = planDepassement(d.passage, hDessine, worldMeters, d.prevision);
  for (const b of d.pierres) retardeDepassement(d.plan, b);
  d.pierres.sort((a, b) => a.delai - b.delai);
}

const _axe = new Vector3();
const _tour = new Quaternion();

function avance(b: PierreAvalanche, dt: number): void {
  b.t += dt;
  if (b.t < b.delai || b.arret) return;
  while (b.depart) prepare(b.depart);
  const choc = allure ? allure.pas(b, dt) : pasPierre(hDessine, worldMeters, b, dt);
  const w = Math.hypot(b.wx, b.wy, b.wz);
  b.roule += b.v * dt;
  b.tours += (w * dt) / (2 * Math.PI);
  if (choc) b.bonds++;
  if (w > 1e-6) {
    _axe.set(b.wx / w, b.wy / w, b.wz / w);
    b.q.premultiply(_tour.setFromAxisAngle(_axe, w * dt)).normalize();
  }
  if (choc) marquePierre(b, true);
  else if (!b.vol && b.hb < RAS_M) marquePierre(b, false);
  else b.dernier = null;
  if (!b.repos) return;
  b.arret = b.t;
  b.v = b.vx = b.vy = b.vz = b.hb = 0;
}

/** Each image: moves the stones; answers the fastest that has just hit the rider. */
export function pierresVivent(dt: number, joueur: JoueurAvalanche): PierreAvalanche | null {
  if (!pierres.length) return null;
  // The image in which the slab breaks has enough to do.
  if (departs[0]?.pierres[0].t) prepare(departs[0]);
  for (const b of pierres) {
    b.imageX = b.x;
    b.imageZ = b.z;
    b.imageH = b.hb;
  }
  reste += dt;
  for (; reste + 1e-9 >= PIERRES.PAS; reste -= PIERRES.PAS) {
    for (const b of pierres) avance(b, PIERRES.PAS);
  }
  dessine(joueur);
  return dt > 0 ? touche(dt, joueur) : null;
}

function dessine({ x, z }: JoueurAvalanche): void {
  const immobiles = pierres.every((b) => b.arret);
  visibles.length = 0;
  for (const b of pierres) {
    if (b.t < b.delai) continue;
    visibles.push(b);
    if (!calme) b.y = supportPierre(b) + b.hb;
  }
  calme = immobiles;
  dessinePierres(visibles, reste, x, z);
}

function touche(dt: number, j: JoueurAvalanche): PierreAvalanche | null {
  let choc: PierreAvalanche | null = null;
  const saut = Math.max(3, 2 * (j.v + avant.v) * dt);
  const suivi = avant.la && Math.hypot(j.x - avant.x, j.z - avant.z) < saut;
  const jx = suivi ? avant.x : j.x;
  const jz = suivi ? avant.z : j.z;
  for (const b of pierres) {
    const passe = b.t < b.delai || (b.hb > VOL_M && b.imageH > VOL_M);
    if (passe || !j.auSol || !j.actif) {
      b.contactLuge = false;
      continue;
    }
    const rayon = 0.45 * b.taille + LUGE_M;
    const la = contactPierre(b.imageX - jx, b.imageZ - jz, b.x - j.x, b.z - j.z, rayon);
    const neuf = la && !b.contactLuge && Math.max(j.v, b.v) > 1;
    if (neuf && !(choc && choc.v >= b.v)) choc = b;
    b.contactLuge = Math.hypot(b.x - j.x, b.z - j.z) < rayon;
  }
  avant.x = j.x;
  avant.z = j.z;
  avant.v = j.v;
  avant.la = true;
  if (choc) chocsPierres++;
  return choc;
}

/** No stone and no mark is left. */
export function pierresRaz(): void {
  pierres.length = visibles.length = departs.length = reste = chocsPierres = 0;
  avant.la = calme = false;
  marquesRaz();
  dessinePierres(visibles, 0, 0, 0);
}
