// The flowing snow that one sees: domes that heave where the blocks are. Each leans on four blocks
// and adds no motion of its own, so that what one sees is what hits.
import {
  Color,
  DynamicDrawUsage,
  Float32BufferAttribute,
  InstancedBufferAttribute,
  InstancedMesh,
  MeshStandardMaterial,
  type Scene,
  SphereGeometry,
} from 'three';
import { clampv, lerpv, smooth } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { applyMoonSheen, neigeObjMin, TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { applyOmbreSol, horizonLune } from '../../render/ombres/horizon-lune';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { otGreffe } from '../../render/ombres-cuites/ombres-tuiles';
import { partLune } from '../../terrain/dessin/couleur-sol';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { neigeLustre, neigeRugosite, neigeSuit, POUDREUSE } from '../../terrain/neige/neige';
import { applyPresLoin } from '../neige/neige-creux';
import { type BlocAvalanche, COLS, RANGS } from './avalanche-blocs';
import { AVAL } from './avalanche-reglages';
import { bordPlaque, craquelure, type FormePlaque } from './plaque-forme';

/** Domes across a slab and down it. */
const COTE = 16;
const DOMES = COTE * COTE;
/** Slabs that can flow at once: the pool holds the blocks of no more. */
export const VAGUES_MAX = 4;

export const VOLUME = {
  /** Height of the snout in metres; stones drop from here too. */
  HAUTEUR: 1.25,
  /** Half the width of the widest crack in metres. */
  FISSURE: 0.08,
  /** Share of their size that domes keep beside the rider, and metres until they stand whole. */
  SILLAGE: 0.35,
  SILLAGE_M: 6,
  /** Share of its colour that the snow gives back as light: torn up, it is brighter than the rest. */
  EMISSIF: 0.05,
};

/** Half a dome's width and length as shares of its cell: heaps, no floes. */
const LARGE = 0.48;
const LONG = 0.33;
const HAUT = 1.6;
/** Most by which a heap grows where the flow has drawn its blocks apart: no gaps open between them. */
const ETIRE_MAX = 2.2;
/** Share by which heaps spread as they flow, and the ages between which they do: they close up. */
const ETALE = 0.85;
const ETALE_S = [1.2, 3.5] as const;
/** Metres between two readings of the ground: the domes must not tip over each fold. */
const PENTE_M = 3;
/** Seconds in which a heap sinks into the snow before its blocks are taken back. */
const FONTE_S = 5;

interface Dome {
  /** First of the four blocks on which it leans, and its place between them. */
  bloc: number;
  fx: number;
  fy: number;
  /** Place on the slab, across and down, -1 to 1. */
  s: number;
  t: number;
  graine: number;
}

/** Snow of one slab on its way. */
export interface Vague {
  plaque: FormePlaque & { i: number; graine: number; temps: number };
  blocs: readonly BlocAvalanche[];
  domes: Dome[];
  /** Where the domes are: first one, number and box on the map. */
  premier: number;
  n: number;
  x0: number;
  x1: number;
  z0: number;
  z1: number;
}

/** Domes of a slab; a fixed scatter breaks their rows. */
export function prepareDomes(graine: number): Dome[] {
  return Array.from({ length: DOMES }, (_, n) => {
    const k = n % COTE;
    const j = Math.floor(n / COTE);
    const s = clampv((k + 0.65 * Math.sin(9 * j + 4 * k + graine)) / (COTE - 1), 0, 1);
    const t = clampv((j + 0.65 * Math.sin(7 * k + 3 * j + graine)) / (COTE - 1), 0, 1);
    const cx = Math.min(COLS - 2, Math.floor(s * (COLS - 1)));
    const cy = Math.min(RANGS - 2, Math.floor(t * (RANGS - 1)));
    return {
      bloc: cy * COLS + cx,
      fx: s * (COLS - 1) - cx,
      fy: t * (RANGS - 1) - cy,
      s: 2 * s - 1,
      t: 2 * t - 1,
      graine: Math.sin(13 * k + 37 * j + graine),
    };
  });
}

/** Metres by which a slab at rest bulges over the ground at x, z. */
export function bombePlaque(p: FormePlaque, x: number, z: number): number {
  const s = ((x - p.x) * p.px + (z - p.z) * p.pz) / p.a;
  const t = ((x - p.x) * p.dx + (z - p.z) * p.dz) / p.b;
  const e = 1 - s * s - t * t;
  return e > 0 ? 0.32 * e ** 0.65 + 0.028 * Math.sin(21 * t + 3 * s) * e : 0;
}

/** Height of the flowing snow at a place of the slab, `age` seconds after it began to move there. */
export function hauteurVolume(
  s: number,
  t: number,
  age: number,
  vitesse: number,
  graine = 0,
): number {
  const bord = Math.max(0, (1 - s * s) * (1 - t * t)) ** 0.55;
  const eveil = smooth(0, 0.22, age);
  const energie = 0.45 + 0.55 * smooth(0, 4, vitesse);
  const front = t - (0.48 + 0.08 * Math.sin(8 * s + graine));
  const crete = Math.exp((-front * front) / 0.009);
  const roule = 0.5 + 0.5 * Math.sin(43 * t + 2.3 * s - 3.4 * age + graine);
  const lobes = 0.72 + 0.28 * Math.cos(23 * s + 3 * t + Math.sin(5 * t));
  const mottes = (0.5 + 0.5 * Math.sin(39 * s + 17 * t + Math.sin(23 * t) + graine)) * roule;
  const flot = VOLUME.HAUTEUR * crete * lobes + 0.42 * mottes + 0.12 * roule * roule;
  return bord * (0.32 * (1 - eveil) + eveil * (0.1 + energie * flot));
}

/** Numbers kept of each dome for the camera. */
const COTES = 7;
const formes = new Float32Array(VAGUES_MAX * DOMES * COTES);
let maillage: InstancedMesh;
let lunes: InstancedBufferAttribute;

/** Domes are darker at their foot, where each hides the sky from the next. */
function formeDome(): SphereGeometry {
  const geo = new SphereGeometry(1, 9, 4, 0, 2 * Math.PI, 0, Math.PI / 2);
  const { position } = geo.attributes;
  const couleurs: number[] = [];
  for (let i = 0; i < position.count; i++) {
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    // By their place alone: where the sphere closes, no crack opens.
    const lobes = 1 + 0.16 * Math.sin(5 * x + 7 * y + 0.7) * Math.sin(6 * z + 4 * y);
    position.setXYZ(i, x * lobes, y * lobes - 0.17, z * lobes);
    const clair = 0.42 + 0.58 * smooth(0, 0.8, y);
    couleurs.push(clair, clair, Math.min(1, clair + 0.06));
  }
  geo.setAttribute('color', new Float32BufferAttribute(couleurs, 3));
  return geo;
}

function matiere(): MeshStandardMaterial {
  const mat = new MeshStandardMaterial({
    name: 'avalanche',
    color: POUDREUSE,
    vertexColors: true,
    roughness: neigeRugosite(),
  });
  neigeSuit(mat, VOLUME.EMISSIF).emissive = new Color(POUDREUSE).multiplyScalar(VOLUME.EMISSIF);
  applyMoonSheen(mat, neigeLustre(), neigeObjMin());
  applyOmbreSol(mat);
  otGreffe(mat);
  installeOmbrePrune(mat, TEINTES_LUNE);
  applyPresLoin(mat);
  return mat;
}

/** Once. */
export function volumeInstalle(scene: Scene): void {
  const geo = formeDome();
  lunes = new InstancedBufferAttribute(new Float32Array(VAGUES_MAX * DOMES), 1);
  lunes.setUsage(DynamicDrawUsage);
  geo.setAttribute('aLune', lunes);
  maillage = new InstancedMesh(geo, matiere(), VAGUES_MAX * DOMES);
  maillage.name = 'Front de neige';
  maillage.instanceMatrix.setUsage(DynamicDrawUsage);
  maillage.frustumCulled = maillage.visible = false;
  maillage.userData.pasDeTri = maillage.userData.pasOmbreContact = true;
  maillage.count = 0;
  scene.add(maillage);
}

export interface Vue {
  x: number;
  z: number;
}

/** 0 between rider and camera to 1 away from them: the snow must not hide him. */
function degage(x: number, z: number, luge: Vue, oeil: Vue): number {
  const ax = oeil.x - luge.x;
  const az = oeil.z - luge.z;
  const l = ax * ax + az * az || 1;
  const k = clampv(((x - luge.x) * ax + (z - luge.z) * az) / l, 0, 1);
  const d = Math.hypot(luge.x + k * ax - x, luge.z + k * az - z);
  return lerpv(VOLUME.SILLAGE, 1, smooth(1.5, VOLUME.SILLAGE_M, d));
}

/** Places all domes; `avance` is the time since the blocks' last step. */
export function volumeVit(vagues: readonly Vague[], avance: number, luge: Vue, oeil: Vue): void {
  let n = 0;
  for (const v of vagues) {
    v.premier = n;
    v.x0 = v.z0 = Number.POSITIVE_INFINITY;
    v.x1 = v.z1 = Number.NEGATIVE_INFINITY;
    for (const d of v.domes) if (poseDome(v, d, n, avance, luge, oeil)) n++;
    v.n = n - v.premier;
  }
  maillage.count = n;
  maillage.visible = n > 0;
  if (!n) return;
  envoie(maillage.instanceMatrix, 16 * n);
  envoie(lunes, n);
}

function envoie(attribut: InstancedBufferAttribute, n: number): void {
  attribut.clearUpdateRanges();
  attribut.addUpdateRange(0, n);
  attribut.needsUpdate = true;
}

function poseDome(v: Vague, d: Dome, n: number, avance: number, luge: Vue, oeil: Vue): boolean {
  const { plaque, blocs } = v;
  let x = 0;
  let z = 0;
  let age = 0;
  let vitesse = 0;
  let arret = 0;
  for (let k = 0; k < 4; k++) {
    const b = blocs[d.bloc + (k & 1) + (k & 2 ? COLS : 0)];
    const poids = (k & 1 ? d.fx : 1 - d.fx) * (k & 2 ? d.fy : 1 - d.fy);
    const parti = b.t >= b.delai && !(b.arret > 0);
    const pas = parti ? b.v * avance : 0;
    x += poids * (b.x + b.dx * pas);
    z += poids * (b.z + b.dz * pas);
    age += poids * Math.max(0, b.t + avance - b.delai);
    vitesse += poids * b.v;
    arret += poids * b.arret;
  }
  const gain = smooth(0, 0.24, age) * (1 - smooth(AVAL.DEPOT - FONTE_S, AVAL.DEPOT, arret));
  if (gain < 0.005) return false;

  const mu = enCarte(x);
  const mv = enCarte(z);
  const sol = hDessine(mu, mv);
  const gx = (hDessine(mu + PENTE_M / worldMeters, mv) - sol) / PENTE_M;
  const gz = (hDessine(mu, mv + PENTE_M / worldMeters) - sol) / PENTE_M;
  const { s, t, graine } = d;
  const bord = Math.max(0, (1 - s * s) * (1 - t * t)) ** 0.3;
  const relief =
    0.26 + bord * (0.42 + 0.3 * graine) + hauteurVolume(s, t, age, vitesse, 0.71 * plaque.graine);
  const part = degage(x, z, luge, oeil);
  const b0 = blocs[d.bloc];
  const b3 = blocs[d.bloc + 1 + COLS];
  const maille = Math.hypot((2 * plaque.a) / (COLS - 1), (2 * plaque.b) / (RANGS - 1));
  const etire = clampv(Math.hypot(b3.x - b0.x, b3.z - b0.z) / maille, 1, ETIRE_MAX);
  const coule = (1 + ETALE * smooth(...ETALE_S, age)) * etire;
  const h = HAUT * relief * (0.85 + 0.15 * Math.sin(3 * age + 8 * graine)) * gain * part;
  const etale = (0.45 + 0.55 * bord) * (1 + 0.45 * graine) * part * coule;
  const large = ((2 * plaque.a) / (COTE - 1)) * LARGE * etale;
  const long = ((2 * plaque.b) / (COTE - 1)) * LONG * etale;

  // Up along the ground's normal, long side down the slab, each dome turned its own way.
  const cap = Math.atan2(plaque.dx, plaque.dz) + 1.2 * graine;
  const fx = Math.sin(cap);
  const fz = Math.cos(cap);
  const ln = 1 / Math.hypot(gx, 1, gz);
  const fy = gx * fx + gz * fz;
  const lf = 1 / Math.hypot(1, fy);
  const m = maillage.instanceMatrix.array;
  const o = 16 * n;
  const [nx, ny, nz] = [-gx * ln, ln, -gz * ln];
  const [ax, ay, az] = [fx * lf, fy * lf, fz * lf];
  m[o] = (ny * az - nz * ay) * large;
  m[o + 1] = (nz * ax - nx * az) * large;
  m[o + 2] = (nx * ay - ny * ax) * large;
  m[o + 4] = nx * h;
  m[o + 5] = ny * h;
  m[o + 6] = nz * h;
  m[o + 8] = ax * long;
  m[o + 9] = ay * long;
  m[o + 10] = az * long;
  m[o + 12] = x;
  m[o + 13] = sol - 0.12;
  m[o + 14] = z;
  m[o + 15] = 1;
  lunes.array[n] = partLune(sol, horizonLune(mu, mv));

  const c = COTES * n;
  formes[c] = x;
  formes[c + 1] = z;
  formes[c + 2] = fx;
  formes[c + 3] = fz;
  formes[c + 4] = large;
  formes[c + 5] = long;
  formes[c + 6] = h;
  const r = Math.max(large, long);
  if (x - r < v.x0) v.x0 = x - r;
  if (x + r > v.x1) v.x1 = x + r;
  if (z - r < v.z0) v.z0 = z - r;
  if (z + r > v.z1) v.z1 = z + r;
  return true;
}

/** Metres of flowing snow that stand on the ground at x, z. */
export function epaisseurVague(v: Vague, x: number, z: number): number {
  if (!v.n || x < v.x0 || x > v.x1 || z < v.z0 || z > v.z1) return 0;
  let haut = 0;
  for (let c = COTES * v.premier; c < COTES * (v.premier + v.n); c += COTES) {
    const dx = x - formes[c];
    const dz = z - formes[c + 1];
    const [fx, fz] = [formes[c + 2], formes[c + 3]];
    const b = (dx * fx + dz * fz) / formes[c + 5];
    if (b > 1 || b < -1) continue;
    const a = (dx * fz - dz * fx) / formes[c + 4];
    const q = 1 - a * a - b * b;
    if (q <= 0) continue;
    haut = Math.max(haut, (Math.sqrt(q) - 0.17) * formes[c + 6] - 0.12);
  }
  return haut;
}

interface Point {
  x: number;
  z: number;
}

/**
 * Cracks of a slab that breaks at `hit`: five that run from there to its edge, and the upper half
 * of that edge.
 */
export function cheminsRupture(p: FormePlaque & { graine: number }, hit: Point): Point[][] {
  const branches = [-0.35, 0.45, 1.25, 2.1, 2.95].map((angle) => {
    const fin = bordPlaque(p, angle);
    const n = Math.max(8, Math.ceil(Math.hypot(fin.x - hit.x, fin.z - hit.z) / 1.2));
    return craquelure(p, hit, fin, n, (k) => 0.38 * Math.sin(2.31 * k + p.graine + angle));
  });
  const couronne = Array.from({ length: 65 }, (_, k) =>
    bordPlaque(p, Math.PI + (Math.PI * k) / 64),
  );
  return [...branches, couronne];
}
