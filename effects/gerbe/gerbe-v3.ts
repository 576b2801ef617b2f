// Engine of everything that flies as snow or smoke: one ring of puffs, moved together and drawn in
// one call. Who throws, and how, is decided elsewhere.

import {
  BufferAttribute,
  BufferGeometry,
  Color,
  type ColorRepresentation,
  DynamicDrawUsage,
  type Vector3,
} from 'three';
import { hasardDans } from '../../commun/hasard';

import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { creePoints } from './gerbe-dessin';
import type { EtatGerbe, Point } from './gerbe-ejection';
import { G3 } from './gerbe-reglages';
import { emetReceptionNeige, type Reception } from './reception-neige';

/** What a puff is made of. All fly by one law; what they get at birth tells them apart. */
export const POUDRE = 0;
export const GRAIN = 1;
export const NUAGE = 2;
export const MORCEAU = 3;
export type Matiere = typeof POUDRE | typeof GRAIN | typeof NUAGE | typeof MORCEAU;

export interface OptionsGerbe {
  max?: number;
  opacity?: number;
  color?: ColorRepresentation;
  /** Rank among what shows through; smoke and avalanches lie behind the rider's spray. */
  renderOrder?: number;
  /** Lamps light it, and its colour is one before the curve of the screen. */
  eclairee?: boolean;
}

/** One free puff. Metres, seconds. */
export interface Souffle {
  x: number;
  y: number;
  z: number;
  vx?: number;
  vy?: number;
  vz?: number;
  vie?: number;
  /** Diameter at birth. */
  taille?: number;
  /** Own gravity; what is warm rises with a negative one. */
  gy?: number;
  /** Own drag in 1/s. */
  dg?: number;
  /** Ground on which it settles; where it was born, when none is given. */
  sol?: number;
  dens?: number;
  rnd?: () => number;
}

/** Most of its speed that a puff loses to the air in one step. */
const FREIN_MAX = 0.92;
/** Depth in metres to which a puff may sink below the ground of its birth, which slopes away. */
const SOUS_SOL = 0.55;
/** Slower, a chunk lies still. */
const REPOS_MS = 0.1;
/** Seconds in which all but the cloud appear. */
const FONDU = 0.06;

/** Size of a chunk: many small ones, a few large ones. */
function tailleMorceau(R: () => number): number {
  const normale = Math.sqrt(-2 * Math.log(Math.max(1e-6, R()))) * Math.cos(2 * Math.PI * R());
  const large = Math.min(G3.MAX_MOTTE, G3.MED_MOTTE * Math.exp(G3.SIG_MOTTE * normale));
  return large * G3.M_TO_SIZE;
}

/** Seconds that the finest snow hangs in the air behind a sled that goes at `v` m/s. */
export const vieNuage = (v: number): number => Math.min(G3.NU_VIE_MAX, G3.NU_DIST / Math.max(4, v));

/** Lets one engine go on in place of another. What flew is gone. */
export function relaie(gerbe: GerbeV3, suivante: GerbeV3): GerbeV3 {
  if (suivante === gerbe) return gerbe;
  gerbe.reset();
  gerbe.setVisible(false);
  suivante.reset();
  suivante.setVisible(true);
  return suivante;
}

const _vitesse: Point = { x: 0, y: 0, z: 0 };

export class GerbeV3 {
  readonly max: number;
  op: number;
  /** Next place to be written: the oldest puff makes room. */
  head = 0;
  nEmis = 0;
  vivants = 0;
  readonly pos: Float32Array;
  readonly siz: Float32Array;
  readonly alp: Float32Array;
  readonly rot: Float32Array;
  readonly cel: Float32Array;
  readonly vel: Float32Array;
  readonly age: Float32Array;
  readonly life: Float32Array;
  readonly s0: Float32Array;
  readonly gro: Float32Array;
  readonly spn: Float32Array;
  readonly swl: Float32Array;
  readonly gy: Float32Array;
  readonly dg: Float32Array;
  readonly gnd: Float32Array;
  readonly a0: Float32Array;
  readonly matiere: Uint8Array;
  readonly points: ReturnType<typeof creePoints>['points'];
  protected readonly uniforms: ReturnType<typeof creePoints>['uniforms'];
  /** How the air and the ground slow what flies. */
  protected readonly loi: { DRAG_QUAD: number; SETTLE: number } = G3;
  private readonly dessines: BufferAttribute[] = [];
  private montre = true;
  /** Share of its speed that the ground leaves to a puff, and to a chunk, in this image. */
  private garde = 0.5;
  private gardeMorceau = 0.5;

  constructor({
    max,
    opacity = G3.OP,
    color = 0xffffff,
    renderOrder = 3,
    eclairee = false,
  }: OptionsGerbe = {}) {
    this.max = max || G3.MAX;
    this.op = opacity;
    const un = () => new Float32Array(this.max);
    [this.siz, this.alp, this.rot, this.cel] = [un(), un(), un(), un()];
    [this.s0, this.gro, this.spn, this.swl] = [un(), un(), un(), un()];
    [this.gy, this.dg, this.gnd, this.a0] = [un(), un(), un(), un()];
    this.pos = new Float32Array(3 * this.max).fill(-1e9);
    this.vel = new Float32Array(3 * this.max);
    this.age = un().fill(1);
    this.life = un().fill(1);
    this.matiere = new Uint8Array(this.max);
    const geometrie = new BufferGeometry();
    const attribut = (nom: string, tableau: Float32Array, n = 1): void => {
      const a = new BufferAttribute(tableau, n).setUsage(DynamicDrawUsage);
      geometrie.setAttribute(nom, a);
      this.dessines.push(a);
    };
    attribut('position', this.pos, 3);
    attribut('aSize', this.siz);
    attribut('aAlpha', this.alp);
    attribut('aRot', this.rot);
    attribut('aCell', this.cel);
    const { points, uniforms } = creePoints(geometrie, new Color(color), renderOrder, eclairee);
    this.points = points;
    this.uniforms = uniforms;
    etatVue.scene.add(points);
  }

  /** An engine on trial may throw a runner's snow by its own law. */
  lance?(
    st: EtatGerbe,
    n: number,
    side: number,
    intensity: number,
    vMul: number,
    phiMul: number,
  ): void;

  /** Throws the next `n` puffs of a landing, of the last `dt` seconds; `nait` lets one go. */
  recoit(
    o: Reception,
    nait: (lieu: Point, vitesse: Point, sol: number) => number,
    n?: number,
    dt?: number,
  ): void {
    emetReceptionNeige(o, nait, n, dt);
  }

  setColor(couleur: Color): void {
    this.uniforms.uColor.value.copy(couleur);
  }

  /** Unit vector toward the moon, before which puffs light up. */
  setMoon(direction: Vector3): void {
    this.uniforms.uMoon.value.copy(direction);
  }

  /** How much each puff has a lit side and a dark one, 0 to 1. */
  setModeling(force: number): void {
    this.uniforms.uModele.value = force;
  }

  setVisible(oui: boolean): void {
    this.montre = oui;
    this.points.visible = oui && this.vivants > 0;
  }

  /** Nothing flies any more. */
  reset(): void {
    this.age.fill(1);
    this.life.fill(1);
    this.vivants = 0;
    this.points.visible = false;
  }

  /**
   * Lets one puff go at `p` with velocity `v`; answers its place in the ring. `vie` is how long the
   * cloud hangs in the air, `sol` the ground under it.
   */
  nait(
    matiere: Matiere,
    p: Point,
    v: Point,
    dens: number,
    sol: number,
    vie: number,
    R = Math.random,
  ): number {
    const i = this.head;
    this.head = (i + 1) % this.max;
    const k = 3 * i;
    this.pos[k] = p.x;
    this.pos[k + 1] = p.y;
    this.pos[k + 2] = p.z;
    this.vel[k] = v.x;
    this.vel[k + 1] = v.y;
    this.vel[k + 2] = v.z;
    this.age[i] = 0;
    this.gnd[i] = sol;
    this.matiere[i] = matiere;
    this.habille(i, vie, R);
    this.a0[i] *= dens;
    const vole = matiere === POUDRE || matiere === NUAGE;
    this.swl[i] = vole ? (2 * R() - 1) * G3.SWIRL : 0;
    this.rot[i] = 2 * Math.PI * R();
    this.spn[i] = (2 * R() - 1) * G3.SPIN;
    this.siz[i] = this.s0[i];
    this.alp[i] = 0;
    this.nEmis++;
    this.vivants++;
    return i;
  }

  /** Life, size, growth, fall, drag, cover and outline. */
  protected habille(i: number, vie: number, R: () => number): void {
    const { VIE_MUL, SIZE_MUL, CHUTE_MUL } = G3;
    switch (this.matiere[i]) {
      case MORCEAU:
        this.life[i] = hasardDans(G3.LIFE_MOTTE, R) * VIE_MUL;
        this.s0[i] = tailleMorceau(R);
        this.gro[i] = G3.GROW_MOTTE;
        this.gy[i] = G3.G_MOTTE;
        this.dg[i] = G3.DRAG_MOTTE;
        this.a0[i] = G3.OP_MOTTE;
        this.cel[i] = 2;
        break;
      case GRAIN:
        this.life[i] = hasardDans(G3.LIFE_GRAIN, R) * VIE_MUL;
        this.s0[i] = hasardDans(G3.SIZE_GRAIN, R) * SIZE_MUL;
        this.gro[i] = G3.GROW_GRAIN;
        this.gy[i] = G3.G_GRAIN * CHUTE_MUL;
        this.dg[i] = G3.DRAG_GRAIN;
        this.a0[i] = 0.85;
        this.cel[i] = 2;
        break;
      case NUAGE:
        this.life[i] = vie * (0.75 + 0.5 * R());
        this.s0[i] = hasardDans(G3.SIZE_NUAGE, R) * G3.NU_VOL;
        this.gro[i] = G3.GROW_NUAGE;
        this.gy[i] = G3.G_NUAGE;
        this.dg[i] = G3.DRAG_NUAGE;
        this.a0[i] = G3.NU_OP;
        this.cel[i] = R() < 0.55 ? 1 : 3;
        break;
      default:
        this.life[i] = hasardDans(G3.LIFE_POWD, R) * VIE_MUL;
        this.s0[i] = hasardDans(G3.SIZE_POWD, R) * SIZE_MUL;
        this.gro[i] = G3.GROW_POWD;
        this.gy[i] = G3.G_POWDER * CHUTE_MUL;
        this.dg[i] = G3.DRAG_POWD;
        this.a0[i] = 1;
        this.cel[i] = R() < 0.45 ? 1 : R() < 0.5 ? 0 : 3;
    }
  }

  /** Lets one puff of the finest snow go; answers its place in the ring. */
  souffle(o: Souffle): number {
    _vitesse.x = o.vx ?? 0;
    _vitesse.y = o.vy ?? 0;
    _vitesse.z = o.vz ?? 0;
    const i = this.nait(NUAGE, o, _vitesse, o.dens ?? 1, o.sol ?? o.y, 0, o.rnd);
    this.life[i] = Math.min(2 * G3.NU_VIE_MAX, o.vie || 3);
    if (o.taille) this.siz[i] = this.s0[i] = o.taille * G3.M_TO_SIZE;
    if (o.gy !== undefined) this.gy[i] = o.gy;
    if (o.dg !== undefined) this.dg[i] = o.dg;
    return i;
  }

  /** Moves every puff by `dt` seconds; in a pause they hang where they are. */
  update(dt: number, pause = false): void {
    if (pause || this.vivants === 0) return;
    this.vivants = 0;
    this.garde = this.loi.SETTLE ** (60 * dt);
    this.gardeMorceau = G3.SETTLE_MOT ** (60 * dt);
    for (let i = 0; i < this.max; i++) {
      if (this.age[i] < this.life[i]) {
        this.vivants++;
        this.avance(i, dt);
      } else this.alp[i] = 0;
    }
    for (const attribut of this.dessines) attribut.needsUpdate = true;
    this.points.visible = this.montre && this.vivants > 0;
  }

  private avance(i: number, dt: number): void {
    const { pos, vel } = this;
    const x = 3 * i;
    const y = x + 1;
    const z = x + 2;
    const age = (this.age[i] += dt);
    // Not `Math.hypot`: it takes memory at each call, for thousands of puffs in each image.
    const vitesse = Math.sqrt(vel[x] * vel[x] + vel[y] * vel[y] + vel[z] * vel[z]);
    const f = 1 - Math.min(FREIN_MAX, this.dg[i] * (1 + this.loi.DRAG_QUAD * vitesse) * dt);
    // A small turn in each step curls its way.
    const w = this.swl[i] * dt;
    let vx = (vel[x] + vel[z] * w) * f;
    let vy = vel[y] * f - this.gy[i] * dt;
    let vz = (vel[z] - vel[x] * w) * f;
    pos[x] += vx * dt;
    pos[y] += vy * dt;
    pos[z] += vz * dt;
    const morceau = this.matiere[i] === MORCEAU;
    // Chunks live long and go far: only they ask for the ground under them, until they lie there.
    if (morceau && vitesse > REPOS_MS) {
      this.gnd[i] = hDessineXZ(pos[x], pos[z]);
    }
    const sol = this.gnd[i];
    if (pos[y] < sol + 0.05) {
      const garde = morceau ? this.gardeMorceau : this.garde;
      vx *= garde;
      vz *= garde;
      if (vy < 0) vy *= morceau ? -0.02 : -0.06;
      pos[y] = Math.max(pos[y], morceau ? sol + 0.02 : sol - SOUS_SOL);
    }
    vel[x] = vx;
    vel[y] = vy;
    vel[z] = vz;
    this.rot[i] += this.spn[i] * dt;
    this.siz[i] = this.s0[i] * (1 + this.gro[i] * Math.sqrt(age));
    const reste = 1 - Math.min(1, age / this.life[i]);
    const fondu = this.matiere[i] === NUAGE ? G3.NU_FONDU : FONDU;
    // Chunks hold until the last quarter of their life, the others thin out from the start.
    const efface = morceau ? Math.min(1, 4 * reste) : reste * reste;
    this.alp[i] = Math.min(1, age / fondu) * efface * this.a0[i] * this.op;
  }
}
