// Where avalanches may start: checks a place and searches the mountain for new ones. A tool for
// whoever changes the ground; the game reads the table that came of it.
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { repereDe } from '../../commun/reperes';
import type { Couloir } from '../avalanches/avalanche-couloirs';
import { PENTE_PAS_M, pasBloc, penteEn } from '../avalanches/avalanche-ecoulement';
import {
  contactPlaque,
  dansPumptrack,
  type FormePlaque,
  formePlaque,
  panneauPlaque,
} from '../avalanches/plaque-forme';

type Sol = (u: number, v: number) => number;
/** Whether a point in metres from the summit is groomed. */
type SurPiste = (x: number, z: number) => boolean;

/** What a break needs: degrees, then metres above its surroundings and down over 45 m. */
const PENTE_MIN = 35;
const CONVEXITE_MIN = 3;
const DENIVELE_MIN = 18;
const RECUL_M = 45;
/** Snow kept between slabs and pistes, and distance between sampled points. */
const MARGE_M = 3;
/** Shortest flow, in metres, and how many corridors there are. */
export const COULEE_MIN = 80;
const NOMBRE = 26;
export const ECART_MIN = 100;

export type Raison = 'pente' | 'hauteur' | 'piste' | 'pumptrack';

export interface ControleDepart {
  ok: boolean;
  raisons: Raison[];
  /** Degrees at the break. */
  pente: number;
  convexite: number;
  denivele: number;
  panneau: { x: number; z: number };
  plaque: FormePlaque;
}

function toucheUnePiste(p: FormePlaque, surPiste: SurPiste): boolean {
  const a = p.a + MARGE_M;
  const b = p.b + MARGE_M;
  for (let s = -a; s <= a; s += MARGE_M) {
    for (let t = -b; t <= b; t += MARGE_M) {
      if ((s / a) ** 2 + (t / b) ** 2 > 1) continue;
      if (surPiste(p.x + p.px * s + p.dx * t, p.z + p.pz * s + p.dz * t)) return true;
    }
  }
  return false;
}

/** Whether a slab may start at a corridor's break point on the ground H. */
export function controleDepart(c: Couloir, H: Sol, W: number, surPiste: SurPiste): ControleDepart {
  const plaque = formePlaque(c, H, W);
  const x = wX(c.u, W);
  const z = wZ(c.v, W);
  const sol = (d: number): number =>
    H(enCarte(x + plaque.dx * d, W), enCarte(z + plaque.dz * d, W));
  const pente = (Math.atan(Math.hypot(...penteEn(H, c.u, c.v, PENTE_PAS_M, W))) * 180) / Math.PI;
  const convexite = sol(0) - (sol(-RECUL_M) + sol(RECUL_M)) / 2;
  const denivele = sol(0) - sol(RECUL_M);
  const refus: [Raison, boolean][] = [
    ['pente', pente < PENTE_MIN],
    ['hauteur', convexite < CONVEXITE_MIN || denivele < DENIVELE_MIN],
    ['piste', toucheUnePiste(plaque, surPiste)],
    ['pumptrack', dansPumptrack(plaque.x, plaque.z, Math.max(plaque.a, plaque.b))],
  ];
  const raisons = refus.filter(([, vrai]) => vrai).map(([raison]) => raison);
  const panneau = panneauPlaque(plaque, c);
  return { ok: !raisons.length, raisons, pente, convexite, denivele, panneau, plaque };
}

/** How far a block flows that leaves the break down the slab, and how much it falls. */
export function coulee(
  c: Pick<Couloir, 'u' | 'v'>,
  plaque: FormePlaque,
  H: Sol,
  W: number,
): { long: number; chute: number } {
  const bloc = { x: wX(c.u, W), z: wZ(c.v, W), dx: plaque.dx, dz: plaque.dz, v: 0.8 };
  let long = 0;
  for (let k = 0; k < 300 && bloc.v >= 0.1; k++) {
    const { x, z } = bloc;
    pasBloc(H, W, bloc, 0.1);
    long += Math.hypot(bloc.x - x, bloc.z - z);
  }
  return { long, chute: H(c.u, c.v) - H(enCarte(bloc.x, W), enCarte(bloc.z, W)) };
}

export interface TraceCourse {
  nom: string;
  chemins: readonly (readonly (readonly number[])[])[];
}

/** Names of the races whose path crosses a slab; the pumptrack's never counts. */
export function coursesSurPlaque(p: FormePlaque, courses: readonly TraceCourse[]): string[] {
  const croise = (a: readonly number[], b: readonly number[]): boolean => {
    const n = Math.max(1, Math.ceil(Math.hypot(b[0] - a[0], b[1] - a[1]) / 30));
    const en = (i: number, axe: number): number => a[axe] + ((b[axe] - a[axe]) * i) / n;
    for (let i = 0; i < n; i++) {
      if (contactPlaque(p, en(i, 0), en(i, 1), en(i + 1, 0), en(i + 1, 1))) return true;
    }
    return false;
  };
  return courses
    .filter(({ nom }) => !/pumptrack/i.test(nom))
    .filter(({ chemins }) => chemins.some((c) => c.some((q, k) => k > 0 && croise(c[k - 1], q))))
    .map(({ nom }) => nom);
}

interface Candidat extends Couloir {
  convexite: number;
}

export interface Recherche {
  axeMax: number;
  /** New places that passed, and how many of them lie across a race. */
  candidats: number;
  candidatsCourse: number;
  /** Old rows that passed. */
  conserves: number;
  controles: (Pick<Couloir, 'rep' | 'u' | 'v'> & Omit<ControleDepart, 'plaque'>)[];
  /** The new table. */
  retenus: Couloir[];
}

/** Seed of a corridor found at a place: found again there, it brings down the same snow. */
export function graineDe(u: number, v: number): number {
  const entier = (c: number): number => Math.floor(c * 1e5 + 0.5);
  return (Math.imul(entier(u), 73856093) ^ Math.imul(entier(v), 19349663)) >>> 0;
}

/** Metres to the nearest descent axis, along the circle around the summit. */
function distanceAxe(x: number, z: number): number {
  const [petit, grand] = [Math.abs(x), Math.abs(z)].sort((a, b) => a - b);
  return Math.hypot(x, z) * Math.atan2(petit, grand);
}

/** Quarter of the map, by the axis that rules there. */
function quartier({ u, v }: Couloir): number {
  const du = u - 0.5;
  const dv = v - 0.5;
  if (Math.abs(du) > Math.abs(dv)) return du > 0 ? 0 : 1;
  return dv > 0 ? 2 : 3;
}

/** The candidate to keep next: races first while few are crossed, then the emptiest quarter. */
function prochain(libres: Candidat[], retenus: Couloir[]): Candidat | undefined {
  const parQuartier = [0, 0, 0, 0];
  for (const c of retenus) parQuartier[quartier(c)]++;
  const courseDabord = retenus.filter((c) => c.courses.length).length < 4;
  const rang = (c: Candidat): number[] => [
    courseDabord && c.courses.length ? 0 : 1,
    parQuartier[quartier(c)],
    c.axe,
    -c.convexite,
  ];
  const compare = (a: number[], b: number[]): number => {
    const k = a.findIndex((x, i) => x !== b[i]);
    return k < 0 ? 0 : a[k] - b[k];
  };
  return libres.toSorted((a, b) => compare(rang(a), rang(b)))[0];
}

/** Checks the old corridors on the ground H and fills the table up to 26. */
export function chercheDeparts(
  H: Sol,
  W: number,
  surPiste: SurPiste,
  anciens: readonly Couloir[],
  {
    axeMax = 2000,
    pas = 10,
    courses = [],
  }: { axeMax?: number; pas?: number; courses?: readonly TraceCourse[] } = {},
): Recherche {
  const examine = (x: number, z: number): Candidat | null => {
    const r = Math.hypot(x, z);
    const axe = distanceAxe(x, z);
    if (r < 250 || r > 2250 || axe > axeMax || surPiste(x, z)) return null;
    const u = enCarte(x, W);
    const v = enCarte(z, W);
    const pente = Math.hypot(...penteEn(H, u, v, PENTE_PAS_M, W));
    if (pente < Math.tan((PENTE_MIN * Math.PI) / 180)) return null;
    const c: Candidat = {
      rep: repereDe(u, v) ?? '',
      u,
      v,
      larg: 42,
      lg: 0,
      den: 0,
      pente: 0,
      axe: Math.round(axe),
      graine: graineDe(u, v),
      on: true,
      courses: [],
      convexite: 0,
    };
    const controle = controleDepart(c, H, W, surPiste);
    if (!controle.ok) return null;
    const { long, chute } = coulee(c, controle.plaque, H, W);
    if (long < COULEE_MIN) return null;
    c.lg = Math.round(long);
    c.den = Math.round(chute);
    c.pente = Math.round(controle.pente);
    c.convexite = controle.convexite;
    c.courses = coursesSurPlaque(controle.plaque, courses);
    return c;
  };
  const candidats: Candidat[] = [];
  for (let z = -2250; z <= 2250; z += pas) {
    for (let x = -2250; x <= 2250; x += pas) {
      const c = examine(x, z);
      if (c) candidats.push(c);
    }
  }

  const controles = anciens.map((c) => ({ c, controle: controleDepart(c, H, W, surPiste) }));
  const retenus: Couloir[] = controles
    .filter(({ controle }) => controle.ok)
    .map(({ c, controle }) => ({
      ...c,
      on: true,
      courses: coursesSurPlaque(controle.plaque, courses),
    }));
  const conserves = retenus.length;
  const loin = (a: Couloir, b: Couloir): boolean =>
    Math.hypot(a.u - b.u, a.v - b.v) * W >= ECART_MIN;
  while (retenus.length < NOMBRE) {
    const choix = prochain(
      candidats.filter((c) => retenus.every((r) => loin(c, r))),
      retenus,
    );
    if (!choix) break;
    retenus.push(choix);
  }
  return {
    axeMax,
    candidats: candidats.length,
    candidatsCourse: candidats.filter((c) => c.courses.length).length,
    conserves,
    controles: controles.map(({ c, controle: { plaque: _, ...reste } }) => ({
      rep: c.rep,
      u: c.u,
      v: c.v,
      ...reste,
    })),
    retenus,
  };
}
