// Body of a four-legged animal: few large faces on sixteen bones, each limb stiff between its joints.

import { lerpv } from '../../commun/calcul';
import { type Allure, clip, PATTES } from './allures';
import type { Modele, Os, Piece } from './ecriture';
import {
  type Grosseur,
  joint,
  miroir,
  type Poids,
  partage,
  type Solide,
  transforme,
  tuyau,
  type Vec,
} from './formes';
import type { Couleur } from './palette';

/** A cut through the animal: its place along and above the ground, half-width, half-height. */
export type Coupe = readonly [z: number, y: number, large: number, haut: number];

export interface Patte {
  /** Distance from the middle of the body. */
  x: number;
  /** Shoulder or hip, wrist or hock, and foot, as z and y. */
  hanche: [number, number];
  genou: [number, number];
  pied: [number, number];
  /** Thickness at the top, at the middle joint and above the foot. */
  gros: [number, number, number];
  /** How far the thigh bulges forward between its joints. */
  cuisse?: number;
  /** Length of the foot. */
  patte: number;
}

export interface Parties {
  corps: Solide;
  cou: Solide;
  tete: Solide;
  queue: Solide;
  oreilles: Solide;
  pattes: Solide;
  pieds: Solide;
  /** Nose and eyes. */
  traits: Solide;
  /** Whatever else it carries on its head. */
  bois: Solide;
}

export interface Bete {
  /** Drawn height of the whole figure. */
  hauteur: number;
  /** From rump to chest; the back bends at the cut that `taille` names. */
  corps: Coupe[];
  taille: number;
  cou: Coupe[];
  tete: Coupe[];
  queue: Coupe[];
  /** One ear, from its root to its tip, on the left of the head: x, y, z and its two half-widths. */
  oreille: [Vec, Grosseur][];
  oeil: Vec;
  avant: Patte;
  arriere: Patte;
  /** On the left of the head. */
  bois?: Solide[];
  /** Colour of a face, by where it looks and where it is on the finished animal. */
  robe(partie: keyof Parties, normale: Vec, milieu: Vec): Couleur;
  allures: Allure[];
}

const rigide = (s: Solide, os: string): Solide => ({ ...s, os: s.points.map(() => ({ [os]: 1 })) });
const cote = (s: Solide, gauche: string, droite: string) =>
  joint(rigide(s, gauche), rigide(miroir({ ...s, os: undefined }), droite));

const long = (coupes: Coupe[], n: number, carre: number, os?: Poids[]) =>
  tuyau(
    coupes.map(([z, y]): Vec => [0, y, z]),
    coupes.map(([, , a, b]) => (a === 0 ? 0 : [a, b])),
    n,
    { carre, os },
  );

function patte(p: Patte): { haut: Solide; bas: Solide; pied: Solide } {
  const place = ([z, y]: [number, number]): Vec => [p.x, y, z];
  const [h, g, f] = [place(p.hanche), place(p.genou), place(p.pied)];
  const [gros, milieu, fin] = p.gros;
  const ventre: Vec = [p.x, lerpv(h[1], g[1], 0.5), lerpv(h[2], g[2], 0.5) + (p.cuisse ?? 0)];
  const haut = tuyau(
    [
      // It rounds off inside the body, so that shoulder and hip show no edge.
      [p.x * 0.7, h[1] + gros * 0.95, h[2] - 0.02 * gros],
      [p.x * 0.92, h[1] + gros * 0.42, h[2]],
      ventre,
      [g[0], g[1] - milieu * 0.5, g[2]],
    ],
    [
      [gros * 0.3, gros * 0.5],
      [gros * 0.62, gros],
      [gros * 0.58, gros * 0.86],
      [milieu, milieu * 1.1],
    ],
    6,
  );
  const bas = tuyau(
    [
      [g[0], g[1] + milieu * 0.9, g[2]],
      [f[0], f[1] + p.patte * 0.3, f[2]],
    ],
    [[milieu * 0.95, milieu * 1.1], fin],
    6,
  );
  const l = p.patte;
  const pied = tuyau(
    [
      [f[0], f[1] + l * 0.24, f[2] - l * 0.42],
      [f[0], f[1] + l * 0.27, f[2] + l * 0.1],
      [f[0], f[1] + l * 0.17, f[2] + l * 0.62],
    ],
    [
      [fin * 1.05, l * 0.24],
      [fin * 1.45, l * 0.27],
      [fin * 1.1, l * 0.17],
    ],
    6,
    { carre: 1.6 },
  );
  return { haut, bas, pied };
}

function parties(b: Bete): Parties {
  const dos = b.corps[b.taille];
  const poids = b.corps.map(([z]): Poids => {
    if (z === dos[0]) return { bassin: 0.5, poitrine: 0.5 };
    return z < dos[0] ? { bassin: 1 } : { poitrine: 1 };
  });
  const [av, ar] = [patte(b.avant), patte(b.arriere)];
  const membre = (nom: 'haut' | 'bas' | 'pied') => {
    const os = nom === 'pied' ? 'bas' : nom;
    return joint(cote(av[nom], `avg-${os}`, `avd-${os}`), cote(ar[nom], `arg-${os}`, `ard-${os}`));
  };
  const oreille = tuyau(
    b.oreille.map(([p]) => p),
    b.oreille.map(([, g]) => g),
    4,
  );
  const nez = b.tete[b.tete.length - 1];
  const [ox, oy, oz] = b.oeil;
  const r = nez[2];
  const truffe = tuyau(
    [
      [0, nez[1] + nez[3] * 0.55, nez[0] - r * 0.5],
      [0, nez[1] + nez[3] * 0.45, nez[0] + r * 0.5],
    ],
    [
      [r * 0.75, r * 0.6],
      [r * 0.5, r * 0.4],
    ],
    5,
  );
  const oeil = tuyau(
    [
      [ox * 0.6, oy, oz - r * 0.3],
      [ox, oy, oz],
    ],
    [r * 0.62, r * 0.4],
    5,
    { cote: [0, 1, 0] },
  );
  const bois = b.bois ? joint(...b.bois) : null;
  return {
    corps: long(b.corps, 8, 1.15, poids),
    cou: rigide(long(b.cou, 7, 1.1), 'cou'),
    tete: rigide(long(b.tete, 7, 1.25), 'tete'),
    queue: rigide(long(b.queue, 6, 1), 'queue'),
    oreilles: cote(oreille, 'oreille-g', 'oreille-d'),
    pattes: joint(membre('haut'), membre('bas')),
    pieds: membre('pied'),
    traits: joint(rigide(truffe, 'tete'), cote(oeil, 'tete', 'tete')),
    bois: bois ? cote(bois, 'tete', 'tete') : { points: [], faces: [], os: [] },
  };
}

/** Bones stand upright, so that a turn about x nods, about y looks aside and about z tilts. */
function squelette(b: Bete, grandit: (p: Vec) => Vec, bas: number): Os[] {
  const os = (nom: string, parent: string | null, x: number, y: number, z: number): Os => ({
    nom,
    parent,
    place: grandit([x, y, z]),
    x: [1, 0, 0],
    y: [0, 1, 0],
    z: [0, 0, 1],
  });
  const axe = (nom: string, parent: string, [z, y]: Coupe) => os(nom, parent, 0, y, z);
  const [ex, ey, ez] = b.oreille[0][0];
  return [
    os('racine', null, 0, bas, 0),
    axe('bassin', 'racine', b.corps[b.taille]),
    axe('poitrine', 'racine', b.corps[b.taille]),
    axe('cou', 'poitrine', b.cou[0]),
    axe('tete', 'cou', b.tete[0]),
    axe('queue', 'bassin', b.queue[0]),
    os('oreille-g', 'tete', ex, ey, ez),
    os('oreille-d', 'tete', -ex, ey, ez),
    ...PATTES.flatMap((nom) => {
      const p = nom.startsWith('av') ? b.avant : b.arriere;
      const x = nom.endsWith('g') ? p.x : -p.x;
      return [
        os(`${nom}-haut`, nom.startsWith('av') ? 'poitrine' : 'bassin', x, ...yz(p.hanche)),
        os(`${nom}-bas`, `${nom}-haut`, x, ...yz(p.genou)),
      ];
    }),
  ];
}
const yz = ([z, y]: [number, number]): [number, number] => [y, z];

/** Each face in the colour that the coat gives it. */
function habille(solide: Solide, couleur: (normale: Vec, milieu: Vec) => Couleur): Piece[] {
  const vues = new Set<Couleur>();
  partage(solide, (n, m) => !!vues.add(couleur(n, m)));
  return [...vues].map((matiere) => ({
    matiere,
    solide: partage(solide, (n, m) => couleur(n, m) === matiere)[0],
  }));
}

export function bete(b: Bete): Modele {
  const tout = parties(b);
  const y = Object.values(tout).flatMap((s) => s.points.map((p: Vec) => p[1]));
  const bas = Math.min(...y);
  const k = b.hauteur / (Math.max(...y) - bas);
  const grandit = ([px, py, pz]: Vec): Vec => [px * k, (py - bas) * k, pz * k];
  const pieces = Object.entries(tout).flatMap(([nom, solide]) =>
    habille(transforme(solide, grandit), (n, m) => b.robe(nom as keyof Parties, n, m)),
  );
  const os = squelette(b, grandit, bas);
  const pieds = Object.fromEntries(
    PATTES.map((nom) => {
      const p = nom.startsWith('av') ? b.avant : b.arriere;
      return [nom, grandit([0, p.pied[1], p.pied[0]])];
    }),
  ) as Record<(typeof PATTES)[number], Vec>;
  return {
    os,
    noeuds: [{ nom: 'corps', pieces }],
    clips: b.allures.map((a) => clip(a, os, pieds)),
  };
}
