// The player: quilted jacket, red hat with a big pompom, bag, scarf. Lengths are shares of his height.
import { clampv } from '../../commun/calcul';
import { camouflage } from '../images/camouflage';
import type { Depliage, Modele, Piece } from './ecriture';
import {
  anneau,
  deplace,
  fois,
  joint,
  miroir,
  peau,
  type Solide,
  secoue,
  somme,
  tourne,
  transforme,
  unite,
  type Vec,
} from './formes';
import { nuancier } from './nuancier';
import {
  bassin,
  botte,
  EPAULE,
  grandeur,
  jambe,
  manche,
  moufle,
  paire,
  rigide,
  semelle,
  tete,
  veste,
} from './silhouette';
import { squelette, TAILLE } from './squelette';

/** One picture of flat colours dresses every part. */
const TEINTES = {
  veste: '#d3c697',
  manches: '#eee7e7',
  semelles: '#ffffff',
  peau: '#e8b294',
  bonnet: '#e05050',
  revers: '#f4ead2',
  pantalon: '#8f8cc4',
  bottes: '#b98458',
  oeil: '#2b2440',
  pompon: '#fff8ea',
  echarpe: '#e05050',
  raie: '#ffe2b0',
  cheveux: '#a5603c',
} as const;
/**
 * A garment's colour is changed in TEINTES alone: uni lays a whole part on one tint, milieu gives
 * the scarf's tail its two, and the picture travels with the model under the name nuancier.
 */
const { image, milieu, uni } = nuancier(TEINTES);

/** The game finds garments by these names. */
export const GARDE_ROBE = [
  'Veste',
  'Manches',
  'Semelles',
  'Peau',
  'Bonnet',
  'Pantalon',
  'Bottes',
  'moufles',
  'Sac a dos',
  'pompon',
  'Echarpe',
  'Pan',
];

/** Knitted hat that leans back; its rolled rim is ribbed. */
export function bonnet(): { laine: Solide; revers: Solide } {
  // Height follows depth: a point in front of the ring's centre rises by a fifth of its distance,
  // a point behind it sinks by as much. With cote, odd corners move out and even ones in, which
  // makes the ribs: a radius of 0.094 and a cote of 0.025 give about 0.096 and 0.092 in turn.
  const rang = (y: number, r: number, recul: number, cote = 0): Vec[] =>
    anneau(12, [0, y, -recul], [r, 0, 0], [0, 0, r * 0.98], 1, 0.5).map(([px, py, pz], i): Vec => {
      // The factor works on the distance from the ring's own centre; recul is added before and
      // taken off after, or the ribs of a ring that leans back would be lopsided.
      const k = 1 + (i % 2 ? cote : -cote);
      // The rim sits low on the neck and shows the forehead.
      return [px * k, py + 0.2 * (pz + recul), (pz + recul) * k - recul];
    });
  // The wool starts at 0.955, inside the rim, which hides its lower edge. The rings slide back
  // from 0 to 0.036 as they rise, and the last one is a single point that closes the crown.
  const laine = peau([
    rang(0.955, 0.076, 0),
    rang(0.975, 0.084, 0.002),
    rang(1.005, 0.078, 0.008),
    rang(1.032, 0.058, 0.018),
    rang(1.048, 0.032, 0.028),
    [[0, 1.052, -0.036]],
  ]);
  // The rings run out, up and in again, so that the rim is a thick roll. The first and the last
  // have no ribs, since they lie against the head and the wool.
  const revers = peau([
    rang(0.928, 0.076, 0),
    rang(0.926, 0.089, 0, 0.025),
    rang(0.95, 0.094, 0, 0.025),
    rang(0.972, 0.088, 0, 0.025),
    rang(0.972, 0.07, 0),
  ]);
  return { laine: rigide(laine, 'Head'), revers: rigide(revers, 'Head') };
}

/** A ball of wool: a tuft stands on each of its faces. */
export function pompon(): Solide {
  const r = 0.046;
  // One parallel of the ball, with site as its latitude in radians: at 1.1 the ring has a radius
  // of about 0.021 and stands 0.041 above the centre.
  const rang = (site: number, n: number, phase: number): Vec[] =>
    anneau(
      n,
      [0, r * Math.sin(site), 0],
      [r * Math.cos(site), 0, 0],
      [0, 0, r * Math.cos(site)],
      1,
      phase,
    );
  const boule = peau([rang(-1.1, 7, 0), rang(-0.4, 7, 0), rang(0.4, 7, 0), rang(1.1, 7, 0)]);
  // The tufts must grow while the ball is still centred on the origin, because houppe takes
  // "outward" from there. Moved first, the ball would have its points all drawn toward the top of
  // the head.
  return rigide(deplace(secoue(houppe(boule, 0.014), 0.002, 9), [0, 1.066, -0.05]), 'Head');
}

/** Every face raised to a point. */
function houppe(s: Solide, haut: number): Solide {
  // A copy, so that the solid handed in keeps its points. Tips are added at the end, which leaves
  // the old indices in the faces valid.
  const points = [...s.points];
  const faces = s.faces.flatMap((f) => {
    const milieu = fois(
      f.reduce((m, i) => somme(m, s.points[i]), [0, 0, 0] as Vec),
      1 / f.length,
    );
    points.push(somme(milieu, fois(unite(milieu), haut)));
    // A face of four corners becomes four triangles that share the tip. They keep the direction in
    // which the face was wound, so they still look outward. The tip's index is read right after
    // its push, when it is the last point.
    return f.map((i, k) => [i, f[(k + 1) % f.length], points.length - 1]);
  });
  return { points, faces };
}

/** Square bag with a lid, a pocket, a rolled blanket under it and two straps. */
function sac(): Solide {
  // A cut through the bag is its height, its half width, then the depth of the side against the
  // back and of the outer side. Depths are negative, as the bag hangs behind the body.
  const bloc = (coupes: [number, number, number, number][]) =>
    peau(
      coupes.map(([y, x, z0, z1]): Vec[] => {
        // The two outer corners are cut by 0.022, or by the half width if that is less, so that
        // they never cross. A half width of 0.086 leaves an outer side that runs from -0.064 to
        // 0.064.
        const c = Math.min(x, 0.022);
        return [
          [-x, y, z0],
          [x, y, z0],
          [x, y, z1 + c],
          [x - c, y, z1],
          [c - x, y, z1],
          [-x, y, z1 + c],
        ];
      }),
    );
  const corps = bloc([
    [0.55, 0.062, -0.082, -0.146],
    [0.562, 0.08, -0.078, -0.164],
    [0.65, 0.086, -0.078, -0.172],
    [0.735, 0.08, -0.076, -0.16],
  ]);
  // The lid starts at 0.722, below the top of the bag at 0.735, and is wider than it, so that it
  // overlaps the upper edge without a gap.
  const rabat = bloc([
    [0.722, 0.088, -0.07, -0.172],
    [0.75, 0.088, -0.066, -0.17],
    [0.772, 0.07, -0.068, -0.148],
  ]);
  const poche = bloc([
    [0.572, 0.05, -0.15, -0.186],
    [0.582, 0.058, -0.15, -0.194],
    [0.645, 0.058, -0.15, -0.194],
    [0.66, 0.05, -0.15, -0.18],
  ]);
  // The rings are stacked along the height, then a quarter turn lays the roll across the back. It
  // has to be turned before it is moved, while its middle is at the origin.
  const rouleau = tourne(
    peau([
      anneau(7, [0, -0.098, 0], [0.017, 0, 0], [0, 0, 0.017]),
      anneau(7, [0, -0.09, 0], [0.026, 0, 0], [0, 0, 0.026]),
      anneau(7, [0, 0.09, 0], [0.026, 0, 0], [0, 0, 0.026]),
      anneau(7, [0, 0.098, 0], [0.017, 0, 0], [0, 0, 0.017]),
    ]),
    'z',
    Math.PI / 2,
  );
  const chemin: Vec[] = [
    [0.05, 0.765, -0.08],
    [0.062, 0.806, -0.03],
    [0.064, 0.796, 0.03],
    [0.068, 0.74, 0.088],
    [0.074, 0.66, 0.094],
    [0.092, 0.6, 0.05],
    [0.09, 0.575, -0.08],
  ];
  const sangle = peau(
    chemin.map(([x, y, z]): Vec[] => {
      // The strap is thicker in front and behind than over the shoulder: 0.009 at a depth of
      // -0.03, and the limit of 0.014 at 0.088. The thickness goes outward from the axis at height
      // 0.69, so the inner side stays on the path and does not sink into the jacket.
      const e = clampv(Math.abs(z) * 0.1 + 0.006, 0.006, 0.014);
      // A point right on that axis has a distance of zero; dividing by 1 instead gives it no
      // thickness rather than NaN.
      const dehors = Math.hypot(y - 0.69, z) || 1;
      const [ny, nz] = [((y - 0.69) / dehors) * e, (z / dehors) * e];
      return [
        [x - 0.016, y, z],
        [x + 0.016, y, z],
        [x + 0.016, y + ny, z + nz],
        [x - 0.016, y + ny, z + nz],
      ];
    }),
  );
  const tous = joint(
    corps,
    rabat,
    poche,
    deplace(rouleau, [0, 0.532, -0.112]),
    sangle,
    miroir(sangle),
  );
  return rigide(tous, 'Spine02');
}

/** Two turns of a thick scarf; the upper one follows the neck. */
function echarpe(): Solide {
  // Eleven sections stand round the neck. Their thickness swings between 0.76 and 1.08 of epais in
  // three waves a turn, and the height shifts the waves so that the folds of the two turns do not
  // line up. A negative penche lowers the front.
  const tour = (y: number, r: number, epais: number, penche: number, os: string) => {
    const anneaux = Array.from({ length: 11 }, (_, i) => {
      const a = (i * 2 * Math.PI) / 11;
      const [c, s] = [Math.cos(a), Math.sin(a)];
      const gras = epais * (0.92 + 0.16 * Math.sin(a * 3 + y * 60));
      return anneau(
        6,
        [c * r, y + penche * s, s * r * 0.95],
        [c * gras * 0.8, 0, s * gras * 0.8],
        [0, gras * 1.15, 0],
        1.1,
        0.5,
      );
    });
    // The first section comes back at the end to close the loop. The cut below counts on peau
    // writing its two lids as the last faces.
    const boucle = peau([...anneaux, anneaux[0]]);
    // A ring has no ends: drop the two lids.
    return rigide({ ...boucle, faces: boucle.faces.slice(0, -2) }, os);
  };
  return joint(
    tour(0.822, 0.066, 0.025, -0.012, 'Spine02'),
    tour(0.852, 0.06, 0.022, 0.01, 'Neck'),
  );
}

/** Tail of the scarf, over the shoulder and down behind the bag. */
const PAN: { p: Vec; large: number }[] = [
  { p: [0.026, 0.842, -0.055], large: 0.022 },
  { p: [0.036, 0.842, -0.098], large: 0.026 },
  { p: [0.042, 0.815, -0.15], large: 0.027 },
  { p: [0.046, 0.775, -0.19], large: 0.028 },
  { p: [0.052, 0.72, -0.205], large: 0.029 },
  { p: [0.062, 0.665, -0.21], large: 0.03 },
  { p: [0.072, 0.61, -0.216], large: 0.031 },
  { p: [0.086, 0.56, -0.222], large: 0.031 },
];

function pan(): Solide {
  const ruban = peau(
    PAN.map(({ p, large }, i): Vec[] => {
      // The direction of the ribbon is taken between its neighbours, and at both ends from the
      // single one there is. Its normal, in height and depth, gives a thickness of 0.016. The
      // first stretch runs level, so there the normal points straight up and the scarf lies flat
      // on the shoulder.
      const a = PAN[Math.max(0, i - 1)].p;
      const b = PAN[Math.min(PAN.length - 1, i + 1)].p;
      const l = Math.hypot(b[1] - a[1], b[2] - a[2]);
      const [ny, nz] = [((a[2] - b[2]) / l) * 0.008, ((b[1] - a[1]) / l) * 0.008];
      const creux = 0.012 * Math.sin(i * 1.3);
      return [
        [p[0] - large, p[1] - ny + creux * 0.3, p[2] - nz],
        [p[0] + large, p[1] - ny - creux * 0.3, p[2] - nz],
        [p[0] + large, p[1] + ny - creux * 0.3, p[2] + nz],
        [p[0] - large, p[1] + ny + creux * 0.3, p[2] + nz],
      ];
    }),
  );
  const bout = PAN[PAN.length - 1].p;
  // The tufts start 0.004 above the end of the ribbon, to be rooted in it, and spread as they
  // fall: from 0.0216 beside the middle to 0.0312.
  const franges = [-0.024, 0, 0.024].map((x) =>
    peau([
      anneau(3, [bout[0] + x * 0.9, bout[1] + 0.004, bout[2]], [0.01, 0, 0], [0, 0.001, 0.009]),
      [[bout[0] + x * 1.3, bout[1] - 0.042, bout[2] - 0.006]],
    ]),
  );
  return rigide(joint(ruban, ...franges), 'Spine02');
}

/** Stripes across the free end of the scarf. */
const raies: Depliage = ([, y]) => {
  // The unfolding sees points at full size, so the height is brought back to a share of the
  // rider's. At 0.61 the wool is striped, at 0.665 plain.
  const h = y / TAILLE;
  return milieu(h < 0.57 || (h > 0.6 && h < 0.65) ? 'raie' : 'echarpe');
};

/** A picture laid over the bag and the mittens from their widest side. */
const etale =
  (centre: Vec, demi: number): Depliage =>
  ([x, y, z], n) => {
    // The normal chooses the view: from the side, from above, or from the front or back. Width is
    // measured from x = 0, so the first number of centre has no effect.
    const [a, b] =
      Math.abs(n[0]) > 0.7
        ? [z - centre[2], y - centre[1]]
        : Math.abs(n[1]) > 0.7
          ? [x, z - centre[2]]
          : [x, y - centre[1]];
    // A distance of demi reaches the edge of the picture, and points beyond it take the edge's
    // colour. With a demi of 0.13, a point 0.065 from the centre falls at 0.75.
    const borne = (t: number) => clampv(0.5 + t / (2 * demi * TAILLE), 0, 1);
    return [borne(a), 1 - borne(b)];
  };

/** Stored half a turn round: the garments' sway is written in the axes of a turned node. */
const retourne = (s: Solide) => transforme(s, ([x, y, z]): Vec => [-x, y, -z]);

export function lugeur(): Modele {
  const { peau: visage, yeux, cheveux } = tete();
  const { laine, revers } = bonnet();
  const main = paire(moufle());
  // Sizes are applied here, before any unfolding is used; that is why raies and etale reckon with
  // TAILLE.
  const piece = (matiere: string, solide: Solide, uv: Depliage, image?: string): Piece => ({
    matiere,
    solide: grandeur(solide),
    uv,
    image,
  });
  // The node dos is turned by half a turn and its solids were turned beforehand, so the two cancel
  // out and the bag is still on his back. The centre given for its picture has a positive depth
  // because it is measured on the turned bag.
  return {
    images: { nuancier: image, camouflage: camouflage(128) },
    os: squelette(),
    noeuds: [
      {
        nom: 'figure',
        enfants: [
          {
            nom: 'corps',
            pieces: [
              piece('Veste', veste(), uni('veste')),
              piece('Manches', paire(manche()), uni('manches')),
              piece('Semelles', paire(semelle()), uni('semelles')),
              piece('Peau', visage, uni('peau')),
              piece('Peau', yeux, uni('oeil')),
              piece('Peau', cheveux, uni('cheveux')),
              piece('Bonnet', laine, uni('bonnet')),
              piece('Bonnet', revers, uni('revers')),
              piece('Pantalon', joint(bassin(), paire(jambe())), uni('pantalon')),
              piece('Bottes', paire(botte()), uni('bottes')),
              piece('moufles', main, etale([0, EPAULE * TAILLE, 0], 0.52), 'camouflage'),
            ],
          },
          {
            nom: 'dos',
            tour: Math.PI,
            pieces: [
              piece(
                'Sac a dos',
                retourne(sac()),
                etale([0, 0.66 * TAILLE, 0.12 * TAILLE], 0.13),
                'camouflage',
              ),
              piece('pompon', retourne(pompon()), uni('pompon')),
            ],
          },
          {
            nom: 'cou',
            pieces: [piece('Echarpe', echarpe(), uni('echarpe')), piece('Pan', pan(), raies)],
          },
        ],
      },
    ],
  };
}
