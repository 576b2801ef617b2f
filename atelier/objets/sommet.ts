// The summit, where every game begins: whichever way the sled looks, it sees the fire or lit windows,
// somebody beside them, and dark firs on both sides of the way down.
import { POST_AXES } from '../../terrain/formes/versants';
import { chalet, devant, type Feuille, type Objet, pres, seme, versLeCentre } from './feuille';

/** The first one opens on the fire. */
const CHALETS = [
  chalet(1, -13, 13.2, 2.26),
  chalet(2, 25, 27),
  chalet(3, 24, -25),
  chalet(2, -25, -24),
  chalet(3, -39, 28),
];

/** Signs: the arrow points down toward the axis, and the board can be read from the middle. */
const PANNEAUX: [nom: string, x: number, z: number, versant: number][] = [
  ['Hurigy', 7, 30, 0],
  ['Davoriz', -7, -30, 1],
  ['flace', -30, 7, 2],
  ['Davaye', 30, -7, 3],
];

/** Planks from a door outward. */
export function allee(maison: Objet, planches: number): Objet[] {
  return Array.from({ length: planches }, (_, k) => ({
    t: `glb:rpgpp_lt_wood_path_01${'ab'[k % 2]}.glb`,
    ...pres(maison, 0, devant(maison, 3.2 + 5.3 * k)),
    r: (maison.r ?? 0) - Math.PI / 2,
  }));
}

export function sommet(feuille: Feuille): void {
  const lampes = Array.from({ length: 8 }, (_, k): Objet => {
    const a = ((22.5 + 45 * k) * Math.PI) / 180;
    return { t: 'streetlamp2', x: 20 * Math.cos(a), z: 20 * Math.sin(a) };
  });
  const [veilleur, ...autres] = CHALETS;
  feuille.pose(
    { t: 'campfire', x: -4.8, z: 6.45 },
    ...CHALETS,
    ...lampes,
    // She sits on the end of her table, he by the fire, where three of the four starts see him.
    { t: 'glb:rpgpp_lt_table_01.glb', x: -5.12, z: -8.1, r: -0.771 },
    { t: 'mavine', x: -4.65, z: -7.65, s: 1.563, r: 0.8 },
    { t: 'glb:Banc-02.glb', x: -2.5, z: 7.5, s: 1.2, r: -1.99 },
    { t: 'rudo', x: -2.5, z: 7.5, s: 1.563, r: -1.99 },
    ...PANNEAUX.map(([nom, x, z, versant]) => ({
      t: `glb:Direction-${nom}.glb`,
      x,
      z,
      r: -POST_AXES[versant] - Math.PI / 4,
    })),
    { t: 'glb:Statue-cerf.glb', x: 11, z: 34, r: versLeCentre(11, 34) },
    { t: 'glb:manche-a-air.glb', x: 43, z: -12 },
    { t: 'glb:Niche.glb', x: -16.5, z: 5.5, r: 1.9 },
    ...autres.flatMap((maison) => allee(maison, 2)),
    { t: 'glb:Tas-de-bois-01.glb', ...pres(veilleur, 6.2, -1), r: veilleur.r! + Math.PI / 2 },
    { t: 'glb:Tas-de-bois-02.glb', ...pres(autres[3], -7.4, 0), r: autres[3].r! + Math.PI / 2 },
    { t: 'glb:luge-v2.glb', ...pres(veilleur, 2.6, 6.6), s: 1.3, r: 0.4 },
    { t: 'glb:luge-v2.glb', ...pres(autres[0], -3.4, 7), s: 1.3, r: 1.9 },
    ...autres.map((maison) => ({
      t: 'glb:rpgpp_lt_hanger_wood_02.glb',
      ...pres(maison, 3, devant(maison, 0.9)),
      r: maison.r,
    })),
  );
  // Firs behind the houses and beside them: the ways down stay open.
  seme(feuille, 80, 11, (alea) => {
    const a = (Math.floor(alea() * 4) + 0.5 + (alea() - 0.5) * 0.66) * (Math.PI / 2);
    const R = 27 + 38 * alea();
    return {
      t: 'tree',
      x: R * Math.cos(a),
      z: R * Math.sin(a),
      s: 1.1 + 0.9 * alea(),
      r: 6.28 * alea(),
    };
  });
}
