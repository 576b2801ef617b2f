// Trees without leaves: the beech that stands among the firs, and five dead trees.
import { tirage } from '../images/bruit';
import type { Modele } from './ecriture';
import {
  ajuste,
  anneau,
  auSol,
  joint,
  peau,
  type Solide,
  secoue,
  somme,
  tuyau,
  type Vec,
} from './formes';

/** Path of each thick arm of the beech, from the fork to the snow that it carries. */
const BRAS_HETRE: Vec[][] = [
  [
    [0.01, 0.33, 0],
    [0.13, 0.46, 0.05],
    [0.2, 0.58, 0.07],
  ],
  [
    [-0.01, 0.35, 0.01],
    [-0.12, 0.56, 0.07],
    [-0.17, 0.77, 0.1],
  ],
  [
    [0, 0.38, -0.01],
    [0.05, 0.78, -0.09],
    [-0.02, 1.17, -0.01],
  ],
];
/**
 * Middle of the underside and radius of the snow on each arm, and on top. The game darkens crowns
 * just under the heights of the fir's skirts: there lie the undersides.
 */
const COUSSINS_HETRE: [Vec, number][] = [
  [[0.15, 0.52, 0.04], 0.2],
  [[-0.14, 0.725, 0.06], 0.2],
  [[0.06, 0.93, -0.07], 0.18],
  [[-0.03, 1.15, 0], 0.11],
];

/** A slab of snow held by twigs, pointed below, with one sloped rim. */
function coussin([centre, rayon]: [Vec, number], graine: number): Solide {
  const tour = (y: number, r: number): Vec[] =>
    anneau(6, somme(centre, [0, y, 0]), [r, 0, 0], [0, 0, r], 1, graine * 0.37);
  const s = peau([[somme(centre, [0, -0.06, 0])], tour(0.02, rayon), tour(0.12, rayon * 0.6)]);
  return secoue(s, rayon * 0.07, 40 + graine);
}

/** As high and as wide as the fir: both sway, hide and stop a sled alike. */
export function hetre(): Modele {
  const fut = tuyau(
    [
      [0, 0, 0],
      [0, 0.4, 0],
    ],
    [0.048, 0.038],
    5,
  );
  const bras = BRAS_HETRE.map((chemin) => tuyau(chemin, [0.032, 0.026, 0.018], 4));
  // Twigs that stick out of the snow tell a beech from a bush.
  const rameaux = COUSSINS_HETRE.slice(0, 3).map(([c, r], i) =>
    tuyau(
      [c, somme(c, [r * (i % 2 ? -0.8 : 0.8), r * 0.7 + 0.14, i < 2 ? 0.08 : -0.08])],
      [0.026, 0],
      3,
    ),
  );
  const neige = joint(...COUSSINS_HETRE.map((c, i) => coussin(c, i)));
  const [feuillage, tronc] = ajuste([0.64, 1.29, 0.64], neige, joint(fut, ...bras, ...rameaux));
  return {
    noeuds: [
      {
        nom: 'hetre',
        pieces: [
          { matiere: 'feuillage', solide: feuillage },
          { matiere: 'tronc', solide: tronc },
        ],
      },
    ],
  };
}

/** A branch: where it leaves the trunk (share of its height), heading, rise, length, thickness. */
type Branche = [part: number, cap: number, pente: number, long: number, gros: number];

interface Squelette {
  haut: number;
  /** How far the top stands from the foot, and where. */
  penche: [number, number];
  /** Broken off: the trunk ends wide, in splinters. */
  casse?: boolean;
  branches: Branche[];
}

/** Five dead trees, each with one gesture that tells it apart. */
const MORTS: Squelette[] = [
  // Two arms raised.
  {
    haut: 8,
    penche: [0.5, 0.2],
    branches: [
      [0.34, 0.4, 0.95, 3.3, 0.21],
      [0.5, 3.4, 0.8, 2.8, 0.2],
      [0.68, 1.8, 0.7, 1.7, 0.18],
    ],
  },
  // Struck: a wide stump in splinters and one long arm.
  {
    haut: 6,
    penche: [-0.3, 0.3],
    casse: true,
    branches: [
      [0.45, 5.6, 0.75, 3, 0.21],
      [0.66, 2.6, 0.5, 1.4, 0.18],
    ],
  },
  // Combed by the wind: all branches on one side.
  {
    haut: 7.5,
    penche: [1.7, 0.3],
    branches: [
      [0.4, 0.3, 0.45, 2.6, 0.2],
      [0.58, -0.2, 0.5, 2.3, 0.19],
      [0.76, 0.1, 0.45, 1.7, 0.18],
    ],
  },
  // Tall and narrow, with short stubs.
  {
    haut: 9,
    penche: [-0.4, -0.5],
    branches: [
      [0.38, 1.2, 0.35, 1.3, 0.19],
      [0.52, 3.9, 0.4, 1.5, 0.19],
      [0.66, 5.8, 0.5, 1.5, 0.18],
      [0.78, 2.4, 0.6, 1.2, 0.18],
    ],
  },
  // A candlestick: arms that leave level and rise.
  {
    haut: 7,
    penche: [0.2, -0.4],
    branches: [
      [0.36, 0.1, 0.25, 2.7, 0.21],
      [0.42, 2.3, 0.3, 2.5, 0.2],
      [0.5, 4.3, 0.35, 2.3, 0.2],
    ],
  },
];

function branche(pied: Vec, [, cap, pente, long, gros]: Branche, t: () => number): Solide {
  const vers = (d: number, monte: number): Vec => [
    pied[0] + Math.cos(cap) * d,
    pied[1] + monte,
    pied[2] + Math.sin(cap) * d,
  ];
  // It swells out of the trunk, bends twice and climbs to a point.
  const coude = vers(long * 0.42, long * pente * 0.22);
  const epaule = vers(long * (0.62 + 0.08 * t()), long * (0.16 + pente * 0.42));
  const bout = vers(long * (0.7 + 0.16 * t()), long * (0.45 + pente * 0.62));
  const bras = tuyau([pied, coude, epaule, bout], [gros * 1.35, gros, gros * 0.8, 0.045], 5);
  const rameau = (de: Vec, ecart: number, k: number): Solide => {
    const vif = cap + ecart * (0.8 + 0.4 * t());
    const fin: Vec = [
      de[0] + Math.cos(vif) * long * k,
      de[1] + long * k * (0.5 + 0.5 * t()),
      de[2] + Math.sin(vif) * long * k,
    ];
    return tuyau([de, fin], [gros * 0.72, 0.05], 4);
  };
  return joint(bras, rameau(coude, 0.9, 0.36), rameau(epaule, -1, 0.26));
}

export function arbreMort(rang: number): Modele {
  const { haut, penche, casse, branches } = MORTS[rang];
  const t = tirage(300 + rang);
  const parts = casse ? [0, 0.07, 0.3, 0.62, 0.86] : [0, 0.07, 0.3, 0.62, 0.84, 1];
  const axe = (s: number): Vec => [penche[0] * s * s, haut * s, penche[1] * s * s];
  const gros = (s: number) => 0.44 * (1 - 0.55 * s);
  const chemin = parts.map((s, i): Vec => {
    const p = axe(s);
    const k = i && s < 1 ? 0.12 : 0;
    return [p[0] + k * (2 * t() - 1), p[1], p[2] + k * (2 * t() - 1)];
  });
  const fut = tuyau(
    chemin,
    parts.map((s) => (s === 0 ? 0.62 : s === 1 ? 0.06 : gros(s))),
    6,
  );
  const tout = [fut];
  if (casse) {
    const bord = chemin[chemin.length - 1];
    for (const [a, h] of [
      [0.4, 1],
      [2.6, 0.6],
      [4.6, 0.35],
    ]) {
      const base = somme(bord, [Math.cos(a) * 0.11, -0.2, Math.sin(a) * 0.11]);
      tout.push(tuyau([base, somme(base, [Math.cos(a) * 0.08, 0.2 + h, 0])], [0.14, 0], 4));
    }
  }
  for (const b of branches) tout.push(branche(axe(b[0]), b, t));
  // The foot stands level on the snow, though the trunk leans.
  const solide = auSol(joint(...tout));
  return { noeuds: [{ nom: 'arbre', pieces: [{ matiere: 'ecorce', solide }] }] };
}
