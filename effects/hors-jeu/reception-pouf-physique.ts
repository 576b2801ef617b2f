// Trial law for the snow of a landing, by mass and energy: the shock packs the loose layer under the
// runners, a part of what it packs is thrown out, and that jet gets a small share of the energy.
// Kilograms, metres, seconds, joules. The sled feels nothing of it.
import { clampv } from '../../commun/calcul';
import type { Point } from '../gerbe/gerbe-ejection';
import { RECEPTION_NEIGE } from '../gerbe/reception-neige';

export const POUF_PHYSIQUE = {
  LARGEUR_PATIN: 0.07,
  /** Loose snow on untouched ground: its depth, its density, and how it resists at its surface. */
  EPAISSEUR_MEUBLE: 0.18,
  DENSITE_NEIGE: 180,
  PRESSION: 5000,
  /** Shares: of the shock that packs snow, of packed snow that flies, of the energy that drives it. */
  PART_COMPRESSION: 0.15,
  PART_EJECTION: 0.25,
  RENDEMENT_JET: 0.006,
  /** Friction across and along the runners, for each unit of the shock. */
  FROTTEMENT_TRAVERS: 0.22,
  FROTTEMENT_AXIAL: 0.025,
  /** One packet is one puff. */
  MASSE_PAQUET: 0.0005,
} as const;

export interface GeometriePouf {
  longueur: number;
  /** From the axis to each runner. */
  ecartement: number;
  /** How steeply snow leaves. */
  angle: number;
  gravite: number;
}

export interface Impact {
  x: number;
  z: number;
  yaw: number;
  vx: number;
  vy?: number;
  vz: number;
  normale?: Point;
  /** Speed into the snow; the velocity tells it when absent. */
  vNormal?: number;
  masse?: number;
  /** How much of a flight it was, and how packed the snow is, 0 to 1. */
  contact?: number;
  damage?: number;
  geometrie: GeometriePouf;
  sol: (x: number, z: number) => number;
  rnd?: () => number;
}

export interface Paquet extends Point {
  vx: number;
  vy: number;
  vz: number;
  sol: number;
  /** Seconds after the first contact at which it leaves. */
  retard: number;
  masse: number;
  densite: number;
}

const produit = (a: Point, b: Point): number => a.x * b.x + a.y * b.y + a.z * b.z;

function unitaire(x: number, y: number, z: number): Point {
  const l = Math.hypot(x, y, z);
  if (!(l >= 1e-8)) throw new Error('Repère de réception dégénéré.');
  return { x: x / l, y: y / l, z: z / l };
}

/** Where the energy of a landing goes. */
export function preparePoufReception(o: Impact) {
  const r = POUF_PHYSIQUE;
  if (!(o.geometrie?.longueur > 0 && o.geometrie.ecartement > 0)) {
    throw new Error('Le pouf exige les dimensions des patins de la gerbe.');
  }
  const n = o.normale ? unitaire(o.normale.x, o.normale.y, o.normale.z) : { x: 0, y: 1, z: 0 };
  const [ax, az] = [Math.sin(o.yaw), Math.cos(o.yaw)];
  const an = ax * n.x + az * n.z;
  const t = unitaire(ax - an * n.x, -an * n.y, az - an * n.z);
  const l = { x: n.y * t.z - n.z * t.y, y: n.z * t.x - n.x * t.z, z: n.x * t.y - n.y * t.x };
  const v = { x: o.vx || 0, y: o.vy || 0, z: o.vz || 0 };
  const vn = Math.max(0, o.vNormal ?? -produit(v, n));
  const masse = Math.max(0, o.masse ?? RECEPTION_NEIGE.MASSE_KG);
  const contact = clampv(o.contact ?? 1, 0, 1);
  const damage = clampv(o.damage ?? 0, 0, 1);

  const energieNormale = 0.5 * masse * vn * vn * contact;
  const choc = masse * vn * contact;
  const lat = produit(v, l);
  const long = produit(v, t);
  /** Speed that friction takes of `vitesse`. */
  const freine = (vitesse: number, frottement: number): number =>
    masse > 0 ? Math.min(Math.abs(vitesse), (frottement * choc) / masse) : 0;
  const dLat = freine(lat, r.FROTTEMENT_TRAVERS);
  const dLong = freine(long, r.FROTTEMENT_AXIAL);
  const energieFrottement =
    masse * (dLat * (Math.abs(lat) - dLat / 2) + dLong * (Math.abs(long) - dLong / 2));

  // Packed snow is thinner and resists more. The deeper it is pressed, the harder it gets, so the
  // runners never reach its bottom, however fast they come down.
  const aire = 2 * o.geometrie.longueur * r.LARGEUR_PATIN * contact;
  const couche = r.EPAISSEUR_MEUBLE * (1 - 0.8 * damage);
  const travail = r.PRESSION * (1 + 4 * damage) * aire * couche;
  const part = aire > 0 ? 1 - Math.exp((-r.PART_COMPRESSION * energieNormale) / travail) : 0;
  const profondeur = couche * part;
  const masseNeige = r.DENSITE_NEIGE * aire * profondeur * r.PART_EJECTION;
  const oblique = Math.hypot(lat, vn);
  return {
    n,
    t,
    l,
    vn,
    masse,
    lat,
    long,
    energieNormale,
    energieFrottement,
    energieJet: r.RENDEMENT_JET * (energieNormale + energieFrottement) * part,
    profondeur,
    masseNeige,
    nombre: Math.min(RECEPTION_NEIGE.MAX, Math.round(masseNeige / r.MASSE_PAQUET)),
    duree: vn > 0 ? (2 * profondeur) / vn : 0,
    deltaLat: Math.sign(lat) * dLat,
    deltaLong: Math.sign(long) * dLong,
    /** How much more leaves on the side toward which the sled moves. */
    biais: oblique > 0 ? (RECEPTION_NEIGE.TRAVERS_BIAIS * lat) / oblique : 0,
    nombreEmis: 0,
    masseEmise: 0,
    energieEmise: 0,
    /** Spent on lifting the packets to where they are born. */
    energieLevage: 0,
  };
}
export type BilanPouf = ReturnType<typeof preparePoufReception>;

/** Throws the packets of a landing; `nombreEmis` of the answer says how many. */
export function emetPoufReception(o: Impact, emet: (p: Paquet) => void): BilanPouf {
  const b = preparePoufReception(o);
  const { nombre, n, t, l } = b;
  if (!nombre || !(b.energieJet > 0)) return b;
  const R = o.rnd ?? Math.random;
  const g = o.geometrie;
  const masse = b.masseNeige / nombre;
  const densite = masse / POUF_PHYSIQUE.MASSE_PAQUET;
  const paquets: Paquet[] = [];
  let carres = 0;
  let levage = 0;
  for (let i = 0; i < nombre; i++) {
    const cote = Math.abs(b.biais) < 1e-8 ? (i % 2 ? 1 : -1) : R() < 0.5 + b.biais ? 1 : -1;
    const long = (R() - 0.5) * g.longueur;
    const lat = cote * (g.ecartement + (R() - 0.5) * POUF_PHYSIQUE.LARGEUR_PATIN);
    // The shock swells and fades; meanwhile the sled moves on.
    const retard = (b.duree * Math.acos(1 - 2 * R())) / Math.PI;
    const [dt, dl] = [long + b.long * retard, lat + b.lat * retard];
    const x = o.x + t.x * dt + l.x * dl;
    const z = o.z + t.z * dt + l.z * dl;
    const sol = o.sol(x, z);
    const f = 0.55 + 0.9 * R();
    const vn = b.vn * Math.sin(g.angle) * f;
    const vl = cote * b.vn * Math.cos(g.angle) * f + b.deltaLat;
    const vt = b.deltaLong + (R() - 0.5) * b.vn * 0.12;
    const haut = 0.02 + R() * b.profondeur * 0.3;
    carres += vn * vn + vl * vl + vt * vt;
    levage += masse * g.gravite * haut;
    paquets.push({
      x,
      y: sol + haut,
      z,
      sol,
      vx: n.x * vn + l.x * vl + t.x * vt,
      vy: n.y * vn + l.y * vl + t.y * vt,
      vz: n.z * vn + l.z * vl + t.z * vt,
      retard,
      masse,
      densite,
    });
  }
  if (!(levage < b.energieJet)) return b;
  // Directions and proportions stand; the energy that is left sets how fast all of it goes.
  const gain = Math.sqrt((2 * (b.energieJet - levage)) / (masse * carres));
  for (const p of paquets) {
    p.vx *= gain;
    p.vy *= gain;
    p.vz *= gain;
    emet(p);
  }
  b.nombreEmis = nombre;
  b.masseEmise = b.masseNeige;
  b.energieEmise = b.energieJet - levage;
  b.energieLevage = levage;
  return b;
}
