// The window drawn on the snow, bars and all. From each point of the snow one looks back at the lamp
// in the room: the mask of the pane says whether glass or frame lies on the way. So the figure
// stretches away from the wall, fans out, and follows the ground.
import {
  ClampToEdgeWrapping,
  DataTexture,
  type IUniform,
  LinearFilter,
  RedFormat,
  Vector4,
} from 'three';
import { MASQUE_PX } from './masque-fenetre';

export const FENETRE_DESSIN = {
  /** Soft light, through walls and curtains, and that of the window itself. */
  AMBIANT: 0.2,
  GAIN: 0.45,
  /** The room's lamp: metres behind the pane and above its middle, and its radius. */
  LAMPE_PROF_M: 2,
  LAMPE_HAUT_M: 1.6,
  LAMPE_R_M: 0.05,
  /** Distance to the lamp at which its light is 1. */
  REF_M: 5.5,
  /** What stands this far from the glass is its frame, for a pane 1.5 m high: read with its house. */
  CADRE_M: 0.25,
};

/** An empty pixel surrounds each mask. */
const TUILE_PX = MASQUE_PX + 2;
const PAR_LIGNE = 8;
const COTE_PX = TUILE_PX * PAR_LIGNE;

const pixels = new Uint8Array(COTE_PX ** 2);
const atlas = new DataTexture(pixels, COTE_PX, COTE_PX, RedFormat);
atlas.minFilter = atlas.magFilter = LinearFilter;
atlas.wrapS = atlas.wrapT = ClampToEdgeWrapping;
let nombre = 0;
/** What it took to work the masks out. */
export const masquesFaits = { ms: 0 };

/** Keeps a pane's mask; its number, or -1 when there is no room left. */
export function poseMasque(masque: Uint8Array): number {
  if (nombre === PAR_LIGNE ** 2) return -1;
  const debut =
    Math.floor(nombre / PAR_LIGNE) * TUILE_PX * COTE_PX + (nombre % PAR_LIGNE) * TUILE_PX;
  for (let j = 0; j < MASQUE_PX; j++) {
    const rang = masque.subarray(j * MASQUE_PX, (j + 1) * MASQUE_PX);
    pixels.set(rang, debut + (j + 1) * COTE_PX + 1);
  }
  atlas.needsUpdate = true;
  return nombre++;
}

/** For authors: the masks, and how much clear glass each of them leaves, in percent. */
export function masquesReleve() {
  const clair_pct = Array.from({ length: nombre }, (_, tuile) => {
    const [x, y] = [tuile % PAR_LIGNE, Math.floor(tuile / PAR_LIGNE)].map((k) => k * TUILE_PX + 1);
    let somme = 0;
    for (let j = 0; j < MASQUE_PX; j++) {
      const debut = (y + j) * COTE_PX + x;
      for (const clair of pixels.subarray(debut, debut + MASQUE_PX)) somme += clair;
    }
    return Math.round(somme / (2.55 * MASQUE_PX ** 2));
  });
  return {
    vitres_masquees: nombre,
    places: PAR_LIGNE ** 2,
    atlas_px: COTE_PX,
    clair_pct,
    calcul_des_masques_ms: Math.round(masquesFaits.ms),
  };
}

/** The lamp behind the pane, above its middle, its radius, and the square of `REF_M`. */
const uFdLampe = { value: new Vector4() };

export const uniformesFenetreDessin: Record<string, IUniform> = {
  uFdAtlas: { value: atlas },
  uFdLampe,
};

/** To be called after a change of `FENETRE_DESSIN`. */
export function lampesDerriereVitres(): void {
  const { LAMPE_PROF_M, LAMPE_HAUT_M, LAMPE_R_M, REF_M } = FENETRE_DESSIN;
  uFdLampe.value.set(LAMPE_PROF_M, LAMPE_HAUT_M, LAMPE_R_M, REF_M ** 2);
}

/**
 * `fenetreDessin(P, C, t, demi, tuile, k)`: light at point P of a pane with its middle at C, `t`
 * across it, half as large as `demi`, in a house drawn `k` times as large as its model.
 */
export const GLSL_FENETRE_DESSIN = `
uniform sampler2D uFdAtlas;
uniform vec4 uFdLampe;

float fdVerre(vec2 uv, vec2 coin) {
  if (min(uv.x, uv.y) <= 0.0 || max(uv.x, uv.y) >= 1.0) return 0.0;
  return texture2D(uFdAtlas, (coin + 1.0 + uv * ${MASQUE_PX}.0) / ${COTE_PX}.0).r;
}

float fenetreDessin(vec3 P, vec3 C, vec3 t, vec2 demi, float tuile, float k) {
  vec3 n = vec3(-t.z, 0.0, t.x);
  vec3 L = C - n * (uFdLampe.x * k) + vec3(0.0, uFdLampe.y * k, 0.0);
  vec3 d = L - P;
  float face = dot(d, n);
  if (tuile < -0.5 || face > -1e-4) return 0.0;
  float s = dot(C - P, n) / face;
  if (s <= 0.0 || s >= 1.0) return 0.0;
  vec3 W = P + s * d - C;
  vec2 uv = vec2(dot(W, t), W.y) / (2.0 * demi) + 0.5;
  // The lamp as large as it looks on the glass, but never smaller than a pixel of the mask.
  vec2 r = max(uFdLampe.z * k * s, demi.x / ${MASQUE_PX}.0) / (2.0 * demi);
  float rang = floor(tuile + 0.5);
  vec2 coin = vec2(mod(rang, ${PAR_LIGNE}.0), floor(rang / ${PAR_LIGNE}.0)) * ${TUILE_PX}.0;
  float vu = (2.0 * fdVerre(uv, coin)
    + fdVerre(uv + vec2(r.x, 0.0), coin) + fdVerre(uv - vec2(r.x, 0.0), coin)
    + fdVerre(uv + vec2(0.0, r.y), coin) + fdVerre(uv - vec2(0.0, r.y), coin)) / 6.0;
  float loin = length(d);
  return vu * min(2.0, max(d.y, 0.0) * uFdLampe.w * k * k / (loin * loin * loin));
}
`;
