// What one jumps over, slides on and finds.

import { enChemin, longueurDe } from '../../modes/courses/course';
import { couleurPiste, nomPiste, pisteBalisee, type TracePiste } from '../../terrain/pistes/pistes';
import type { Course } from '../courses';
import { lisPoints, PUMPTRACK, VAGUES } from '../lieux';
import { type Feuille, face, long, type Objet, type Repere, seme } from './feuille';

/** On a piste: metres down it, and to the right of its axis. */
type Place = [piste: string, s: number, o: number];

const KICKERS: Place[] = [
  ['Le Mur', 1000, -10],
  ['Corbeau', 200, 7],
  ['Combe', 770, -12],
  ['Bruyères', 350, 12],
];
const RAMPES: Place[] = [
  ['Grand Large', 450, -16],
  ['Grand Large', 700, 16],
  ['Grand Large', 1700, 12],
  ['Corniche', 850, 16],
  ['Chapelle', 1300, 9],
  ['Barre', 700, 8],
  ['Éboulis', 600, 8],
  ['Ours', 1600, 13],
];
const RAILS: Place[] = [
  ['Grand Large', 560, 18],
  ['Grand Large', 620, -18],
  ['Grand Large', 1560, 16],
  ['Grand Large', 2535, -9],
  ['Chapelle', 620, 11],
  ['Chapelle', 1680, -11],
  ['Barre', 1100, -10],
  ['Éboulis', 900, 11],
  ['Éboulis', 1900, -11],
  ['Trois Sapins', 700, 11],
];

/** Pairs of flags that one rides between, where a wide piste would run bare: off lips and landings. */
const PORTES: Place[] = [
  ['Grand Large', 2530, 15],
  ['Bruyères', 1545, 11],
];

/** Walls of the high pasture whose crown is a rail. */
const MURETS: [x: number, z: number, s: number, r: number, k: number][] = [
  [1010, 1398, 0.253125, 0.698, -0.5975],
  [1020, 1390, 0.253125, 0.698, -0.5975],
  [1044, 1370, 0.253125, 0.698, -0.5975],
  [1054, 1362, 0.253125, 0.698, -0.5975],
  [1012, 1360, 0.253125, 2.269, -0.5975],
  [1062, 1392, 0.253125, 2.269, -0.5975],
  [760, 1040, 0.18225, 0.64, -0.4302],
  [870, 1000, 0.22275, 0.73, -0.5258],
  [1220, 1510, 0.2278125, 2.28, -0.53775],
  [1280, 1380, 0.172125, 0.69, -0.4063],
];

/** Logs beside the woodland pistes. */
const TRONCS: [piste: string, nombre: number][] = [
  ['Bûcherons', 10],
  ['Bois Clair', 8],
  ['Ours', 6],
];

/** Long low bumps that reach into each other: one surface, on which nobody takes off. */
function pumptrack(): Objet[] {
  const axe = lisPoints(PUMPTRACK.points);
  return Array.from({ length: VAGUES.nombre }, (_, k) => {
    const p = enChemin(axe, VAGUES.premiere + k * VAGUES.ecart);
    return pose('glb:pumptrack-g.glb', p, long(p));
  });
}

/** A warning triangle stands beside the piste and looks uphill; `loin` metres from the axis or more. */
function attention(feuille: Feuille, piste: string, s: number, cote: number, loin = 0): Objet {
  const o = Math.max(feuille.demi(piste, s) + 2, loin);
  const { x, z, dx, dz } = feuille.at(piste, s, Math.sign(cote) * o);
  return { t: 'glb:attention.glb', x, z, r: face({ dx: -dx, dz: -dz }) };
}

/** Metres from a slab at which a gentle piste warns of it. */
const ALERTE_M = 130;

function alertes(feuille: Feuille, pistes: readonly TracePiste[]): Objet[] {
  return pistes
    .filter((p) => pisteBalisee(p) && ['vert', 'bleu'].includes(couleurPiste(p)))
    .flatMap((piste) =>
      feuille.plaques.flatMap((plaque) => {
        let [loin, s, cote] = [ALERTE_M + plaque.b, -1, 1];
        for (let m = 0; m < longueurDe(piste); m += 10) {
          const p = enChemin(piste, m);
          const [ox, oz] = [plaque.x - p.x, plaque.z - p.z];
          if (Math.hypot(ox, oz) >= loin) continue;
          [loin, s, cote] = [Math.hypot(ox, oz), m, oz * p.dx - ox * p.dz];
        }
        return s < 0 ? [] : [attention(feuille, nomPiste(piste), Math.max(0, s - 40), cote)];
      }),
    );
}

/** Two flags where each race begins: their cloths open outward. */
function drapeaux({ depart: [x, z], dirD: [dx, dz] }: Course): Objet[] {
  return [-1, 1].map((cote) => ({
    t: 'glb:Drapeau-plume.glb',
    x: x - dz * 3.564 * cote,
    z: z + dx * 3.564 * cote,
    r: face({ dx, dz }) + (cote > 0 ? Math.PI : 0),
  }));
}

const pose = (t: string, { x, z }: Repere, r: number): Objet => ({ t, x, z, r });

export function jeu(
  feuille: Feuille,
  pistes: readonly TracePiste[],
  courses: readonly Course[],
): void {
  const sauts = [...KICKERS, ...RAMPES];
  feuille.pose(
    ...sauts.map((place, i) => {
      const p = feuille.at(...place);
      return pose(i < KICKERS.length ? 'glb:Kicker.glb' : 'glb:tremplin-bois.glb', p, face(p));
    }),
    // Beside the run-up, too.
    ...sauts.map(([piste, s, o]) => attention(feuille, piste, s - 30, o, Math.abs(o) + 5)),
    ...alertes(feuille, pistes),
    ...RAILS.map((place) => {
      const p = feuille.at(...place);
      return pose('glb:rail-01.glb', p, long(p));
    }),
    ...PORTES.flatMap(([piste, s, o]) =>
      [-o, o].map((cote) => {
        const p = feuille.at(piste, s, cote);
        return pose('glb:Drapeau-plume-village.glb', p, face(p) + (cote > 0 ? Math.PI : 0));
      }),
    ),
    ...MURETS.map(([x, z, s, r, k]) => ({ t: 'glb:muret-slides.glb', x, z, s, r, k })),
    ...pumptrack(),
    ...courses.flatMap(drapeaux),
  );
}

/** Logs lie across the way down, some in pairs for a double jump. */
export function troncs(feuille: Feuille): void {
  for (const [i, [piste, nombre]] of TRONCS.entries()) {
    const tronc = (s: number, o: number, biais: number): Objet | null => {
      const p = feuille.at(piste, s, o);
      if (feuille.pente(p.x, p.z) > 26) return null;
      const pres = feuille.objets.some(
        (a) => /tronc/.test(a.t) && Math.hypot(a.x - p.x, a.z - p.z) < 24,
      );
      return pres ? null : pose('glb:tronc.glb', p, face(p) + biais);
    };
    let suite: Objet | null = null;
    seme(feuille, nombre, 70 + i, (alea) => {
      if (suite) {
        const second = suite;
        suite = null;
        return second;
      }
      const s = 250 + 1900 * alea();
      const o = (alea() < 0.5 ? -1 : 1) * (feuille.demi(piste, s) + 12 + 30 * alea());
      const biais = 0.3 * (alea() - 0.5);
      const premier = tronc(s, o, biais);
      if (premier && alea() < 0.5) suite = tronc(s + 30, o, biais);
      return premier;
    });
  }
}
