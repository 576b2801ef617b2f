// The four villages at the foot. Each is known by its lights from afar: Zuvuriz a street that one rides
// into, Davoriz huddled among firs, Vodar two terraces between boulders, Vodivi a long balcony. They
// stand on the valley floor beyond the finish: on the last slope every hump of the pistes hides them.
import { POST_AXES } from '../../terrain/formes/versants';
import { devant, type Feuille, type Objet, pres, seme, versLeCentre } from './feuille';
import { allee } from './sommet';

/**
 * Metres down a village's axis and across it, toward +x on the first two slopes and +z on the others;
 * then how far a house turns away from looking at the summit, in radians.
 */
type Place = readonly [aval: number, travers: number, tourne?: number];

const rangee = (aval: number, ...travers: number[]): Place[] => travers.map((b) => [aval, b]);

interface Village {
  /** Of the sign that names it. */
  panneau: string;
  chalets: Place[];
  lampes: Place[];
  bancs: Place[];
  tables: Place[];
  /** Firs around the houses, and where: from and to down the axis, from and to across it. */
  sapins: number;
  bois: [a0: number, a1: number, b0: number, b1: number][];
}

/** Along the last metres of a descent. */
const LAMPES = [2400, 2440].flatMap((a) => rangee(a, -27, 27));

const VILLAGES: Village[] = [
  {
    panneau: 'Hurigy',
    chalets: [
      ...[2444, 2485].flatMap((a) => rangee(a, -37, 37)),
      // Doors on the street.
      ...[2530, 2556, 2582, 2608].flatMap((a): Place[] => [
        [a, -22, -0.7],
        [a + 5, 22, 0.7],
      ]),
      [2640, -9, -0.2],
      [2643, 13, 0.2],
    ],
    lampes: [
      ...LAMPES,
      ...[2466, 2507, 2543, 2570, 2597].map((a, i): Place => [a, i % 2 ? 11 : -11]),
    ],
    bancs: [2468, 2474, 2480, 2486].flatMap((a) => rangee(a, -24)).concat(rangee(2425, -30, 30)),
    tables: rangee(2433, 30),
    sapins: 150,
    bois: [
      [2515, 2655, -76, -38],
      [2515, 2655, 38, 76],
      [2660, 2692, -76, 76],
    ],
  },
  {
    panneau: 'Davoriz',
    chalets: [
      ...rangee(2433, 64, 84),
      [2534, 52, 0.3],
      [2536, 74, -0.2],
      [2531, 97, -0.5],
      [2553, 40, 0.5],
      [2555, 62, 0.1],
      [2557, 84, -0.3],
      [2552, 108, -0.6],
      [2575, 52, 0.4],
      [2577, 74, 0],
      [2574, 97, -0.4],
      [2596, 64, 0.2],
      [2598, 86, -0.2],
    ],
    lampes: [...LAMPES, [2544, 63], [2565, 73], [2544, 86], [2586, 75], [2421, 74]],
    bancs: rangee(2420, 60, 88),
    tables: rangee(2420, 79),
    sapins: 190,
    bois: [
      [2520, 2625, 2, 34],
      [2520, 2625, 116, 152],
      [2608, 2660, 10, 145],
      [2444, 2470, 50, 100],
    ],
  },
  {
    panneau: 'flace',
    chalets: [
      ...rangee(2471, 118, 138),
      ...rangee(2534, 46, 67, 88, 109, 130, 151),
      ...rangee(2582, 36, 57, 78, 99, 120, 141),
    ],
    lampes: [...LAMPES, ...rangee(2520, 57, 99, 141), ...rangee(2568, 68, 110)],
    bancs: rangee(2521, 78, 120),
    tables: rangee(2455, 128),
    sapins: 140,
    bois: [
      [2594, 2645, 10, 170],
      [2525, 2600, 158, 195],
      [2482, 2496, 105, 150],
    ],
  },
  {
    panneau: 'Davaye',
    chalets: [-222, -190, -158, -126, -94, -62, 40, 72, 104, 136, 168, 200].map(
      (b): Place => [2552 + Math.abs(b) / 16, b],
    ),
    lampes: [...LAMPES, ...rangee(2550, -174, -110, 56, 120, 184)],
    bancs: [-206, -142, -78, 88, 152].flatMap((b) => rangee(2545, b)).concat(rangee(2425, -30, 30)),
    tables: rangee(2546, -170, -106, 60, 124, 188),
    sapins: 160,
    bois: [[2572, 2630, -245, 225]],
  },
];

/** Metres from the summit. */
function auVillage(versant: number, [aval, travers]: Place): { x: number; z: number } {
  const dx = Math.round(Math.cos(POST_AXES[versant]));
  const dz = Math.round(Math.sin(POST_AXES[versant]));
  return { x: dx ? dx * aval : travers, z: dz ? dz * aval : travers };
}

function village(feuille: Feuille, versant: number): void {
  const { panneau, ...v } = VILLAGES[versant];
  // Across the axis is to the right of some slopes and to the left of others.
  const sens = versant === 0 || versant === 2 ? 1 : -1;
  const la = (t: string, place: Place, reste: Partial<Objet> = {}): Objet => {
    const { x, z } = auVillage(versant, place);
    return { t, x, z, r: versLeCentre(x, z) + sens * (place[2] ?? 0), ...reste };
  };
  // Those beyond the finish are seen from afar only: they are as large as the arrival's own chalet.
  const maisons = v.chalets.map((place, i) =>
    la(
      `glb:Chalets/Chalet-0${1 + ((i + versant) % 3)}.glb`,
      place,
      place[0] > 2500 ? { s: 1.35, k: 0.7 } : { k: 0.5 },
    ),
  );
  feuille.pose(
    ...maisons,
    ...v.lampes.map((p) => la('streetlamp2', p)),
    ...v.bancs.map((p) => la('glb:Banc-02.glb', p, { s: 1.2 })),
    ...v.tables.map((p) => la('glb:rpgpp_lt_table_01.glb', p)),
    ...[-26, 26].map((b) => la('glb:Drapeau-plume.glb', [2462.5, b])),
    la(`glb:Direction-${panneau}.glb`, [2378, 32]),
    ...maisons.flatMap((maison, i) => (i % 2 ? allee(maison, 1) : [])),
    ...maisons
      .filter((_, i) => i % 4 === 1)
      .map((maison) => ({
        t: 'glb:rpgpp_lt_hanger_wood_02.glb',
        ...pres(maison, 3, devant(maison, 0.9)),
        r: maison.r,
      })),
    // Whoever misses the way meets a net, not a wall.
    ...maisons
      .filter(({ x, z }) => Math.hypot(x, z) < 2490)
      .flatMap((maison) =>
        [-3.04, 0, 3.04].map((cote) => ({ t: 'filet', ...pres(maison, cote, 16), r: maison.r })),
      ),
  );
  PROPRE[versant](feuille, la, maisons);
  // Something dark behind the windows.
  seme(feuille, v.sapins, 40 + versant, (alea) => {
    const [a0, a1, b0, b1] = v.bois[Math.floor(alea() * v.bois.length)];
    const place: Place = [a0 + (a1 - a0) * alea(), b0 + (b1 - b0) * alea()];
    return la('tree', place, { s: 1.2 + 0.9 * alea(), r: 6.28 * alea() });
  });
}

type Pose = (t: string, place: Place, reste?: Partial<Objet>) => Objet;

/** What only one of them has. */
const PROPRE: ((feuille: Feuille, la: Pose, maisons: Objet[]) => void)[] = [
  (feuille, la) => {
    for (const a of [2395, 2418, 2441]) {
      feuille.pose(...[-20, 20].map((b) => la('glb:Drapeau-plume.glb', [a, b])));
    }
    feuille.pose(la('glb:luge-v2.glb', [2432, 32], { s: 1.3, r: 0.7 }));
  },
  (feuille, _la, maisons) => {
    for (const [i, maison] of maisons.entries()) {
      if (i > 7) break;
      const t = `glb:Tas-de-bois-0${1 + (i % 2)}.glb`;
      feuille.pose({ t, ...pres(maison, 3.2, -devant(maison, 1.2)), r: maison.r });
    }
    seme(feuille, 6, 61, (alea) => {
      const maison = maisons[Math.floor(alea() * maisons.length)];
      const place = pres(maison, (alea() - 0.5) * 24, devant(maison, 3 + 6 * alea()));
      return { t: 'glb:rpgpp_lt_bird_house_01.glb', ...place, r: 6.28 * alea() };
    });
  },
  (feuille, la) => {
    // Walls under the upper terrace.
    feuille.pose(
      ...rangee(2558, 42, 55, 78, 91, 120, 133).map((p) => la('glb:Rochers/rochers-mur-01.glb', p)),
    );
    seme(feuille, 10, 62, (alea) => {
      const t = `glb:Rochers/rock-stylized-0${2 + Math.floor(4 * alea())}.glb`;
      return la(t, [2500 + 100 * alea(), 24 + 150 * alea()], { r: 6.28 * alea() });
    });
    feuille.pose(...rangee(2510, 44, 88, 128, 165).map((p) => la('lucioles', p)));
  },
  (feuille, la) => {
    feuille.pose(la('glb:luge-v2.glb', [2544, -94], { s: 1.3, r: 2.2 }));
  },
];

export function villages(feuille: Feuille): void {
  for (const versant of POST_AXES.keys()) village(feuille, versant);
}
