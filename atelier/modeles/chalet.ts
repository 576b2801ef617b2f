// Chalets of the villages: white roof over light timber, stone foot, lit windows. Gable toward +Z.
import { bruit } from '../images/bruit';
import { buches } from './buches';
import type { Modele, Noeud } from './ecriture';
import { appuis, type Cote, fenetres, mur } from './fenetres';
import {
  anneau,
  boite,
  coussinNeige,
  deplace,
  joint,
  partage,
  peau,
  poutre,
  type Solide,
  secoue,
  tourne,
  unite,
  type Vec,
} from './formes';
import type { Couleur } from './palette';

/** Half-widths of the walls, heights, and how far the roof reaches over. */
const MUR = { x: 4, z: 5, bas: 1.2 };
/**
 * The slope is 40 degrees, a fall of 0.839 per unit of x. The eaves at x 4.6 therefore have their
 * upper side at 7.8 - 3.86 = 3.94.
 */
const TOIT = { x: 4.6, z: 5.6, faite: 7.8, epais: 0.2, pente: Math.tan((40 * Math.PI) / 180) };
/** Height of the roof boards' upper side. */
const surToit = (x: number) => TOIT.faite - Math.abs(x) * TOIT.pente;
/**
 * `epais` is measured square to the slope, so the drop straight down is longer: 0.2 × 1.305 =
 * 0.26. Over the long walls, at x 4, the underside is at 4.18.
 */
const sousToit = (x: number) => surToit(x) - TOIT.epais * Math.hypot(1, TOIT.pente);

/** What tells one chalet from the next. */
interface Variante {
  /** Lower middle of each pane, across and up. */
  vitres: Record<'face' | 'dos' | 'est' | 'ouest', [number, number][]>;
  /** Colour of the ground floor. */
  rez: Couleur;
  /** Draws the bulges of its snow. */
  graine: number;
  cheminee?: boolean;
  /**
   * Lean-tos stand on both long walls, so panes there must keep clear of the stretches in
   * APPENTIS.
   */
  appentis?: boolean;
}

/** Ceiling of the ground floor. */
const ETAGE = 4;

interface Mur extends Cote {
  /**
   * Half the wall's width, measured from `milieu` along `droite`.
   */
  demi: number;
  /**
   * A gable wall gets a fifth corner under the ridge.
   */
  pignon: boolean;
}

/**
 * Each `droite` points to the right for someone who faces the wall from outside. On the east wall
 * it is -z, so a pane at -2.2 across stands at z 2.2; on the west wall the same number means z
 * -2.2.
 */
function cotes({ vitres }: Variante): Mur[] {
  // Shutters below; there is no room for them under the roof.
  const volet = (y: number) => (y < ETAGE ? 0.5 : 0.13);
  const long = { demi: MUR.z, pignon: false, volet };
  const court = { demi: MUR.x, pignon: true, volet };
  return [
    { ...court, milieu: [0, 0, MUR.z], droite: [1, 0, 0], vitres: vitres.face },
    { ...court, milieu: [0, 0, -MUR.z], droite: [-1, 0, 0], vitres: vitres.dos },
    { ...long, milieu: [MUR.x, 0, 0], droite: [0, 0, -1], vitres: vitres.est },
    { ...long, milieu: [-MUR.x, 0, 0], droite: [0, 0, 1], vitres: vitres.ouest },
  ];
}

/** Ground floor and what stands on it. */
function murs(cotes: Mur[]): { rez: Solide; etage: Solide } {
  // Walls stop at the boards' underside, 4.18, which leaves the long sides only 0.18 of upper
  // floor. A steeper roof or wider walls would soon bring this below ETAGE and turn those outlines
  // over.
  const haut = sousToit(MUR.x);
  const rez = cotes.map((c) =>
    mur(c, [
      [-c.demi, MUR.bas],
      [c.demi, MUR.bas],
      [c.demi, ETAGE],
      [-c.demi, ETAGE],
    ]),
  );
  // The ridge point must stay between the two upper corners, because the outline is walked in
  // order round the wall.
  const etage = cotes.map((c) =>
    mur(c, [
      [-c.demi, ETAGE],
      [c.demi, ETAGE],
      [c.demi, haut],
      ...(c.pignon ? [[0, sousToit(0)] as [number, number]] : []),
      [-c.demi, haut],
    ]),
  );
  const { x, z, bas } = MUR;
  // Closes the shell that the four walls leave open: a bottom at `bas` and two slopes under the
  // roof boards. Points 0 to 3 lie at `bas`, 4 to 7 at `haut`, 8 and 9 under the ridge. It has no
  // upright faces, since the walls are those. `controle` sums a signed volume per node, which
  // needs a closed surface.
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
  return { rez: joint(...rez), etage: joint(...etage, plafond) };
}

/** Boards of the roof, from one gable to the other. */
function toit(): Solide {
  const pan = (s: number) => {
    // Section of one slope: ridge and eaves on the upper side, then eaves and ridge on the
    // underside. Both slopes share the upright cut at x 0.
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
    // 0.13 is half the beam's height of 0.26, so its top meets the boards along its middle. The
    // ends stop at z 5.44, past the gable wall at 5 but short of the roof's edge at 5.6.
    const [y, z] = [sousToit(x) - 0.13, TOIT.z - 0.16];
    bois.push(poutre([x, y, -z], [x, y, z], 0.24, 0.26));
  }
  for (const cote of [-1, 1]) {
    // Half the edge board's thickness of 0.08 is taken off, so its outer face comes level with the
    // end of the roof.
    const bord = cote * (TOIT.z - 0.04);
    const z = cote * MUR.z;
    for (const s of [-1, 1]) {
      const rive: Vec[] = [
        [0, surToit(0) - 0.16, bord],
        [s * TOIT.x, surToit(TOIT.x) - 0.2, bord],
      ];
      bois.push(poutre(rive[0], rive[1], 0.08, 0.34));
      const x = s * MUR.x;
      // The post ends inside the roof: at its outer side, x 4.17, the boards reach from 4.04 to
      // 4.30, and its top is at 4.16.
      const haut = sousToit(MUR.x) - 0.02;
      bois.push(boite([x - 0.17, MUR.bas, z - 0.17], [x + 0.17, haut, z + 0.17]));
    }
    // The belt covers the seam at ETAGE where the two wall colours meet, on the gables only.
    bois.push(boite([-3.9, 3.86, z - 0.1], [3.9, 4.1, z + 0.1]));
  }
  return joint(...bois);
}

function socle(): Solide {
  // Ring of eight points, `d` outside the walls. The middles of the sides are points too, so that
  // shaking can bend the long edges and not just move the corners.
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
  // The rings draw in from 0.3 to 0.04 as they rise. The top at 1.24 is a little above MUR.bas,
  // which hides the lower edge of the walls in the stone.
  const pierre = secoue(
    peau([tour(0, 0.3), tour(0.62, 0.26), tour(1.1, 0.2), tour(1.24, 0.04)]),
    0.025,
    4,
  );
  // The foot itself stays flat on the ground.
  const points = pierre.points.map(([x, y, z]): Vec => [x, y < 0.1 ? 0 : y, z]);
  // Both steps start at the ground and run back to the wall plane. The upper one ends at 0.9,
  // where the door begins. They are joined after the shaking and keep their straight edges.
  const marches = [boite([-1.15, 0, 5], [1.15, 0.6, 5.6]), boite([-0.85, 0, 5], [0.85, 0.9, 5.42])];
  return joint({ ...pierre, points }, ...marches);
}

/** Three boards in a frame. */
function porte(): { huisserie: Solide; feuille: Solide } {
  const z = 5.2;
  // Boards are 0.32 wide and 0.334 apart, which leaves a groove of 0.014. The middle one stands
  // 0.02 further out. Together they reach 0.494 to each side, just inside the posts at 0.5.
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
  // The floor lies just above the belt beam, whose top is 4.1, and its edge stays under the roof,
  // which ends at 5.6.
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
    // The first two points are the back edge, the last two the front edge in the opposite
    // direction, so the four make a loop and not a crossed figure.
    const tour = (h: number, demi: number): Vec[] =>
      [-demi, demi, demi, -demi].map(
        (dx, k): Vec => [(i - 3) * 0.74 + dx, h, bord - (k < 2 ? 0.08 : 0.02)],
      );
    // The boards widen upward, and their ends sink into the floor and the rail: the floor's top is
    // y + 0.14, the rail's underside y + 0.92.
    return peau([tour(y + 0.1, 0.13), tour(y + 0.95, 0.22)]);
  });
  return { bois: joint(...bois), planches: joint(...planches) };
}

/**
 * Snow on both slopes, hanging over the eaves in soft bulges. The strip on the ridge is flat and
 * level: sleds slide on it.
 */
function neigeToit(graine: number): Solide {
  const epais = 0.25 * Math.hypot(1, TOIT.pente);
  // Cuts along the ridge. Only the two outermost lie beyond the roof's end at 5.6; there the snow
  // is thin and has no bulge, which rounds off its edge.
  const stations = [-5.68, -5.5, -4.2, -2.6, -0.8, 1, 2.8, 4.3, 5.5, 5.68];
  return peau(
    stations.map((z): Vec[] => {
      const bout = Math.abs(z) > TOIT.z;
      const versant = (s: number): Vec[] => {
        // How far the snow hangs below the eaves at this cut. `s` goes into the noise, so the two
        // slopes differ, and `graine` makes the chalets differ.
        const pend = bout ? 0 : 0.1 + 0.26 * bruit(z * 0.9 + 40, s + 3, graine);
        const h = epais * (bout ? 0.35 : 0.88 + 0.25 * bruit(z * 0.7 + 9, s + 5, graine + 6));
        const bord = TOIT.x + 0.02 + pend * 0.4;
        const p = (x: number, dessus: number): Vec => [s * x, surToit(x) + dessus, z];
        // From the ridge down to the lip and back under it into the boards. The first point takes
        // no noise: between z -5.5 and 5.5 the strip stays at 8.05 over a width of 0.6. Noise here
        // would bump the sleds.
        return [
          [s * 0.3, bout ? 7.94 : 8.05, z],
          p(0.75, h),
          p(2.6, h * (0.94 + 0.12 * bruit(z + 7, s + 9, graine + 14))),
          p(bord - 0.22, h * 0.96),
          p(bord, h * 0.4),
          [s * (bord - 0.04), surToit(TOIT.x) - 0.1 - pend, z],
          p(TOIT.x - 0.12, -0.02),
        ];
      };
      // One slope runs down, the other is reversed to run back up, so each cut is a single loop of
      // 15 points. The point between them lies 0.02 inside the boards, which hides the snow's
      // underside.
      return [...versant(1), [0, TOIT.faite - 0.02, z], ...versant(-1).reverse()];
    }),
  );
}

/** Snow on the balcony's rail. */
const neigeRampe = () =>
  coussinNeige(
    [
      [-2.75, 5.18, 5.57],
      [2.75, 5.18, 5.57],
      [2.75, 5.18, 5.41],
      [-2.75, 5.18, 5.41],
    ],
    [0, 1, 0],
    0.13,
    0.03,
  );

/** Chimney beside the ridge: on it, it would stop every slide. */
function cheminee(): { pierre: Solide; neige: Solide } {
  // Even the cap, 0.43 to each side, starts at x 0.77 and leaves the sliding strip, which ends at
  // 0.3, free.
  const [x, z] = [1.2, -1.6];
  const tour = (y: number, r: number): Vec[] => [
    [x - r, y, z + r],
    [x + r, y, z + r],
    [x + r, y, z - r],
    [x - r, y, z - r],
  ];
  const pot = (dz: number) =>
    peau(
      [
        [8.5, 0.17],
        [8.9, 0.14],
      ].map(([y, r]) => anneau(8, [x, y, z + dz], [r, 0, 0], [0, 0, r])),
    );
  // The shaft begins at 5.9, under the boards even on its lower side, where their underside is
  // 6.21. The pots start at 8.5, sunk into the cap.
  return {
    pierre: joint(
      peau([tour(5.9, 0.38), tour(8.41, 0.34)]),
      peau([tour(8.41, 0.43), tour(8.55, 0.43)]),
      pot(-0.2),
      pot(0.2),
    ),
    neige: coussinNeige(tour(8.55, 0.4), [0, 1, 0], 0.14, 0.04),
  };
}

/** Where the lean-tos of both long sides begin and end, along z. */
const APPENTIS = [
  { s: 1, z: [-4.7, 1.2] },
  { s: -1, z: [-4.7, -1.3] },
] as const;

/** Lower roofs against the long walls, with firewood in their shelter. */
function appentis() {
  const [haut, bas, bord] = [3.35, 2.6, 5.6];
  const bois: Solide[] = [];
  const neige: Solide[] = [];
  const coupe: Solide[] = [];
  for (const { s, z } of APPENTIS) {
    const [z0, z1] = z;
    // Corners of the roof at height `dy`. The inner edge lies at 3.9, inside the wall at 4, so no
    // gap opens between them.
    const pan = (dy: number): Vec[] => [
      [s * 3.9, haut + dy, z0],
      [s * 3.9, haut + dy, z1],
      [s * bord, bas + dy, z1],
      [s * bord, bas + dy, z0],
    ];
    bois.push(peau([pan(-0.16), pan(0)]));
    for (const zp of [z0 + 0.3, z1 - 0.3]) {
      bois.push(boite([s * 5.3 - 0.1, 0, zp - 0.1], [s * 5.3 + 0.1, bas, zp + 0.1]));
    }
    // The roof runs 1.7 outward and falls 0.75; swapping the two gives the upward direction square
    // to it.
    const normale = unite([s * (haut - bas), bord - 3.9, 0]);
    // Mirroring to the west side turns the corners the other way round; reversing them makes the
    // outline agree with `normale` again.
    const contour = s > 0 ? pan(0) : pan(0).reverse();
    neige.push(coussinNeige(contour, normale, 0.22, 0));
    // Of the wood only the ends show, before the dark of the stack.
    const [large, pile, milieu] = [z1 - z0 - 1, 1.4, (z0 + z1) / 2];
    const tas = buches({ large, rangs: 3, diametre: 0.5, profond: 0.1, graine: 3 });
    const [bouts] = partage(tas.coupe, ([, , z]) => z > 0);
    // The ends faced +z and now face away from the wall. They sit near x 5.02, in front of the
    // dark box that stops at 4.96; any further in and it would swallow them.
    coupe.push(deplace(tourne(bouts, 'y', (s * Math.PI) / 2), [s * 5.02, 0.04, milieu]));
    bois.push(boite([s * 4, 0, milieu - large / 2], [s * 4.96, pile, milieu + large / 2]));
  }
  return {
    bois: joint(...bois),
    neige: joint(...neige),
    coupe: joint(...coupe),
  };
}

function chalet(v: Variante): Modele {
  const { huisserie, feuille } = porte();
  const { bois, planches } = balcon();
  // Walls, windows and sills all work from this one list, so a pane moved in a Variante moves in
  // all three.
  const murailles = cotes(v);
  const { rez, etage } = murs(murailles);
  const paire = (nom: string, sombre: Solide, clair: Solide): Noeud => ({
    nom,
    pieces: [
      { matiere: 'bois-sombre', solide: sombre },
      { matiere: 'creme', solide: clair },
    ],
  });
  const noeuds: Noeud[] = [
    { nom: 'socle', pieces: [{ matiere: 'moellon', solide: socle() }] },
    {
      nom: 'mur',
      pieces: [
        { matiere: v.rez, solide: rez },
        { matiere: 'bois-clair', solide: etage },
      ],
    },
    {
      nom: 'toit',
      pieces: [
        { matiere: 'bois-clair', solide: toit() },
        { matiere: 'bois-sombre', solide: charpente() },
      ],
    },
    paire('porte', huisserie, feuille),
    paire('balcon', bois, planches),
    ...fenetres(murailles),
  ];
  // Snow is collected apart from the other nodes because `controle` wants the material Snow-neige
  // in nodes named for snow, and nothing else there.
  const neiges = [neigeToit(v.graine), joint(appuis(murailles), neigeRampe())];
  if (v.cheminee) {
    const { pierre, neige } = cheminee();
    noeuds.push({ nom: 'cheminee', pieces: [{ matiere: 'moellon', solide: pierre }] });
    neiges.push(neige);
  }
  if (v.appentis) {
    const { bois, neige, coupe } = appentis();
    noeuds.push({
      nom: 'appentis',
      pieces: [
        { matiere: 'bois-sombre', solide: bois },
        { matiere: 'creme', solide: coupe },
      ],
    });
    neiges.push(neige);
  }
  // Numbers follow the order of the list: roof, then sills and rail, then what is optional.
  // Chimney snow and lean-to snow are thus both neige-03 when the other is absent. The fixed 0
  // suits up to nine layers.
  const couches = neiges.map(
    (solide, i): Noeud => ({
      nom: `neige-0${i + 1}`,
      pieces: [{ matiere: 'Snow-neige', solide }],
    }),
  );
  return { noeuds: [...noeuds, ...couches] };
}

/** One window on each side of the door, one above the balcony. */
const FACE: [number, number][] = [
  [-2.3, 1.95],
  [2.3, 1.95],
  [0, 4.72],
];

export const chalet01 = () =>
  chalet({
    vitres: {
      face: [
        [-2.3, 1.95],
        [2.3, 1.95],
        [-0.8, 4.72],
        [0.8, 4.72],
      ],
      dos: [[0, 4.5]],
      est: [[-2.2, 1.95]],
      ouest: [[0, 1.95]],
    },
    rez: 'creme',
    graine: 41,
    cheminee: true,
  });

export const chalet02 = () =>
  chalet({
    vitres: {
      face: FACE,
      dos: [[0, 1.95]],
      est: [
        [-2.2, 1.95],
        [2.2, 1.95],
      ],
      ouest: [
        [-2.2, 1.95],
        [2.2, 1.95],
      ],
    },
    rez: 'bois-clair',
    graine: 17,
  });

/**
 * The side panes keep clear of the lean-tos: the east one is at z 3.1, past the end at 1.2, and
 * the west one at z 1.8, past -1.3.
 */
export const chalet03 = () =>
  chalet({
    vitres: {
      face: FACE,
      dos: [[0, 1.95]],
      est: [[-3.1, 1.95]],
      ouest: [[1.8, 1.95]],
    },
    rez: 'moellon',
    graine: 63,
    appentis: true,
  });
