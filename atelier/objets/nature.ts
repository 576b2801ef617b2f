// Stone, wood and small life along the pistes: each way has something of its own.
import { hasardDans } from '../../commun/hasard';
import type { TracePiste } from '../../terrain/pistes/pistes';
import { auBord, type Cote, type Ou, pisteNommee, stations } from '../visages';
import { type Feuille, face, long, type Objet, pres, seme } from './feuille';

/** Snowy clusters of the cirque. */
const AMAS: [x: number, z: number, s: number, r: number][] = [
  [760, -1120, 3.8, 0.3],
  [1410, -1170, 2.6, 2.2],
  [780, -1730, 3.2, 4.6],
  [1420, -1690, 2.3, 1.4],
  [1260, -1840, 2.0, 5.7],
  [690, -1370, 2.5, 3.1],
];

/** Metres down the quarry where its benches break off; height of a wall's model, and its back. */
const GRADINS = [1520, 1675, 1816];
const PAROI_H = 60.55;
const PAROI_DOS = [-20, -10, 0, 10, 20].map((cote) => [cote, -6] as const);

/**
 * Walls in the steps of the quarry: the crown continues the floor above, the rest is buried. Whoever
 * comes down sees no stone, since nowhere along its back does a crown stand over the snow.
 */
function carriere({ sol }: Feuille): Objet[] {
  const a = (148 * Math.PI) / 180;
  const [c, s] = [Math.cos(a), Math.sin(a)];
  return GRADINS.flatMap((d) =>
    [-21, 21].map((o) => {
      const t = 'glb:Carriere-paroi-building.glb';
      const paroi = { t, x: d * c - o * s, z: d * s + o * c, r: Math.atan2(c, s) };
      const dos = PAROI_DOS.map(([cote, avant]) => pres(paroi, cote, avant));
      const neige = Math.min(...dos.map(({ x, z }) => sol(x, z)));
      return { ...paroi, k: +(PAROI_H + sol(paroi.x, paroi.z) - neige).toFixed(2) };
    }),
  );
}

/** Groups of one kind of thing beside a piste. */
interface Groupe {
  t: (alea: () => number) => string;
  piste: string;
  ou: Ou;
  /** Only where the ground beside the piste rises, or falls. */
  pente?: 'amont' | 'aval';
  /** Things in a group. */
  n: number;
  /** Metres along the piste from the middle of a group. */
  long: [de: number, a: number];
  /** Metres outside the groomed edge, from and to. */
  bord: [de: number, a: number];
  taille?: [de: number, a: number];
  /** Radius of its foot at scale 1, where that must reach the snow on its lower side. */
  pied?: number;
  /** Heading: drawn by default. */
  cap?: 'face' | 'long';
}

const eboulis = (alea: () => number): string =>
  `glb:Rochers/rock-stylized-0${2 + Math.floor(4 * alea())}.glb`;
const toujours = (t: string) => (): string => t;
const mur = toujours('glb:Rochers/rochers-mur-01.glb');
const amas = toujours('glb:Rocks-neige-01.glb');
const mort = (alea: () => number): string =>
  `glb:Arbres-morts/DeadTree_${6 + Math.floor(5 * alea())}.glb`;

const buches = (alea: () => number): string => `glb:Tas-de-bois-0${alea() < 0.5 ? 1 : 2}.glb`;

const GROUPES: Groupe[] = [
  // A ledge: walls uphill, teeth along the rim.
  {
    piste: 'Corniche',
    t: mur,
    ou: { tous: 230, cote: 'deux' },
    pente: 'amont',
    cap: 'face',
    n: 4,
    long: [-60, 60],
    bord: [8, 11],
    taille: [3, 4.6],
  },
  {
    piste: 'Corniche',
    t: amas,
    pied: 0.9,
    ou: { tous: 115, cote: 'deux' },
    pente: 'aval',
    n: 3,
    long: [-14, 14],
    bord: [8, 15],
    taille: [2, 4.4],
  },
  // Single horns.
  {
    piste: 'Barre',
    t: mur,
    ou: { tous: 170, de: 240, cote: 'tour' },
    cap: 'face',
    n: 1,
    long: [-10, 10],
    bord: [9, 13],
    taille: [5, 6.6],
  },
  // Gates of rock.
  {
    piste: 'Mur',
    t: mur,
    ou: { tous: 300, de: 200, cote: 'deux' },
    cap: 'face',
    n: 3,
    long: [-40, 40],
    bord: [9, 14],
    taille: [3, 4.4],
  },
  {
    piste: 'Bruyères',
    t: amas,
    pied: 0.9,
    ou: { tous: 150, de: 170, cote: 'deux' },
    n: 3,
    long: [-16, 16],
    bord: [8, 18],
    taille: [3, 6],
  },
  {
    piste: 'Bruyères',
    t: amas,
    pied: 0.9,
    ou: { tous: 85, de: 200, cote: 1 },
    n: 2,
    long: [-30, 30],
    bord: [8, 13],
    taille: [2.4, 4.6],
  },
  // One bank is a broken wall, on the other lie its stones.
  {
    piste: 'Combe',
    t: mur,
    ou: { tous: 120, de: 180, cote: -1 },
    cap: 'face',
    n: 4,
    long: [-50, 50],
    bord: [8, 14],
    taille: [3, 5.4],
  },
  {
    piste: 'Combe',
    t: amas,
    pied: 0.9,
    ou: { tous: 140, cote: 1 },
    n: 2,
    long: [-20, 20],
    bord: [8, 16],
    taille: [3, 5.4],
  },
  {
    piste: 'Combe',
    t: eboulis,
    pied: 1,
    ou: { tous: 140, cote: 1 },
    n: 2,
    long: [-35, 35],
    bord: [5, 16],
  },
  // Fans of stones: the farther from their rock, the larger, and a dead tree at the end of each.
  {
    piste: 'Éboulis',
    t: mur,
    ou: { tous: 150, de: 250, cote: 'tour' },
    cap: 'face',
    n: 1,
    long: [-52, -44],
    bord: [8, 12],
    taille: [3.6, 5],
  },
  ...[0, 1, 2].map(
    (k): Groupe => ({
      piste: 'Éboulis',
      t: k ? amas : eboulis,
      pied: 0.9,
      ou: { tous: 150, de: 250, cote: 'tour' },
      n: [6, 3, 2][k],
      long: [24 * k - 34, 24 * k - 4],
      bord: [5 + 3 * k, 20],
      taille: k ? [1 + 1.9 * k, 1.8 + 2.4 * k] : [1, 1.4],
    }),
  ),
  {
    piste: 'Éboulis',
    t: mort,
    pied: 0.8,
    ou: { tous: 150, de: 250, cote: 'tour' },
    n: 1,
    long: [55, 75],
    bord: [7, 12],
    taille: [1.6, 2.1],
  },
  {
    piste: 'MACBA',
    t: amas,
    pied: 0.9,
    ou: { tous: 160, de: 380, cote: 'tour' },
    n: 3,
    long: [-16, 16],
    bord: [9, 18],
    taille: [2.6, 5],
  },
  {
    piste: 'Ours',
    t: amas,
    pied: 0.9,
    ou: { tous: 140, cote: 1 },
    n: 2,
    long: [-30, 30],
    bord: [8, 14],
    taille: [1.6, 3],
  },
  {
    piste: 'Bûcherons',
    t: buches,
    ou: 'dedans',
    cap: 'long',
    pied: 1.2,
    n: 5,
    long: [-22, 22],
    bord: [6, 9],
    taille: [2.2, 2.8],
  },
  {
    piste: 'Bûcherons',
    t: buches,
    ou: { tous: 180, cote: 'tour' },
    cap: 'long',
    pied: 1.2,
    n: 3,
    long: [-16, 16],
    bord: [5, 8],
    taille: [2.2, 2.8],
  },
  {
    piste: 'Chouettes',
    t: mort,
    pied: 0.8,
    ou: 'dedans',
    n: 1,
    long: [-10, 10],
    bord: [7, 10],
    taille: [1.5, 2],
  },
  {
    piste: 'Chouettes',
    t: toujours('glb:rpgpp_lt_bird_house_01.glb'),
    ou: 'dehors',
    cap: 'face',
    n: 1,
    long: [-10, 10],
    bord: [4, 7],
  },
  {
    piste: 'Lucioles',
    t: toujours('lucioles'),
    ou: { tous: 170, cote: -1 },
    n: 1,
    long: [-8, 8],
    bord: [7, 9],
  },
];

/** What lies along a piste takes so much of its length across it. */
const MINCE = 0.35;

function groupes(feuille: Feuille, voies: readonly TracePiste[], g: Groupe, graine: number): void {
  const piste = pisteNommee(voies, g.piste);
  for (const [i, { s, cote }] of stations(piste, g.ou).entries()) {
    const [ici, enFace] = ([cote, -cote] as Cote[]).map((c) => {
      const { x, z } = auBord(piste, s, c, 20);
      return feuille.sol(x, z);
    });
    if (g.pente && ici > enFace !== (g.pente === 'amont')) continue;
    seme(
      feuille,
      g.n,
      1000 * graine + i,
      (alea) => {
        const p = auBord(piste, s + hasardDans(g.long, alea), cote, hasardDans(g.bord, alea));
        if (feuille.pente(p.x, p.z) > 32) return null;
        const r =
          g.cap === 'face'
            ? face({ dx: -p.dehors[0], dz: -p.dehors[1] })
            : g.cap === 'long'
              ? long(p)
              : 6.28 * alea();
        const taille = g.taille ? hasardDans(g.taille, alea) : 1;
        const k = g.pied && 0.12 + feuille.creux(p.x, p.z, g.pied * taille);
        return { t: g.t(alea), x: p.x, z: p.z, s: taille, r, k };
      },
      { piste: 3, part: g.cap ? MINCE : 1 },
    );
  }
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

export function nature(feuille: Feuille, voies: readonly TracePiste[]): void {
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
  for (const [i, groupe] of GROUPES.entries()) groupes(feuille, voies, groupe, 100 + i);
}
