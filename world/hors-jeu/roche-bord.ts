// Bare rock where the ground is too steep for snow, with a bright lip of snow along its edge and the
// lip's shadow below. The rock is worked into the snow's material before the lights, so that moon,
// lamps, baked shadows and haze treat it as they do the stones that lie on the mountain. It is a look:
// glide, pistes and shadows know nothing of it.
import {
  Color,
  type IUniform,
  type Material,
  type MeshStandardMaterial,
  type Texture,
  type Vector3,
  Vector4,
} from 'three';
import { arrondi } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import { etatVue } from '../../etat/etat-vue';
import { dirLumiere } from '../../render/ciel/lumiere-nuit';
import { GLSL_LUMIERE_OMBRE, GLSL_LUNE } from '../../render/ciel/lune-greffes';
import { FINESSE_SOL, LUSTRE_NEIGE } from '../../render/neige/neige-matiere';
import { greffe, type Shader } from '../../render/scene/greffe-cle';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { dameeAt } from '../../terrain/pistes/pistes-grille';
import {
  REFLET_NEIGE,
  ROCHER_COL,
  ROCHER_LUSTRE,
  ROCHER_ROUGH,
} from '../../terrain/rochers/rochers-pack';
import {
  FONDU_M,
  rocheBordCarte,
  rocheBordTexel,
  rocheBordZone,
  textureRoche,
  type ZoneRoche,
} from './roche-bord-carte';

/** Can be changed while one looks: `regleRocheBord`. */
export const ROCHE_BORD_DEFAUT = {
  /** Degrees beyond which snow no longer holds, and how far that wavers over 16 m and over 3.5 m. */
  angle: 35,
  bruitDeg: 6,
  bruitFinDeg: 1.2,
  /** Jagging of the edge and half its width, in metres. */
  bruitM: 0.35,
  bordM: 0.08,
  /** Thickness of the snow: width of the lip, and height that casts its shadow. */
  epaisseurM: 1.2,
  /** Brightness of the lip, strength of its shadow. */
  lisere: 0.7,
  ombre: 0.65,
  /** Mottling of the stone, ± around 1. */
  variation: 0.12,
  /** Tilt of painted facets, about 4 m wide. */
  facette: 0,
  /** 1: stone has the flat triangles of the ground; 0: it is as round as the snow. */
  plat: 1,
  /** Degrees by which snow holds better on a groomed piste. */
  piste: 40,
  /** Snow on flat ledges within the rock, how far their limit wavers, their lip in degrees, its shadow. */
  replat: 1,
  replatBruitDeg: 8,
  replatBordDeg: 5,
  replatOmbre: 0,
  /** Darker layers, one every 2.4 m. */
  strate: 0,
};
type Cle = keyof typeof ROCHE_BORD_DEFAUT;
const CLES = Object.keys(ROCHE_BORD_DEFAUT) as Cle[];
const nomU = (cle: Cle): string => `uRb_${cle}`;

interface EtatRoche {
  u: Record<string, IUniform> & {
    uRbActif: IUniform<number>;
    uRbAlbedo: IUniform<Color>;
    uRbZone: IUniform<Vector4>;
    uRbCarte: IUniform<Texture>;
    uRbCadre: IUniform<Vector4>;
  };
  /** Null on a material that follows another. */
  zone: ZoneRoche | null;
  mesure: ReturnType<typeof rocheBordCarte>['mesure'] | null;
}

const etatDe = (mat: Material | null | undefined): EtatRoche | undefined => mat?.userData.rocheBord;
let source: EtatRoche | null = null;
let suiveurs = 0;

const TETE = `${GLSL_LUNE}${GLSL_LUMIERE_OMBRE}varying vec3 vRbW;
uniform float uRbActif;
uniform vec3 uRbAlbedo;
uniform vec3 uRbReflet;
uniform vec3 uRbLune;
uniform vec4 uRbZone;
uniform sampler2D uRbCarte;
uniform vec4 uRbCadre;
uniform vec3 uRbLustre;
${CLES.map((cle) => `uniform float ${nomU(cle)};`).join('\n')}
// Share of rock, and what the lip's shadow leaves of its light.
float gRbK = 0.0;
float gRbJour = 1.0;
vec3 gRbAvant;
// Whole numbers: two cells must agree on the corner that they share, or noise is cut into lines.
float rbHasard(vec2 c) {
  uvec2 q = uvec2(ivec2(c) + 65536) * uvec2(1597334677u, 3812015801u);
  uint h = q.x ^ q.y;
  h = (h ^ (h >> 16)) * 2246822519u;
  return float(h ^ (h >> 13)) / 4294967295.0;
}
// Value, then slope.
vec3 rbBruit(vec2 p) {
  vec2 i = floor(p), f = p - i;
  vec2 u = f * f * (3.0 - 2.0 * f), du = 6.0 * f * (1.0 - f);
  float a = rbHasard(i), b = rbHasard(i + vec2(1, 0)), c = rbHasard(i + vec2(0, 1));
  float k = a - b - c + rbHasard(i + vec2(1, 1));
  return vec3(a + (b - a) * u.x + (c - a) * u.y + k * u.x * u.y, du * (vec2(b, c) - a + k * u.yx));
}
vec3 rbFbm(vec2 p, float m, float decale) {
  vec3 a = rbBruit(p / m + decale), b = rbBruit(p * 2.03 / m + decale + 17.1);
  return vec3(0.65 * a.x + 0.35 * b.x, (0.65 * a.yz + 0.7105 * b.yz) / m);
}
// Smooth between the pixels: the card's own filter would show their straight sides.
vec4 rbLisse(vec2 t) {
  vec2 q = t * uRbCadre.w - 0.5, i = floor(q), f = q - i, g = 1.0 - f;
  vec2 w0 = g * g * g / 6.0, w1 = (4.0 - 6.0 * f * f + 3.0 * f * f * f) / 6.0;
  vec2 w3 = f * f * f / 6.0, g0 = w0 + w1, g1 = 1.0 - g0;
  vec2 h0 = (i - 0.5 + w1 / g0) / uRbCadre.w, h1 = (i + 1.5 + w3 / g1) / uRbCadre.w;
  return g0.y * (g0.x * textureLod(uRbCarte, h0, 0.0) + g1.x * textureLod(uRbCarte, vec2(h1.x, h0.y), 0.0))
    + g1.y * (g0.x * textureLod(uRbCarte, vec2(h0.x, h1.y), 0.0) + g1.x * textureLod(uRbCarte, h1, 0.0));
}
vec3 rbFacette(vec2 p) {
  vec2 i = floor(p), pres = i;
  float d = 9.0;
  for (int k = 0; k < 9; k++) {
    vec2 c = i + vec2(k % 3 - 1, k / 3 - 1);
    vec2 e = c + vec2(rbHasard(c), rbHasard(c + vec2(37, 17))) - p;
    if (dot(e, e) < d) { d = dot(e, e); pres = c; }
  }
  return vec3(rbHasard(pres), rbHasard(pres + vec2(5, 2)), rbHasard(pres + vec2(3, 11))) - 0.5;
}
vec3 rbMonde(vec3 v) { return normalize((vec4(v, 0.0) * viewMatrix).xyz); }
vec2 rbUnite(vec2 v) { float l = length(v); return l > 1e-4 ? v / l : vec2(0.0); }
`;

/** Before the lights: turns the snow into stone, in its colour, its shape and its gloss. */
const PIERRE = `{
  // Taken outside of the branches, where neighbours may not have them.
  vec3 rbPlate = normalize(cross(dFdx(vViewPosition), dFdy(vViewPosition)));
  float rbPixel = length(fwidth(vRbW));
  vec2 p = vRbW.xz, t = (p - uRbCadre.xy) / uRbCadre.z;
  float w = uRbZone.z < 0.0 ? 1.0 : 1.0 - smoothstep(uRbZone.z, uRbZone.z + uRbZone.w, distance(p, uRbZone.xy));
  if (uRbActif > 0.5 && w > 0.001 && t == clamp(t, 1e-6, 1.0 - 1e-6)) {
    vec4 carte = rbLisse(t);
    // How many degrees the snow is from letting go.
    float tient = uRb_angle - carte.x + uRb_piste * carte.w;
    if (tient < uRb_bruitDeg + uRb_bruitFinDeg + 4.0) {
      vec3 n1 = rbFbm(p, 16.0, 0.0), n2 = rbFbm(p, 3.5, 31.7), n3 = rbFbm(p, 1.6, 53.1);
      tient -= (n1.x - 0.5) * 2.0 * uRb_bruitDeg + (n2.x - 0.5) * 2.0 * uRb_bruitFinDeg;
      vec2 g = -carte.yz - 2.0 * uRb_bruitDeg * n1.yz - 2.0 * uRb_bruitFinDeg * n2.yz;
      float gl = max(length(g), 0.4);
      // Metres to the edge, above 0 on the snow.
      float d = tient / gl + (n3.x - 0.5) * 2.0 * uRb_bruitM;
      vec2 versNeige = g / gl;
      float bord = max(uRb_bordM, rbPixel);
      float roche = 1.0 - smoothstep(-bord, bord, d);
      vec3 lune = normalize(uRbLune);
      vec2 luneSol = rbUnite(lune.xz);
      float levre = d < 0.0 ? 0.0 : clamp(1.0 - d / uRb_epaisseurM, 0.0, 1.0);
      vec3 neige = diffuseColor.rgb
        * (1.0 + uRb_lisere * levre * levre * (0.35 + 0.65 * max(0.0, -dot(luneSol, versNeige))));
      float ombre = 0.0;
      vec3 lisse = rbMonde(normal);
      vec3 pierre = normalize(mix(normal, rbPlate, uRb_plat));
      if (uRb_replat > 0.001) {
        float replat = uRb_angle - degrees(acos(min(1.0, abs(rbMonde(rbPlate).y))))
          - (n2.x - 0.5) * 2.0 * uRb_replatBruitDeg - (n3.x - 0.5) * uRb_replatBruitDeg;
        float c = max(0.5, uRb_replatBruitDeg * rbPixel);
        float garde = roche * uRb_replat * smoothstep(-c, c, replat);
        float e = replat < 0.0 ? 0.0 : clamp(1.0 - replat / uRb_replatBordDeg, 0.0, 1.0) * garde;
        neige *= 1.0 + uRb_lisere * e * e;
        if (replat <= 0.0) {
          ombre = uRb_replat * uRb_replatOmbre * (1.0 - smoothstep(0.0, 0.5 * uRb_replatBordDeg, -replat));
        }
        roche -= garde;
      }
      if (uRb_facette > 0.001) {
        vec3 part = pow(abs(lisse), vec3(4.0));
        part /= part.x + part.y + part.z;
        vec3 penche = part.y * rbFacette(p / 4.0) + part.z * rbFacette(vRbW.xy / 4.0 + 91.0)
          + part.x * rbFacette(vRbW.zy / 4.0 + 57.0);
        pierre = normalize(pierre + uRb_facette * 2.0 * (viewMatrix * vec4(penche, 0.0)).xyz);
      }
      // Only snow that hangs over the rock throws a shadow on it, a long one when the moon is low
      // behind it.
      float dessus = clamp(-4.0 * dot(versNeige, rbUnite(lisse.xz)), 0.0, 1.0);
      float hauteur = max(0.15, lune.y / max(1e-4, length(lune.xz)));
      float large = uRb_epaisseurM * max(0.5, max(0.0, dot(versNeige, luneSol)) / hauteur) * dessus;
      if (d <= 0.0 && large > 0.001) ombre = max(ombre, 1.0 - smoothstep(0.6 * large, large, -d));
      float strate = fract(vRbW.y / 2.4 + (rbFbm(p, 9.0, 5.0).x - 0.5) * 0.8);
      gRbJour = 1.0 - uRb_ombre * ombre;
      vec3 teinte = uRbAlbedo * gRbJour * (1.0 + (rbFbm(p, 6.0, 7.3).x - 0.5) * 2.0 * uRb_variation)
        * (1.0 - uRb_strate * smoothstep(0.82, 0.97, strate));
      gRbK = roche * w;
      diffuseColor.rgb = mix(diffuseColor.rgb, mix(neige, teinte, roche), w);
      normal = normalize(mix(normal, pierre, gRbK));
      roughnessFactor = mix(roughnessFactor, ${ROCHER_ROUGH.toFixed(2)}, gRbK);
      totalEmissiveRadiance = mix(totalEmissiveRadiance, uRbReflet * gRbJour, gRbK);
    }
  }
}
`;

/**
 * At the end: glitter and sheen are the snow's. Stone has a sheen of its own, on its crests alone: most
 * walls are seen at a grazing angle, and would be as white as the snow.
 */
const FIN = `if (gRbK > 0.0) {
  float rbLustre = lgLustre(normalize(normal), normalize(vViewPosition), 0.0, ${FINESSE_SOL.toFixed(1)});
  gl_FragColor.rgb = mix(gl_FragColor.rgb, gRbAvant + uRbLustre * rbLustre * gOtLum * gRbJour, gRbK);
}
`;

function avant(texte: string, ancre: string, code: string): string {
  return texte.replace(`#include <${ancre}>`, `${code}#include <${ancre}>`);
}

/** Hooks in last, so that nothing of the snow is laid over the stone. */
function greffeRoche(mat: Material, etat: EtatRoche): void {
  mat.userData.rocheBord = etat;
  greffe(mat, 'rocheBord', (shader: Shader) => {
    Object.assign(shader.uniforms, etat.u);
    shader.vertexShader = `varying vec3 vRbW;\n${shader.vertexShader.replace(
      '#include <project_vertex>',
      '#include <project_vertex>\n  vRbW = (modelMatrix * vec4(transformed, 1.0)).xyz;',
    )}`;
    let texte = avant(shader.fragmentShader, 'lights_physical_fragment', PIERRE);
    texte = avant(texte, 'premultiplied_alpha_fragment', 'gRbAvant = gl_FragColor.rgb;\n');
    shader.fragmentShader = TETE + avant(texte, 'dithering_fragment', FIN);
  });
}

export interface OptionsRoche {
  actif?: boolean;
  zone?: ZoneRoche | null;
  reglages?: Partial<typeof ROCHE_BORD_DEFAUT>;
}

/** Lets rock show on a snow material, once. All is snow until `rocheBordCarteMaj` has run. */
export function installeRocheBord(
  mat: MeshStandardMaterial | null | undefined,
  { actif = true, zone = null, reglages = {} }: OptionsRoche = {},
): boolean {
  if (!mat) return false;
  if (etatDe(mat)) return true;
  const valeurs = { ...ROCHE_BORD_DEFAUT, ...reglages };
  const { x, z, r, fondu = FONDU_M } = zone ?? { x: 0, z: 0, r: -1 };
  const lune: IUniform<Vector3> = {
    get value() {
      return dirLumiere();
    },
  };
  source = {
    u: {
      uRbActif: { value: actif ? 1 : 0 },
      uRbAlbedo: { value: new Color(ROCHER_COL) },
      uRbReflet: { value: REFLET_NEIGE },
      uRbLune: lune,
      uRbZone: { value: new Vector4(x, z, r, fondu) },
      uRbCarte: { value: textureRoche(new Uint16Array(4), 1) },
      uRbCadre: { value: new Vector4(0, 0, 1, 1) },
      uRbLustre: { value: LUSTRE_NEIGE.clone().multiplyScalar(ROCHER_LUSTRE) },
      ...Object.fromEntries(CLES.map((cle) => [nomU(cle), { value: valeurs[cle] }])),
    },
    zone,
    mesure: null,
  };
  greffeRoche(mat, source);
  return true;
}

/** Shows the same rock on another material that covers the ground and never moves. */
export function rocheBordSuit(mat: Material | null | undefined): boolean {
  if (!mat || !source) return false;
  if (etatDe(mat)) return true;
  greffeRoche(mat, { u: source.u, zone: null, mesure: null });
  suiveurs++;
  return true;
}

type Sol = (u: number, v: number) => number;

/** Measures the ground anew. */
export function rocheBordCarteMaj(
  mat: Material | null | undefined,
  hFn: Sol,
  W: number,
  { texelM, pisteFn }: { texelM?: number; pisteFn?: Sol } = {},
) {
  const etat = etatDe(mat);
  if (!etat?.zone) return { ok: false, raison: 'greffe absente ou sans zone' };
  const { u, zone } = etat;
  const carte = rocheBordCarte(hFn, W, zone, u[nomU('angle')].value, texelM, pisteFn);
  u.uRbCarte.value.dispose();
  u.uRbCarte.value = carte.tex;
  u.uRbCadre.value.copy(carte.cadre);
  etat.mesure = carte.mesure;
  return { ok: true, ...carte.mesure };
}

/** What the rock of a material looks like now. */
export function sondeRocheBord(mat: Material | null | undefined) {
  const etat = etatDe(mat);
  if (!etat) return { greffee: false };
  const { u, mesure } = etat;
  const [x, z, r] = u.uRbZone.value.toArray();
  const pierre = u.uRbAlbedo.value.getHexString();
  return {
    greffee: true,
    actif: u.uRbActif.value > 0.5,
    angle: u[nomU('angle')].value as number,
    epaisseur_m: u[nomU('epaisseurM')].value as number,
    pierre: `#${pierre}`,
    meme_couleur_que_les_rochers: pierre === new Color(ROCHER_COL).getHexString(),
    ombre: u[nomU('ombre')].value as number,
    replat: u[nomU('replat')].value as number,
    objets_qui_suivent: suiveurs,
    carte: mesure ?? 'pas encore calculée',
    zone: r < 0 ? 'toute la montagne' : { x, z, rayon_m: r },
  };
}

/**
 * Changes settings at once, on all materials with this rock: `ROCHE_BORD_DEFAUT` by name, `actif`, and
 * `albedo`, three linear numbers. What isn't a number changes nothing.
 */
export function regleRocheBord(
  mat: Material | null | undefined,
  o: boolean | Record<string, unknown> = {},
) {
  const etat = etatDe(mat);
  if (!etat) return { greffee: false };
  const voulu = typeof o === 'boolean' ? { actif: o } : o;
  if ('actif' in voulu) etat.u.uRbActif.value = voulu.actif ? 1 : 0;
  for (const cle of CLES) {
    const v = Number.parseFloat(String(voulu[cle]));
    if (Number.isFinite(v)) etat.u[nomU(cle)].value = v;
  }
  const albedo = [voulu.albedo].flat().map(Number);
  if (albedo.length === 3 && albedo.every(Number.isFinite))
    etat.u.uRbAlbedo.value.fromArray(albedo);
  return sondeRocheBord(mat);
}

/** Places on the edge of the rock, to look at: ground whose slope is near the limit. */
export function rocheBordPoints(mat: Material | null | undefined, hFn: Sol, W: number, n = 8) {
  const etat = etatDe(mat);
  if (!etat?.zone) return [];
  const { x: cx, z: cz, r } = etat.zone;
  const angle: number = etat.u[nomU('angle')].value;
  const portee = r < 0 ? 0.45 * W : r;
  const h = (x: number, z: number): number => hFn(enCarte(x, W), enCarte(z, W));
  const trouves = [];
  // A sunflower's seeds lie evenly.
  for (let k = 0; k < 4000 && trouves.length < 400; k++) {
    const d = Math.sqrt((k + 0.5) / 4000) * portee;
    const x = cx + d * Math.cos(2.399963 * k);
    const z = cz + d * Math.sin(2.399963 * k);
    const gx = (h(x + 8, z) - h(x - 8, z)) / 16;
    const gz = (h(x, z + 8) - h(x, z - 8)) / 16;
    const pente = (Math.atan(Math.hypot(gx, gz)) * 180) / Math.PI;
    if (Math.abs(pente - angle) > 1.5) continue;
    trouves.push({
      x: arrondi(x, 1),
      z: arrondi(z, 1),
      pente: arrondi(pente, 1),
      montee_x: arrondi(gx, 3),
      montee_z: arrondi(gz, 3),
    });
  }
  const pas = Math.max(1, Math.floor(trouves.length / n));
  return trouves.filter((_, k) => k % pas === 0).slice(0, n);
}

/** Measures the drawn ground, as the start does. */
export const rocheBordMesure = () =>
  rocheBordCarteMaj(etatVue.snowMat, hDessine, worldMeters, {
    texelM: rocheBordTexel(),
    pisteFn: dameeAt,
  });

/** Puts rock on the mountain. Once the ground stands, and before its shaders are compiled. */
export function rocheBordPose(): void {
  const zone = rocheBordZone();
  installeRocheBord(etatVue.snowMat, { zone });
  const ou = zone.r < 0 ? 'toute la montagne' : "secteur d'essai";
  console.log(`[roche bord] carte de pente (${ou}) : ${JSON.stringify(rocheBordMesure())}`);
}
