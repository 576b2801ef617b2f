// What the sled slides along or bumps into lengthwise: the log rail, the low wall, the loose log.
// All lie along X.
import { tirage } from '../images/bruit';
import type { Modele, Piece } from './ecriture';
import { anneau, boite, coussinNeige, joint, partage, peau, type Vec } from './formes';

/** Log of eight sides: its top one true and bare, the others hewn by hand. */
function grume(long: number, epais: number, troncons: number, graine: number) {
  const rayon = epais / 2 / Math.cos(Math.PI / 8);
  const t = tirage(graine);
  const biseau = epais * 0.12;
  const places = [-long / 2, -long / 2 + biseau];
  for (let i = 1; i < troncons; i++) places.push((i / troncons - 0.5) * (long - 2 * biseau));
  places.push(long / 2 - biseau, long / 2);
  const corps = peau(
    places.map((x, i) => {
      const bout = i === 0 || i === places.length - 1;
      const r = bout ? rayon * 0.84 : rayon;
      return anneau(8, [x, epais / 2, 0], [0, 0, r], [0, r, 0], 1, 0.5).map(([px, y, z]): Vec => {
        // Ends keep their full width, so that the middle stays on the axis.
        const libre = !bout && i > 1 && i < places.length - 2 && y < epais * 0.9 && y > epais * 0.1;
        const k = libre ? 0.93 + 0.07 * t() : 1;
        return [px, y, z * k];
      });
    }),
  );
  const [coupe, cote] = partage(corps, ([x]) => Math.abs(x) > 0.9);
  const [bois, ecorce] = partage(cote, ([, y]) => y > 0.95);
  return { coupe, bois, ecorce };
}

export function rail(): Modele {
  const { coupe, bois, ecorce } = grume(32, 2.8, 8, 11);
  const pieces: Piece[] = [
    { matiere: 'creme', solide: coupe },
    { matiere: 'bois-clair', solide: bois },
    { matiere: 'bois-sombre', solide: ecorce },
  ];
  return { noeuds: [{ nom: 'corps', pieces }] };
}

export function tronc(): Modele {
  const { coupe, bois, ecorce } = grume(4, 1.16, 5, 12);
  const pieces: Piece[] = [
    { matiere: 'creme', solide: coupe },
    { matiere: 'bois-sombre', solide: joint(ecorce, bois) },
  ];
  return { noeuds: [{ nom: 'tronc', pieces }] };
}

/** Low wall under level snow. Drawn four times smaller, and but for its two top courses buried. */
export function muret(): Modele {
  const t = tirage(13);
  const [demi, haut] = [16, 11.8];
  const pierres = [boite([-demi, 0, -1.2], [demi, 8.5, 1.2])];
  for (const [y0, y1, decale] of [
    [8.5, 10.2, 0],
    [10.2, haut, 2],
  ]) {
    for (let x = -demi - decale; x < demi; x += 4) {
      const z = 1.2 - 0.16 * t();
      const [x0, x1] = [Math.max(-demi, x) + 0.04, Math.min(demi, x + 4) - 0.04];
      pierres.push(boite([x0, y0, -z], [x1, y1 - (y1 < haut ? 0.08 : 0), z]));
    }
  }
  const dessus: Vec[] = [
    [-demi, haut, 1.2],
    [demi, haut, 1.2],
    [demi, haut, -1.2],
    [-demi, haut, -1.2],
  ];
  const neige = coussinNeige(dessus, [0, 1, 0], 0.2, 0.12);
  return {
    noeuds: [
      { nom: 'mur', pieces: [{ matiere: 'moellon', solide: joint(...pierres) }] },
      { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: neige }] },
    ],
  };
}

/** Piece of a dry-stone wall, 2.5 m long; its snow runs on over the next one. */
export function mur(graine: number): Modele {
  const t = tirage(graine);
  const [demi, large] = [1.25, 0.3];
  const fond = boite([-demi, 0, -0.2], [demi, 0.88, 0.2]);
  const pierres = [0, 0.34, 0.64].flatMap((bas, k) => {
    const n = 4 - (k % 2);
    const joints = Array.from({ length: n + 1 }, (_, i) => {
      const libre = i > 0 && i < n;
      return demi * (2 * ((i + (libre ? 0.5 * (t() - 0.5) : 0)) / n) - 1);
    });
    return joints.slice(1).map((x, i) => {
      // The first stone reaches out to the full width of the wall.
      const z = large - (i + k ? 0.02 + 0.07 * t() : 0);
      const haut = [0.32, 0.62, 0.87][k] - 0.04 * t();
      return boite([joints[i] + 0.02, bas, -z], [x - 0.02, haut, z]);
    });
  });
  const neige = peau(
    [-demi, demi].map((x): Vec[] => [
      [x, 0.84, -0.33],
      [x, 0.84, 0.33],
      [x, 0.96, 0.3],
      [x, 1.06, 0.1],
      [x, 1.06, -0.1],
      [x, 0.96, -0.3],
    ]),
  );
  return {
    noeuds: [
      { nom: 'mur', pieces: [{ matiere: 'moellon', solide: joint(fond, ...pierres) }] },
      { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: neige }] },
    ],
  };
}
