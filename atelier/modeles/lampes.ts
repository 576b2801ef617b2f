// Lanterns: the street lamp, and the block of light that hangs in the woods.
import type { Modele } from './ecriture';
import { anneau, joint, peau, type Solide, type Vec } from './formes';

const rond = (n: number, y: number, r: number): Vec[] =>
  r ? anneau(n, [0, y, 0], [r, 0, 0], [0, 0, r], 1, 0.5) : [[0, y, 0]];

const tourne = (n: number, ...profil: [number, number][]): Solide =>
  peau(profil.map(([y, r]) => rond(n, y, r)));

/**
 * Units of 0.28 m. Under the lantern nothing is wider than the post: it would darken the pool of
 * light on the snow.
 */
export function lampadaire(): Modele {
  const cage = rond(4, 0, 1.16).map(([x, , z]): Solide => {
    const barre = (y: number, k: number): Vec[] =>
      anneau(3, [x * k, y, z * k], [0.13, 0, 0], [0, 0, 0.13]);
    return peau([barre(15, 0.8), barre(17.7, 1.08)]);
  });
  const fer = joint(
    tourne(6, [0, 0.36], [14.2, 0.3]),
    tourne(4, [14.2, 0.32], [14.7, 0.62], [15.05, 1.2], [15.2, 1.2]),
    ...cage,
    tourne(4, [17.6, 1.95], [17.85, 1.95], [18.6, 0.62], [18.8, 0.34], [19.7, 0]),
  );
  return {
    noeuds: [
      { nom: 'mat', pieces: [{ matiere: 'fer', solide: fer }] },
      {
        nom: 'lanterne',
        pieces: [{ matiere: 'bulb', solide: tourne(4, [15.2, 0.9], [17.7, 1.26]) }],
      },
    ],
  };
}

/** It glows whole, in the colour of its file. */
export function lanterne(): Modele {
  const bloc = tourne(6, [0, 0.3], [0.14, 0.44], [0.95, 0.6], [1.08, 0.68], [1.28, 0.3], [1.5, 0]);
  return {
    couleurs: { bulb: '#ffd9a0' },
    noeuds: [{ nom: 'lanterne', pieces: [{ matiere: 'bulb', solide: bloc }] }],
  };
}
