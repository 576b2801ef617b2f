// Twin of the spray's engine for the trial: snow is thrown and dressed as ever, but flies on the
// graphics card.

import type { recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import type { Point } from '../gerbe/gerbe-ejection';
import { G3 } from '../gerbe/gerbe-reglages';
import { GerbeV3, type Matiere, MORCEAU, type Souffle } from '../gerbe/gerbe-v3';
import { RECEPTION_NEIGE, type Reception } from '../gerbe/reception-neige';
import type { CalculNeige } from './calcul-neige';
import {
  AERO_AVALANCHE,
  AERO_GERBE,
  proprietesGrain,
  proprietesGrainAvalanche,
} from './gerbe-aerodynamique';
import { creeCartes, type Dessin, ELARGI, POUF } from './neige-matiere-jeu';
import { ecrisObstacles, obstaclesProches } from './neige-obstacles-webgpu';
import type { SolNeige } from './neige-terrain-gpu';
import { GRAINE, VUE } from './passe-neige';
import { type BilanPouf, emetPoufReception } from './reception-pouf-physique';

export const FLAGS_NEIGE_JEU = Object.freeze({
  webgpu: false,
  pouf: false,
  ombres: false,
  obstacles: false,
  avalanche: false,
  gerbeAmple: false,
  poufAmple: false,
});
export type FlagsNeige = { -readonly [k in keyof typeof FLAGS_NEIGE_JEU]: boolean };

/** Moving snow that draws air along. */
interface Bloc {
  x: number;
  z: number;
  dx: number;
  dz: number;
  v: number;
}

export interface ContexteNeige {
  objets: readonly recObjet[];
  avalanche: () => readonly Bloc[];
  echec: (e: unknown) => void;
  /**
   * Read anew at each step and landing, so switches that are changed in place act without a new
   * engine.
   */
  flags: FlagsNeige;
  /** Draws an engine's puffs in place of the trial's own cards. */
  dessine?: (gerbe: GerbeV3) => Dessin;
}

/** Boxes are chosen again when the rider enters another square of this side. */
const CARRE_M = 20;

/** Who threw a puff. */
const COURSE = 0;
const RECEPTION = 1;
const AVALANCHE = 2;

/**
 * Births go through the base engine, which fills its arrays place by place in a ring. `update`
 * hands the new places to the card, lets it step and asks for the results, one reading at a time;
 * what comes back goes to the cards that draw. The base `update` is not called, so the base
 * engine's own flight never runs here.
 */
export class GerbeWebGPU extends GerbeV3 {
  calculs = 0;
  transferts = 0;
  retardMs = 0;
  dernierPouf: BilanPouf | null = null;
  /** The landing that it came from. */
  private dernierChoc: Reception | null = null;
  private readonly calcul: CalculNeige;
  private readonly ctx: ContexteNeige;
  private readonly dessin: Dessin;
  /** Seconds before a puff leaves. */
  readonly retard: Float32Array;
  private readonly origine: Uint8Array;
  /** Places whose puff was born since the last step that is being read. */
  private readonly nees: Uint8Array;
  /** Births that the card knows of, and the number of their last delivery. */
  private livrees = 0;
  private tour = 0;
  /** Seconds until nothing can fly any more. */
  private reste = 0;
  private carre = '';
  /** Whatever is being read when all is cleared counts no more. */
  private epoque = 0;
  /**
   * Set while a reading is on its way; `update` then steps on without asking for another.
   */
  private lecture: Promise<void> | null = null;

  constructor(reference: GerbeV3, calcul: CalculNeige, sol: SolNeige, ctx: ContexteNeige) {
    super({ max: reference.max, opacity: reference.op, eclairee: true });
    this.points.removeFromParent();
    this.calcul = calcul;
    this.ctx = ctx;
    this.retard = new Float32Array(this.max);
    this.origine = new Uint8Array(this.max);
    this.nees = new Uint8Array(this.max);
    // Comes after the arrays above, since `dessine` gets this engine and may read them. Such cards
    // are neither ordered nor added to the scene here.
    if (ctx.dessine) {
      this.dessin = ctx.dessine(this);
      return;
    }
    const { uTex, uColor, uPersp, uNear, uBack, uMoon } = this.uniforms;
    const siens = { uTex, uColor, uPersp, uNear, uBack, uMoon };
    this.dessin = creeCartes(this.max, siens, sol);
    this.dessin.cartes.renderOrder = reference.points.renderOrder;
    etatVue.scene.add(this.dessin.cartes);
  }

  override nait(
    matiere: Matiere,
    p: Point,
    v: Point,
    dens: number,
    sol: number,
    vie: number,
    R?: () => number,
  ): number {
    const i = super.nait(matiere, p, v, dens, sol, vie, R);
    // Places are used again, so the marks of the former puff must go; `recoit` and `souffle` write
    // theirs over these afterwards.
    this.retard[i] = 0;
    this.nees[i] = 1;
    this.origine[i] = COURSE;
    return i;
  }

  /** In the rider's engine only avalanches let free puffs go. */
  override souffle(o: Souffle): number {
    const i = super.souffle(o);
    this.origine[i] = AVALANCHE;
    return i;
  }

  override recoit(
    o: Reception,
    nait: (lieu: Point, vitesse: Point, sol: number) => number,
    n?: number,
    dt?: number,
  ): void {
    if (!this.ctx.flags.pouf) {
      this.dernierPouf = null;
      const marque = (lieu: Point, vitesse: Point, sol: number): number => {
        const i = nait(lieu, vitesse, sol);
        this.origine[i] = RECEPTION;
        return i;
      };
      super.recoit(o, marque, n, dt);
      return;
    }
    // By this law all of it leaves in the first moment.
    if (o === this.dernierChoc) return;
    // Compared by identity: further calls with the same object throw nothing, and another landing
    // needs an object of its own.
    this.dernierChoc = o;
    const { EDGE_LEN, EDGE_OFF, FAIL_ANG, G_MOTTE } = G3;
    const geometrie = {
      longueur: EDGE_LEN,
      ecartement: EDGE_OFF,
      angle: FAIL_ANG,
      gravite: G_MOTTE,
    };
    this.dernierPouf = emetPoufReception({ ...o, ...o.dose, geometrie }, (p) => {
      const i = nait(p, { x: p.vx, y: p.vy, z: p.vz }, p.sol);
      this.origine[i] = RECEPTION;
      this.retard[i] = p.retard;
      // A parcel as dense as VOILE keeps its `a0`; one half as dense gets half.
      this.a0[i] *= p.densite / RECEPTION_NEIGE.VOILE;
    });
  }

  override setVisible(oui: boolean): void {
    super.setVisible(oui);
    // Hides only: the cards come back when the next reading arrives.
    if (!oui) this.dessin.cartes.visible = false;
  }

  override reset(): void {
    super.reset();
    this.epoque++;
    // Births not yet handed over are dropped, or the next `livre` would send places that were just
    // cleared.
    this.livrees = this.nEmis;
    this.reste = 0;
    this.dessin.cartes.visible = false;
    this.dernierPouf = null;
    this.calcul.graines.u.fill(0);
    this.calcul.envoie(0, this.max);
  }

  override update(dt: number, pause = false): void {
    if (pause) return;
    // Comes before the test of `reste`, which it raises; the other way round, snow born after a
    // rest would never be handed over.
    this.livre();
    if (this.reste <= 0) {
      this.dessin.cartes.visible = false;
      this.vivants = 0;
      return;
    }
    this.reste -= dt;
    this.pas(dt, !this.lecture);
  }

  private pas(dt: number, lit: boolean): void {
    this.regle(dt);
    this.calcul.avance(lit);
    this.calculs++;
    if (!lit) return;
    // From here on `nees` gathers births that this reading cannot know, so that `recoit` can tell
    // those places from the ones that the answer describes.
    this.nees.fill(0);
    this.lecture = this.lis();
  }

  /** Hands over what was born since the last step. */
  private livre(): void {
    const n = Math.min(this.max, this.nEmis - this.livrees);
    if (n <= 0) return;
    this.livrees = this.nEmis;
    this.tour++;
    // With 4000 places, `head` at 100 and 300 births it starts at 3800: places 3800 to 3999 are
    // written, then 0 to 99. `envoie` gets start and number, so its range may run past the end.
    const debut = (this.head - n + this.max) % this.max;
    for (let k = 0; k < n; k++) this.ecris((debut + k) % this.max);
    this.calcul.envoie(debut, n);
  }

  private ecris(i: number): void {
    const { f, u } = this.calcul.graines;
    const { pos, vel } = this;
    const [g, p] = [GRAINE * i, 3 * i];
    const matiere = this.matiere[i] as Matiere;
    const origine = this.origine[i];
    const vitesse = Math.sqrt(vel[p] ** 2 + vel[p + 1] ** 2 + vel[p + 2] ** 2);
    const grain =
      origine === AVALANCHE
        ? proprietesGrainAvalanche(i, vitesse)
        : proprietesGrain(matiere, this.s0[i], vitesse);
    const large = matiere !== MORCEAU && this.cel[i] !== 2 && origine !== AVALANCHE;
    for (let k = 0; k < 3; k++) {
      f[g + k] = pos[p + k];
      f[g + 4 + k] = vel[p + k];
    }
    // Slots 3, 9 and 10 hold integers and go through `u`; the others are floats, and a reader must
    // take each as it was written.
    u[g + 3] = this.tour;
    f[g + 7] = this.life[i];
    f[g + 8] = this.retard[i];
    u[g + 9] = origine;
    u[g + 10] = matiere;
    f[g + 11] = this.cel[i] + (origine === RECEPTION ? POUF : 0) + (large ? ELARGI : 0);
    f[g + 12] = this.dg[i];
    f[g + 13] = this.gy[i];
    f[g + 14] = this.swl[i];
    f[g + 15] = this.gnd[i];
    f[g + 16] = grain.diametre;
    f[g + 17] = grain.densite;
    f[g + 18] = grain.diffusion;
    f[g + 19] = grain.part;
    f[g + 20] = this.s0[i];
    f[g + 21] = this.gro[i];
    f[g + 22] = this.spn[i];
    f[g + 23] = this.rot[i];
    f[g + 24] = this.a0[i];
    // A delay of 0.05 and a life of 4 keep the card at work for 4.05 s, unless more was left
    // already.
    this.reste = Math.max(this.reste, this.retard[i] + this.life[i]);
  }

  private regle(dt: number): void {
    const { f, u } = this.calcul.reglages;
    const { flags } = this.ctx;
    f[0] = dt;
    // A step of 1/60 s is cut into 4 parts of 1/240; the 1e-9 keeps rounding from making it 5. A
    // step of 0 still has one part.
    u[1] = Math.max(1, Math.ceil(dt / AERO_GERBE.PAS_MAX - 1e-9));
    f[4] = this.op;
    f[5] = G3.DRAG_QUAD;
    // SETTLE holds for 1/60 s: the power makes two steps of 1/120 s settle as much as one of 1/60.
    f[6] = G3.SETTLE ** (60 * dt);
    f[7] = G3.SETTLE_MOT ** (60 * dt);
    f[8] = G3.NU_FONDU;
    u[9] = flags.avalanche ? 1 : 0;
    f[10] = G3.M_TO_SIZE;
    this.entraine(f);
    this.choisisObstacles(f, u);
    const { choix } = this.dessin;
    choix.set(+flags.ombres, +flags.gerbeAmple, +flags.poufAmple, 0);
  }

  /** The air that moves with an avalanche: its middle, its reach and its velocity. */
  private entraine(f: Float32Array): void {
    const blocs = this.ctx.avalanche();
    const a = AERO_AVALANCHE;
    // Without blocks the divisor is 1 and each mean 0, so the air stands still.
    const moyenne = (de: (b: Bloc) => number): number =>
      blocs.reduce((s, b) => s + de(b), 0) / (blocs.length || 1);
    f[24] = a.AIR_ENTRAINE * moyenne((b) => b.dx * b.v);
    f[26] = a.AIR_ENTRAINE * moyenne((b) => b.dz * b.v);
    const [x, z] = [moyenne((b) => b.x), moyenne((b) => b.z)];
    f[16] = x;
    // The last born puff lies just before `head`. Its ground carries the moving air, whose middle
    // is half the height up: ground at 10 gives 11.5.
    f[17] = this.gnd[(this.head - 1 + this.max) % this.max] + a.HAUTEUR / 2;
    f[18] = z;
    // Reaches to the block farthest from the middle, but at least LARGEUR, which also serves
    // without blocks.
    f[20] = Math.max(a.LARGEUR, ...blocs.map((b) => Math.abs(b.x - x)));
    f[21] = a.HAUTEUR;
    f[22] = Math.max(a.LONGUEUR, ...blocs.map((b) => Math.abs(b.z - z)));
  }

  private choisisObstacles(f: Float32Array, u: Uint32Array): void {
    if (!this.ctx.flags.obstacles) {
      u[3] = 0;
      // Forgets the square, so switching on again chooses boxes even if the rider is still in it.
      this.carre = '';
      return;
    }
    const { x, z } = etatVue.rider.position;
    // Rounding down keeps the squares equal in size across zero: an x of -5 lies in square -1, one
    // of 5 in square 0.
    const carre = `${Math.floor(x / CARRE_M)},${Math.floor(z / CARRE_M)}`;
    if (carre === this.carre) return;
    this.carre = carre;
    const proches = obstaclesProches(this.ctx.objets, x, z);
    ecrisObstacles(proches, f.subarray(28));
    u[3] = proches.length;
  }

  private async lis(): Promise<void> {
    // Kept to compare on arrival: `reset` and `jette` raise the count, and the answer is then
    // dropped.
    const { epoque } = this;
    const debut = performance.now();
    try {
      await this.calcul.lis((vues) => {
        this.transferts++;
        this.retardMs = performance.now() - debut;
        if (epoque !== this.epoque) return;
        this.dessin.recoit(vues, this.nees);
        this.dessin.cartes.visible = true;
        this.vivants = 0;
        // Each place takes three groups of VUE numbers; its number 5 above 0.002 counts it as
        // alive.
        for (let k = 5; k < vues.length; k += 3 * VUE) if (vues[k] > 0.002) this.vivants++;
      });
    } catch (e) {
      // A reading that fails after `reset` or `jette` is dropped without a report.
      if (epoque === this.epoque) this.ctx.echec(e);
    } finally {
      this.lecture = null;
    }
  }

  /** Waits until what is drawn is what was reckoned. */
  async synchronise(): Promise<void> {
    await this.lecture;
    this.livre();
    // A step of 0 moves no time on but starts a reading, so the births just handed over come back
    // too.
    this.pas(0, true);
    await this.lecture;
  }

  /** For benches: the farthest that the card's ground is from the drawn one, among 64 places. */
  async controle(
    centre: { x: number; z: number },
    dessine: (x: number, z: number) => number = hDessineXZ,
  ) {
    // Eight by eight places around the centre, up to 7.123 * 3.5 = 24.9 m away in x and 6.371 *
    // 3.5 = 22.3 m in z.
    const lieux = Array.from({ length: 64 }, (_, k) => ({
      x: centre.x + 7.123 * ((k % 8) - 3.5),
      z: centre.z + 6.371 * (Math.floor(k / 8) - 3.5),
    }));
    const hauts = await this.calcul.litSol(lieux);
    const releves = lieux.map(({ x, z }, k) => ({ x, z, gpu: hauts[k], dessine: dessine(x, z) }));
    const ecart = (r: (typeof releves)[number]): number => Math.abs(r.gpu - r.dessine);
    const adresse = releves.reduce((a, b) => (ecart(b) > ecart(a) ? b : a));
    return { points: lieux.length, ecartMaxMetres: ecart(adresse), adresse };
  }

  releve() {
    const { calculs, transferts, vivants, retardMs, dernierPouf: pouf } = this;
    const obstacles = this.calcul.reglages.u[3];
    return { calculs, transferts, vivants, retardMs: Math.round(retardMs), obstacles, pouf };
  }

  jette(): void {
    // Comes first: answers still on their way must not reach cards that are thrown away.
    this.epoque++;
    this.dessin.jette();
    this.points.geometry.dispose();
    this.points.material.dispose();
    this.uniforms.uTex.value.dispose();
    this.calcul.ferme();
  }
}
