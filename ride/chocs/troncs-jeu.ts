// Felled trunks on the snow. A sled that hits one pushes it off: it slides, rolls about its length
// and turns until friction stops it, and there it stays. Its circles in `OBSTACLES` only say where
// to look for it; what is hit is the round log itself.

import { type Object3D, Quaternion, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import type { Peintre } from '../../effects/traces/toile';
import { neigeMarquee } from '../../effects/traces/traces-neige';
import { VITESSE_MS } from '../../etat/etat-luge';
import type { recObjet } from '../../etat/etat-objets';
import { RAIL_DESSUS_M } from '../../terrain/objets/pose-decor';
import { type AxeModele, axeLongModele } from '../appuis/axe-modele';
import type { LogRecord, LogScar, ObstacleRecord } from './formes-chocs';
import { deplaceObstacle, OBSTACLES } from './obstacles';
import { pasPivot, pasRecul, reculTronc } from './tronc-recul';
import { reglages as reglagesTroncs } from './troncs';

export const reglages = {
  /** Share of the sled's speed that a log takes, its friction, and how far it goes at most. */
  TRONC_PART: 0.22,
  TRONC_MU: 0.62,
  TRONC_MAX_M: 3,
  ENABLE_TRONC_TRACE: true,
  /** Opacity of the groove and of its rim. */
  TRONC_TR_OP: 0.85,
  TRONC_TR_BOURR: 0.42,
};

/** Scars that the snow keeps. */
const TRONC_TR_MAX = 64;

export interface ContexteTroncs {
  /** Sets a placed object on the snow anew. */
  edPlaceRec(rec: recObjet): void;
  /** Tells the drawing that a placed object has moved. */
  bougeRacine(root: Object3D): void;
}

let contexte: ContexteTroncs | null = null;

export function troncsInstalle(c: ContexteTroncs): void {
  contexte = c;
}

const _trActifs: LogRecord[] = [];
/** What logs have ploughed, the newest last. */
export const trScars: LogScar[] = [];
/** How the model lies in its file; it is the same for all logs. */
let _trGeo: AxeModele | null = null;

function _troncAxe(T: LogRecord, ang: number): void {
  T.ca = Math.cos(ang - T.rotY);
  T.sa = Math.sin(ang - T.rotY);
  T.px = T.sa;
  T.pz = -T.ca;
}

function creeCercles(T: LogRecord, haut: number): ObstacleRecord[] {
  const rad = Math.max(0.45, T.ep / 2);
  const n = Math.max(1, Math.round(T.L / (2 * rad)));
  const h = clampv(haut, 0.5, reglagesTroncs.ENABLE_TRONC_OLLIABLE ? RAIL_DESSUS_M : haut);
  return Array.from({ length: n }, (_, k) => {
    const tOff = n === 1 ? 0 : (k / (n - 1) - 0.5) * (T.L - 2 * rad);
    return { u: T.u, v: T.v, rad, h, son: 'sapin', tronc: T, tOff };
  });
}

function poseCercles({ obs, u, v, ca, sa }: LogRecord): void {
  for (const o of obs) {
    const t = o.tOff! / worldMeters;
    deplaceObstacle(o, u + ca * t, v + sa * t);
  }
}

/**
 * Makes a placed log that stands in its last place something to hit; `gabarit` is the model that
 * it was copied from.
 */
export function troncEnregistre(rec: recObjet, gabarit: Object3D | undefined): LogRecord | null {
  _trGeo ??= gabarit ? axeLongModele(gabarit) : null;
  if (!_trGeo) return null;
  const { ang, long, larg, haut } = _trGeo;
  const { u, v, rotY, root } = rec;
  const scale = root.scale.x;
  const ep = Math.max(haut, larg) * scale;
  const T: LogRecord = {
    rec,
    u,
    v,
    rotY,
    roll: 0,
    ca: 1,
    sa: 0,
    px: 0,
    pz: -1,
    L: long * scale,
    ep,
    ray: Math.max(0.15, ep / 2),
    obs: [],
    actif: false,
    dx: 0,
    dz: 0,
    vit: 0,
    reste: 0,
    om: 0,
    scar: null,
  };
  _troncAxe(T, ang);
  T.obs = creeCercles(T, haut * scale);
  poseCercles(T);
  OBSTACLES.push(...T.obs);
  return T;
}

/** A sled of speed `vit` pushes the log that it has hit toward dx, dz. */
export function troncPousse(o: ObstacleRecord, dx: number, dz: number, vit: number): void {
  const T = o.tronc;
  if (!T || T.actif) return;
  const l = Math.hypot(dx, dz) || 1;
  const r = reglages;
  const { bouge, ...recul } = reculTronc({
    nx: dx / l,
    nz: dz / l,
    vms: Math.abs(vit) * VITESSE_MS,
    ca: T.ca,
    sa: T.sa,
    px: T.px,
    pz: T.pz,
    k2: (T.L * T.L) / 12,
    bras: o.tOff,
    part: r.TRONC_PART,
    mu: r.TRONC_MU,
    dmax: r.TRONC_MAX_M,
  });
  if (!bouge) return;
  Object.assign(T, recul);
  T.actif = true;
  _trActifs.push(T);
  if (!r.ENABLE_TRONC_TRACE) return;
  const x = wX(T.u);
  const z = wZ(T.v);
  T.scar = { x0: x, z0: z, x1: x, z1: z, ca: T.ca, sa: T.sa, L: T.L, ep: T.ep };
  if (trScars.push(T.scar) > TRONC_TR_MAX) trScars.shift();
}

/** Once an image, `dt` in seconds. */
export function majTroncs(dt: number): void {
  if (!_trGeo || dt <= 0) return;
  const mu = reglages.TRONC_MU;
  for (let i = _trActifs.length - 1; i >= 0; i--) {
    const T = _trActifs[i];
    const pas = Math.min(T.reste, T.vit * dt);
    T.reste -= pas;
    T.vit = pasRecul(T.vit, mu, dt);
    T.u += (T.dx * pas) / worldMeters;
    T.v += (T.dz * pas) / worldMeters;
    // Pushed along its length a log slides without rolling.
    T.roll -= (pas * (T.dx * T.px + T.dz * T.pz)) / T.ray;
    T.rotY += T.om * dt;
    T.om = pasPivot(T.om, mu, T.L, dt);
    _troncAxe(T, _trGeo.ang);
    _troncPose(T, _trGeo);
    if (T.scar) {
      T.scar.x1 = wX(T.u);
      T.scar.z1 = wZ(T.v);
      T.scar.ca = T.ca;
      T.scar.sa = T.sa;
      neigeMarquee(T.scar.x1, T.scar.z1, T.L / 2 + T.ep);
    }
    if ((T.reste > 0.0001 && T.vit > 0) || T.om !== 0) continue;
    T.actif = false;
    _trActifs.splice(i, 1);
  }
}

/** For benches: whatever `fait` does to a log, it lies as before afterwards, and so does the snow. */
export function troncEssaie<T>(log: LogRecord, fait: () => T): T {
  const { position, quaternion } = log.rec.root;
  const [place, tour] = [position.clone(), quaternion.clone()];
  const [avant, scars, actifs] = [{ ...log }, [...trScars], [..._trActifs]];
  try {
    return fait();
  } finally {
    Object.assign(log, avant);
    trScars.splice(0, trScars.length, ...scars);
    _trActifs.splice(0, _trActifs.length, ...actifs);
    if (_trGeo) _troncPose(log, _trGeo);
    // To the last digit.
    position.copy(place);
    quaternion.copy(tour);
    log.rec.root.updateWorldMatrix(true, true);
    contexte?.bougeRacine(log.rec.root);
  }
}

const _axe = new Vector3();
const _centre = new Vector3();
const _avant = new Vector3();
const _tourne = new Quaternion();

/** Lays the log where it is now, rolled about its middle: it is round, so its height stays. */
function _troncPose(T: LogRecord, { ang, cx, cy, cz }: AxeModele): void {
  const { rec, roll } = T;
  const { root } = rec;
  rec.u = T.u;
  rec.v = T.v;
  rec.rotY = T.rotY;
  contexte?.edPlaceRec(rec);
  _axe.set(Math.cos(ang), 0, Math.sin(ang)).applyQuaternion(root.quaternion);
  _centre.set(cx, cy, cz).multiply(root.scale);
  _avant.copy(_centre).applyQuaternion(root.quaternion);
  root.quaternion.premultiply(_tourne.setFromAxisAngle(_axe, roll));
  root.position.add(_avant).sub(_centre.applyQuaternion(root.quaternion));
  root.updateWorldMatrix(true, true);
  contexte?.bougeRacine(root);
  poseCercles(T);
}

/**
 * Paints what logs have ploughed into a canvas of tracks, where red digs and green heaps up. The
 * canvas shows `fen` metres around cx, cz in S pixels. Gives the number of scars in it.
 */
export const troncsPeints: Peintre = (g, cx, cz, fen, S) => {
  const r = reglages;
  const ech = S / fen;
  const { lineCap, lineJoin, lineWidth } = g;
  g.lineCap = g.lineJoin = 'round';
  let n = 0;
  for (const s of trScars) {
    const portee = 0.55 * fen + s.L;
    if (Math.abs((s.x0 + s.x1) / 2 - cx) > portee) continue;
    if (Math.abs((s.z0 + s.z1) / 2 - cz) > portee) continue;
    n++;
    balaie(g, s, cx, cz, ech, S, `rgba(0,255,0,${r.TRONC_TR_BOURR})`, 1.55 * s.ep);
    balaie(g, s, cx, cz, ech, S, `rgba(255,0,0,${r.TRONC_TR_OP})`, s.ep);
  }
  Object.assign(g, { lineCap, lineJoin, lineWidth });
  return n;
};

/** One stroke, so that it doesn't darken itself: the log's length at each step of its way. */
function balaie(
  g: CanvasRenderingContext2D,
  { x0, z0, x1, z1, ca, sa, L, ep }: LogScar,
  cx: number,
  cz: number,
  ech: number,
  S: number,
  couleur: string,
  large: number,
): void {
  const demi = Math.max(0.05, L / 2 - ep / 2);
  const n = Math.max(1, Math.ceil(Math.hypot(x1 - x0, z1 - z0) / Math.max(0.05, 0.4 * ep)));
  g.strokeStyle = couleur;
  g.lineWidth = Math.max(1.6, large * ech);
  g.beginPath();
  for (let k = 0; k <= n; k++) {
    const x = x0 + ((x1 - x0) * k) / n - cx;
    const z = z0 + ((z1 - z0) * k) / n - cz;
    g.moveTo((x - ca * demi) * ech + S / 2, (z - sa * demi) * ech + S / 2);
    g.lineTo((x + ca * demi) * ech + S / 2, (z + sa * demi) * ech + S / 2);
  }
  g.stroke();
}
