// Three readings of the ground under the sled, made from one terrain and the surfaces that carry.

import {
  hauteurAuDessusSurfaces,
  type PointPlan,
  type SourceSurfaces,
  solSurSurfaces,
} from './surfaces-portantes';

export interface SourcesAppuis {
  terrain: (u: number, v: number) => number;
  /** Off, the support keeps the ground that it is given. */
  actif: () => boolean;
  /** Side of the map in metres. */
  metres: number;
  /** Asked at each reading: the lists are replaced when objects move. */
  kickers: () => SourceSurfaces;
  roches: () => SourceSurfaces;
}

export interface AppuisJouables {
  /** Height that carries the sled. */
  appui(u: number, v: number, sol: number, altitude: number, avant: PointPlan | null): number;
  /** Shape of the ground ahead, without kickers: seen from the side they would read as walls. */
  profil(u: number, v: number, altitude: number, avant: PointPlan | null): number;
  /** Height of `altitude` above the support. */
  hauteur(u: number, v: number, altitude: number): number;
}

export function creeAppuisJouables(o: SourcesAppuis): AppuisJouables {
  return {
    appui(u, v, sol, altitude, avant) {
      const x = (u - 0.5) * o.metres;
      const z = (v - 0.5) * o.metres;
      const base = o.actif() ? o.terrain(u, v) : sol;
      const surKicker = solSurSurfaces(o.kickers(), x, z, base);
      return solSurSurfaces(o.roches(), x, z, surKicker, altitude, avant);
    },
    profil(u, v, altitude, avant) {
      const x = (u - 0.5) * o.metres;
      const z = (v - 0.5) * o.metres;
      return solSurSurfaces(o.roches(), x, z, o.terrain(u, v), altitude, avant);
    },
    hauteur(u, v, altitude) {
      const x = (u - 0.5) * o.metres;
      const z = (v - 0.5) * o.metres;
      const surKicker = solSurSurfaces(o.kickers(), x, z, o.terrain(u, v));
      return hauteurAuDessusSurfaces(o.roches(), x, z, surKicker, altitude);
    },
  };
}
