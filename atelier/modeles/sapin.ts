// The fir: five skirts of branches, each smaller and turned a little, on a short bare trunk.
import { lerpv } from '../../commun/calcul';
import { tirage } from '../images/bruit';
import type { Modele } from './ecriture';
import { anneau, joint, peau, type Solide, type Vec } from './formes';

/** Bottom, top and radius of each skirt. */
const JUPES = [
  [0.13, 0.55, 0.32],
  [0.34, 0.76, 0.27],
  [0.55, 0.95, 0.21],
  [0.75, 1.13, 0.15],
  [0.94, 1.29, 0.09],
] as const;
const FACES = 7;

function jupe(rang: number): Solide {
  const [bas, haut, rayon] = JUPES[rang];
  const t = tirage(70 + rang);
  const tour = (rang * 26) / (360 / FACES);
  const bord = anneau(FACES, [0, bas, 0], [rayon, 0, 0], [0, 0, rayon], 1, tour).map(
    ([x, y, z], i): Vec => {
      const k = 0.94 + 0.12 * t();
      return [x * k, y - (i % 2 ? 0.03 : 0) + 0.012 * t(), z * k];
    },
  );
  // Branches bend under their snow: the two widest skirts flare out near the rim.
  const coude = anneau(
    FACES,
    [0, lerpv(bas, haut, 0.42), 0],
    [rayon * 0.47, 0, 0],
    [0, 0, rayon * 0.47],
    1,
    tour,
  );
  const creux: Vec[] = [[0, bas + 0.07, 0]];
  const pointe: Vec[] = [[0, haut, 0]];
  return peau(rang < 2 ? [creux, bord, coude, pointe] : [creux, bord, pointe]);
}

/** The crown brought to the middle and to its full width. */
function centre(s: Solide): Solide {
  const axe = (k: 0 | 2) => {
    const valeurs = s.points.map((p) => p[k]);
    const [min, max] = [Math.min(...valeurs), Math.max(...valeurs)];
    return (v: number) => ((v - min) / (max - min) - 0.5) * 2 * JUPES[0][2];
  };
  const [enX, enZ] = [axe(0), axe(2)];
  return { ...s, points: s.points.map(([x, y, z]): Vec => [enX(x), y, enZ(z)]) };
}

export function sapin(): Modele {
  const fut = peau([
    anneau(5, [0, 0, 0], [0.042, 0, 0], [0, 0, 0.042]),
    anneau(5, [0, 0.25, 0], [0.03, 0, 0], [0, 0, 0.03]),
  ]);
  return {
    noeuds: [
      {
        nom: 'sapin',
        pieces: [
          { matiere: 'feuillage', solide: centre(joint(...JUPES.map((_, i) => jupe(i)))) },
          { matiere: 'tronc', solide: fut },
        ],
      },
    ],
  };
}
