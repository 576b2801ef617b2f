// The avalanche's dust close by: the breath of a breaking slab, thick cards in place of points, and
// the wakes that rolling stones cut through the cloud.
import {
  BufferAttribute,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  type IUniform,
  Mesh,
  ShaderMaterial,
} from 'three';
import { clampv, lerpv, smooth } from '../../commun/calcul';

import { creeSuite } from '../../commun/hasard';
import { G3 } from '../../effects/gerbe/gerbe-reglages';
import type { GerbeV3, Souffle } from '../../effects/gerbe/gerbe-v3';
import { etatVue } from '../../etat/etat-vue';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import type { BlocAvalanche } from '../avalanches/avalanche-blocs';
import type { PierreAvalanche } from '../avalanches/avalanche-pierres';
import { AVAL } from '../avalanches/avalanche-reglages';
import { hauteurVolume } from '../avalanches/avalanche-volume';

export const reglages = { ENABLE_SILLAGE_PIERRES: true };

/** Breath of a slab. */
export const POUDRE_AVALANCHE = {
  DENSITE: 1.7,
  TAILLE_MIN: 0.55,
  TAILLE_MAX: 3.2,
  VIE: 2.8,
  /** How fast its puffs grow. */
  DIFFUSION: 0.4,
  /** Size of a slab's block for its dust, in median blocks. */
  SECTION: 2.2,
};

/** Metres, seconds, m/s. */
export const SILLAGE_PIERRES = {
  MAX: 8,
  V_MIN: 2.2,
  /** A stone that flies higher leaves the cloud whole. */
  HAUTEUR_MAX: 3.5,
  AVANT: 0.75,
  RAYON_BASE: 0.9,
  RAYON_TAILLE: 0.85,
  LONGUEUR_BASE: 4.2,
  LONGUEUR_VITESSE: 0.3,
  LONGUEUR_MAX: 12,
  /** Share of its length from which a wake closes. */
  FERMETURE: 0.68,
  /** Share of the cloud that is gone at its core, and what its lips gain. */
  FORCE: 0.9,
  LEVRE: 0.72,
  /** Smallest stone whose lips smoke, and how many pairs of puffs a second. */
  TAILLE_LEVRES_SEUIL: 1.25,
  TAUX_LEVRES: 3,
  TAILLE_LEVRES_MIN: 1.6,
  TAILLE_LEVRES_MAX: 2.9,
  VIE_LEVRES: 1.7,
} as const;

/** Outlines of a puff in the engine's picture. */
const LOBES = 1;
const VOILE = 3;
/** Opacity below which a puff isn't drawn. */
const INVISIBLE = 0.002;

/** What a slab's block needs to breathe. */
export interface SoufflePlaque {
  /** Its own draws: the same avalanche breathes the same way. */
  R: () => number;
  /** Place on the slab from -1 to 1, distance to its neighbours in metres, the slab's seed. */
  s: number;
  t: number;
  pas: number;
  graine: number;
}

const bouffee: Required<Souffle> = {
  x: 0,
  y: 0,
  z: 0,
  vx: 0,
  vy: 0,
  vz: 0,
  vie: 0,
  taille: 0,
  gy: 0,
  dg: 0,
  sol: 0,
  dens: 1,
  rnd: Math.random,
};

/** One puff over the moving relief of a slab; answers its place in the ring. */
export function soufflePlaque(
  g: GerbeV3,
  b: BlocAvalanche,
  { R, s, t, pas, graine }: SoufflePlaque,
  force = 1,
): number {
  const { DENSITE, TAILLE_MIN, TAILLE_MAX, VIE, DIFFUSION } = POUDRE_AVALANCHE;
  const o = bouffee;
  const angle = 2 * Math.PI * R();
  const loin = (Math.sqrt(R()) * (pas || 3)) / 2;
  o.x = b.x + Math.cos(angle) * loin;
  o.z = b.z + Math.sin(angle) * loin;
  o.sol = hDessineXZ(o.x, o.z);
  const relief = hauteurVolume(s, t, Math.max(0, b.t - b.delai), b.v, 0.71 * graine);
  o.taille = lerpv(TAILLE_MIN, TAILLE_MAX, R() ** 2.2);
  o.y = o.sol + 0.9 + relief + 0.65 * R();
  o.vx = b.dx * b.v * 0.55 - b.dz * (R() - 0.5);
  o.vy = 2.5 + Math.min(3, 0.25 * b.v);
  o.vz = b.dz * b.v * 0.55 + b.dx * (R() - 0.5);
  o.gy = 1.6;
  o.dg = 1.05;
  o.vie = VIE * (0.85 + 0.3 * R());
  o.dens = DENSITE * force;
  o.rnd = R;
  const i = g.souffle(o);
  g.gro[i] = DIFFUSION;
  g.cel[i] = o.taille > 2.6 || R() >= 0.88 ? VOILE : LOBES;
  return i;
}

// ---- wakes of stones ----

type PierreSillage = Pick<
  PierreAvalanche,
  'x' | 'y' | 'z' | 'dx' | 'dz' | 'v' | 'taille' | 'hb' | 't' | 'delai' | 'arret' | 'zone'
>;

const roule = (b: PierreSillage): boolean =>
  b.t >= b.delai && !b.arret && b.v >= SILLAGE_PIERRES.V_MIN && b.hb <= SILLAGE_PIERRES.HAUTEUR_MAX;

export const pierreOuvreSillage = (b: PierreSillage): boolean =>
  reglages.ENABLE_SILLAGE_PIERRES && roule(b) && Math.hypot(b.dx, b.dz) > 0.5;

export const rayonSillage = ({ taille }: Pick<PierreSillage, 'taille'>): number =>
  SILLAGE_PIERRES.RAYON_BASE + SILLAGE_PIERRES.RAYON_TAILLE * Math.max(0.5, taille);

export const longueurSillage = ({ v }: Pick<PierreSillage, 'v'>): number =>
  Math.min(
    SILLAGE_PIERRES.LONGUEUR_MAX,
    SILLAGE_PIERRES.LONGUEUR_BASE + SILLAGE_PIERRES.LONGUEUR_VITESSE * Math.max(0, v),
  );

/** The stones nearest the rider that open a wake, into `indices`; answers how many. */
export function selectionneSillages(
  pierres: readonly PierreSillage[],
  centre: { x: number; z: number } | null,
  indices: Int32Array,
  scores: Float64Array,
): number {
  let n = 0;
  for (let j = 0; j < pierres.length; j++) {
    const b = pierres[j];
    if (!pierreOuvreSillage(b)) continue;
    const score = centre ? -((b.x - centre.x) ** 2 + (b.z - centre.z) ** 2) : -j;
    if (n === indices.length && score <= scores[n - 1]) continue;
    let k = n < indices.length ? n++ : n - 1;
    for (; k > 0 && score > scores[k - 1]; k--) {
      scores[k] = scores[k - 1];
      indices[k] = indices[k - 1];
    }
    scores[k] = score;
    indices[k] = j;
  }
  return n;
}

/** Share of the cloud that a stone has taken away at x, z. */
export function intensiteSillage(x: number, z: number, b: PierreSillage): number {
  const { AVANT, FERMETURE, FORCE } = SILLAGE_PIERRES;
  const long = longueurSillage(b);
  const derriere = -((x - b.x) * b.dx + (z - b.z) * b.dz);
  const cote = Math.abs((z - b.z) * b.dx - (x - b.x) * b.dz);
  if (!pierreOuvreSillage(b) || derriere <= -AVANT || derriere >= long) return 0;
  const r = rayonSillage(b);
  const ouvert = smooth(-AVANT, 0, derriere) * (1 - smooth(FERMETURE * long, long, derriere));
  return FORCE * ouvert * (1 - smooth(0.45 * r, r, cote));
}

/** Pairs of puffs that a stone owes, and how many it has thrown. */
const levres = new WeakMap<PierreSillage, { du: number; n: number }>();

/** Stones throw the cloud up on both sides of their way; answers how many puffs rose. */
export function souffleSillagesPierres(
  g: GerbeV3,
  pierres: readonly PierreSillage[],
  dt: number,
  centre: { x: number; z: number },
): number {
  const { TAILLE_LEVRES_SEUIL, TAUX_LEVRES } = SILLAGE_PIERRES;
  if (!reglages.ENABLE_SILLAGE_PIERRES || !(dt > 0)) return 0;
  let jetees = 0;
  pierres.forEach((b, j) => {
    if (!roule(b) || b.taille < TAILLE_LEVRES_SEUIL) return;
    if (Math.hypot(b.x - centre.x, b.z - centre.z) > AVAL.NU_LOIN) return;
    let l = levres.get(b);
    if (!l) levres.set(b, (l = { du: 0, n: 0 }));
    l.du += TAUX_LEVRES * Math.min(1.35, 0.55 + b.v / 22) * dt;
    for (let paires = 0; paires < 2 && l.du >= 1; paires++) {
      l.du--;
      jetees += souffleLevres(g, b, j, l.n++);
    }
    l.du = Math.min(2, l.du);
  });
  return jetees;
}

function souffleLevres(g: GerbeV3, b: PierreSillage, rang: number, n: number): number {
  const { TAILLE_LEVRES_MIN, TAILLE_LEVRES_MAX, VIE_LEVRES } = SILLAGE_PIERRES;
  const R = creeSuite(0x51a6e + b.zone * 7919 + rang * 104729 + n * 65537);
  const rayon = rayonSillage(b);
  const recul = 0.35 + 0.8 * R();
  const o = bouffee;
  for (const cote of [-1, 1]) {
    const ecart = cote * rayon * (0.7 + 0.18 * R());
    o.x = b.x - b.dx * recul - b.dz * ecart;
    o.z = b.z - b.dz * recul + b.dx * ecart;
    o.sol = hDessineXZ(o.x, o.z);
    o.taille = lerpv(TAILLE_LEVRES_MIN, TAILLE_LEVRES_MAX, R());
    o.y = Math.max(o.sol + 0.35, b.y + 0.15) + 0.5 * R();
    o.vx = b.dx * b.v * 0.36 - b.dz * cote * (1.1 + R());
    o.vy = 0.8 + 1.25 * R();
    o.vz = b.dz * b.v * 0.36 + b.dx * cote * (1.1 + R());
    o.gy = 1.25;
    o.dg = 1.18;
    o.vie = VIE_LEVRES * (0.85 + 0.3 * R());
    o.dens = POUDRE_AVALANCHE.DENSITE * 1.12;
    o.rnd = R;
    const i = g.souffle(o);
    g.gro[i] = POUDRE_AVALANCHE.DIFFUSION * 0.72;
    g.cel[i] = R() < 0.72 ? LOBES : VOILE;
  }
  return 2;
}

// ---- cards ----

const nombre = (x: number): string => x.toFixed(4);

const VERT = `
attribute vec3 aCentre;
attribute float aSize;
attribute float aAlpha;
attribute float aRot;
attribute float aCell;
attribute vec4 aSillage;
attribute vec2 aCap;
uniform vec3 uMoon;
varying vec2 vUv;
varying vec2 vCoin;
varying float vAlpha;
varying float vCell;
varying vec4 vSillage;
varying vec3 vLune;
varying vec4 vBoule;
void main() {
  if (aAlpha < ${nombre(INVISIBLE)}) {
    gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
    return;
  }
  float co = cos(aRot);
  float si = sin(aRot);
  vec2 coin = vec2(co * position.x - si * position.y, si * position.x + co * position.y);
  vec2 ecart = coin * aSize / ${nombre(G3.M_TO_SIZE)};
  vec4 vue = viewMatrix * vec4(aCentre, 1.0);
  // A large puff may be hollow in its middle: each corner knows its own place in the wake.
  vec2 monde = vec2(viewMatrix[0][0], viewMatrix[2][0]) * ecart.x
    + vec2(viewMatrix[0][1], viewMatrix[2][1]) * ecart.y;
  vSillage = aSillage;
  vSillage.x -= dot(monde, aCap);
  vSillage.y += dot(monde, vec2(-aCap.y, aCap.x));
  vUv = position.xy + 0.5;
  vCoin = 2.0 * coin;
  vCell = aCell;
  vAlpha = aAlpha * smoothstep(0.6, 2.5, -vue.z);
  vLune = normalize((viewMatrix * vec4(uMoon, 0.0)).xyz);
  float rayon = 0.5 * aSize / ${nombre(G3.M_TO_SIZE)};
  vBoule = vec4(vue.z, rayon, projectionMatrix[2][2], projectionMatrix[3][2]);
  vue.xy += ecart;
  gl_Position = projectionMatrix * vue;
}`;

const { AVANT, FERMETURE, FORCE, LEVRE } = SILLAGE_PIERRES;

const FRAG = `
uniform sampler2D uTex;
uniform vec3 uColor;
uniform float uModele;
varying vec2 vUv;
varying vec2 vCoin;
varying float vAlpha;
varying float vCell;
varying vec4 vSillage;
varying vec3 vLune;
varying vec4 vBoule;
void main() {
  // The first two outlines stand in the upper half of the picture.
  vec2 cellule = vec2(mod(vCell, 2.0), 1.0 - floor(vCell / 2.0));
  float d = texture2D(uTex, (vUv + cellule) * 0.5).a;
  if (d < ${nombre(INVISIBLE)}) discard;
  float r2 = min(1.0, dot(vCoin, vCoin));
  float cote = dot(normalize(vec3(vCoin, sqrt(max(0.03, 1.0 - r2)))), vLune);
  float coeur = smoothstep(0.18, 0.92, d) * (1.0 - smoothstep(0.18, 0.94, sqrt(r2)));
  float relief = 1.0 + 0.28 * max(cote, 0.0) - 0.2 * max(-cote, 0.0) - 0.17 * coeur;
  float jour = (0.68 + 0.23 * vUv.y + 0.09 * sqrt(d)) * mix(1.0, relief, uModele);
  float creux = 0.0;
  float levre = 0.0;
  float r = vSillage.z;
  if (r > 0.01) {
    float fin = vSillage.w;
    float loin = abs(vSillage.y);
    float ouvert = smoothstep(-${nombre(AVANT)}, 0.0, vSillage.x)
      * (1.0 - smoothstep(${nombre(FERMETURE)} * fin, fin, vSillage.x));
    creux = ouvert * (1.0 - smoothstep(0.42 * r, 0.76 * r, loin));
    levre = ouvert * smoothstep(0.52 * r, 0.78 * r, loin)
      * (1.0 - smoothstep(0.78 * r, 1.22 * r, loin));
  }
  float epais = d * vAlpha * (1.0 - ${nombre(FORCE)} * creux) * (1.0 + ${nombre(LEVRE)} * levre);
  // Many puffs in a row close up softly, instead of showing as discs.
  gl_FragColor = vec4(uColor * jour * (1.0 + 0.2 * levre), 1.0 - exp(-epais));
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  // Round, or the ground would cut wide cards along a straight line.
  float z = min(vBoule.x + vBoule.y * sqrt(1.0 - r2), -0.05);
  gl_FragDepth = 0.5 * (vBoule.z * z + vBoule.w) / -z + 0.5;
}`;

interface CartesPoudre {
  mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  /** For each puff: metres behind its stone and beside it, half-width and length of the wake. */
  sillage: Float32Array;
  cap: Float32Array;
  tampons: InstancedBufferAttribute[];
  indices: Int32Array;
  scores: Float64Array;
}

const cartes = new WeakMap<GerbeV3, CartesPoudre>();

/** Makes the cards of a cloud, which read its own arrays. They stay hidden until asked for. */
export function prepareCartesPoudre(g: GerbeV3): CartesPoudre['mesh'] {
  const geo = new InstancedBufferGeometry();
  const coins = [-0.5, -0.5, 0, 0.5, -0.5, 0, -0.5, 0.5, 0, 0.5, 0.5, 0];
  geo.setAttribute('position', new BufferAttribute(new Float32Array(coins), 3));
  geo.setIndex([0, 1, 2, 2, 1, 3]);
  const tampons: InstancedBufferAttribute[] = [];
  const attribut = (nom: string, tableau: Float32Array, n = 1): void => {
    const a = new InstancedBufferAttribute(tableau, n);
    a.setUsage(DynamicDrawUsage);
    geo.setAttribute(nom, a);
    tampons.push(a);
  };
  const sillage = new Float32Array(4 * g.max);
  const cap = new Float32Array(2 * g.max);
  attribut('aCentre', g.pos, 3);
  attribut('aSize', g.siz);
  attribut('aAlpha', g.alp);
  attribut('aRot', g.rot);
  attribut('aCell', g.cel);
  attribut('aSillage', sillage, 4);
  attribut('aCap', cap, 2);
  const points = g.points.material as ShaderMaterial;
  const { uTex, uColor, uMoon, uModele } = points.uniforms as Record<string, IUniform>;
  const mat = new ShaderMaterial({
    name: 'poudre-avalanche',
    uniforms: { uTex, uColor, uMoon, uModele },
    vertexShader: VERT,
    fragmentShader: FRAG,
    transparent: true,
    depthWrite: false,
    toneMapped: points.toneMapped,
  });
  const mesh = new Mesh(geo, mat);
  mesh.name = 'Poudre epaisse des avalanches';
  mesh.frustumCulled = mesh.visible = false;
  mesh.userData.pasDeTri = mesh.userData.pasOmbreContact = true;
  mesh.renderOrder = 2;
  etatVue.scene.add(mesh);
  const { MAX } = SILLAGE_PIERRES;
  const choix = { indices: new Int32Array(MAX), scores: new Float64Array(MAX) };
  cartes.set(g, { mesh, sillage, cap, tampons, ...choix });
  return mesh;
}

/** Draws a cloud as cards, or as points. Its puffs stay the same. */
export function cartesPoudreVit(g: GerbeV3, on: boolean): void {
  const c = cartes.get(g);
  if (!c) return;
  const la = g.vivants > 0;
  g.points.visible = la && !on;
  c.mesh.visible = la && on;
  if (!c.mesh.visible) return;
  for (const t of c.tampons) t.needsUpdate = true;
  c.mesh.geometry.instanceCount = Math.min(g.max, g.nEmis);
}

/** Tells each puff which wake it hangs in; answers how many wakes there are. */
export function sillagesPoudreVit(
  g: GerbeV3,
  pierres: readonly PierreSillage[],
  centre: { x: number; z: number },
): number {
  const c = cartes.get(g);
  if (!c) return 0;
  const { sillage, cap, indices, scores } = c;
  sillage.fill(0);
  cap.fill(0);
  const n = selectionneSillages(pierres, centre, indices, scores);
  const { pos, siz, alp } = g;
  const emis = n ? Math.min(g.max, g.nEmis) : 0;
  for (let i = 0; i < emis; i++) {
    if (alp[i] < INVISIBLE) continue;
    const marge = Math.max(0.25, siz[i] / 12.7);
    let proche = marge * marge;
    let trouve = false;
    for (let k = 0; k < n; k++) {
      const b = pierres[indices[k]];
      const x = pos[3 * i] - b.x;
      const z = pos[3 * i + 2] - b.z;
      const derriere = -(x * b.dx + z * b.dz);
      const cote = z * b.dx - x * b.dz;
      const rayon = rayonSillage(b);
      const long = longueurSillage(b);
      const avant = derriere - clampv(derriere, -AVANT, long);
      const dehors = Math.max(0, Math.abs(cote) - 1.22 * rayon);
      const d2 = avant * avant + dehors * dehors;
      if (trouve ? d2 >= proche : d2 > proche) continue;
      trouve = true;
      proche = d2;
      sillage[4 * i] = derriere;
      sillage[4 * i + 1] = cote;
      sillage[4 * i + 2] = rayon;
      sillage[4 * i + 3] = long;
      cap[2 * i] = b.dx;
      cap[2 * i + 1] = b.dz;
    }
  }
  return n;
}
