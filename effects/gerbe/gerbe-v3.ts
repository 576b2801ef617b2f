// Engine of everything that flies as snow or smoke: one ring of puffs, moved together and drawn in
// one call. Who throws, and how, is decided elsewhere.
import {
  BufferAttribute,
  BufferGeometry,
  Color,
  type ColorRepresentation,
  DynamicDrawUsage,
} from 'three';
import { etatVue } from '../../render/scene/scene';
import { creePoints } from './gerbe-dessin';
import { G3 } from './gerbe-reglages';

export interface OptionsGerbe {
  max?: number;
  opacity?: number;
  color?: ColorRepresentation;
  /** Rank among what shows through; smoke and avalanches lie behind the rider's spray. */
  renderOrder?: number;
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
  readonly points: ReturnType<typeof creePoints>['points'];
  private readonly uniforms: ReturnType<typeof creePoints>['uniforms'];
  private readonly dessines: BufferAttribute[] = [];
  private montre = true;

  constructor({ max, opacity = G3.OP, color = 0xffffff, renderOrder = 3 }: OptionsGerbe = {}) {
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
    const { points, uniforms } = creePoints(geometrie, new Color(color), renderOrder);
    this.points = points;
    this.uniforms = uniforms;
    etatVue.scene.add(points);
  }

  setColor(couleur: Color): void {
    this.uniforms.uColor.value.copy(couleur);
  }

  setVisible(oui: boolean): void {
    this.montre = oui;
    this.points.visible = oui && this.vivants > 0;
  }

  /** Lets one puff of the finest snow go; answers its place in the ring. */
  souffle(o: Souffle): number {
    const R = o.rnd ?? Math.random;
    const i = this.head;
    this.head = (i + 1) % this.max;
    const k = 3 * i;
    this.pos[k] = o.x;
    this.pos[k + 1] = o.y;
    this.pos[k + 2] = o.z;
    this.vel[k] = o.vx ?? 0;
    this.vel[k + 1] = o.vy ?? 0;
    this.vel[k + 2] = o.vz ?? 0;
    this.age[i] = 0;
    this.life[i] = Math.min(2 * G3.NU_VIE_MAX, o.vie || 3);
    const [petit, grand] = G3.SIZE_NUAGE;
    this.s0[i] = o.taille ? o.taille * G3.M_TO_SIZE : (petit + R() * (grand - petit)) * G3.NU_VOL;
    this.siz[i] = this.s0[i];
    this.gro[i] = G3.GROW_NUAGE;
    this.gy[i] = o.gy ?? G3.G_NUAGE;
    this.dg[i] = o.dg ?? G3.DRAG_NUAGE;
    this.swl[i] = (2 * R() - 1) * G3.SWIRL;
    this.rot[i] = 2 * Math.PI * R();
    this.spn[i] = (2 * R() - 1) * G3.SPIN;
    this.cel[i] = R() < 0.55 ? 1 : 3;
    this.gnd[i] = o.sol ?? o.y;
    this.a0[i] = (o.dens ?? 1) * G3.NU_OP;
    this.alp[i] = 0;
    this.nEmis++;
    this.vivants++;
    return i;
  }

  /** Moves every puff by `dt` seconds; in a pause they hang where they are. */
  update(dt: number, pause = false): void {
    if (pause || this.vivants === 0) return;
    this.vivants = 0;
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
    const [x, y, z] = [3 * i, 3 * i + 1, 3 * i + 2];
    const age = (this.age[i] += dt);
    const vitesse = Math.hypot(vel[x], vel[y], vel[z]);
    const f = 1 - Math.min(FREIN_MAX, this.dg[i] * (1 + G3.DRAG_QUAD * vitesse) * dt);
    // A small turn in each step curls its way.
    const w = this.swl[i] * dt;
    let vx = (vel[x] + vel[z] * w) * f;
    let vy = vel[y] * f - this.gy[i] * dt;
    let vz = (vel[z] - vel[x] * w) * f;
    pos[x] += vx * dt;
    pos[y] += vy * dt;
    pos[z] += vz * dt;
    if (pos[y] < this.gnd[i] + 0.05) {
      vx *= G3.SETTLE;
      vz *= G3.SETTLE;
      if (vy < 0) vy *= -0.06;
      pos[y] = Math.max(pos[y], this.gnd[i] - SOUS_SOL);
    }
    vel[x] = vx;
    vel[y] = vy;
    vel[z] = vz;
    this.rot[i] += this.spn[i] * dt;
    this.siz[i] = this.s0[i] * (1 + this.gro[i] * Math.sqrt(age));
    const reste = 1 - Math.min(1, age / this.life[i]);
    this.alp[i] = Math.min(1, age / G3.NU_FONDU) * reste * reste * this.a0[i] * this.op;
  }
}
