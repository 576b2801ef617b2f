// Trees that frame the foot of the mountain: a fringe of pines before each village, and groves on
// the flat beyond, which close it against the horizon.
import { lerpv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import { cleCellule, OB_CELL, OBSTACLES, obGrid } from '../../ride/chocs/obstacles';
import { ARRIVEES, POST_AXES } from '../../terrain/formes/versants';
import { creeTirage } from '../../terrain/hauteurs/noise';
import type { placement } from '../../terrain/objets/decor-semis';
import { buildSapinsInstancies } from './decor-gabarits';

/** Radii are shares of the distance from summit to foot, lengths are metres. */
const VILLAGE = {
  r0: 0.9,
  r1: 0.998,
  pas: 0.004,
  essais: 10,
  /** Widest angle from the axis in radians; the exponent draws pines toward the village. */
  angle: 0.3,
  biais: 2.2,
  /** Half of the lane that riders arrive on. */
  voie: 20,
  /** Room around houses, and between two pines. */
  maisons: 8,
  ecart: 9,
};

const LISIERE = { r0: 1.04, r1: 1.2, bosquets: 280, arbres: 17, rayon: 34, clairiere: 280 };

/** Whether something stands within `m` metres: a tree, a stone, a house. */
function _villageOccupe(u: number, v: number, m: number): boolean {
  const metres = (o: { u: number; v: number }): number =>
    Math.hypot(u - o.u, v - o.v) * worldMeters;
  for (const i of [-1, 0, 1]) {
    for (const k of [-1, 0, 1]) {
      const voisins = obGrid?.get(cleCellule(u + i * OB_CELL, v + k * OB_CELL)) ?? [];
      if (voisins.some((n) => metres(OBSTACLES[n]) < OBSTACLES[n].rad + m)) return true;
    }
  }
  return editObjects.some((o) => {
    const { box, rad = 1.7, rotY } = o;
    if (!box) return metres(o) < rad + m / 2;
    const x = (u - o.u) * worldMeters;
    const z = (v - o.v) * worldMeters;
    const long = Math.abs(x * Math.cos(rotY) - z * Math.sin(rotY));
    const large = Math.abs(x * Math.sin(rotY) + z * Math.cos(rotY));
    return long < box.hx + m && large < box.hz + m;
  });
}

/** Pines around the four villages. */
export function genVillagePines(): placement[] {
  const R = VILLAGE;
  const tire = creeTirage(20260728);
  const pins: placement[] = [];
  const ecart = (R.ecart / worldMeters) ** 2;
  const libre = (u: number, v: number) =>
    Math.min(u, v) > 0.002 &&
    Math.max(u, v) < 0.998 &&
    !_villageOccupe(u, v, R.maisons) &&
    !pins.some((p) => (p.u - u) ** 2 + (p.v - v) ** 2 < ecart);
  for (const axe of POST_AXES) {
    for (let r = R.r0; r <= R.r1; r += R.pas) {
      for (let k = 0; k < R.essais; k++) {
        const cote = tire() < 0.5 ? -1 : 1;
        const off = cote * tire() ** R.biais * R.angle;
        const rr = r + (tire() - 0.5) * R.pas;
        const u = 0.5 + (Math.cos(axe + off) * rr) / 2;
        const v = 0.5 + (Math.sin(axe + off) * rr) / 2;
        const surVoie = (Math.abs(off) * rr * worldMeters) / 2 < R.voie;
        if (surVoie || !libre(u, v)) continue;
        pins.push({ u, v, h: 4 + tire() * 3.5, rotY: tire() * 6.283 });
      }
    }
  }
  return pins;
}

/** Groves on the flat beyond the foot, with a clearing around each village. */
export function genFrontSapins(): placement[] {
  const L = LISIERE;
  const tire = creeTirage(31337);
  const arbres: placement[] = [];
  for (let b = 0; b < L.bosquets; b++) {
    const a = tire() * 2 * Math.PI;
    const r = (Math.sqrt(lerpv(L.r0 ** 2, L.r1 ** 2, tire())) * worldMeters) / 2;
    const cx = Math.cos(a) * r;
    const cz = Math.sin(a) * r;
    const loin = L.clairiere + L.rayon;
    if (ARRIVEES.some(({ wx, wz }) => Math.hypot(cx - wx, cz - wz) < loin)) continue;
    const n = Math.round(L.arbres * (0.6 + 0.8 * tire()));
    for (let k = 0; k < n; k++) {
      const a2 = tire() * 2 * Math.PI;
      const r2 = Math.sqrt(tire()) * L.rayon;
      arbres.push({
        u: enCarte(cx + Math.cos(a2) * r2),
        v: enCarte(cz + Math.sin(a2) * r2),
        h: 3.5 + tire() * 2.5,
        rotY: tire() * 2 * Math.PI,
      });
    }
  }
  return arbres;
}

let plantes = false;

/** Plants the pines around the villages, once. Call it when houses and obstacles stand. */
export function poseVillagePines(): void {
  if (plantes) return;
  plantes = true;
  buildSapinsInstancies(genVillagePines(), 'pins des villages');
}
