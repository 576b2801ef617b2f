// Bare ice, drawn into the terrain itself: dark and blue under white cracks, and bright only where it
// mirrors the night. At speed its ragged rim and the missing sparkle tell it from snow.
import {
  AdditiveBlending,
  BufferAttribute,
  Color,
  type IUniform,
  type Material,
  RepeatWrapping,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
} from 'three';
import { partEn } from '../../commun/cadence';
import { wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { aurora2Group } from '../../render/ciel/aurora';
import { rimU } from '../../render/ciel/lune-greffes';
import { GLSL_LUMIERE_LUNE } from '../../render/ombres/lumiere-lune';
import { greffe } from '../../render/scene/greffe-cle';
import { getSoftGlowTexture } from '../../render/scene/textures';
import { solCouleur } from '../../terrain/dessin/couleur-sol';
import { axeAvant, grilleSol } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import {
  GLACE_PORTEE,
  iceData,
  iceFactorAt,
  reglages as reglagesGlace,
} from '../../terrain/neige/glace-ici';

export const reglages = {
  /** Share of the way to the colour of ice that the snow around a plate takes, against its influence. */
  ICE_SHINE: 0.5,
  ENABLE_ICE_SKY: true,
  ENABLE_ICE_REFLECTION: true,
};

/** Snow that thins out over ice, linear. */
const PALE = new Color(0.6, 0.73, 0.9);

/**
 * Paints the ice plates into the terrain: their influence (vertex attribute `aIce`), and pale snow
 * around them. To be called after each change of plates or ground.
 */
export function applyIceTint(): void {
  const geo = etatVue.terrainMesh?.geometry;
  if (!geo) return;
  const { n, x } = grilleSol();
  const glace = new Float32Array(n * n);
  const couleurs = geo.getAttribute('color') as BufferAttribute;
  const c = new Color();
  for (const p of reglagesGlace.ENABLE_ICE ? iceData : []) {
    const r = p.rad * GLACE_PORTEE;
    const [px, pz] = [wX(p.u), wZ(p.v)];
    for (let j = axeAvant(x, pz - r); j < n && x[j] < pz + r; j++) {
      for (let i = axeAvant(x, px - r); i < n && x[i] < px + r; i++) {
        const f = Math.max(0, 1 - Math.hypot(x[i] - px, x[j] - pz) / r);
        const k = j * n + i;
        glace[k] = Math.max(glace[k], f * (0.5 + 0.5 * f));
        solCouleur(c).lerp(PALE, Math.min(1, glace[k] * reglages.ICE_SHINE));
        couleurs.setXYZ(k, c.r, c.g, c.b);
      }
    }
  }
  couleurs.needsUpdate = true;
  geo.setAttribute('aIce', new BufferAttribute(glace, 1));
}

/** Side in metres that one tile of the pictures covers. */
export const TUILE_M = 12;

function image(nom: string): Texture {
  const fichier = `./assets/img/Textures/ice/Blue_Ice_001_${nom}.jpg`;
  const texture = new TextureLoader().load(fichier, undefined, undefined, () =>
    muet(new Error(`${fichier} introuvable`), 'glace:image'),
  );
  texture.wrapS = texture.wrapT = RepeatWrapping;
  if (nom === 'COLOR') texture.colorSpace = SRGBColorSpace;
  return texture;
}

/** Light of the aurora in the ice. */
const aurore = { value: new Color(0) };
const VERT_AURORE = new Color(0.1, 0.5, 0.36);

/** Made with the first program, and shared by all. */
export let uniformes: Record<string, IUniform> | null = null;

const TETE = `${GLSL_LUMIERE_LUNE}uniform sampler2D uGlCol;
uniform sampler2D uGlNorm;
uniform sampler2D uGlRgh;
uniform sampler2D uGlOcc;
uniform vec3 uGlLune;
uniform vec3 uGlAurore;
varying vec3 vGlace;
// Share of bare ice.
float glK = 0.0;
vec2 glQ = vec2(0.0);
vec2 glQx = vec2(0.0);
vec2 glQy = vec2(0.0);
vec3 glLis(sampler2D image) { return textureGrad(image, glQ, glQx, glQy).rgb; }
`;

const COULEUR = `
glQ = vGlace.xy / ${TUILE_M.toFixed(1)};
glQx = dFdx(glQ);
glQy = dFdy(glQ);
if (vGlace.z > 0.002) {
  // Wind has laid tongues of snow over the rim.
  float langue = textureGrad(uGlOcc, 0.31 * glQ.yx, 0.31 * glQx.yx, 0.31 * glQy.yx).g;
  glK = smoothstep(0.06, 0.13, vGlace.z + 0.16 * (langue - 0.5));
  vec3 fond = glLis(uGlCol) * glLis(uGlOcc).r;
  // The same cracks five times as large: what one sees of the ice at 100 km/h.
  vec3 large = textureGrad(uGlCol, 0.19 * glQ.yx, 0.19 * glQx.yx, 0.19 * glQy.yx).rgb;
  fond = mix(0.55 * fond, vec3(0.85, 0.95, 1.0), smoothstep(0.42, 0.85, large.r));
  // The night turns all that is white violet; ice stays as cold as its picture.
  diffuseColor.rgb = mix(diffuseColor.rgb, fond * vec3(0.85, 1.0, 0.86), glK);
}
`;

const RUGOSITE = `
if (glK > 0.002) roughnessFactor = mix(roughnessFactor, glLis(uGlRgh).g, 0.85 * glK);
`;

const NORMALE = `
if (glK > 0.002) {
  vec2 bosse = glLis(uGlNorm).xy * 2.0 - 1.0;
  vec3 lisse = normalize(nonPerturbedNormal + (viewMatrix * vec4(bosse.x, 0.0, bosse.y, 0.0)).xyz * 0.5);
  normal = normalize(mix(normal, lisse, glK));
}
`;

// After the lights: a mirrored sky keeps its own colour, whatever the night makes of the snow.
const REFLET = `
if (glK > 0.002) {
  vec3 oeil = normalize(vViewPosition);
  float bord = pow(1.0 - clamp(dot(normal, oeil), 0.0, 1.0), 5.0);
  vec3 miroir = reflect(-oeil, normal);
  float haut = clamp(dot(miroir, (viewMatrix * vec4(0.0, 1.0, 0.0, 0.0)).xyz), 0.0, 1.0);
  // Dark ranges, the glow above them, then the night.
  vec3 ciel = mix(vec3(0.03, 0.04, 0.10), vec3(0.15, 0.19, 0.38), smoothstep(0.06, 0.22, haut));
  ciel += uGlAurore * smoothstep(0.08, 0.25, haut);
  ciel = mix(ciel, vec3(0.05, 0.07, 0.18), smoothstep(0.25, 0.7, haut));
  float lune = pow(max(dot(miroir, normalize(uGlLune)), 0.0), 60.0);
  vec3 reflet = glK * (ciel * (0.04 + 0.96 * bord) + vec3(0.85, 0.92, 1.0) * lune * gLuneVue);
  totalEmissiveRadiance += reflet;
  gLampes += reflet;
}
`;

/** Adds code after an anchor of a shader. */
function apres(texte: string, ancre: string, code: string): string {
  return texte.replace(`#include <${ancre}>`, `#include <${ancre}>\n${code}`);
}

/**
 * Shows bare ice on the terrain's snow, once. Graft it right after the moon sheen: colour and normal
 * of the ice then have the last word over grooves, drifts and tracks.
 */
export function applyIceGloss(mat: Material): void {
  if (!('isMeshStandardMaterial' in mat) || mat.userData.iceGloss) return;
  mat.userData.iceGloss = true;
  greffe(mat, 'glace', (shader, renderer) => {
    uniformes ??= {
      uGlCol: { value: image('COLOR') },
      uGlNorm: { value: image('NORM') },
      uGlRgh: { value: image('ROUGH') },
      uGlOcc: { value: image('OCC') },
      uGlLune: rimU.dir,
      uGlAurore: aurore,
    };
    const fine = renderer.capabilities.getMaxAnisotropy();
    for (const nom of ['uGlCol', 'uGlOcc']) uniformes[nom].value.anisotropy = fine;
    Object.assign(shader.uniforms, uniformes);
    shader.vertexShader = `attribute float aIce;\nvarying vec3 vGlace;\n${apres(
      shader.vertexShader,
      'begin_vertex',
      'vGlace = vec3((modelMatrix * vec4(position, 1.0)).xz, aIce);',
    )}`;
    let f = apres(shader.fragmentShader, 'color_fragment', COULEUR);
    f = apres(f, 'roughnessmap_fragment', RUGOSITE);
    f = apres(f, 'normal_fragment_maps', NORMALE);
    shader.fragmentShader = TETE + apres(f, 'aomap_fragment', REFLET);
  });
}

let lueur: Sprite | null = null;

function creeLueur(): Sprite {
  const sprite = new Sprite(
    new SpriteMaterial({
      map: getSoftGlowTexture(),
      color: 0xbcd0f0,
      opacity: 0,
      depthWrite: false,
      blending: AdditiveBlending,
      fog: false,
      toneMapped: false,
    }),
  );
  sprite.name = 'lueur-glace';
  sprite.scale.set(0.8, 1.9, 1);
  sprite.renderOrder = 1;
  etatVue.scene.add(sprite);
  return sprite;
}

/** Each image: the aurora breathes in the ice, and ice throws a cool light back at the rider. */
export function updateIceReflection(dt: number): void {
  const souffle = 0.45 + 0.3 * Math.sin(0.0008 * performance.now());
  const vue = reglages.ENABLE_ICE_SKY && aurora2Group.visible;
  aurore.value.copy(VERT_AURORE).multiplyScalar(vue ? souffle : 0);
  lueur ??= creeLueur();
  const { rx, rz, airborne } = etatLuge;
  const eclaire = reglages.ENABLE_ICE_REFLECTION && etatJeu.playing && !airborne;
  const cible = eclaire ? Math.min(0.6, 0.9 * iceFactorAt(rx, rz)) : 0;
  lueur.material.opacity += (cible - lueur.material.opacity) * partEn(60 * dt, 0.2);
  lueur.visible = lueur.material.opacity > 0.004;
  const { x, z } = etatVue.rider.position;
  lueur.position.set(x, hU(rx, rz) + 0.9, z);
}
