// Small plants that come out of the snow.
import { tirage } from '../images/bruit';
import type { Modele } from './ecriture';
import { anneau, auSol, coussinNeige, joint, peau, secoue, tuyau, type Vec } from './formes';

/** One tuft: a few broad blades that bend outward. */
export function herbe(): Modele {
  const t = tirage(510);
  const brins = Array.from({ length: 6 }, (_, i) => {
    const a = (i / 6) * 2 * Math.PI + 0.5 * t();
    const [c, s] = [Math.cos(a), Math.sin(a)];
    const [h, l] = [0.62 + 0.38 * t(), 0.2 + 0.16 * t()];
    const brin: Vec[] = [
      [c * 0.05, 0, s * 0.05],
      [c * l * 0.45, h * 0.62, s * l * 0.45],
      [c * l * 1.25, h, s * l * 1.25],
    ];
    return tuyau(brin, [0.045, 0.042, 0], 3, { cote: [-s, 0, c] });
  });
  return {
    couleurs: { herbe: '#dfe3d0' },
    noeuds: [{ nom: 'touffe', pieces: [{ matiere: 'herbe', solide: auSol(joint(...brins)) }] }],
  };
}

/** A vine stock in winter: a knotty foot, arms that reach out, snow on top. */
export function arbuste(): Modele {
  const t = tirage(520);
  const pied = tuyau(
    [
      [0, 0, 0],
      [0.04, 0.16, 0.02],
      [-0.01, 0.32, 0],
    ],
    [0.085, 0.06, 0.07],
    5,
  );
  const bras = Array.from({ length: 6 }, (_, i) => {
    const a = (i / 6) * 2 * Math.PI + 0.4 * t();
    const [c, s] = [Math.cos(a), Math.sin(a)];
    const r = 0.27 + 0.08 * t();
    return tuyau(
      [
        [0, 0.27, 0],
        [c * r * 0.7, 0.36 + 0.04 * t(), s * r * 0.7],
        [c * r * 1.35, 0.5 + 0.1 * t(), s * r * 1.35],
      ],
      [0.045, 0.036, 0.015],
      4,
    );
  });
  // The slab lies on the arms; their ends stick out around it.
  const dessus = anneau(7, [0.01, 0.5, 0], [0.3, 0, 0], [0, 0, -0.25], 1, 0.3);
  const neige = coussinNeige(dessus, [0, 1, 0], 0.19, 0.04);
  return {
    noeuds: [
      { nom: 'corps', pieces: [{ matiere: 'ecorce', solide: auSol(joint(pied, ...bras)) }] },
      { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: secoue(neige, 0.012, 521) }] },
    ],
  };
}

/** Three metres of clipped hedge, with the snow that lies on it. */
export function haie(): Modele {
  const [long, haut, demi] = [3, 1.36, 0.44];
  const t = tirage(530);
  const profils = Array.from({ length: 7 }, (_, i): Vec[] => {
    const x = (i / 6 - 0.5) * long;
    // Its ends are straight, so that two sections in a row close.
    const jeu = (): number => (i % 6 ? 0.1 * (2 * t() - 1) : 0);
    const dessus = 0.3 + 0.05 * Math.sin((i * Math.PI) / 6);
    return [
      [x, 0, 0.7 * demi],
      [x, 0, -0.7 * demi],
      [x + jeu(), 0.5 * haut, -demi + jeu()],
      [x, haut, -dessus],
      [x, haut, dessus],
      [x + jeu(), 0.5 * haut, demi + jeu()],
    ];
  });
  const contour = [...profils.map((p) => p[4]), ...profils.map((p) => p[3]).reverse()];
  const neige = coussinNeige(contour, [0, 1, 0], 0.17, 0.05);
  return {
    // As dark as the firs are at night.
    couleurs: { feuillage: '#5e7280' },
    noeuds: [
      { nom: 'corps', pieces: [{ matiere: 'feuillage', solide: peau(profils) }] },
      { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: neige }] },
    ],
  };
}
