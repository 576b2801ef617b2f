// How thrown snow looks: a point for each puff, with one of four outlines, round enough for the
// ground to cut it along a curve.
import {
  type BufferGeometry,
  Color,
  Points,
  ShaderMaterial,
  Sphere,
  UniformsLib,
  UniformsUtils,
  Vector2,
  Vector3,
} from 'three';
import { creeSuite } from '../../commun/hasard';
import { texturePeinte } from '../../render/scene/textures';
import { G3 } from './gerbe-reglages';

/** Height of the picture for which sizes are given. */
export const HAUT_REF = 900;

/** `lampesBouffee(vec3 vue)`: what lamps give to a puff at a place as the camera sees it. */
export const GLSL_LAMPES = `
#if defined(GERBE_LAMPES) && NUM_POINT_LIGHTS > 0
struct PointLight {
  vec3 position;
  vec3 color;
  float distance;
  float decay;
};
uniform PointLight pointLights[NUM_POINT_LIGHTS];
#endif
vec3 lampesBouffee(vec3 vue) {
  vec3 somme = vec3(0.0);
#if defined(GERBE_LAMPES) && NUM_POINT_LIGHTS > 0
  for (int i = 0; i < NUM_POINT_LIGHTS; i++) {
    PointLight lampe = pointLights[i];
    float loin = length(lampe.position - vue);
    float bord = clamp(1.0 - pow(loin / max(0.01, lampe.distance), 4.0), 0.0, 1.0);
    // A puff turns half of itself to each lamp; the light comes divided by pi.
    somme += 0.16 * lampe.color * bord * bord / max(0.01, pow(loin, lampe.decay));
  }
#endif
  return somme;
}
`;

/**
 * Point size follows the picture's height: a puff 90 pixels wide at 900 lines takes 180 at 1800,
 * the same share of the view. It fades out as it nears the camera, gone at 0.3 uNear. One 0.6 m or
 * more before the rider and within 0.6 m beside him keeps a quarter of its opacity; from 1.5 m
 * beside him it keeps all. `rayon` turns the size in pixels back into metres, and `vBoule` carries
 * it with the depth terms that the fragment shader needs.
 */
const VERT = `${GLSL_LAMPES}
attribute float aSize;
attribute float aAlpha;
attribute float aRot;
attribute float aCell;
uniform float uPersp;
uniform float uNear;
uniform float uViewH;
uniform vec3 uMoon;
uniform vec3 uLugeur;
varying float vAlpha;
varying float vRot;
varying float vCell;
varying float vLueur;
varying vec3 vLune;
varying vec4 vBoule;
varying vec3 vLampes;
void main() {
  vec4 monde = modelMatrix * vec4(position, 1.0);
  float contre = max(0.0, -dot(normalize(monde.xyz - cameraPosition), uMoon));
  vLueur = contre * contre * contre;
  vLune = normalize((viewMatrix * vec4(uMoon, 0.0)).xyz);
  vec4 vue = viewMatrix * monde;
  float d = max(0.05, -vue.z);
  gl_PointSize = aSize * uPersp * uViewH / (${HAUT_REF.toFixed(1)} * d);
  vAlpha = aAlpha * smoothstep(0.3 * uNear, uNear, d);
  // Thick snow between the camera and the rider would hide him: metres before him, and beside him.
  vec3 lugeur = (viewMatrix * vec4(uLugeur, 1.0)).xyz;
  float avant = -lugeur.z - d;
  float cote = length(vue.xy * -lugeur.z / d - lugeur.xy);
  vAlpha *= 1.0 - 0.75 * smoothstep(0.0, 0.6, avant) * (1.0 - smoothstep(0.6, 1.5, cote));
  vRot = aRot;
  vCell = aCell;
  float rayon = 0.5 * gl_PointSize * d / max(1.0, 0.5 * uViewH * projectionMatrix[1][1]);
  vBoule = vec4(vue.z, rayon, projectionMatrix[2][2], projectionMatrix[3][2]);
  vLampes = lampesBouffee(vue.xyz);
  gl_Position = projectionMatrix * vue;
}`;

/**
 * Turning the square pushes its corners out of the cell; they are dropped, or the neighbouring
 * outline would show there. As a ball, a puff of radius 1 m at 5 m has its middle tested at 4 m
 * and its rim at 5 m, hence the curved cut. The limit of -0.05 keeps that depth before the camera
 * and the division away from zero.
 */
const FRAG = `
uniform sampler2D uTex;
uniform vec3 uColor;
uniform float uBack;
uniform float uModele;
varying float vAlpha;
varying float vRot;
varying float vCell;
varying float vLueur;
varying vec3 vLune;
varying vec4 vBoule;
varying vec3 vLampes;
void main() {
  vec2 c = gl_PointCoord - 0.5;
  float co = cos(vRot);
  float si = sin(vRot);
  vec2 p = vec2(co * c.x - si * c.y, si * c.x + co * c.y) + 0.5;
  if (p != clamp(p, 0.0, 1.0)) discard;
  float a = texture2D(uTex, (p + vec2(mod(vCell, 2.0), floor(vCell / 2.0))) * 0.5).a;
  if (a <= 0.004) discard;
  // The lit side stays where the moon is, however the puff turns.
  vec2 q = 2.0 * c;
  float r2 = min(1.0, dot(q, q));
  float cote = dot(normalize(vec3(q.x, -q.y, sqrt(max(0.03, 1.0 - r2)))), vLune);
  float coeur = smoothstep(0.18, 0.92, a) * (1.0 - smoothstep(0.18, 0.94, sqrt(r2)));
  float relief = 1.0 + 0.26 * max(cote, 0.0) - 0.18 * max(-cote, 0.0) - 0.16 * coeur;
  vec3 teinte = uColor * (1.0 + uBack * vLueur) + vLampes;
  gl_FragColor = vec4(teinte * mix(1.0, relief, uModele), a * vAlpha);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
#ifdef GERBE_BOULE
  float z = min(vBoule.x + vBoule.y * sqrt(1.0 - r2), -0.05);
  gl_FragDepth = 0.5 * (vBoule.z * z + vBoule.w) / -z + 0.5;
#endif
}`;

/** Four outlines in a square: soft disc and lobed puff above, dense core and torn veil below. */
function peintAtlas(trait: CanvasRenderingContext2D): void {
  // The seed is fixed, and both irregular cells draw from this one run of numbers: one more call
  // in the first changes the second too.
  const r = creeSuite(0x5ded1e);
  // Opacity falls from `a` in the middle to 55 % of it at 0.42 of the radius, then to nothing, so
  // the arc leaves no visible edge.
  const tache = (x: number, y: number, rayon: number, a: number): void => {
    const degrade = trait.createRadialGradient(x, y, 0, x, y, rayon);
    degrade.addColorStop(0, `rgba(255,255,255,${a})`);
    degrade.addColorStop(0.42, `rgba(255,255,255,${(a * 0.55).toFixed(3)})`);
    degrade.addColorStop(1, 'rgba(255,255,255,0)');
    trait.fillStyle = degrade;
    trait.beginPath();
    trait.arc(x, y, rayon, 0, 2 * Math.PI);
    trait.fill();
  };
  // The origin moves to the middle of a 128-pixel cell. Blots of the flattened veil can reach 70
  // pixels sideways, past the 64 of the half cell, so the clip keeps them off the neighbour.
  // Without the restore, clips and shifts would pile up from cell to cell.
  const cellule = (i: number, j: number, dessine: () => void): void => {
    trait.save();
    trait.beginPath();
    trait.rect(128 * i, 128 * j, 128, 128);
    trait.clip();
    trait.translate(128 * i + 64, 128 * j + 64);
    dessine();
    trait.restore();
  };
  cellule(1, 0, () => {
    for (let k = 0; k < 6; k++) tache((r() - 0.5) * 26, (r() - 0.5) * 26, 24 + 16 * r(), 0.5);
  });
  cellule(1, 1, () => {
    trait.scale(1, 0.42);
    for (let k = 0; k < 4; k++) tache((k - 1.5) * 20, (r() - 0.5) * 22, 26 + 14 * r(), 0.55);
  });
  cellule(0, 0, () => tache(0, 0, 52, 0.85));
  cellule(0, 1, () => {
    tache(0, 0, 46, 0.3);
    tache(0, 0, 15, 1);
  });
}

const _taille = new Vector2();

/**
 * Points that draw the pool of an engine; `geometrie` holds its arrays. `eclairee`: lamps light
 * them, and the curve of the screen treats them like all that is lit.
 */
export function creePoints(
  geometrie: BufferGeometry,
  couleur: Color,
  rang: number,
  eclairee: boolean,
) {
  // The light entries are cloned because three.js writes the scene's lamps into them, and each
  // material needs its own.
  const uniforms = {
    ...(eclairee ? UniformsUtils.clone(UniformsLib.lights) : {}),
    uTex: { value: texturePeinte(256, 256, peintAtlas) },
    uColor: { value: new Color().copy(couleur) },
    uPersp: { value: G3.PERSP },
    uNear: { value: G3.NEAR_FADE },
    uBack: { value: G3.BACKLIGHT },
    uMoon: { value: new Vector3(0, 1, 0) },
    /** Middle of whom this snow must not hide; far below, nobody. */
    uLugeur: { value: new Vector3(0, -1e6, 0) },
    /** How much each puff has a lit side and a dark one, 0 to 1. */
    uModele: { value: 0 },
    uViewH: { value: HAUT_REF },
  };
  // Set by hand, or three.js would measure a sphere once from the positions and keep it while the
  // puffs move on.
  geometrie.boundingSphere = new Sphere(new Vector3(), 1e6);
  // Puffs do not write depth, so they blend instead of cutting one another, yet they are still
  // tested against what is already drawn.
  const points = new Points(
    geometrie,
    new ShaderMaterial({
      uniforms,
      defines: {
        ...(G3.BOULE && { GERBE_BOULE: '' }),
        ...(eclairee && { GERBE_LAMPES: '' }),
      },
      lights: eclairee,
      toneMapped: eclairee,
      vertexShader: VERT,
      fragmentShader: FRAG,
      transparent: true,
      depthWrite: false,
    }),
  );
  points.frustumCulled = false;
  points.renderOrder = rang;
  // Runs just before the draw, when the target is known: a target 450 lines high halves the sizes
  // given for 900, and the canvas counts in real pixels.
  points.onBeforeRender = (rendu) => {
    uniforms.uViewH.value =
      rendu.getRenderTarget()?.height ?? rendu.getDrawingBufferSize(_taille).y;
  };
  // The material holds this same `uniforms` object, so setting a `value` in it is enough to change
  // the next draw.
  return { points, uniforms };
}
