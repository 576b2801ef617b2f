// The 26 places where an avalanche may start. A row is only valid for the ground on which it was
// found: after a change of the relief `npm run atelier -- couloirs` searches again and prints the rows
// to write here. Its index is the corridor's name.

/** Break line of a slab and the flow that was measured below it. */
export interface Couloir {
  /** Name of the 250 m square of the map. */
  rep: string;
  u: number;
  v: number;
  /** Width of the slab across the slope, in metres. */
  larg: number;
  /** Length and drop of the flow in metres, slope at the break in degrees. */
  lg: number;
  den: number;
  pente: number;
  /** Metres to the nearest descent axis, along the circle around the summit. */
  axe: number;
  /** Seed of every draw, so that the same crossing brings down the same snow. */
  graine: number;
  /** Armed: it has a fragile slab, and riders can release it. */
  on: boolean;
  /** Races that cross the slab. */
  courses: readonly string[];
  /** Place of the warning sign, in metres from the summit, when it isn't the usual one. */
  panneau?: { x: number; z: number };
}

type Rang = [
  rep: string,
  u: number,
  v: number,
  larg: number,
  lg: number,
  den: number,
  pente: number,
  axe: number,
  graine: number,
  ...courses: string[],
];

const RANGS: Rang[] = [
  ['Q10', 0.81465, 0.49277, 50, 285, 123, 47, 36, 0],
  ['J9', 0.47468, 0.44213, 26, 199, 83, 39, 130, 3],
  ['E11', 0.20344, 0.51266, 29, 176, 72, 39, 63, 5],
  ['K4', 0.50542, 0.17812, 22, 163, 66, 45, 27, 8],
  ['K7', 0.50362, 0.33544, 26, 131, 53, 44, 18, 9],
  ['J3', 0.49277, 0.13653, 87, 127, 58, 50, 36, 10],
  ['B10', 0.09132, 0.4783, 53, 113, 49, 43, 109, 13],
  ['O7', 0.712, 0.346, 42, 86, 35, 36, 823, 3138287736, 'MACBA'],
  ['O6', 0.744, 0.264, 42, 165, 81, 53, 1305, 2395084992, 'MACBA'],
  ['P5', 0.76, 0.248, 42, 98, 53, 57, 1394, 1580560960, 'MACBA'],
  ['P5', 0.768, 0.228, 42, 225, 121, 44, 1485, 297250032, 'MACBA'],
  ['J17', 0.498, 0.806, 42, 142, 58, 37, 10, 1166133056],
  ['L16', 0.554, 0.76, 42, 211, 81, 35, 272, 3440500456],
  ['D11', 0.196, 0.534, 42, 168, 70, 37, 170, 2579144248],
  ['L15', 0.574, 0.748, 42, 123, 48, 47, 375, 4048006536],
  ['G9', 0.318, 0.438, 42, 112, 45, 37, 316, 2268775344],
  ['L15', 0.59, 0.736, 42, 135, 59, 52, 460, 450660632],
  ['N12', 0.692, 0.552, 42, 245, 110, 37, 263, 1512808304],
  ['G12', 0.32, 0.568, 42, 177, 72, 38, 348, 2691737376],
  ['N15', 0.66, 0.72, 42, 136, 65, 39, 855, 2974369360],
  ['K3', 0.514, 0.136, 42, 119, 51, 38, 70, 2585751112],
  ['E12', 0.24, 0.578, 42, 113, 47, 36, 396, 3582670328],
  ['Q9', 0.826, 0.414, 42, 96, 46, 35, 435, 3778487872],
  ['N15', 0.682, 0.716, 42, 191, 95, 36, 989, 1372737944],
  ['I9', 0.432, 0.402, 42, 87, 39, 36, 362, 3327117880],
  ['C9', 0.128, 0.41, 42, 113, 55, 37, 454, 2906608344],
];

export const COULOIRS: Couloir[] = RANGS.map(
  ([rep, u, v, larg, lg, den, pente, axe, graine, ...courses]) => ({
    rep,
    u,
    v,
    larg,
    lg,
    den,
    pente,
    axe,
    graine,
    on: true,
    courses,
  }),
);
