// The start arch: two posts, a beam with the word "DÉPART", a small roof. Riders pass along +X.
import { Resvg } from '@resvg/resvg-js';
import { mot } from '../images/lettres';
import { ecrisPng } from '../images/png';
import type { Depliage, Modele } from './ecriture';
import { boite, joint, peau, poutre, type Solide, transforme, type Vec } from './formes';

/** The file is this many times smaller than the arch on the mountain. */
const ECHELLE = 79.5;
/**
 * Half-sizes along Z and heights, in the units of the arch on the mountain. The whole model is
 * built at this size, and `reduit` shrinks it at the end.
 */
const PLACE = { largeur: 9.1425, poteau: 8.665, dessous: 7.155, dessus: 9.38, faite: 10.335 };

/** Flat colours under the banner in the picture, 64 px each. */
const TEINTES = {
  bois: '#c29a6c',
  ombre: '#8a6247',
  toit: '#6b5aa8',
  or: '#ffdf9e',
  pierre: '#a8a4ac',
  neige: '#a3addf',
} as const;
/**
 * Restricting `uni` to these keys means that its `indexOf` never gives -1.
 */
type Teinte = keyof typeof TEINTES;

const L = 512;
const H = 128;
/**
 * The banner fills the rows above this height and the swatches fill the 64 below, so a banner
 * texture coordinate must stay within the upper half.
 */
const BANDEAU = 64;

function image(): Uint8Array {
  const { d, l } = mot('DÉPART');
  const k = 0.36;
  // A swatch's place follows the key order of `TEINTES`, and `uni` finds it by the same order.
  // Eight swatches fit across the picture.
  const pastilles = Object.values(TEINTES)
    .map((c, i) => `<rect x="${i * 64}" y="${BANDEAU}" width="64" height="64" fill="${c}"/>`)
    .join('');
  // The tip lies 14 px from `x` in the direction of `sens`. Left ones use 1 and their mirrors at
  // `L - x` use -1, so both groups point at the word.
  const chevron = (x: number, sens: number) =>
    `<path d="M${x} 18l${14 * sens} 16l${-14 * sens} 16" fill="none" stroke="#ffdf9e" stroke-width="8"/>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${L}" height="${H}"><rect width="${L}" height="${H}" fill="#463a80"/>
<path d="M0 3H${L}M0 61H${L}" stroke="#ffdf9e" stroke-width="4"/>
<path transform="translate(${(L - l * k) / 2} 18.500) scale(${k})" d="${d}" fill="#fff6e0" fill-rule="evenodd"/>
${[34, 58, 82].map((x) => chevron(x, 1) + chevron(L - x, -1)).join('')}${pastilles}</svg>`;
  return ecrisPng(new Resvg(svg).render().pixels, L, 4);
}

/**
 * Every vertex gets the centre of one swatch, so the faces come out plain and stay 32 px away from
 * neighbouring colours. For 'toit', at index 2, that is (160 / 512, 96 / 128) = (0.3125, 0.75).
 */
const uni = (teinte: Teinte): Depliage => {
  const i = Object.keys(TEINTES).indexOf(teinte);
  return () => [(i * 64 + 32) / L, (BANDEAU + 32) / H];
};

/** Both long faces show the whole banner, each readable from its own side. */
const bandeau: Depliage = ([, y, z], n) => {
  // Top, underside and ends of the plank take a single point of the banner, since the picture
  // would be smeared across them.
  if (Math.abs(n[0]) < 0.9) return [0.5, 0.45 * (BANDEAU / H)];
  // These heights and the half-length 7.9 below must match the plank built in `arche`. Points
  // arrive already reduced, hence the multiplication by `ECHELLE`.
  const [bas, haut] = [7.62, 8.96];
  const u = (z * ECHELLE) / (2 * 7.9) + 0.5;
  const v = 1 - (y * ECHELLE - bas) / (haut - bas);
  // Someone facing +X has +Z on the right, so the face that looks to -X takes `u` as it is, and
  // the opposite face needs it reversed.
  return [n[0] < 0 ? u : 1 - u, (v * BANDEAU) / H];
};

const reduit = (...s: Solide[]) =>
  transforme(joint(...s), ([x, y, z]): Vec => [x / ECHELLE, y / ECHELLE, z / ECHELLE]);

/** Beam along Z with cut lower corners at both ends. */
function sabliere(y0: number, y1: number, x: number, z: number): Solide {
  // One end section: `dz` draws it in from the tip and `coupe` lifts its two lower corners.
  // Corners keep the same order in each section, so that the skin joins like with like.
  const bout = (s: number, dz: number, coupe: number): Vec[] => [
    [-x, y0 + coupe, s * (z - dz)],
    [x, y0 + coupe, s * (z - dz)],
    [x, y1, s * (z - dz)],
    [-x, y1, s * (z - dz)],
  ];
  return peau([bout(-1, 0, 0.22), bout(-1, 0.3, 0), bout(1, 0.3, 0), bout(1, 0, 0.22)]);
}

export function arche(): Modele {
  const { largeur, poteau, dessous, dessus, faite } = PLACE;
  // The two beams leave a gap from 7.62 to 8.96, which the plank fills exactly. They are deeper
  // than the plank, 0.36 against 0.24, and so frame it.
  const clair: Solide[] = [
    sabliere(dessous, 7.62, 0.36, largeur),
    sabliere(8.96, dessus, 0.36, largeur),
  ];
  const sombre: Solide[] = [];
  const pierre: Solide[] = [];
  const or: Solide[] = [];
  for (const s of [-1, 1]) {
    const carre = (y: number, r: number): Vec[] => [
      [-r, y, s * poteau - r],
      [r, y, s * poteau - r],
      [r, y, s * poteau + r],
      [-r, y, s * poteau + r],
    ];
    // Both ends of the post are buried: the lower in the stone foot, which rises to 1.05, the
    // upper in the top beam.
    clair.push(peau([carre(0.9, 0.42), carre(9.2, 0.38)]));
    const pied = (y: number, r: number): Vec[] => {
      // The outer edge stays at `largeur` while the inner one steps back with height. Sorting
      // keeps `a` below `b` on both sides: for s = -1 and r = 0.86 they are -9.1425 and -7.805.
      const [a, b] = [s * (poteau - r), s * largeur].sort((m, n) => m - n);
      return [
        [-r, y, a],
        [r, y, a],
        [r, y, b],
        [-r, y, b],
      ];
    };
    pierre.push(peau([pied(0, 0.86), pied(0.7, 0.74), pied(1.05, 0.5)]));
    sombre.push(poutre([0, 5.3, s * 8.3], [0, 7.25, s * 6.35], 0.42, 0.42, [1, 0, 0]));
    // Lanterns hang inside the posts, out of the riders' way.
    const z = s * 7.3;
    // The rod crosses the brace, which is at height 6.3 here, and its lower end is hidden in the
    // lantern's cap.
    sombre.push(boite([-0.05, 5.86, z - 0.05], [0.05, 6.5, z + 0.05]));
    const lampe = (y: number, r: number): Vec[] => [
      [-r, y, z - r],
      [r, y, z - r],
      [r, y, z + r],
      [-r, y, z + r],
    ];
    or.push(peau([lampe(5.2, 0.17), lampe(5.7, 0.24)]));
    sombre.push(peau([lampe(5.7, 0.34), [[0, 5.98, z]]]));
  }
  /** One side of the roof or of its snow: `x` wide, from `bas` to `haut` at ridge and eave. */
  const pan = (s: number, x: number, z: number, faite: number[], rive: number[]) => {
    const coupe = (z: number): Vec[] => [
      [0, faite[1], z],
      [s * x, rive[1], z],
      [s * x, rive[0], z],
      [0, faite[0], z],
    ];
    return peau([coupe(-z), coupe(z)]);
  };
  const toit = [-1, 1].map((s) =>
    pan(s, 1.12, largeur - 0.12, [faite - 0.52, faite - 0.34], [dessus - 0.16, dessus + 0.02]),
  );
  // The underside of the snow carries on the slope of the boards: it starts at their ridge top,
  // 9.995, and reaches 9.36 at its wider eave.
  const neige = [-1, 1].map((s) =>
    pan(s, 1.1925, largeur, [faite - 0.34, faite], [dessus - 0.02, dessus + 0.3]),
  );
  // Rafters carry the roof every few metres.
  for (let z = -8.2; z <= 8.3; z += 4.1) {
    // Five rafters stand from -8.2 to 8.2; the loop's limit of 8.3 leaves room for rounding. Their
    // upper corners end inside the boards.
    sombre.push(
      peau([
        [
          [-1, 9.4, z - 0.13],
          [1, 9.4, z - 0.13],
          [0, 9.95, z - 0.13],
        ],
        [
          [-1, 9.4, z + 0.13],
          [1, 9.4, z + 0.13],
          [0, 9.95, z + 0.13],
        ],
      ]),
    );
  }
  return {
    images: { arche: image() },
    noeuds: [
      {
        nom: 'corps',
        pieces: [
          { matiere: 'bois-clair', solide: reduit(...clair), uv: uni('bois') },
          { matiere: 'bois-sombre', solide: reduit(...sombre), uv: uni('ombre') },
          { matiere: 'moellon', solide: reduit(...pierre), uv: uni('pierre') },
          { matiere: 'bulb', solide: reduit(...or), uv: uni('or') },
        ],
      },
      {
        nom: 'toit',
        pieces: [
          { matiere: 'lavande', solide: reduit(...toit), uv: uni('toit') },
          { matiere: 'blanc', solide: reduit(...neige), uv: uni('neige') },
        ],
      },
      {
        nom: 'planche',
        pieces: [
          {
            matiere: 'creme',
            solide: reduit(boite([-0.24, 7.62, -7.9], [0.24, 8.96, 7.9])),
            uv: bandeau,
          },
        ],
      },
    ],
  };
}
