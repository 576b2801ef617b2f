// How a stone comes down the mountain: it rolls, leaves the ground over a crest, flies, bounces and
// stops where its energy ends. Metres, seconds.

import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { GRAVITE_DEFAUT } from '../../ride/vol/ollie';
import { G_SCALE, G_WORLD } from '../../ride/vol/saut';

type Sol = (u: number, v: number) => number;

export const ROULEMENT = {
  /** As heavy as the sled in flight. */
  G: G_WORLD * G_SCALE * GRAVITE_DEFAUT,
  /** Share of its weight that a solid ball adds by its spin. */
  INERTIE: 0.4,
  /** Friction of rolling, and the steepest slope on which a stone can lie. */
  MU: 0.32,
  /** Drag of the air per metre. */
  TRAINEE: 0.0035,
  /** Share of its speed into the ground that a bounce gives back. */
  RESTITUTION: 0.5,
};

/** Share of a stone's size at which it rolls. */
export const RAYON = 0.44;
const COURT_S = 1e-9;

export interface PierreRoulante {
  x: number;
  z: number;
  /** Unit heading and speed on the map. */
  dx: number;
  dz: number;
  v: number;
  vx: number;
  vy: number;
  vz: number;
  /** Spin in rad/s. */
  wx: number;
  wy: number;
  wz: number;
  taille: number;
  /** In the air; `altitude` is then that of its lowest point. */
  vol: boolean;
  altitude: number;
  /** Height of its lowest point over the ground. */
  hb: number;
  repos: boolean;
}

export interface TerrainPierre {
  y: number;
  gx: number;
  gz: number;
  nx: number;
  ny: number;
  nz: number;
}

export const creeTerrain = (): TerrainPierre => ({ y: 0, gx: 0, gz: 0, nx: 0, ny: 1, nz: 0 });

/** Ground under a body of some radius, written into `t`. */
export function terrainPierre(
  H: Sol,
  W: number,
  x: number,
  z: number,
  rayon: number,
  t: TerrainPierre,
): TerrainPierre {
  const e = Math.max(0.5, rayon);
  const u = enCarte(x, W);
  const v = enCarte(z, W);
  const d = e / W;
  t.y = H(u, v);
  t.gx = (H(u + d, v) - H(u - d, v)) / (2 * e);
  t.gz = (H(u, v + d) - H(u, v - d)) / (2 * e);
  const l = Math.hypot(t.gx, 1, t.gz);
  t.nx = -t.gx / l;
  t.ny = 1 / l;
  t.nz = -t.gz / l;
  return t;
}

/** Gives a stone the spin with which it rolls without slipping. */
export function spinPierre(b: PierreRoulante, t: TerrainPierre): void {
  const r = RAYON * b.taille;
  b.wx = (t.ny * b.vz - t.nz * b.vy) / r;
  b.wy = (t.nz * b.vx - t.nx * b.vz) / r;
  b.wz = (t.nx * b.vy - t.ny * b.vx) / r;
}

/** Friction of a bounce: it trades sliding for spin. */
export function accrochePierre(
  b: PierreRoulante,
  t: TerrainPierre,
  inertie = ROULEMENT.INERTIE,
): void {
  const { nx, ny, nz } = t;
  const r = RAYON * b.taille;
  const vn = b.vx * nx + b.vy * ny + b.vz * nz;
  const part = -inertie / (1 + inertie);
  const jx = part * (b.vx - vn * nx - r * (b.wy * nz - b.wz * ny));
  const jy = part * (b.vy - vn * ny - r * (b.wz * nx - b.wx * nz));
  const jz = part * (b.vz - vn * nz - r * (b.wx * ny - b.wy * nx));
  const k = 1 / (inertie * r);
  b.wx -= (ny * jz - nz * jy) * k;
  b.wy -= (nz * jx - nx * jz) * k;
  b.wz -= (nx * jy - ny * jx) * k;
  b.vx += jx;
  b.vy += jy;
  b.vz += jz;
}

/** Whether something that moves from a to b, seen from the other, comes nearer than `rayon`. */
export function contactPierre(
  ax: number,
  az: number,
  bx: number,
  bz: number,
  rayon: number,
): boolean {
  const dx = bx - ax;
  const dz = bz - az;
  const l = dx * dx + dz * dz;
  const t = l > 0 ? clampv(-(ax * dx + az * dz) / l, 0, 1) : 0;
  return Math.hypot(ax + t * dx, az + t * dz) < rayon;
}

const sol = creeTerrain();

function enLigne(b: PierreRoulante, t: number, G: number): void {
  b.x += b.vx * t;
  b.z += b.vz * t;
  b.altitude += b.vy * t - 0.5 * G * t * t;
  b.vy -= G * t;
}

/** Flies for `dt` seconds; answers what is left of them once it has landed. */
function vole(H: Sol, W: number, b: PierreRoulante, dt: number, r: typeof ROULEMENT): number {
  const frein = 1 / (1 + r.TRAINEE * Math.hypot(b.vx, b.vy, b.vz) * dt);
  b.vx *= frein;
  b.vy *= frein;
  b.vz *= frein;
  const garde = (t: number): number =>
    b.altitude +
    b.vy * t -
    0.5 * r.G * t * t -
    H(enCarte(b.x + b.vx * t, W), enCarte(b.z + b.vz * t, W));
  let reste = dt;
  for (let contacts = 0; b.vol && reste > COURT_S; ) {
    if (garde(reste) > 0) {
      enLigne(b, reste, r.G);
      terrainPierre(H, W, b.x, b.z, RAYON * b.taille, sol);
      reste = 0;
      break;
    }
    let avant = 0;
    let apres = reste;
    for (let k = 0; k < 16; k++) {
      const milieu = (avant + apres) / 2;
      if (garde(milieu) > 0) avant = milieu;
      else apres = milieu;
    }
    const t = (avant + apres) / 2;
    enLigne(b, t, r.G);
    reste -= t;
    contacts++;
    terrainPierre(H, W, b.x, b.z, RAYON * b.taille, sol);
    b.altitude = sol.y;
    const vn = b.vx * sol.nx + b.vy * sol.ny + b.vz * sol.nz;
    if (vn < 0) {
      pousse(b, -(1 + r.RESTITUTION) * vn);
      accrochePierre(b, sol, r.INERTIE);
      choc = true;
    }
    const saut = b.vx * sol.nx + b.vy * sol.ny + b.vz * sol.nz;
    // A hop shorter than a step is none, and a fold of the ground holds the stone.
    b.vol = contacts === 1 && (2 * saut) / (r.G * sol.ny) > dt;
    if (!b.vol) pousse(b, -saut);
  }
  b.hb = Math.max(0, b.altitude - sol.y);
  return reste;
}

/** Adds to the speed along the ground's normal. */
function pousse(b: PierreRoulante, v: number): void {
  b.vx += v * sol.nx;
  b.vy += v * sol.ny;
  b.vz += v * sol.nz;
}

function vise(b: PierreRoulante, vitesse: number): void {
  const k = vitesse / (Math.hypot(b.vx, b.vy, b.vz) || 1);
  b.vx *= k;
  b.vy *= k;
  b.vz *= k;
}

function roule(H: Sol, W: number, b: PierreRoulante, dt: number, r: typeof ROULEMENT): void {
  const k = 1 + r.INERTIE;
  const { gx, gz, nx, ny, nz } = sol;
  const s = Math.hypot(b.vx, b.vy, b.vz);
  b.vy = gx * b.vx + gz * b.vz;
  vise(b, s);
  const ox = b.vx;
  const oz = b.vz;
  const g = (r.G * ny * dt) / k;
  b.vx += g * nx;
  b.vy += g * (ny - 1 / ny);
  b.vz += g * nz;
  const frein = r.MU * r.G * ny + r.TRAINEE * s * s;
  const l = Math.hypot(b.vx, b.vy, b.vz) || 1;
  vise(b, l * Math.max(0, 1 - (frein * dt) / (k * l)));
  const mx = ((ox + b.vx) / 2) * dt;
  const mz = ((oz + b.vz) / 2) * dt;
  b.x += mx;
  b.z += mz;
  const y = H(enCarte(b.x, W), enCarte(b.z, W));
  // A climb spends energy, and the flat eats what is left: a tired stone stops for good.
  const chemin = Math.hypot(mx, mz, y - sol.y);
  vise(b, Math.sqrt(Math.max(0, s * s + (2 * (r.G * (sol.y - y) - frein * chemin)) / k)));
  b.hb = 0;
  b.altitude = y;
  spinPierre(b, sol);
}

/** Does the ground fall away under the stone faster than the stone itself would? */
function decolle(H: Sol, W: number, b: PierreRoulante, G: number): boolean {
  const vh = Math.hypot(b.vx, b.vz);
  if (!vh) return false;
  const e = Math.max(1, b.taille);
  const u = enCarte(b.x, W);
  const v = enCarte(b.z, W);
  const du = ((b.vx / vh) * e) / W;
  const dv = ((b.vz / vh) * e) / W;
  const courbure = (H(u + du, v + dv) - 2 * sol.y + H(u - du, v - dv)) / (e * e);
  return G + vh * vh * courbure < 0;
}

let choc = false;

/** Moves a stone by `dt` seconds, in place; true when it struck the ground. */
export function pasPierre(
  H: Sol,
  W: number,
  b: PierreRoulante,
  dt: number,
  r = ROULEMENT,
): boolean {
  if (!(dt > 0)) return false;
  choc = false;
  terrainPierre(H, W, b.x, b.z, RAYON * b.taille, sol);
  if (!b.vol && decolle(H, W, b, r.G)) {
    b.vol = true;
    b.altitude = sol.y;
  }
  const reste = b.vol ? vole(H, W, b, dt, r) : dt;
  if (!b.vol && reste > COURT_S) roule(H, W, b, reste, r);
  b.v = Math.hypot(b.vx, b.vz);
  b.repos = !b.vol && b.v < 1e-6 && Math.hypot(sol.gx, sol.gz) <= r.MU;
  if (b.v > 0) {
    b.dx = b.vx / b.v;
    b.dz = b.vz / b.v;
  }
  return choc;
}
