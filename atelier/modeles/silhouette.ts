// The body that all people of the mountain share. Lengths are shares of the height.
import { clampv } from '../../commun/calcul';
import {
  anneau,
  joint,
  miroir,
  type Poids,
  peau,
  type Solide,
  transforme,
  type Vec,
} from './formes';
import { TAILLE } from './squelette';

export const tout = (os: string): Poids => ({ [os]: 1 });
/**
 * Gives each point full weight on `os` and replaces any weights the solid already had, so it suits
 * only parts that do not bend.
 */
export const rigide = (s: Solide, os: string): Solide => ({
  ...s,
  os: s.points.map(() => tout(os)),
});

/** Movement of the trunk at height `y`: neighbouring bones share a belt round each joint. */
function tronc(y: number): Poids {
  // Listed from the bottom up but walked from the top down, so that a higher bone takes its share
  // before those under it.
  const chaine: [string, number][] = [
    ['Pelvis', -1],
    ['Waist', 0.53],
    ['Spine01', 0.59],
    ['Spine02', 0.67],
    ['Neck', 0.82],
  ];
  const poids: Record<string, number> = {};
  let reste = 1;
  for (let i = chaine.length - 1; i >= 0; i--) {
    // Rises from 0 to 1 over 0.05 of height, centred on the joint. At y = 0.6, Spine01 gets 0.01 /
    // 0.05 + 0.5 = 0.7; Waist clamps to 1 and takes the remaining 0.3.
    const t = clampv((y - chaine[i][1]) / 0.05 + 0.5, 0, 1);
    // Pelvis takes whatever is left, so the weights add up to 1 at every height.
    poids[chaine[i][0]] = reste * (i ? t : 1);
    reste *= 1 - t;
  }
  return poids;
}

/** Height, half-width, depth in front, depth behind. */
type Coupe = [number, number, number, number];

/** Body round the vertical, from one cut to the next. */
export function buste(coupes: Coupe[], n: number, os: (y: number) => Poids, carre = 1.25): Solide {
  // Each ring is drawn with a depth of 1, so `s` is a signed share, stretched by the front depth
  // toward +Z and by the back depth toward -Z.
  const anneaux = coupes.map(([y, x, devant, derriere]) =>
    anneau(n, [0, y, 0], [x, 0, 0], [0, 0, 1], carre, 0.5).map(
      ([px, py, s]): Vec => [px, py, s * (s > 0 ? devant : derriere)],
    ),
  );
  return peau(
    anneaux,
    coupes.map(([y]) => os(y)),
  );
}

/**
 * The two lowest cuts turn the hem in, from 0.095 to 0.078 in half-width. A cut within 0.025 of a
 * joint gets mixed weights: the one at 0.588 is 0.46 Spine01 and 0.54 Waist.
 */
export function veste(): Solide {
  return buste(
    [
      [0.452, 0.078, 0.07, 0.074],
      [0.46, 0.095, 0.085, 0.091],
      [0.492, 0.099, 0.089, 0.095],
      [0.51, 0.091, 0.081, 0.086],
      [0.55, 0.103, 0.09, 0.094],
      [0.588, 0.104, 0.09, 0.094],
      [0.608, 0.097, 0.083, 0.085],
      [0.645, 0.113, 0.094, 0.094],
      [0.688, 0.117, 0.094, 0.093],
      [0.708, 0.111, 0.086, 0.086],
      [0.745, 0.119, 0.086, 0.085],
      [0.788, 0.103, 0.071, 0.073],
      [0.815, 0.066, 0.056, 0.06],
    ],
    10,
    tronc,
  );
}

/** Place along the arm, radius, bones. The sleeve begins as a dome inside the shoulder. */
const MANCHE: [number, number, Poids][] = [
  [0.096, 0.016, { L_Upperarm: 1 }],
  [0.103, 0.032, { L_Upperarm: 1 }],
  [0.126, 0.046, { L_Upperarm: 1 }],
  [0.175, 0.049, { L_Upperarm: 1 }],
  [0.193, 0.043, { L_Upperarm: 1 }],
  [0.222, 0.048, { L_Upperarm: 1 }],
  [0.262, 0.047, { L_Upperarm: 0.8, L_Forearm: 0.2 }],
  [0.288, 0.041, { L_Upperarm: 0.5, L_Forearm: 0.5 }],
  [0.314, 0.044, { L_Upperarm: 0.15, L_Forearm: 0.85 }],
  [0.35, 0.043, { L_ForearmTwist01: 1 }],
  [0.368, 0.037, { L_ForearmTwist01: 0.5, L_ForearmTwist02: 0.5 }],
  [0.4, 0.04, { L_ForearmTwist02: 1 }],
  [0.412, 0.03, { L_ForearmTwist02: 0.6, L_Hand: 0.4 }],
];
/**
 * Height of the arm's axis. It must match the 0.78 of the arm bones in `MEMBRES`, or sleeve and
 * mitten would turn about points off their middle.
 */
export const EPAULE = 0.78;

/**
 * Left arm only, toward +X. The even split at 0.288 sits beside the Forearm joint at 0.29, and the
 * mixed rows around it spread the bend of the elbow.
 */
export function manche(): Solide {
  return peau(
    MANCHE.map(([x, r]) => anneau(8, [x, EPAULE, 0], [0, r, 0], [0, 0, r], 1.1, 0.5)),
    MANCHE.map(([, , os]) => os),
  );
}

/** Thick cuff, rounded palm, thumb to the front. */
export function moufle(): Solide {
  const coupe = (x: number, y: number, z: number, devant = 0) =>
    anneau(8, [x, EPAULE - 0.002, devant], [0, y, 0], [0, 0, z], 1.25, 0.5);
  // Starts at 0.398, inside the sleeve that ends at 0.412, and narrower than it there, so that the
  // wrist shows no gap.
  const main = peau([
    coupe(0.398, 0.034, 0.036),
    coupe(0.402, 0.044, 0.046),
    coupe(0.424, 0.046, 0.048),
    coupe(0.43, 0.031, 0.035),
    coupe(0.455, 0.034, 0.044, 0.002),
    coupe(0.482, 0.032, 0.046, 0.002),
    coupe(0.503, 0.024, 0.036),
    coupe(0.513, 0.01, 0.018),
  ]);
  // The first ring lies within the palm, so the thumb needs no points in common with it.
  const pouce = peau([
    anneau(6, [0.446, EPAULE - 0.002, 0.028], [0.017, 0, 0], [0, 0.018, 0]),
    anneau(6, [0.462, EPAULE - 0.006, 0.058], [0.016, 0, -0.008], [0, 0.017, 0]),
    anneau(6, [0.476, EPAULE - 0.008, 0.072], [0.01, 0, -0.006], [0, 0.01, 0]),
  ]);
  return rigide(joint(main, pouce), 'L_Hand');
}

/** Height, radius, bones. The thigh turns as a ball inside the hem of the jacket. */
const JAMBE: [number, number, Poids][] = [
  [0.552, 0.026, { L_Thigh: 1 }],
  [0.54, 0.046, { L_Thigh: 1 }],
  [0.5, 0.06, { L_Thigh: 1 }],
  [0.43, 0.061, { L_Thigh: 1 }],
  [0.36, 0.055, { L_Thigh: 1 }],
  [0.305, 0.052, { L_Thigh: 0.85, L_Calf: 0.15 }],
  [0.27, 0.052, { L_Thigh: 0.5, L_Calf: 0.5 }],
  [0.235, 0.048, { L_Thigh: 0.15, L_Calf: 0.85 }],
  [0.18, 0.047, { L_Calf: 1 }],
  [0.13, 0.042, { L_Calf: 1 }],
  [0.1, 0.036, { L_Calf: 1 }],
];
/**
 * Same distance from the middle as the Thigh, Calf and Foot bones; leg, boot and sole are all
 * centred on it.
 */
const HANCHE = 0.055;

/**
 * The lowest ring, 0.036 in radius at height 0.1, ends inside the wider boot shaft. Weights split
 * evenly at 0.27, the height of the Calf joint.
 */
export function jambe(): Solide {
  return peau(
    JAMBE.map(([y, r]) => anneau(8, [HANCHE, y, 0], [r, 0, 0], [0, 0, r], 1.1, 0.5)),
    JAMBE.map(([, , os]) => os),
  );
}

export function botte(): Solide {
  const tige = (y: number, r: number) =>
    anneau(8, [HANCHE, y, -0.004], [r, 0, 0], [0, 0, r], 1.1, 0.5);
  // Slice across the foot: sides rise to 70% of `haut`, then the top narrows to 55% of the width.
  // Its underside at 0.016 sinks into the sole, which reaches 0.022.
  const pied = (z: number, x: number, haut: number): Vec[] => [
    [HANCHE - x, 0.016, z],
    [HANCHE + x, 0.016, z],
    [HANCHE + x, haut * 0.7, z],
    [HANCHE + x * 0.55, haut, z],
    [HANCHE - x * 0.55, haut, z],
    [HANCHE - x, haut * 0.7, z],
  ];
  return rigide(
    joint(
      // A fat rolled cuff closes the shaft.
      peau([
        tige(0.03, 0.036),
        tige(0.105, 0.043),
        tige(0.112, 0.054),
        tige(0.142, 0.056),
        tige(0.15, 0.04),
      ]),
      peau([
        pied(-0.048, 0.03, 0.06),
        pied(-0.03, 0.042, 0.085),
        pied(0.03, 0.046, 0.082),
        pied(0.075, 0.046, 0.062),
        pied(0.1, 0.03, 0.045),
      ]),
    ),
    'L_Foot',
  );
}

export function semelle(): Solide {
  // `k` shrinks the outline about the leg's axis, which draws the edge in where it touches the
  // ground.
  const tour = (y: number, k: number): Vec[] =>
    [
      [-0.03, -0.054],
      [0.03, -0.054],
      [0.047, -0.03],
      [0.05, 0.07],
      [0.03, 0.107],
      [-0.03, 0.107],
      [-0.05, 0.07],
      [-0.047, -0.03],
    ].map(([x, z]): Vec => [HANCHE + x * k, y, z * k]);
  return rigide(peau([tour(0, 0.94), tour(0.008, 1), tour(0.022, 1)]), 'L_Foot');
}

/** Hips, closed under the hem of the jacket. */
export function bassin(): Solide {
  // Narrower than the jacket around it, and held by Pelvis alone, so it does not follow the waist
  // when the trunk bends.
  return buste(
    [
      [0.43, 0.07, 0.06, 0.07],
      [0.445, 0.084, 0.072, 0.082],
      [0.52, 0.084, 0.074, 0.082],
    ],
    10,
    () => tout('Pelvis'),
  );
}

export function tete(): { peau: Solide; yeux: Solide; cheveux: Solide } {
  const crane = buste(
    [
      [0.825, 0.036, 0.03, 0.036],
      [0.845, 0.052, 0.058, 0.042],
      [0.87, 0.068, 0.073, 0.058],
      [0.91, 0.076, 0.077, 0.07],
      [0.95, 0.073, 0.073, 0.07],
    ],
    10,
    () => tout('Head'),
    1.15,
  );
  const nez = peau([
    anneau(5, [0, 0.894, 0.07], [0.012, 0, 0], [0, 0.012, 0], 1, 0.25),
    anneau(5, [0, 0.891, 0.088], [0.008, 0, 0], [0, 0.008, 0], 1, 0.25),
  ]);
  const oeil = (x: number) =>
    peau([
      anneau(6, [x, 0.912, 0.062], [0.01, 0, -0.004], [0, 0.014, 0]),
      anneau(6, [x * 1.02, 0.912, 0.0785], [0.008, 0, -0.003], [0, 0.012, 0]),
    ]);
  // Locks that come out under the hat, from ear to ear.
  const meche = (a: number, longueur: number) => {
    // The minus sign sends the angles round the back of the head: 0 is +X, and a quarter turn is
    // -Z.
    const [c, d] = [Math.cos(a), -Math.sin(a)];
    // The tip must stay below the last ring at 0.89, so `longueur` has to exceed 0.028. The two
    // lengths used put it at 0.863 and 0.849.
    const pointe: Vec = [0.078 * c, 0.918 - longueur, 0.07 * d - 0.004];
    const tour = (y: number, r: number, large: number): Vec[] => {
      const p: Vec = [r * c, y, r * d];
      // A diamond: two corners along the curve of the head, one outward, and one inward to root
      // the lock in the skull.
      return [
        [p[0] - d * large, y, p[2] + c * large],
        [p[0] + c * 0.016, y, p[2] + d * 0.016],
        [p[0] + d * large, y, p[2] - c * large],
        [p[0] - c * 0.02, y, p[2] - d * 0.02],
      ];
    };
    return peau([tour(0.925, 0.066, 0.022), tour(0.89, 0.072, 0.025), [pointe]]);
  };
  const meches = [-0.1, 0.45, 1, 1.57, 2.14, 2.69, 3.24].map((a, i) =>
    meche(a, 0.055 + (i % 2) * 0.014),
  );
  return {
    cheveux: rigide(joint(...meches), 'Head'),
    peau: joint(crane, rigide(nez, 'Head')),
    yeux: rigide(joint(oeil(0.028), oeil(-0.028)), 'Head'),
  };
}

/**
 * Turns shares of the height into units of the file, as `squelette` does for its bones. Apply it
 * once, or body and bones no longer line up.
 */
export const grandeur = (s: Solide) =>
  transforme(s, (p): Vec => [p[0] * TAILLE, p[1] * TAILLE, p[2] * TAILLE]);
/**
 * For parts built on the left side only, such as the sleeve or the boot.
 */
export const paire = (s: Solide) => joint(s, miroir(s));
