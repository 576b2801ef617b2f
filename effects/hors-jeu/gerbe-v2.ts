// The earlier law by which runners throw snow, kept to compare: a fan that opens with the skid, of
// grains and powder alone. Sleeps until `ENABLE_GERBE_V3` is off.
import { clampv, lerpv } from '../../commun/calcul';
import { etatLuge } from '../../etat/etat-luge';
import {
  creeRepere,
  type EtatGerbe,
  ejectionPrepare,
  glissement,
  type Point,
  partCarre,
  pointEjection,
} from '../gerbe/gerbe-ejection';
import { G3 } from '../gerbe/gerbe-reglages';
import { GerbeV3, GRAIN, POUDRE } from '../gerbe/gerbe-v3';

/** What differs from today's settings. Metres, seconds, radians. */
export const G2 = {
  MAX: 4600,
  OP: 0.3,
  /** Speed of the jet for each m/s of slip, and its rise with the runner flat and on its edge. */
  EJ_K: 0.62,
  PHI_FLAT: 0.26,
  PHI_EDGE: 0.92,
  /** How far the fan opens without a skid and in a full one. */
  SPREAD_MIN: 0.14,
  SPREAD_MAX: 0.95,
  G_POWDER: 1.9,
  DRAG_POWD: 2.6,
  DRAG_QUAD: 0.16,
  SETTLE: 0.86,
};

const repere = creeRepere();
const lieu: Point = { x: 0, y: 0, z: 0 };
const vitesse: Point = { x: 0, y: 0, z: 0 };

export class GerbeV2 extends GerbeV3 {
  protected override readonly loi = G2;
  /** The snow of landings and avalanches keeps today's dress. */
  private duPatin = false;

  constructor() {
    super({ max: G2.MAX, opacity: G2.OP, eclairee: true });
  }

  protected override habille(i: number, vie: number, R: () => number): void {
    super.habille(i, vie, R);
    if (!this.duPatin || this.matiere[i] !== POUDRE) return;
    this.gy[i] = G2.G_POWDER;
    this.dg[i] = G2.DRAG_POWD;
  }

  override lance(
    st: EtatGerbe,
    n: number,
    side: number,
    intensity: number,
    vMul: number,
    phiMul: number,
  ): void {
    const e = ejectionPrepare(st, side, repere);
    const carre = partCarre(st.lean);
    const derape = clampv(etatLuge.rtSkid, 0, 1);
    const vEj =
      (G2.EJ_K * (0.85 * glissement(st) + 0.13 * st.v * Math.min(1, intensity)) + 0.5) * vMul;
    const phi = lerpv(G2.PHI_FLAT, G2.PHI_EDGE, carre) * phiMul;
    const dehors = side * (0.38 + 0.55 * derape + Math.min(0.45, 0.42 * Math.abs(st.yawRate)));
    const arriere = 0.92 - 0.34 * derape;
    const cap = Math.atan2(
      e.lx * dehors - Math.sin(st.trav) * arriere,
      e.lz * dehors - Math.cos(st.trav) * arriere,
    );
    const eventail = lerpv(G2.SPREAD_MIN, G2.SPREAD_MAX, derape);
    const dens = 0.55 + 0.45 * intensity;
    this.duPatin = true;
    for (let k = 0; k < n; k++) {
      const grain = Math.random() < G3.GRAIN * (0.35 + 0.65 * carre);
      pointEjection(st, e, (k + Math.random()) / n, (Math.random() - 0.28) * G3.EDGE_LEN, lieu);
      const a = cap + (Math.random() - 0.5) * eventail;
      const v = vEj * (grain ? 1.25 : 0.72) * (0.55 + 0.9 * Math.random());
      vitesse.x = Math.sin(a) * Math.cos(phi) * v + e.cx;
      vitesse.y = Math.sin(phi) * v * (0.6 + 0.85 * Math.random());
      vitesse.z = Math.cos(a) * Math.cos(phi) * v + e.cz;
      this.nait(grain ? GRAIN : POUDRE, lieu, vitesse, dens, st.gnd, 0);
    }
    this.duPatin = false;
  }
}
