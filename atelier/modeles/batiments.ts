// Buildings that stand alone: landmarks with lit windows, and houses for animals.
import type { Modele, Noeud } from './ecriture';
import { type Cote, fenetres, mur } from './fenetres';
import {
  anneau,
  boite,
  coussinNeige,
  joint,
  peau,
  poutre,
  prisme,
  type Solide,
  type Vec,
} from './formes';

/**
 * One node of a single material, with all its solids merged into one piece.
 */
const noeud = (nom: string, matiere: string, ...solides: Solide[]): Noeud => ({
  nom,
  pieces: [{ matiere, solide: joint(...solides) }],
});

/** Square round the axis through `z`. */
const carre = (y: number, r: number, z = 0): Vec[] => [
  [-r, y, z + r],
  [r, y, z + r],
  [r, y, z - r],
  [-r, y, z - r],
];

/**
 * `x` is the half-width at the eaves, `bas` and `faite` are the heights of the boards' upper face
 * at eave and ridge, and `z` runs from back to front. `planche` is measured straight down, not
 * square to the slope.
 */
interface Toit {
  x: number;
  bas: number;
  faite: number;
  z: [number, number];
  planche: number;
  neige: number;
}

/** Two slopes along Z, under one slab of snow with sloped rims. */
function toit({ x, bas, faite, z, planche, neige: n }: Toit): { bois: Solide; neige: Solide } {
  const chevron: [number, number][] = [
    [-x, bas],
    [-x, bas - planche],
    [0, faite - planche],
    [x, bas - planche],
    [x, bas],
    [0, faite],
  ];
  const pente = (faite - bas) / x;
  // One section of the snow at depth `pz`, with `k` as the share of its full thickness. The end
  // sections overhang the boards at 0.35 and the inner ones are full, which makes the sloped rims.
  const tour = (pz: number, k: number): Vec[] => {
    // Three points down one side: a shoulder set in from the eave and lifted along the slope, the
    // outer rim, then a lip that hangs below the boards' edge.
    const cote = (s: number): Vec[] => [
      [s * (x - n * 0.5), bas + n * (0.5 * pente + k), pz],
      [s * (x + n * 0.25), bas + n * 0.3 * k, pz],
      [s * (x + n * 0.2), bas - n * 0.3, pz],
    ];
    // The ring goes down the right side, back under the ridge and up the left side, hence the
    // `reverse`. Its ridge underside sinks 0.01 into the boards, so that no gap shows.
    return [[0, faite + n * k, pz], ...cote(1), [0, faite - 0.01, pz], ...cote(-1).reverse()];
  };
  return {
    bois: prisme(
      chevron,
      (px, py) => [px, py, z[1]],
      (px, py) => [px, py, z[0]],
    ),
    neige: peau([
      tour(z[0] - n * 0.25, 0.35),
      tour(z[0] + n * 0.4, 1),
      tour(z[1] - n * 0.4, 1),
      tour(z[1] + n * 0.25, 0.35),
    ]),
  };
}

/** Outline of a gable wall. */
const pignon = (x: number, bas: number, haut: number, faite: number): [number, number][] => [
  [-x, bas],
  [x, bas],
  [x, haut],
  [0, faite],
  [-x, haut],
];

export function chapelle(): Modele {
  const [x, z0, z1] = [2.2, -3.8, 1.9];
  // The roof overhangs the walls, whose half-width is 2.2. There its upper face is at 6.3 - 3.4 *
  // 2.2 / 2.5 = 3.308, and the walls stop 0.12 lower, at 3.188, within the thickness of the
  // boards.
  const nef = { x: 2.5, bas: 2.9, faite: 6.3, z: [-4, 1.95] as [number, number] };
  const { bois, neige } = toit({ ...nef, planche: 0.22, neige: 0.26 });
  // Under the boards of the roof.
  const haut = nef.faite - ((nef.faite - nef.bas) * x) / nef.x - 0.12;
  const vitre = { l: 0.5, h: 1.35 };
  const milieu = (z0 + z1) / 2;
  const demi = (z1 - z0) / 2;
  // `milieu` is the foot of the wall at its middle, and `droite` points to the right of someone
  // who looks at it from outside. Turn one without the other and the wall faces the wrong way.
  const est: Cote = { milieu: [x, 0, milieu], droite: [0, 0, -1], vitres: [[0, 1.2]], vitre };
  const ouest: Cote = { ...est, milieu: [-x, 0, milieu], droite: [0, 0, 1] };
  const chevet: Cote = { milieu: [0, 0, z0], droite: [-1, 0, 0], vitres: [] };
  // The tower reaches back to z = 1.72, behind the front gable at 1.9, so nave and tower overlap
  // without a seam.
  const [cz, r, sommet] = [2.82, 1.1, 6.7];
  const porche: Cote = { milieu: [0, 0, cz + r], droite: [1, 0, 0], vitres: [[0, 3.55]], vitre };
  // Outlines are measured from the wall's `milieu`, so they run from `-demi` to `demi` rather than
  // from `z0` to `z1`.
  const long: [number, number][] = [
    [-demi, 0],
    [demi, 0],
    [demi, haut],
    [-demi, haut],
  ];
  const clocher: [number, number][] = [
    [-r, 0],
    [r, 0],
    [r, sommet],
    [-r, sommet],
  ];
  const flancs: Cote[] = [
    { milieu: [r, 0, cz], droite: [0, 0, -1], vitres: [] },
    { milieu: [-r, 0, cz], droite: [0, 0, 1], vitres: [] },
    { milieu: [0, 0, cz - r], droite: [-1, 0, 0], vitres: [] },
  ];
  const pierre = [
    mur(est, long),
    mur(ouest, long),
    mur(chevet, pignon(x, 0, haut, nef.faite - 0.1)),
    mur({ ...chevet, milieu: [0, 0, z1], droite: [1, 0, 0] }, pignon(x, 0, haut, nef.faite - 0.1)),
    ...[porche, ...flancs].map((c) => mur(c, clocher)),
    // Steps of the foot and a ledge under the bell.
    peau([carre(0, r + 0.07, cz), carre(0.5, r + 0.05, cz)]),
    peau([carre(5.05, r + 0.07, cz), carre(5.2, r + 0.07, cz)]),
  ];
  const abatSon = [0, 1, 2, 3].map((i) => {
    const [dx, dz] = [
      [0, 1],
      [1, 0],
      [0, -1],
      [-1, 0],
    ][i];
    // The plate is wide along its wall and thin across it. Centred on the wall's plane, it stands
    // out by 0.04: the front one runs from z = 3.88 to 3.96.
    const [a, b] = [dz ? 0.42 : 0.04, dz ? 0.04 : 0.42];
    const [px, pz] = [dx * r, cz + dz * r];
    return boite([px - a, 5.4, pz - b], [px + a, 6.35, pz + b]);
  });
  return {
    noeuds: [
      noeud('mur', 'moellon', ...pierre),
      noeud(
        'toit',
        'bois-clair',
        bois,
        peau([carre(sommet - 0.05, r + 0.1, cz), carre(sommet + 0.1, r + 0.1, cz)]),
      ),
      noeud('porte', 'bois-sombre', boite([-0.55, 0, 3.8], [0.55, 2.1, 4]), ...abatSon),
      noeud('mat', 'fer', boite([-0.05, 8.3, cz - 0.05], [0.05, 9, cz + 0.05])),
      ...fenetres([est, ouest, porche]),
      noeud(
        'neige-01',
        'Snow-neige',
        neige,
        peau([carre(sommet + 0.08, r + 0.14, cz), carre(sommet + 0.3, r, cz), [[0, 8.7, cz]]]),
      ),
    ],
  };
}

/** Eight sides; the ring's flats look along the axes. */
const octogone = (y: number, apotheme: number): Vec[] => {
  // `anneau` takes the distance to the corners, which is longer than the one to the flats: 3.78
  // becomes about 4.09.
  const r = apotheme / Math.cos(Math.PI / 8);
  return anneau(8, [0, y, 0], [r, 0, 0], [0, 0, r], 1, 0.5);
};

export function observatoire(): Modele {
  const [apotheme, haut] = [3.78, 3.3];
  // Half the length of one side, about 1.57, so that neighbouring walls meet at the corners.
  const demi = apotheme * Math.tan(Math.PI / 8);
  // Side 0 looks to +Z and holds the door. Windows go on the odd sides, the diagonal ones.
  const cotes = Array.from({ length: 8 }, (_, i): Cote => {
    const a = (i * Math.PI) / 4;
    return {
      milieu: [apotheme * Math.sin(a), 0, apotheme * Math.cos(a)],
      droite: [Math.cos(a), 0, -Math.sin(a)],
      vitres: i % 2 ? [[0, 1.3]] : [],
      volet: () => 0.12,
    };
  });
  const murs = cotes.map((c) =>
    mur(c, [
      [-demi, 0],
      [demi, 0],
      [demi, haut],
      [-demi, haut],
    ]),
  );
  // Height first, then distance from the axis to the flats, unlike the outlines of walls, which
  // give the height second.
  const profil: [number, number][] = [
    [haut + 0.2, 3.5],
    [4.8, 3.3],
    [6.1, 2.45],
    [6.9, 1.2],
  ];
  const coupole = peau([...profil.map(([y, r]) => octogone(y, r)), [[0, 7.15, 0]]]);
  // The slit runs up the front of the dome, between two rails.
  const fente = (x0: number, x1: number, saillie: number): Solide => {
    // The flat front of the dome lies at z equal to the second number of each pair, so the same
    // profile serves as a path up it. The first pair is skipped, so the slit starts at 4.8, and
    // the last point stops just short of the axis.
    const ligne = [...profil.slice(1), [7.12, 0.05]];
    // The outer edge is lifted by `saillie` and the inner one sinks 0.1 into the dome, which
    // leaves no gap beneath. Rails use 0.14 and the slit 0.03, so the rails stand proud.
    const tour = ([y, z]: number[]): Vec[] => [
      [x0, y + saillie, z + saillie],
      [x1, y + saillie, z + saillie],
      [x1, y - 0.1, z - 0.1],
      [x0, y - 0.1, z - 0.1],
    ];
    return peau(ligne.map(tour));
  };
  // The telescope looks out of it, at the moon's height.
  const tube = (y: number, r: number) => {
    // The tube climbs at 0.87 radians, about 50 degrees. Its axis follows (0, d, c), and the
    // ring's second radius (0, c, -d) is square to that, so the section stays round.
    const [c, d] = [Math.cos(0.87), Math.sin(0.87)];
    return anneau(6, [0, y, 2 + ((y - 5.3) * c) / d], [r, 0, 0], [0, r * c, -r * d]);
  };
  // Two rings at height 6.9 with different radii make the step of the wider collar. The lower end
  // starts inside the dome.
  const lunette = peau([tube(5.3, 0.3), tube(6.9, 0.3), tube(6.9, 0.42), tube(7.4, 0.42)]);
  return {
    noeuds: [
      noeud('mur', 'moellon', ...murs),
      noeud('toit', 'bois-clair', peau([octogone(haut, 4), octogone(haut + 0.2, 4)])),
      noeud('coupole', 'blanc', coupole),
      noeud('rails', 'acier', fente(-0.72, -0.5, 0.14), fente(0.5, 0.72, 0.14)),
      noeud('fente', 'fer', fente(-0.5, 0.5, 0.03)),
      noeud('lunette', 'creme', lunette),
      noeud('porte', 'bois-sombre', boite([-0.6, 0, 3.7], [0.6, 2.2, 3.9])),
      ...fenetres(cotes),
      noeud(
        'neige-01',
        'Snow-neige',
        coussinNeige(octogone(haut + 0.2, 3.98).reverse(), [0, 1, 0], 0.28),
      ),
    ],
  };
}

/** Lookout above the firs. */
export function tour(): Modele {
  // Floor and top of the cabin's walls, and its half-width.
  const [sol, haut, r] = [14.3, 16.9, 2.05];
  const bois: Solide[] = [];
  for (const [x, z] of [
    [1, 1],
    [1, -1],
    [-1, -1],
    [-1, 1],
  ]) {
    const pied = (y: number, d: number): Vec[] =>
      carre(y, 0.17).map(([px, py, pz]) => [px + x * d, py, pz + z * d]);
    // Posts lean inwards, from 1.8 to 1.6. The ends of the braces follow that lean, with 1.78 at
    // height 1.4 and 1.65 at 10.6; change one and the others must move too.
    bois.push(peau([pied(0, 1.8), pied(sol, 1.6)]));
    // One brace a side, each starting where the last one ends.
    bois.push(poutre([x * 1.78, 1.4, z * 1.78], [-z * 1.65, 10.6, x * 1.65], 0.2, 0.2));
  }
  const cotes = [0, 1, 2, 3].map((i): Cote => {
    const a = (i * Math.PI) / 2;
    // Quarter turns give only -1, 0 and 1. Rounding removes residues such as the 6e-17 of
    // `Math.cos(Math.PI / 2)`, so that the walls stay exactly on the axes.
    const [s, c] = [Math.round(Math.sin(a)), Math.round(Math.cos(a))];
    const vitre = { l: 0.9, h: 0.66 };
    return { milieu: [r * s, 0, r * c], droite: [c, 0, -s], vitres: [[0, 15.4]], vitre };
  });
  const murs = cotes.map((c) =>
    mur(c, [
      [-r, sol],
      [r, sol],
      [r, haut],
      [-r, haut],
    ]),
  );
  // The floor reaches 2.4, which leaves a ledge of 0.35 round the cabin. The snow starts lower and
  // wider than the roof and ends above its tip, so it covers it whole.
  return {
    noeuds: [
      noeud('corps', 'bois-sombre', ...bois, peau([carre(sol - 0.25, 2.4), carre(sol, 2.4)])),
      noeud('mur', 'bois-clair', ...murs, peau([carre(haut - 0.1, 2.6), [[0, 20, 0]]])),
      ...fenetres(cotes),
      noeud(
        'neige-01',
        'Snow-neige',
        peau([carre(haut - 0.12, 2.68), carre(haut + 0.25, 2.55), [[0, 20.2, 0]]]),
      ),
    ],
  };
}

/** Small house of one room, its door a dark plate. */
function cabane(t: Toit, mur: { x: number; bas: number; z: [number, number] }, porte: Solide) {
  // Walls and gable end halfway through the boards, where their top edges are hidden. For the
  // `niche` the walls stop at 1 - 0.44 * 0.42 / 0.55 - 0.035 = 0.629.
  const { bois, neige } = toit(t);
  const haut = t.faite - ((t.faite - t.bas) * mur.x) / t.x - t.planche / 2;
  const corps = prisme(
    pignon(mur.x, mur.bas, haut, t.faite - t.planche / 2),
    (x, y) => [x, y, mur.z[1]],
    (x, y) => [x, y, mur.z[0]],
  );
  return [
    noeud('mur', 'bois-clair', corps),
    noeud('toit', 'bois-sombre', bois),
    noeud('porte', 'fer', porte),
    noeud('neige-01', 'Snow-neige', neige),
  ];
}

export function niche(): Modele {
  // The plate begins inside the body and stands out 0.02 in front of the wall at 0.58, so that the
  // two faces never coincide.
  const porte = prisme(
    pignon(0.2, 0, 0.36, 0.5),
    (x, y) => [x, y, 0.6],
    (x, y) => [x, y, 0.5],
  );
  const t: Toit = { x: 0.55, bas: 0.56, faite: 1, z: [-0.7, 0.7], planche: 0.07, neige: 0.12 };
  return { noeuds: cabane(t, { x: 0.42, bas: 0, z: [-0.58, 0.58] }, porte) };
}

/** Bird house on its pole. */
export function nichoir(): Modele {
  // The body starts at 0.98 and the pole ends at 1, so the pole reaches a little way into it.
  const t: Toit = { x: 0.2, bas: 1.2, faite: 1.4, z: [-0.2, 0.2], planche: 0.04, neige: 0.07 };
  const trou = boite([-0.04, 1.1, 0.1], [0.04, 1.18, 0.155]);
  return {
    noeuds: [
      noeud('mat', 'bois-sombre', peau([carre(0, 0.05), carre(1, 0.04)])),
      ...cabane(t, { x: 0.14, bas: 0.98, z: [-0.14, 0.14] }, trou),
    ],
  };
}
