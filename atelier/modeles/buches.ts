// Stacked firewood: its light ends are what one sees from a sled.
import { tirage } from '../images/bruit';
import type { Modele } from './ecriture';
import {
  ajuste,
  anneau,
  coussinNeige,
  joint,
  partage,
  peau,
  type Solide,
  type Vec,
} from './formes';

interface Tas {
  large: number;
  rangs: number;
  diametre: number;
  profond: number;
  graine: number;
}

/** Height of one row above the last: logs lie in the gaps. */
const RANG = 0.86;

/** Logs along Z, row on row; `coupe` are their ends. */
export function buches({ large, rangs, diametre: d, profond, graine }: Tas) {
  const t = tirage(graine);
  const bois: Solide[] = [];
  for (let j = 0; j < rangs; j++) {
    const n = Math.floor(large / d - (j % 2) / 2);
    for (let i = 0; i < n; i++) {
      const x = (i + 0.5 + (j % 2) / 2) * (large / (Math.floor(large / d - 0.5) + 0.5)) - large / 2;
      const y = (j * RANG + 0.5) * d;
      const r = (d / 2) * (0.98 + 0.12 * t());
      const tour = t();
      const bout = (s: number): Vec[] =>
        anneau(5, [x, y, s * (profond / 2 - 0.08 * t())], [r, 0, 0], [0, r, 0], 1, tour);
      bois.push(peau([bout(-1), bout(1)]));
    }
  }
  const [coupe, ecorce] = partage(joint(...bois), ([, , z]) => Math.abs(z) > 0.9);
  return { coupe, ecorce };
}

/** A pile beside a path, under its snow. */
export function tasDeBois(tas: Tas, haut: number): Modele {
  const brut = buches(tas);
  const [coupe, ecorce] = ajuste([tas.large, haut, tas.profond], brut.coupe, brut.ecorce);
  const y = haut - 0.06;
  const [x, z] = [tas.large / 2 - 0.15, tas.profond / 2 - 0.06];
  const dessus: Vec[] = [
    [-x, y, z],
    [x, y, z],
    [x, y, -z],
    [-x, y, -z],
  ];
  return {
    noeuds: [
      {
        nom: 'corps',
        pieces: [
          { matiere: 'creme', solide: coupe },
          { matiere: 'bois-sombre', solide: ecorce },
        ],
      },
      {
        nom: 'neige-01',
        pieces: [{ matiere: 'Snow-neige', solide: coussinNeige(dessus, [0, 1, 0], 0.2) }],
      },
    ],
  };
}
