// Logs and towers sown all over the mountain by their rules. Asleep: the few that stand have places of
// their own, where somebody meets them.
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { type RegleSemis, TOURS, TRONCS } from '../../ride/chocs/troncs';
import { hSolDessine } from '../../terrain/dessin/sol-dessine';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { penteDeg } from '../../terrain/objets/pose-decor';
import { distanceAuxTraces } from '../../terrain/pistes/distance';
import type { TracePiste } from '../../terrain/pistes/pistes';
import type { Feuille, Objet } from './feuille';

export const ENABLE_TRONCS_SEMES = false;

/** Draws before a rule gives up, for each object that it wants. */
const ESSAIS = 200;

/**
 * Places by a rule, in metres from the summit, with a heading. A higher `n` only adds places after the
 * same first ones.
 */
export function placesSemees(
  { n, graine, rMin, rMax, penteMaxDeg, sepM }: RegleSemis,
  sol: (u: number, v: number) => number,
  libre: (x: number, z: number) => boolean,
): { x: number; z: number; r: number }[] {
  const alea = creeTirage(graine);
  const places: { x: number; z: number; r: number }[] = [];
  for (let essai = 0; essai < ESSAIS * n && places.length < n; essai++) {
    const [u, v, r] = [alea(), alea(), 2 * Math.PI * alea()];
    const rayon = 2 * Math.hypot(u - 0.5, v - 0.5);
    const [x, z] = [wX(u), wZ(v)];
    if (rayon < rMin || rayon > rMax || !libre(x, z)) continue;
    if (places.some((p) => Math.hypot(p.x - x, p.z - z) < sepM)) continue;
    if (penteDeg(sol, worldMeters, u, v) <= penteMaxDeg) places.push({ x, z, r });
  }
  return places;
}

/** Sows both on a sheet that holds all else. */
export function semeTroncsEtTours(feuille: Feuille, pistes: readonly TracePiste[]): void {
  for (const [t, regle] of [
    ['glb:tour.glb', TOURS],
    ['glb:tronc.glb', TRONCS],
  ] as const) {
    const bord = distanceAuxTraces(pistes, regle.loinPisteM + 1);
    const autres = [...feuille.objets];
    const libre = (x: number, z: number): boolean =>
      bord(x, z) >= regle.loinPisteM &&
      feuille.libre({ t, x, z }) &&
      autres.every((o) => Math.hypot(o.x - x, o.z - z) >= regle.poseM);
    feuille.pose(
      ...placesSemees(regle, hSolDessine, libre).map((place): Objet => ({ t, ...place })),
    );
  }
}
