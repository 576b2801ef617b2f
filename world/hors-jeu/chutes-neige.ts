// Clumps of snow that break loose, tumble down, lie in the way for some seconds and melt into the
// snow. Waiting: whoever lets one go adds it with `neigeTombe`.

import type { Object3D } from 'three';
import { playDistant } from '../../audio/audio-jeu';
import { lerpv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { gerbe3 } from '../../effects/gerbe/gerbe-jeu';
import { contexteTraces, tracesInstalle } from '../../effects/traces/contexte';
import type { ObstacleRecord } from '../../ride/chocs/formes-chocs';
import { buildObstacleGrid, OBSTACLES } from '../../ride/chocs/obstacles';
import { hU } from '../../terrain/hauteurs/elevation';
import { avalancheAnnexe } from '../avalanches/avalanches';

/** Seconds for which a clump lies in the way, and in which it sinks. */
export const SNOWFALL_LIFE = 6;
const FONTE_S = 1.2;
/** Metres over the snow from which it falls. */
const SNOWFALL_RISE = 3;
/** Bounces on its way, and the height that each keeps of the one before. */
const SNOWFALL_REBONDS = 5;
const SNOWFALL_AMORTI = 0.45;
/** Share of its radius at which its middle lies. */
const ASSISE = 0.6;
const SON_POUF = './assets/audio/sfx/poof_powder.mp3';

export interface ChuteNeige {
  /** Stands in the scene; the clump takes it away at its end. */
  m: Object3D;
  /** Radius in metres. */
  R: number;
  /** Way on the map, and seconds that it takes. */
  u0: number;
  v0: number;
  u1: number;
  v1: number;
  dur: number;
  /** Height of its first bounce in metres, and its spin in rad/s. */
  hop: number;
  rot: { x: number; y: number; z: number };
  /** A big one: one hears it land. */
  boss?: boolean;
  /** Seconds until it breaks loose. */
  attente?: number;
}

interface Bloc extends ChuteNeige {
  etat: 'chute' | 'pose' | 'fond';
  /** Seconds in this state; below 0 it hasn't broken loose. */
  t: number;
  /** In the rider's way. */
  ob: ObstacleRecord | null;
}

const _sfBlocs: Bloc[] = [];
let la = false;

export function neigeTombe(chute: ChuteNeige): void {
  installe();
  chute.m.visible = false;
  _sfBlocs.push({ ...chute, etat: 'chute', t: -(chute.attente ?? 0), ob: null });
}

/** Clumps move with the avalanches, and leave prints as their blocks do. */
function installe(): void {
  if (la) return;
  la = true;
  avalancheAnnexe({ vit: updateSnowFall, raz: sfReset });
  const { blocs } = contexteTraces;
  tracesInstalle({
    blocs(visite) {
      blocs?.(visite);
      for (const { etat, u1, v1, R } of _sfBlocs) if (etat === 'pose') visite(wX(u1), wZ(v1), R);
    },
  });
}

/** Height in metres of the bounce when the share `k` of the way is done. */
export function arche(k: number, hop: number): number {
  const s = SNOWFALL_REBONDS * k;
  const n = Math.floor(s);
  return Math.abs(Math.sin((s - n) * Math.PI)) * hop * SNOWFALL_AMORTI ** n * (1 - k);
}

/** Powder that a landing throws up. */
export function sfPuff(x: number, y: number, z: number, n: number): void {
  const r = Math.random;
  for (let i = 0; i < n; i++) {
    const cap = 2 * Math.PI * r();
    const v = 3 + 4 * r();
    gerbe3()?.souffle({
      x: x + 2 * r() - 1,
      y: y + 0.4 + r(),
      z: z + 2 * r() - 1,
      sol: y,
      vx: Math.cos(cap) * v,
      vy: 1.2 + 1.4 * r(),
      vz: Math.sin(cap) * v,
      vie: 0.9 + 0.7 * r(),
      taille: 3 + 4 * r(),
    });
  }
}

/** Falls by `dt` seconds; answers whether it has landed. */
function tombe(b: Bloc, dt: number): boolean {
  if (b.t < 0) return false;
  const { m, rot, R } = b;
  m.visible = true;
  const k = Math.min(1, b.t / b.dur);
  // A straight line between both ends would pass under a bulge of the slope.
  const u = lerpv(b.u0, b.u1, k);
  const v = lerpv(b.v0, b.v1, k);
  const haut = SNOWFALL_RISE * (1 - k) ** 2 + arche(k, b.hop);
  m.position.set(wX(u), hU(u, v) + ASSISE * R + haut, wZ(v));
  const tour = (0.35 + 0.65 * (1 - k)) * dt;
  m.rotation.x += rot.x * tour;
  m.rotation.y += rot.y * tour;
  m.rotation.z += rot.z * tour;
  if (k < 1) return false;
  b.etat = 'pose';
  b.t = 0;
  const { x, y, z } = m.position;
  sfPuff(x, y - ASSISE * R, z, b.boss ? 6 : 3);
  if (b.boss) {
    try {
      playDistant(SON_POUF, { volume: 0.55, cutoff: 3200, reverb: 0.3 });
    } catch (e) {
      muet(e, 'chutes-neige:son');
    }
  }
  b.ob = { u, v, rad: 1.15 * R, h: 1.6 * R };
  OBSTACLES.push(b.ob);
  return true;
}

/** No longer in the way. Others may have been added since: its place is looked up. */
function libere(b: Bloc): boolean {
  const k = b.ob ? OBSTACLES.indexOf(b.ob) : -1;
  if (k >= 0) OBSTACLES.splice(k, 1);
  b.ob = null;
  return k >= 0;
}

function fond(b: Bloc, dt: number): void {
  const k = Math.min(1, b.t / FONTE_S);
  b.m.position.y = hU(b.u1, b.v1) + (ASSISE - 2.2 * k) * b.R;
  b.m.scale.multiplyScalar(0.994 ** (60 * dt));
  if (k < 1) return;
  b.m.removeFromParent();
  _sfBlocs.splice(_sfBlocs.indexOf(b), 1);
}

/** Moves all clumps. */
export function updateSnowFall(dt: number): void {
  let change = false;
  for (let i = _sfBlocs.length - 1; i >= 0; i--) {
    const b = _sfBlocs[i];
    b.t += dt;
    if (b.etat === 'chute') change = tombe(b, dt) || change;
    else if (b.etat === 'fond') fond(b, dt);
    else if (b.t > SNOWFALL_LIFE) {
      b.etat = 'fond';
      b.t = 0;
      change = libere(b) || change;
    }
  }
  if (change) buildObstacleGrid();
}

/** A new descent finds none. */
export function sfReset(): void {
  if (!_sfBlocs.length) return;
  for (const b of _sfBlocs) {
    b.m.removeFromParent();
    libere(b);
  }
  _sfBlocs.length = 0;
  buildObstacleGrid();
}
