// Comes closer among trees and in hollows, and opens again on the open mountain.

import { abriNorm } from '../audio/abri';
import { rapproche } from '../commun/cadence';
import { clampv } from '../commun/calcul';
import { worldMeters, wX, wZ } from '../commun/coordonnees';
import { etatLuge } from '../etat/etat-luge';
import { cleCellule, OBSTACLES, obGrid } from '../ride/chocs/obstacles';
import { hU } from '../terrain/hauteurs/elevation';

export const reglages = {
  ENABLE_CAM_RESPIRE: true,
  /** Obstacles within so many metres that make a place fully closed. */
  CAM_DENS_R: 25,
  CAM_DENS_PLEIN: 10,
  /** Half of the mountain is less closed than this; there nothing tightens. */
  CAM_SERRE_SEUIL: 0.5,
};

const MESURE_S = 0.25;
const TAU_S = 0.9;

/** All from 0 to 1: the tightening and its target, trees around, shelter of the ground. */
export const etatRespiration = { camSerre: 0, camSerreCible: 0, camDensN: 0, camAbriN: 0 };
let depuis = 0;

/** Obstacles around a point of the map. */
export function camObstaclesPres(u: number, v: number): number {
  if (!obGrid) return 0;
  const r = reglages.CAM_DENS_R / worldMeters;
  let n = 0;
  // A circle this small touches four cells of the grid at most: those of its box's corners.
  const vues: unknown[] = [];
  for (const du of [-r, r]) {
    for (const dv of [-r, r]) {
      const cle = cleCellule(u + du, v + dv);
      if (vues.includes(cle)) continue;
      vues.push(cle);
      for (const i of obGrid.get(cle) ?? []) {
        const o = OBSTACLES[i];
        if (o && (o.u - u) ** 2 + (o.v - v) ** 2 <= r * r) n++;
      }
    }
  }
  return n;
}

/** How closed a place is tightens the picture only past the threshold, from 0 on. */
export function serrage(dens: number, abri: number): number {
  const seuil = reglages.CAM_SERRE_SEUIL;
  // The more closed of the two: a wood in a hollow isn't twice as closed.
  return clampv((Math.max(dens, abri) - seuil) / Math.max(0.05, 1 - seuil), 0, 1);
}

function mesure(): void {
  const e = etatRespiration;
  const { rx, rz } = etatLuge;
  e.camDensN = Math.min(1, camObstaclesPres(rx, rz) / Math.max(1, reglages.CAM_DENS_PLEIN));
  e.camAbriN = abriNorm(hU, wX(rx), wZ(rz), worldMeters);
  e.camSerreCible = serrage(e.camDensN, e.camAbriN);
}

/** How far the framing tightens, 0 to 1; `dt` is the camera's step in seconds. */
export function camRespireMaj(dt: number): number {
  const e = etatRespiration;
  if (!reglages.ENABLE_CAM_RESPIRE) {
    e.camSerre = 0;
    return 0;
  }
  depuis += dt;
  if (depuis >= MESURE_S) {
    depuis = 0;
    mesure();
  }
  e.camSerre = rapproche(e.camSerre, e.camSerreCible, dt, TAU_S);
  return e.camSerre;
}
