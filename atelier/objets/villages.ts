// The four villages at the foot. Each is known by its lights from afar: Zuvuriz a street that one rides
// into, Davoriz huddled among firs, Vodar two terraces between boulders, Vodivi a balcony of hamlets. They
// stand on the valley floor well beyond the finish, where it rises again: on the last slope, and close
// behind it, the humps of the pistes hide them.
import { lerpv } from '../../commun/calcul';
import { POST_AXES } from '../../terrain/formes/versants';
import { devant, type Feuille, type Objet, pres, seme, versLeCentre } from './feuille';
import { allee } from './sommet';

/**
 * Metres down a village's axis and across it, toward +x on the first two slopes and +z on the others;
 * then how far a house turns away from looking at the summit, in radians, and its size.
 */
type Place = readonly [aval: number, travers: number, tourne?: number, taille?: number];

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
      ...[2596, 2627, 2658, 2689].flatMap((a): Place[] => [
        [a, -25, -0.7],
        [a + 5, 25, 0.7],
      ]),
      [2724, -12, -0.2],
      [2727, 14, 0.2],
    ],
    lampes: [
      ...LAMPES,
      ...[2520, 2566, 2612, 2643, 2674].map((a, i): Place => [a, i % 2 ? 12 : -12]),
    ],
    bancs: [2468, 2474, 2480, 2486].flatMap((a) => rangee(a, -24)).concat(rangee(2425, -30, 30)),
    tables: rangee(2433, 30),
    sapins: 190,
    bois: [
      [2582, 2735, -78, -42],
      [2582, 2735, 42, 78],
      [2742, 2770, -78, 78],
    ],
  },
  {
    panneau: 'Davoriz',
    chalets: [
      ...rangee(2433, 64, 84),
      [2624, 40, 0.3],
      [2626, 66, -0.2],
      [2621, 93, -0.5],
      [2648, 26, 0.5],
      [2650, 52, 0.1],
      [2652, 78, -0.3],
      [2647, 106, -0.6],
      [2675, 40, 0.4],
      [2677, 66, 0],
      [2674, 93, -0.4],
      [2701, 54, 0.2],
      [2703, 80, -0.2],
    ],
    lampes: [...LAMPES, [2637, 52], [2663, 65], [2637, 80], [2689, 67], [2421, 74]],
    bancs: rangee(2420, 60, 88),
    tables: rangee(2420, 79),
    sapins: 230,
    bois: [
      [2600, 2725, -18, 14],
      [2600, 2725, 118, 150],
      [2714, 2750, 0, 140],
      [2608, 2712, 14, 118],
      [2444, 2470, 50, 100],
    ],
  },
  {
    panneau: 'flace',
    chalets: [
      ...rangee(2471, 118, 138),
      [2586, 30, 0.35, 1.5],
      [2595, 55, -0.1, 1.75],
      [2583, 79, -0.45, 1.4],
      [2592, 113, 0.3, 1.8],
      [2581, 138, -0.15, 1.45],
      [2594, 162, -0.5, 1.6],
      [2642, 42, 0.2, 1.65],
      [2650, 68, -0.25, 1.4],
      [2637, 93, 0.45, 1.8],
      [2649, 119, 0.1, 1.5],
      [2640, 144, -0.3, 1.7],
      [2655, 168, -0.45, 1.35],
    ],
    lampes: [...LAMPES, ...rangee(2574, 53, 103, 153), ...rangee(2626, 66, 116)],
    bancs: rangee(2566, 78, 128),
    tables: rangee(2455, 128),
    sapins: 180,
    bois: [
      [2656, 2690, 0, 185],
      [2582, 2660, 180, 212],
      [2482, 2496, 105, 150],
    ],
  },
  {
    panneau: 'Davaye',
    chalets: [
      [2664, -207, 0.45, 1.5],
      [2650, -184, 0.15, 1.75],
      [2667, -158, -0.3, 1.4],
      [2648, -112, 0.4, 1.4],
      [2662, -89, 0.1, 1.8],
      [2645, -64, -0.35, 1.55],
      [2640, -22, 0.25, 1.45],
      [2655, 3, -0.1, 1.8],
      [2641, 29, -0.45, 1.5],
      [2662, 76, 0.4, 1.7],
      [2647, 100, 0.1, 1.4],
      [2660, 124, -0.3, 1.65],
      [2666, 172, 0.2, 1.8],
      [2652, 198, -0.4, 1.45],
    ],
    lampes: [...LAMPES, ...rangee(2628, -171, -88, 3, 88), [2634, 185]],
    bancs: [-160, -76, 16, 112].flatMap((b) => rangee(2626, b)).concat(rangee(2425, -30, 30)),
    tables: rangee(2629, -180, -97, -8, 97),
    sapins: 230,
    bois: [[2676, 2712, -255, 240]],
  },
];

/** Those beyond the finish are seen from afar only: they are larger than life. */
const auLoin = (s = 1.6) => ({ s, k: s / 2 });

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
  const maisons = v.chalets.map((place, i) =>
    la(
      `glb:Chalets/Chalet-0${1 + ((i + versant) % 3)}.glb`,
      place,
      place[0] > 2500 ? auLoin(place[3]) : { k: 0.5 },
    ),
  );
  feuille.pose(
    ...maisons,
    ...v.lampes.map((p) => la('streetlamp2', p)),
    ...v.bancs.map((p) => la('glb:Banc-02.glb', p, { s: 1.2 })),
    ...v.tables.map((p) => la('glb:rpgpp_lt_table_01.glb', p)),
    ...[-26, 26].map((b) => la('glb:Drapeau-plume-village.glb', [2462.5, b])),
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
    const place: Place = [lerpv(a0, a1, alea()), lerpv(b0, b1, alea())];
    return la('tree', place, { s: 1.6 + 1.2 * alea(), r: 6.28 * alea() });
  });
}

type Pose = (t: string, place: Place, reste?: Partial<Objet>) => Objet;

/** What only one of them has. */
const PROPRE: ((feuille: Feuille, la: Pose, maisons: Objet[]) => void)[] = [
  (feuille, la) => {
    for (const a of [2395, 2418, 2441]) {
      feuille.pose(...[-20, 20].map((b) => la('glb:Drapeau-plume-village.glb', [a, b])));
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
      ...rangee(2616, 41, 54, 78, 91, 128, 141).map((p) => la('glb:Rochers/rochers-mur-01.glb', p)),
    );
    seme(feuille, 10, 62, (alea) => {
      const t = `glb:Rochers/rock-stylized-0${2 + Math.floor(4 * alea())}.glb`;
      return la(t, [2550 + 90 * alea(), 20 + 160 * alea()], { r: 6.28 * alea() });
    });
    feuille.pose(...rangee(2562, 44, 88, 128, 165).map((p) => la('lucioles', p)));
  },
  (feuille, la) => {
    feuille.pose(la('glb:luge-v2.glb', [2636, -92], { s: 1.3, r: 2.2 }));
  },
];

export function villages(feuille: Feuille): void {
  for (const versant of POST_AXES.keys()) village(feuille, versant);
}
