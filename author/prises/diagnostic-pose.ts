// Does a placed object sit on the snow as its kind should? What must touch the ground and what must
// stay in sight differs: a kicker hangs free in its middle, a rail nowhere.

import { Matrix4, type Mesh, type Object3D, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import type { recObjet } from '../../etat/etat-objets';
import { type AxeLong, axeLongMonde } from '../../ride/appuis/axe-modele';
import { estRail } from '../../ride/figures/slide';
import { estBossePumptrack } from '../../terrain/formes/pumptrack';
import { estMuretHorizontal } from '../../terrain/objets/muret-horizontal';
import { estTremplin } from '../../terrain/objets/tremplin';
import { numeroEboulis } from '../../terrain/rochers/rochers-pack';

export const reglages = { ENABLE_DIAGNOSTIC_POSE: true };

/** What tools paint such objects with. */
export const POSE_FLOTTE_COULEUR = 0xff8a2a;
export const POSE_ENTERREE_COULEUR = 0xa855f7;
export const POSE_DIAGNOSTIC_FAMILLES = [
  'chalets',
  'rochers',
  'rails',
  'kickers et tremplins',
  'murets à couronnement horizontal',
] as const;

/** Metres that a support may hang over the snow, or a top lie under it. */
const HORS_SOL_M = 0.12;
/** Depth that foundations may reach. */
const CHALET_ENTERRE_M = 1.6;

export type FamillePose = 'chalet' | 'rocher' | 'rail' | 'kicker' | 'muret';

export interface VerdictPose {
  etat: 'ok' | 'flotte' | 'enterre' | 'non-evalue';
  famille: FamillePose | null;
  /** Metres over the snow, or under it. */
  ecart: number | null;
  raison: string;
}

/** Height of the drawn snow at u, v. */
type Sol = (u: number, v: number) => number;

/** A corner of the object in world metres, and how high it is over the snow. */
interface Point {
  x: number;
  y: number;
  z: number;
  ecart: number;
}

const OK = 'appuis dans la plage attendue';

/** The first family that fits: the name of a wall to slide on would pass for a rail's. */
function famillePose(type: string): FamillePose | null {
  if (estMuretHorizontal(type)) return 'muret';
  if (estBossePumptrack(type) || estTremplin(type)) return 'kicker';
  if (estRail(type)) return 'rail';
  if (type === 'rock' || numeroEboulis(type)) return 'rocher';
  return /^glb:chalets\/chalet-.*\.glb$/i.test(type) ? 'chalet' : null;
}

/** Light that hangs on a model isn't part of it; snow lies on it, and may hide how it stands. */
const LUMIERE = /__faisceau|__winspill|lightpool/i;
const NEIGE = /neige|snow/i;
const POINTS_MAX = 8000;

type Formes = Record<'structure' | 'tout', number[]>;
/** Corners in the object's own frame: moved or turned, it needn't be read again. */
const connues = new WeakMap<Object3D, Formes>();

function nomComplet(o: Object3D): string {
  const noms = [o.name];
  o.traverseAncestors((parent) => void noms.push(parent.name));
  return noms.join(' ');
}

const _p = new Vector3();
const _m = new Matrix4();

function formes(root: Object3D): Formes {
  const lues: Formes = { structure: [], tout: [] };
  const inverse = root.matrixWorld.clone().invert();
  root.traverse((o) => {
    const position = (o as Mesh).geometry?.getAttribute('position');
    const nom = position && nomComplet(o);
    if (!nom || LUMIERE.test(nom)) return;
    _m.multiplyMatrices(inverse, o.matrixWorld);
    const pas = Math.max(1, Math.floor(position.count / POINTS_MAX));
    for (let i = 0; i < position.count; i += pas) {
      const { x, y, z } = _p.fromBufferAttribute(position, i).applyMatrix4(_m);
      lues.tout.push(x, y, z);
      if (!NEIGE.test(nom)) lues.structure.push(x, y, z);
    }
  });
  if (!lues.structure.length) lues.structure = lues.tout;
  return lues;
}

function pointsDe(root: Object3D, mode: keyof Formes, sol: Sol, metres: number): Point[] {
  const lues = connues.get(root) ?? formes(root);
  connues.set(root, lues);
  const forme = lues[mode];
  const points: Point[] = [];
  for (let i = 0; i < forme.length; i += 3) {
    const { x, y, z } = _p.fromArray(forme, i).applyMatrix4(root.matrixWorld);
    points.push({ x, y, z, ecart: y - sol(enCarte(x, metres), enCarte(z, metres)) });
  }
  return points;
}

const min = (l: readonly number[]): number => l.reduce((a, b) => Math.min(a, b), Infinity);
const max = (l: readonly number[]): number => l.reduce((a, b) => Math.max(a, b), -Infinity);

/** Lowest and highest gap of the points in each cell; ground that isn't there gives none. */
function extremes(points: readonly Point[], cellule: (p: Point) => number) {
  const cases = new Map<number, { bas: number; haut: number }>();
  for (const p of points) {
    if (!Number.isFinite(p.ecart)) continue;
    const k = cellule(p);
    const c = cases.get(k);
    if (!c) {
      cases.set(k, { bas: p.ecart, haut: p.ecart });
      continue;
    }
    c.bas = Math.min(c.bas, p.ecart);
    c.haut = Math.max(c.haut, p.ecart);
  }
  const valeurs = [...cases.values()];
  return { bas: valeurs.map(({ bas }) => bas), haut: valeurs.map(({ haut }) => haut) };
}

const rang = (t: number, de: number, a: number, n: number): number =>
  clampv(Math.floor(((t - de) / Math.max(1e-6, a - de)) * n), 0, n - 1);

/** Lower and upper surface, over n × n cells of the object's extent. */
function enveloppe(points: readonly Point[], n: number) {
  const [xs, zs] = [points.map(({ x }) => x), points.map(({ z }) => z)];
  const [x0, x1, z0, z1] = [min(xs), max(xs), min(zs), max(zs)];
  return extremes(points, ({ x, z }) => rang(x, x0, x1, n) * n + rang(z, z0, z1, n));
}

const abscisse = ({ x, z, hx, hz }: AxeLong, p: Point): number => (p.x - x) * hx + (p.z - z) * hz;

/** The same over n pieces of its length. */
const profil = (points: readonly Point[], axe: AxeLong, n: number) =>
  extremes(points, (p) => rang(abscisse(axe, p), -axe.long / 2, axe.long / 2, n));

/** Points of the lowest part, at least `moins` metres high. */
function socle(points: readonly Point[], moins: number, part: number): Point[] {
  const ys = points.map(({ y }) => y);
  const bas = min(ys);
  const bande = Math.max(moins, part * (max(ys) - bas));
  return points.filter(({ y }) => y <= bas + bande);
}

/** How an object stands: a reason why nobody can tell, or the gaps that decide. */
type Mesure =
  | string
  | {
      flotte: number;
      enterre: number;
      profondeur?: number;
      dits: [flotte: string, enterre: string];
    };

interface Objet {
  rec: recObjet;
  sol: Sol;
  metres: number;
  lis(mode: keyof Formes): Point[];
}

function chalet({ lis }: Objet): Mesure {
  const points = lis('structure');
  if (!points.length) return 'base structurelle introuvable';
  const { bas } = enveloppe(socle(points, 0.35, 0.16), 5);
  if (!bas.length) return 'points de fondation introuvables';
  return {
    flotte: min(bas),
    enterre: max(bas),
    profondeur: CHALET_ENTERRE_M,
    dits: [
      'toute la base structurelle est au-dessus du sol',
      'toute la base dépasse la profondeur admise pour une fondation',
    ],
  };
}

function rocher({ lis }: Objet): Mesure {
  const points = lis('structure');
  if (!points.length) return 'géométrie rocheuse introuvable';
  const { bas } = enveloppe(socle(points, 0.18, 0.18), 5);
  const { haut } = enveloppe(points, 5);
  return {
    flotte: bas.length ? min(bas) : 0,
    enterre: haut.length ? max(haut) : 0,
    dits: [
      'aucun point bas du rocher ne touche le sol',
      'tout le volume rocheux utile est sous le sol',
    ],
  };
}

/** The axis of a long object; one that is as wide as long has none. */
function axeSur({ root }: recObjet): AxeLong | null {
  const axe = axeLongMonde(root);
  return axe?.sur ? axe : null;
}

function rail({ rec, lis }: Objet): Mesure {
  const axe = axeSur(rec);
  if (!axe) return 'axe porteur du rail indéterminé';
  // Longer pieces than a rail's posts are apart: the bar between them may hang.
  const { bas, haut } = profil(lis('tout'), axe, 7);
  if (!bas.length) return 'profil du rail incomplet';
  return {
    flotte: max(bas),
    enterre: max(haut),
    dits: [
      'le dessous du rail quitte le sol sur sa longueur',
      'le dessus du rail est entièrement sous le sol',
    ],
  };
}

function kicker({ rec, lis }: Objet): Mesure {
  const axe = axeSur(rec);
  if (!axe) return 'axe entre les deux extrémités indéterminé';
  const points = lis('tout');
  if (!points.length) return 'géométrie du module introuvable';
  const ts = points.map((p) => abscisse(axe, p));
  const [t0, t1] = [min(ts), max(ts)];
  const marge = 0.14 * (t1 - t0);
  const bouts = [
    points.filter((_, i) => ts[i] <= t0 + marge),
    points.filter((_, i) => ts[i] >= t1 - marge),
  ].map((bout) => enveloppe(bout, 3).bas);
  if (bouts.some((bas) => !bas.length)) return 'points d’appui des extrémités introuvables';
  return {
    flotte: max(bouts.map(min)),
    enterre: max(enveloppe(points, 5).haut),
    dits: ['une extrémité porteuse ne touche plus le sol', 'tout le module est sous le sol'],
  };
}

function muret({ rec, sol, metres, lis }: Objet): Mesure {
  const axe = axeSur(rec);
  const { muretDessus: dessus } = rec;
  if (!axe || dessus === undefined || !Number.isFinite(dessus)) {
    return 'couronnement horizontal ou axe indéterminé';
  }
  const couronne = Array.from({ length: 17 }, (_, i) => {
    const t = axe.long * (i / 16 - 0.5);
    return dessus - sol(enCarte(axe.x + t * axe.hx, metres), enCarte(axe.z + t * axe.hz, metres));
  });
  const { bas } = profil(lis('tout'), axe, 13);
  return {
    flotte: bas.length ? min(bas) : 0,
    enterre: max(couronne),
    dits: [
      'toute la fondation du muret est au-dessus du sol',
      'le couronnement horizontal est entièrement sous le sol',
    ],
  };
}

const REGLES = { chalet, rocher, rail, kicker, muret };

/** Judges one placed object where it stands now. `metres` is the side of the map. */
export function diagnostiquePose(
  rec: recObjet,
  sol: Sol,
  metres: number = worldMeters,
): VerdictPose {
  const muetSur = (raison: string, famille: FamillePose | null = null): VerdictPose => ({
    etat: 'non-evalue',
    famille,
    ecart: null,
    raison,
  });
  if (!reglages.ENABLE_DIAGNOSTIC_POSE) return muetSur('diagnostic désactivé par le drapeau');
  if (!rec?.root || !sol) return muetSur('objet ou lecture du sol absent');
  const famille = famillePose(rec.type);
  if (!famille) return muetSur('famille sans règle de pose fiable');
  rec.root.updateWorldMatrix(true, true);
  const lis = (mode: keyof Formes) => pointsDe(rec.root, mode, sol, metres);
  const mesure = REGLES[famille]({ rec, sol, metres, lis });
  if (typeof mesure === 'string') return muetSur(mesure, famille);
  const { flotte, enterre, profondeur = HORS_SOL_M, dits } = mesure;
  // A wall's crown decides first: the wall is there to be slid on.
  if (enterre < -profondeur && (famille === 'muret' || !(flotte > HORS_SOL_M))) {
    return { etat: 'enterre', famille, ecart: -enterre, raison: dits[1] };
  }
  if (flotte > HORS_SOL_M) return { etat: 'flotte', famille, ecart: flotte, raison: dits[0] };
  return { etat: 'ok', famille, ecart: 0, raison: OK };
}
