// The oldest spray, the simplest form of the effect: soft discs, all alike, thrown back, up and out.
// Waiting: no switch builds it.
import {
  BufferAttribute,
  BufferGeometry,
  Color,
  type ColorRepresentation,
  DynamicDrawUsage,
  Points,
  type Scene,
  ShaderMaterial,
} from 'three';
import { clampv, lerpv } from '../../commun/calcul';
import { creeHalo } from '../../render/scene/textures';
import { POUDREUSE } from '../../terrain/neige/neige';
import type { Point } from '../gerbe/gerbe-ejection';

/**
 * Size falls with depth in front of the camera. The depth is held at 1 or more, so a disc at the
 * lens neither divides by zero nor swells without end: size 3 at 10 m with `uPersp` 150 gives 45
 * pixels.
 */
const VERT = `
attribute float aSize;
attribute float aAlpha;
uniform float uPersp;
varying float vAlpha;
void main() {
  vec4 vue = modelViewMatrix * vec4(position, 1.0);
  vAlpha = aAlpha;
  gl_PointSize = aSize * uPersp / max(1.0, -vue.z);
  gl_Position = projectionMatrix * vue;
}`;

const FRAG = `
uniform sampler2D uTex;
uniform vec3 uColor;
uniform float uOverlay;
varying float vAlpha;
void main() {
  vec4 t = texture2D(uTex, gl_PointCoord);
  gl_FragColor = vec4(mix(t.rgb, t.rgb * uColor * 1.45, clamp(uOverlay, 0.0, 1.0)), t.a * vAlpha);
}`;

/** Metres, seconds. */
const DEFAUT = {
  max: 500,
  color: POUDREUSE as ColorRepresentation,
  gravity: 7,
  /** Share of its sideways speed that a disc keeps after a second. */
  airDrag: 0.12,
  lifeMin: 0.5,
  lifeMax: 1.5,
  sizeMin: 2,
  sizeMax: 4.6,
  grow: 0.8,
  perspective: 150,
  opacity: 0.85,
};

const DISQUE: Parameters<typeof creeHalo>[1] = [
  [0, 'rgba(255,255,255,1)'],
  [0.45, 'rgba(255,255,255,0.55)'],
  [1, 'rgba(255,255,255,0)'],
];

/**
 * A ring of `max` slots in parallel arrays: disc `i` has its scalars at `i` and its vectors from
 * `3 * i`. `emit` fills slots, `update` moves and fades them. The geometry reads these same
 * arrays, so they must be written in place, never replaced.
 */
export class SnowSpray {
  readonly points: Points<BufferGeometry, ShaderMaterial>;
  readonly pos: Float32Array;
  readonly vel: Float32Array;
  readonly siz: Float32Array;
  readonly alp: Float32Array;
  readonly age: Float32Array;
  readonly life: Float32Array;
  private readonly o: typeof DEFAUT;
  /**
   * Next slot to fill. It wraps at `max`, so a full ring gives up its earliest filled disc, even
   * one still in flight.
   */
  private head = 0;

  constructor(scene: Scene, options: Partial<typeof DEFAUT> = {}) {
    this.o = { ...DEFAUT, ...options };
    const { max, color, perspective } = this.o;
    this.pos = new Float32Array(3 * max).fill(-1e9);
    this.vel = new Float32Array(3 * max);
    this.siz = new Float32Array(max);
    this.alp = new Float32Array(max);
    // Age equal to life marks a slot as spent, so `update` keeps it at alpha 0 until `emit` fills
    // it.
    this.age = new Float32Array(max).fill(1);
    this.life = new Float32Array(max).fill(1);
    const attribut = (tableau: Float32Array, n: number) =>
      new BufferAttribute(tableau, n).setUsage(DynamicDrawUsage);
    const geometrie = new BufferGeometry()
      .setAttribute('position', attribut(this.pos, 3))
      .setAttribute('aSize', attribut(this.siz, 1))
      .setAttribute('aAlpha', attribut(this.alp, 1));
    const matiere = new ShaderMaterial({
      uniforms: {
        uTex: { value: creeHalo(64, DISQUE) },
        uColor: { value: new Color(color) },
        uPersp: { value: perspective },
        uOverlay: { value: 0 },
      },
      vertexShader: VERT,
      fragmentShader: FRAG,
      transparent: true,
      depthWrite: false,
    });
    this.points = new Points(geometrie, matiere);
    // Discs move on every update, and unused ones are parked at -1e9, so bounds computed once
    // would not fit them.
    this.points.frustumCulled = false;
    scene.add(this.points);
  }

  /** `side` of the turn is -1 or 1, `speed01` the speed as a share of the highest. */
  emit(
    origin: Point,
    forward: Point,
    side: number,
    intensity: number,
    speed01 = 0.5,
    countScale = 1,
  ): void {
    const { o } = this;
    const R = Math.random;
    const spd = clampv(speed01, 0, 1);
    // Speed 0.5 and intensity 1 give 20 + 20 = 40 discs, and a `countScale` of 0.5 makes that 20.
    // The loop below emits at least one.
    const combien = (20 + Math.floor((10 + 20 * spd) * intensity)) * countScale;
    const elan = (0.6 + spd) * (0.45 + 0.55 * Math.min(1, intensity));
    // `forward` turned a quarter turn on the ground; `side` then picks which way is out.
    const [lx, lz] = [forward.z, -forward.x];
    for (let n = Math.max(1, Math.round(combien)); n > 0; n--) {
      const i = this.head;
      const k = 3 * i;
      this.head = (i + 1) % o.max;
      this.pos[k] = origin.x + lx * side * 0.3 - forward.x * 0.2;
      this.pos[k + 1] = origin.y + 0.1;
      this.pos[k + 2] = origin.z + lz * side * 0.3 - forward.z * 0.2;
      const arriere = (0.6 + 1.4 * R()) * elan;
      // The last term scatters by up to 0.7 either way, whatever the side.
      const dehors = side * (0.8 + 1.8 * R()) * intensity * elan + (R() - 0.5) * 1.4;
      this.vel[k] = lx * dehors - forward.x * arriere;
      this.vel[k + 1] = (1.4 + 2.2 * R()) * elan;
      this.vel[k + 2] = lz * dehors - forward.z * arriere;
      this.age[i] = 0;
      this.life[i] = lerpv(o.lifeMin, o.lifeMax, R());
      this.siz[i] = lerpv(o.sizeMin, o.sizeMax, R());
    }
  }

  update(dt: number): void {
    const { o, pos, vel } = this;
    // A power of `dt` makes the drag independent of frame rate: two steps of 0.5 s keep 0.35 ×
    // 0.35, the same 0.12 as one whole second.
    const garde = o.airDrag ** dt;
    for (let i = 0; i < o.max; i++) {
      if (this.age[i] >= this.life[i]) {
        this.alp[i] = 0;
        continue;
      }
      const k = 3 * i;
      this.age[i] += dt;
      vel[k] *= garde;
      vel[k + 1] -= o.gravity * dt;
      vel[k + 2] *= garde;
      for (let a = 0; a < 3; a++) pos[k + a] += vel[k + a] * dt;
      // Age may pass life within this step, hence the floor at 0. Halfway through its life a disc
      // has alpha 0.5 × 0.85 = 0.425.
      this.alp[i] = Math.max(0, 1 - this.age[i] / this.life[i]) * o.opacity;
      this.siz[i] *= 1 + o.grow * dt;
    }
    // Without this flag three.js would not upload the changed arrays again.
    for (const a of Object.values(this.points.geometry.attributes)) {
      (a as BufferAttribute).needsUpdate = true;
    }
  }

  setVisible(v: boolean): void {
    this.points.visible = v;
  }

  setColor(c: Color): void {
    this.points.material.uniforms.uColor.value.copy(c);
  }

  /** 0 leaves discs white, 1 tints them in full. */
  setOverlay(v: number): void {
    this.points.material.uniforms.uOverlay.value = v;
  }

  dispose(): void {
    this.points.removeFromParent();
    this.points.geometry.dispose();
    // Disposing of a material doesn't free its textures, so this one goes separately.
    this.points.material.uniforms.uTex.value.dispose();
    this.points.material.dispose();
  }
}
