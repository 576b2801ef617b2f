// How animals move in place: the ground slides back under feet that hold it.
import { clampv, doux } from '../../commun/calcul';
import type { Clip, Os } from './ecriture';
import type { Vec } from './formes';

/** Sides and ends of an animal, as its bones name them. */
export const PATTES = ['arg', 'avg', 'ard', 'avd'] as const;
type Patte = (typeof PATTES)[number];

export interface Allure {
  nom: string;
  /** Ground speed in m/s; 0 stands. */
  vitesse: number;
  /** Seconds from one step of a foot to its next. */
  cycle: number;
  /** When each foot comes down, in shares of the cycle. */
  pose: Record<Patte, number>;
  /** Keys a cycle. */
  cles: number;
  /** How high a foot is lifted, in metres. */
  leve: number;
  /** How high the body is carried above its rest. */
  monte(t: number): number;
  /** Turns in radians, at a share of the cycle. */
  corps(t: number): Partial<Record<'bassin' | 'poitrine', number>>;
  /** Turns about x, y and z of neck, head, tail and ears. */
  reste(t: number): Record<string, Vec>;
}

/** No foot holds the ground for more of its cycle than this. */
const APPUI_MAX = 0.62;

/** Unit turn from angles about x, then y, then z. */
function tour([x, y, z]: Vec): number[] {
  const [cx, cy, cz] = [x, y, z].map((a) => Math.cos(a / 2));
  const [sx, sy, sz] = [x, y, z].map((a) => Math.sin(a / 2));
  return [
    sx * cy * cz + cx * sy * sz,
    cx * sy * cz - sx * cy * sz,
    cx * cy * sz + sx * sy * cz,
    cx * cy * cz - sx * sy * sz,
  ];
}

/** A point in the animal's side view. */
interface Point {
  z: number;
  y: number;
}
const loin = (a: Point, b: Point) => Math.hypot(a.z - b.z, a.y - b.y);
/** Heading of a limb: 0 hangs down, positive reaches forward. */
const cap = (a: Point, b: Point) => Math.atan2(b.z - a.z, a.y - b.y);
const tourne = (p: Point, autour: Point, a: number): Point => {
  const [z, y] = [p.z - autour.z, p.y - autour.y];
  return {
    z: autour.z + z * Math.cos(a) + y * Math.sin(a),
    y: autour.y + y * Math.cos(a) - z * Math.sin(a),
  };
};

/** Where a foot is `t` of a cycle after it came down; z from the middle of its step. */
function pas(t: number, foulee: number, appui: number, leve: number): Point {
  if (!foulee) return { z: 0, y: 0 };
  if (t < appui) return { z: foulee * (0.5 - t / appui), y: 0 };
  const s = (t - appui) / (1 - appui);
  return { z: foulee * (doux(s) - 0.5), y: leve * Math.sin(Math.PI * s) };
}

/**
 * The clip of a gait on a skeleton whose limbs are `NAME-haut` and `NAME-bas`; `pieds` are the
 * points that stand on the ground.
 */
export function clip(allure: Allure, os: Os[], pieds: Record<Patte, Vec>): Clip {
  const place = Object.fromEntries(os.map((o) => [o.nom, { z: o.place[2], y: o.place[1] }]));
  const parent = Object.fromEntries(os.map((o) => [o.nom, o.parent]));
  const resultat: Clip = { nom: allure.nom, temps: [], tours: {}, places: { racine: [] } };
  const ecris = (nom: string, angles: Vec) => {
    resultat.tours[nom] ??= [];
    resultat.tours[nom].push(tour(angles));
  };

  /** Hip or shoulder at a share of the cycle, and how the body leans there. */
  const attache = (nom: string, t: number) => {
    const porteur = parent[nom] as 'bassin' | 'poitrine';
    const penche = allure.corps(t)[porteur] ?? 0;
    const hanche = tourne(place[nom], place[porteur], penche);
    hanche.y += allure.monte(t);
    return { hanche, penche };
  };
  const membres = PATTES.map((nom) => {
    const [hanche, genou] = [place[`${nom}-haut`], place[`${nom}-bas`]];
    const pied = { z: pieds[nom][2], y: pieds[nom][1] };
    const [cuisse, jambe] = [loin(hanche, genou), loin(genou, pied)];
    const portee = 0.985 * (cuisse + jambe);
    // Longer steps than the leg can reach would let the foot slip.
    const debut = attache(`${nom}-haut`, allure.pose[nom]).hanche;
    const fin = attache(`${nom}-haut`, allure.pose[nom] + 0.15).hanche;
    const haut = Math.max(debut.y, fin.y) - pied.y;
    const reste = Math.sqrt(Math.max(0, portee ** 2 - haut ** 2));
    const trajet = allure.vitesse * allure.cycle;
    const foulee = Math.min(APPUI_MAX * trajet, 2 * 0.94 * reste);
    const centre = allure.vitesse ? (debut.z + fin.z) / 2 : pied.z;
    // Fore legs fold forward at the wrist, hind legs backward at the hock.
    const pli = genou.z > (hanche.z + pied.z) / 2 ? 1 : -1;
    const appui = trajet ? foulee / trajet : 1;
    return { nom, hanche, genou, pied, cuisse, jambe, portee, foulee, appui, centre, pli };
  });

  // The last key repeats the first exactly.
  for (let k = 0; k <= allure.cles; k++) {
    const t = (k % allure.cles) / allure.cles;
    resultat.temps.push((k / allure.cles) * allure.cycle);
    resultat.places.racine.push([0, allure.monte(t), 0]);
    const corps = { bassin: 0, poitrine: 0, ...allure.corps(t) };
    ecris('bassin', [corps.bassin, 0, 0]);
    ecris('poitrine', [corps.poitrine, 0, 0]);
    for (const [nom, angles] of Object.entries(allure.reste(t))) ecris(nom, angles);
    for (const m of membres) {
      const { hanche, penche } = attache(`${m.nom}-haut`, t);
      const phase = (((t - allure.pose[m.nom]) % 1) + 1) % 1;
      const p = pas(phase, m.foulee, m.appui, allure.leve);
      const pied = { z: m.centre + p.z, y: m.pied.y + p.y };
      const d = Math.min(loin(hanche, pied), m.portee);
      const ouvre = (a: number, b: number, c: number) =>
        Math.acos(clampv((a * a + b * b - c * c) / (2 * a * b), -1, 1));
      const cuisse = cap(hanche, pied) + m.pli * ouvre(m.cuisse, d, m.jambe);
      const jambe = cuisse - m.pli * (Math.PI - ouvre(m.cuisse, m.jambe, d));
      const haut = -(cuisse - cap(m.hanche, m.genou));
      ecris(`${m.nom}-haut`, [haut - penche, 0, 0]);
      ecris(`${m.nom}-bas`, [-(jambe - cap(m.genou, m.pied)) - haut, 0, 0]);
    }
  }
  return resultat;
}
