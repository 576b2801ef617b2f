// Rocks: one broken corner, one flat top under thick snow, wider than high. Stone is dark at night;
// it is read by its snow and its edges.
import { tirage } from '../images/bruit';
import type { Modele, Noeud } from './ecriture';
import { ajuste, coussinNeige, deplace, joint, peau, type Solide, type Vec } from './formes';

type Taille = readonly [number, number, number];

interface Bloc {
  pierre: Solide;
  neige: Solide;
}

/** Boulder of `n` sides, widest a third up, with snow of thickness `epais` on its top. */
function bloc(taille: Taille, epais: number, graine: number, n = 8): Bloc {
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

function empile(blocs: Bloc[], matiere: string): Modele {
  const noeuds = blocs.flatMap(({ pierre, neige }, i): Noeud[] => [
    { nom: `bloc-0${i + 1}`, pieces: [{ matiere, solide: pierre }] },
    { nom: `neige-0${i + 1}`, pieces: [{ matiere: 'Snow-neige', solide: neige }] },
  ]);
  return { noeuds };
}

/** Boulder in the large units of the pack. */
export const rocher = (haut: number, graine: number): Modele =>
  empile([bloc([2 * haut, haut, 1.7 * haut], 0.11 * haut, graine)], 'RocksStylized_M');

const pose = ({ pierre, neige }: Bloc, place: Vec): Bloc => ({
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
  // Joints in the rock lean, each its own way; the ends stay upright.
  const joints = [-20, -15.2, -8, -3.4, 3.2, 7.4, 14.8, 20].map((x, i, tous) => {
    const penche = i && i < tous.length - 1 ? 0.22 * (t() - 0.5) : 0;
    return (y: number) => x + penche * Math.max(0, y - 44);
  });
  for (let i = 0; i + 1 < joints.length; i++) {
    const [gauche, droite] = [joints[i], joints[i + 1]];
    const tour = (y: number, devant: number, derriere = fond): Vec[] => [
      [gauche(y), y, devant],
      [droite(y), y, devant],
      [droite(y), y, derriere],
      [gauche(y), y, derriere],
    ];
    let devant = i === 3 ? 6 : 2.4 + 3.2 * t();
    bas.push(peau([tour(0, devant), tour(coupe, devant)]));
    // Two steps were cut from the top, each set back behind the last.
    const marches = [coupe, 47 + 4 * t(), 52.5 + 4.5 * t(), haut];
    for (let k = 0; k < 3; k++) {
      const [y0, y] = [marches[k], marches[k + 1]];
      const fruit = k ? 0.12 * (y - y0) : 0.5;
      pierre.push(peau([tour(y0, devant), tour(y, devant - fruit)]));
      devant -= fruit;
      // Snow lies on each step, and in one level sheet on the crown, which carries the sled.
      const recul = k < 2 ? 0.4 + 2 * t() : devant - fond;
      const nappe = (h: number, d: number) => tour(h, devant + 0.15 - d, devant - recul);
      neige.push(peau([nappe(y - 0.15, 0), nappe(y + 0.6, k < 2 ? 0.35 : 0.5)]));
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
