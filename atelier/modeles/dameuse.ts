// The snow groomer: a red cab on wide tracks, a blade in front (-z), a tiller behind.
import { lerpv } from '../../commun/calcul';
import type { Modele, Piece } from './ecriture';
import {
  anneau,
  boite,
  deplace,
  joint,
  miroir,
  peau,
  poutre,
  prisme,
  type Solide,
  type Vec,
} from './formes';

/** Drawing in the z-y plane, given a width. */
const profil = (contour: [number, number][], gauche: number, droite: number): Solide =>
  prisme(
    contour,
    (z, y) => [droite, y, z],
    (z, y) => [gauche, y, z],
  );

/** Side view of a track, and the way its bars follow. */
const CHENILLE: [number, number][] = [
  [-1.5, 0],
  [1.45, 0],
  [1.92, 0.34],
  [1.95, 0.62],
  [1.7, 0.86],
  [-1.75, 0.86],
  [-2.02, 0.62],
  [-1.98, 0.34],
];

/**
 * Makes the track on the +x side only; `dameuse` mirrors it for the other.
 */
function chenille(): { fer: Solide; roues: Solide } {
  const [dedans, dehors] = [0.66, 1.6];
  const barres: Solide[] = [];
  for (const [i, [z, y]] of CHENILLE.entries()) {
    const [z2, y2] = CHENILLE[(i + 1) % CHENILLE.length];
    const long = Math.hypot(z2 - z, y2 - y);
    // About one bar per 0.5 of edge and at least one: the top edge, 3.45 long, gets 7, the short
    // ones at the ends get 1.
    const n = Math.max(1, Math.round(long / 0.5));
    // None under the flat sole: the snow hides it.
    for (let k = 0; k < n && y + y2 > 0; k++) {
      // Bars sit in the middle of equal shares, so none falls on a corner, where two edges would
      // both claim it.
      const t = (k + 0.5) / n;
      const [cz, cy] = [lerpv(z, z2, t), lerpv(y, y2, t)];
      // The edge's direction turned a quarter and cut to 0.05. It points outward only because
      // CHENILLE runs along the sole toward +z and back over the top; in reverse order the bars
      // would sink into the track.
      const [nz, ny] = [((y2 - y) / long) * 0.05, (-(z2 - z) / long) * 0.05];
      barres.push(
        poutre([dedans - 0.03, cy + ny, cz + nz], [dehors + 0.03, cy + ny, cz + nz], 0.13, 0.08, [
          0,
          ny,
          nz,
        ]),
      );
    }
  }
  // The discs reach from x 1.55 to 1.66, so they are rooted in the track's side at 1.6 and taper
  // outward.
  const roues = [-1.45, -0.72, 0, 0.72, 1.4].map((z) =>
    peau([
      anneau(8, [dehors - 0.05, 0.41, z], [0, 0.3, 0], [0, 0, 0.3], 1, 0.5),
      anneau(8, [dehors + 0.06, 0.41, z], [0, 0.24, 0], [0, 0, 0.24], 1, 0.5),
    ]),
  );
  return { fer: joint(profil(CHENILLE, dedans, dehors), ...barres), roues: joint(...roues) };
}

/** Cab that leans over the blade, so that the driver sees it. */
const CABINE: [number, number][] = [
  [-1.2, 1.3],
  [0.35, 1.3],
  [0.35, 2.9],
  [-0.9, 2.9],
  [-1.38, 1.85],
];

function vitres(): Solide {
  const e = 0.03;
  // Side panes start on the cab's wall at x 1 and stand 0.03 proud of it. The red left between
  // this one and the next, from z -0.28 to -0.12, reads as a post.
  const cote = profil(
    [
      [-1.2, 1.85],
      [-0.28, 1.85],
      [-0.28, 2.72],
      [-0.82, 2.72],
    ],
    1.0,
    1.0 + e,
  );
  const arriere = profil(
    [
      [-0.12, 1.85],
      [0.22, 1.85],
      [0.22, 2.72],
      [-0.12, 2.72],
    ],
    1.0,
    1.0 + e,
  );
  const pare = (x0: number, x1: number) => {
    // Follows the cab's sloping front from (y 1.85, z -1.38) to (2.9, -0.9), with `t` as the share
    // of the way up, and stays 0.01 before it. At t 0.04 the pane starts at y 1.892. A change to
    // CABINE must be repeated here.
    const coin = (x: number, t: number): Vec => [x, 1.85 + t * 1.05, -1.38 + t * 0.48 - 0.01];
    const contour = [coin(x0, 0.04), coin(x1, 0.04), coin(x1, 0.86), coin(x0, 0.86)];
    // The outer layer moves 0.03 forward and 0.014 up, which is square to the slope: 0.03 × 0.48 /
    // 1.05 = 0.014.
    return peau([contour, contour.map(([x, y, z]): Vec => [x, y + 0.014, z - e])]);
  };
  const lunette = boite([-0.8, 2.05, 0.34], [0.8, 2.7, 0.38]);
  return joint(
    cote,
    miroir(cote),
    arriere,
    miroir(arriere),
    pare(-0.9, -0.04),
    pare(0.04, 0.9),
    lunette,
  );
}

/**
 * Parts are drawn in place and overlap where they meet, so no joint shows a gap. Blade ends and
 * tiller both reach 2.57 from the middle, which keeps the model centred along z; lengthening one
 * alone would shift it.
 */
export function dameuse(): Modele {
  const { fer, roues } = chenille();
  const cabine = profil(CABINE, -1, 1);
  const capot = profil(
    [
      [0.3, 1.0],
      [1.95, 1.0],
      [1.95, 1.62],
      [1.7, 1.92],
      [0.3, 1.98],
    ],
    -0.92,
    0.92,
  );
  const chassis = boite([-0.7, 0.42, -1.75], [0.7, 1.32, 1.9]);
  // The underside at 0.98 clears the bars on top of the track, which rise to 0.86 + 0.05 + 0.04 =
  // 0.95.
  const aile = profil(
    [
      [-1.9, 0.98],
      [1.85, 0.98],
      [1.75, 1.12],
      [-1.7, 1.12],
    ],
    0.6,
    1.6,
  );
  // A hollow blade with its ends turned forward.
  const lame = profil(
    [
      [-2.42, 0.08],
      [-2.3, 0.08],
      [-2.16, 0.5],
      [-2.3, 1.12],
      [-2.5, 1.18],
      [-2.34, 0.56],
    ],
    -1.5,
    1.5,
  );
  const oreille = profil(
    [
      [-2.57, 0.08],
      [-2.28, 0.08],
      [-2.2, 0.5],
      [-2.32, 1.12],
      [-2.57, 1.18],
    ],
    1.48,
    1.71,
  );
  // Runs from inside the chassis, which starts at z -1.75, to the back of the blade.
  const bras = poutre([0.62, 0.55, -1.6], [0.62, 0.5, -2.25], 0.2, 0.22);
  const verin = poutre([0.3, 1.15, -1.55], [0.3, 0.85, -2.28], 0.12, 0.12);
  const fraise = profil(
    [
      [1.98, 0.2],
      [2.42, 0.1],
      [2.57, 0.12],
      [2.5, 0.5],
      [2.2, 0.66],
      [1.98, 0.55],
    ],
    -1.6,
    1.6,
  );
  const attelage = poutre([0, 0.75, 1.8], [0, 0.45, 2.2], 0.5, 0.2);
  const echappement = peau([
    anneau(6, [-0.62, 1.9, 0.75], [0.09, 0, 0], [0, 0, 0.09]),
    anneau(6, [-0.62, 2.62, 0.75], [0.09, 0, 0], [0, 0, 0.09]),
  ]);
  const rampe = boite([-0.95, 2.98, -0.78], [0.98, 3.04, -0.66]);
  // Feet begin at 2.85, under the cab's top at 2.9, and end inside the bar that carries the lamps.
  const pieds = [-0.7, 0.7].map((x) => boite([x - 0.05, 2.85, -0.77], [x + 0.05, 3, -0.67]));
  const phares = [-0.735, -0.235, 0.265, 0.765].map((x) =>
    boite([x - 0.125, 3.02, -0.87], [x + 0.125, 3.18, -0.75]),
  );
  // Built round the origin, then set on the mast, whose top at 3.24 enters its base at 3.23.
  const gyrophare = deplace(
    peau([
      anneau(6, [0, 0, 0], [0.11, 0, 0], [0, 0, 0.11]),
      anneau(6, [0, 0.17, 0], [0.09, 0, 0], [0, 0, 0.09]),
    ]),
    [0.55, 3.23, -0.1],
  );
  const mat = boite([0.5, 2.85, -0.15], [0.6, 3.24, -0.05]);
  // For parts drawn on the +x side alone. Cab, blade and tiller already span both sides, and
  // doubling them would lay faces on faces.
  const paire = (s: Solide) => joint(s, miroir(s));
  const piece = (matiere: string, ...solides: Solide[]): Piece => ({
    matiere,
    solide: joint(...solides),
  });
  // Node names must avoid the words in MOTS_NOEUDS: a node called after the whole machine would be
  // reported by `controle` unless it was expected. Lamps, beacon and glass are materials of their
  // own with colours given here.
  return {
    couleurs: { Lights: '#bfeeff', Lights_0: '#ff9d3c', 'glass-cabine': '#4a4468' },
    noeuds: [
      { nom: 'chenilles', pieces: [piece('fer', paire(fer)), piece('acier', paire(roues))] },
      {
        nom: 'cabine',
        pieces: [
          piece('rouge', cabine, capot, paire(aile)),
          piece('fer', chassis, echappement, rampe, ...pieds, mat, paire(bras), paire(verin)),
          piece('glass-cabine', vitres()),
          piece('Lights', ...phares),
          piece('Lights_0', gyrophare),
        ],
      },
      {
        nom: 'outils',
        pieces: [piece('acier', lame, paire(oreille)), piece('fer', fraise, attelage)],
      },
    ],
  };
}
