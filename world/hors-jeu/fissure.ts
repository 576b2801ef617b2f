// Cracks across the corridors, for a mountain without fragile slabs: whoever rides over one brings
// its snow down. They load when the slabs are switched off.
import {
  BufferGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  ImageLoader,
  Mesh,
  MeshStandardMaterial,
} from 'three';
import { arrondi, clampv } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { etatVue } from '../../etat/etat-vue';
import { TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { greffe } from '../../render/scene/greffe-cle';
import { hDessine, hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { COULOIRS } from '../avalanches/avalanche-couloirs';
import { penteEn } from '../avalanches/avalanche-ecoulement';
import { avalancheAnnexe, avalancheDeclenche } from '../avalanches/avalanches';
import { reglages as plaques } from '../avalanches/plaques-fragiles';
import { cartesFissure } from './fissure-image';

type Sol = (u: number, v: number) => number;

export const FIS = {
  IMAGE: './assets/img/Textures/fissure.png',
  /** Length of a crack across the slope, in metres, and the free way between two of them. */
  LARG: 15,
  TROU: 10,
  /** Most cracks of a corridor, and snow kept between them and its edges. */
  SEG_MAX: 3,
  MARGE: 1,
  /** Height over the snow on which they lie. */
  MONTE: 0.06,
  NORM: 1,
  /** Pixels of the screen that a line keeps from afar, and the most by which that may darken it. */
  PX_MIN: 2,
  PX_MAX: 14,
};

/** Cells of a crack's surface along it and across. */
const MAILLES = [20, 3] as const;
/** Share of the picture's height that the line takes. */
const TRAIT_UV = 3 / 200;
/** Metres around the break between which the slope is read. */
const PENTE_M = 6;
/** A longer way is no ride: the sled was set down elsewhere. */
const SAUT_MAX = 60;

export interface SegmentFissure {
  /** Index of its corridor, its rank there, and how many there are. */
  i: number;
  k: number;
  nSeg: number;
  rep: string;
  /** Width of the corridor in metres. */
  plaque: number;
  on: boolean;
  /** It runs along (cos cap, sin cap). */
  cap: number;
  /** Metres along it from the corridor's break point. */
  dec: number;
  x: number;
  z: number;
}

/** Direction of the break line: along the slope, neither up nor down. */
export function capFissure(H: Sol, W: number, u: number, v: number): number {
  const [gx, gz] = penteEn(H, u, v, PENTE_M, W);
  return Math.atan2(-gz, -gx) + Math.PI / 2;
}

/** The same draw in [0, 1) for a place at each start. */
export function hache(x: number, z: number, sel: number): number {
  const r = (c: number): number => Math.round(16 * c);
  let h = Math.imul(r(x), 0x27d4eb2d) ^ Math.imul(r(z), 0x165667b1) ^ Math.imul(sel, 0x9e3779b1);
  h ^= h >>> 15;
  h = Math.imul(h, 0x2545f491);
  h ^= h >>> 13;
  return (h >>> 0) / 2 ** 32;
}

/** Where cracks lie. They never bar a whole corridor: one can always ride around them. */
export function fissurePositions(H: Sol, W: number): SegmentFissure[] {
  const { LARG, TROU, SEG_MAX, MARGE } = FIS;
  return COULOIRS.flatMap(({ rep, u, v, larg, on }, i) => {
    const place = Math.max(0, larg - 2 * MARGE);
    const nSeg = clampv(Math.floor((place + TROU) / (LARG + TROU)), 1, SEG_MAX);
    const long = LARG * nSeg + TROU * (nSeg - 1);
    const jeu = Math.max(0, (place - long) / 2);
    const x = wX(u, W);
    const z = wZ(v, W);
    const cap = capFissure(H, W, u, v);
    const debut = (hache(x, z, 1) - 0.5) * 2 * jeu - (long - LARG) / 2;
    return Array.from({ length: nSeg }, (_, k) => {
      const dec = debut + k * (LARG + TROU);
      const la = { x: x + Math.cos(cap) * dec, z: z + Math.sin(cap) * dec };
      return { i, k, nSeg, rep, plaque: larg, on, cap, dec, ...la };
    });
  });
}

let segments: SegmentFissure[] = [];
let groupe: Group | null = null;
let mat: MeshStandardMaterial;
/** Metres that the picture takes across a crack. */
let prof = 0;
/** The graphics card has the line's floor. */
let compilee = false;
const uPlancher = { value: FIS.PX_MIN };
const uPlafond = { value: FIS.PX_MAX };

/** Corridor of the first crack that a way in metres cuts; -1 when there is none. */
export function fissureCroisee(x0: number, z0: number, x1: number, z1: number): number {
  const dx = x1 - x0;
  const dz = z1 - z0;
  const d2 = dx * dx + dz * dz;
  if (d2 <= 1e-9 || d2 > SAUT_MAX * SAUT_MAX) return -1;
  for (const { i, x, z, cap } of segments) {
    const ex = FIS.LARG * Math.cos(cap);
    const ez = FIS.LARG * Math.sin(cap);
    const det = dx * ez - dz * ex;
    if (Math.abs(det) < 1e-12) continue;
    const ax = x - ex / 2 - x0;
    const az = z - ez / 2 - z0;
    const t = (ax * ez - az * ex) / det;
    const u = (ax * dz - az * dx) / det;
    if (t >= 0 && t <= 1 && u >= 0 && u <= 1) return i;
  }
  return -1;
}

/** A strip that hugs the snow. */
function bande({ x, z, cap }: SegmentFissure): BufferGeometry {
  const [large, haut] = MAILLES;
  const places: number[] = [];
  const uv: number[] = [];
  const index: number[] = [];
  for (let j = 0; j <= haut; j++) {
    for (let i = 0; i <= large; i++) {
      const s = (i / large - 0.5) * FIS.LARG;
      const t = (j / haut - 0.5) * prof;
      const px = x + Math.cos(cap) * s - Math.sin(cap) * t;
      const pz = z + Math.sin(cap) * s + Math.cos(cap) * t;
      const sol = hDessineXZ(px, pz);
      places.push(px, sol + FIS.MONTE, pz);
      uv.push(i / large, j / haut);
      if (i === large || j === haut) continue;
      const a = j * (large + 1) + i;
      const c = a + large + 1;
      index.push(a, c, a + 1, a + 1, c, c + 1);
    }
  }
  const geo = new BufferGeometry();
  geo.setIndex(index);
  geo.setAttribute('position', new Float32BufferAttribute(places, 3));
  geo.setAttribute('uv', new Float32BufferAttribute(uv, 2));
  geo.computeVertexNormals();
  return geo;
}

/** A line thinner than a pixel would break into dots: it keeps the weight of two. */
function gardeLeTrait(m: MeshStandardMaterial): void {
  greffe(m, 'fissure', (shader) => {
    compilee = true;
    Object.assign(shader.uniforms, { uPlancher, uPlafond });
    shader.fragmentShader = `uniform float uPlancher;\nuniform float uPlafond;\n${shader.fragmentShader.replace(
      '#include <map_fragment>',
      `#include <map_fragment>
      float traitPx = ${TRAIT_UV.toFixed(4)} / max(fwidth(vMapUv.y), 1e-7);
      float renfort = clamp(uPlancher / max(traitPx, 1e-4), 1.0, uPlafond);
      diffuseColor.a = clamp(diffuseColor.a * renfort, 0.0, 1.0);`,
    )}`;
  });
}

async function lisImage(): Promise<ImageData> {
  try {
    const image = await new ImageLoader().loadAsync(FIS.IMAGE);
    const toile = document.createElement('canvas');
    toile.width = image.width;
    toile.height = image.height;
    const trait = toile.getContext('2d')!;
    trait.drawImage(image, 0, 0);
    return trait.getImageData(0, 0, image.width, image.height);
  } catch (cause) {
    throw new Error(`fissure : image introuvable — ${FIS.IMAGE}`, { cause });
  }
}

async function batit(): Promise<void> {
  const image = await lisImage();
  prof = (FIS.LARG * image.height) / image.width;
  const { couleur, relief } = cartesFissure(image);
  mat = new MeshStandardMaterial({
    name: 'fissures-neige',
    map: couleur,
    normalMap: relief,
    transparent: true,
    alphaTest: 0.02,
    roughness: 0.92,
    polygonOffset: true,
    polygonOffsetFactor: -4,
    polygonOffsetUnits: -4,
    depthWrite: false,
    side: DoubleSide,
  });
  mat.normalScale.setScalar(FIS.NORM);
  installeOmbrePrune(mat, TEINTES_LUNE);
  gardeLeTrait(mat);
  const neuf = new Group();
  neuf.name = 'fissures';
  const liste = fissurePositions(hDessine, worldMeters);
  for (const s of liste) {
    const mesh = new Mesh(bande(s), mat);
    mesh.name = `fissure-${s.rep}${s.nSeg > 1 ? `-${s.k + 1}` : ''}`;
    mesh.receiveShadow = true;
    // Under all snow that flies.
    mesh.renderOrder = 1;
    neuf.add(mesh);
  }
  etatVue.scene.add(neuf);
  groupe = neuf;
  segments = liste;
  avalancheAnnexe({ pas: croise });
}

/** Avalanches that riders have released by a crack. */
export let fissuresRompues = 0;

/** Jumping over a crack never breaks its slab: only ways on the snow come here. */
function croise(x0: number, z0: number, x1: number, z1: number): void {
  if (plaques.ENABLE_PLAQUE_FRAGILE || !drapeaux.ENABLE_FISSURE_DECLENCHE) return;
  const i = fissureCroisee(x0, z0, x1, z1);
  if (i >= 0 && avalancheDeclenche(i)) fissuresRompues++;
}

let chantier: Promise<void> | null = null;

/** Builds the cracks, once; a failure may be tried again. */
export function fissureInstalle(): Promise<void> {
  chantier ??= batit().catch((e) => {
    chantier = null;
    throw e;
  });
  return chantier;
}

/** Shows the cracks while the slabs are off, and builds them the first time. */
export async function fissuresSuivent(): Promise<void> {
  const on = drapeaux.ENABLE_FISSURE && !plaques.ENABLE_PLAQUE_FRAGILE;
  try {
    if (on) await fissureInstalle();
    fissureVisible(drapeaux.ENABLE_FISSURE && !plaques.ENABLE_PLAQUE_FRAGILE);
  } catch (e) {
    console.warn('[fissures] construction abandonnée :', (e as Error).message);
  }
}

export function fissureVisible(oui: boolean): void {
  if (groupe) groupe.visible = oui;
}

/** For authors: what lies where. A crack runs level: its ends differ less in height than its sides. */
export function sondeFissure() {
  if (!groupe) return { actif: false as const, note: 'pas installée (ENABLE_FISSURE ?)' };
  const demi = FIS.LARG / 2;
  const pentes = segments.map(({ rep, x, z, cap }) => {
    const [c, s] = [demi * Math.cos(cap), demi * Math.sin(cap)];
    return {
      rep,
      long_m: arrondi(Math.abs(hDessineXZ(x + c, z + s) - hDessineXZ(x - c, z - s)), 2),
      travers_m: arrondi(Math.abs(hDessineXZ(x - s, z + c) - hDessineXZ(x + s, z - c)), 2),
    };
  });
  const moyenne = (cle: 'long_m' | 'travers_m'): number =>
    arrondi(pentes.reduce((somme, p) => somme + p[cle], 0) / pentes.length, 2);
  return {
    actif: true as const,
    fissures: segments.length,
    visible: groupe.visible,
    largeur_m: FIS.LARG,
    largeur_au_sol_m: arrondi(prof, 2),
    ouverture_cm: arrondi(prof * TRAIT_UV * 100, 1),
    decalees: segments.filter(({ dec }) => Math.abs(dec) > 0.5).length,
    denivele_le_long_m: moyenne('long_m'),
    denivele_en_travers_m: moyenne('travers_m'),
    pire_orientation: pentes.reduce((a, b) => (b.long_m > a.long_m ? b : a)),
    plancher_px: FIS.PX_MIN,
    plafond_px: FIS.PX_MAX,
    greffe: compilee,
    detail: segments.map(({ rep, plaque, dec, cap, on, x, z }) => ({
      rep,
      plaque_m: plaque,
      decalage_m: arrondi(dec, 1),
      cap_deg: Math.round((cap * 180) / Math.PI),
      arme: on,
      voir: [Math.round(x), Math.round(z)] as const,
    })),
  };
}

interface ReglageFissure {
  /** Tint, strength of the relief, height over the snow of those that are still to be built. */
  coul?: number;
  norm?: number;
  monte?: number;
  px?: number;
  pxMax?: number;
  on?: boolean;
}

export function fissureRegle(o?: ReglageFissure) {
  if (!o || !groupe) return sondeFissure();
  const nombre = (v: unknown): v is number => Number.isFinite(v);
  if (nombre(o.coul)) mat.color.set(o.coul);
  if (nombre(o.norm)) mat.normalScale.setScalar(o.norm);
  if (nombre(o.monte)) FIS.MONTE = o.monte;
  if (nombre(o.px)) uPlancher.value = FIS.PX_MIN = Math.max(0, o.px);
  if (nombre(o.pxMax)) uPlafond.value = FIS.PX_MAX = Math.max(1, o.pxMax);
  if (typeof o.on === 'boolean') fissureVisible(o.on);
  return sondeFissure();
}
