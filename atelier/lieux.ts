// Where things stand on the mountain: the table that a person edits. Coordinates are metres from the
// summit, written "x,z". The ground follows the table by itself. Pistes, races, nets, ice, sectors and
// placed objects are drawn anew from it by `npm run atelier -- traces secteurs objets`.

import { clampv } from '../commun/calcul';
import type { PointPiste } from '../terrain/pistes/pistes';

/** A way over the mountain: straight legs between points, with corners rounded by `rayon`. */
export interface Route {
  nom: string;
  largeur: number;
  rayon: number;
  points: string;
}

export interface RoutePiste extends Route {
  couleur: string;
}

/** The order counts: markers, map and groomers refer to it. */
export const PISTES: RoutePiste[] = [
  {
    nom: 'Le Mur de Zuvuriz',
    couleur: 'noir',
    largeur: 30,
    rayon: 400,
    points: '0,110 0,960 -150,1350 -150,1600 0,2000 0,2470',
  },
  {
    nom: 'Le Grand Large',
    couleur: 'bleu',
    largeur: 70,
    rayon: 220,
    points: '-85,122 -355,590 -680,930 -590,1300 -800,1640 -550,2000 -300,2445',
  },
  {
    nom: 'Les Vignes Hautes',
    couleur: 'rouge',
    largeur: 40,
    rayon: 400,
    points: '-38,130 -120,370 -290,800 -330,1500 -110,2200 -110,2465',
  },
  {
    nom: 'Le Chemin des Bûcherons',
    couleur: 'vert',
    largeur: 24,
    rayon: 70,
    points:
      '85,125 250,420 90,660 400,850 655,1080 590,1290 800,1480 570,1730 680,1900 410,2110 230,2455',
  },
  {
    nom: 'Les Bruyères',
    couleur: 'rouge',
    largeur: 44,
    rayon: 350,
    points: '110,0 700,0 1010,110 1200,75 1600,150 2000,0 2470,0',
  },
  {
    nom: 'La Corniche',
    couleur: 'bleu',
    largeur: 34,
    rayon: 130,
    points: '125,70 420,310 700,280 930,520 1180,500 1400,730 1680,620 1900,690 2180,500 2455,230',
  },
  {
    nom: 'La Chapelle',
    couleur: 'rouge',
    largeur: 36,
    rayon: 260,
    points: '350,253 560,560 900,760 1130,1060 1400,1160 1600,1340 1890,1560',
  },
  {
    nom: 'La Renarde',
    couleur: 'rouge',
    largeur: 38,
    rayon: 110,
    points:
      '130,-70 430,-120 560,-360 850,-270 1020,-510 1270,-410 1430,-680 1670,-640 1860,-760 2160,-560 2450,-250',
  },
  {
    nom: 'La Barre aux Aigles',
    couleur: 'rouge',
    largeur: 32,
    rayon: 400,
    points: '171,-311 420,-560 760,-960 900,-1400 1060,-1700 1330,-2060',
  },
  {
    nom: 'Le Couloir du Corbeau',
    couleur: 'noir',
    largeur: 20,
    rayon: 300,
    points: '0,-110 0,-420 140,-720 140,-1100 90,-1300 175,-1620 175,-1880 0,-2200 0,-2470',
  },
  {
    nom: 'Les Trois Sapins',
    couleur: 'bleu',
    largeur: 34,
    rayon: 130,
    points:
      '55,-135 230,-400 190,-640 290,-860 230,-1080 400,-1300 300,-1560 430,-1800 330,-2030 360,-2200 230,-2455',
  },
  {
    nom: 'Le Pas de l’Ours',
    couleur: 'bleu',
    largeur: 28,
    rayon: 140,
    points:
      '0,-400 -200,-700 -320,-960 -200,-1200 -340,-1420 -205,-1680 -205,-2060 -120,-2250 -120,-2465',
  },
  {
    nom: 'Le Chemin des Chouettes',
    couleur: 'vert',
    largeur: 24,
    rayon: 70,
    points:
      '-100,-110 -426,-371 -649,-564 -594,-817 -856,-827 -752,-1157 -1064,-1141 -870,-1507 -1149,-1525 -850,-1909 -788,-2054 -569,-2280 -300,-2444',
  },
  {
    nom: 'Le Bois Clair',
    couleur: 'bleu',
    largeur: 36,
    rayon: 130,
    points:
      '-130,-70 -440,-130 -600,-390 -880,-500 -1060,-750 -1330,-680 -1530,-880 -1790,-790 -1990,-720 -2170,-510 -2450,-250',
  },
  {
    nom: 'La Grande Combe',
    couleur: 'rouge',
    largeur: 44,
    rayon: 350,
    points: '-110,0 -720,0 -980,115 -1350,-100 -1700,-100 -2000,40 -2240,0 -2470,0',
  },
  {
    nom: 'Le Boulevard des Lucioles',
    couleur: 'vert',
    largeur: 32,
    rayon: 70,
    points:
      '-130,55 -420,110 -420,330 -640,280 -650,490 -850,535 -1240,555 -1560,650 -1900,570 -2150,460 -2450,230',
  },
  {
    nom: 'Les Éboulis',
    couleur: 'rouge',
    largeur: 34,
    rayon: 300,
    points: '-115,95 -440,390 -690,620 -1090,980 -1180,1400 -1400,1640 -1560,1880',
  },
];

/** The straight run of bumps, and the way to it from Les Trois Sapins. */
export const PUMPTRACK: Route = {
  nom: 'Le pumptrack',
  largeur: 20,
  rayon: 0,
  points: '361.5,-894.7 880.3,-2178.9',
};
/**
 * Its bumps, all alike: metres from the start to the first crest, and from each crest to the next, for
 * which their model is made.
 */
export const VAGUES = { premiere: 90, ecart: 44, nombre: 27 };
export const LIAISON: Route = { nom: '', largeur: 20, rayon: 0, points: '262,-800 352,-872' };

const RENARDE = PISTES.find((p) => p.nom === 'La Renarde')!;
const VIGNES = PISTES.find((p) => p.nom === 'Les Vignes Hautes')!;
const BOIS = PISTES.find((p) => p.nom === 'Le Bois Clair')!;

/** The way of a piste from one of its points on. */
function suite(piste: Route, depuis: string): string {
  return piste.points.slice(piste.points.indexOf(depuis));
}

export interface RouteCourse extends Route {
  /** Metres from start to finish: the route is cut there. */
  longueur: number;
  /** Width that its corridor leaves between the edges, in metres. */
  couloir: number;
}

/**
 * Order and names are fixed: records are kept under them. At 180 km/h a sled needs a bend of 104 m, so
 * races round their corners more than the pistes below them, by up to 10 m toward the inside.
 */
export const COURSES: RouteCourse[] = [
  {
    nom: 'Pier 7',
    largeur: 22,
    couloir: 38,
    rayon: 141,
    longueur: 2556,
    points: `327,-103 430,-120 ${suite(RENARDE, '560,-360')}`,
  },
  {
    nom: 'Le CAC',
    largeur: 22,
    couloir: 22,
    rayon: 400,
    longueur: 2105,
    points: `-109,374 ${suite(VIGNES, '-290,800')}`,
  },
  {
    nom: 'La Bécassière',
    largeur: 22,
    couloir: 38,
    rayon: 177,
    longueur: 2370,
    points: `-486,-204 ${suite(BOIS, '-600,-390')}`,
  },
  {
    nom: 'MACBA',
    largeur: 22,
    couloir: 38,
    rayon: 215,
    longueur: 2326,
    points:
      '245,-215 500,-545 860,-480 1090,-779 1247,-1192 1334,-1266 1370,-1366 1370,-1620 1600,-1690 1700,-1790',
  },
  { ...PUMPTRACK, longueur: 1385, couloir: 20 },
];

/** Place in the list of the race that leaves the pistes, whatever its name becomes. */
export const LIBRE = COURSES.findIndex((c) => c.nom === 'MACBA');

/**
 * Ways that lead over the jumps and walls of the mountain's axes, or leave the pistes: they get level
 * ground along their whole length.
 */
export const LITS = ['Le Mur de Zuvuriz', 'Les Bruyères', 'La Grande Combe', 'MACBA'];

export type LigneSauts = [voie: string, metres: readonly number[], libre: 1 | -1];

/**
 * Jumps: metres down a piste or race to each lip, which then lies on the nearest row of the mesh. The
 * way must be straight from 55 m before to 65 m behind it. On one side of each way, 1 right and -1
 * left, nothing solid stands beside its jumps, for whoever would rather not fly.
 */
export const SAUTS: readonly LigneSauts[] = [
  ['Le Mur de Zuvuriz', [390, 690, 1130, 1670, 2130], 1],
  ['Les Bruyères', [470, 740, 1270, 1720, 2110], -1],
  ['La Grande Combe', [330, 495, 1120, 1460, 1775, 2300], 1],
  ['Le Couloir du Corbeau', [470, 830, 1390, 1980], 1],
  ['La Renarde', [2237, 2572], 1],
  ['Les Vignes Hautes', [973, 1733], -1],
  ['Le Bois Clair', [1880], -1],
  ['MACBA', [235], -1],
  ['Le Grand Large', [1190, 2005, 2340], 1],
  ['Le Chemin des Bûcherons', [455, 710, 2820], 1],
  ['La Corniche', [1095, 1675, 2220], 1],
  ['La Chapelle', [490, 930, 1840], 1],
  ['La Barre aux Aigles', [480, 1210, 1880], 1],
  ['Les Trois Sapins', [1390, 1945], 1],
  ['Le Chemin des Chouettes', [805, 1290], 1],
  ['Le Boulevard des Lucioles', [2190, 2520], 1],
  ['Les Éboulis', [310, 1070, 2165], 1],
];

/** Jumps that are younger than the woods: trees are felled there, and all others stay where they are. */
export const SAUTS_RECENTS: readonly LigneSauts[] = [['Le Pas de l’Ours', [90, 1275], -1]];

/** The piste or race of a name. */
export function voie(nom: string): Route {
  const route = [...PISTES, ...COURSES].find((r) => r.nom === nom);
  if (!route) throw new Error(`Pas de piste ni de course « ${nom} »`);
  return route;
}

/** Ice plates: metres from the summit, and radius. */
export const GLACE: readonly [x: number, z: number, rayon: number][] = [
  [776.5, 2198.55, 34],
  [1077, 1276, 40],
  [-1244, 774, 24],
  [-1366, 864, 24],
  [1088, -1556, 38],
  [-700, 1560, 40],
  [-548, 2018, 20],
  [-165, 1461, 18],
  [141, -1176, 14],
  [-245, -1179, 22],
  [1243, 541, 22],
  [1496, 1212, 28],
  [800, -1020, 24],
  [-1135, 1302, 26],
  [408, -1296, 26],
  [-1705, -1284, 73],
  [2092, -300, 50],
  [369, -2357, 40],
];

/** Woods beside the seeded forest: middle, then half of their size along x and z. */
export const BOIS_PEINTS: readonly [x: number, z: number, a: number, b: number][] = [
  [-800, -1250, 220, 330],
  [-1350, -1000, 330, 170],
  [560, -2050, 130, 200],
  [1640, -960, 240, 130],
];

/**
 * Where people built on the slopes: the mountain leaves room there. The houses themselves are placed
 * objects, and level ground follows them.
 */
export const HAMEAU = '-1330,1335 -1368,1310 -1400,1350 -1352,1390 -1412,1410 -1318,1440';
export const REFUGES = '1835,1585 1275,-2075 -1505,1905';
export const CHAPELLE = '1150,1200';
export const OBSERVATOIRE = '1105,-1170';

/** Points of a text "x,z x,z". */
export function lisPoints(texte: string): [number, number][] {
  return texte
    .trim()
    .split(/\s+/)
    .map((p) => p.split(',').map(Number) as [number, number]);
}

/** All of them. */
export function batis(): [number, number][] {
  return [HAMEAU, REFUGES, CHAPELLE, OBSERVATOIRE].flatMap(lisPoints);
}

/** Points of a route every `pas` metres or so, its corners rounded, its width on each. */
export function trace({ points, rayon, largeur }: Route, pas = 12): PointPiste[] {
  const coins = lisPoints(points);
  const chemin: [number, number][] = [coins[0]];
  for (let k = 1; k < coins.length - 1; k++) {
    chemin.push(...arrondi(coins[k - 1], coins[k], coins[k + 1], rayon, pas));
  }
  chemin.push(coins[coins.length - 1]);
  const sortie: PointPiste[] = [[...chemin[0], largeur]];
  for (let k = 1; k < chemin.length; k++) {
    const [ax, az] = chemin[k - 1];
    const [bx, bz] = chemin[k];
    const n = Math.max(1, Math.round(Math.hypot(bx - ax, bz - az) / pas));
    for (let i = 1; i <= n; i++) {
      sortie.push([ax + ((bx - ax) * i) / n, az + ((bz - az) * i) / n, largeur]);
    }
  }
  return sortie;
}

/** Arc that replaces corner b between a and c. */
function arrondi(
  a: [number, number],
  b: [number, number],
  c: [number, number],
  rayon: number,
  pas: number,
): [number, number][] {
  const la = Math.hypot(a[0] - b[0], a[1] - b[1]);
  const lc = Math.hypot(c[0] - b[0], c[1] - b[1]);
  const u = [(a[0] - b[0]) / la, (a[1] - b[1]) / la];
  const v = [(c[0] - b[0]) / lc, (c[1] - b[1]) / lc];
  const angle = Math.acos(clampv(u[0] * v[0] + u[1] * v[1], -1, 1));
  const tourne = Math.PI - angle;
  if (tourne < 1e-6 || rayon <= 0) return [b];
  // A corner takes at most half of its shorter leg, so that neighbours don't meet.
  const t = Math.min(rayon * Math.tan(tourne / 2), Math.min(la, lc) / 2);
  const r = t / Math.tan(tourne / 2);
  const m = Math.hypot(u[0] + v[0], u[1] + v[1]);
  const centre = r / Math.sin(angle / 2);
  const cx = b[0] + ((u[0] + v[0]) / m) * centre;
  const cz = b[1] + ((u[1] + v[1]) / m) * centre;
  const debut = Math.atan2(b[1] + u[1] * t - cz, b[0] + u[0] * t - cx);
  const sens = u[0] * v[1] - u[1] * v[0] > 0 ? -1 : 1;
  const n = Math.max(1, Math.ceil((r * tourne) / pas));
  return Array.from({ length: n + 1 }, (_, i) => {
    const x = debut + (sens * tourne * i) / n;
    return [cx + Math.cos(x) * r, cz + Math.sin(x) * r];
  });
}
