// Edits of particle effects, in place: colour, blending, size, pace, place of birth. Edit the
// template before a play: every play copies it. `only` chooses emitters by name.
import {
  AddEquation,
  AdditiveBlending,
  type Blending,
  CanvasTexture,
  CustomBlending,
  type Material,
  MultiplyBlending,
  NormalBlending,
  type Object3D,
  OneFactor,
  OneMinusSrcColorFactor,
  type Texture,
} from 'three';
import {
  ColorOverLife,
  ColorRange,
  ConstantColor,
  ConstantValue,
  type EmitterShape,
  ForceOverLife,
  Gradient,
  IntervalValue,
  LimitSpeedOverLife,
  Noise,
  type ParticleEmitter,
  type ParticleSystem,
  PiecewiseBezier,
  RandomColor,
  RandomColorBetweenGradient,
  RotationOverLife,
} from 'three.quarks';
import { muet } from '../../commun/muet';

export type RGB = readonly [r: number, g: number, b: number];
export type Melange = 'normal' | 'additif' | 'multiply' | 'screen';

const estEmetteur = (o: Object3D): o is ParticleEmitter => o.type === 'ParticleEmitter';

/** Calls `fait` with each emitter of the tree whose name holds `only`. */
export function emetteurs(
  arbre: Object3D,
  only: RegExp | undefined,
  fait: (systeme: ParticleSystem, noeud: ParticleEmitter) => void,
): void {
  arbre.traverse((o) => {
    if (estEmetteur(o) && (!only || only.test(o.name))) fait(o.system as ParticleSystem, o);
  });
}

export function applyVfxTexture(arbre: Object3D, texture: Texture, only?: RegExp): void {
  emetteurs(arbre, only, (ps, noeud) => {
    try {
      ps.texture = texture;
    } catch (e) {
      console.warn('[vfx] texture non remplaçable sur', noeud.name, e);
      muet(e, 'vfx:texture');
    }
  });
}

/** Writes a colour everywhere in a generator; alphas stay. */
function peins(generateur: unknown, [x, y, z]: RGB): void {
  const g = generateur;
  if (g instanceof ConstantColor) Object.assign(g.color, { x, y, z });
  else if (g instanceof ColorRange || g instanceof RandomColor) {
    Object.assign(g.a, { x, y, z });
    Object.assign(g.b, { x, y, z });
  } else if (g instanceof RandomColorBetweenGradient) {
    peins(g.gradient1, [x, y, z]);
    peins(g.gradient2, [x, y, z]);
  } else if (g instanceof Gradient) {
    for (const [couleur] of g.color.keys) Object.assign(couleur, { x, y, z });
  }
}

/** Colour at birth alone. What the effect does to it over its life multiplies it. */
export function tintVfx(arbre: Object3D, rgb: RGB, only?: RegExp): void {
  emetteurs(arbre, only, (ps) => peins(ps.startColor, rgb));
}

/** Colour at birth and over life. */
export function paintVfx(arbre: Object3D, rgb: RGB, only?: RegExp): void {
  emetteurs(arbre, only, (ps) => {
    peins(ps.startColor, rgb);
    for (const b of ps.behaviors) if (b instanceof ColorOverLife) peins(b.color, rgb);
  });
}

export const whitenVfx = (arbre: Object3D, only?: RegExp): void => paintVfx(arbre, [1, 1, 1], only);

function multiplie(generateur: unknown, k: number): void {
  const g = generateur;
  if (g instanceof ConstantValue) g.value *= k;
  else if (g instanceof IntervalValue) {
    g.a *= k;
    g.b *= k;
  } else if (g instanceof PiecewiseBezier) {
    for (const [courbe] of g.functions) courbe.p = courbe.p.map((v) => v * k);
  }
}

function multiplieForce(force: ForceOverLife, k: number): void {
  for (const axe of [force.x, force.y, force.z]) multiplie(axe, k);
}

/** The same animation `k` times as large, in the same time. */
export function resizeVfx(arbre: Object3D, k: number, only?: RegExp): void {
  emetteurs(arbre, only, (ps) => {
    multiplie(ps.startSize, k);
    multiplie(ps.startSpeed, k);
    const forme = ps.emitterShape as EmitterShape & { radius?: number };
    if (typeof forme.radius === 'number') forme.radius *= k;
    for (const b of ps.behaviors) {
      // Speed over life is a share of the speed at birth: it has its scale already.
      if (b instanceof ForceOverLife) multiplieForce(b, k);
      else if (b instanceof LimitSpeedOverLife) multiplie(b.speed, k);
      else if (b instanceof Noise) multiplie(b.power, k);
    }
  });
}

/** The same paths `k` times as fast. */
export function timeScaleVfx(arbre: Object3D, k: number, only?: RegExp): void {
  emetteurs(arbre, only, (ps) => {
    multiplie(ps.startLife, 1 / k);
    multiplie(ps.startSpeed, k);
    ps.duration /= k;
    for (const salve of ps.emissionBursts) salve.time /= k;
    for (const b of ps.behaviors) {
      if (b instanceof ForceOverLife) multiplieForce(b, k * k);
      else if (b instanceof LimitSpeedOverLife) multiplie(b.speed, k);
      else if (b instanceof RotationOverLife) multiplie(b.angularVelocity, k);
    }
  });
}

/** On, particles stay where they were born; off, they travel with the effect. */
export function worldSpaceVfx(arbre: Object3D, on: boolean): void {
  emetteurs(arbre, undefined, (ps) => {
    ps.worldSpace = on;
  });
}

const origines = new WeakMap<ParticleSystem, Texture>();
const premultipliees = new WeakMap<Texture, Texture>();

/** Screen blending ignores alpha, so hidden white would show as squares. */
function premultipliee(texture: Texture): Texture {
  const image = texture.image as HTMLImageElement | undefined;
  if (!image?.width) return texture;
  const faite = premultipliees.get(texture);
  if (faite) return faite;
  const toile = document.createElement('canvas');
  toile.width = image.width;
  toile.height = image.height;
  const trait = toile.getContext('2d')!;
  trait.drawImage(image, 0, 0);
  const pixels = trait.getImageData(0, 0, toile.width, toile.height);
  for (let i = 0; i < pixels.data.length; i += 4) {
    for (let c = 0; c < 3; c++) pixels.data[i + c] *= pixels.data[i + 3] / 255;
  }
  trait.putImageData(pixels, 0, 0);
  const copie = new CanvasTexture(toile);
  copie.colorSpace = texture.colorSpace;
  copie.wrapS = texture.wrapS;
  copie.wrapT = texture.wrapT;
  copie.flipY = texture.flipY;
  premultipliees.set(texture, copie);
  return copie;
}

const MELANGES: Record<Melange, Blending> = {
  normal: NormalBlending,
  additif: AdditiveBlending,
  multiply: MultiplyBlending,
  screen: CustomBlending,
};

/** Emitters are sorted by blending when they start: set it on a template. */
export function blendVfx(arbre: Object3D, melange: Melange, only?: RegExp): void {
  emetteurs(arbre, only, (ps) => {
    const mat = ps.material as Material & { map?: Texture | null };
    if (!origines.has(ps) && mat.map) origines.set(ps, mat.map);
    const origine = origines.get(ps);
    mat.blending = MELANGES[melange];
    if (melange === 'screen') {
      mat.blendEquation = AddEquation;
      mat.blendSrc = OneFactor;
      mat.blendDst = OneMinusSrcColorFactor;
    }
    if (origine) ps.texture = melange === 'screen' ? premultipliee(origine) : origine;
    mat.needsUpdate = true;
  });
}

/** A shape whose particles are born on a level ring around where it puts them. */
function enAnneau(forme: EmitterShape, rayon: number, plat: number): EmitterShape {
  return {
    type: forme.type,
    update: (systeme, dt) => forme.update(systeme, dt),
    initialize(p, etat) {
      forme.initialize(p, etat);
      const a = 6.283 * Math.random();
      const r = rayon * (0.7 + 0.3 * Math.random());
      p.position.x += Math.cos(a) * r;
      p.position.z += Math.sin(a) * r;
      p.position.y += (Math.random() - 0.5) * rayon * plat;
    },
    toJSON: () => forme.toJSON(),
    // Every play copies the shape: the copy must keep the ring.
    clone: () => enAnneau(forme.clone(), rayon, plat),
  };
}

export function spreadVfxOnRing(arbre: Object3D, rayon: number, only?: RegExp, plat = 0.25): void {
  emetteurs(arbre, only, (ps) => {
    ps.emitterShape = enAnneau(ps.emitterShape, rayon, plat);
  });
}

/** Removes emitters by name, and groups that hold nothing else. The root stays. */
export function killVfx(arbre: Object3D, nom: RegExp): number {
  const tues: Object3D[] = [];
  arbre.traverse((o) => {
    if (o === arbre || !nom.test(o.name)) return;
    const groupe = o.type === 'Group' || o.type === 'Object3D';
    if (estEmetteur(o) || (groupe && o.children.every((e) => nom.test(e.name)))) tues.push(o);
  });
  for (const o of tues) o.removeFromParent();
  return tues.length;
}
