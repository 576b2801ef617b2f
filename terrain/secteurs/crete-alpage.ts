// Shelf of the high pasture. Written by atelier/secteurs.ts: change its shape there.
import type { Secteur } from './secteur-relief';

export const CRETE: Secteur = { x0: 480, x1: 1920, z0: 600, z1: 2040, pas: 4, n: 361 };

export const GRILLE = '';
