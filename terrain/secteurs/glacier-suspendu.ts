// Box of the hanging glacier. The sector is off and has no relief yet.
import type { Secteur } from './secteur-relief';

export const SECTEUR: Secteur = { x0: -2200, x1: -1000, z0: -1680, z1: -480, pas: 4, n: 301 };

export const GRILLE = '';
