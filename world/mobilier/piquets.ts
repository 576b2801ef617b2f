// Stakes that the sled knocks over: poles beside the pistes, crosses above rocks. They fly off with
// the blow, lie where they land and plant themselves again. None ever slows the sled.

import { type InstancedMesh, Matrix4, Quaternion, Vector3 } from 'three';
import { clampv, doux } from '../../commun/calcul';
import { CELL_M, cleCase, enCarte, wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatLuge, VITESSE_MS } from '../../etat/etat-luge';
import { sonneChoc } from '../../ride/chocs/choc';
import { hDessine } from '../../terrain/dessin/sol-dessine';

export const reglages = {
  /** Share of the sled's speed that a stake takes, and the share of that which lifts it. */
  JAL_EJECT: 0.55,
  JAL_LEVE: 0.38,
  /** Highest speed at which it leaves, in m/s. */
  JAL_V_MAX: 22,
  /** Radians per second for each m/s of the blow. */
  JAL_TOURNE: 0.55,
  /** Drag in the air per second, and gravity. */
  JAL_TRAINEE: 0.35,
  JAL_G: 9.81,
  /** Seconds that it lies, and that it takes to stand up. */
  JAL_RELEVE: 5,
  JAL_RELEVE_T: 0.55,
  /** Speed in m/s that sounds at full force. */
  JAL_V_SON: 18,
};

/** A longer step is no ride: the sled was moved, and must not mow down a whole piste. */
const PAS_MAX_M = 5;

export const DEBOUT = 0;
export const EN_VOL = 1;
const COUCHE = 2;
const SE_RELEVE = 3;

export interface Piquet {
  /** Its foot, its heading, its size, and its height in metres. */
  x: number;
  y: number;
  z: number;
  cap: number;
  echelle: number;
  H: number;
  /** The mesh that draws it, and its number there. */
  lot: InstancedMesh;
  j: number;
  etat: number;
  /** Seconds in this state. */
  t: number;
  /** Its middle, around which it tumbles, and how far it has turned from where it stands. */
  centre: Vector3;
  q: Quaternion;
  vitesse: Vector3;
  axe: Vector3;
  w: number;
  /** How it came to lie. */
  centreCouche: Vector3;
  qCouche: Quaternion;
}

/** Stakes of one kind. */
export interface Piquets {
  liste: Piquet[];
  /** By the cell of their foot. */
  grille: Map<number, Piquet[]>;
  /** Those that don't stand. */
  bouges: Piquet[];
  /** Half their width in metres, across their heading; 0 is a bare stem. */
  bras: number;
  /** Height of the middle of one that lies. */
  couche: number;
  /** Share of the common spin that they take, and the least spin. */
  tourne: number;
  tourneMin: number;
}

export function creePiquets(
  forme: Pick<Piquets, 'bras' | 'couche' | 'tourne' | 'tourneMin'>,
): Piquets {
  return { liste: [], grille: new Map(), bouges: [], ...forme };
}

const _q = new Quaternion();
const _pied = new Vector3();
const _echelle = new Vector3();
const _m = new Matrix4();
const HAUT = new Vector3(0, 1, 0);

/** Draws a stake as it is. Its model stands on its foot, but turns about its middle. */
function pose({ lot, j, cap, echelle, H, centre, q }: Piquet): void {
  _pied
    .set(0, -H / 2, 0)
    .applyQuaternion(q)
    .add(centre);
  _q.setFromAxisAngle(HAUT, cap).premultiply(q);
  lot.setMatrixAt(j, _m.compose(_pied, _q, _echelle.setScalar(echelle)));
  lot.instanceMatrix.needsUpdate = true;
}

function milieu({ x, y, z, H }: Piquet, sortie: Vector3): Vector3 {
  return sortie.set(x, y + H / 2, z);
}

function repose(p: Piquet): void {
  milieu(p, p.centre);
  p.q.identity();
  p.etat = DEBOUT;
  pose(p);
}

/** Adds a stake that stands, as copy `j` of `lot`. */
export function plantePiquet(
  piquets: Piquets,
  place: Pick<Piquet, 'x' | 'y' | 'z' | 'cap' | 'echelle' | 'H' | 'lot' | 'j'>,
): Piquet {
  const piquet: Piquet = {
    ...place,
    etat: DEBOUT,
    t: 0,
    centre: new Vector3(),
    q: new Quaternion(),
    vitesse: new Vector3(),
    axe: new Vector3(),
    w: 0,
    centreCouche: new Vector3(),
    qCouche: new Quaternion(),
  };
  repose(piquet);
  piquets.liste.push(piquet);
  const cle = cleCase(place.x, place.z);
  const cellule = piquets.grille.get(cle);
  if (cellule) cellule.push(piquet);
  else piquets.grille.set(cle, [piquet]);
  return piquet;
}

/** Takes all stakes of a kind off the mountain; their lots are the caller's. */
export function arrachePiquets({ liste, grille, bouges }: Piquets): void {
  liste.length = bouges.length = 0;
  grille.clear();
}

/** Whether a stake has its foot within `metres`, less than a cell, of x, z. */
export function piquetPres({ grille }: Piquets, x: number, z: number, metres: number): boolean {
  const coins = [-metres, metres].flatMap((dx) => [-metres, metres].map((dz) => [x + dx, z + dz]));
  return coins.some(([cx, cz]) =>
    grille.get(cleCase(cx, cz))?.some((p) => Math.hypot(p.x - x, p.z - z) < metres),
  );
}

/** Squared distance of a point from the segment a b. */
function ecart2(px: number, pz: number, ax: number, az: number, bx: number, bz: number): number {
  const dx = bx - ax;
  const dz = bz - az;
  const l2 = dx * dx + dz * dz;
  const t = l2 > 1e-9 ? clampv(((px - ax) * dx + (pz - az) * dz) / l2, 0, 1) : 0;
  return (px - ax - t * dx) ** 2 + (pz - az - t * dz) ** 2;
}

/** On which side of the line a b the point c lies. */
function aGauche(ax: number, az: number, bx: number, bz: number, cx: number, cz: number): boolean {
  return (bx - ax) * (cz - az) - (bz - az) * (cx - ax) > 0;
}

/** Whether the way of the sled passes within `marge` metres of a stake's arms. */
function touche(
  { x, z, cap }: Piquet,
  bras: number,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  marge: number,
): boolean {
  const ex = Math.cos(cap) * bras;
  const ez = -Math.sin(cap) * bras;
  const ax = x - ex;
  const az = z - ez;
  const bx = x + ex;
  const bz = z + ez;
  const croise =
    aGauche(ax, az, bx, bz, x0, z0) !== aGauche(ax, az, bx, bz, x1, z1) &&
    aGauche(x0, z0, x1, z1, ax, az) !== aGauche(x0, z0, x1, z1, bx, bz);
  if (croise) return true;
  const m2 = marge * marge;
  return (
    ecart2(x0, z0, ax, az, bx, bz) <= m2 ||
    ecart2(x1, z1, ax, az, bx, bz) <= m2 ||
    ecart2(ax, az, x0, z0, x1, z1) <= m2 ||
    ecart2(bx, bz, x0, z0, x1, z1) <= m2
  );
}

/** Knocks over what stands within `marge` metres of the sled's way in this step; answers how many. */
export function frappePiquets(piquets: Piquets, marge: number): number {
  const { prevU, prevV, rx, rz, ry: hauteur, s } = etatLuge;
  const x0 = wX(prevU);
  const z0 = wZ(prevV);
  const x1 = wX(rx);
  const z1 = wZ(rz);
  const metres = Math.hypot(x1 - x0, z1 - z0);
  if (metres > PAS_MAX_M) return 0;
  const portee = piquets.bras + marge;
  const iFin = Math.trunc((Math.max(x0, x1) + portee) / CELL_M);
  const kFin = Math.trunc((Math.max(z0, z1) + portee) / CELL_M);
  const dx = metres > 3e-5 ? (x1 - x0) / metres : 0;
  const dz = metres > 3e-5 ? (z1 - z0) / metres : 0;
  let n = 0;
  for (let i = Math.trunc((Math.min(x0, x1) - portee) / CELL_M); i <= iFin; i++) {
    for (let k = Math.trunc((Math.min(z0, z1) - portee) / CELL_M); k <= kFin; k++) {
      for (const p of piquets.grille.get(cleCase(i * CELL_M, k * CELL_M)) ?? VIDE) {
        if (p.etat !== DEBOUT || hauteur > p.y + p.H) continue;
        if (!touche(p, piquets.bras, x0, z0, x1, z1, marge)) continue;
        abatPiquet(piquets, p, dx, dz, Math.abs(s) * VITESSE_MS);
        n++;
      }
    }
  }
  return n;
}

const VIDE: readonly Piquet[] = [];

/** Sends a stake off along dx, dz, which is of length 1, or 0 when the sled stands. */
export function abatPiquet(
  piquets: Piquets,
  p: Piquet,
  dx: number,
  dz: number,
  vitesse: number,
): void {
  const r = reglages;
  const v = Math.min(r.JAL_V_MAX, Math.max(0.6, vitesse) * r.JAL_EJECT);
  try {
    sonneChoc('poteau', Math.min(1, vitesse / r.JAL_V_SON));
  } catch (e) {
    muet(e, 'piquets:son');
  }
  p.etat = EN_VOL;
  p.t = 0;
  p.vitesse.set(dx * v, r.JAL_LEVE * v, dz * v);
  // Two in a row never fall alike.
  const g = (Math.random() - 0.5) * 0.5;
  p.axe.set(dx * g - dz, 0.6 * g, dx + dz * g).normalize();
  p.w = Math.max(piquets.tourneMin, vitesse * r.JAL_TOURNE * piquets.tourne);
  if (!piquets.bouges.includes(p)) piquets.bouges.push(p);
}

function solSous({ centre, y }: Piquet): number {
  const u = enCarte(centre.x);
  const v = enCarte(centre.z);
  return u > 0 && u < 1 && v > 0 && v < 1 ? hDessine(u, v) : y;
}

function vole(p: Piquet, dt: number, couche: number): void {
  const { vitesse, centre, q, axe } = p;
  vitesse.y -= reglages.JAL_G * dt;
  vitesse.multiplyScalar(Math.max(0, 1 - reglages.JAL_TRAINEE * dt));
  centre.addScaledVector(vitesse, dt);
  q.premultiply(_q.setFromAxisAngle(axe, p.w * dt));
  const sol = solSous(p) + couche;
  if (centre.y > sol) return;
  centre.y = sol;
  p.etat = COUCHE;
  p.t = 0;
  // Flat along its way; one that rose straight up comes down upright.
  const l = Math.hypot(vitesse.x, vitesse.z);
  if (l > 0) q.setFromAxisAngle(axe.set(-vitesse.z / l, 0, vitesse.x / l), Math.PI / 2);
  else q.identity();
  p.centreCouche.copy(centre);
  p.qCouche.copy(q);
}

/** True once it stands. */
function seReleve(p: Piquet): boolean {
  const k = Math.min(1, p.t / reglages.JAL_RELEVE_T);
  const part = doux(k);
  p.centre.lerpVectors(p.centreCouche, milieu(p, _pied), part);
  p.q.identity().slerp(p.qCouche, 1 - part);
  return k === 1;
}

/** Each image: moves those that don't stand. */
export function bougePiquets({ bouges, couche }: Piquets, dt: number): void {
  if (!(dt > 0)) return;
  for (let i = bouges.length - 1; i >= 0; i--) {
    const p = bouges[i];
    p.t += dt;
    if (p.etat === COUCHE) {
      if (p.t < reglages.JAL_RELEVE) continue;
      p.etat = SE_RELEVE;
      p.t = 0;
    } else if (p.etat === EN_VOL) {
      vole(p, dt, couche);
      pose(p);
    } else if (seReleve(p)) {
      repose(p);
      bouges.splice(i, 1);
    } else pose(p);
  }
}

/** Stands all up again at once; answers how many lay or flew. */
export function redressePiquets({ bouges }: Piquets): number {
  const n = bouges.length;
  for (const p of bouges) repose(p);
  bouges.length = 0;
  return n;
}
