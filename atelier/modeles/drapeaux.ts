// Cloth: the flags of finishes and slaloms, the tall flag of race starts, the windsock.

import { lerpv } from '../../commun/calcul';
import type { Depliage, Modele } from './ecriture';
import { FF_HAUT, FF_LARG, ffAvance, ffLargeur } from './feather-forme';
import { anneau, joint, peau, type Solide, type Vec } from './formes';

const mat = (haut: number, r: number): Solide =>
  peau([0, haut].map((y) => anneau(5, [0, y, 0], [r, 0, 0], [0, 0, r])));

/** Sheet of `colonnes` x `rangs` cells; `place` takes shares of its width and height. */
function drap(colonnes: number, rangs: number, place: (u: number, v: number) => Vec): Solide {
  const points: Vec[] = [];
  const faces: number[][] = [];
  for (let j = 0; j <= rangs; j++) {
    for (let i = 0; i <= colonnes; i++) {
      points.push(place(i / colonnes, j / rangs));
      const a = j * (colonnes + 1) + i;
      if (i < colonnes && j < rangs) faces.push([a, a + 1, a + colonnes + 2, a + colonnes + 1]);
    }
  }
  return { points, faces };
}

/** It waves: the cloth needs its many columns. */
export function drapeauArrivee(): Modele {
  const [long, haut, pointe] = [1.2, 0.7, 0.04];
  const cloth = drap(24, 6, (u, v) => {
    const h = lerpv(haut, pointe, u);
    return [0.04 + long * u, 2.58 + (v - 0.5) * h, 0];
  });
  return {
    couleurs: { pavillon: '#d94f4f' },
    doubles: ['pavillon'],
    noeuds: [
      { nom: 'mat', pieces: [{ matiere: 'fer', solide: mat(3, 0.045) }] },
      { nom: 'drap', pieces: [{ matiere: 'pavillon', solide: cloth }] },
    ],
  };
}

/** A tall flag, 3.4 m high; the game puts its half of the picture on both sides. */
export function drapeauPlume(moitie: 'départ' | 'village'): Modele {
  const gauche = moitie === 'départ' ? 0 : 0.5;
  const rangs = 25;
  // Foot and tip are points: no cell there may be without surface.
  const part = (v: number) => 0.02 + 0.975 * v;
  const face = (cote: 1 | -1) => {
    const devant = drap(1, rangs, (u, v) => {
      const s = part(v);
      return [ffAvance(s) + 0.03 + u * ffLargeur(s), FF_HAUT * s, 0.01 * cote];
    });
    return cote > 0 ? devant : { ...devant, faces: devant.faces.map((f) => [...f].reverse()) };
  };
  const image: Depliage = ([x, y], n) => {
    const s = y / FF_HAUT;
    const u = x - 0.03 - ffAvance(s);
    // On the back the picture is mirrored between the edges of the cloth, which is narrower up there.
    return [gauche + (n[2] > 0 ? u : ffLargeur(s) - u) / FF_LARG / 2, 1 - s];
  };
  const hampe = peau(
    [0, 0.25, 0.5, 0.75, 1].map((s) =>
      anneau(4, [ffAvance(s), FF_HAUT * s, 0], [0.04, 0, 0], [0, 0, 0.04]),
    ),
  );
  const pied = peau(
    [
      [0, 0.26],
      [0.1, 0.2],
    ].map(([y, r]) => anneau(6, [0, y, 0], [r, 0, 0], [0, 0, r])),
  );
  return {
    doubles: ['toile'],
    noeuds: [
      { nom: 'mat', pieces: [{ matiere: 'fer', solide: joint(hampe, pied) }] },
      {
        nom: 'drap',
        pieces: [
          { matiere: 'toile', solide: face(1), uv: image },
          { matiere: 'toile', solide: face(-1), uv: image },
        ],
      },
    ],
  };
}

/** The sock droops about its mouth: its node stands there. */
export function mancheAir(): Modele {
  const bandes = [0, 0.32, 0.64, 0.96, 1.28, 1.6];
  const tour = (x: number): Vec[] => {
    const r = 0.27 - 0.095 * x;
    return anneau(7, [x, 0, 0], [0, r, 0], [0, 0, r]);
  };
  const couleur = (c: number) =>
    joint(
      ...bandes.slice(1).flatMap((x, i) => (i % 2 === c ? [peau([tour(bandes[i]), tour(x)])] : [])),
    );
  return {
    noeuds: [
      {
        nom: 'manche-mat',
        pieces: [{ matiere: 'fer', solide: mat(4, 0.06) }],
        enfants: [
          {
            nom: 'manche-chaussette',
            place: [0.1, 3.72, 0],
            pieces: [
              { matiere: 'rouge', solide: couleur(0) },
              { matiere: 'blanc', solide: couleur(1) },
            ],
          },
        ],
      },
    ],
  };
}
