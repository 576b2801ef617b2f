// A rail met from the side or at its end is a wall: the sled stops at it and runs along it. Nothing
// is thrown back, and nothing is punished but the trick chain.
import { clampv, lerpv } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatLuge, LUGE_SEAT_HALFW, lugeEcrite } from '../../etat/etat-luge';
import type { RailRec, recObjet } from '../../etat/etat-objets';
import { angleProche } from '../../terrain/formes/versants';
import { hJeuU } from '../appuis/sol-jouable';
import { solSurSurfaces } from '../appuis/surfaces-portantes';
import { surfacesRoche } from '../appuis/tremplins-poses';
import { trickCasse } from '../figures/chaine-tricks';
import { RAILS, railDessus, reglages } from '../figures/rails';
import { angleAuRail, monteeSurRail } from '../figures/slide';
import { carreActive } from '../glisse/glisse-v2';
import { lugeEcartee } from '../glisse/remise-luge';
import type { Touche } from './formes-chocs';

/** Less of a rail than this above the snow stops nothing. */
const EMERGE_M = 0.1;
/** From this far below its top the sled rides onto a rail. */
const DESSUS_M = 0.2;

type Barre = Pick<RailRec, 'cap' | 'demiLong' | 'demiLargeur'>;

export interface RailExpose extends Barre {
  /** From the middle of the rail to the middle of what emerges, along the axis. */
  decalage: number;
}

/**
 * The part of a rail that stands out of the snow; null when none does. `hauteur` is the height of
 * its top above the snow, so many metres along its axis from its middle.
 */
export function empriseRailExpose(rail: Barre, hauteur: (le: number) => number): RailExpose | null {
  const { cap, demiLong, demiLargeur } = rail;
  const bout = (sens: number): number => {
    let sous = 0;
    for (let d = 0; d <= 2 * demiLong; sous = d, d += 0.5) {
      if (!(hauteur(sens * (demiLong - d)) > EMERGE_M)) continue;
      let dehors = d;
      for (let k = 0; k < 10; k++) {
        const m = (sous + dehors) / 2;
        if (hauteur(sens * (demiLong - m)) > EMERGE_M) dehors = m;
        else sous = m;
      }
      return sens * (demiLong - dehors);
    }
    return Number.NaN;
  };
  const a = bout(-1);
  const b = bout(1);
  if (Number.isNaN(a + b)) return null;
  return { cap, demiLargeur, demiLong: Math.max(0.01, (b - a) / 2), decalage: (a + b) / 2 };
}

export interface ContactRail {
  /** Where the move ends now, and the way the face looks there. */
  x: number;
  z: number;
  nx: number;
  nz: number;
  /** Place on the axis beside the first contact. */
  hx: number;
  hz: number;
}

/**
 * First face of a rail that a move from x0, z0 to x, z meets, in metres from the rail's middle;
 * `rayon` widens the rail all around. A sled on its way out is free to go.
 */
export function contactRail(
  { cap, demiLong, demiLargeur }: Barre,
  x0: number,
  z0: number,
  x: number,
  z: number,
  rayon = 0,
): ContactRail | null {
  const ax = Math.sin(cap);
  const az = Math.cos(cap);
  // Along the axis, then across it.
  const p0 = x0 * ax + z0 * az;
  const p1 = z0 * ax - x0 * az;
  const q0 = x * ax + z * az;
  const q1 = z * ax - x * az;
  const h0 = demiLong + rayon;
  const h1 = demiLargeur + rayon;
  let t = 0;
  let travers = false;
  let cote = 0;
  if (Math.abs(p0) < h0 && Math.abs(p1) < h1) {
    travers = h0 - Math.abs(p0) >= h1 - Math.abs(p1);
    cote = (travers ? p1 : p0) < 0 ? -1 : 1;
    if (travers ? q1 * cote >= h1 : q0 * cote >= h0) return null;
  } else {
    let sortie = 1;
    for (let k = 0; k < 2; k++) {
      const p = k ? p1 : p0;
      const d = k ? q1 - p1 : q0 - p0;
      const h = k ? h1 : h0;
      if (Math.abs(d) < 1e-12) {
        if (Math.abs(p) > h) return null;
        continue;
      }
      const s = d > 0 ? -1 : 1;
      const entree = (s * h - p) / d;
      if (entree >= t) {
        t = entree;
        travers = k === 1;
        cote = s;
      }
      sortie = Math.min(sortie, (-s * h - p) / d);
    }
    if (cote === 0 || t > sortie) return null;
  }
  const dehors = cote * ((travers ? h1 : h0) + 0.001);
  const le = travers ? q0 : dehors;
  const la = travers ? dehors : q1;
  // Away from the ends, where the top is sure to be found.
  const bord = demiLong - Math.min(0.6, 0.25 * demiLong);
  const touche = clampv(lerpv(p0, q0, t), -bord, bord);
  return {
    x: le * ax - la * az,
    z: le * az + la * ax,
    nx: travers ? -cote * az : cote * ax,
    nz: travers ? cote * ax : cote * az,
    hx: touche * ax,
    hz: touche * az,
  };
}

/** Speed after a contact: only what goes into the face is lost. */
export function vitesseAuContact(
  vx: number,
  vz: number,
  nx: number,
  nz: number,
): { x: number; z: number } {
  const e = Math.min(0, vx * nx + vz * nz);
  return { x: vx - nx * e, z: vz - nz * e };
}

function railDe(rec: recObjet): RailRec | null {
  for (const R of RAILS) if (R.rec === rec) return R;
  return null;
}

/** What emerges of each rail, read once: a dozen rays each. */
const exposes = new WeakMap<RailRec, RailExpose | null>();

function exposeDe(R: RailRec): RailExpose | null {
  let expose = exposes.get(R);
  if (expose === undefined) {
    expose = empriseRailExpose(R, (le) => {
      const u = R.u + (Math.sin(R.cap) * le) / worldMeters;
      const v = R.v + (Math.cos(R.cap) * le) / worldMeters;
      return (railDessus(R, u, v) ?? Number.NEGATIVE_INFINITY) - hJeuU(u, v);
    });
    exposes.set(R, expose);
  }
  return expose;
}

/** Does a sled that flies at a rail from below its top climb onto it? */
function _railMonte(R: RailRec, hu: number, hv: number, alt: number, top: number): boolean {
  const e = etatLuge;
  if (!reglages.ENABLE_SLIDE || e.slide) return false;
  // A rock over the rail keeps it from being ridden there.
  const roche = solSurSurfaces(surfacesRoche(), wX(hu), wZ(hv), Number.NEGATIVE_INFINITY);
  if (roche > top + 0.05) return false;
  const saute = e.airborne || e.slideCoyote <= reglages.SLIDE_COYOTE;
  return monteeSurRail(saute, angleAuRail(e.ryaw, R.cap), alt, top);
}

/** `contactRail` between map points, for a bar around cu, cv and the width of the sled. */
function contactCarte(
  barre: Barre,
  cu: number,
  cv: number,
  u0: number,
  v0: number,
  u: number,
  v: number,
): ContactRail | null {
  const m = worldMeters;
  const r = LUGE_SEAT_HALFW;
  return contactRail(barre, (u0 - cu) * m, (v0 - cv) * m, (u - cu) * m, (v - cv) * m, r);
}

/** Does the sled run into a placed rail? `enChemin`: on its way from the last step's place. */
export function contactRailPose(
  rec: recObjet,
  u: number,
  v: number,
  alt: number,
  enChemin: boolean,
): Touche | null {
  const R = railDe(rec);
  if (!R || etatLuge.slide?.rail === R) return null;
  const u0 = enChemin ? etatLuge.prevU : u;
  const v0 = enChemin ? etatLuge.prevV : v;
  if (!contactCarte(R, R.u, R.v, u0, v0, u, v)) return null;
  const expose = exposeDe(R);
  if (!expose) return null;
  const cu = R.u + (Math.sin(R.cap) * expose.decalage) / worldMeters;
  const cv = R.v + (Math.cos(R.cap) * expose.decalage) / worldMeters;
  const c = contactCarte(expose, cu, cv, u0, v0, u, v);
  if (!c) return null;
  const hu = cu + c.hx / worldMeters;
  const hv = cv + c.hz / worldMeters;
  const top = railDessus(R, hu, hv);
  const y = alt + hJeuU(u, v);
  if (top === null || top <= hJeuU(hu, hv) + EMERGE_M || y >= top - DESSUS_M) return null;
  if (enChemin && _railMonte(R, hu, hv, y, top)) return null;
  return {
    u: R.u,
    v: R.v,
    rad: R.demiLargeur,
    rail: true,
    son: 'poteau',
    out: { u: cu + c.x / worldMeters, v: cv + c.z / worldMeters },
    n: { x: c.nx, z: c.nz },
  };
}

/** Puts the sled beside the rail and leaves it the speed that it has along it. */
export function contactRailRepond({ out, n }: Touche): void {
  if (!out || !n) return;
  const e = lugeEcrite;
  const cap = carreActive() ? e.tyaw : e.ryaw;
  const dx = e.airborne ? e.airVx : Math.sin(cap);
  const dz = e.airborne ? e.airVz : Math.cos(cap);
  const v = vitesseAuContact(e.s * dx, e.s * dz, n.x, n.z);
  const s = Math.hypot(v.x, v.z);
  e.s = s > 1e-7 ? s : 0;
  if (e.s > 0 && e.airborne) {
    e.airVx = v.x / s;
    e.airVz = v.z / s;
  } else if (e.s > 0) {
    const tourne = angleProche(Math.atan2(v.x, v.z) - cap);
    if (carreActive()) e.tyaw += tourne;
    else e.ryaw += tourne;
  }
  lugeEcartee(wX(out.u), wZ(out.v));
  trickCasse();
}
