// The rider's furrows as a mesh that lies on the snow, in place of the painted ones. It looks much the
// same and costs more, so the game doesn't use it: the ground bench builds it to measure that cost.
import { BufferAttribute, BufferGeometry, DoubleSide, Mesh, MeshStandardMaterial } from 'three';
import { clampv } from '../../commun/calcul';

import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { ppath } from '../traces/trace-lugeur';
import { trkFade } from './traces-autres';

export const reglages = {
  /** Metres around the centre, the fade at their end, and between two rows. */
  TRK_GEO_R: 220,
  TRK_GEO_FONDU: 40,
  TRK_GEO_STEP: 0.8,
  /** Rows in one build. */
  TRK_GEO_MAX: 5200,
  /** The mesh lies a little in the snow. */
  TRK_GEO_LIFT: -0.02,
  /** Metres after which a game that drew it would build it anew. */
  TRK_GEO_PAS: 90,
  /** Off, a build is done at once instead of in slices. */
  ENABLE_TG_ETALE: true,
  TG_BUDGET_MS: 2,
};

/** Depth of a groove, half the width of a track, and the line's part near the rider, in metres. */
const MN_H = 0.04;
const MN_HALF = 0.4;
const PP_VIF_M = 120;
const PP_STEP_M = 1.5;

/** Half of the track's section, from the edge in: metres across, depth, opacity. */
const DEMI = [
  [0.4, 0, 0],
  [0.38, 0.5, 0.8],
  [0.366, 0.15, 0.97],
  [0.35, -0.85, 1],
  [0.33, -1, 1],
  [0.31, -0.85, 1],
  [0.294, 0.15, 0.97],
  [0.28, 0.5, 0.8],
  [0.26, 0, 0],
] as const;
const COUPE = [...DEMI.map(([l, p, a]) => [-l, p, a] as const), ...DEMI.toReversed()];
const MN_C = COUPE.length;

/** Rows that are joined at once. */
const RANGS = 96;
const SOMMETS_MAX = reglages.TRK_GEO_MAX * (MN_C - 1) * 6;

export let tgGeo: BufferGeometry | null = null;
/** Hidden: the painted furrows lie in the same place. */
export let tgMesh: Mesh | null = null;

interface Travail {
  fini: boolean;
  rangs: number;
  sommets: number;
  /** Goes on to the next place where it may pause. */
  suite: Iterator<void>;
}
export let tgJob: Travail | null = null;

/** Makes the mesh, empty. */
export function tgInit(): BufferGeometry {
  if (tgGeo) return tgGeo;
  const geo = new BufferGeometry();
  for (const [nom, n] of Object.entries({ position: 3, normal: 3, color: 4, uv: 2 })) {
    geo.setAttribute(nom, new BufferAttribute(new Float32Array(SOMMETS_MAX * n), n));
  }
  geo.setDrawRange(0, 0);
  const mat = new MeshStandardMaterial({
    color: 0xeef5ff,
    roughness: 0.95,
    vertexColors: true,
    side: DoubleSide,
    transparent: true,
    opacity: 0.6,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -16,
    polygonOffsetUnits: -16,
  });
  tgMesh = new Mesh(geo, mat);
  tgMesh.name = 'traces-ruban';
  tgMesh.visible = tgMesh.frustumCulled = false;
  tgMesh.renderOrder = 2;
  etatVue.scene.add(tgMesh);
  return (tgGeo = geo);
}

/** Rows that wait to be joined: places and opacities of their points. */
const P = new Float32Array(RANGS * MN_C * 3);
const A = new Float32Array(RANGS * MN_C);
let enAttente = 0;
const normale = [0, 0, 0];

/** Upright normal of point `j` in row `i`, from its neighbours. */
function calculeNormale(i: number, j: number): void {
  const place = (r: number, c: number): number =>
    3 * (clampv(r, 0, enAttente - 1) * MN_C + clampv(c, 0, MN_C - 1));
  const [a, b, c, d] = [place(i, j - 1), place(i, j + 1), place(i - 1, j), place(i + 1, j)];
  const [ux, uy, uz] = [P[b] - P[a], P[b + 1] - P[a + 1], P[b + 2] - P[a + 2]];
  const [vx, vy, vz] = [P[d] - P[c], P[d + 1] - P[c + 1], P[d + 2] - P[c + 2]];
  const [x, y, z] = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
  const l = (Math.hypot(x, y, z) || 1) * (y < 0 ? -1 : 1);
  normale[0] = x / l;
  normale[1] = y / l;
  normale[2] = z / l;
}

/** Joins the waiting rows by triangles; with `garde` the last of them begins the next strip. */
function verse(travail: Travail, geo: BufferGeometry, garde = false): void {
  const { position, normal, color, uv } = geo.attributes;
  const point = (i: number, j: number): void => {
    const n = travail.sommets;
    if (n >= SOMMETS_MAX) return;
    const k = i * MN_C + j;
    position.setXYZ(n, P[3 * k], P[3 * k + 1], P[3 * k + 2]);
    calculeNormale(i, j);
    normal.setXYZ(n, normale[0], normale[1], normale[2]);
    color.setXYZW(n, 1, 1, 1, A[k]);
    uv.setXY(n, (COUPE[j][0] + MN_HALF) / (2 * MN_HALF), 0.5);
    travail.sommets++;
  };
  for (let i = 0; i + 1 < enAttente; i++) {
    for (let j = 0; j + 1 < MN_C; j++) {
      point(i, j);
      point(i + 1, j);
      point(i + 1, j + 1);
      point(i, j);
      point(i + 1, j + 1);
      point(i, j + 1);
    }
  }
  const dernier = enAttente - 1;
  if (garde) {
    P.copyWithin(0, 3 * dernier * MN_C, 3 * (dernier + 1) * MN_C);
    A.copyWithin(0, dernier * MN_C, (dernier + 1) * MN_C);
  }
  enAttente = garde ? 1 : 0;
}

const sol = (x: number, z: number): number => hDessineXZ(x, z) + reglages.TRK_GEO_LIFT;

/** Adds the row at x, z, across the direction dx, dz. */
function rang(x: number, z: number, dx: number, dz: number, opacite: number): void {
  const milieu = sol(x, z);
  const gauche = sol(x - dz * MN_HALF, z + dx * MN_HALF);
  const droite = sol(x + dz * MN_HALF, z - dx * MN_HALF);
  const grain = Math.sin(0.7 * x * 12.9898 + 0.7 * z * 78.233) * 43758.5453;
  const creux = MN_H * (0.7 + 0.6 * (grain - Math.floor(grain)));
  COUPE.forEach(([lat, prof, alpha], j) => {
    const k = enAttente * MN_C + j;
    const bord = lat < 0 ? droite : gauche;
    P[3 * k] = x - dz * lat;
    P[3 * k + 1] = milieu + ((bord - milieu) * Math.abs(lat)) / MN_HALF + prof * creux;
    P[3 * k + 2] = z + dx * lat;
    A[k] = alpha * opacite;
  });
  enAttente++;
}

/** Smooth curve through four numbers, at `f` between the second and the third; then its slope. */
function courbe(a: number, b: number, c: number, d: number, f: number): [number, number] {
  const k1 = (c - a) / 2;
  const k2 = a - 2.5 * b + 2 * c - d / 2;
  const k3 = (d - a) / 2 + 1.5 * (b - c);
  return [b + f * (k1 + f * (k2 + f * k3)), k1 + f * (2 * k2 + f * 3 * k3)];
}

/** Lays the line on the snow; may pause at each `yield`. */
function* drape(travail: Travail, geo: BufferGeometry, ligne: number[], cx: number, cz: number) {
  const { TRK_GEO_R, TRK_GEO_FONDU, TRK_GEO_STEP, TRK_GEO_MAX } = reglages;
  const n = ligne.length / 2;
  enAttente = 0;
  for (let i = 0; i + 1 < n && travail.rangs < TRK_GEO_MAX; i++) {
    if (i % 8 === 0) yield;
    const lis = (k: number, c: number): number => ligne[2 * clampv(k, 0, n - 1) + c];
    const long = Math.hypot(lis(i + 1, 0) - lis(i, 0), lis(i + 1, 1) - lis(i, 1));
    if (Number.isNaN(long)) {
      verse(travail, geo);
      continue;
    }
    // A neighbour beyond a break has no place: the curve then begins here.
    const bout = (k: number, ici: number): number => (Number.isNaN(lis(k, 0)) ? ici : k);
    const [a, d] = [bout(i - 1, i), bout(i + 2, i + 1)];
    const fade = trkFade(2 * i, ligne.length);
    const pas = Math.max(1, Math.round(long / TRK_GEO_STEP));
    for (let q = 0; q < pas && travail.rangs < TRK_GEO_MAX; q++) {
      const [x, tx] = courbe(lis(a, 0), lis(i, 0), lis(i + 1, 0), lis(d, 0), q / pas);
      const [z, tz] = courbe(lis(a, 1), lis(i, 1), lis(i + 1, 1), lis(d, 1), q / pas);
      const loin = Math.hypot(x - cx, z - cz);
      if (loin > TRK_GEO_R) {
        verse(travail, geo);
        continue;
      }
      const l = Math.hypot(tx, tz) || 1;
      rang(x, z, tx / l, tz / l, fade * Math.min(1, (TRK_GEO_R - loin) / TRK_GEO_FONDU));
      travail.rangs++;
      if (enAttente === RANGS) verse(travail, geo, true);
    }
  }
  verse(travail, geo);
  // The card sees the new mesh only now, and as a whole.
  for (const attribut of Object.values(geo.attributes)) attribut.needsUpdate = true;
  geo.setDrawRange(0, travail.sommets);
}

/** Begins to build the mesh around a place in metres, from the rider's line but its last 120 m. */
export function tgBuild(cx: number, cz: number): void {
  const geo = tgInit();
  const ligne = ppath.slice(0, Math.max(0, ppath.length - (2 * PP_VIF_M) / PP_STEP_M));
  const travail = { fini: false, rangs: 0, sommets: 0 } as Travail;
  travail.suite = drape(travail, geo, ligne, cx, cz);
  tgJob = travail;
  if (!reglages.ENABLE_TG_ETALE) tgAvance(Number.POSITIVE_INFINITY);
}

/** Goes on with the build for about `budget` milliseconds. */
export function tgAvance(budget: number): void {
  if (!tgJob || tgJob.fini) return;
  const debut = performance.now();
  do tgJob.fini = !!tgJob.suite.next().done;
  while (!tgJob.fini && performance.now() - debut <= budget);
}
