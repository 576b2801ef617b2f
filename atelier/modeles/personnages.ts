// The people of the mountain: Mavine with her braids and Rudo with his beard sit by the fire and greet;
// of Pellan and Oskel one only sees the portraits.
import type { Modele, Piece } from './ecriture';
import {
  anneau,
  joint,
  miroir,
  peau,
  type Solide,
  secoue,
  transforme,
  tuyau,
  type Vec,
} from './formes';
import { bonnet, pompon } from './lugeur';
import { nuancier } from './nuancier';
import {
  bassin,
  botte,
  buste,
  grandeur,
  jambe,
  manche,
  moufle,
  paire,
  rigide,
  semelle,
  tete,
  tout,
  veste,
} from './silhouette';
import { squelette } from './squelette';

/** What each of them chooses; the rest of the body is common. */
interface Tenue {
  /**
   * Colours as '#rrggbb', by name. The names used in `personnage` (veste, moufles, pantalon,
   * bottes, semelles, peau, oeil, cheveux) and those in `parures` must all be here. The type
   * doesn't check it: a missing name gives index -1 in `nuancier`, and so a place outside the
   * picture. A seventeenth colour would be written past the end of the pixels and throw.
   */
  teintes: Record<string, string>;
  /** Pieces that only this one wears, by the name of their colour. */
  parures: [teinte: string, solide: Solide][];
  /** How much broader than the rider. */
  carrure: number;
}

/** All wear one picture in one material: a figure is drawn at once. */
function personnage({ teintes, parures, carrure }: Tenue): Modele {
  // `uni` sends all points of a piece to the middle of its colour's square, far from the
  // neighbouring colours. A second colour, for instance, lies at [0.375, 0.125].
  const { image, uni } = nuancier(teintes);
  // `peau` is renamed because the imported shape function has the same name and would be hidden in
  // here.
  const { peau: visage, yeux, cheveux } = tete();
  // Widens across and in depth but keeps heights, so collars and hems stay at their level. Only
  // the body of the jacket passes through it; sleeves, limbs, head and `parures` don't, which is
  // why the rolls of a broad figure are given larger radii by hand.
  const large = (s: Solide) => transforme(s, ([x, y, z]): Vec => [x * carrure, y, z * carrure]);
  // The same colour name may come several times, as 'veste' does for body and sleeves: each entry
  // becomes a piece of its own.
  const pieces: [string, Solide][] = [
    ['veste', large(veste())],
    ['veste', paire(manche())],
    ['moufles', paire(moufle())],
    ['pantalon', joint(bassin(), paire(jambe()))],
    ['bottes', paire(botte())],
    ['semelles', paire(semelle())],
    ['peau', visage],
    ['oeil', yeux],
    ['cheveux', cheveux],
    ...parures,
  ];
  // `grandeur` is applied to every piece at the very end, `parures` included, so all coordinates
  // in this file are written in the measures from before it. The material must stay 'habits',
  // which `MODELES` asks for in the files of Mavine and Rudo.
  return {
    images: { nuancier: image },
    os: squelette(),
    noeuds: [
      {
        nom: 'corps',
        pieces: pieces.map(
          ([teinte, solide]): Piece => ({
            matiere: 'habits',
            solide: grandeur(solide),
            uv: uni(teinte),
          }),
        ),
      },
    ],
  };
}

/** A thick roll round the body: hems, collars, headbands. */
function bourrelet(y: number, rayon: number, gros: number, os: string, recul = 0, n = 10): Solide {
  // One level ring of `n` corners at height `h`; a positive `recul` moves its centre back along z.
  const tour = (h: number, r: number) => anneau(n, [0, h, -recul], [r, 0, 0], [0, 0, r], 1.1, 0.5);
  // The roll is full between 0.4 `gros` below and above `y`, and draws in by 0.7 `gros` at its
  // edges. For (0.822, 0.088, 0.03) it reaches from 0.792 to 0.852, with radius 0.067 at both
  // ends. The rounded height, here 822, gives `secoue` a whole number that differs between rolls
  // at different heights.
  return rigide(
    secoue(
      peau([
        tour(y - gros, rayon - gros * 0.7),
        tour(y - gros * 0.4, rayon),
        tour(y + gros * 0.4, rayon),
        tour(y + gros, rayon - gros * 0.7),
      ]),
      gros * 0.12,
      Math.round(y * 1000),
    ),
    os,
  );
}

/** A braid over the shoulder, in knots, with a tie before its end. */
function tresse(): { nattes: Solide; lien: Solide } {
  // From top to bottom, on the +x side only. The first entry lends just its place, as the start of
  // the first bead.
  const noeuds: [Vec, number][] = [
    [[0.066, 0.9, 0.03], 0.024],
    [[0.084, 0.855, 0.06], 0.031],
    [[0.085, 0.8, 0.083], 0.031],
    [[0.081, 0.745, 0.096], 0.029],
    [[0.077, 0.695, 0.101], 0.026],
  ];
  // Five knots make four beads, each drawn from one knot to the next.
  const perles = noeuds.slice(1).map(([p, r], i) => {
    // `slice(1)` has shifted the list by one, so the same index in `noeuds` is the knot before
    // `p`.
    const de = noeuds[i][0];
    // Thick in the middle and 0.6 of that at both ends, which pinches the braid at each knot: the
    // first bead goes 0.0186, 0.031, 0.0186.
    return tuyau(
      [de, [(de[0] + p[0]) / 2, (de[1] + p[1]) / 2, (de[2] + p[2]) / 2], p],
      [r * 0.6, r, r * 0.6],
    );
  });
  // The last radius of 0 closes the tuft to a point.
  const pinceau = tuyau(
    [
      [0.076, 0.68, 0.102],
      [0.075, 0.65, 0.105],
      [0.074, 0.615, 0.102],
    ],
    [0.014, 0.024, 0],
    5,
  );
  // Covers the gap between the last bead, which ends at 0.695, and the tuft, which starts at 0.68.
  // Its radius of 0.023 is larger than either of them has there.
  const lien = tuyau(
    [
      [0.077, 0.7, 0.101],
      [0.076, 0.676, 0.103],
    ],
    [0.023, 0.023],
    6,
  );
  // Two solids because they take two colours. Both hang on the chest and not on the head, and the
  // caller adds the other side with `miroir`.
  return { nattes: rigide(joint(...perles, pinceau), 'Spine02'), lien: rigide(lien, 'Spine02') };
}

export function mavine(): Modele {
  const { nattes, lien } = tresse();
  // Hair drawn back from the forehead into a bun.
  const coiffe = buste(
    [
      [0.9, 0.07, 0.02, 0.076],
      [0.945, 0.079, 0.06, 0.082],
      [0.985, 0.07, 0.058, 0.074],
      [1.008, 0.036, 0.03, 0.04],
    ],
    10,
    () => tout('Head'),
    1.1,
  );
  // Starts at 0.985, below the top ring of the cap at 1.008, so that no gap shows between them,
  // then leans back as it rises.
  const chignon = tuyau(
    [
      [0, 0.985, -0.03],
      [0, 1.02, -0.045],
      [0, 1.058, -0.055],
      [0, 1.075, -0.058],
    ],
    [0.03, 0.046, 0.036, 0.014],
    7,
  );
  // Each button is two five-sided rings facing forward, the front one smaller, which bevels its
  // edge.
  const boutons = [0.735, 0.67].map((y) =>
    peau([
      anneau(5, [0, y, 0.085], [0.013, 0, 0], [0, 0.013, 0]),
      anneau(5, [0, y, 0.101], [0.01, 0, 0], [0, 0.01, 0]),
    ]),
  );
  // The buttons use 'lien' and so share the red of the braid ties.
  return personnage({
    carrure: 0.96,
    teintes: {
      veste: '#7d9be0',
      moufles: '#f4ead2',
      pantalon: '#8a7fb8',
      bottes: '#b98458',
      semelles: '#ffffff',
      peau: '#eab99c',
      oeil: '#2b2440',
      cheveux: '#d98a4c',
      fourrure: '#fff4e2',
      bandeau: '#e9d9ff',
      lien: '#e05050',
    },
    parures: [
      ['cheveux', joint(coiffe, rigide(chignon, 'Head'))],
      ['cheveux', joint(nattes, miroir(nattes))],
      ['lien', joint(lien, miroir(lien))],
      ['bandeau', bourrelet(0.945, 0.088, 0.022, 'Head', 0.002)],
      ['fourrure', bourrelet(0.822, 0.088, 0.03, 'Spine02')],
      ['fourrure', bourrelet(0.468, 0.108, 0.024, 'Pelvis')],
      ['lien', rigide(joint(...boutons), 'Spine02')],
    ],
  });
}

/** A beard cut in three wedges, and a moustache over it. */
function barbe(): Solide {
  // A lock leans outward to `x` and comes back to 0.7 `x` at its tip, at height `bas`. The
  // negative `x` below gives the other side without `miroir`.
  const meche = (x: number, bas: number, large: number) =>
    tuyau(
      [
        [x * 0.8, 0.89, 0.052],
        [x, 0.85, 0.078],
        [x * 0.7, bas, 0.088],
      ],
      [[large, 0.03], [large * 0.95, 0.032], 0],
      6,
    );
  // One half, starting just beside the middle; its end hangs lower than its start.
  const moustache = tuyau(
    [
      [0.002, 0.884, 0.082],
      [0.03, 0.878, 0.08],
      [0.058, 0.862, 0.064],
    ],
    [0.014, 0.016, 0],
    5,
    { cote: [0, 1, 0] },
  );
  // The middle lock reaches 0.03 lower than the two at its sides.
  return rigide(
    joint(
      meche(0, 0.755, 0.04),
      meche(0.04, 0.785, 0.034),
      meche(-0.04, 0.785, 0.034),
      moustache,
      miroir(moustache),
    ),
    'Head',
  );
}

/** Fur hat with its flaps down. */
function chapka(): { fond: Solide; revers: Solide } {
  // `buste` takes the bone through its callback, so this part needs no `rigide`.
  const fond = buste(
    [
      [0.93, 0.08, 0.075, 0.08],
      [0.99, 0.09, 0.084, 0.088],
      [1.045, 0.078, 0.07, 0.076],
      [1.058, 0.04, 0.036, 0.04],
    ],
    9,
    () => tout('Head'),
    1.2,
  );
  // The turned-up front: wide and thin, bulging forward at half height.
  const front = tuyau(
    [
      [0, 0.945, 0.074],
      [0, 0.985, 0.088],
      [0, 1.035, 0.076],
    ],
    [
      [0.064, 0.016],
      [0.07, 0.02],
      [0.056, 0.014],
    ],
    6,
    { carre: 1.5 },
  );
  // One flap, hanging outside the crown, whose widest ring is 0.09; `miroir` adds the other.
  const oreille = tuyau(
    [
      [0.088, 0.985, -0.004],
      [0.098, 0.92, 0.002],
      [0.092, 0.845, 0.012],
    ],
    [
      [0.02, 0.046],
      [0.022, 0.05],
      [0.014, 0.028],
    ],
    6,
    { carre: 1.3 },
  );
  // Kept apart because the crown is coloured as leather and the flaps as fur.
  return {
    fond,
    revers: rigide(joint(front, oreille, miroir(oreille)), 'Head'),
  };
}

export function rudo(): Modele {
  const { fond, revers } = chapka();
  // One eyebrow; `paire` makes the two.
  const sourcil = tuyau(
    [
      [0.012, 0.934, 0.078],
      [0.046, 0.938, 0.07],
    ],
    [0.009, 0.007],
    4,
  );
  // Beard and eyebrows go under 'cheveux' and take the pale colour of the hair.
  return personnage({
    carrure: 1.14,
    teintes: {
      veste: '#6fa08a',
      moufles: '#d9a066',
      pantalon: '#9a8a78',
      bottes: '#8a6247',
      semelles: '#f4ead2',
      peau: '#e0a98a',
      oeil: '#2b2440',
      cheveux: '#e4e2ea',
      cuir: '#b5763f',
      fourrure: '#f1e3c8',
    },
    parures: [
      ['cheveux', joint(barbe(), rigide(paire(sourcil), 'Head'))],
      ['cuir', fond],
      ['fourrure', revers],
      ['fourrure', bourrelet(0.815, 0.096, 0.032, 'Spine02', 0.006)],
      ['cuir', bourrelet(0.555, 0.116, 0.014, 'Waist')],
    ],
  });
}

/** Skiing goggles pushed up onto a hat. */
function lunettes(): { verre: Solide; sangle: Solide } {
  // Runs across the whole face from one side to the other, so nothing is mirrored.
  const verre = tuyau(
    [
      [-0.062, 0.972, 0.076],
      [0, 0.978, 0.104],
      [0.062, 0.972, 0.076],
    ],
    [0.02, 0.026, 0.02],
    6,
    { cote: [0, 1, 0] },
  );
  // The strap lies at nearly the height of the glass. `bourrelet` already binds it to the head.
  return { verre: rigide(verre, 'Head'), sangle: bourrelet(0.966, 0.095, 0.01, 'Head') };
}

export function pellan(): Modele {
  const { laine, revers } = bonnet();
  const { verre, sangle } = lunettes();
  // A `carrure` of 1 leaves the jacket as it is.
  return personnage({
    carrure: 1,
    teintes: {
      veste: '#e8a23c',
      moufles: '#f4ead2',
      pantalon: '#6d7fb8',
      bottes: '#8a6247',
      semelles: '#ffffff',
      peau: '#b97a55',
      oeil: '#2b2440',
      cheveux: '#3b2a33',
      laine: '#4f7fc9',
      revers: '#e9eefc',
      verre: '#7fe0d0',
      sangle: '#2b3358',
    },
    parures: [
      ['laine', laine],
      ['revers', revers],
      ['verre', verre],
      ['sangle', sangle],
      ['sangle', bourrelet(0.815, 0.084, 0.026, 'Spine02')],
    ],
  });
}

export function oskel(): Modele {
  const { laine, revers } = bonnet();
  // Dips in the middle and rises again at the end, unlike Rudo's.
  const moustache = tuyau(
    [
      [0.002, 0.882, 0.084],
      [0.034, 0.874, 0.08],
      [0.066, 0.882, 0.06],
    ],
    [0.013, 0.014, 0],
    5,
    { cote: [0, 1, 0] },
  );
  // The pompon is joined to the brim to share its colour.
  return personnage({
    carrure: 1.06,
    teintes: {
      veste: '#9b6fc0',
      moufles: '#f4ead2',
      pantalon: '#5d6a8c',
      bottes: '#8a6247',
      semelles: '#ffffff',
      peau: '#eec3a4',
      oeil: '#2b2440',
      cheveux: '#c9a24b',
      laine: '#58a878',
      revers: '#f3f0dc',
      echarpe: '#f0c652',
    },
    parures: [
      ['laine', laine],
      ['revers', joint(revers, pompon())],
      ['cheveux', rigide(joint(moustache, miroir(moustache)), 'Head')],
      ['echarpe', bourrelet(0.82, 0.09, 0.034, 'Spine02', 0.002)],
    ],
  });
}
