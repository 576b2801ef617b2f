// The player's sled: three slats on two curled runners. One unit long, drawn 1.30 m.
import type { Modele } from './ecriture';
import { boite, joint, peau, poutre, prisme, type Solide, secoue, type Vec } from './formes';

/** Side view of a runner's underside, from the heel to the tip of the curl. */
const PATIN: [number, number][] = [
  [-0.5, 0],
  [0.3, 0],
  [0.385, 0.018],
  [0.445, 0.062],
  [0.482, 0.122],
  [0.5, 0.19],
  [0.497, 0.25],
  [0.47, 0.31],
];
const BOIS = 0.042;
const SEMELLE = 0.016;

/** The underside moved toward the inside of the curl. */
function ligne(d: number): [number, number][] {
  return PATIN.map(([x, y], i) => {
    const a = PATIN[Math.max(0, i - 1)];
    const b = PATIN[Math.min(PATIN.length - 1, i + 1)];
    const l = Math.hypot(b[0] - a[0], b[1] - a[1]);
    return [x - ((b[1] - a[1]) / l) * d, y + ((b[0] - a[0]) / l) * d];
  });
}

function bande(dessous: number, dessus: number, z: number, largeur: number): Solide {
  const contour = [...ligne(dessous), ...ligne(dessus).reverse()];
  return prisme(
    contour,
    (x, y) => [x, y, z + largeur / 2],
    (x, y) => [x, y, z - largeur / 2],
  );
}

/** Slat with cut corners at both ends. */
function latte(z: number, largeur: number): Solide {
  const l = largeur / 2;
  const tour = (y: number, r: number): Vec[] => [
    [-0.5 + r, y, z - l * 0.55],
    [-0.47, y, z - l + r],
    [0.27, y, z - l + r],
    [0.3 - r, y, z - l * 0.55],
    [0.3 - r, y, z + l * 0.55],
    [0.27, y, z + l - r],
    [-0.47, y, z + l - r],
    [-0.5 + r, y, z + l * 0.55],
  ];
  return peau([tour(0.088, 0), tour(0.112, 0), tour(0.12, 0.008)]);
}

export function luge(): Modele {
  const bois: Solide[] = [];
  const metal: Solide[] = [];
  for (const cote of [-1, 1]) {
    const z = cote * 0.235;
    // The heel touches the ground like the steel, so that the wood spans the whole sled.
    bois.push(
      bande(SEMELLE, SEMELLE + BOIS, z, 0.034),
      boite([-0.5, 0, z - 0.02], [-0.47, 0.062, z + 0.02]),
    );
    metal.push(bande(0, SEMELLE, z, 0.04));
    for (const x of [-0.36, -0.06, 0.22]) {
      bois.push(poutre([x, 0.05, z], [x, 0.09, cote * 0.19], 0.05, 0.03, [1, 0, 0]));
    }
    // Side of the foot rest, from the deck to its upper edge.
    bois.push(
      poutre([0.1, 0.115, cote * 0.11], [0.212, 0.27, cote * 0.11], 0.028, 0.034, [0, 0, 1]),
    );
  }
  for (const x of [-0.36, -0.06, 0.22])
    bois.push(boite([x - 0.03, 0.07, -0.21], [x + 0.03, 0.09, 0.21]));
  // Bar between the two curls: hands and ropes hold it.
  bois.push(poutre([0.47, 0.288, -0.235], [0.47, 0.288, 0.235], 0.036, 0.036));
  const repose = poutre([0.163, 0.186, 0], [0.208, 0.306, 0], 0.3, 0.02, [-1, 0.4, 0]);
  const lattes = joint(latte(-0.137, 0.126), latte(0, 0.126), latte(0.137, 0.126), repose);
  return {
    noeuds: [
      {
        nom: 'corps',
        pieces: [
          { matiere: 'bois-clair', solide: joint(...bois) },
          { matiere: 'luge-metal', solide: joint(...metal) },
          { matiere: 'creme', solide: secoue(lattes, 0.0012, 3) },
        ],
      },
    ],
  };
}
