// Journal of real flights, each beside what the jump law says of the same lip over the same ground.
// Authors shape kickers and landings by it; play never reads it back.

import { arrondi, clampv } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { estMachineAuteur } from '../../commun/mode-auteur';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { hU } from '../../terrain/hauteurs/elevation';
import { G_SCALE, G_WORLD, trajectoire } from './saut';
import { G_SCALE_VOL } from './vol';

export const SAUTS_CLE = 'crivane.sauts';
const SAUTS_GARDE = 300;
/** Shorter flights aren't worth storing. */
const SAUTS_MIN_S = 0.3;
const JOURNAL_GARDE = 30;
/** Milliseconds between two noted points of a flight, and most of them. */
const POINT_MS = 100;
const POINTS_MAX = 60;

/** One flight. Places are world metres: x, height, z. */
export interface JumpRecord {
  /** Moment of the touchdown, in ms since 1970. */
  quand: number;
  v_levre_kmh: number;
  angle_deg: number;
  duree_s: number;
  hauteur_m: number;
  hauteur_calculee_m: number;
  /** Weight of flight, as a factor of the world's. */
  gravite: number;
  portee_mesuree_m: number;
  portee_calculee_m: number;
  ecart_m: number;
  duree_calculee_s: number;
  /** Between the nose at take-off and the way flown. */
  cap_ecart_deg: number;
  dep: number[];
  arr: number[];
  /** The way flown, as x, height, z, x, … */
  pts: number[];
}

/** The last flights, oldest first. */
export const sautJ: JumpRecord[] = [];

export const etatSauts = {
  sautDernier: null as JumpRecord | null,
  /** Greatest height and length for each flight weight. */
  sautMeilleur: {} as Record<number, { h: number; l: number }>,
};

interface Depart {
  x: number;
  y: number;
  z: number;
  /** Speeds in m/s, along the ground and upwards. */
  vh: number;
  vy: number;
  hx: number;
  hz: number;
  t: number;
  tPoint: number;
  pts: number[];
}

let depart: Depart | null = null;
let enVol = false;

let panneauSauts: (() => void) | undefined;

/** Hands over the panel that shows measured flights. */
export function panneauSautsInstalle(maj: () => void): void {
  panneauSauts = maj;
}

/** After a measured flight, a new start and a change of the flight's weight. */
export function sautHudMaj(): void {
  try {
    panneauSauts?.();
  } catch (e) {
    muet(e, 'sauts:panneau');
  }
}

const lieu = (x: number, y: number, z: number): number[] => [x, y, z].map((v) => arrondi(v, 1));

/** Flights that wait for a moment in which nobody rides: writing hundreds of them takes time. */
const aRanger: JumpRecord[] = [];

/** Once an image, in a pause too. */
export function sautsMaj(): void {
  const { playing, paused, arriveeOuverte } = etatJeu;
  if (aRanger.length > 0 && (!playing || paused || arriveeOuverte)) {
    sautsRange(...aRanger.splice(0).reverse());
  }
  if (paused) return;
  const { airborne, started } = etatLuge;
  const maintenant = performance.now();
  if (started && airborne && !enVol) depart = decolle(maintenant);
  if (airborne && depart) notePoint(depart, maintenant);
  if (!airborne && depart) {
    try {
      if (started) range(mesure(depart, maintenant));
    } catch (e) {
      muet(e, 'sauts:mesure');
    }
    depart = null;
  }
  enVol = airborne;
}

function decolle(t: number): Depart {
  const { rx, rz, ry, s, vy, ryaw } = etatLuge;
  return {
    x: wX(rx),
    y: ry,
    z: wZ(rz),
    vh: s * VITESSE_MS,
    vy: vy * 60,
    hx: Math.sin(ryaw),
    hz: Math.cos(ryaw),
    t,
    tPoint: 0,
    pts: [],
  };
}

function notePoint(d: Depart, t: number): void {
  if (t - d.tPoint < POINT_MS || d.pts.length >= 3 * POINTS_MAX) return;
  d.tPoint = t;
  d.pts.push(...lieu(wX(etatLuge.rx), etatLuge.ry, wZ(etatLuge.rz)));
}

function mesure(d: Depart, t: number): JumpRecord {
  const { rx, rz, ry, airPeak } = etatLuge;
  const dx = wX(rx) - d.x;
  const dz = wZ(rz) - d.z;
  const portee = Math.hypot(dx, dz);
  const hx = dx / (portee || 1);
  const hz = dz / (portee || 1);
  const vKmh = Math.hypot(d.vh, d.vy) * 3.6;
  const angleDeg = (Math.atan2(d.vy, d.vh) * 180) / Math.PI;
  const loi = trajectoire({
    x0: d.x,
    y0: d.y,
    z0: d.z,
    hx,
    hz,
    vKmh,
    angleDeg,
    g: G_WORLD * G_SCALE_VOL,
    sol: (x, z) => hU(enCarte(x), enCarte(z)),
  });
  return {
    quand: Date.now(),
    v_levre_kmh: Math.round(vKmh),
    angle_deg: arrondi(angleDeg, 1),
    duree_s: arrondi((t - d.t) / 1000, 2),
    hauteur_m: arrondi(airPeak, 2),
    hauteur_calculee_m: arrondi(loi.hauteurMax, 2),
    gravite: G_SCALE_VOL / G_SCALE,
    portee_mesuree_m: arrondi(portee, 1),
    portee_calculee_m: arrondi(loi.portee, 1),
    ecart_m: arrondi(portee - loi.portee, 1),
    duree_calculee_s: arrondi(loi.duree, 2),
    cap_ecart_deg: Math.round((Math.acos(clampv(hx * d.hx + hz * d.hz, -1, 1)) * 180) / Math.PI),
    dep: lieu(d.x, d.y, d.z),
    arr: lieu(wX(rx), ry, wZ(rz)),
    pts: d.pts,
  };
}

function range(saut: JumpRecord): void {
  sautJ.push(saut);
  if (sautJ.length > JOURNAL_GARDE) sautJ.shift();
  etatSauts.sautDernier = saut;
  sautHudMaj();
  if (saut.duree_s >= SAUTS_MIN_S) aRanger.push(saut);
}

/** The stored flights, newest first; none when the stored text can't be read. */
function sautsRanges(): unknown[] {
  const texte = localStorage.getItem(SAUTS_CLE);
  try {
    const liste: unknown = JSON.parse(texte ?? '[]');
    return Array.isArray(liste) ? liste : [];
  } catch {
    // Nothing can be saved from it, and it would keep every later flight out.
    return [];
  }
}

/** Stores flights, newest first, in front of the others. Players don't read them, and the more the
 * store is given, the later it puts their games on the disk. */
export function sautsRange(...sauts: JumpRecord[]): void {
  if (!estMachineAuteur()) return;
  try {
    const liste = [...sauts, ...sautsRanges()].slice(0, SAUTS_GARDE);
    localStorage.setItem(SAUTS_CLE, JSON.stringify(liste));
  } catch (e) {
    muet(e, 'sauts:ecriture');
  }
}
