// Drawn flames behind the sled, where the blast of the GO can't be loaded. They exist from their
// first burst on.
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  DynamicDrawUsage,
  NormalBlending,
  Points,
  ShaderMaterial,
  type Texture,
  Vector2,
  type Vector3,
} from 'three';
import { essai } from '../../commun/essai';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { reglages as reglagesNeige } from '../../render/ciel/couleurs-neige';
import { getCartoonPuffAtlas } from '../../render/scene/canvas-textures';
import {
  CARTOON_FLAMES_FRAG,
  CARTOON_FLAMES_VERT,
  FLAMES_FRAG,
  FLAMES_VERT,
} from '../../render/scene/shaders';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { hU } from '../../terrain/hauteurs/elevation';

/**
 * Four bursts of 38 fit at once (152 slots). A fifth begins at slot 152, wraps at 160 and takes
 * slots 0 to 29.
 */
export const FL_MAX = 160;
const PAR_JET = 38;
/** Height of the picture in pixels that the sizes are written for. */
const HAUTEUR_REF = 900;

let atlas: Texture | null = null;

/** The four drawn puffs in one picture. */
export function cartoonAtlasTex(): Texture {
  atlas ??= getCartoonPuffAtlas();
  return atlas;
}

/**
 * The setting is read once, when the material is built, and it picks texture, shaders and blending
 * together. Changing it afterwards leaves flames already built as they are.
 */
function matiere(): ShaderMaterial {
  const dessinee = reglagesNeige.ENABLE_CARTOON_PUFF;
  const uTex = { value: dessinee ? cartoonAtlasTex() : getSoftGlowTexture() };
  return new ShaderMaterial({
    uniforms: { uTex, uEchelle: { value: 1 } },
    vertexShader: dessinee ? CARTOON_FLAMES_VERT : FLAMES_VERT,
    fragmentShader: dessinee ? CARTOON_FLAMES_FRAG : FLAMES_FRAG,
    blending: dessinee ? NormalBlending : AdditiveBlending,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
  });
}

/** A ring of flames: a burst takes the slots of the oldest. */
export function creeFlammes() {
  const reel = (taille: number, valeur = 0) =>
    new BufferAttribute(new Float32Array(FL_MAX * taille).fill(valeur), taille);
  const place = reel(3).setUsage(DynamicDrawUsage);
  const part = reel(1, 1).setUsage(DynamicDrawUsage);
  const taille = reel(1);
  const tuile = reel(1);
  const elan = new Float32Array(FL_MAX * 3);
  // An age of 9 against a life of 1 marks each slot as burnt out before the first burst.
  const age = new Float32Array(FL_MAX).fill(9);
  const vie = new Float32Array(FL_MAX).fill(1);
  let tete = 0;

  /** Throws flames from a place of the world, against the unit heading `(fx, fz)`. */
  const jaillis = (x: number, y: number, z: number, fx: number, fz: number): void => {
    const u = Math.random;
    for (let n = 0; n < PAR_JET; n++) {
      const i = tete;
      tete = (tete + 1) % FL_MAX;
      const ecart = 0.24;
      // Height is drawn from -0.35 to 0.65 of the spread, so flames start between 0.084 below the
      // place and 0.156 above it.
      place.setXYZ(i, x + (u() - 0.5) * ecart, y + (u() - 0.35) * ecart, z + (u() - 0.5) * ecart);
      const s = 1.5 + 2.1 * u();
      // Speed against the heading is 1.5 to 3.6, and the sideways scatter of at most 0.55 per axis
      // is too small to turn a flame forward.
      elan[3 * i] = -fx * s + (u() - 0.5) * 1.1;
      elan[3 * i + 1] = 0.35 + 1.3 * u();
      elan[3 * i + 2] = -fz * s + (u() - 0.5) * 1.1;
      age[i] = 0;
      vie[i] = 0.28 + 0.3 * u();
      taille.setX(i, 2.2 + 2.6 * u());
      tuile.setX(i, Math.floor(4 * u()));
    }
    // Size and picture change only at a burst, so they are sent here. Place and age wait for the
    // next `brule`.
    taille.needsUpdate = tuile.needsUpdate = true;
  };

  /** Moves the flames; false once none burns. */
  const brule = (dt: number): boolean => {
    // Raising to `dt * 60` makes braking independent of the frame rate: 0.88 in 1/60 s, 0.7744 in
    // 1/30 s, which is 0.88 twice.
    const [freinPlan, freinHaut] = [0.88 ** (dt * 60), 0.93 ** (dt * 60)];
    const p = place.array;
    let vives = 0;
    for (let i = 0; i < FL_MAX; i++) {
      if (age[i] >= vie[i]) {
        part.setX(i, 1);
        continue;
      }
      // A flame that dies in this step still counts, so `false` comes one call later, after its
      // final share of 1 has been set.
      vives++;
      age[i] += dt;
      part.setX(i, Math.min(1, age[i] / vie[i]));
      for (let c = 0; c < 3; c++) {
        p[3 * i + c] += elan[3 * i + c] * dt;
        elan[3 * i + c] *= c === 1 ? freinHaut : freinPlan;
      }
    }
    place.needsUpdate = part.needsUpdate = true;
    return vives > 0;
  };

  const geometrie = new BufferGeometry()
    .setAttribute('position', place)
    .setAttribute('aLife', part)
    .setAttribute('aSize', taille)
    .setAttribute('aFrame', tuile);
  return { geometrie, jaillis, brule };
}

let flammes: (ReturnType<typeof creeFlammes> & { points: Points }) | null = null;

export function buildGoFlames(): void {
  // Both the warm-up and the first burst may call this; whichever comes second changes nothing.
  if (flammes) return;
  const feu = creeFlammes();
  const points = new Points(feu.geometrie, matiere());
  points.name = 'flammes-go';
  // The slots move without their bounding sphere being computed again, so culling by it could hide
  // flames that are in view.
  points.frustumCulled = false;
  points.renderOrder = 41;
  points.visible = false;
  etatVue.scene.add(points);
  flammes = { ...feu, points };
}

/** Throws flames from a place behind the rider, in the rider's own frame. */
export function flammesJaillissent({ y, z }: Vector3): void {
  if (essai.enCours) return;
  buildGoFlames();
  if (!flammes) return;
  const { rx, rz, ryaw } = etatLuge;
  // With `ryaw` 0 the heading is (0, 1), so a `z` of -0.55 lands 0.55 behind the rider. The `x` of
  // the place is not used.
  const [fx, fz] = [Math.sin(ryaw), Math.cos(ryaw)];
  const { position } = etatVue.rider;
  flammes.jaillis(position.x + fx * z, hU(rx, rz) + y, position.z + fz * z, fx, fz);
  flammes.points.visible = true;
}

const tampon = new Vector2();

/** Once an image. */
export function flammesBrulent(dt: number): void {
  if (!flammes?.points.visible) return;
  flammes.points.visible = flammes.brule(dt);
  // Sizes follow the height of the drawing buffer: 1800 pixels give a scale of 2. Without a
  // renderer the scale is 1.
  const hauteur = etatVue.renderer?.getDrawingBufferSize(tampon).y ?? HAUTEUR_REF;
  (flammes.points.material as ShaderMaterial).uniforms.uEchelle.value = hauteur / HAUTEUR_REF;
}
