// What throws the sled up: the snow kicker, the wooden ramp, the bumps of the pumptrack.
import type { Modele } from './ecriture';
import {
  boite,
  ecart,
  joint,
  peau,
  poutre,
  prisme,
  regarde,
  type Solide,
  triangles,
  unite,
  type Vec,
} from './formes';
import { PALETTE } from './palette';

/** Side view of a surface: places along the ride and their heights. */
type Profil = [number, number][];
/** Point of the model: along the ride, up, across. */
type Repere = (s: number, h: number, t: number) => Vec;

/**
 * Band of the surface between two distances from its middle line, on both sides. The halves mirror
 * each other to the last triangle: the game takes the direction in which corners spread most for the
 * direction of the ride, and any lean would turn it.
 */
function bande(
  profil: Profil,
  dedans: (h: number) => [number, number],
  dehors: (h: number) => [number, number],
  place: Repere,
): Solide {
  const cotes = [-1, 1].map((cote): Solide => {
    const points = profil.flatMap(([s, h]) =>
      [dedans(h), dehors(h)].map(([t, y]) => place(s, y, cote * t)),
    );
    const faces = profil.slice(1).flatMap((_, i) => {
      const [a, b, c, d] = [2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2];
      return [
        [a, b, c],
        [a, c, d],
      ];
    });
    const vers = ecart(place(0, 0.3, cote), place(0, 0, 0));
    return sansVide(regarde({ points, faces }, vers));
  });
  return joint(...cotes);
}

/** Without triangles that have no surface, as where a ramp meets the ground. */
function sansVide(s: Solide): Solide {
  const pareil = (a: Vec, b: Vec) => a.every((v, k) => Math.abs(v - b[k]) < 1e-6);
  const faces = triangles(s).filter(([a, b, c]) => {
    const [p, q, r] = [a, b, c].map((i) => s.points[i]);
    return !pareil(p, q) && !pareil(q, r) && !pareil(r, p);
  });
  return { ...s, faces };
}

const LEVRE = 1.2;
const HAUT = 2.4;
/** The deck bends to level over this length before the lip: there the sled leaves it. */
const ROND = 1.5;
const BOUT = 4;

/**
 * The kicker seen from its side. It lies along the slope, so that only a steep deck leaves time for a
 * full turn in the air.
 */
function hauteurSaut(z: number): number {
  if (z >= LEVRE) return HAUT * (1 - (z - LEVRE) / (BOUT - LEVRE));
  const pente = HAUT / (BOUT + LEVRE - ROND / 2);
  const courbe = Math.max(0, z - (LEVRE - ROND));
  return pente * (z + BOUT - courbe ** 2 / (2 * ROND));
}

function profilSaut(pas: number): Profil {
  const places = [LEVRE];
  for (let z = -BOUT; z <= BOUT + 1e-6; z += pas) {
    if (Math.abs(z - LEVRE) > pas * 0.45) places.push(z);
  }
  return places.sort((a, b) => a - b).map((z) => [z, Math.max(0, hauteurSaut(z))]);
}

/** Timber under the deck, as wide as `demi` on each side and lower than the deck by `creux`. */
function coffre(demi: number, creux: number): Solide {
  const places = [-BOUT + 0.75, -1.4, -0.3, LEVRE - 0.1, LEVRE + 0.15, BOUT - 0.6];
  const contour = places.map((z): [number, number] => [z, Math.max(0.05, hauteurSaut(z) - creux)]);
  contour.push([BOUT - 0.6, 0], [-BOUT + 0.75, 0]);
  return prisme(
    contour,
    (z, y) => [demi, y, z],
    (z, y) => [-demi, y, z],
  );
}

export function kicker(): Modele {
  const profil = profilSaut(0.5);
  const place: Repere = (z, y, x) => [x, y, z];
  const bord = 2.2;
  // The snow hangs over the boards and thins out toward both ends.
  const neige = joint(
    bande(
      profil,
      (h) => [0, h],
      (h) => [bord, h],
      place,
    ),
    bande(
      profil,
      (h) => [bord, h],
      (h) => [bord - Math.min(0.14, h), Math.max(0, h - 0.34)],
      place,
    ),
  );
  const etais = [-1, 1].flatMap((s) =>
    [-1.1, 0.95, 2.2].map((z) => {
      const x = s * 2.08;
      return boite([x - 0.08, 0, z - 0.11], [x + 0.08, hauteurSaut(z) - 0.26, z + 0.11]);
    }),
  );
  return {
    noeuds: [
      {
        nom: 'kicker',
        pieces: [
          { matiere: 'Snow-neige', solide: neige },
          { matiere: 'bois-clair', solide: joint(coffre(2.02, 0.2), ...etais) },
        ],
      },
    ],
  };
}

/** The kicker in wood, two thirds as large. */
export function tremplinBois(): Modele {
  const k = 0.6875;
  const demi = 1.5;
  const place: Repere = (z, y, x) => [x, y * k, z * k];
  // The sled rides on what is seen from above: a closed floor lies under the gaps.
  const sous = (h: number) => Math.max(0, h - 0.06);
  const plancher = bande(
    profilSaut(0.5),
    (h) => [0, sous(h)],
    (h) => [demi - 0.04, sous(h)],
    place,
  );
  const lattes = Array.from({ length: 19 }, (_, i) => {
    const bout = (z: number): Vec[] =>
      [
        [-demi, 0],
        [demi, 0],
        [demi, 0.09],
        [-demi, 0.09],
      ].map(([x, creux]) => place(z, Math.max(0, hauteurSaut(z) - creux), x));
    const z = -BOUT + 0.2 + i * 0.4;
    return peau([bout(z + 0.03), bout(z + 0.37)]);
  });
  const pieds: Solide[] = [];
  for (const s of [-1, 1]) {
    const x = s * (demi - 0.16);
    const pied = (z: number, y = 0): Vec => [x, y, z * k];
    const tete = (z: number): Vec => [x, (hauteurSaut(z) - 0.2) * k, z * k];
    for (const z of [-1.6, 0, LEVRE, 2.5])
      pieds.push(poutre(pied(z), tete(z), 0.16, 0.16, [1, 0, 0]));
    pieds.push(poutre(pied(-1.6, 0.08), tete(0), 0.1, 0.12, [1, 0, 0]));
    pieds.push(poutre(pied(2.5, 0.08), tete(LEVRE), 0.1, 0.12, [1, 0, 0]));
  }
  return {
    couleurs: {
      'tremplin-planches': PALETTE['bois-clair'],
      'tremplin-charpente': PALETTE['bois-sombre'],
    },
    noeuds: [
      {
        nom: 'tremplin',
        pieces: [
          { matiere: 'tremplin-planches', solide: joint(...lattes) },
          { matiere: 'tremplin-charpente', solide: joint(plancher, ...pieds) },
        ],
      },
    ],
  };
}

/**
 * One wave of the pumptrack, along X. Where waves stand every `ecart` metres, less than their length, they
 * reach into each other. All take their light from one round wave, or the creases between them would show.
 */
export function bosse(long: number, haut: number, ecart = long): Modele {
  const pas = 2;
  const hauteur = (s: number): number => (haut / 2) * (1 + Math.cos((2 * Math.PI * s) / long));
  const vague = (hauteur(0) - hauteur(ecart / 2)) / 2;
  const ronde = ([x]: Vec, n: Vec): Vec => {
    const k = (2 * Math.PI) / ecart;
    return n[1] > 0.9 ? unite([vague * k * Math.sin(k * x), 1, 0]) : n;
  };
  const profil = Array.from({ length: long / pas + 1 }, (_, i): [number, number] => {
    const s = i * pas;
    return [s - long / 2, 0.1 + (haut / 2) * (1 - Math.cos((2 * Math.PI * s) / long))];
  });
  const place: Repere = (x, y, z) => [x, y, z];
  const demi = 10;
  // Banks lean like shovelled snow.
  const crete = (h: number) => demi - 0.5 * h;
  const bouts = [-1, 1].map((s): Solide => {
    const x = (s * long) / 2;
    return regarde(
      {
        points: [
          [x, 0, -demi],
          [x, 0, demi],
          [x, 0.1, crete(0.1)],
          [x, 0.1, -crete(0.1)],
        ],
        faces: [[0, 1, 2, 3]],
      },
      [s, 0, 0],
    );
  });
  const neige = joint(
    bande(
      profil,
      (h) => [0, h],
      (h) => [crete(h), h],
      place,
    ),
    bande(
      profil,
      (h) => [crete(h), h],
      () => [demi, 0],
      place,
    ),
    ...bouts,
  );
  return {
    noeuds: [{ nom: 'pumptrack', pieces: [{ matiere: 'Snow-neige', solide: neige, ronde }] }],
  };
}
