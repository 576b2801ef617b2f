// A cloud: heaps of mist on a flat bottom.
import type { Modele } from './ecriture';
import { ajuste, anneau, joint, peau, secoue } from './formes';

/** Places, radii and heights of the heaps. */
const TAS: readonly (readonly [x: number, z: number, rayon: number, haut: number])[] = [
  [0.1, -0.1, 1, 1],
  [-1.05, 0.15, 0.8, 0.7],
  [1.15, -0.2, 0.8, 0.76],
  [-0.35, 0.75, 0.66, 0.5],
  [0.75, 0.65, 0.62, 0.56],
  [-1.9, -0.05, 0.5, 0.36],
  [1.95, 0.15, 0.56, 0.42],
];

/** Its unit is a thousand metres: clouds are placed at a scale of 960. */
export function nuage(): Modele {
  const tas = TAS.map(([x, z, rayon, haut], i) => {
    const tours = [0, 0.22, 0.55, 0.84].map((y) => {
      // Widest above its foot.
      const r = rayon * Math.sqrt(1 - ((y - 0.2) / 0.8) ** 2);
      return anneau(9, [x, y * haut, z], [r, 0, 0], [0, 0, -r], 1, i / 3);
    });
    return secoue(peau([...tours, [[x, haut, z]]]), 0.05, 540 + i);
  });
  const [solide] = ajuste([0.3, 0.08, 0.17], joint(...tas));
  return { noeuds: [{ nom: 'corps', pieces: [{ matiere: 'blanc', solide }] }] };
}
