// Stone, wood and small life along the pistes: each way has something of its own.
import { hasardDans } from '../../commun/hasard';
import { type Feuille, face, long, type Objet, seme } from './feuille';

/** Snowy clusters of the cirque. */
const AMAS: [x: number, z: number, s: number, r: number][] = [
  [760, -1120, 3.8, 0.3],
  [1410, -1170, 2.6, 2.2],
  [780, -1730, 3.2, 4.6],
  [1420, -1690, 2.3, 1.4],
  [1260, -1840, 2.0, 5.7],
  [690, -1370, 2.5, 3.1],
];

/** Metres down the quarry where its benches break off, and height of a wall's model. */
const GRADINS = [1520, 1675, 1816];
const PAROI_H = 60.55;

/** Walls in the steps of the quarry: the crown continues the floor above, the rest is buried. */
function carriere({ sol }: Feuille): Objet[] {
  const a = (148 * Math.PI) / 180;
  const [c, s] = [Math.cos(a), Math.sin(a)];
  return GRADINS.flatMap((d) =>
    [-21, 21].map((o) => {
      const [x, z] = [d * c - o * s, d * s + o * c];
      const k = +(PAROI_H + sol(x, z) - sol(x - 9 * c, z - 9 * s) - 0.3).toFixed(2);
      return { t: 'glb:Carriere-paroi-building.glb', x, z, r: Math.atan2(c, s), k };
    }),
  );
}

/** What stands along a stretch of a piste, on either side of it. */
interface Bordure {
  t: (alea: () => number) => string;
  n: number;
  piste: string;
  /** Metres down the piste, from and to. */
  s: [de: number, a: number];
  /** Metres outside the groomed edge, from and to. */
  bord: [de: number, a: number];
  taille?: [de: number, a: number];
  /** Heading: drawn by default. */
  cap?: 'face' | 'long';
}

const eboulis = (alea: () => number): string =>
  `glb:Rochers/rock-stylized-0${2 + Math.floor(4 * alea())}.glb`;
const toujours = (t: string) => (): string => t;

const BORDURES: Bordure[] = [
  { t: eboulis, n: 90, piste: 'Éboulis', s: [550, 2200], bord: [6, 26] },
  { t: eboulis, n: 40, piste: 'Bruyères', s: [250, 2200], bord: [6, 20] },
  {
    t: toujours('rock'),
    n: 50,
    piste: 'Éboulis',
    s: [550, 2200],
    bord: [6, 20],
    taille: [0.7, 1.3],
  },
  {
    t: toujours('rock'),
    n: 16,
    piste: 'Bruyères',
    s: [250, 2200],
    bord: [6, 22],
    taille: [0.7, 1.3],
  },
  {
    t: toujours('glb:Rochers/rochers-mur-01.glb'),
    n: 14,
    piste: 'Barre',
    s: [500, 1900],
    bord: [8, 16],
    cap: 'face',
  },
  {
    t: toujours('glb:Rochers/rochers-mur-01.glb'),
    n: 10,
    piste: 'Corniche',
    s: [700, 2100],
    bord: [8, 14],
    cap: 'face',
  },
  {
    t: (alea) => `glb:Tas-de-bois-0${alea() < 0.5 ? 1 : 2}.glb`,
    n: 24,
    piste: 'Bûcherons',
    s: [250, 2700],
    bord: [4, 8],
    cap: 'long',
  },
  {
    t: toujours('glb:rpgpp_lt_bird_house_01.glb'),
    n: 8,
    piste: 'Chouettes',
    s: [300, 3000],
    bord: [4, 7],
    cap: 'face',
  },
  { t: toujours('lucioles'), n: 8, piste: 'Lucioles', s: [500, 2500], bord: [6, 16] },
  {
    t: toujours('tree'),
    n: 70,
    piste: 'Bruyères',
    s: [200, 2250],
    bord: [7, 24],
    taille: [0.9, 1.7],
  },
];

function borde(feuille: Feuille, b: Bordure, graine: number): void {
  seme(
    feuille,
    b.n,
    graine,
    (alea) => {
      const s = hasardDans(b.s, alea);
      const cote = alea() < 0.5 ? -1 : 1;
      const p = feuille.at(
        b.piste,
        s,
        cote * (feuille.demi(b.piste, s) + hasardDans(b.bord, alea)),
      );
      if (feuille.pente(p.x, p.z) > 30) return null;
      // Toward the piste, or along it.
      const vers = { dx: p.dz * cote, dz: -p.dx * cote };
      const r = b.cap === 'face' ? face(vers) : b.cap === 'long' ? long(p) : 6.28 * alea();
      return { t: b.t(alea), x: p.x, z: p.z, s: b.taille && hasardDans(b.taille, alea), r };
    },
    { piste: b.bord[0] - 2 },
  );
}

/** Rows of vines beside the piste that is named after them. */
function vignes(feuille: Feuille): void {
  const piste = 'Vignes';
  for (const cote of [-1, 1]) {
    for (let rang = 0; rang < 3; rang++) {
      for (let k = 0; k < 12; k++) {
        const s = (cote < 0 ? 1560 : 1760) + 4.5 * k;
        const o = feuille.demi(piste, s) + 9 + 5 * rang;
        const p = feuille.at(piste, s, cote * o);
        const pied: Objet = { t: 'glb:Arbuste-neige.glb', x: p.x, z: p.z, r: 2.4 * (k + rang) };
        if (feuille.libre(pied, { piste: 2, course: 2 })) feuille.pose(pied);
      }
    }
  }
}

export function nature(feuille: Feuille): void {
  feuille.pose(
    ...AMAS.map(([x, z, s, r]) => {
      const k = 0.12 + feuille.creux(x, z, 0.9 * s);
      return { t: 'glb:Rocks-neige-01.glb', x, z, s, r, k };
    }),
    { t: 'glb:Tas-de-bois-01.glb', x: 690, z: 1160, s: 0.82, r: 2.2, k: 0.15 },
    { t: 'glb:Tas-de-bois-02.glb', x: 1450, z: 1510, s: 1.05, r: 5.1, k: 0.18 },
    ...carriere(feuille),
  );
  vignes(feuille);
  for (const [i, bordure] of BORDURES.entries()) borde(feuille, bordure, 100 + i);
}
