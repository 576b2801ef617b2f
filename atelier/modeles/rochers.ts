// Rocks: one broken corner, one flat top under thick snow, wider than high. Stone is dark at night;
// it is read by its snow and its edges.
import { bruit, tirage } from '../images/bruit';
import type { Modele, Noeud } from './ecriture';
import {
  ajuste,
  anneau,
  coussinNeige,
  deplace,
  partage,
  peau,
  type Solide,
  triangles,
  type Vec,
} from './formes';

type Taille = readonly [number, number, number];

interface Bloc {
  pierre: Solide;
  neige: Solide;
}

/** Boulder of `n` sides, widest a third up, with snow of thickness `epais` on its top. */
export function bloc(taille: Taille, epais: number, graine: number, n = 8): Bloc {
  const t = tirage(graine);
  const coin = Math.floor(t() * n);
  // Each side keeps its direction from foot to top: large faces, as if cut by a knife.
  const cotes = Array.from({ length: n }, (_, i) => ({
    angle: ((i + 0.55 * (t() - 0.5)) * 2 * Math.PI) / n,
    rayon: 0.8 + 0.28 * t(),
  }));
  const profil = [
    [0, 0.92],
    [0.34, 1],
    [0.78, 0.86],
    [1, 0.7],
  ];
  const anneaux = profil.map(([y, r], k) =>
    cotes.map(({ angle, rayon }, i): Vec => {
      // The broken corner: a long slope where the top and its shoulder should be.
      const casse = i === coin || i === (coin + 1) % n;
      const l = r * rayon * (casse ? [1.1, 1.1, 0.8, 0.5][k] : 1) * (0.97 + 0.06 * t());
      const haut = k === 1 || k === 2 ? y + 0.16 * (t() - 0.5) - (casse ? 0.1 : 0) : y;
      return [l * Math.cos(angle), haut, -l * Math.sin(angle)];
    }),
  );
  const [pierre] = ajuste(taille, peau(anneaux));
  const dessus = pierre.points.slice(-n);
  return { pierre, neige: coussinNeige(dessus, [0, 1, 0], epais, epais * 0.3) };
}

export function empile(blocs: Bloc[], matiere: string): Modele {
  const noeuds = blocs.flatMap(({ pierre, neige }, i): Noeud[] => [
    { nom: `bloc-0${i + 1}`, pieces: [{ matiere, solide: pierre }] },
    { nom: `neige-0${i + 1}`, pieces: [{ matiere: 'Snow-neige', solide: neige }] },
  ]);
  return { noeuds };
}

/** Boulder in the large units of the pack. */
export const rocher = (haut: number, graine: number): Modele =>
  empile([bloc([2 * haut, haut, 1.7 * haut], 0.11 * haut, graine)], 'RocksStylized_M');

export const pose = ({ pierre, neige }: Bloc, place: Vec): Bloc => ({
  pierre: deplace(pierre, place),
  neige: deplace(neige, place),
});

/** Wall of rock along X; it looks toward +Z. */
export function murRocheux(): Modele {
  const blocs = [
    pose(bloc([4.7, 4.7, 3.5], 0.4, 31, 6), [-3.3, 0, 0.1]),
    pose(bloc([4.9, 6, 3.8], 0.45, 32, 6), [-0.7, 0, 0]),
    pose(bloc([4.4, 5.2, 3.5], 0.4, 35, 6), [2.1, 0, -0.1]),
    pose(bloc([3.6, 3.7, 3.2], 0.4, 34, 6), [3.85, 0, 0.2]),
  ];
  return empile(blocs, 'M_Rocks_01');
}

/** Cluster in the lee of which snow lies deep. */
export function amas(): Modele {
  const blocs = [
    pose(bloc([1.9, 1.4, 1.6], 0.15, 41, 6), [-0.25, 0, -0.15]),
    pose(bloc([1.2, 0.85, 1.1], 0.12, 42, 6), [0.85, 0, 0.3]),
    pose(bloc([0.9, 0.55, 0.8], 0.1, 43, 6), [-0.75, 0, 0.75]),
  ];
  return empile(blocs, 'RocksStylized_M');
}

/** Boulder as large as a house, and what has broken off it. */
export const grandRocher = (): Modele =>
  empile(
    [
      pose(bloc([11, 10, 10], 0.6, 42, 7), [-0.8, 0, -0.3]),
      pose(bloc([6, 5.4, 5.6], 0.5, 45, 7), [3.6, 0, 1.8]),
    ],
    'RocksStylized_M',
  );

/** Height of a cliff that stays in the ground. */
const FALAISE_ENTERREE = 31.4;

/** Tooth of a cliff: several in a row are one, with ways between them. */
export function falaise(): Modele {
  const pied = FALAISE_ENTERREE - 4;
  const dents = [
    pose(bloc([5.8, 20, 5.4], 0.5, 36, 7), [-0.9, pied, -0.5]),
    pose(bloc([5, 15.6, 4.6], 0.45, 38, 6), [1.4, pied, 0.2]),
    pose(bloc([4.4, 10, 4], 0.4, 40, 6), [-0.6, pied, 1.7]),
  ];
  const racine = peau([0, pied + 1].map((y) => anneau(6, [0, y, 0], [3, 0, 0], [0, 0, -2.4])));
  const { noeuds } = empile(dents, 'M_Rocks_01');
  return {
    noeuds: [...noeuds, { nom: 'socle', pieces: [{ matiere: 'M_Rocks_01', solide: racine }] }],
  };
}

interface Front {
  haut: number;
  /** Height up to which the front is plain; its back, and how far its foot stands out at most. */
  coupe: number;
  fond: number;
  devant: number;
  /** Thickness of the snow on the crown, and the depth of its slope toward the edge. */
  neige: number;
  bord: number;
  graine: number;
}

/** Outlines from left to right of a face that looks toward +Z, 40 m wide, in ledges under a crown. */
function front({ haut, coupe, fond, devant, neige, bord, graine }: Front): Vec[][] {
  const t = tirage(graine);
  const places = Array.from({ length: 13 }, (_, i) => {
    const bout = i % 12 === 0;
    return -20 + (i + (bout ? 0 : 0.5 * (t() - 0.5))) * (40 / 12);
  });
  /** The front at its foot; buttresses stand out of it. */
  const pied = (x: number) => devant - 3.2 * bruit(x * 0.22, 1, graine + 1) ** 2;
  const recul = Math.min(...places.map((x) => devant - pied(x)));
  return places.map((x): Vec[] => {
    let z = pied(x) + recul;
    const profil: Vec[] = [
      [x, coupe, fond],
      [x, coupe, z],
    ];
    // Three ledges rise and fall along the wall, and end where it has none.
    [14.5, 9.5, 4.5].forEach((y, k) => {
      const h = haut - y + 4.5 * (bruit(x * 0.17, k, graine + 2) - 0.5);
      const large = Math.max(0.15, 3.4 * (bruit(x * 0.3, k, graine + 3) - 0.25));
      profil.push([x, h, z - 0.4], [x, h + 0.15 + 0.35 * large, z - 0.4 - large]);
      z -= 0.4 + large;
    });
    // The crown is level: it carries the sled.
    profil.push([x, haut, z - 0.4], [x, haut + neige, z - 0.4 - bord], [x, haut + neige, fond]);
    return profil;
  });
}

/** Parts a face of rock from the snow on it: what looks up more than `seuil`. */
function enneige(contours: Vec[][], seuil: number): Noeud[] {
  const massif = peau(contours);
  const [blanc, pierre] = partage({ ...massif, faces: triangles(massif) }, ([, y]) => y > seuil);
  return [
    { nom: 'bloc-01', pieces: [{ matiere: 'Pierre_taillee', solide: pierre }] },
    { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: blanc }] },
  ];
}

/**
 * Quarry wall, 60 m high, most of it in the ground; only the top 16 m show. In two nodes: what is
 * higher than 40 m gets no baked shadow.
 */
export function paroi(): Modele {
  const [haut, coupe, fond] = [60, 25, -6];
  const contours = front({ haut, coupe, fond, devant: 6, neige: 0.55, bord: 0.6, graine: 51 });
  const racine = peau(
    contours.map(([derriere, devant]): Vec[] => [
      [derriere[0], 0, fond],
      [devant[0], 0, devant[2]],
      devant,
      derriere,
    ]),
  );
  const [bloc, neige] = enneige(contours, 0.45);
  const pied = { nom: 'bloc-02', pieces: [{ matiere: 'Pierre_taillee', solide: racine }] };
  return { noeuds: [bloc, pied, neige] };
}

/** Rock bar: a step in the slope. Its crown is as deep as the terrace that the ground makes behind it. */
export const barre = (): Modele => ({
  noeuds: enneige(
    front({ haut: 33, coupe: 0, fond: -14, devant: 14, neige: 0.5, bord: 1.2, graine: 61 }),
    0.8,
  ),
});
