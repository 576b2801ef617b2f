// Chalets of the villages: white roof over light timber, stone foot, lit windows. Gable toward +Z.
import { bruit } from '../images/bruit';
import type { Modele, Noeud } from './ecriture';
import {
  type Baie,
  boite,
  coussinNeige,
  facade,
  fois,
  joint,
  peau,
  poutre,
  produit,
  type Solide,
  secoue,
  somme,
  type Vec,
} from './formes';

/** Half-widths of the walls, heights, and how far the roof reaches over. */
const MUR = { x: 4, z: 5, bas: 1.2 };
const TOIT = { x: 4.6, z: 5.6, faite: 7.8, epais: 0.2, pente: Math.tan((40 * Math.PI) / 180) };
const VITRE = { l: 0.9, h: 1.2 };
/** The wall stays this far behind the glass, or its window would throw no light on the snow. */
const NICHE = 0.3;

/** Height of the roof boards' upper side. */
const surToit = (x: number) => TOIT.faite - Math.abs(x) * TOIT.pente;
const sousToit = (x: number) => surToit(x) - TOIT.epais * Math.hypot(1, TOIT.pente);

interface Cote {
  /** Middle of the wall at ground level. */
  milieu: Vec;
  /** To the right of someone who looks at the wall. */
  droite: Vec;
  demi: number;
  pignon: boolean;
  /** Lower middle of each pane, across and up. */
  vitres: [number, number][];
}

const FACE: Cote = {
  milieu: [0, 0, MUR.z],
  droite: [1, 0, 0],
  demi: MUR.x,
  pignon: true,
  vitres: [
    [-2.3, 1.95],
    [2.3, 1.95],
    [0, 4.72],
  ],
};
const DOS: Cote = { ...FACE, milieu: [0, 0, -MUR.z], droite: [-1, 0, 0], vitres: [[0, 1.95]] };
const EST: Cote = {
  milieu: [MUR.x, 0, 0],
  droite: [0, 0, -1],
  demi: MUR.z,
  pignon: false,
  vitres: [
    [-2.2, 1.95],
    [2.2, 1.95],
  ],
};
const OUEST: Cote = { ...EST, milieu: [-MUR.x, 0, 0], droite: [0, 0, 1] };
const COTES = [FACE, DOS, EST, OUEST];

/** Point in front of a wall: across, up, and out of it. */
function devant(c: Cote, x: number, y: number, saillie: number): Vec {
  const dehors = produit(c.droite, [0, 1, 0]);
  return somme(somme(c.milieu, fois(c.droite, x)), somme([0, y, 0], fois(dehors, saillie)));
}

const baie = ([x, y]: [number, number]): Baie => ({ x: x - VITRE.l / 2, y, ...VITRE });

function murs(): Solide {
  const haut = sousToit(MUR.x);
  const faces = COTES.map((c) => {
    const contour: [number, number][] = [
      [-c.demi, MUR.bas],
      [c.demi, MUR.bas],
      [c.demi, haut],
      ...(c.pignon ? [[0, sousToit(0)] as [number, number]] : []),
      [-c.demi, haut],
    ];
    return facade(contour, c.vitres.map(baie), c.milieu, c.droite, NICHE);
  });
  const { x, z, bas } = MUR;
  const plafond: Solide = {
    points: [
      ...[bas, haut].flatMap((y): Vec[] => [
        [-x, y, z],
        [x, y, z],
        [x, y, -z],
        [-x, y, -z],
      ]),
      [0, sousToit(0), z],
      [0, sousToit(0), -z],
    ],
    faces: [
      [3, 2, 1, 0],
      [5, 6, 9, 8],
      [4, 8, 9, 7],
    ],
  };
  return joint(...faces, plafond);
}

/** One lit pane, in cells small enough for the light that it throws on the snow. */
function vitre(c: Cote, [x, y]: [number, number]): Solide {
  const points: Vec[] = [];
  const faces: number[][] = [];
  for (let j = 0; j <= 4; j++) {
    for (let i = 0; i <= 3; i++) {
      points.push(devant(c, x + (i / 3 - 0.5) * VITRE.l, y + (j / 4) * VITRE.h, -0.03));
      if (i < 3 && j < 4) faces.push([0, 1, 5, 4].map((k) => j * 4 + i + k));
    }
  }
  return { points, faces };
}

/** Frame with one cross of bars; at ground level it has shutters. */
function cadre(c: Cote, [x, y]: [number, number]): Solide {
  const dehors = produit(c.droite, [0, 1, 0]);
  const barre = (a: [number, number], b: [number, number], large: number, epais: number) =>
    poutre(
      devant(c, x + a[0], y + a[1], 0.02),
      devant(c, x + b[0], y + b[1], 0.02),
      large,
      epais,
      dehors,
    );
  const [l, h] = [VITRE.l / 2, VITRE.h];
  const bois = [
    barre([0, 0], [0, h], 0.08, 0.08),
    barre([-l, h * 0.56], [l, h * 0.56], 0.08, 0.08),
    barre([-l - 0.14, -0.06], [l + 0.14, -0.06], 0.12, 0.26),
    barre([-l - 0.14, h + 0.07], [l + 0.14, h + 0.07], 0.14, 0.2),
  ];
  for (const s of [-1, 1]) {
    const large = y < 4 ? 0.5 : 0.13;
    const milieu = s * (l + large / 2);
    bois.push(barre([milieu, 0], [milieu, h], large, 0.14));
  }
  return joint(...bois);
}

/** Boards of the roof, from one gable to the other. */
function toit(): Solide {
  const pan = (s: number) => {
    const bout = (z: number): Vec[] => [
      [0, TOIT.faite, z],
      [s * TOIT.x, surToit(TOIT.x), z],
      [s * TOIT.x, sousToit(TOIT.x), z],
      [0, sousToit(0), z],
    ];
    return peau([bout(-TOIT.z), bout(TOIT.z)]);
  };
  return joint(pan(-1), pan(1));
}

/** Beams that carry the roof and show their ends, edge boards, corner posts, belt beams. */
function charpente(): Solide {
  const bois: Solide[] = [];
  for (const x of [-3.86, -2, 0, 2, 3.86]) {
    const [y, z] = [sousToit(x) - 0.13, TOIT.z - 0.16];
    bois.push(poutre([x, y, -z], [x, y, z], 0.24, 0.26));
  }
  for (const cote of [-1, 1]) {
    const bord = cote * (TOIT.z - 0.04);
    const z = cote * MUR.z;
    for (const s of [-1, 1]) {
      const rive: Vec[] = [
        [0, surToit(0) - 0.16, bord],
        [s * TOIT.x, surToit(TOIT.x) - 0.2, bord],
      ];
      bois.push(poutre(rive[0], rive[1], 0.08, 0.34));
      const x = s * MUR.x;
      const haut = sousToit(MUR.x) - 0.02;
      bois.push(boite([x - 0.17, MUR.bas, z - 0.17], [x + 0.17, haut, z + 0.17]));
    }
    bois.push(boite([-3.9, 3.86, z - 0.1], [3.9, 4.1, z + 0.1]));
  }
  return joint(...bois);
}

function socle(): Solide {
  const tour = (y: number, d: number): Vec[] => {
    const [x, z] = [MUR.x + d, MUR.z + d];
    return [
      [-x, y, z],
      [0, y, z],
      [x, y, z],
      [x, y, 0],
      [x, y, -z],
      [0, y, -z],
      [-x, y, -z],
      [-x, y, 0],
    ];
  };
  const pierre = secoue(
    peau([tour(0, 0.3), tour(0.62, 0.26), tour(1.1, 0.2), tour(1.24, 0.04)]),
    0.025,
    4,
  );
  // The foot itself stays flat on the ground.
  const points = pierre.points.map(([x, y, z]): Vec => [x, y < 0.1 ? 0 : y, z]);
  const marches = [boite([-1.15, 0, 5], [1.15, 0.6, 5.6]), boite([-0.85, 0, 5], [0.85, 0.9, 5.42])];
  return joint({ ...pierre, points }, ...marches);
}

/** Three boards in a frame. */
function porte(): { huisserie: Solide; feuille: Solide } {
  const z = 5.2;
  const planche = (i: number) =>
    boite([i * 0.334 - 0.16, 0.9, 4.9], [i * 0.334 + 0.16, 2.9, i ? z : z + 0.02]);
  return {
    huisserie: joint(
      boite([-0.66, 0.9, 4.9], [-0.5, 3.04, z + 0.08]),
      boite([0.5, 0.9, 4.9], [0.66, 3.04, z + 0.08]),
      boite([-0.74, 2.9, 4.9], [0.74, 3.08, z + 0.12]),
      boite([-0.5, 2.35, z], [0.5, 2.5, z + 0.05]),
    ),
    feuille: joint(planche(-1), planche(0), planche(1)),
  };
}

/** Balcony under the gable: floor, brackets, rail with cut boards. */
function balcon(): { bois: Solide; planches: Solide } {
  const [large, y, bord] = [2.7, 4.14, 5.54];
  const bois = [
    boite([-large, y, 4.95], [large, y + 0.14, bord]),
    boite([-large, y + 0.92, bord - 0.12], [large, y + 1.04, bord + 0.02]),
  ];
  for (const s of [-1, 1]) {
    const x = s * large;
    bois.push(
      boite([x - 0.08, y, bord - 0.14], [x + 0.08, y + 1.1, bord + 0.02]),
      boite([x - 0.05, y + 0.92, 5], [x + 0.05, y + 1.04, bord]),
      poutre([s * 2.1, 3.5, 5.02], [s * 2.1, y, 5.44], 0.16, 0.16, [1, 0, 0]),
    );
  }
  const planches = Array.from({ length: 7 }, (_, i) => {
    const tour = (h: number, demi: number): Vec[] =>
      [-demi, demi, demi, -demi].map(
        (dx, k): Vec => [(i - 3) * 0.74 + dx, h, bord - (k < 2 ? 0.08 : 0.02)],
      );
    return peau([tour(y + 0.1, 0.13), tour(y + 0.95, 0.22)]);
  });
  return { bois: joint(...bois), planches: joint(...planches) };
}

/**
 * Snow on both slopes, hanging over the eaves in soft bulges. The strip on the ridge is flat and
 * level: sleds slide on it.
 */
function neigeToit(): Solide {
  const epais = 0.25 * Math.hypot(1, TOIT.pente);
  const stations = [-5.68, -5.5, -4.2, -2.6, -0.8, 1, 2.8, 4.3, 5.5, 5.68];
  return peau(
    stations.map((z): Vec[] => {
      const bout = Math.abs(z) > TOIT.z;
      const versant = (s: number): Vec[] => {
        const pend = bout ? 0 : 0.1 + 0.26 * bruit(z * 0.9 + 40, s + 3, 17);
        const h = epais * (bout ? 0.35 : 0.88 + 0.25 * bruit(z * 0.7 + 9, s + 5, 23));
        const bord = TOIT.x + 0.02 + pend * 0.4;
        const p = (x: number, dessus: number): Vec => [s * x, surToit(x) + dessus, z];
        return [
          [s * 0.3, bout ? 7.94 : 8.05, z],
          p(0.75, h),
          p(2.6, h * (0.94 + 0.12 * bruit(z + 7, s + 9, 31))),
          p(bord - 0.22, h * 0.96),
          p(bord, h * 0.4),
          [s * (bord - 0.04), surToit(TOIT.x) - 0.1 - pend, z],
          p(TOIT.x - 0.12, -0.02),
        ];
      };
      return [...versant(1), [0, TOIT.faite - 0.02, z], ...versant(-1).reverse()];
    }),
  );
}

/** Snow on the window sills and on the balcony's rail. */
function appuis(): Solide {
  const bande = (a: Vec, b: Vec, c: Vec, d: Vec, epais: number) =>
    coussinNeige([a, b, c, d], [0, 1, 0], epais, 0.03);
  const coussins = COTES.flatMap((c) =>
    c.vitres.map(([x, y]) =>
      bande(
        devant(c, x - 0.5, y, 0.15),
        devant(c, x + 0.5, y, 0.15),
        devant(c, x + 0.5, y, 0.05),
        devant(c, x - 0.5, y, 0.05),
        0.1,
      ),
    ),
  );
  const rampe = bande(
    [-2.75, 5.18, 5.57],
    [2.75, 5.18, 5.57],
    [2.75, 5.18, 5.41],
    [-2.75, 5.18, 5.41],
    0.13,
  );
  return joint(...coussins, rampe);
}

export function chalet02(): Modele {
  const { huisserie, feuille } = porte();
  const { bois, planches } = balcon();
  const baies = COTES.flatMap((c) => c.vitres.map((v) => ({ c, v })));
  const paire = (nom: string, sombre: Solide, clair: Solide): Noeud => ({
    nom,
    pieces: [
      { matiere: 'bois-sombre', solide: sombre },
      { matiere: 'creme', solide: clair },
    ],
  });
  const numerote = (
    nom: string,
    matiere: string,
    forme: (c: Cote, v: [number, number]) => Solide,
  ) =>
    baies.map(
      ({ c, v }, i): Noeud => ({
        nom: `${nom}-${String(i + 1).padStart(2, '0')}`,
        pieces: [{ matiere, solide: forme(c, v) }],
      }),
    );
  return {
    noeuds: [
      { nom: 'socle', pieces: [{ matiere: 'moellon', solide: socle() }] },
      { nom: 'mur', pieces: [{ matiere: 'bois-clair', solide: murs() }] },
      {
        nom: 'toit',
        pieces: [
          { matiere: 'bois-clair', solide: toit() },
          { matiere: 'bois-sombre', solide: charpente() },
        ],
      },
      paire('porte', huisserie, feuille),
      paire('balcon', bois, planches),
      ...numerote('cadre', 'bois-sombre', cadre),
      ...numerote('fenetre', 'fenetre', vitre),
      { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: neigeToit() }] },
      { nom: 'neige-02', pieces: [{ matiere: 'Snow-neige', solide: appuis() }] },
    ],
  };
}
