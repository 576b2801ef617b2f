// Where snow leaves a runner, and how fast: the one law for spray and clods. Metres, seconds,
// radians.
import { lerpv } from '../../commun/calcul';
import { G3 } from './gerbe-reglages';

/** Lean in radians that counts as a full edge. */
const PLEINE_CARRE = 0.62;

export interface Point {
  x: number;
  y: number;
  z: number;
}

/** The sled as thrown snow sees it, written once an image. */
export interface EtatGerbe extends Point {
  /** Where it was in the image before: snow is born along the way between. */
  avant: Point;
  /** Snow under the sled. */
  gnd: number;
  /** Heading of the runners, and of the way. */
  hdg: number;
  trav: number;
  v: number;
  lean: number;
  yawRate: number;
  /** Depth in powder. */
  sink: number;
}

export const creeEtatGerbe = (): EtatGerbe => ({
  x: 0,
  y: 0,
  z: 0,
  avant: { x: 0, y: 0, z: 0 },
  gnd: 0,
  hdg: 0,
  trav: 0,
  v: 0,
  lean: 0,
  yawRate: 0,
  sink: 0,
});

/** One runner at work. Side 1 lies toward (`lx`, `lz`), which is the rider's left. */
export const creeRepere = () => ({
  side: 1,
  /** Forward and sideways. */
  hx: 0,
  hz: 1,
  lx: 1,
  lz: 0,
  /** Speed at which the runner slips sideways. */
  slip: 0,
  /** 0 flat, 1 on the edge. */
  edge: 0,
  /** Outward. */
  nx: 1,
  nz: 0,
  /** Speed of the jet, then cosine and sine of its rise; the same three for chunks. */
  vEj: 0,
  cp: 1,
  sp: 0,
  vCoin: 0,
  cpM: 1,
  spM: 0,
  /** What the sled carries along. */
  cx: 0,
  cz: 0,
});
export type RepereEjection = ReturnType<typeof creeRepere>;

/** Sideways speed of the runners. */
export const glissement = (st: EtatGerbe): number => Math.abs(st.v * Math.sin(st.trav - st.hdg));

export const partCarre = (lean: number): number => Math.min(1, Math.abs(lean) / PLEINE_CARRE);

/** Snow that a runner ploughs away, 0 to 1. */
export function partLabouree(st: EtatGerbe, slip: number): number {
  return Math.min(1, (st.sink * G3.EDGE_LEN * slip) / G3.VOL_REF);
}

/** Fills `e` for one throw from `side`; `vMul` and `phiMul` scale the jet's speed and rise. */
export function ejectionPrepare(
  st: EtatGerbe,
  side: number,
  e: RepereEjection,
  vMul = 1,
  phiMul = 1,
): RepereEjection {
  e.side = side;
  e.hx = Math.sin(st.hdg);
  e.hz = Math.cos(st.hdg);
  e.lx = e.hz;
  e.lz = -e.hx;
  e.slip = glissement(st);
  e.edge = partCarre(st.lean);
  e.nx = e.lx * side;
  e.nz = e.lz * side;
  e.vEj = (G3.EJ_K * e.slip + 0.35) * vMul;
  const phi = lerpv(G3.PHI_FLAT, G3.PHI_EDGE, e.edge) * phiMul * G3.PHI_MUL;
  e.cp = Math.cos(phi);
  e.sp = Math.sin(phi);
  e.cpM = Math.cos(G3.FAIL_ANG);
  e.spM = Math.sin(G3.FAIL_ANG);
  e.vCoin = ((e.slip / Math.max(0.3, e.cpM)) * G3.MOT_SLOW) / (1 + e.slip / G3.FRAG_REF);
  e.cx = Math.sin(st.trav) * st.v * G3.CARRY;
  e.cz = Math.cos(st.trav) * st.v * G3.CARRY;
  return e;
}

/** Birth place: `u` (0 to 1) along the way since the last image, `along` metres along the runner. */
export function pointEjection(
  st: EtatGerbe,
  e: RepereEjection,
  u: number,
  along: number,
  out: Point,
): void {
  const cote = e.side * G3.EDGE_OFF;
  out.x = lerpv(st.avant.x, st.x, u) + e.hx * along + e.lx * cote;
  out.y = lerpv(st.avant.y, st.y, u) + 0.04 + 0.1 * Math.random();
  out.z = lerpv(st.avant.z, st.z, u) + e.hz * along + e.lz * cote;
}

/** Velocity of loose snow that leaves with `part` of the jet's speed; `monte` lifts it. */
export function vitesseEjection(e: RepereEjection, part: number, monte: number, out: Point): void {
  const v = e.vEj * part;
  out.x = e.nx * e.cp * v * G3.ETALE_EXAG + e.cx;
  out.y = e.sp * v * monte * G3.HAUT_EXAG;
  out.z = e.nz * e.cp * v * G3.ETALE_EXAG + e.cz;
}

/** The same of a chunk or a clod; `rm` (0 to 1) sets fast ones apart from slow ones. */
export function vitesseMorceau(e: RepereEjection, rm: number, out: Point): void {
  const v = e.vCoin * (0.7 + 0.6 * rm);
  out.x = e.nx * e.cpM * v + e.cx * G3.CARRY_MOT;
  out.y = e.spM * v;
  out.z = e.nz * e.cpM * v + e.cz * G3.CARRY_MOT;
}
