// What the sled touches at a point. Circles come first, then placed objects, each by the shape that
// suits it: box, circle, walls of a rock, side of a rail; last the sides of kickers. The first that is
// found answers; of circles that overlap, the one in which the sled is deepest, or it would be pushed from
// one through the other.

import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { duPas } from '../../commun/essai';
import { etatLuge, LUGE_SEAT_HALFW } from '../../etat/etat-luge';
import { type CarteHauteurs, editObjects, type recObjet } from '../../etat/etat-objets';
import { genre } from '../../terrain/objets/genres';
import { hauteurSurCarte } from '../../terrain/objets/tremplin';
import { estModeleCarriereRocheux, passeDessusRoche } from '../../terrain/rochers/barres-rocheuses';
import { estRocheRelief } from '../../terrain/rochers/relief-naturel';
import { contactRocheRelief } from '../../terrain/rochers/roche-relief';
import { hJeuU } from '../appuis/sol-jouable';
import { contactEntreeRelief } from '../appuis/surfaces-portantes';
import { dessusToit } from '../figures/faitage';
import { gapTroncContact, hautObstacle, rayonObstacleEditeur } from '../figures/gap-obstacle';
import { contactFilet } from './contact-filet';
import { contactRailPose } from './contact-rail';
import { toucheFlanc } from './flanc-tremplin';
import type { ObstacleRecord, Touche } from './formes-chocs';
import {
  aPortee,
  cleRang,
  edGrid,
  edPortee,
  OB_CELL,
  OBSTACLES,
  obGrid,
  obPortee,
} from './obstacles';

/** Top of what has none of its own, in metres. */
export const OBSTACLE_HIT_H = 3;
/** Metres between a circle and the sled that leans on it. */
export const FREIN_ECART_M = 0.1;
/** The same for a box: half the length of the sled. */
const BOITE_ECART_M = 0.6;
/** A sled this far below the top of something rides onto it. */
const MARGE_DESSUS_M = 0.2;
/** Metres around the sled within which the open side of a quarry wall is looked for. */
const OUVERT_M = 1.5;

/** What the sled leaned on in its last step, until it has moved clear: it must not rattle there. */
const appui = duPas({ sur: null as object | null });
/** The question is asked for the sled itself, on its way from the last step's place. */
let enChemin = false;

/** Top of an obstacle above the snow at a point. */
export function hObstacle(
  o: Pick<ObstacleRecord, 'h'> & Pick<recObjet, 'obstacleSurface'>,
  u = etatLuge.rx,
  v = etatLuge.rz,
): number {
  if (!o.obstacleSurface) return hautObstacle(o, OBSTACLE_HIT_H);
  const h = hauteurSurCarte(o.obstacleSurface, wX(u), wZ(v));
  return Number.isNaN(h) ? Number.NEGATIVE_INFINITY : h - hJeuU(u, v);
}

/** Does a sled `alt` metres above the snow pass over? */
export function auDessus(
  o: Parameters<typeof hObstacle>[0],
  alt: number,
  u?: number,
  v?: number,
): boolean {
  return alt > hObstacle(o, u, v);
}

/**
 * What a sled `alt` metres above its ground touches at u, v. `tronc`: branches let it through, and only
 * so many metres around the middle of a tree hold it.
 */
export function hitObstacleAt(u: number, v: number, alt = 0, tronc = Infinity): Touche | null {
  enChemin = u === etatLuge.rx && v === etatLuge.rz;
  const touche =
    toucheCercle(u, v, alt, tronc) ??
    touchePose(u, v, alt) ??
    (enChemin ? toucheFlanc(u, v) : null);
  if (enChemin && !touche) appui.sur = null;
  enChemin = false;
  return touche;
}

/** Room that `o` takes beyond its own size while the sled leans on it. */
function marge(o: object, ecart: number): number {
  return enChemin && o === appui.sur ? ecart : 0;
}

function retient<T>(o: object, touche: T): T {
  if (enChemin) appui.sur = o;
  return touche;
}

function toucheCercle(u: number, v: number, alt: number, tronc: number): Touche | null {
  if (!obGrid) return null;
  const u0 = enChemin ? etatLuge.prevU : u;
  const v0 = enChemin ? etatLuge.prevV : v;
  const loin = (obPortee * worldMeters) ** 2;
  let touche: ObstacleRecord | null = null;
  let fond = 0;
  const i = Math.floor((u + obPortee) / OB_CELL);
  const j = Math.floor((v + obPortee) / OB_CELL);
  for (let a = Math.floor((u - obPortee) / OB_CELL); a <= i; a++) {
    for (let b = Math.floor((v - obPortee) / OB_CELL); b <= j; b++) {
      const cellule = obGrid.get(cleRang(a, b));
      if (!cellule) continue;
      for (let k = 0; k < cellule.length; k++) {
        const o = OBSTACLES[cellule[k]];
        const du = (u - o.u) * worldMeters;
        const dv = (v - o.v) * worldMeters;
        // Far the most are trees out of reach: these lines are most of what a step costs.
        const d2 = du * du + dv * dv;
        if (d2 >= loin) continue;
        if (d2 >= (o.rad + FREIN_ECART_M) ** 2 && !o.tronc && !o.long) continue;
        if (o.tree && d2 > tronc * tronc) continue;
        if (auDessus(o, alt)) continue;
        if (o.tronc) {
          const contact = gapTroncContact(u, v, o.tronc, worldMeters);
          if (contact) return { ...o, ...contact };
          continue;
        }
        if (o.long) {
          const contact = contactFilet(o, o.long, u0, v0, u, v);
          if (contact) return contact;
          continue;
        }
        const dedans = o.rad + marge(o, FREIN_ECART_M) - Math.sqrt(d2);
        if (dedans <= fond) continue;
        fond = dedans;
        touche = o;
      }
    }
  }
  return touche && retient(touche, touche);
}

/** The same for placed objects alone. */
export function touchePose(u: number, v: number, alt: number): Touche | null {
  if (!edGrid) return null;
  const i = Math.floor((u + edPortee) / OB_CELL);
  const j = Math.floor((v + edPortee) / OB_CELL);
  for (let a = Math.floor((u - edPortee) / OB_CELL); a <= i; a++) {
    for (let b = Math.floor((v - edPortee) / OB_CELL); b <= j; b++) {
      const cellule = edGrid.get(cleRang(a, b));
      if (!cellule) continue;
      for (let k = 0; k < cellule.length; k++) {
        const rec = editObjects[cellule[k]];
        if (!rec) continue;
        const du = (u - rec.u) * worldMeters;
        const dv = (v - rec.v) * worldMeters;
        if (!aPortee(cellule[k], du, dv)) continue;
        const touche = hitRec(rec, u, v, alt);
        if (touche) return touche;
      }
    }
  }
  return null;
}

/** Height of the sled: its own on its way, else `alt` above the snow. */
function altitude(u: number, v: number, alt: number): number {
  return enChemin ? etatLuge.ry : hJeuU(u, v) + alt;
}

function corps(rec: recObjet, rad: number): Touche {
  const { u, v, type } = rec;
  const { pierre, son, filet } = genre(type);
  return { u, v, rad, pierre, son: son ?? 'rocher', filet };
}

/** Does the sled touch this placed object? */
export function hitRec(rec: recObjet, u: number, v: number, alt: number): Touche | null {
  const { type } = rec;
  if (genre(type).rail) return contactRailPose(rec, u, v, alt, enChemin);
  if (estRocheRelief(type)) return toucheRoche(rec, u, v, alt);
  if (estModeleCarriereRocheux(type) && rec.obstacleSurface) {
    const dessus = hObstacle(rec, u, v);
    // A buried foot stops nothing, and the top carries.
    if (!(dessus > 0.1) || alt >= dessus - MARGE_DESSUS_M || vientDuDessus(rec)) return null;
  }
  if (auDessus(rec, alt, u, v)) return null;
  if (rec.box) {
    const touche = toucheBoite(rec, rec.box, u, v, alt);
    const K = rec.obstacleSurface;
    return touche && K ? versOuvert(touche, K, u, v, altitude(u, v, alt)) : touche;
  }
  const du = (u - rec.u) * worldMeters;
  const dv = (v - rec.v) * worldMeters;
  const rad = rayonObstacleEditeur(rec);
  if (du * du + dv * dv >= (rad + marge(rec, FREIN_ECART_M)) ** 2) return null;
  return retient(rec, corps(rec, rad));
}

/** Was the sled on the top of this rock a step ago? */
function vientDuDessus({ type, obstacleSurface }: recObjet): boolean {
  const { prevU, prevV, ry } = etatLuge;
  return enChemin && passeDessusRoche(type, obstacleSurface, wX(prevU), wZ(prevV), ry);
}

function toucheRoche(rec: recObjet, u: number, v: number, alt: number): Touche | null {
  const x = wX(u);
  const z = wZ(v);
  const x0 = enChemin ? wX(etatLuge.prevU) : x;
  const z0 = enChemin ? wZ(etatLuge.prevV) : z;
  const y = altitude(u, v, alt);
  const K = rec.obstacleSurface;
  const bord = enChemin && K ? contactEntreeRelief(K, x0, z0, x, z, y) : null;
  if (!bord && vientDuDessus(rec)) return null;
  const r = LUGE_SEAT_HALFW;
  const mur = bord ?? contactRocheRelief(rec.reliefCollision, x0, z0, x, z, y + r, r);
  if (!mur) return null;
  // Where two blocks meet, the way out of one wall may lead behind the other.
  const coin = contactRocheRelief(rec.reliefCollision, x0, z0, mur.x, mur.z, y + r, 0.9 * r);
  return {
    ...corps(rec, r),
    pierre: true,
    out: { u: enCarte(coin ? x0 : mur.x), v: enCarte(coin ? z0 : mur.z) },
    n: { x: mur.nx, z: mur.nz },
    paroi: true,
  };
}

/** A quarry wall's stone fills only a part of its box: the way out leads to where it is open nearest. */
function versOuvert(touche: Touche, K: CarteHauteurs, u: number, v: number, y: number): Touche {
  for (let r = 0.1; r < OUVERT_M; r += 0.1) {
    for (let a = 0; a < 2 * Math.PI; a += Math.PI / 8) {
      const x = Math.sin(a);
      const z = Math.cos(a);
      if (hauteurSurCarte(K, wX(u) + r * x, wZ(v) + r * z) > y + MARGE_DESSUS_M) continue;
      const out = { u: u + (r * x) / worldMeters, v: v + (r * z) / worldMeters };
      return { ...touche, out, n: { x, z } };
    }
  }
  return touche;
}

function toucheBoite(
  rec: recObjet,
  { hx, hz, cx = 0, cz = 0 }: NonNullable<recObjet['box']>,
  u: number,
  v: number,
  alt: number,
): Touche | null {
  const c = Math.cos(rec.rotY);
  const s = Math.sin(rec.rotY);
  const du = (u - rec.u) * worldMeters;
  const dv = (v - rec.v) * worldMeters;
  const lx = du * c - dv * s - cx;
  const lz = du * s + dv * c - cz;
  const m = marge(rec, BOITE_ECART_M);
  const px = hx + m - Math.abs(lx);
  const pz = hz + m - Math.abs(lz);
  if (px <= 0 || pz <= 0) return null;
  if (rec.faitage) {
    const { slide, slideOffT } = etatLuge;
    if (slideOffT > 0 && slide?.rail.rec.chalet === rec) return null;
    // On the ridge the sled slides, above the roof it flies; only a chimney still stands in its way.
    const toit = dessusToit(rec, wX(u), wZ(v));
    if (toit !== null && altitude(u, v, alt) >= toit - MARGE_DESSUS_M) return null;
  }
  const nx = px <= pz ? (lx < 0 ? -1 : 1) : 0;
  const nz = px <= pz ? 0 : lz < 0 ? -1 : 1;
  const ox = cx + (nx ? nx * (hx + BOITE_ECART_M) : lx);
  const oz = cz + (nz ? nz * (hz + BOITE_ECART_M) : lz);
  return retient(rec, {
    ...corps(rec, Math.max(hx, hz)),
    out: {
      u: rec.u + (ox * c + oz * s) / worldMeters,
      v: rec.v + (oz * c - ox * s) / worldMeters,
    },
    n: { x: nx * c + nz * s, z: nz * c - nx * s },
  });
}
