// The mountain's five sectors: each is a relief that the ground adds inside a box, and objects
// that join those of an edit file. A sector that is off costs its readers one test.

import type { objetPose } from '../../etat/etat-objets';
import { SECTEUR as CARRIERE, GRILLE as GRILLE_CARRIERE } from './carriere';
import { CIRQUE, GRILLE as GRILLE_CIRQUE } from './cirque-observatoire';
import { CRETE, GRILLE as GRILLE_CRETE } from './crete-alpage';
import { SECTEUR as GLACIER, GRILLE as GRILLE_GLACIER } from './glacier-suspendu';
import { SECTEUR as DAVORIZ, GRILLE as GRILLE_DAVORIZ } from './secteur-davoriz';
import { ajouteSecteur, decodeGrille, type Secteur } from './secteur-relief';

export const ENABLE_SECTEUR_DAVORIZ = false;
export const ENABLE_CIRQUE_OBSERVATOIRE = true;
export const ENABLE_CRETE_ALPAGE = true;
export const ENABLE_GLACIER_SUSPENDU = false;
export const ENABLE_CARRIERE = true;

type Couche = (h: number, u: number, v: number, metres?: number) => number;

function couche(actif: boolean, s: Secteur, base64: string): Couche {
  // A grid of zeros changes nothing: not worth a read for every height.
  if (!actif || base64 === '') return (h) => h;
  const grille = decodeGrille(base64, s.n);
  return (h, u, v, metres = 5000) => ajouteSecteur(h, u, v, metres, s, grille);
}

export const davorizSol = couche(ENABLE_SECTEUR_DAVORIZ, DAVORIZ, GRILLE_DAVORIZ);
export const cirqueSol = couche(ENABLE_CIRQUE_OBSERVATOIRE, CIRQUE, GRILLE_CIRQUE);
export const creteSol = couche(ENABLE_CRETE_ALPAGE, CRETE, GRILLE_CRETE);
export const glacierSol = couche(ENABLE_GLACIER_SUSPENDU, GLACIER, GRILLE_GLACIER);
export const carriereSol = couche(ENABLE_CARRIERE, CARRIERE, GRILLE_CARRIERE);

/** Place in metres from the summit, then scale, heading and sink. */
export type Place = readonly [x: number, z: number, s: number, r: number, k: number];

/** Records of one kind of object that `secteur` adds. */
export function poses(t: string, secteur: string, places: readonly Place[]): objetPose[] {
  return places.map(([x, z, s, r, k]) => {
    const pose: objetPose = { t, u: 0.5 + x / 5000, v: 0.5 + z / 5000, s, r };
    if (k !== 0) pose.k = k;
    pose.secteur = secteur;
    return pose;
  });
}

/** Rail walls beside the pasture. */
const MURETS: readonly Place[] = [
  [1010, 1398, 0.253125, 0.698, -0.5975],
  [1020, 1390, 0.253125, 0.698, -0.5975],
  [1044, 1370, 0.253125, 0.698, -0.5975],
  [1054, 1362, 0.253125, 0.698, -0.5975],
  [1012, 1360, 0.253125, 2.269, -0.5975],
  [1062, 1392, 0.253125, 2.269, -0.5975],
];

/** Two rows of walls, 120 m on each side of the quarry's bearing. */
function paroisCarriere(): Place[] {
  const a = (148 * Math.PI) / 180;
  const places: Place[] = [];
  for (const d of [1550, 1700, 1850]) {
    for (const w of [-120, 120]) {
      const x = Math.cos(a) * d - Math.sin(a) * w;
      const z = Math.sin(a) * d + Math.cos(a) * w;
      places.push([Number(x.toFixed(1)), Number(z.toFixed(1)), 1, -1.0123, 44]);
    }
  }
  return places;
}

export const OBJETS_CRETE = poses('glb:muret-slides.glb', 'crete-alpage', MURETS);
export const OBJETS_CARRIERE = poses(
  'glb:Carriere-paroi-building.glb',
  'carriere',
  paroisCarriere(),
);
