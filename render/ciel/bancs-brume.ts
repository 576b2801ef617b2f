// One fog bank across each slope, beside the line of descent: a pale mass from afar, a soft white
// world inside. Each material works out how much of the nearest bank lies between it and the eye: a
// bank has no edges where it meets the ground, and costs neither draw call nor overdraw.
import { Color, type IUniform, Vector2, Vector4 } from 'three';
import { clampv, lerpv } from '../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { duPas } from '../../commun/essai';
import { etatVue } from '../../etat/etat-vue';
import { WIND_DIR } from '../../etat/vent';
import { CORRIDOR_ANG, POST_AXES } from '../../terrain/formes/versants';
import { hU } from '../../terrain/hauteurs/elevation';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { sceneFog } from '../scene/scene';

export const reglages = {
  ENABLE_FOG_BANKS: true,
  /** Without the banks: they are felt, but don't show. */
  ENABLE_FOG2: false,
  /** The banks drift and breathe. */
  ENABLE_BRUME_VIVANTE: true,
  /** Farthest that a bank drifts from its anchor, in metres. */
  BRUME_DERIVE_M: 55,
  /** Share of a bank's density that breathes. */
  BRUME_SOUFFLE: 0.42,
  /** Metres from which a bank no longer shows. */
  FOG_CULL_DIST: 820,
  FOG_DENSITY: 0.9,
  /** Share of the speed that the thickest fog takes in a step. */
  FOG_SLOW: 0.012,
};

export const FOG_BANK_RADIUS = 180;

/** Distances of the scene's fog in clear air, and in a bank of density 1. */
const CLAIR = { near: 3 * worldMeters, far: 7 * worldMeters };
const DENSE = { near: 4, far: 150 };

export const etatBrume = duPas({
  /** How deep the rider stands in a fog bank: 0 outside, 1 in its middle. */
  fogInside: 0,
  /** Seconds for which the banks have drifted. */
  temps: 0,
});

export interface BancBrume {
  /** Middle on the map. It drifts around its anchor `u0`, `v0`. */
  u: number;
  v: number;
  u0: number;
  v0: number;
  ph: number;
  /** Share of its density that it has now. */
  souffle: number;
  /** Direction in which the slope falls, and how much a metre that way. */
  ax: number;
  chute: number;
  /** Half its width across the slope, half its length down it, in metres. */
  latHW: number;
  alongHW: number;
}

export const FOG_BANKS: BancBrume[] = duPas([]);

export function buildFogBanks(): void {
  const tire = creeTirage(77);
  for (const ax of POST_AXES) {
    const [dx, dz] = [Math.cos(ax), Math.sin(ax)];
    const r = (0.34 + 0.4 * tire()) * 0.5 * worldMeters;
    const demi = Math.max(140, CORRIDOR_ANG * r);
    const cote = (tire() < 0.5 ? 1 : -1) * 0.55 * demi;
    const u = enCarte(dx * r - dz * cote);
    const v = enCarte(dz * r + dx * cote);
    const alongHW = 0.5 * demi;
    // Each bank takes as many draws: the places of the others hang on it.
    for (let i = 0; i < 5 * 44; i++) tire();
    const ph = 6.283 * tire();
    const [eu, ev] = [(dx * alongHW) / worldMeters, (dz * alongHW) / worldMeters];
    const chute = (hU(u + eu, v + ev) - hU(u - eu, v - ev)) / (2 * alongHW);
    const latHW = 0.95 * demi;
    FOG_BANKS.push({ u, v, u0: u, v0: v, ph, souffle: 1, ax, chute, latHW, alongHW });
  }
}

/** How deep a map point lies in a bank, 0 to 1. */
function profondeur({ u, v, ax, alongHW, latHW }: BancBrume, pu: number, pv: number): number {
  const [dx, dz] = [(pu - u) * worldMeters, (pv - v) * worldMeters];
  const long = dx * Math.cos(ax) + dz * Math.sin(ax);
  const large = dz * Math.cos(ax) - dx * Math.sin(ax);
  return Math.max(0, 1 - Math.hypot(long / alongHW, large / latHW));
}

function derive(banc: BancBrume): void {
  const { ENABLE_BRUME_VIVANTE: vit, BRUME_DERIVE_M, BRUME_SOUFFLE } = reglages;
  const d = vit ? BRUME_DERIVE_M * Math.sin((etatBrume.temps * 2 * Math.PI) / 78 + banc.ph) : 0;
  banc.u = banc.u0 + (WIND_DIR.x * d) / worldMeters;
  banc.v = banc.v0 + (WIND_DIR.z * d) / worldMeters;
  const souffle = 0.5 + 0.5 * Math.sin((etatBrume.temps * 2 * Math.PI) / 41 + 1.7 * banc.ph);
  banc.souffle = vit ? 1 - BRUME_SOUFFLE * souffle : 1;
}

/**
 * Each simulation step, with the sled at a map point: the banks drift, and the sled comes to feel
 * the one that it is in. In steps, because fog costs time: it must cost the same on every screen.
 */
export function brumePas(dt: number, u: number, v: number): void {
  etatBrume.temps += dt;
  const sentis = reglages.ENABLE_FOG_BANKS || reglages.ENABLE_FOG2;
  let dedans = 0;
  for (const banc of FOG_BANKS) {
    derive(banc);
    if (sentis) dedans = Math.max(dedans, profondeur(banc, u, v));
  }
  etatBrume.fogInside += (dedans - etatBrume.fogInside) * 0.15;
}

/** Density of the fog around the rider. */
const densite = (): number => clampv(etatBrume.fogInside * reglages.FOG_DENSITY, 0, 1.1);

/** Share of its speed that the fog takes from a sled in this step. */
export function brumeFrein(): number {
  return etatBrume.fogInside > 0.12 ? reglages.FOG_SLOW * densite() : 0;
}

/** Colour of the distance fog in clear air. */
export const fogBase = sceneFog.color.clone();

/** The bank nearest to the camera, for all that is drawn. */
export const bancU: Record<string, IUniform> = {
  /** Its middle, and its density: 0 without a bank in sight. */
  uBancLieu: { value: new Vector4() },
  /** Direction of its slope, then one over its half length and half width. */
  uBancForme: { value: new Vector4(1, 0, 1, 1) },
  /** How much its slope falls a metre, and the time that its wisps drift by. */
  uBancAir: { value: new Vector2() },
  /** As displayed. */
  uBancTeinte: { value: new Color().setHex(0x7d86b2, 'srgb-linear') },
};

/**
 * `bancBrume(oeil, d, loin)`: share of the view that fog takes over `loin` metres in the direction
 * `d`. The bank thins out from its middle like a bell, so that the sum along a line has a formula.
 */
export const GLSL_BANC = `
#ifndef BANC_BRUME
#define BANC_BRUME
uniform vec4 uBancLieu;
uniform vec4 uBancForme;
uniform vec2 uBancAir;
uniform vec3 uBancTeinte;
// Into the bank's own frame, where it is a ball.
vec3 bancRepere(vec3 p) {
  float le = dot(p.xz, uBancForme.xy);
  float la = dot(p.xz, vec2(-uBancForme.y, uBancForme.x));
  return 1.5 * vec3(le * uBancForme.z, (p.y - uBancAir.x * le) / 42.0, la * uBancForme.w);
}
float bancCloche(float x) {
  x = clamp(x, -3.0, 3.0);
  return 1.0 - 2.0 / (exp(2.2568 * x * (1.0 + 0.0894 * x * x)) + 1.0);
}
float bancBrume(vec3 oeil, vec3 d, float loin) {
  if (uBancLieu.w < 0.0001) return 0.0;
  vec3 p = bancRepere(oeil - uBancLieu.xyz);
  vec3 v = bancRepere(d);
  float a = length(v);
  float b = dot(p, v) / a;
  float ecart = dot(p, p) - b * b;
  if (ecart > 7.0) return 0.0;
  float somme = 0.8862 * exp(-ecart) / a * (bancCloche(a * loin + b) - bancCloche(b));
  vec3 q = 0.045 * (oeil + d * clamp(-b / a, 0.0, loin)) + vec3(uBancAir.y, 0.0, 0.3 * uBancAir.y);
  float nuee = 0.0;
  // Without a card, where nothing casts live shadows, every material would be ready that much later.
  #if NUM_DIR_LIGHT_SHADOWS > 0
  nuee = sin(q.x + 1.3 * sin(q.z)) * sin(1.7 * q.y + q.z) + 0.5 * sin(2.3 * q.x - 1.9 * q.y) * sin(2.1 * q.z + q.x);
  #endif
  return 1.0 - exp(-uBancLieu.w * somme * (1.0 + 0.4 * nuee));
}
#endif
`;

/** Share of the view that a metre of the thickest fog takes. */
const OPACITE_M = 0.055;
/** Two banks are never drawn at once: the farther one gives way over this many metres. */
const RELAIS_M = 200;

const _pale = new Color();

/** Each image: shows the bank nearest to the camera, and dims the distance for a rider inside. */
export function majBrume(): void {
  const { x, z } = etatVue.camera.position;
  let proche: BancBrume | undefined;
  let d = Infinity;
  let suivant = Infinity;
  for (const banc of FOG_BANKS) {
    const dBanc = Math.hypot(x - wX(banc.u), z - wZ(banc.v));
    if (dBanc < d) {
      suivant = d;
      d = dBanc;
      proche = banc;
    } else suivant = Math.min(suivant, dBanc);
  }
  const { ENABLE_FOG_BANKS, FOG_CULL_DIST, FOG_DENSITY } = reglages;
  const vu =
    clampv((FOG_CULL_DIST - d) / (0.6 * FOG_CULL_DIST), 0, 1) *
    clampv((suivant - d) / RELAIS_M, 0, 1);
  const lieu: Vector4 = bancU.uBancLieu.value;
  if (!proche || !ENABLE_FOG_BANKS || vu === 0) {
    lieu.w = 0;
  } else {
    const { u, v, ax, chute, alongHW, latHW, souffle } = proche;
    lieu.set(wX(u), hU(u, v) + 10, wZ(v), OPACITE_M * vu * FOG_DENSITY * souffle);
    bancU.uBancForme.value.set(Math.cos(ax), Math.sin(ax), 1 / alongHW, 1 / latHW);
    bancU.uBancAir.value.set(chute, 0.1 * etatBrume.temps);
  }
  const fd = ENABLE_FOG_BANKS ? densite() : 0;
  sceneFog.near = lerpv(CLAIR.near, DENSE.near, fd);
  sceneFog.far = lerpv(CLAIR.far, DENSE.far, fd);
  _pale.copy(bancU.uBancTeinte.value).convertSRGBToLinear();
  sceneFog.color.copy(fogBase).lerp(_pale, 0.7 * fd);
}
