// Clods that the runner tears out: they fly with the spray, land, roll a little and lie there until
// the rider is far away. Metres, seconds.

import {
  Color,
  DynamicDrawUsage,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshLambertMaterial,
  Quaternion,
  Vector3,
} from 'three';
import { lerpv } from '../../commun/calcul';
import { hasardDans } from '../../commun/hasard';

import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { neigeEmissif, neigeSuit, POUDREUSE } from '../../terrain/neige/neige';
import {
  creeRepere,
  type EtatGerbe,
  ejectionPrepare,
  type Point,
  partLabouree,
  pointEjection,
  vitesseMorceau,
} from './gerbe-ejection';
import { G3 } from './gerbe-reglages';
import type { GerbeV3 } from './gerbe-v3';
import { formeBloc } from './mottes-forme';

export const MB = {
  MAX: 900,
  /** Share of the clods that a runner tears out where it ploughs nothing. */
  PLANCHER: 0.12,
  /** Small clods brake more, large ones less, by this share. */
  K_TAILLE: 0.2,
  /** They fly farther than a chunk of the spray. */
  PORTEE: 1.35,
  /** Time for which a torn clod still rides the runner, which throws it out of the turn. */
  T_CENTRIF: 0.11,
  G: 9.81,
  /** Share of its speed that a clod keeps as it lands. */
  GARDE_H: 0.55,
  FROT_ROUL: 3.4,
  V_ARRET: 0.35,
  /** Blocks slide more than they roll. */
  ROUL_BRIDE: 0.55,
  SPIN_VOL: 9,
  /** Share of a lying clod that the snow hides. */
  ENFOUI: 0.34,
  /** Distance from the rider at which a clod is taken back. */
  RETRAIT_M: 90,
  MARQ_IMPACT: 0.55,
  MARQ_ROUL: 0.3,
  MARQ_PAS_M: 0.09,
  MARQ_MAX: 1200,
  /** Share of its colour that a clod shines by itself: without it small ones look like gravel. */
  EMISSIF: 0.25,
  FORMES: 4,
};

const creeMotte = () => ({
  p: new Vector3(),
  v: new Vector3(),
  /** Edge. */
  t: 0,
  /** Factor of the drag. */
  k: 1,
  forme: 0,
  q: new Quaternion(),
  /** Turn in rad/s. */
  w: new Vector3(),
  posee: false,
  touche: false,
  /** Rolled since the last mark, and since birth. */
  roule: 0,
  rTot: 0,
});
type Motte = ReturnType<typeof creeMotte>;

/** A hollow that a clod left: radius, strength, and a number of its own. */
const creeMarque = () => ({ x: 0, z: 0, r: 0, f: 0, g: 0 });

/** The first `vivantes` fly, roll or lie; the others wait. */
let mottes: Motte[] = [];
let vivantes = 0;
let maillages: InstancedMesh[] = [];
let matiere: MeshLambertMaterial | null = null;

/** The first `nMarques` are there. */
const marques = Array.from({ length: MB.MARQ_MAX }, creeMarque);
let nMarques = 0;
let ancienne = 0;
let serie = 0;

/** Part of a clod that is still owed. */
let du = 0;
let emises = 0;

const repere = creeRepere();
const autreRepere = creeRepere();
const lieu: Point = { x: 0, y: 0, z: 0 };
const vitesse: Point = { x: 0, y: 0, z: 0 };
const _axe = new Vector3();
const _tour = new Quaternion();
const _taille = new Vector3();
const _pose = new Matrix4();

/** Once. `habille` puts the sheen of the game's snow on their material. */
export function mottesInstalle(habille: (m: Material) => void): void {
  matiere = neigeSuit(new MeshLambertMaterial({ color: POUDREUSE }), MB.EMISSIF);
  mottesBlancheur(MB.EMISSIF);
  habille(matiere);
  mottes = Array.from({ length: MB.MAX }, creeMotte);
  maillages = Array.from({ length: MB.FORMES }, (_, k) => {
    const m = new InstancedMesh(formeBloc(0x51ed0 + 7919 * k), matiere!, MB.MAX);
    m.name = `mottes${k}`;
    m.count = 0;
    // What moves has no bounds to be judged by.
    m.frustumCulled = false;
    m.userData.pasDeTri = true;
    m.instanceMatrix.setUsage(DynamicDrawUsage);
    etatVue.scene.add(m);
    return m;
  });
}

/** Share of the clods that come: some always do, on a straight line and on groomed snow too. */
const partMottes = (st: EtatGerbe, slip: number): number =>
  lerpv(MB.PLANCHER, 1, partLabouree(st, slip));

/** Tears out what a runner owes for `dt` seconds; called with every throw of the spray. */
export function mottesSeme(
  st: EtatGerbe,
  side: number,
  intensity: number,
  scale: number,
  dt: number,
): void {
  if (!matiere || !(st.v > 0.4)) return;
  const e = ejectionPrepare(st, side, repere);
  const laboure = partMottes(st, e.slip);
  du += G3.MB_DEBIT * laboure * scale * (0.35 + 0.65 * Math.min(1, intensity)) * dt;
  const n = Math.floor(du);
  if (n <= 0) return;
  du -= n;
  const autre = ejectionPrepare(st, -side, autreRepere);
  // Out of the turn, whichever runner it comes from.
  const dehors = Math.sign(st.lean || -st.yawRate);
  const pousse = dehors * Math.abs(st.v * st.yawRate) * MB.T_CENTRIF;
  const petite = Math.max(0.02, G3.MB_TMIN);
  const ecart = Math.max(0, G3.MB_TMAX - petite) * (0.35 + 0.65 * laboure);
  for (let i = 0; i < n && vivantes < MB.MAX; i++) {
    const r = Math.random() < 0.5 + 0.5 * e.edge ? e : autre;
    pointEjection(st, r, Math.random(), (Math.random() - 0.28) * G3.EDGE_LEN, lieu);
    vitesseMorceau(r, Math.random(), vitesse);
    vitesse.x = vitesse.x * MB.PORTEE + e.lx * pousse;
    vitesse.z = vitesse.z * MB.PORTEE + e.lz * pousse;
    motteNait(lieu, vitesse, petite, ecart);
  }
}

/** Lets the next clod go; `ecart` is how much larger than `petite` it may be. */
function motteNait(p: Point, v: Point, petite: number, ecart: number): void {
  const m = mottes[vivantes++];
  m.p.copy(p);
  m.v.copy(v);
  // Most are small.
  const grandeur = Math.random() ** 2;
  m.t = petite + ecart * grandeur;
  m.k = ecart > 0 ? 1 + MB.K_TAILLE * (1 - 2 * grandeur) : 1;
  m.forme = Math.floor(MB.FORMES * Math.random());
  m.q.set(hasard(), hasard(), hasard(), hasard()).normalize();
  m.w.set(hasard(), hasard(), hasard()).multiplyScalar(2 * MB.SPIN_VOL);
  m.posee = m.touche = false;
  m.roule = m.rTot = 0;
  emises++;
}

/** Snow that stuck under the runners and comes off as the sled takes off. Waiting: nobody calls for it. */
export const LACHE = {
  N: [10, 18] as const,
  /** These clods are packed: larger than torn ones. */
  TAILLE: 1.2,
  /** Shares of the sled's speed that they keep, along and upward. */
  GARDE: 1,
  MONTE: 1,
  /** Metres a second by which they part. */
  DISPERSE: 0.9,
  /** From the axis to each runner. */
  ECART: 0.3,
  /** Puffs of a veil of dust, and how they are born and fly. */
  POUSSIERE: 0,
  PO_ETAL: 0.55,
  PO_HAUT: 0.35,
  PO_EMPORT: 0.95,
  PO_LARGE: 1.1,
  PO_MONTE: 0.9,
  PO_VIE: [0.8, 1.5] as const,
  PO_TAILLE: [0.28, 0.7] as const,
  PO_FREIN: 1.15,
};

/** A take-off: the point between the runners, the way, and the speeds along it and upward. */
export interface Decollage extends Point {
  dx?: number;
  dz?: number;
  v?: number;
  vy?: number;
  /** Scale of the quantity. */
  ech?: number;
  poussiereSeule?: boolean;
  sol?: number;
}

/** Answers how many clods came off. `gerbe` lets the dust go. */
export function mottesLache(o?: Decollage | null, gerbe?: Pick<GerbeV3, 'souffle'> | null): number {
  if (!matiere || !o) return 0;
  const { x, y, z, dx = 0, dz = 1, v = 0, vy = 0, ech = 1, sol = y } = o;
  const R = Math.random;
  const petite = Math.max(0.02, G3.MB_TMIN) * LACHE.TAILLE;
  const ecart = Math.max(0, G3.MB_TMAX * LACHE.TAILLE - petite);
  const voulues = o.poussiereSeule ? 0 : Math.trunc(Math.round(hasardDans(LACHE.N)) * ech);
  const n = Math.min(voulues, MB.MAX - vivantes);
  const garde = v * LACHE.GARDE;
  for (let i = 0; i < n; i++) {
    const cote = (R() < 0.5 ? -1 : 1) * LACHE.ECART;
    lieu.x = x + dz * cote;
    lieu.y = y;
    lieu.z = z - dx * cote;
    vitesse.x = dx * garde + 2 * hasard() * LACHE.DISPERSE;
    vitesse.y = vy * LACHE.MONTE * (0.75 + 0.5 * R());
    vitesse.z = dz * garde + 2 * hasard() * LACHE.DISPERSE;
    motteNait(lieu, vitesse, petite, ecart);
  }
  const bouffees = gerbe ? Math.round(LACHE.POUSSIERE * ech) : 0;
  for (let i = 0; i < bouffees; i++) {
    const a = 2 * Math.PI * R();
    const loin = Math.sqrt(R()) * LACHE.PO_ETAL;
    const k = garde * LACHE.PO_EMPORT * (0.55 + 0.6 * R());
    gerbe!.souffle({
      x: x + Math.cos(a) * loin,
      y: y + LACHE.PO_HAUT * (0.2 + 0.9 * R()),
      z: z + Math.sin(a) * loin,
      vx: dx * k + hasard() * LACHE.PO_LARGE,
      vy: vy * LACHE.MONTE * 0.5 + LACHE.PO_MONTE * R(),
      vz: dz * k + hasard() * LACHE.PO_LARGE,
      vie: hasardDans(LACHE.PO_VIE),
      taille: hasardDans(LACHE.PO_TAILLE),
      dg: LACHE.PO_FREIN,
      sol,
    });
  }
  return Math.max(0, n);
}

const hasard = (): number => Math.random() - 0.5;

/** Each image: moves the clods and forgets those that the rider has left behind. */
export function updateMottesBlocs(dt: number): void {
  if (!matiere) return;
  const { x, z } = etatVue.rider.position;
  for (let i = vivantes - 1; i >= 0; i--) {
    const m = mottes[i];
    if ((m.p.x - x) ** 2 + (m.p.z - z) ** 2 > MB.RETRAIT_M ** 2) {
      vivantes--;
      mottes[i] = mottes[vivantes];
      mottes[vivantes] = m;
    } else if (!m.posee) avance(m, dt);
  }
  oublieMarques(x, z);
  dessine();
}

function avance(m: Motte, dt: number): void {
  const { p, v } = m;
  v.multiplyScalar(Math.exp(-G3.DRAG_MOTTE * (1 + G3.DRAG_QUAD * v.length()) * m.k * dt));
  v.y -= MB.G * dt;
  p.addScaledVector(v, dt);
  const sol = hDessineXZ(p.x, p.z);
  const assise = sol + m.t * (0.5 - MB.ENFOUI);
  if (p.y <= assise) {
    p.y = assise;
    v.y = 0;
    roule(m, dt);
  }
  const w = m.w.length();
  if (w > 1e-4) m.q.premultiply(_tour.setFromAxisAngle(_axe.copy(m.w).divideScalar(w), w * dt));
}

/** On the snow: a first mark where it fell, then one every few centimetres. */
function roule(m: Motte, dt: number): void {
  const { p, v } = m;
  if (!m.touche) {
    m.touche = true;
    v.multiplyScalar(MB.GARDE_H);
    marque(p.x, p.z, 0.55 * m.t, MB.MARQ_IMPACT);
  }
  const vh = v.length();
  if (vh < MB.V_ARRET) {
    m.posee = true;
    v.setScalar(0);
    m.w.setScalar(0);
    return;
  }
  v.multiplyScalar(Math.exp(-MB.FROT_ROUL * dt));
  m.roule += vh * dt;
  m.rTot += vh * dt;
  m.w.set(v.z, 0, -v.x).multiplyScalar(MB.ROUL_BRIDE / Math.max(0.02, m.t / 2));
  if (m.roule < MB.MARQ_PAS_M) return;
  m.roule -= MB.MARQ_PAS_M;
  marque(p.x, p.z, 0.45 * m.t, MB.MARQ_ROUL);
}

function marque(x: number, z: number, r: number, f: number): void {
  const plein = nMarques === MB.MARQ_MAX;
  const m = marques[plein ? ancienne : nMarques++];
  if (plein) ancienne = (ancienne + 1) % MB.MARQ_MAX;
  m.x = x;
  m.z = z;
  m.r = r;
  m.f = f;
  m.g = serie++;
}

function oublieMarques(x: number, z: number): void {
  for (let i = nMarques - 1; i >= 0; i--) {
    const m = marques[i];
    if ((m.x - x) ** 2 + (m.z - z) ** 2 <= 1.3 * MB.RETRAIT_M ** 2) continue;
    nMarques--;
    marques[i] = marques[nMarques];
    marques[nMarques] = m;
  }
}

function dessine(): void {
  for (const maillage of maillages) maillage.count = 0;
  for (let i = 0; i < vivantes; i++) {
    const { p, q, t, forme } = mottes[i];
    const maillage = maillages[forme];
    maillage.setMatrixAt(maillage.count++, _pose.compose(p, q, _taille.setScalar(t)));
  }
  for (const maillage of maillages) if (maillage.count) maillage.instanceMatrix.needsUpdate = true;
}

/** For painters of tracks: every mark within `demi` metres of a point along x and along z. */
export function mottesPourChaqueMarque(
  cx: number,
  cz: number,
  demi: number,
  visite: (x: number, z: number, r: number, f: number, rang: number) => void,
): number {
  let vues = 0;
  for (let i = 0; i < nMarques; i++) {
    const { x, z, r, f, g } = marques[i];
    if (Math.abs(x - cx) > demi || Math.abs(z - cz) > demi) continue;
    visite(x, z, r, f, g);
    vues++;
  }
  return vues;
}

/** No clod and no mark is left. */
export function mottesRaz(): void {
  vivantes = nMarques = ancienne = du = 0;
  dessine();
}

/** For authors: how much clods shine by themselves. */
export function mottesBlancheur(v: number): void {
  MB.EMISSIF = Math.max(0, v);
  if (!matiere) return;
  matiere.userData.__neigeEmissif = MB.EMISSIF;
  matiere.emissive = new Color(POUDREUSE).multiplyScalar(neigeEmissif(MB.EMISSIF));
}

export const mottesListe = (): readonly Motte[] => mottes.slice(0, vivantes);

/** For authors: what lies and flies now. */
export function mottesReleve() {
  const liste = mottesListe();
  const cm = (m: number): number => +(100 * m).toFixed(1);
  const moyenne = (l: readonly Motte[], de: (m: Motte) => number): number =>
    cm(l.reduce((s, m) => s + de(m), 0) / (l.length || 1));
  const posees = liste.filter((m) => m.posee).length;
  return {
    vivantes,
    posees,
    en_vol: vivantes - posees,
    emises,
    taille_moy_cm: moyenne(liste, (m) => m.t),
    roule_moy_cm: moyenne(
      liste.filter((m) => m.touche),
      (m) => m.rTot,
    ),
    marques: nMarques,
    pool: MB.MAX,
    retrait_m: MB.RETRAIT_M,
    debit: G3.MB_DEBIT,
    tmin_cm: cm(G3.MB_TMIN),
    tmax_cm: cm(G3.MB_TMAX),
  };
}
