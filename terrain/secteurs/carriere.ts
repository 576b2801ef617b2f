// Benches of the quarry. Written by atelier/secteurs.ts: change its shape there.
import type { Secteur } from './secteur-relief';

export const SECTEUR: Secteur = { x0: -2080, x1: -880, z0: 280, z1: 1480, pas: 4, n: 301 };

export const GRILLE = '';
