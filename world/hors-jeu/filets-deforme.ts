// Nets that give way: a sled dents the one it runs into, and all of them sway in the wind. Play goes
// without it; the authors' console loads this file and moves its clock.
import { Vector3, Vector4 } from 'three';
import { clampv } from '../../commun/calcul';
import { regle } from '../../commun/regle';
import { greffe } from '../../render/scene/greffe-cle';
import { dimsFilet, matiereFilet, PLEIN } from '../mobilier/filet';

export const reglages = {
  /** Depth and radius in metres of a full dent, and how far it may stretch along the net. */
  FIL_DEF_PROF: 0.42,
  FIL_DEF_RAYON: 0.8,
  FIL_DEF_ETIRE: 3.2,
  /** Swings a second with which the cloth springs back, and seconds in which they fade. */
  FIL_DEF_FREQ: 3.1,
  FIL_DEF_AMORTI: 0.24,
  ENABLE_FIL_VENT: true,
  /** Way in metres of the middle of a net in the strongest gust, and its pace. */
  FIL_VENT_AMP: 0.2,
  FIL_VENT_VIT: 2.2,
};

/** Dents that live at once. */
const FIL_DEF_MAX = 6;
/** Metres below which a dent is over. */
const FIN_M = 0.004;

/** Foot of the net, and where it was hit, in metres of the world. */
interface Choc {
  x: number;
  z: number;
  t: number;
  prof: number;
}

const chocs: Choc[] = [];
const vecteurs = <T>(cree: () => T): T[] => Array.from({ length: FIL_DEF_MAX }, cree);
/** For each dent: foot of its net, depth now, stretch; then the place of the hit. */
const uFilet = { value: vecteurs(() => new Vector4()) };
const uPoint = { value: vecteurs(() => new Vector3()) };
/** Clock, way, and heading of the wind. */
const uVent = { value: new Vector4(0, 0, 1, 0) };
const uRayon = { value: reglages.FIL_DEF_RAYON };

let greffee = false;

/** Makes nets supple, once. */
export function filetsSouples(): void {
  if (greffee) return;
  greffee = true;
  const { portee, yHaut, yBas } = dimsFilet();
  const nombre = (x: number): string => x.toFixed(4);
  greffe(matiereFilet(), 'souple', (shader) => {
    Object.assign(shader.uniforms, { uFilet, uPoint, uFilVent: uVent, uFilRayon: uRayon });
    shader.vertexShader = `uniform vec4 uFilet[${FIL_DEF_MAX}];
uniform vec3 uPoint[${FIL_DEF_MAX}];
uniform vec4 uFilVent;
uniform float uFilRayon;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  mat4 filPlace = modelMatrix;
  #ifdef USE_BATCHING
    filPlace = filPlace * batchingMatrix;
  #endif
  #ifdef USE_INSTANCING
    filPlace = filPlace * instanceMatrix;
  #endif
  vec3 filPied = filPlace[3].xyz;
  vec3 filLong = normalize(filPlace[0].xyz);
  vec3 filFace = normalize(filPlace[2].xyz);
  float filT = clamp(position.x / ${nombre(portee)} + 0.5, 0.0, 1.0);
  float filH = clamp((position.y - ${nombre(yBas)}) / ${nombre(yHaut - yBas)}, 0.0, 1.0);
  // Masts and the ropes between them stay.
  float filLibre = 4.0 * sqrt(filT * (1.0 - filT) * filH * (1.0 - filH));
  filLibre *= step(0.0001, distance(uv, vec2(${nombre(PLEIN)})));
  float filPhase = 0.131 * filPied.x + 0.173 * filPied.z;
  float filOnde = 0.62 * sin(2.1 * position.x + 3.1 * uFilVent.x + filPhase)
    + 0.38 * sin(0.85 * position.x - 1.7 * uFilVent.x + 1.3 * position.y + 1.7 * filPhase);
  float filPli = uFilVent.y * abs(dot(filFace.xz, uFilVent.zw)) * filOnde;
  for (int i = 0; i < ${FIL_DEF_MAX}; i++) {
    if (uFilet[i].z == 0.0 || distance(uFilet[i].xy, filPied.xz) > 0.3) continue;
    vec3 filVers = uPoint[i] - filPied;
    vec2 filD = vec2((position.x - dot(filVers, filLong)) / uFilet[i].w, position.y - filVers.y);
    float filCote = dot(filVers, filFace) >= 0.0 ? -1.0 : 1.0;
    filPli += filCote * uFilet[i].z * exp(-dot(filD, filD) / (2.0 * uFilRayon * uFilRayon));
  }
  transformed.z += filPli * filLibre;`,
)}`;
  });
}

/**
 * A sled at `point` runs into the net that stands at x, z. `doseN` is the strength of the hit, 0 to 1;
 * `doseT` that of the speed along the net: a graze ploughs a furrow.
 */
export function filetChoc(
  x: number,
  z: number,
  point: { x: number; y: number; z: number },
  doseN: number,
  doseT: number,
): void {
  const dose = clampv(doseN, 0.001, 1);
  const prof = reglages.FIL_DEF_PROF * dose;
  let i = chocs.findIndex((c) => Math.hypot(c.x - x, c.z - z) < 0.1);
  if (i < 0) {
    if (chocs.length === FIL_DEF_MAX) return;
    i = chocs.push({ x, z, t: 0, prof: 0 }) - 1;
  }
  chocs[i].t = 0;
  chocs[i].prof = Math.max(chocs[i].prof, prof);
  uPoint.value[i].set(point.x, point.y, point.z);
  uFilet.value[i].set(x, z, 0, clampv(doseT / dose, 1, reglages.FIL_DEF_ETIRE));
}

/** Depth in metres of a dent `t` seconds after the hit; 0 once it is over. */
export function creuxFilet(prof: number, t: number): number {
  const reste = prof * Math.exp(-t / reglages.FIL_DEF_AMORTI);
  return reste < FIN_M ? 0 : reste * Math.cos(2 * Math.PI * reglages.FIL_DEF_FREQ * t);
}

/** Each image: dents spring back. */
export function majFilets(dt: number): void {
  for (let i = chocs.length - 1; i >= 0; i--) {
    const choc = chocs[i];
    choc.t += dt;
    uFilet.value[i].z = creuxFilet(choc.prof, choc.t);
    if (choc.prof * Math.exp(-choc.t / reglages.FIL_DEF_AMORTI) >= FIN_M) continue;
    // The last one takes its place.
    const fin = chocs.length - 1;
    chocs[i] = chocs[fin];
    uFilet.value[i].copy(uFilet.value[fin]);
    uPoint.value[i].copy(uPoint.value[fin]);
    uFilet.value[fin].z = 0;
    chocs.pop();
  }
  uRayon.value = reglages.FIL_DEF_RAYON;
}

/** Each image: nets sway in a wind of strength 0 to 1 toward dx, dz. */
export function majFiletsVent(dt: number, force: number, dx: number, dz: number): void {
  const f = clampv(force, 0, 1);
  const l = Math.hypot(dx, dz) || 1;
  const t = uVent.value.x + dt * reglages.FIL_VENT_VIT * (0.55 + 0.45 * f);
  const amp = reglages.ENABLE_FIL_VENT ? reglages.FIL_VENT_AMP * f : 0;
  uVent.value.set(t, amp, dx / l, dz / l);
}

/** Smooths all dents out at once. */
export function filetsRaz(): void {
  chocs.length = 0;
  for (const filet of uFilet.value) filet.z = 0;
}

/** Settings of the dents to try; answers what holds, and how deep and how stretched dents are now. */
export function filetDeformeRegle(
  o: Partial<Record<'prof' | 'rayon' | 'etire' | 'freq' | 'amorti', number>> = {},
) {
  const r = reglages;
  const { prof, rayon, etire, freq, amorti } = regle(
    {
      prof: r.FIL_DEF_PROF,
      rayon: r.FIL_DEF_RAYON,
      etire: r.FIL_DEF_ETIRE,
      freq: r.FIL_DEF_FREQ,
      amorti: r.FIL_DEF_AMORTI,
    },
    o,
  );
  r.FIL_DEF_PROF = Math.max(0, prof);
  r.FIL_DEF_RAYON = Math.max(0.01, rayon);
  r.FIL_DEF_ETIRE = Math.max(1, etire);
  r.FIL_DEF_FREQ = Math.max(0.01, freq);
  r.FIL_DEF_AMORTI = Math.max(0.01, amorti);
  const creux = uFilet.value.slice(0, chocs.length);
  return { ...r, creux_m: creux.map(({ z }) => z), etirements: creux.map(({ w }) => w) };
}

/** The same for their swaying: `amp` in metres, `vit` its pace. */
export function filetVentRegle(o: { amp?: number; vit?: number; on?: boolean } = {}) {
  const r = reglages;
  const { amp, vit, on } = regle(
    { amp: r.FIL_VENT_AMP, vit: r.FIL_VENT_VIT, on: r.ENABLE_FIL_VENT },
    o,
  );
  r.FIL_VENT_AMP = Math.max(0, amp);
  r.FIL_VENT_VIT = Math.max(0, vit);
  r.ENABLE_FIL_VENT = on;
  if (!on) uVent.value.y = 0;
  const { x: temps, y: posee, z: dx, w: dz } = uVent.value;
  return {
    actif: on,
    amplitude_max_cm: Math.round(100 * r.FIL_VENT_AMP),
    amplitude_posee_cm: +(100 * posee).toFixed(1),
    vent_dir: [dx, dz].map((d) => +d.toFixed(2)),
    temps_s: +temps.toFixed(1),
    vitesse: r.FIL_VENT_VIT,
  };
}
