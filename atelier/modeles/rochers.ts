// Rocks: one broken corner, one flat top under thick snow, wider than high. Stone is dark at night;
// it is read by its snow and its edges.
import { tirage } from '../images/bruit';
import type { Modele, Noeud } from './ecriture';
import { ajuste, boite, coussinNeige, deplace, joint, peau, type Solide, type Vec } from './formes';

type Taille = readonly [number, number, number];

interface Bloc {
  pierre: Solide;
  neige: Solide;
}

/** Boulder of `n` sides, widest a third up, with snow of thickness `epais` on its top. */
function bloc(taille: Taille, epais: number, graine: number, n = 8): Bloc {
  const t = tirage(graine);
  const coin = Math.floor(t() * n);
  const tires = Array.from({ length: 3 }, () => [Math.floor(t() * 3), Math.floor(t() * n)]);
  const profil = [
    [0, 0.88],
    [0.34, 1],
    [0.8, 0.86],
    [1, 0.68],
  ];
  const anneaux = profil.map(([y, r], k) =>
    Array.from({ length: n }, (_, i): Vec => {
      const a = ((i + 0.35 * (t() - 0.5)) * 2 * Math.PI) / n;
      const tire = tires.some(([rang, j]) => rang === k && j === i) ? 1.15 : 1;
      // The broken corner: a long slope where the top and its shoulder should be.
      const casse = i === coin || i === (coin + 1) % n;
      const rayon = r * tire * (casse ? [1, 1, 0.66, 0.34][k] : 1) * (0.94 + 0.12 * t());
      const haut = k === 2 ? y + 0.12 * (t() - 0.5) - (casse ? 0.12 : 0) : y;
      return [rayon * Math.cos(a), haut, -rayon * Math.sin(a)];
    }),
  );
  const [pierre] = ajuste(taille, peau(anneaux));
  const dessus = pierre.points.slice(-n);
  return { pierre, neige: coussinNeige(dessus, [0, 1, 0], epais, epais * 0.3) };
}

function empile(blocs: Bloc[], matiere: string): Modele {
  const noeuds = blocs.flatMap(({ pierre, neige }, i): Noeud[] => [
    { nom: `bloc-0${i + 1}`, pieces: [{ matiere, solide: pierre }] },
    { nom: `neige-0${i + 1}`, pieces: [{ matiere: 'Snow-neige', solide: neige }] },
  ]);
  return { noeuds };
}

/** Boulder in the large units of the pack. */
export const rocher = (haut: number, graine: number): Modele =>
  empile([bloc([2 * haut, haut, 1.7 * haut], 0.15 * haut, graine)], 'RocksStylized_M');

const pose = ({ pierre, neige }: Bloc, place: Vec): Bloc => ({
  pierre: deplace(pierre, place),
  neige: deplace(neige, place),
});

/** Wall of rock along X; it looks toward +Z. */
export function murRocheux(): Modele {
  const blocs = [
    pose(bloc([3.9, 5.1, 3.4], 0.5, 31, 6), [-3.7, 0, 0]),
    pose(bloc([4.3, 6, 3.8], 0.55, 32, 6), [-0.9, 0, 0]),
    pose(bloc([3.6, 4.2, 3.6], 0.5, 33, 6), [1.7, 0, 0.1]),
    pose(bloc([3.4, 5.4, 3.2], 0.5, 34, 6), [3.95, 0, -0.2]),
  ];
  return empile(blocs, 'M_Rocks_01');
}

/** Cluster in the lee of which snow lies deep. */
export function amas(): Modele {
  const blocs = [
    pose(bloc([1.9, 1.4, 1.6], 0.2, 41, 6), [-0.25, 0, -0.15]),
    pose(bloc([1.2, 0.85, 1.1], 0.16, 42, 6), [0.85, 0, 0.3]),
    pose(bloc([0.9, 0.55, 0.8], 0.13, 43, 6), [-0.75, 0, 0.75]),
  ];
  return empile(blocs, 'RocksStylized_M');
}

/**
 * Quarry wall, 60 m high, most of it in the ground; only the top 16 m show. In two nodes: what is
 * higher than 40 m gets no baked shadow.
 */
export function paroi(): Modele {
  const t = tirage(51);
  const [haut, coupe, fond] = [60, 25, -6];
  const bas: Solide[] = [];
  const pierre: Solide[] = [];
  const neige: Solide[] = [];
  const bords = [-20, -14.5, -8.2, -2.6, 3.4, 8.8, 14.6, 20];
  for (let i = 0; i + 1 < bords.length; i++) {
    const [x0, x1] = [bords[i], bords[i + 1]];
    const pied = i === 3 ? 6 : 4.4 + 1.4 * t();
    bas.push(boite([x0, 0, fond], [x1, coupe, pied]));
    // Two steps were cut from the top, each set back behind the last.
    const marches = [coupe, 47 + 3 * t(), 53 + 2.5 * t(), haut];
    let devant = pied;
    for (let k = 0; k < 3; k++) {
      pierre.push(boite([x0, marches[k], fond], [x1, marches[k + 1], devant]));
      // Snow lies on each step, and in one level sheet on the crown, which carries the sled.
      const recul = k < 2 ? 1 + 1.4 * t() : devant - fond;
      const nappe = (y: number, d: number): Vec[] => [
        [x0, y, devant + 0.1 - d],
        [x1, y, devant + 0.1 - d],
        [x1, y, devant - recul],
        [x0, y, devant - recul],
      ];
      const y = marches[k + 1];
      neige.push(peau([nappe(y - 0.1, 0), nappe(y + 0.5, 0.4)]));
      devant -= recul;
    }
  }
  const piece = (solide: Solide) => [{ matiere: 'Pierre_taillee', solide }];
  return {
    noeuds: [
      { nom: 'bloc-01', pieces: piece(joint(...pierre)) },
      { nom: 'bloc-02', pieces: piece(joint(...bas)) },
      { nom: 'neige-01', pieces: [{ matiere: 'Snow-neige', solide: joint(...neige) }] },
    ],
  };
}
