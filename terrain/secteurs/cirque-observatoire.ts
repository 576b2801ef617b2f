// Rim of the cirque. Written by atelier/secteurs.ts: change its shape there.
import type { Secteur } from './secteur-relief';

export const CIRQUE: Secteur = { x0: 560, x1: 1680, z0: -2080, z1: -960, pas: 4, n: 281 };

export const GRILLE = '';
