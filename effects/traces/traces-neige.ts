// How marks show on the terrain's snow, and the shapes that painters share. Marks are painted into
// two pictures (`toile.ts`), a sharp one near the rider and a coarse one beyond. The snow's shader
// reads them as heights and bends its light on their slopes: nothing is modelled.
import { type Material, Vector2, Vector4 } from 'three';
import { clampv } from '../../commun/calcul';
import { greffe } from '../../render/scene/greffe-cle';
import { hash2 } from '../../terrain/hauteurs/noise';
import { creeToile, porteeToile, toileMarquee } from './toile';

export const reglages = {
  ENABLE_TRACE_V2: true,
  ENABLE_SOL_EFFETS: true,
  /** Groove and the snow heaped up beside it, in metres; the heap lies outside of the groove. */
  TRACK_W: 0.06,
  TRACK_BOUR_W: 0.09,
  TRACK_BOUR_OFF: 0.075,
  /** Height of heaped snow against the depth of a groove. */
  TRACK_BOURRELET: 0.55,
  /** How strongly a slope bends the light. */
  TRACK_STR: 0.44,
  /** Apparent depth in metres: hollows shift against the snow as one rides past. */
  TRACK_PARA: 0.1,
  /** Metres from the camera over which the coarse picture takes over. */
  TRV2_R0: 20,
  TRV2_R1: 26,
  /** Strength of the rider's own track. */
  TRV2_PROF: 0.14,
  /** How much deeper a landing digs than a runner. */
  CHOC_PROF: 2.2,
};

/** 2.7 cm a pixel. */
export const trvL = creeToile({ cote: 7, n: 8, autour: 1.7, vif: true, ronde: 1, loin: false });
/** 6.25 cm a pixel. */
export const trkL = creeToile({ cote: 16, n: 16, autour: 12, vif: false, ronde: 1, loin: true });

/** For whoever ploughs the snow within `r` metres of x, z: it shows at once, not at the next round. */
export function neigeMarquee(x: number, z: number, r: number): void {
  toileMarquee(trvL, x, z, r);
  toileMarquee(trkL, x, z, r);
}

/** Shared by every material that shows the marks. */
export const trkU = {
  uTrkMap: { value: trkL.tex },
  uTrvMap: { value: trvL.tex },
  /** Where the rider is, in metres. */
  uTrkCen: { value: new Vector2() },
  uTrkStr: { value: 0 },
  /** Where the coarse picture takes over, height of heaped snow, apparent depth. */
  uTrkForme: { value: new Vector4() },
  uTrkChoc: { value: 0 },
};

export const tracesActives = (): boolean => reglages.ENABLE_TRACE_V2 && reglages.ENABLE_SOL_EFFETS;

/** Once an image, with the rider at x, z in metres. */
export function montreTraces(x: number, z: number): void {
  const r = reglages;
  trkU.uTrkStr.value = tracesActives() ? r.TRACK_STR : 0;
  trkU.uTrkCen.value.set(x, z);
  trkU.uTrkForme.value.set(r.TRV2_R0, r.TRV2_R1, r.TRACK_BOURRELET, r.TRACK_PARA);
  trkU.uTrkChoc.value = r.CHOC_PROF;
}

const nombre = (x: number): string => x.toFixed(5);
const FEN_PRES = nombre(trvL.cote * trvL.n);
const FEN_LOIN = nombre(trkL.cote * trkL.n);
const PIXELS = nombre(1 / trvL.tex.image.width);
const PIXELS_LOIN = nombre(1 / trkL.tex.image.width);
/** Slopes of both pictures are differences over the same length of ground. */
const RAPPORT = nombre(
  (trkL.cote * trkL.n * trvL.tex.image.width) / (trvL.cote * trvL.n * trkL.tex.image.width),
);

const TETE = `uniform sampler2D uTrkMap;
uniform sampler2D uTrvMap;
uniform vec2 uTrkCen;
uniform float uTrkStr;
uniform vec4 uTrkForme;
uniform float uTrkChoc;
varying vec3 vTrkW;
float trkCreux(vec3 c) { return c.r - uTrkForme.z * c.g + uTrkChoc * c.b; }
// The pictures repeat over the world; counted from near the rider, a place keeps all its digits.
vec2 trkPlace(float fen) { return vTrkW.xz / fen - floor(uTrkCen / fen); }
float trvLis(vec2 p) { return trkCreux(textureLod(uTrvMap, p, 0.0).rgb); }
`;

const NORMALE = `if (uTrkStr > 0.001) {
  vec3 trkOeil = vTrkW - cameraPosition;
  float trkD = length(trkOeil);
  vec2 trkE = abs(vTrkW.xz - uTrkCen);
  float trkBord = max(trkE.x, trkE.y);
  float trkPres = (1.0 - smoothstep(uTrkForme.x, uTrkForme.y, trkD))
    * (1.0 - smoothstep(${nombre(porteeToile(trvL) - 3.4)}, ${nombre(porteeToile(trvL))}, trkBord));
  float trkLoin = (1.0 - trkPres)
    * (1.0 - smoothstep(${nombre(porteeToile(trkL) - 15.4)}, ${nombre(porteeToile(trkL))}, trkBord));
  vec2 trkGlisse = uTrkForme.w * trkOeil.xz / max(0.2 * trkD, -trkOeil.y);
  // Taken outside of the branches, where neighbours may not have them.
  vec2 trkQ = trkPlace(${FEN_LOIN});
  vec2 trkQx = dFdx(trkQ);
  vec2 trkQy = dFdy(trkQ);
  vec2 trkG = vec2(0.0);
  if (trkPres > 0.001) {
    vec2 q = trkPlace(${FEN_PRES});
    vec3 c = textureLod(uTrvMap, q, 0.0).rgb;
    if (c.r > 0.0) {
      q += c.r * trkGlisse / ${FEN_PRES};
      c = textureLod(uTrvMap, q, 0.0).rgb;
    }
    if (max(c.r, max(c.g, c.b)) > 0.002) {
      vec2 e = vec2(${PIXELS}, 0.0);
      trkG += trkPres * ${RAPPORT} * vec2(
        trvLis(q + e.xy) - trvLis(q - e.xy), trvLis(q + e.yx) - trvLis(q - e.yx));
    }
  }
  if (trkLoin > 0.001) {
    vec2 q = trkQ;
    vec3 c = textureGrad(uTrkMap, q, trkQx, trkQy).rgb;
    if (c.r > 0.0) {
      q += c.r * trkGlisse / ${FEN_LOIN};
      c = textureGrad(uTrkMap, q, trkQx, trkQy).rgb;
    }
    if (max(c.r, c.g) > 0.002) {
      vec2 e = vec2(${PIXELS_LOIN}, 0.0);
      trkG += trkLoin * vec2(
        trkCreux(textureGrad(uTrkMap, q + e.xy, trkQx, trkQy).rgb)
          - trkCreux(textureGrad(uTrkMap, q - e.xy, trkQx, trkQy).rgb),
        trkCreux(textureGrad(uTrkMap, q + e.yx, trkQx, trkQy).rgb)
          - trkCreux(textureGrad(uTrkMap, q - e.yx, trkQx, trkQy).rgb));
    }
  }
  if (trkG != vec2(0.0)) {
    vec3 pente = (viewMatrix * vec4(trkG.x, 0.0, trkG.y, 0.0)).xyz;
    // A mark bends the light within the surface; it never straightens the hillside.
    pente -= nonPerturbedNormal * dot(pente, nonPerturbedNormal);
    float debout = max(0.0, dot(nonPerturbedNormal, (viewMatrix * vec4(0.0, 1.0, 0.0, 0.0)).xyz));
    normal = normalize(normal + pente * uTrkStr * 3.0 * debout);
  }
}`;

/** Shows the marks on the terrain's snow, once. Graft it before the pistes: they comb first. */
export function applySkiTracks(mat: Material): void {
  if (!('isMeshStandardMaterial' in mat) || mat.userData.skiTracks) return;
  mat.userData.skiTracks = true;
  greffe(mat, 'traces', (shader, renderer) => {
    trkL.tex.anisotropy = renderer.capabilities.getMaxAnisotropy();
    Object.assign(shader.uniforms, trkU);
    shader.vertexShader = `varying vec3 vTrkW;\n${shader.vertexShader.replace(
      '#include <begin_vertex>',
      '#include <begin_vertex>\n  vTrkW = (modelMatrix * vec4(position, 1.0)).xyz;',
    )}`;
    shader.fragmentShader = `${TETE}${shader.fragmentShader.replace(
      '#include <normal_fragment_maps>',
      `#include <normal_fragment_maps>\n${NORMALE}`,
    )}`;
  });
}

export interface Trait {
  /** Metres outward from the runner. */
  dec: number;
  couleur: string;
  /** Width in pixels. */
  w: number;
  bourrelet: boolean;
}

const VERT = 'rgb(0,255,0)';
const ROUGE = 'rgb(255,0,0)';
const _traits: Trait[] = [
  { dec: 0, couleur: VERT, w: 0, bourrelet: true },
  { dec: 0, couleur: ROUGE, w: 0, bourrelet: false },
];

/** Strokes of one runner at `ech` pixels a metre, in their order: heaped snow, then the groove. */
export function trkTraits(ech: number): readonly Trait[] {
  const r = reglages;
  const [bourrelet, creux] = _traits;
  bourrelet.dec = r.TRACK_BOUR_OFF;
  bourrelet.w = r.TRACK_BOUR_W * ech;
  creux.w = r.TRACK_W * ech;
  return _traits;
}

/**
 * Strength of the rider's track, the same on every snow: on a piste it is shallow, but must still
 * be told from the comb's lines.
 */
export const traceAlpha = (): number => clampv(reglages.TRV2_PROF, 0, 1);

/** A draw in [0, 1) that belongs to a place, so that a shape is the same in every image. */
export const trbAlea = (x: number, z: number, k: number): number =>
  hash2((Math.round(100 * x) + 7919 * k) | 0, (Math.round(100 * z) - 104729 * k) | 0);

function tache(
  g: CanvasRenderingContext2D,
  px: number,
  pz: number,
  rayon: number,
  rang: number,
  x: number,
  z: number,
  k: number,
): void {
  g.beginPath();
  for (let q = 0; q < 6; q++) {
    const a = (q * Math.PI) / 3 + 0.7 * rang;
    const r = rayon * (0.72 + 0.56 * trbAlea(x, z, q + k));
    g.lineTo(px + r * Math.cos(a), pz + r * Math.sin(a));
  }
  g.closePath();
  g.fill();
}

/**
 * Dent of a lump of snow at x, z, which lies at px, pz in the canvas. `r` is its radius in metres,
 * `f` its strength, `rang` turns its shape.
 */
export function marqueNeige(
  g: CanvasRenderingContext2D,
  px: number,
  pz: number,
  r: number,
  f: number,
  rang: number,
  ech: number,
  x: number,
  z: number,
): void {
  // Below this a mark falls apart into single pixels.
  g.globalAlpha = 0.42 * f;
  g.fillStyle = VERT;
  tache(g, px, pz, 1.55 * Math.max(1.4, r * ech), rang, x, z, 13);
  g.globalAlpha = f;
  g.fillStyle = ROUGE;
  tache(g, px, pz, Math.max(1.4, r * ech), rang, x, z, 0);
  g.globalAlpha = 1;
}
