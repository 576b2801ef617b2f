// Footprints, and dents of snow lumps. Where the lasting prints lie is drawn once, the same in
// every game: the rider's own steps at the summit, and the ways of deer across the slopes.

import { muet } from '../../commun/muet';
import { POST_AXES } from '../../terrain/formes/versants';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { reglages as reglagesGerbe } from '../gerbe/gerbe-jeu';
import { mottesPourChaqueMarque } from '../gerbe/mottes-blocs';
import { contexteTraces } from './contexte';
import type { Peintre } from './toile';
import { marqueNeige, trbAlea } from './traces-neige';

export const reglages = {
  ENABLE_PAS_PEINTS: true,
  ENABLE_PAS_HUMAINS: true,
  ENABLE_ANIMAL_TRACKS: true,
  /** Strength of the rim against the hollow. */
  PAS_BOURR: 0.4,
  PAS_TAILLE: 1,
};

/** Length in metres of a print of size 1, and the most that it shows. */
export const PRINT_SIZE = 0.21;
export const PRINT_OPACITY = 0.6;
const PRINT_YAW_JIT = 0.13;
const PRINT_OP_JIT = 0.28;

/** A deer's walk in metres: stride, width between front and between hind feet, and how far ahead
 * of the hind foot a front foot lands. */
const PAS_CYCLE = 1.34;
const PAS_VOIE_AV = 0.3;
const PAS_VOIE_AR = 0.24;
const PAS_REGISTRE = 0.12;
const PAS_T_AR = 0.88;
const PAS_PISTE_M = 120;
const PAS_PISTES_AXE = 8;

/** The rider's walk: step, width, toes turned out, size. */
const PAS_H_FOULEE = 0.68;
const PAS_H_VOIE = 0.22;
const PAS_H_OUVERT = 0.14;
const PAS_H_T = 1.45;
/** From the chalet's door past the campfire to the sled. */
const PAS_H_CHEMIN = [
  [-6.6, 7.7],
  [-7.6, 4.2],
  [-4, 1.6],
  [-0.9, 0.6],
] as const;

interface Pas {
  x: number;
  z: number;
  yaw: number;
  t: number;
  op: number;
  /** 1 a boot, 0 a hoof. */
  f: number;
}

const PAS_CASE = 64;
const _pasGrille = new Map<number, Pas[]>();
let _pasSeme = false;

const cle = (i: number, j: number): number => Math.imul(i, 73856093) ^ Math.imul(j, 19349663);

function _pasRange(x: number, z: number, yaw: number, t: number, op: number, f: number): void {
  const k = cle(Math.floor(x / PAS_CASE), Math.floor(z / PAS_CASE));
  const pas = { x, z, yaw, t, op, f };
  const liste = _pasGrille.get(k);
  if (liste) liste.push(pas);
  else _pasGrille.set(k, [pas]);
}

/** The rider's steps from his door to the sled; answers how many. */
export function semePasHumains(): number {
  const alea = creeTirage(777);
  let pied = 0;
  let cap = 0;
  let [px, pz] = [0, 0];
  for (let k = 0; k + 1 < PAS_H_CHEMIN.length; k++) {
    const [x, z] = PAS_H_CHEMIN[k];
    const dx = PAS_H_CHEMIN[k + 1][0] - x;
    const dz = PAS_H_CHEMIN[k + 1][1] - z;
    const L = Math.hypot(dx, dz);
    cap = Math.atan2(dx, dz);
    [px, pz] = [-dz / L, dx / L];
    const n = Math.max(1, Math.round(L / PAS_H_FOULEE));
    for (let i = 0; i < n; i++) {
      const av = PAS_H_FOULEE * i + (alea() - 0.5) * 0.06;
      const cote = pied++ % 2 ? 1 : -1;
      const lat = (PAS_H_VOIE / 2) * cote + Math.sin(0.6 * av + k) * 0.12;
      const yaw = cap + PAS_H_OUVERT * cote + (alea() - 0.5) * 0.12;
      const op = 0.85 + 0.3 * alea();
      _pasRange(x + (dx / L) * av + px * lat, z + (dz / L) * av + pz * lat, yaw, PAS_H_T, op, 1);
    }
  }
  // Side by side where he climbed on.
  const [x, z] = PAS_H_CHEMIN[PAS_H_CHEMIN.length - 1];
  for (const c of [-1, 1]) {
    const lat = 0.6 * PAS_H_VOIE * c;
    _pasRange(x + px * lat, z + pz * lat, cap + 0.25 * c, PAS_H_T, 1.1, 1);
  }
  return pied + 2;
}

/** Feet of one stride: metres along and across the way, size. */
const FOULEE = [
  [0, -PAS_VOIE_AR / 2, PAS_T_AR],
  [PAS_REGISTRE, -PAS_VOIE_AV / 2, 1],
  [PAS_CYCLE / 2, PAS_VOIE_AR / 2, PAS_T_AR],
  [PAS_CYCLE / 2 + PAS_REGISTRE, PAS_VOIE_AV / 2, 1],
] as const;

/** Lays all lasting prints, once; answers how many are a deer's. */
export function semePasPermanents({ humains = reglages.ENABLE_PAS_HUMAINS } = {}): number {
  if (_pasSeme) return 0;
  _pasSeme = true;
  if (humains) {
    console.log(`👣 ${semePasHumains()} pas de Tobrik, de la porte du chalet à la luge`);
  }
  const alea = creeTirage(555);
  const cycles = Math.round(PAS_PISTE_M / PAS_CYCLE);
  let n = 0;
  for (const a of POST_AXES) {
    const [dx, dz] = [Math.cos(a), Math.sin(a)];
    for (let t = 0; t < PAS_PISTES_AXE; t++) {
      const r = 2500 * (0.14 + (0.76 * t) / PAS_PISTES_AXE + (alea() - 0.5) * 0.03);
      const biais = (alea() - 0.5) * 0.9;
      const wx = -dz * Math.cos(biais) + dx * Math.sin(biais);
      const wz = dx * Math.cos(biais) + dz * Math.sin(biais);
      for (let c = 0; c < cycles; c++) {
        for (const [av, lat, taille] of FOULEE) {
          const s = PAS_CYCLE * c + av - PAS_PISTE_M / 2;
          const yaw = Math.atan2(wx, wz) + (2 * alea() - 1) * PRINT_YAW_JIT;
          const op = 1 + (2 * alea() - 1) * PRINT_OP_JIT;
          _pasRange(dx * r + wx * s - wz * lat, dz * r + wz * s + wx * lat, yaw, taille, op, 0);
          n++;
        }
      }
    }
  }
  console.log(
    `🦌 ${n} empreintes de cerf semées — ${POST_AXES.length * PAS_PISTES_AXE} pistes de ${PAS_PISTE_M} m, allure au pas (4 temps par ${PAS_CYCLE} m), rangées en ${_pasGrille.size} cases de ${PAS_CASE} m`,
  );
  return n;
}

/** Every lasting print within `rayon` metres of a point along x and along z; answers how many. */
export function pourChaquePasPermanent(
  cx: number,
  cz: number,
  rayon: number,
  visite: (x: number, z: number, yaw: number, t: number, op: number, f: number) => void,
): number {
  let n = 0;
  for (let i = Math.floor((cx - rayon) / PAS_CASE); i <= Math.floor((cx + rayon) / PAS_CASE); i++) {
    for (
      let j = Math.floor((cz - rayon) / PAS_CASE);
      j <= Math.floor((cz + rayon) / PAS_CASE);
      j++
    ) {
      for (const { x, z, yaw, t, op, f } of _pasGrille.get(cle(i, j)) ?? VIDE) {
        if (Math.abs(x - cx) > rayon || Math.abs(z - cz) > rayon) continue;
        visite(x, z, yaw, t, op, f);
        n++;
      }
    }
  }
  return n;
}
const VIDE: readonly Pas[] = [];

/** Canvas that is being painted: its painters are called for each print and must allocate nothing. */
const ici = { g: null as unknown as CanvasRenderingContext2D, cx: 0, cz: 0, ech: 1, S: 0, n: 0 };

function ouvre(g: CanvasRenderingContext2D, cx: number, cz: number, fen: number, S: number): void {
  ici.g = g;
  ici.cx = cx;
  ici.cz = cz;
  ici.ech = S / fen;
  ici.S = S;
  ici.n = 0;
}

function forme(x: number, z: number, yaw: number, long: number, f: number, k: number): void {
  const { g, cx, cz, ech, S } = ici;
  const large = long * (f ? 0.4 : 0.76);
  const bruit = f ? 0.08 : 0.22;
  const [s, c] = [Math.sin(yaw), Math.cos(yaw)];
  const px = (x - cx) * ech + S / 2;
  const pz = (z - cz) * ech + S / 2;
  g.beginPath();
  for (let q = 0; q < 7; q++) {
    const a = (2 * Math.PI * q) / 7;
    const r = 1 + 2 * bruit * (trbAlea(x, z, q + k) - 0.5);
    const lat = Math.cos(a) * large * r;
    const av = Math.sin(a) * long * r;
    g.lineTo(px + av * s + lat * c, pz + av * c - lat * s);
  }
  g.closePath();
  g.fill();
}

/** One print of strength `a`: its rim first, the hollow over it. */
function _pasUne(x: number, z: number, yaw: number, t: number, a: number, f: number): void {
  const { g, ech } = ici;
  const { PAS_BOURR, PAS_TAILLE } = reglages;
  const long = PRINT_SIZE * PAS_TAILLE * t * 0.5 * ech;
  if (PAS_BOURR > 0.01) {
    g.globalAlpha = a * PAS_BOURR;
    g.fillStyle = 'rgb(0,255,0)';
    forme(x, z, yaw, 1.45 * long, f, 11);
  }
  g.globalAlpha = a;
  g.fillStyle = 'rgb(255,0,0)';
  forme(x, z, yaw, long, f, 0);
}

function permanent(x: number, z: number, yaw: number, t: number, op: number, f: number): void {
  _pasUne(x, z, yaw, t, Math.min(1, PRINT_OPACITY * op), f);
}

/** Footprints around cx, cz (see `Peintre`). */
export const pasPeints: Peintre = (g, cx, cz, fen, S) => {
  if (!reglages.ENABLE_PAS_PEINTS) return 0;
  ouvre(g, cx, cz, fen, S);
  const demi = 0.55 * fen;
  let n = 0;
  for (const p of contexteTraces.prints ?? VIDE_VIF) {
    if (!p || Math.abs(p.x - cx) > demi || Math.abs(p.z - cz) > demi) continue;
    const a = Math.min(1, PRINT_OPACITY * p.op) * Math.min(1, 2.2 * (1 - p.life / p.dur));
    if (a <= 0.02) continue;
    _pasUne(p.x, p.z, p.yaw, p.t ?? 1, a, 0);
    n++;
  }
  if (reglages.ENABLE_ANIMAL_TRACKS) n += pourChaquePasPermanent(cx, cz, demi, permanent);
  g.globalAlpha = 1;
  return n;
};
const VIDE_VIF: readonly null[] = [];

function marque(x: number, z: number, r: number, f: number, rang: number): void {
  const { g, cx, cz, ech, S } = ici;
  marqueNeige(g, (x - cx) * ech + S / 2, (z - cz) * ech + S / 2, r, f, rang, ech, x, z);
}

function bloc(x: number, z: number, r: number): void {
  const portee = (0.55 * ici.S) / ici.ech;
  if (Math.abs(x - ici.cx) > portee || Math.abs(z - ici.cz) > portee) return;
  marque(x, z, r, 0.62, ici.n++);
}

/** Dents of the lumps that lie or roll around cx, cz (see `Peintre`). */
export const blocsNeigePeints: Peintre = (g, cx, cz, fen, S) => {
  if (!contexteTraces.blocs) return 0;
  ouvre(g, cx, cz, fen, S);
  try {
    contexteTraces.blocs(bloc);
  } catch (e) {
    muet(e, 'traces:blocs');
  }
  return ici.n;
};

/** Dents of the clods that the runners threw up around cx, cz (see `Peintre`). */
export const mottesPeintes: Peintre = (g, cx, cz, fen, S) => {
  if (!reglagesGerbe.ENABLE_MOTTES_BLOCS) return 0;
  ouvre(g, cx, cz, fen, S);
  try {
    return mottesPourChaqueMarque(cx, cz, 0.55 * fen, marque);
  } catch (e) {
    muet(e, 'traces:mottes');
    return 0;
  }
};
