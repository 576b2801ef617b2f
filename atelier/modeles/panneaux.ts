// Signs that a rider reads at speed: one plain shape on thin posts.
import { Resvg } from '@resvg/resvg-js';
import { mot } from '../images/lettres';
import { ecrisPng } from '../images/png';
import type { Depliage, Modele, Piece } from './ecriture';
import { anneau, boite, coussinNeige, joint, peau, prisme, type Solide, type Vec } from './formes';

/** Flat outline in the x-y plane as a plate of some thickness. */
const plaque = (contour: [number, number][], epais: number): Solide =>
  prisme(
    contour,
    (x, y) => [x, y, epais / 2],
    (x, y) => [x, y, -epais / 2],
  );

/** Round piste sign, in large units: the game writes on its faces and stretches its post. */
export function signe(): Modele {
  // The post is flat, or it would come through the disc.
  const poteau = peau([0, 10].map((y) => anneau(6, [0, y, 0], [0.35, 0, 0], [0, 0, 0.28])));
  const disque = peau([0.3, -0.3].map((z) => anneau(16, [0, 9.5, z], [3, 0, 0], [0, 3, 0])));
  const image: Depliage = ([x, y], n) =>
    Math.abs(n[2]) < 0.5 ? [0.5, 0.25] : [0.5 + (Math.sign(n[2]) * x) / 6, 0.5 - (y - 9.5) / 6];
  return {
    couleurs: { metal: '#9aa0a8' },
    noeuds: [
      { nom: 'mat', pieces: [{ matiere: 'metal', solide: poteau }] },
      { nom: 'planche', pieces: [{ matiere: 'panneau', solide: disque, uv: image }] },
    ],
  };
}

/** Two crossed stakes uphill of what one must not hit. */
export function croix(): Modele {
  const pieu = (s: number): Solide => {
    const [pied, tete, l] = [-0.68 * s, 0.68 * s, 0.07];
    const contour: [number, number][] = [
      [pied - l, 0],
      [pied + l, 0],
      [tete + l, 2.06],
      [tete, 2.2],
      [tete - l, 2.06],
    ];
    return prisme(
      contour,
      (x, y) => [x, y, s * 0.06 + 0.06],
      (x, y) => [x, y, s * 0.06 - 0.06],
    );
  };
  return {
    noeuds: [{ nom: 'corps', pieces: [{ matiere: 'rouge', solide: joint(pieu(1), pieu(-1)) }] }],
  };
}

/** Warning triangle on two feet. */
export function attention(): Modele {
  const triangle = (r: number): [number, number][] => [
    [-0.47 * r, 0.96 - 0.27 * r],
    [0.47 * r, 0.96 - 0.27 * r],
    [0, 0.96 + 0.54 * r],
  ];
  const pied = (s: number) =>
    plaque(
      [
        [s * 0.3 - 0.05, 0],
        [s * 0.3 + 0.05, 0],
        [s * 0.27, 0.8],
      ],
      0.06,
    );
  const trait = plaque(
    [
      [0, 0.9],
      [0.07, 1.2],
      [-0.07, 1.2],
    ],
    0.08,
  );
  const point = boite([-0.045, 0.78, -0.04], [0.045, 0.86, 0.04]);
  return {
    noeuds: [
      {
        nom: 'planche',
        pieces: [
          { matiere: 'rouge', solide: joint(plaque(triangle(1), 0.056), trait, point) },
          { matiere: 'blanc', solide: joint(plaque(triangle(0.66), 0.068), pied(-1), pied(1)) },
        ],
      },
    ],
  };
}

const IMAGE = { l: 256, h: 64 };

function ecriteau(nom: string): Uint8Array {
  const { d, l } = mot(nom.toUpperCase());
  const k = Math.min(0.4, 206 / l);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${IMAGE.l}" height="${IMAGE.h}"><rect width="${IMAGE.l}" height="${IMAGE.h}" fill="#463a80"/>
<path d="M0 3H${IMAGE.l}M0 61H${IMAGE.l}" stroke="#ffdf9e" stroke-width="4"/>
<path transform="translate(${(232 - l * k) / 2} ${32 - 50 * k}) scale(${k})" d="${d}" fill="#fff6e0" fill-rule="evenodd"/></svg>`;
  return ecrisPng(new Resvg(svg).render().pixels, IMAGE.l, 4);
}

/** Arrow toward +X with the name of a village, readable from both sides. */
export function direction(nom: string): Modele {
  const [y0, y1, x] = [1.45, 1.93, 0.98];
  const fleche = plaque(
    [
      [-x, y0],
      [x - 0.26, y0],
      [x, (y0 + y1) / 2],
      [x - 0.26, y1],
      [-x, y1],
    ],
    0.1,
  );
  // Seen from behind, the arrow points left and its name begins at the point.
  const image: Depliage = ([px, py], n) => {
    if (Math.abs(n[2]) < 0.5) return [0.5, 0.04];
    const u = (px + x) / (2 * x);
    return [n[2] > 0 ? u : 1 - u + 0.09, (y1 - py) / (y1 - y0)];
  };
  const poteau = peau([
    anneau(5, [0, 0, -0.1], [0.09, 0, 0], [0, 0, 0.09]),
    anneau(5, [0, 2.2, -0.1], [0.075, 0, 0], [0, 0, 0.075]),
  ]);
  const bord: Vec[] = [
    [-x, y1, 0.06],
    [x - 0.28, y1, 0.06],
    [x - 0.28, y1, -0.06],
    [-x, y1, -0.06],
  ];
  const piece = (matiere: string, solide: Solide): Piece => ({ matiere, solide });
  return {
    images: { nom: ecriteau(nom) },
    noeuds: [
      { nom: 'mat', pieces: [piece('bois-clair', poteau)] },
      { nom: 'planche', pieces: [{ ...piece('lavande', fleche), uv: image }] },
      { nom: 'neige-01', pieces: [piece('Snow-neige', coussinNeige(bord, [0, 1, 0], 0.1, 0.03))] },
    ],
  };
}
