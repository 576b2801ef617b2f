// Landmarks to steer by: arches, lit houses on the slopes, towers, great firs, signs at the branches.
import { POST_AXES } from '../../terrain/formes/versants';
import { batis, CHAPELLE, HAMEAU, lisPoints, OBSERVATOIRE, REFUGES } from '../lieux';
import { chalet, type Feuille, long, type Objet, pres, seme, versLeCentre } from './feuille';
import { allee } from './sommet';

/** Distance of each slope's start arch from the summit, in metres and in the order of the slopes. */
const ARCHES = [180, 200, 190, 170];

/** 250 m from cleared piste ground, 400 m apart. */
const TOURS = '-1880,1229 -1699,-1473 1265,1853 1962,1085 -1112,1953 1962,-1094';
const GRANDS_SAPINS = '450,-1300 458,-1312 446,-1316';

/** Signs beside a piste: name of the sign, of the piste, metres down it, metres beside its axis. */
const BRANCHES: [panneau: string, piste: string, s: number, o: number][] = [
  ['Davaye', 'La Chapelle', 30, 13],
  ['Davoriz', 'La Barre aux Aigles', 75, 15],
  ['Davoriz', 'Le Pas de l’Ours', 30, 13],
  ['Davoriz', 'Le pumptrack', 5, 14],
];

/** Riders pass an arch along its +x, between two lamps. */
function arche(versant: number): Objet[] {
  const [dx, dz] = [Math.cos(POST_AXES[versant]), Math.sin(POST_AXES[versant])];
  const [x, z] = [dx * ARCHES[versant], dz * ARCHES[versant]];
  return [
    { t: 'glb:arche-depart.glb', x, z, s: 79.5, r: -POST_AXES[versant] },
    ...[-14, 14].map((o) => ({ t: 'streetlamp2', x: x - dz * o, z: z + dx * o })),
  ];
}

function hameau(): Objet[] {
  const maisons = lisPoints(HAMEAU).map(([x, z], i) => chalet(1 + (i % 3), x, z));
  return [
    ...maisons,
    ...[0, 2, 3, 5].flatMap((i) => [
      { t: 'streetlamp2', ...pres(maisons[i], -7, 8) },
      { t: 'glb:Tas-de-bois-01.glb', ...pres(maisons[i], 7.4, 0), r: maisons[i].r! + Math.PI / 2 },
    ]),
    ...[1, 4].map((i) => ({
      t: 'glb:Banc-02.glb',
      ...pres(maisons[i], -3, 6.8),
      s: 1.2,
      r: maisons[i].r,
    })),
  ];
}

/** A lit house where a piste ends far from any village. */
function refuge([x, z]: [number, number], i: number): Objet[] {
  const maison = chalet(1 + i, x, z);
  const { r } = maison;
  return [
    maison,
    ...allee(maison, 1),
    { t: 'streetlamp2', ...pres(maison, -6, 9) },
    { t: 'glb:Banc-02.glb', ...pres(maison, 3.4, 7), s: 1.2, r },
    { t: 'glb:rpgpp_lt_table_01.glb', ...pres(maison, 3.4, 9), r },
    { t: 'glb:Tas-de-bois-02.glb', ...pres(maison, 7.4, -1), r: r! + Math.PI / 2 },
  ];
}

function batiment(modele: string, place: string, r?: number): Objet[] {
  const [[x, z]] = lisPoints(place);
  const o: Objet = { t: `glb:${modele}-building.glb`, x, z, r: r ?? versLeCentre(x, z), k: 0.4 };
  return [o, { t: 'streetlamp2', ...pres(o, 4, 8) }];
}

export function reperes(feuille: Feuille): void {
  feuille.pose(
    ...[...POST_AXES.keys()].flatMap(arche),
    ...hameau(),
    ...lisPoints(REFUGES).flatMap(refuge),
    { t: 'glb:skateboard.glb', ...pres(chalet(1, ...lisPoints(REFUGES)[0]), -3, 6.6), r: 0.9 },
    ...batiment('Chapelle', CHAPELLE),
    ...batiment('Observatoire', OBSERVATOIRE, -0.8),
    ...lisPoints(TOURS).map(([x, z]) => ({
      t: 'glb:tour.glb',
      x,
      z,
      r: versLeCentre(x, z),
      k: feuille.creux(x, z, 2.7),
    })),
    ...lisPoints(GRANDS_SAPINS).map(([x, z], i) => ({ t: 'tree', x, z, s: 2.2, r: 2 * i })),
  );
  // A wood beside each of these, on the side away from the summit, shows their windows.
  for (const [i, [x, z]] of batis().entries()) {
    const vers = Math.atan2(z, x);
    seme(feuille, 9, 20 + i, (alea) => {
      const a = vers + 2.6 * (alea() - 0.5);
      const R = 13 + 20 * alea();
      const place = { x: x + R * Math.cos(a), z: z + R * Math.sin(a) };
      return { t: 'tree', ...place, s: 1.1 + 0.8 * alea(), r: 6.28 * alea() };
    });
  }
  for (const [panneau, piste, s, o] of BRANCHES) {
    const p = feuille.at(piste, s, o);
    const lampe = feuille.at(piste, s + 4, o + 2 * Math.sign(o));
    feuille.pose(
      { t: `glb:Direction-${panneau}.glb`, x: p.x, z: p.z, r: long(p) },
      { t: 'streetlamp2', x: lampe.x, z: lampe.z },
    );
  }
}
