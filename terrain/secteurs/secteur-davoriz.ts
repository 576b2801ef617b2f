// Box of the trial sector on the Davoriz axis. The sector is off and has no relief yet.
import type { Secteur } from './secteur-relief';

export const SECTEUR: Secteur = { x0: -256, x1: 256, z0: -1092, z1: -580, pas: 4, n: 129 };

export const GRILLE = '';
