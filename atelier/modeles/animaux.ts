// The animals of the mountain: one feature tells each from afar.
import type { Allure } from './allures';
import { type Bete, bete, type Coupe } from './betes';
import type { Modele } from './ecriture';
import { type Grosseur, joint, miroir, type Solide, tuyau, type Vec } from './formes';

/**
 * Wave from -1 to 1 that peaks where t equals phase. Only whole multiples of t go in, so that each
 * wave closes with the cycle; with t * 2 a phase of 0.1 puts the first peak at t = 0.05.
 */
const onde = (t: number, phase = 0) => Math.cos(2 * Math.PI * (t - phase));

/** Three seconds of standing: breath, and one slow look aside. */
function repos(nom: string): Allure {
  // With a speed of 0 clip() gets a stride of 0: the feet stay at their rest points, and pose and
  // leve change nothing.
  return {
    nom,
    vitesse: 0,
    cycle: 3,
    cles: 24,
    pose: { arg: 0, avg: 0, ard: 0, avd: 0 },
    leve: 0,
    // Two breaths a cycle, between 0.008 below rest and rest itself: the body never rises above
    // it, where the legs would have to stretch.
    monte: (t) => -0.004 + 0.004 * onde(t * 2),
    corps: (t) => ({ poitrine: 0.014 * onde(t * 2) }),
    reste: (t) => {
      // The head turns, stays, and comes back.
      const regard = Math.min(1, 1.6 * Math.max(0, Math.sin(Math.PI * t)) ** 2);
      // One flick of one ear. Of the 24 keys only the one at 18/24 = 0.75 lies in the window while
      // the sine is positive, sin(10.5π) = 1; with another count of keys the flick may weaken or
      // vanish.
      const frisson = Math.max(0, Math.sin(14 * Math.PI * t)) * (t > 0.72 && t < 0.86 ? 1 : 0);
      return {
        cou: [0.05 * onde(t), 0.28 * regard, 0],
        tete: [-0.05 * regard, 0.42 * regard, 0.1 * regard],
        queue: [0, 0.16 * Math.sin(4 * Math.PI * t), 0],
        'oreille-g': [-0.35 * frisson, 0, 0],
        'oreille-d': [0.12 * regard, 0, 0],
      };
    },
  };
}

/**
 * Four beats a quarter of the cycle apart: hind then fore foot of one side, then the same on the
 * other. Speed times cycle is the ground covered, 3.52 * 0.45 = 1.58 m for the wolf; clip()
 * shortens the stride if the legs can't reach that far.
 */
function marche(vitesse: number, cycle: number, pas = 0.12): Allure {
  return {
    nom: 'Walk',
    vitesse,
    cycle,
    cles: 24,
    pose: { arg: 0, avg: 0.25, ard: 0.5, avd: 0.75 },
    leve: pas,
    // The body stays 0.023 to 0.047 below rest. Carried higher, the legs would have less reach
    // left for the stride.
    monte: (t) => -0.035 + 0.012 * onde(t * 2, 0.1),
    // Hips and chest rock twice a cycle, the chest an eighth of a cycle later. clip() moves the
    // tops of the legs along and takes the lean out of their turns.
    corps: (t) => ({ bassin: 0.025 * onde(t * 2), poitrine: 0.025 * onde(t * 2, 0.25) }),
    reste: (t) => ({
      cou: [0.06 * onde(t * 2, 0.15), 0, 0],
      tete: [-0.05 * onde(t * 2, 0.15), 0, 0],
      queue: [0.05 * onde(t * 2), 0.14 * Math.sin(2 * Math.PI * t), 0],
      'oreille-g': [0.05 * onde(t * 2), 0, 0],
      'oreille-d': [0.05 * onde(t * 2), 0, 0],
    }),
  };
}

/** Hind feet, then fore feet; between them the back opens and closes like a bow. */
function galop(
  vitesse: number,
  cycle: number,
  { bond = 0.05, dos = 0.13, assise = 0.15, nom = 'Gallop' } = {},
) {
  // The two hind feet land a sixteenth of a cycle apart, and the fore feet follow half a cycle
  // later in the same manner.
  const allure: Allure = {
    nom,
    vitesse,
    cycle,
    cles: 32,
    pose: { arg: 0, ard: 1 / 16, avg: 0.5, avd: 9 / 16 },
    leve: 0.16,
    // Swings between -assise and 2 * bond - assise, by default -0.15 and -0.05. It is highest at
    // 0.95, just before the hind feet land, and lowest at 0.45, just before the fore feet do.
    monte: (t) => bond - assise + bond * onde(t, 0.95),
    // Hips and chest turn by equal and opposite angles, so with dos at 0.13 the back bends by up
    // to 0.26 radians, one way and then the other.
    corps: (t) => ({ bassin: -dos * onde(t, -0.03), poitrine: dos * onde(t, -0.03) }),
    // The neck gives back 0.8 of the chest's lean at the same moment; its phase must stay that of
    // corps.
    reste: (t) => ({
      cou: [0.22 - 0.8 * dos * onde(t, -0.03), 0, 0],
      tete: [-0.2, 0, 0],
      queue: [0.55 + 0.2 * onde(t, 0.3), 0, 0],
      'oreille-g': [-0.5 + 0.12 * onde(t), 0, 0],
      'oreille-d': [-0.5 + 0.12 * onde(t, 0.1), 0, 0],
    }),
  };
  return allure;
}

/**
 * What tells one canine from another; canide() supplies the rest of the body. col is a factor,
 * museau and bas are lengths in the frame's units.
 */
interface Canide {
  /** Flesh of neck and chest. */
  col: number;
  /** Length of the muzzle. */
  museau: number;
  /** Lowers head and neck. */
  bas?: number;
  /**
   * Passed on as it is, so its first cut must lie at the rump, near z -0.53 and y 0.86.
   */
  queue: Coupe[];
  /**
   * Points for a head not yet enlarged or lowered: canide() moves them with the head and leaves
   * their thicknesses alone.
   */
  oreille: [Vec, Grosseur][];
  /**
   * Factor on the two lower thicknesses of each leg, 1 if left out; the top one keeps its size.
   */
  pattes?: number;
}

/**
 * From root to tip, rising from 1.26 to 1.435; the thickness of 0 ends the ear in a point.
 */
const DRESSEE: [Vec, Grosseur][] = [
  [
    [0.085, 1.26, 0.65],
    [0.068, 0.045],
  ],
  [
    [0.108, 1.34, 0.655],
    [0.056, 0.034],
  ],
  [[0.125, 1.435, 0.66], 0],
];
/**
 * Goes outwards first, then falls from 1.26 to 1.03 beside the cheek.
 */
const TOMBANTE: [Vec, Grosseur][] = [
  [
    [0.1, 1.29, 0.66],
    [0.03, 0.055],
  ],
  [
    [0.185, 1.26, 0.67],
    [0.03, 0.075],
  ],
  [
    [0.205, 1.1, 0.69],
    [0.022, 0.06],
  ],
  [[0.19, 1.03, 0.7], 0],
];

/** Dogs, wolf and fox share one frame; withers one unit high. */
function canide(c: Canide): Pick<Bete, Exclude<keyof Bete, 'hauteur' | 'robe' | 'allures'>> {
  const { col, museau, bas = 0, pattes = 1 } = c;
  // The head is drawn a little large, as all heads here.
  const g = 1.2;
  // Enlarges about the point y 1.13, z 0.54 where the head meets the neck, then lowers by bas and
  // pushes forward by 0.35 of it. The wolf's eye, with bas at 0.14, goes from y 1.21, z 0.74 to y
  // 1.086, z 0.829.
  const descend = ([x, y, z]: Vec): Vec => [
    x * g,
    1.13 + (y - 1.13) * g - bas,
    0.54 + (z - 0.54) * g + bas * 0.35,
  ];
  // Cuts lie on the middle plane, so they pass through descend with x at 0. It moves points only,
  // which is why the two sizes are multiplied here.
  const tete = (coupes: Coupe[]) =>
    coupes.map(([z, y, a, b]): Coupe => {
      const [, h, l] = descend([0, y, z]);
      return [l, h, a * g, b * g];
    });
  // The neck's first cut stays in the chest while the others follow bas by 0.4 and 0.9, so that a
  // lowered head keeps its neck. clip() tells from the knee which way a limb folds: genou must
  // stay ahead of the middle between hanche and pied in front (0.35 against 0.33) and behind it at
  // the rear (-0.53 against -0.415).
  return {
    corps: [
      [-0.57, 0.83, 0.08, 0.1],
      [-0.48, 0.81, 0.155, 0.18],
      [-0.28, 0.8, 0.17, 0.185],
      [-0.04, 0.8, 0.16, 0.17],
      [0.2, 0.76, 0.195 * col, 0.23],
      [0.4, 0.77, 0.185 * col, 0.225],
      [0.53, 0.82, 0.09 * col, 0.12],
    ],
    taille: 3,
    cou: [
      [0.3, 0.82, 0.165 * col, 0.21 * col],
      [0.46, 0.98 - bas * 0.4, 0.162 * col, 0.205 * col],
      [0.56 + bas * 0.3, 1.13 - bas * 0.9, 0.142 * col, 0.155 * col],
    ],
    tete: tete([
      [0.5, 1.17, 0.1, 0.1],
      [0.58, 1.185, 0.168, 0.142],
      [0.71, 1.17, 0.148, 0.122],
      [0.785, 1.13, 0.096, 0.088],
      [0.785 + museau, 1.105, 0.064, 0.058],
    ]),
    queue: c.queue,
    oreille: c.oreille.map(([p, g]): [Vec, Grosseur] => [descend(p), g]),
    oeil: descend([0.122, 1.21, 0.74]),
    avant: {
      x: 0.125,
      hanche: [0.33, 0.76],
      genou: [0.35, 0.37],
      pied: [0.33, 0],
      gros: [0.15, 0.062 * pattes, 0.052 * pattes],
      patte: 0.14,
    },
    arriere: {
      x: 0.125,
      hanche: [-0.38, 0.8],
      genou: [-0.53, 0.34],
      pied: [-0.45, 0],
      gros: [0.18, 0.058 * pattes, 0.05 * pattes],
      cuisse: 0.085,
      patte: 0.14,
    },
  };
}

/** Tail cuts from its root; it hangs, streams or curls. */
const PENDANTE: Coupe[] = [
  [-0.53, 0.86, 0.045, 0.045],
  [-0.66, 0.72, 0.09, 0.09],
  [-0.73, 0.5, 0.095, 0.09],
  [-0.76, 0.32, 0, 0],
];
/**
 * Rises behind the rump, then turns forward over the back, from z -0.65 to -0.32.
 */
const ROULEE: Coupe[] = [
  [-0.52, 0.88, 0.05, 0.05],
  [-0.65, 0.99, 0.09, 0.09],
  [-0.64, 1.15, 0.115, 0.105],
  [-0.47, 1.22, 0.11, 0.1],
  [-0.34, 1.11, 0.07, 0.06],
  [-0.32, 1.0, 0, 0],
];
/**
 * Streams back almost level and is thickest at its third cut.
 */
const PANACHE: Coupe[] = [
  [-0.52, 0.86, 0.05, 0.05],
  [-0.7, 0.78, 0.1, 0.1],
  [-0.92, 0.72, 0.155, 0.15],
  [-1.1, 0.74, 0.125, 0.12],
  [-1.28, 0.82, 0, 0],
];
/**
 * Thin; dips to 0.8, then bends up to 0.98 at the tip.
 */
const SABRE: Coupe[] = [
  [-0.53, 0.87, 0.045, 0.045],
  [-0.7, 0.8, 0.065, 0.065],
  [-0.86, 0.86, 0.055, 0.055],
  [-0.95, 0.98, 0, 0],
];

/**
 * Picks the faces that look down, such as those of the belly.
 */
const pale = (n: Vec) => n[1] < -0.55;

/**
 * Carries its head lowest of all the canines here. canide() leaves out hauteur, robe and allures,
 * so each animal must add its own.
 */
export const loup = (): Modele =>
  bete({
    ...canide({ col: 1.2, museau: 0.17, bas: 0.14, queue: PENDANTE, oreille: DRESSEE }),
    hauteur: 1.1,
    // The first test that matches decides. What reaches the last line is white only on downward
    // faces of the front half above 0.3, so that the lower legs stay grey.
    robe: (partie, n, [, y, z]) => {
      if (partie === 'traits') return 'fer';
      if (partie === 'pieds') return 'gris';
      if (partie === 'tete') return n[1] < -0.2 ? 'blanc' : 'gris';
      if (partie === 'cou') return n[2] > 0.35 && n[1] < 0 ? 'blanc' : 'gris';
      return pale(n) && z > 0 && y > 0.3 ? 'blanc' : 'gris';
    },
    allures: [repos('Idle'), marche(3.52, 0.45), galop(11, 0.3)],
  });

/**
 * Takes the upright ears a tenth further out and halves their height above 1.26: the tip falls
 * from 1.435 to about 1.35 before canide() enlarges the head.
 */
export const renard = (): Modele =>
  bete({
    ...canide({
      col: 0.95,
      museau: 0.22,
      queue: PANACHE,
      oreille: DRESSEE.map(([[x, y, z], g]) => [[x * 1.1, y + (y - 1.26) * 0.5, z], g]),
      pattes: 0.9,
    }),
    hauteur: 1,
    robe: (partie, n, [, , z]) => {
      if (partie === 'traits') return 'fer';
      if (partie === 'pieds') return 'fer';
      if (partie === 'queue') return z < -0.56 ? 'blanc' : 'roux';
      if (partie === 'tete') return n[1] < -0.1 && n[2] > -0.5 ? 'blanc' : 'roux';
      if (partie === 'cou') return n[2] > 0.35 && n[1] < 0.1 ? 'blanc' : 'roux';
      return 'roux';
    },
    allures: [repos('Idle'), marche(3.2, 0.45, 0.09), galop(10, 0.3)],
  });

export const chien = (): Modele =>
  bete({
    ...canide({ col: 1, museau: 0.14, bas: 0.03, queue: SABRE, oreille: TOMBANTE, pattes: 1.1 }),
    hauteur: 1.2,
    // Place plays no part in this coat: only the front of the neck is set off in white.
    robe: (partie, n) => {
      if (partie === 'traits') return 'fer';
      if (partie === 'oreilles') return 'bois-sombre';
      return partie === 'cou' && n[2] > 0.4 ? 'blanc' : 'sable';
    },
    allures: [repos('Idle'), marche(3.84, 0.45), galop(12, 0.3)],
  });

export const husky = (): Modele =>
  bete({
    ...canide({ col: 1.14, museau: 0.12, bas: 0.04, queue: ROULEE, oreille: DRESSEE, pattes: 1.1 }),
    hauteur: 1.2,
    robe: (partie, n, [, y]) => {
      if (partie === 'traits') return 'fer';
      // White stockings: the legs turn grey above 0.45.
      if (partie === 'pieds' || partie === 'pattes') return y > 0.45 ? 'gris' : 'blanc';
      if (partie === 'oreilles') return 'gris';
      // The mask: a dark cap over a white face.
      if (partie === 'tete') return n[1] > 0.5 ? 'gris' : 'blanc';
      if (partie === 'queue') return n[1] > 0 ? 'gris' : 'blanc';
      // Body and neck are left here: grey, but white where they face down and on the front of the
      // neck.
      return n[1] > -0.25 && !(partie === 'cou' && n[2] > 0.4) ? 'gris' : 'blanc';
    },
    allures: [repos('Idle'), marche(4.16, 0.45), galop(13, 0.3)],
  });

/** The dog that waits at the summit and runs beside the sled. */
export const berger = (): Modele =>
  bete({
    ...canide({
      col: 1.14,
      museau: 0.15,
      bas: 0.06,
      queue: PENDANTE,
      oreille: DRESSEE,
      pattes: 1.1,
    }),
    hauteur: 1.4,
    robe: (partie, n, [, , z]) => {
      if (partie === 'traits') return 'fer';
      // A dark saddle: upward faces only, ending at z 0.3 before the chest.
      if (partie === 'corps') return n[1] > 0.2 && z < 0.3 ? 'bois-sombre' : 'sable';
      if (partie === 'cou') return n[1] > 0.35 ? 'bois-sombre' : 'sable';
      if (partie === 'queue') return n[1] > 0 ? 'bois-sombre' : 'sable';
      // Head faces beyond z 0.78 darken the muzzle; ears, legs and feet fall through to sand.
      return partie === 'tete' && z > 0.78 ? 'bois-sombre' : 'sable';
    },
    allures: [repos('Idle_2'), galop(17, 0.28)],
  });

/** Stag and doe, in metres. */
function cervide(fort: number): Pick<Bete, Exclude<keyof Bete, 'hauteur' | 'robe' | 'allures'>> {
  // fort widens only the front of the body and the neck: the cut at 0.26 is 0.259 wide for the
  // stag's 1.15 and 0.207 for the doe's 0.92. Head, rump and legs are common to both, so the
  // neck's last cut keeps its height of 0.105 to meet the same head.
  return {
    corps: [
      [-0.72, 1.1, 0.09, 0.1],
      [-0.62, 1.08, 0.19, 0.2],
      [-0.38, 1.08, 0.215, 0.22],
      [-0.06, 1.07, 0.2, 0.215],
      [0.26, 1.05, 0.225 * fort, 0.25],
      [0.48, 1.08, 0.19 * fort, 0.24],
      [0.6, 1.14, 0.11 * fort, 0.15],
    ],
    taille: 3,
    cou: [
      [0.42, 1.16, 0.15 * fort, 0.21 * fort],
      [0.62, 1.36, 0.11 * fort, 0.15 * fort],
      [0.72, 1.56, 0.09 * fort, 0.105],
    ],
    tete: [
      [0.64, 1.6, 0.075, 0.085],
      [0.74, 1.62, 0.115, 0.115],
      [0.88, 1.58, 0.1, 0.095],
      [1.02, 1.51, 0.062, 0.066],
      [1.11, 1.47, 0.058, 0.058],
    ],
    queue: [
      [-0.69, 1.17, 0.05, 0.05],
      [-0.78, 1.08, 0.065, 0.06],
      [-0.81, 0.95, 0, 0],
    ],
    oreille: [
      [
        [0.09, 1.67, 0.71],
        [0.03, 0.04],
      ],
      [
        [0.2, 1.74, 0.69],
        [0.055, 0.03],
      ],
      [[0.31, 1.79, 0.67], 0],
    ],
    oeil: [0.1, 1.63, 0.865],
    avant: {
      x: 0.13,
      hanche: [0.4, 1.0],
      genou: [0.42, 0.52],
      pied: [0.4, 0],
      gros: [0.17, 0.058, 0.045],
      patte: 0.12,
    },
    arriere: {
      x: 0.13,
      hanche: [-0.5, 1.06],
      genou: [-0.68, 0.5],
      pied: [-0.58, 0],
      gros: [0.21, 0.058, 0.045],
      cuisse: 0.1,
      patte: 0.12,
    },
  };
}

/** One antler: a beam that sweeps out and up, and three tines. */
function ramure(): Solide[] {
  // Thins by 0.005 a point and ends at 0: a beam of four points gets 0.034, 0.029, 0.024, 0.
  const branche = (...p: Vec[]) =>
    tuyau(
      p,
      p.map((_, i) => (i === p.length - 1 ? 0 : 0.034 - 0.005 * i)),
      5,
    );
  // The last two tines start beside the beam's second and third points, so they must move with it
  // if the beam changes.
  return [
    branche([0.05, 1.7, 0.74], [0.17, 1.92, 0.62], [0.33, 2.12, 0.56], [0.3, 2.42, 0.62]),
    branche([0.08, 1.76, 0.72], [0.12, 1.86, 0.9], [0.13, 2.0, 0.98]),
    branche([0.18, 1.93, 0.62], [0.26, 2.02, 0.8], [0.26, 2.18, 0.86]),
    branche([0.32, 2.12, 0.56], [0.46, 2.24, 0.54], [0.5, 2.38, 0.56]),
  ];
}

export const cerf = (): Modele =>
  bete({
    ...cervide(1.15),
    bois: ramure(),
    hauteur: 2.1,
    // The pale rump is the tail and those body faces behind the middle that look backward.
    robe: (partie, n, [, , z]) => {
      if (partie === 'traits' || partie === 'pieds') return 'fer';
      if (partie === 'bois') return 'creme';
      if (partie === 'cou') return 'bois-sombre';
      if (partie === 'queue' || (partie === 'corps' && n[2] < -0.5 && z < 0)) return 'creme';
      return 'fauve';
    },
    allures: [repos('Idle'), marche(2.24, 0.6, 0.16), galop(7, 0.42)],
  });

export const biche = (): Modele =>
  bete({
    ...cervide(0.92),
    hauteur: 1.5,
    // The limit of -0.35, where the stag has -0.5, lets more faces count as rump, so the pale
    // patch is larger.
    robe: (partie, n, [, , z]) => {
      if (partie === 'traits' || partie === 'pieds') return 'fer';
      if (partie === 'queue' || (partie === 'corps' && n[2] < -0.35 && z < 0)) return 'creme';
      return partie === 'cou' && n[2] > 0.45 ? 'creme' : 'fauve';
    },
    allures: [repos('Idle'), marche(2.88, 0.6, 0.13), galop(9, 0.42)],
  });

/**
 * Both of its moving gaits are gallops; the slower is named Walk, so that whoever asks for that
 * clip gets a hop. leve stands after the spread because it has to replace the 0.16 that galop()
 * sets, too high a lift for such short legs.
 */
export const lapin = (): Modele =>
  bete({
    corps: [
      [-0.27, 0.2, 0.05, 0.06],
      [-0.21, 0.22, 0.125, 0.13],
      [-0.09, 0.245, 0.14, 0.15],
      [0.03, 0.235, 0.12, 0.125],
      [0.14, 0.22, 0.1, 0.11],
      [0.2, 0.23, 0.06, 0.07],
    ],
    taille: 3,
    cou: [
      [0.12, 0.27, 0.075, 0.08],
      [0.2, 0.35, 0.075, 0.07],
    ],
    tete: [
      [0.14, 0.39, 0.05, 0.05],
      [0.2, 0.4, 0.088, 0.085],
      [0.29, 0.385, 0.07, 0.068],
      [0.35, 0.365, 0.035, 0.035],
    ],
    queue: [
      [-0.25, 0.25, 0.03, 0.03],
      [-0.3, 0.28, 0.055, 0.055],
      [-0.34, 0.31, 0, 0],
    ],
    oreille: [
      [
        [0.035, 0.455, 0.19],
        [0.026, 0.02],
      ],
      [
        [0.06, 0.57, 0.165],
        [0.042, 0.022],
      ],
      [[0.07, 0.71, 0.13], 0],
    ],
    oeil: [0.072, 0.415, 0.285],
    avant: {
      x: 0.06,
      hanche: [0.12, 0.21],
      genou: [0.135, 0.11],
      pied: [0.125, 0],
      gros: [0.05, 0.03, 0.026],
      patte: 0.07,
    },
    arriere: {
      x: 0.085,
      hanche: [-0.13, 0.2],
      genou: [-0.23, 0.1],
      pied: [-0.12, 0],
      gros: [0.09, 0.04, 0.032],
      cuisse: 0.05,
      patte: 0.1,
    },
    hauteur: 0.7,
    robe: (partie) => (partie === 'traits' ? 'fer' : 'blanc'),
    allures: [
      repos('Idle'),
      { ...galop(2.56, 0.35, { bond: 0.035, dos: 0.12, assise: 0.05, nom: 'Walk' }), leve: 0.06 },
      { ...galop(8, 0.3, { bond: 0.045, dos: 0.16, assise: 0.065 }), leve: 0.08 },
    ],
  });

/** Gliding, its finger feathers spread. */
export function aigle(): Modele {
  // Wing and feathers share one cote, along the body, so that their flat sections lie alike where
  // they meet.
  const plume = (chemin: Vec[], grosseurs: Grosseur[]) =>
    tuyau(chemin, grosseurs, 4, { cote: [0, 0, 1] });
  const corps = tuyau(
    [
      [0, 0.2, -0.95],
      [0, 0.21, -0.4],
      [0, 0.2, 0.35],
      [0, 0.24, 0.75],
    ],
    [0.12, 0.27, 0.25, 0.15],
    6,
  );
  // Starts at z 0.68, before the body ends at 0.75; beak and tail overlap their neighbours
  // likewise, so no gap shows.
  const tete = tuyau(
    [
      [0, 0.24, 0.68],
      [0, 0.28, 0.88],
      [0, 0.25, 1.1],
    ],
    [0.15, 0.17, 0.1],
    6,
  );
  const bec = tuyau(
    [
      [0, 0.25, 1.05],
      [0, 0.22, 1.26],
      [0, 0.11, 1.33],
    ],
    [[0.07, 0.09], [0.05, 0.06], 0],
    4,
  );
  // Opens like a fan, from 0.14 at the root to 0.55 at the end.
  const queue = tuyau(
    [
      [0, 0.2, -0.8],
      [0, 0.17, -1.7],
    ],
    [
      [0.14, 0.05],
      [0.55, 0.035],
    ],
    4,
  );
  const aile = plume(
    [
      [0.05, 0.22, 0.05],
      [1.05, 0.48, 0.22],
      [2.1, 0.46, 0.02],
    ],
    [
      [0.66, 0.09],
      [0.62, 0.07],
      [0.42, 0.05],
    ],
  );
  // Four feathers rooted at x 1.9, inside the wing that ends at 2.1. Their tips lie at 3, 2.88,
  // 2.76 and 2.49, each lower than the one before; z * 2.1 spreads roots 0.52 apart to tips about
  // 1.09 apart.
  const doigts = [0.26, 0.1, -0.08, -0.26].map((z, i) =>
    plume(
      [
        [1.9, 0.46, z + 0.02],
        [3 - 0.12 * i - (i === 3 ? 0.15 : 0), 0.62 - 0.05 * i, z * 2.1 - 0.22],
      ],
      [
        [0.12, 0.04],
        [0.05, 0.025],
      ],
    ),
  );
  // One side only, fingers included, so that its mirror image gives the other wing whole.
  const ailes = joint(aile, ...doigts);
  // A single node without gaits: the bird holds its pose, and nothing in this model moves its
  // wings.
  return {
    noeuds: [
      {
        nom: 'corps',
        pieces: [
          { matiere: 'bois-sombre', solide: joint(corps, ailes, miroir(ailes)) },
          { matiere: 'creme', solide: joint(tete, queue) },
          { matiere: 'sable', solide: bec },
        ],
      },
    ],
  };
}
