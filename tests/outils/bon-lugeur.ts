// A good rider on the keyboard: medals refer to his times. He aims at the gates, pumps where he sees
// the snow bend, spends his GO, and brakes on the straight before a bend that he couldn't hold. What he
// sees reaches his fingers late, and no two of his rides are the same.

import { keys } from '../../commandes/touches';
import { wX, wZ } from '../../commun/coordonnees';
import type { Chemin } from '../../etat/etat-descente';
import { lugeEcrite as e, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { pasEssai } from '../../game/image/pas-simulation';
import { enChemin, franchie, longueurDe, porteCourse } from '../../modes/courses/course';
import { couloirDe, sortieCourse } from '../../modes/courses/course-couloir';
import {
  avanceSlalom,
  nouvelEtatSlalom,
  type PorteSlalom,
  portesSlalomCourse,
  SLALOM_PENALITE_MS,
  termineSlalom,
} from '../../modes/courses/slalom-courses';
import { poseEnAmont } from '../../modes/descentes/depart-pose';
import { carveLeanV2, reglages as glisse } from '../../ride/glisse/glisse-v2';
import { pasLuge } from '../../ride/glisse/pas-luge';
import { courbureMini, goArme, REPOS_S } from '../../ride/glisse/pompage';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { G_JEU } from '../../ride/vol/saut';
import { angleProche } from '../../terrain/formes/versants';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { avalancheArme, updateAvalanches } from '../../world/avalanches/avalanches';
import type { Epreuve } from './epreuves';
import { devant, pied } from './pilote';

/** Steps from seeing to pressing, and those for which a finger at least stays where it is. */
const RETARD = 12;
const GESTE = 5;
/** Steps from one push to the next: as soon as the game counts another, or a moment later. */
const REPOS = REPOS_S / PAS_S;
/** Share of the edge's hold on which he counts in a bend, and how he slows before it, in m/s². */
const CONFIANCE = 0.94;
const FREINE = 8;
/** Metres between the points of his line. */
const PAS_M = 6;
const ABANDON_S = 150;

export interface Manche {
  /** Seconds with all penalties, or Infinity when he never arrives. */
  temps: number;
  /** Gates missed, of so many. */
  ratees: number;
  portes: number;
  /** Seconds outside the corridor. */
  dehors: number;
  pompes: number;
  kmh: number;
}

/** What the fingers hold in one step. */
interface Doigts {
  cote: number;
  pousse: boolean;
  go: boolean;
  frein: boolean;
}

/** A line that swings to each gate and passes it inside of its inner pole. */
function parLesPortes(chemin: Chemin, portes: PorteSlalom[], alea: () => number): Chemin {
  const total = longueurDe(chemin);
  const bouts = [{ s: 0, o: 0 }];
  for (const { x, z, distance, largeur, cote } of portes) {
    const pied = enChemin(chemin, distance);
    const poteau = Math.hypot(x - pied.x, z - pied.z) - largeur / 2;
    bouts.push({ s: distance, o: cote * (poteau + 1 + 0.8 * alea()) });
  }
  bouts.push({ s: total, o: 0 });
  const points: [number, number][] = [];
  for (let s = 0, k = 1; s < total; s += PAS_M) {
    while (s > bouts[k].s) k++;
    const [a, b] = [bouts[k - 1], bouts[k]];
    const o = a.o + ((b.o - a.o) * (1 - Math.cos((Math.PI * (s - a.s)) / (b.s - a.s)))) / 2;
    const { x, z, dx, dz } = enChemin(chemin, s);
    points.push([x - dz * o, z + dx * o]);
  }
  // Nobody aims at a finish line, but through it.
  const { x, z, dx, dz } = enChemin(chemin, total);
  points.push([x, z], [x + 30 * dx, z + 30 * dz]);
  return points;
}

/** Speed in m/s at which he may reach each point of a line, with the bends after it in mind. */
function limites(points: Chemin): number[] {
  const cap = (k: number): number =>
    Math.atan2(points[k + 3][0] - points[k][0], points[k + 3][1] - points[k][1]);
  const v = points.map((_, k) => {
    if (k < 3 || k > points.length - 5) return 99;
    const courbure = Math.abs(angleProche(cap(k) - cap(k - 3))) / (3 * PAS_M);
    const tenue = (CONFIANCE * glisse.G2_GRIP) / Math.max(1e-4, courbure);
    return tenue ** (1 / (1 + glisse.G2_V_POW));
  });
  for (let k = v.length - 2; k >= 0; k--) {
    v[k] = Math.min(v[k], Math.sqrt(v[k + 1] ** 2 + 2 * FREINE * PAS_M));
  }
  return v;
}

/** Where the sled will be, and how it will lean, once the fingers have done what they are about to. */
function prevoit(file: readonly Doigts[]) {
  const v = Math.max(6, e.s * VITESSE_MS);
  let [x, z, cap, lean] = [wX(e.rx), wZ(e.rz), e.tyaw, e.carveLean];
  for (const { cote } of file) {
    if (!e.airborne) lean = carveLeanV2(lean, cote);
    const tenue = Math.min(glisse.G2_GRIP, G_JEU * Math.tan(Math.abs(lean)));
    cap -= (Math.sign(lean) * tenue * PAS_S) / v ** glisse.G2_V_POW;
    x += Math.sin(cap) * v * PAS_S;
    z += Math.cos(cap) * v * PAS_S;
  }
  return { x, z, cap, lean, v };
}

/** The key, or none, that brings the lean closest to what a turn of `omega` rad/s needs. */
function touche(lean: number, omega: number, v: number): number {
  const tenue = Math.min(glisse.G2_GRIP, Math.abs(omega) * v ** glisse.G2_V_POW);
  const voulu = -Math.sign(omega) * Math.atan(tenue / G_JEU);
  const ecart = (cote: number): number => {
    let l = lean;
    for (let n = 0; n < GESTE; n++) l = carveLeanV2(l, cote);
    return Math.abs(l - voulu);
  };
  return [0, -1, 1].reduce((a, b) => (ecart(b) < ecart(a) ? b : a));
}

function appuie({ cote, pousse, go, frein }: Doigts): void {
  keys.ArrowLeft = cote < 0;
  keys.ArrowRight = cote > 0;
  keys.ArrowUp = pousse;
  keys.ShiftLeft = go;
  keys.KeyS = frein;
}

/** His head: called in each step, it answers what the fingers will do `RETARD` steps later. */
function creeTete(points: Chemin, alea: () => number) {
  const limite = limites(points);
  let k = 0;
  let cote = 0;
  /** Steps since the last push, and until he thinks of another. */
  let pousse = 0;
  let repos = 0;
  return (file: readonly Doigts[], n: number): Doigts => {
    const { x, z, cap, lean, v } = prevoit(file);
    const p = pied(points, k, x, z);
    k = p.k;
    if (n % GESTE === 0) {
      const loin = Math.max(12, 0.6 * v);
      const [cx, cz] = devant(points, k, loin - p.reste);
      const angle = angleProche(Math.atan2(cx - x, cz - z) - cap);
      cote = e.airborne ? 0 : touche(lean, (2 * v * Math.sin(angle)) / loin, v);
    }
    const bientot = limite[Math.min(limite.length - 1, k + Math.round((0.8 * v) / PAS_M))];
    const presse = !e.airborne && v < Math.min(limite[k], bientot) - 3;
    const bosse = Math.abs(pasLuge.courbure) > courbureMini();
    pousse++;
    if (pousse > repos && presse && bosse && e.started) {
      pousse = 0;
      repos = REPOS * (1 + 0.25 * alea());
    }
    return {
      cote,
      // The first push sets the sled off.
      pousse: !e.started || pousse < 10,
      go: presse && goArme() && n % 12 < 6,
      // A braked sled skids: he does it before he turns.
      frein: v > limite[k] + 2 && cote === 0,
    };
  };
}

/** Rides once; another `graine` is another ride. */
export function manche({ chemin, course, anneau = 0 }: Epreuve, graine: number): Manche {
  const alea = creeTirage(graine);
  const portes = course ? portesSlalomCourse(course) : [];
  const couloir = course && couloirDe([], course);
  const arrivee = course && porteCourse(course, 'arrivee');
  const slalom = nouvelEtatSlalom();
  const points = parLesPortes(chemin, portes, alea);
  const tete = creeTete(points, alea);
  const depart = enChemin(chemin, 0);
  const pose = poseEnAmont(depart, [depart.dx, depart.dz]);
  avalancheArme();
  lugePosee(pose.u, pose.v, pose.cap);
  e.windT = 60 * alea();

  const r: Manche = {
    temps: Infinity,
    ratees: 0,
    portes: portes.length,
    dehors: 0,
    pompes: 0,
    kmh: 0,
  };
  const repos: Doigts = { cote: 0, pousse: false, go: false, frein: false };
  const file = Array<Doigts>(RETARD).fill(repos);
  let parti = -1;
  for (let n = 0; n < ABANDON_S / PAS_S; n++) {
    const [ax, az, repit] = [wX(e.rx), wZ(e.rz), e.pumpRewardCD];
    file.push(tete(file, n));
    appuie(file.shift()!);
    pasEssai();
    updateAvalanches(PAS_S);
    const [bx, bz] = [wX(e.rx), wZ(e.rz)];
    if (e.pumpRewardCD > repit) r.pompes++;
    r.kmh = Math.max(r.kmh, 3.6 * VITESSE_MS * e.s);
    const devantArche = (bx - depart.x) * depart.dx + (bz - depart.z) * depart.dz < 0;
    if (parti < 0 && !devantArche) parti = n;
    avanceSlalom(slalom, portes, ax, az, bx, bz);
    if (couloir && sortieCourse(couloir, bx, bz) > 0.5) r.dehors += PAS_S;
    const arrive = arrivee ? franchie(arrivee, ax, az, bx, bz) : Math.hypot(bx, bz) >= anneau;
    if (!arrive) continue;
    termineSlalom(slalom, portes);
    r.ratees = slalom.ratees;
    r.temps = (n - parti) * PAS_S + r.dehors + (r.ratees * SLALOM_PENALITE_MS) / 1000;
    break;
  }
  appuie(repos);
  return r;
}

/** Lowest whole second, in ms, that four of twelve rides reach. */
export function tempsOr(manches: readonly Manche[]): number {
  const temps = manches.map((m) => m.temps).sort((a, b) => a - b);
  return 1000 * Math.ceil(temps[3]);
}
