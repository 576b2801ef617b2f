// Lit windows and the sides of a house that hold them.
import type { Noeud } from './ecriture';
import {
  type Baie,
  coussinNeige,
  facade,
  fois,
  joint,
  poutre,
  produit,
  type Solide,
  somme,
  type Vec,
} from './formes';

/** The wall stays this far behind the glass, or its window would throw no light on the snow. */
const NICHE = 0.3;

export interface Cote {
  /** Middle of the wall at ground level. */
  milieu: Vec;
  /** To the right of someone who looks at the wall. */
  droite: Vec;
  /** Lower middle of each pane, across and up. */
  vitres: [number, number][];
  /** Size of its panes; 0.9 x 1.2 m by default. */
  vitre?: { l: number; h: number };
  /** Width of the boards beside its panes. */
  volet?: (y: number) => number;
}

const taille = (c: Cote) => c.vitre ?? { l: 0.9, h: 1.2 };

/** Point in front of a wall: across, up, and out of it. */
export function devant(c: Cote, x: number, y: number, saillie: number): Vec {
  const dehors = produit(c.droite, [0, 1, 0]);
  return somme(somme(c.milieu, fois(c.droite, x)), somme([0, y, 0], fois(dehors, saillie)));
}

/** Part of a wall within an outline, with a niche for each pane that lies in it. */
export function mur(c: Cote, contour: [number, number][]): Solide {
  const hauteurs = contour.map(([, y]) => y);
  const [bas, haut] = [Math.min(...hauteurs), Math.max(...hauteurs)];
  const baies = c.vitres
    .filter(([, y]) => y > bas && y < haut)
    .map(([x, y]): Baie => ({ x: x - taille(c).l / 2, y, ...taille(c) }));
  return facade(contour, baies, c.milieu, c.droite, NICHE);
}

/** One lit pane, in cells small enough for the light that it throws on the snow. */
function vitre(c: Cote, [x, y]: [number, number]): Solide {
  const { l, h } = taille(c);
  const points: Vec[] = [];
  const faces: number[][] = [];
  const rangs = Math.ceil(h / 0.34);
  for (let j = 0; j <= rangs; j++) {
    for (let i = 0; i <= 3; i++) {
      points.push(devant(c, x + (i / 3 - 0.5) * l, y + (j / rangs) * h, -0.03));
      if (i < 3 && j < rangs) faces.push([0, 1, 5, 4].map((k) => j * 4 + i + k));
    }
  }
  return { points, faces };
}

/** Frame with one cross of bars. */
function cadre(c: Cote, [x, y]: [number, number]): Solide {
  const dehors = produit(c.droite, [0, 1, 0]);
  const barre = (a: [number, number], b: [number, number], large: number, epais: number) =>
    poutre(
      devant(c, x + a[0], y + a[1], 0.02),
      devant(c, x + b[0], y + b[1], 0.02),
      large,
      epais,
      dehors,
    );
  const { h } = taille(c);
  const l = taille(c).l / 2;
  const bois = [
    barre([0, 0], [0, h], 0.08, 0.08),
    barre([-l, h * 0.56], [l, h * 0.56], 0.08, 0.08),
  ];
  if (!c.volet) return joint(...bois);
  bois.push(
    barre([-l - 0.14, -0.06], [l + 0.14, -0.06], 0.12, 0.26),
    barre([-l - 0.14, h + 0.07], [l + 0.14, h + 0.07], 0.14, 0.2),
  );
  for (const s of [-1, 1]) {
    const large = c.volet(y);
    const milieu = s * (l + large / 2);
    bois.push(barre([milieu, 0], [milieu, h], large, 0.14));
  }
  return joint(...bois);
}

/** Frames and panes of a house, each in a node of its own. */
export function fenetres(cotes: Cote[]): Noeud[] {
  const baies = cotes.flatMap((c) => c.vitres.map((v) => ({ c, v })));
  const numerote = (nom: string, matiere: string, forme: typeof cadre) =>
    baies.map(
      ({ c, v }, i): Noeud => ({
        nom: `${nom}-${String(i + 1).padStart(2, '0')}`,
        pieces: [{ matiere, solide: forme(c, v) }],
      }),
    );
  return [...numerote('cadre', 'bois-sombre', cadre), ...numerote('fenetre', 'fenetre', vitre)];
}

/** Snow on the window sills. */
export function appuis(cotes: Cote[]): Solide {
  return joint(
    ...cotes.flatMap((c) =>
      c.vitres.map(([x, y]) => {
        const coin = (s: number, saillie: number) => devant(c, x + s * 0.5, y, saillie);
        const tour = [coin(-1, 0.15), coin(1, 0.15), coin(1, 0.05), coin(-1, 0.05)];
        return coussinNeige(tour, [0, 1, 0], 0.1, 0.03);
      }),
    ),
  );
}
