// The flowing snow that one sees: one heaving surface. In each image the lumps of all slabs are raised
// anew on a grid that lies on the terrain's own. So where a flow narrows, overtakes itself or tears,
// they merge or part, and nothing folds; and where it ends, it lies on the drawn snow.
import {
  BufferAttribute,
  BufferGeometry,
  DynamicDrawUsage,
  Mesh,
  type MeshStandardMaterial,
  type Scene,
} from 'three';
import { clampv, lerpv, longueur, smooth } from '../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { horizonLune } from '../../render/ombres/horizon-lune';
import type { ObstacleRecord } from '../../ride/chocs/formes-chocs';
import { cleRang, OB_CELL, OBSTACLES, obGrid } from '../../ride/chocs/obstacles';
import { partLune } from '../../terrain/dessin/couleur-sol';
import { carreauM, TERRAIN_G } from '../../terrain/dessin/maillage-terrain';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { hauteurCase } from '../../terrain/dessin/triangle-sol';
import { creeMatiereAvalanche, remousVivent } from './avalanche-matiere';
import { avalanchePierresObstacles } from './avalanche-pierres';
import {
  BOSSES,
  type Bosse,
  ecartBosses,
  poseBosse,
  VAGUES_MAX,
  type Vague,
} from './avalanche-volume';

/** Cells of the surface from one lump to the next; so many fit into one of the terrain's, 9 m wide. */
const FINESSE = 2.4;
const PARTS = [4, 6] as const;
/** Points of the grid that one avalanche may cover, and corners that all of them may draw. */
const POINTS_MAX = 16_384;
const SOMMETS_MAX = 16_384;
const NOEUDS_MAX = 2048;
/** Metres by which the snow's rim dips into the ground: both meet in a clean line. */
const RIVE_M = 0.1;
/** Share of its height that the snow keeps beside the rider, and metres until it stands whole. */
const SILLAGE = 0.35;
const SILLAGE_M = 6;
/** Height in metres under which the snow could hide what stands in its way. */
const BAS_M = 4;
/** Metres beside a stone in which it parts the snow, and in which it leaves little. */
const ECART_M = 2.4;
const SILLON_M = 0.9;
/** Depth in metres from which torn snow hides what lies under it. */
const EPAIS_M = 0.65;
/** How much lighter a crest is than a hollow, for each metre between them. */
const RELIEF = 1.7;

/** The grid under one avalanche. */
interface Grille {
  /** Its first point, on one of the terrain's corners. */
  x: number;
  z: number;
  /** Its cells along one of the terrain's. */
  part: number;
  /** Metres between two points, and how many there are along x and z. */
  pas: number;
  large: number;
  long: number;
  /** Metres of snow at each point. */
  haut: Float32Array;
  /**
   * The terrain's corners under it and one row around, `rangee` in each row: their height, slopes along
   * x and z, moonlight, small and large forms, and the speed of the snow there.
   */
  rangee: number;
  sol: Float32Array;
  penteX: Float32Array;
  penteZ: Float32Array;
  lune: Float32Array;
  conv: Float32Array;
  galbe: Float32Array;
  vx: Float32Array;
  vz: Float32Array;
  /** Rocks in the way of the snow. */
  rochers: ObstacleRecord[];
}

const grilles = Array.from({ length: VAGUES_MAX }, (): Grille => {
  const noeuds = () => new Float32Array(NOEUDS_MAX);
  return {
    x: 0,
    z: 0,
    part: 1,
    pas: 1,
    large: 0,
    long: 0,
    rangee: 0,
    haut: new Float32Array(POINTS_MAX),
    sol: noeuds(),
    penteX: noeuds(),
    penteZ: noeuds(),
    lune: noeuds(),
    conv: noeuds(),
    galbe: noeuds(),
    vx: noeuds(),
    vz: noeuds(),
    rochers: [],
  };
});
const rangs = new Int32Array(POINTS_MAX);
/** How much snow moves near each of the terrain's corners. */
const poids = new Float32Array(NOEUDS_MAX);

const bosses: Bosse[] = Array.from({ length: BOSSES }, () => ({
  x: 0,
  z: 0,
  r: 0,
  h: 0,
  vx: 0,
  vz: 0,
}));

let surface: Mesh<BufferGeometry, MeshStandardMaterial>;
const places = new Float32Array(3 * SOMMETS_MAX);
const normales = new Float32Array(3 * SOMMETS_MAX);
const lunes = new Float32Array(SOMMETS_MAX);
const convs = new Float32Array(SOMMETS_MAX);
const galbes = new Float32Array(SOMMETS_MAX);
/** Speed along x and z, and how thick the snow lies, 0 to 1. */
const cours = new Float32Array(3 * SOMMETS_MAX);
const index = new Uint16Array(6 * SOMMETS_MAX);

type Lecteur = (x: number, z: number) => number;
/** What the terrain's corners say of its small and large forms, in metres from the summit. */
let lisConv: Lecteur = () => 0;
let lisGalbe: Lecteur = () => 0;

/** Once. */
export function masseInstalle(scene: Scene, conv: Lecteur, galbe: Lecteur): void {
  lisConv = conv;
  lisGalbe = galbe;
  const geo = new BufferGeometry();
  const porte = (valeurs: Float32Array, nom: string): void => {
    const attribut = new BufferAttribute(valeurs, valeurs.length / SOMMETS_MAX);
    geo.setAttribute(nom, attribut.setUsage(DynamicDrawUsage));
  };
  porte(places, 'position');
  porte(normales, 'normal');
  porte(lunes, 'aLune');
  porte(convs, 'aConv');
  porte(galbes, 'aGalbe');
  porte(cours, 'aCours');
  geo.setIndex(new BufferAttribute(index, 1).setUsage(DynamicDrawUsage));
  surface = new Mesh(geo, creeMatiereAvalanche());
  surface.name = 'Front de neige';
  surface.receiveShadow = true;
  surface.frustumCulled = surface.visible = false;
  surface.userData.pasDeTri = surface.userData.pasOmbreContact = true;
  scene.add(surface);
}

export interface Vue {
  x: number;
  z: number;
}

/** Corners and thirds of triangles written in this image. */
let sommets = 0;
let coins = 0;

/** Draws all snow on its way, each image; `avance` is the time since the blocks' last step. */
export function masseVit(
  vagues: readonly Vague[],
  dt: number,
  avance: number,
  luge: Vue,
  oeil: Vue,
): void {
  sommets = coins = 0;
  // Authors may move the ground between two avalanches.
  if (!vagues.length) for (const g of grilles) g.large = 0;
  remousVivent(dt);
  for (let k = 0; k < vagues.length; k++) {
    const v = vagues[k];
    const g = grilles[k];
    v.rang = k;
    v.n = 0;
    for (let i = 0; i < v.ancres.length; i++) {
      if (poseBosse(v, v.ancres[i], avance, bosses[v.n])) v.n++;
    }
    if (!v.n) continue;
    etend(g, v);
    leve(g, v.n);
    degage(g, luge, oeil);
    for (const { x, z, taille } of avalanchePierresObstacles()) ouvre(g, x, z, taille / 2, taille);
    for (const o of g.rochers) ouvre(g, wX(o.u), wZ(o.v), o.rad, o.h!);
    entraine(g, v.n);
    trame(g);
  }
  surface.visible = coins > 0;
  const { geometry } = surface;
  geometry.setDrawRange(0, coins);
  if (!coins) return;
  for (const nom in geometry.attributes) {
    envoie(geometry.attributes[nom] as BufferAttribute, sommets);
  }
  envoie(geometry.index!, coins);
}

function envoie(attribut: BufferAttribute, n: number): void {
  attribut.clearUpdateRanges();
  attribut.addUpdateRange(0, n * attribut.itemSize);
  attribut.needsUpdate = true;
}

/** Lays the grid under all lumps of an avalanche, from one of the terrain's corners to another. */
function etend(g: Grille, v: Vague): void {
  v.x0 = v.z0 = Number.POSITIVE_INFINITY;
  v.x1 = v.z1 = Number.NEGATIVE_INFINITY;
  for (let k = 0; k < v.n; k++) {
    const { x, z, r } = bosses[k];
    if (x - r < v.x0) v.x0 = x - r;
    if (x + r > v.x1) v.x1 = x + r;
    if (z - r < v.z0) v.z0 = z - r;
    if (z + r > v.z1) v.z1 = z + r;
  }
  const maille = carreauM(worldMeters, TERRAIN_G);
  const noeud = (m: number): number => m / maille + TERRAIN_G / 2;
  const part = clampv(Math.round((FINESSE * maille) / ecartBosses(v.plaque)), ...PARTS);
  const pas = maille / part;
  const i0 = Math.floor(noeud(v.x0 - 2 * pas));
  const j0 = Math.floor(noeud(v.z0 - 2 * pas));
  const large = part * (Math.ceil(noeud(v.x1 + 2 * pas)) - i0) + 1;
  let long = part * (Math.ceil(noeud(v.z1 + 2 * pas)) - j0) + 1;
  // None has ever run so far: its last snow would go unseen.
  while (large * long > POINTS_MAX) long -= part;
  const x = (i0 - TERRAIN_G / 2) * maille;
  const z = (j0 - TERRAIN_G / 2) * maille;
  // The ground under it is read only where the grid has moved.
  if (g.x === x && g.z === z && g.pas === pas && g.large === large && g.long === long) return;
  g.x = x;
  g.z = z;
  g.part = part;
  g.pas = pas;
  g.large = large;
  g.long = long;
  litSol(g, maille);
  chercheRochers(g);
}

function chercheRochers(g: Grille): void {
  g.rochers.length = 0;
  const [u0, u1] = [enCarte(g.x), enCarte(g.x + g.pas * g.large)];
  const [v0, v1] = [enCarte(g.z), enCarte(g.z + g.pas * g.long)];
  for (let j = Math.floor(v0 / OB_CELL); j <= v1 / OB_CELL; j++) {
    for (let i = Math.floor(u0 / OB_CELL); i <= u1 / OB_CELL; i++) {
      for (const k of obGrid?.get(cleRang(i, j)) ?? []) {
        const o = OBSTACLES[k];
        const dedans = o.u > u0 && o.u < u1 && o.v > v0 && o.v < v1;
        if (dedans && o.h !== undefined && o.h < BAS_M) g.rochers.push(o);
      }
    }
  }
}

/** Reads the ground at the terrain's own corners. */
function litSol(g: Grille, maille: number): void {
  const { sol, penteX, penteZ, lune, conv, galbe } = g;
  const n = (g.large - 1) / g.part + 3;
  const m = (g.long - 1) / g.part + 3;
  g.rangee = n;
  for (let j = 0; j < m; j++) {
    const z = g.z + (j - 1) * maille;
    for (let i = 0; i < n; i++) {
      const x = g.x + (i - 1) * maille;
      const k = j * n + i;
      sol[k] = hDessineXZ(x, z);
      lune[k] = partLune(sol[k], horizonLune(enCarte(x), enCarte(z)));
      conv[k] = lisConv(x, z);
      galbe[k] = lisGalbe(x, z);
    }
  }
  for (let j = 1; j < m - 1; j++) {
    for (let k = j * n + 1; k < j * n + n - 1; k++) {
      penteX[k] = (sol[k + 1] - sol[k - 1]) / (2 * maille);
      penteZ[k] = (sol[k + n] - sol[k - n]) / (2 * maille);
    }
  }
}

/** Height of the snow at each point of the grid: lumps swell into one another without an edge. */
function leve({ haut, large, long, x: ox, z: oz, pas }: Grille, n: number): void {
  haut.fill(0, 0, large * long);
  for (let k = 0; k < n; k++) {
    const m = bosses[k];
    const x = (m.x - ox) / pas;
    const z = (m.z - oz) / pas;
    const r = m.r / pas;
    const parR = 1 / r;
    const j1 = Math.min(long - 1, Math.floor(z + r));
    for (let j = Math.max(0, Math.ceil(z - r)); j <= j1; j++) {
      const b = (j - z) * parR;
      const q0 = 1 - b * b;
      const demi = r * Math.sqrt(Math.max(0, q0));
      const fin = j * large + Math.min(large - 1, Math.floor(x + demi));
      let i = Math.max(0, Math.ceil(x - demi));
      for (let o = j * large + i; o <= fin; o++, i++) {
        const a = (i - x) * parR;
        const q = q0 - a * a;
        // Its foot reaches under its neighbours, so that no ground shows between them.
        const q2 = q * q;
        const h = m.h * q * (0.25 + 0.75 * q2 * q2);
        const h2 = h * h;
        haut[o] += h2 * h2;
      }
    }
  }
  for (let o = large * long - 1; o >= 0; o--) {
    if (haut[o]) haut[o] = Math.sqrt(Math.sqrt(haut[o]));
  }
}

/** Lowers the snow between rider and camera: it must not hide him. */
function degage({ haut, large, long, x: ox, z: oz, pas }: Grille, luge: Vue, oeil: Vue): void {
  const ax = oeil.x - luge.x;
  const az = oeil.z - luge.z;
  const l = ax * ax + az * az || 1;
  const m = SILLAGE_M;
  const i0 = Math.max(0, Math.ceil((Math.min(luge.x, oeil.x) - m - ox) / pas));
  const i1 = Math.min(large - 1, Math.floor((Math.max(luge.x, oeil.x) + m - ox) / pas));
  const j0 = Math.max(0, Math.ceil((Math.min(luge.z, oeil.z) - m - oz) / pas));
  const j1 = Math.min(long - 1, Math.floor((Math.max(luge.z, oeil.z) + m - oz) / pas));
  for (let j = j0; j <= j1; j++) {
    for (let i = i0; i <= i1; i++) {
      const h = haut[j * large + i];
      const x = ox + i * pas - luge.x;
      const z = oz + j * pas - luge.z;
      const k = clampv((x * ax + z * az) / l, 0, 1);
      const dx = k * ax - x;
      const dz = k * az - z;
      const d = longueur(dx, dz);
      // Never down to the ground: it would show through.
      const bas = Math.min(h, Math.max(2.5 * RIVE_M, SILLAGE * h));
      haut[j * large + i] = lerpv(bas, h, smooth(1.5, m, d));
    }
  }
}

/** Parts the snow around a stone of radius `r` and height `h`: it would be hidden until one hits it. */
function ouvre(
  { haut, large, long, x: ox, z: oz, pas }: Grille,
  x: number,
  z: number,
  r: number,
  h: number,
): void {
  const portee = r + ECART_M;
  const i0 = Math.max(0, Math.ceil((x - portee - ox) / pas));
  const i1 = Math.min(large - 1, Math.floor((x + portee - ox) / pas));
  const j0 = Math.max(0, Math.ceil((z - portee - oz) / pas));
  const j1 = Math.min(long - 1, Math.floor((z + portee - oz) / pas));
  for (let j = j0; j <= j1; j++) {
    for (let i = i0; i <= i1; i++) {
      const d = longueur(ox + i * pas - x, oz + j * pas - z);
      const o = j * large + i;
      haut[o] = Math.min(haut[o], 0.3 * h + Math.max(0, d - r - SILLON_M) ** 2);
    }
  }
}

/** Spreads the speed of the first `n` lumps over the terrain's corners. */
function entraine(g: Grille, n: number): void {
  const { vx, vz, rangee } = g;
  const maille = g.pas * g.part;
  const total = rangee * ((g.long - 1) / g.part + 3);
  vx.fill(0, 0, total);
  vz.fill(0, 0, total);
  poids.fill(1e-6, 0, total);
  for (let k = 0; k < n; k++) {
    const m = bosses[k];
    const a = (m.x - g.x) / maille + 1;
    const b = (m.z - g.z) / maille + 1;
    const i0 = Math.floor(a);
    const j0 = Math.floor(b);
    for (let j = j0 - 1; j <= j0 + 2; j++) {
      for (let i = i0 - 1; i <= i0 + 2; i++) {
        const q = 1 - ((i - a) * (i - a) + (j - b) * (j - b)) / 4;
        if (q <= 0 || i < 0 || i >= rangee || j < 0 || j * rangee >= total) continue;
        const c = j * rangee + i;
        const part = q * q * q * q;
        vx[c] += part * m.vx;
        vz[c] += part * m.vz;
        poids[c] += part;
      }
    }
  }
  for (let c = 0; c < total; c++) {
    vx[c] /= poids[c];
    vz[c] /= poids[c];
  }
}

/** Draws the grid's cells where snow lies. */
function trame(g: Grille): void {
  const { haut, large, long } = g;
  rangs.fill(-1, 0, large * long);
  for (let j = 0; j < long - 1; j++) {
    for (let i = 0, o = j * large; i < large - 1; i++, o++) {
      const p = o + large;
      if (!(haut[o] || haut[o + 1] || haut[p] || haut[p + 1])) continue;
      if (sommets > SOMMETS_MAX - 4) return;
      if (rangs[o] < 0) pose(g, i, j);
      if (rangs[o + 1] < 0) pose(g, i + 1, j);
      if (rangs[p] < 0) pose(g, i, j + 1);
      if (rangs[p + 1] < 0) pose(g, i + 1, j + 1);
      index[coins] = rangs[o];
      index[coins + 1] = index[coins + 4] = rangs[p];
      index[coins + 2] = index[coins + 3] = rangs[o + 1];
      index[coins + 5] = rangs[p + 1];
      coins += 6;
    }
  }
}

/** Writes the corner at a point of the grid. */
function pose(g: Grille, i: number, j: number): void {
  const { haut, large, part, pas, sol, penteX, penteZ, lune, conv, galbe, vx, vz } = g;
  const o = j * large + i;
  const s = sommets++;
  rangs[o] = s;
  // The terrain's cell, its corners and their shares.
  const ci = Math.floor(i / part);
  const cj = Math.floor(j / part);
  const a = i / part - ci;
  const b = j / part - cj;
  const k = (cj + 1) * g.rangee + ci + 1;
  const k1 = k + 1;
  const k2 = k + g.rangee;
  const k3 = k2 + 1;
  const p3 = a * b;
  const p1 = a - p3;
  const p2 = b - p3;
  const p0 = 1 - a - p2;
  const h = haut[o];
  const x = 3 * s;
  places[x] = g.x + i * pas;
  places[x + 1] = hauteurCase(sol[k], sol[k1], sol[k2], sol[k3], a, b) + h - RIVE_M;
  places[x + 2] = g.z + j * pas;
  let px = penteX[k] * p0 + penteX[k1] * p1 + penteX[k2] * p2 + penteX[k3] * p3;
  let pz = penteZ[k] * p0 + penteZ[k1] * p1 + penteZ[k2] * p2 + penteZ[k3] * p3;
  let bosse = 0;
  // The grid ends beyond the snow.
  if (i > 1 && j > 1 && i < large - 2 && j < g.long - 2) {
    px += (haut[o + 1] - haut[o - 1]) / (2 * pas);
    pz += (haut[o + large] - haut[o - large]) / (2 * pas);
    const autour = haut[o - 2] + haut[o + 2] + haut[o - 2 * large] + haut[o + 2 * large];
    bosse = RELIEF * (h - autour / 4);
  }
  normales[x] = -px;
  normales[x + 1] = 1;
  normales[x + 2] = -pz;
  lunes[s] = lune[k] * p0 + lune[k1] * p1 + lune[k2] * p2 + lune[k3] * p3;
  convs[s] = bosse + conv[k] * p0 + conv[k1] * p1 + conv[k2] * p2 + conv[k3] * p3;
  galbes[s] = bosse + galbe[k] * p0 + galbe[k1] * p1 + galbe[k2] * p2 + galbe[k3] * p3;
  cours[x] = vx[k] * p0 + vx[k1] * p1 + vx[k2] * p2 + vx[k3] * p3;
  cours[x + 1] = vz[k] * p0 + vz[k1] * p1 + vz[k2] * p2 + vz[k3] * p3;
  cours[x + 2] = smooth(RIVE_M, EPAIS_M, h);
}

/** Metres of flowing snow that stand on the ground at x, z. */
export function epaisseurMasse(v: Vague, x: number, z: number): number {
  const g = grilles[v.rang];
  const { haut, large, long } = g;
  const a = (x - g.x) / g.pas;
  const b = (z - g.z) / g.pas;
  const i = Math.floor(a);
  const j = Math.floor(b);
  if (!v.n || !(i >= 0 && j >= 0 && i < large - 1 && j < long - 1)) return 0;
  const o = j * large + i;
  const h = hauteurCase(haut[o], haut[o + 1], haut[o + large], haut[o + large + 1], a - i, b - j);
  return Math.max(0, h - RIVE_M);
}
