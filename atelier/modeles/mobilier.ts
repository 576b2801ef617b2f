// Furniture of the villages and the summit.
import { tirage } from '../images/bruit';
import type { Modele, Noeud } from './ecriture';
import {
  anneau,
  boite,
  coussinNeige,
  deplace,
  joint,
  peau,
  poutre,
  rondin,
  type Solide,
  tourne,
  type Vec,
} from './formes';

/**
 * The keys are the materials. Solids under one key are joined, so that a material makes a single
 * piece however many parts it has.
 */
const corps = (pieces: Record<string, Solide[]>): Noeud => ({
  nom: 'corps',
  pieces: Object.entries(pieces).map(([matiere, s]) => ({ matiere, solide: joint(...s) })),
});

/** Picnic table; people sit on it, so that its top is the highest. */
export function table(): Modele {
  // Planks 0.19 wide are laid every 0.205, which leaves a slit of 0.015 between them and a top
  // from -0.3 to 0.3.
  const bois: Solide[] = [-1, 0, 1].map((i) =>
    boite([-0.6, 0.42, i * 0.205 - 0.095], [0.6, 0.48, i * 0.205 + 0.095]),
  );
  // Crossed legs, cut level with the ground.
  const pieds = [-0.42, 0.42].flatMap((x) =>
    [-1, 1].map((s) => {
      // The section is level whatever the slope of the leg, so the foot stands flat on the ground.
      const coupe = (y: number, z: number) =>
        anneau(4, [x, y, z], [0.045, 0, 0], [0, 0, 0.055], 1, 0.5);
      // A leg that starts at 0.25 on one side ends at 0.16 on the other, and the pair crosses at a
      // height of about 0.26. The upper end goes 0.01 into the planks, so no gap shows.
      return peau([coupe(0, s * 0.25), coupe(0.43, s * -0.16)]);
    }),
  );
  return { noeuds: [corps({ 'bois-clair': bois, 'bois-sombre': pieds })] };
}

/** Half a log on two stumps. */
export function banc(): Modele {
  // Seen from the end, the log has its flat side on top at 0.55 and its belly at 0.36. The factor
  // r narrows the width but leaves the heights.
  const bout = (x: number, r: number): Vec[] => [
    [x, 0.55, -0.2 * r],
    [x, 0.55, 0.2 * r],
    [x, 0.43, 0.17 * r],
    [x, 0.36, 0],
    [x, 0.43, -0.17 * r],
  ];
  // The stumps rise to 0.42, above the belly of the log, which therefore rests in them and not on
  // a single line.
  const billot = (x: number) =>
    peau([0, 0.42].map((y) => anneau(5, [x, y, 0], [0.13, 0, 0], [0, 0, 0.13])));
  return {
    noeuds: [
      corps({
        'bois-clair': [peau([bout(-0.8, 1), bout(0.8, 1)])],
        'bois-sombre': [billot(-0.52), billot(0.52)],
      }),
    ],
  };
}

/** Skis that lean against a rail. */
export function ratelier(): Modele {
  // Two skis 0.09 wide stand 0.12 apart from middle to middle, so that 0.03 stays free between
  // them.
  const skis = (x: number): Solide[] =>
    [-0.06, 0.06].map((dx) => {
      // Round on the outside, and bent forward at the tip.
      const coupe = (y: number, z: number, l: number): Vec[] => [
        [x + dx - l, y, z],
        [x + dx + l, y, z],
        [x + dx, y + 0.01, z + 0.05],
      ];
      // The foot stands 0.3 in front, the ski leans back to 0 at a height of 1.02, and the tip
      // comes forward again by 0.08 while it narrows.
      return peau([coupe(0, 0.3, 0.045), coupe(1.02, 0, 0.045), coupe(1.19, 0.08, 0.02)]);
    });
  const cadre = [
    ...[-0.62, 0.62].map((x) => poutre([x, 0, -0.1], [x, 0.92, -0.1], 0.1, 0.1, [0, 0, 1])),
    peau([-0.72, 0.72].map((px) => anneau(3, [px, 0.84, -0.07], [0, 0.07, 0], [0, 0, 0.06]))),
  ];
  return {
    noeuds: [corps({ 'bois-clair': cadre, bleu: skis(-0.3), creme: skis(0.24) })],
  };
}

/** Planks across a path. */
export function chemin(planches: number, graine: number): Modele {
  // The planks share one series of draws, so their order matters: an extra draw for one plank
  // changes those that follow, and the same graine gives the same path again.
  const t = tirage(graine);
  const [long, large] = [3.33, 0.8];
  // With nine planks the step is 0.37; a plank then measures 0.31 along the path and leaves 0.06
  // to the next.
  const pas = long / planches;
  const bois = Array.from({ length: planches }, (_, i) => {
    const x = (i + 0.5) * pas - long / 2;
    // The first plank keeps the full width and uses no draw here.
    const [d, court] = [pas / 2 - 0.03, i ? 0.05 * t() : 0];
    const planche = boite([-d, 0, court - large / 2], [d, 0.1, large / 2 - court]);
    // The first and the last plank stay square to the path, so that its ends are straight. The
    // others turn a little to either side.
    const biais = i && i < planches - 1 ? 0.05 * (t() - 0.5) : 0;
    // Turned about its own middle, then put in place; the other way round, the plank would swing
    // about the middle of the path.
    return deplace(tourne(planche, 'y', biais), [x, 0, 0]);
  });
  return { noeuds: [corps({ 'bois-clair': bois })] };
}

/** Fire pit without its flames. */
export function feu(): Modele {
  // A fixed start for the draws: the fire comes out the same at each build.
  const t = tirage(61);
  const buches = Array.from({ length: 6 }, (_, i) => {
    // Six logs, a sixth of a turn apart. Their feet are 0.36 from the centre and their tops 0.1
    // beyond it on the far side, so they pass the axis at about 78% of their length.
    const a = (i * Math.PI) / 3 + 0.2;
    const [c, s] = [Math.cos(a), Math.sin(a)];
    // They cross near the top and stay within the flames' reach.
    return rondin(
      [0.36 * c, 0.05, 0.36 * s],
      [-0.1 * c, 0.93 + 0.04 * t(), -0.1 * s],
      0.055,
      5,
      0.03,
    );
  });
  const pierres = Array.from({ length: 9 }, (_, i) => {
    const a = (i * 2 * Math.PI) / 9;
    // The draws come in this order: radius, height, then a turn for the lower ring and another for
    // the upper one. The two turns differ, which makes the sides of the stone skew.
    const [r, h] = [0.15 + 0.04 * t(), 0.16 + 0.08 * t()];
    const place = (y: number): Vec => [0.5 * Math.cos(a), y, 0.5 * Math.sin(a)];
    const tour = (y: number, k: number) =>
      anneau(5, place(y), [r * k, 0, 0], [0, 0, r * k], 1, t());
    return peau([tour(0, 1), tour(h, 0.62)]);
  });
  return { noeuds: [corps({ 'bois-sombre': buches, moellon: pierres })] };
}

/** Left behind by somebody who came without snow in mind. */
export function planche(): Modele {
  // Place along the board, height of its underside, half width. Both ends rise by 0.05 and narrow.
  const profil: [number, number, number][] = [
    [-0.4, 0.165, 0.06],
    [-0.28, 0.115, 0.11],
    [0.28, 0.115, 0.11],
    [0.4, 0.165, 0.06],
  ];
  const deck = peau(
    profil.map(([x, y, l]): Vec[] => [
      [x, y, -l],
      [x, y, l],
      [x, y + 0.035, l],
      [x, y + 0.035, -l],
    ]),
  );
  // The centre of a roller is as high as its radius, so that it just reaches the ground. One
  // roller spans both sides and does for two wheels.
  const roues = [-0.2, 0.2].map((x) =>
    peau([-0.11, 0.11].map((z) => anneau(6, [x, 0.055, z], [0.055, 0, 0], [0, 0.055, 0], 1, 0.5))),
  );
  return { noeuds: [corps({ lavande: [deck], creme: roues })] };
}

/** Parts of a garland, which the game hangs itself: a cable, a socket, bulbs beside it. */
export function pieces(): Modele {
  const couleurs = ['rouge', 'bleu', 'lavande', 'creme', 'blanc'];
  const noeud = (nom: string, matiere: string, solide: Solide): Noeud => ({
    nom,
    pieces: [{ matiere, solide }],
  });
  const ampoule = (i: number) => {
    // 1.2566 is a fifth of a turn, which suits the five colours; with another number of them the
    // bulbs would no longer be evenly spread.
    const [x, z] = [0.16 * Math.cos(i * 1.2566), 0.16 * Math.sin(i * 1.2566)];
    const tour = (y: number, r: number) => anneau(4, [x, y, z], [r, 0, 0], [0, 0, r]);
    return peau([tour(0.02, 0.03), tour(0.07, 0.045), [[x, 0.13, z]]]);
  };
  // The socket begins at 0.02, the upper side of the cable.
  const douille = peau([0.02, 0.1].map((y) => anneau(5, [0, y, 0], [0.035, 0, 0], [0, 0, 0.035])));
  return {
    couleurs: { crayfish: '#5d6472' },
    noeuds: [
      noeud('cable', 'crayfish', boite([-1.5, 0, -0.01], [1.5, 0.02, 0.01])),
      noeud('douille', 'crayfish', douille),
      ...couleurs.map((c, i) => noeud(`ampoule-${i + 1}`, c, ampoule(i))),
    ],
  };
}

/** Stone stag on its block. */
export function statue(): Modele {
  // Sections stand upright across the z axis, along which the animal is drawn with its head toward
  // +z.
  const tour = (x: number, y: number, z: number, l: number, h: number): Vec[] =>
    anneau(6, [x, y, z], [l, 0, 0], [0, h, 0], 1, 0.5);
  const corpsBete = peau([
    tour(0, 1.42, -0.62, 0.13, 0.16),
    tour(0, 1.42, -0.48, 0.21, 0.24),
    tour(0, 1.4, 0, 0.2, 0.21),
    tour(0, 1.42, 0.36, 0.22, 0.27),
    tour(0, 1.5, 0.52, 0.14, 0.2),
  ]);
  // Both ends are buried, the lower in the breast and the upper in the head, so the three solids
  // need no common edge.
  const cou = peau([
    anneau(6, [0, 1.5, 0.42], [0.15, 0, 0], [0, 0.12, 0.14]),
    anneau(6, [0, 1.95, 0.68], [0.09, 0, 0], [0, 0.06, 0.09]),
  ]);
  const tete = peau([
    tour(0, 1.98, 0.6, 0.09, 0.09),
    tour(0, 2, 0.74, 0.1, 0.1),
    tour(0, 1.93, 1, 0.05, 0.055),
  ]);
  const membres: Solide[] = [];
  for (const s of [-1, 1]) {
    // The second number moves the knee: the hind legs bend back by 0.08, the front legs forward by
    // 0.05.
    for (const [z, genou] of [
      [-0.46, -0.08],
      [0.34, 0.05],
    ]) {
      const patte = (y: number, dz: number, r: number) =>
        anneau(4, [s * 0.13, y, z + dz], [r, 0, 0], [0, 0, r], 1, 0.5);
      // The hooves start at 0.58, which is 0.02 inside the block, and the thighs end within the
      // body.
      membres.push(peau([patte(0.58, 0, 0.06), patte(0.95, genou, 0.06), patte(1.4, 0, 0.13)]));
    }
    const bois: Vec[] = [
      [s * 0.06, 2.06, 0.68],
      [s * 0.3, 2.28, 0.56],
      [s * 0.38, 2.5, 0.66],
    ];
    membres.push(
      poutre(bois[0], bois[1], 0.07, 0.07),
      poutre(bois[1], bois[2], 0.06, 0.06),
      poutre(bois[1], [s * 0.52, 2.4, 0.46], 0.06, 0.06),
      poutre([s * 0.18, 2.17, 0.62], [s * 0.2, 2.36, 0.84], 0.06, 0.06),
      poutre([s * 0.08, 2.02, 0.64], [s * 0.24, 2.04, 0.56], 0.06, 0.09),
    );
  }
  const dalle = (y: number, r: number): Vec[] => [
    [-r * 0.6, y, r],
    [r * 0.6, y, r],
    [r * 0.6, y, -r],
    [-r * 0.6, y, -r],
  ];
  const bloc = [
    peau([dalle(0, 0.95), dalle(0.14, 0.9)]),
    peau([dalle(0.14, 0.8), dalle(0.5, 0.74)]),
    peau([dalle(0.5, 0.84), dalle(0.6, 0.82)]),
  ];
  // The snow starts from an outline slightly smaller than the top of the block, 0.8 against 0.82,
  // and has a node of its own because a snow node takes no stone.
  const neige = coussinNeige(dalle(0.6, 0.8), [0, 1, 0], 0.1, 0.04);
  return {
    noeuds: [
      corps({ moellon: [...bloc, corpsBete, cou, tete, ...membres] }),
      { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: neige }] },
    ],
  };
}
