// Baked shadows around the rider. Tiles of 625 m hold what still things hide of the moon and of the
// sky; a few of them are on the graphics card. As the rider goes on, a second set is filled, a little in
// each image, and then takes the place of the first without a jump.
import {
  Box2,
  ClampToEdgeWrapping,
  DataArrayTexture,
  DataTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  type Material,
  RGFormat,
  Vector2,
  Vector3,
} from 'three';
import { clampv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { GLSL_LUMIERE_LUNE } from '../ombres/lumiere-lune';
import { greffe } from '../scene/greffe-cle';
import { greffeXZMonde } from './ombre-coordonnees';
import { type Niveaux, otLisTuile } from './ombre-tuile-fil';
import { adresseTuileOmbre, type FicheTuiles } from './ombre-tuile-url';
import { type FicheOmbres, perimees } from './ombres-formats';
import { ombreStatiquesRetire } from './ombres-statiques';
import { otAncre, otForme } from './ombres-tuiles-forme';

export const reglages = {
  ENABLE_OMBRES_TUILES: true,
  /** Share of the sky's light that a place without any sky loses. */
  OCU_CIEL_FORCE: 0.6,
  /** Metres from the rider between which the ground's own, coarser shadow comes back. */
  OMBRE_SOL_FONDU_M: [230, 290] as const,
};

const DOSSIER = './assets/relief/img/Ombres/';
/** Seconds that one set takes to give way to the next. */
const FONDU_S = 1.2;
/** Seconds after a journey in which shadows may stand there at once: the ink still hides the picture. */
const ARRIVEE_S = 0.5;
/** Milliseconds after which the game asks again for shadows that are still being baked. */
const REPRISE_MS = 10_000;
/** Texels along a tile's side, while no file says so. */
const COTE = 2048;
/** Rows of a tile that one image hands to the graphics card: 2 MB. */
export const BANDE = 512;
/** Decoded tiles that are kept: 11 MB each. */
const RESERVE = 8;

interface Fiche extends FicheTuiles, FicheOmbres {
  tuiles: number;
  n: number;
  tuile_m: number;
  canaux: number;
}

/** Tiles in the page's address choose the shape. */
function voisinsDemandes(): number {
  const voulu =
    typeof location === 'undefined' ? '' : new URLSearchParams(location.search).get('tuiles');
  return [9, 5, 4].find((n) => String(n) === voulu) ?? 4;
}

export const OT_VOISINS = voisinsDemandes();
const forme = otForme(OT_VOISINS);
/** Metres over which baked shadows give way to others where no tile follows. */
const LISIERE_M = 80;

/** What shaders know: anchor and first layer of the new set and of the old one. */
export const otU = {
  carte: { value: null as DataArrayTexture | null },
  neuf: { value: new Vector3(-999, -999, 0) },
  vieux: { value: new Vector3(-999, -999, 0) },
  /** Share of the new set, and whether baked shadows count at all. */
  part: { value: new Vector2(1, 0) },
  ciel: { value: reglages.OCU_CIEL_FORCE },
  /** The rider, metres from the summit, and `OMBRE_SOL_FONDU_M`. */
  lugeur: { value: new Vector2() },
  pres: { value: new Vector2() },
};

/** Why there are no baked shadows, for authors. */
export const otEtat = {
  raison: 'pas encore chargée',
  objets: 0,
  /** 2 when the tiles hold what hides the sky, too. */
  canaux: 1,
  /** Hear of each step that costs time. */
  notes: new Set<(evenement: string) => void>(),
};

function note(evenement: string): void {
  for (const entend of otEtat.notes) entend(evenement);
}

const [DE, A] = forme.bords.map((x) => x.toFixed(1));
const GLSL_TUILES = `
uniform vec3 uOtNeuf;
uniform vec3 uOtVieux;
uniform vec2 uOtPart;
bool otGarde(vec2 _d) { return ${forme.garde}; }
// From metres from the summit to tiles from the corner.
vec2 otGrille(vec2 xz) { return (xz + ${(worldMeters / 2).toFixed(1)}) / ${(worldMeters / 8).toFixed(1)}; }
// Share of a place that a set speaks for: it ends softly, and faster at the edge of the mountain, where
// people live.
float otPart(vec3 jeu, vec2 g) {
  if (!otGarde(floor(g) - jeu.xy)) return 0.0;
  vec2 bord = min(
    (g - jeu.xy - ${DE}) * (1.0 + 7.0 * step(jeu.xy + ${DE}, vec2(0.0))),
    (jeu.xy + ${A} - g) * (1.0 + 7.0 * step(vec2(8.0), jeu.xy + ${A}))
  );
  return smoothstep(0.0, ${((8 * LISIERE_M) / worldMeters).toFixed(4)}, min(bord.x, bord.y));
}
`;

/** `otCouvert(vec2 xz)`: share of a place, metres from the summit, that baked shadows speak for. */
export const GLSL_OT_COUVERT = `${GLSL_TUILES}
float otCouvert(vec2 xz) {
  vec2 g = otGrille(xz);
  return uOtPart.y * mix(otPart(uOtVieux, g), otPart(uOtNeuf, g), uOtPart.x);
}
`;

export const uniformesCouvert = {
  uOtNeuf: otU.neuf,
  uOtVieux: otU.vieux,
  uOtPart: otU.part,
};

/** `otLune(vec2 xz)`: share of the moon that baked shadows leave to a place on the ground. */
export const GLSL_OT_LUNE = `${GLSL_TUILES}
uniform highp sampler2DArray uOtMap;
float otLuneDe(vec3 jeu, vec2 g) {
  vec2 _d = floor(g) - jeu.xy;
  float part = otPart(jeu, g);
  if (part <= 0.0) return 1.0;
  return mix(1.0, textureLod(uOtMap, vec3(fract(g), jeu.z + ${forme.couche}), 0.0).r, part);
}
float otLune(vec2 xz) {
  if (uOtPart.y <= 0.0) return 1.0;
  vec2 g = otGrille(xz);
  return mix(otLuneDe(uOtVieux, g), otLuneDe(uOtNeuf, g), uOtPart.x);
}
`;

export const uniformesLune = { ...uniformesCouvert, uOtMap: otU.carte };

/**
 * Lets a ground take baked shadows. Live and baked ones are the same to it: the darker counts. Comes
 * after the ground's own shadow.
 */
export function otGreffe(mat: Material): void {
  if (!reglages.ENABLE_OMBRES_TUILES || mat.userData.ombreTuiles) return;
  mat.userData.ombreTuiles = true;
  greffe(mat, `ot${OT_VOISINS}`, (shader) => {
    Object.assign(shader.uniforms, uniformesCouvert, {
      uOtMap: otU.carte,
      uOtCiel: otU.ciel,
      uOtLugeur: otU.lugeur,
      uOtPres: otU.pres,
    });
    shader.vertexShader = `varying vec2 vOtXZ;
${shader.vertexShader.replace(
  '#include <project_vertex>',
  `${greffeXZMonde('vOtXZ', { temp: '_otMonde' })}  #include <project_vertex>`,
)}`;
    shader.fragmentShader = `${GLSL_LUMIERE_LUNE}${GLSL_TUILES}
uniform sampler2DArray uOtMap;
uniform float uOtCiel;
uniform vec2 uOtLugeur;
uniform vec2 uOtPres;
varying vec2 vOtXZ;
// Moonlight, sky that is hidden, and the share of the place that both speak for.
vec3 otLis(vec3 jeu, vec2 g, vec2 dx, vec2 dy) {
  vec2 _d = floor(g) - jeu.xy;
  float part = otPart(jeu, g);
  if (part <= 0.0) return vec3(0.0);
  vec2 vu = textureGrad(uOtMap, vec3(fract(g), jeu.z + ${forme.couche}), dx, dy).rg;
  return part * vec3(vu.r, 1.0 - vu.g, 1.0);
}
${shader.fragmentShader.replace(
  '#include <lights_fragment_begin>',
  `vec2 otG = otGrille(vOtXZ);
  vec2 otDx = dFdx(otG);
  vec2 otDy = dFdy(otG);
  vec3 otVu = vec3(0.0);
  if (uOtPart.y > 0.0) {
    otVu = otLis(uOtNeuf, otG, otDx, otDy);
    if (uOtPart.x < 1.0) otVu = mix(otLis(uOtVieux, otG, otDx, otDy), otVu, uOtPart.x);
  }
  // Near the rider the ground's own, coarser shadow only stands in for tiles that are missing.
  float otLoin = clamp((distance(vOtXZ, uOtLugeur) - uOtPres.x) / max(uOtPres.y - uOtPres.x, 0.01), 0.0, 1.0);
  gLuneSol = min(mix(1.0, gLuneSol, otLoin), otVu.r + gLuneSol * (1.0 - otVu.z));
  #include <lights_fragment_begin>
  #if defined( RE_IndirectDiffuse )
    irradiance *= 1.0 - uOtCiel * otVu.g;
  #endif`,
)}`;
  });
}

let fiche: Fiche | null = null;
const decodees = new Map<string, Niveaux>();
const illisibles = new Set<string>();
let enCours = false;
/** Shadows weren't there at the start: they have time, and somebody may be looking. */
let tard = false;

/** A set that is being filled: its anchor, its first layer, and what is left to hand over. */
interface Chantier {
  ax: number;
  az: number;
  base: number;
  reste: { x: number; z: number; couche: number; ligne: number }[];
}
let chantier: Chantier | null = null;

/** For authors: tiles that are decoded, by "x,z", and those that the set being filled still waits for. */
export const otReserve = (): { decodees: ReadonlyMap<string, Niveaux>; attendues: string[] } => ({
  decodees,
  attendues: (chantier?.reste ?? []).map(({ x, z }) => `${x},${z}`),
});

/** Loads what is known of the tiles. False leaves live shadows to serve; `otEtat` says why. */
export async function otCharge0(): Promise<boolean> {
  const refuse = (raison: string): boolean => {
    otEtat.raison = raison;
    return false;
  };
  if (!reglages.ENABLE_OMBRES_TUILES) return refuse('drapeau à false');
  // The GPU back end knows no grafts.
  if (!etatVue.renderer || 'isWebGPURenderer' in etatVue.renderer) return refuse('moteur GPU');
  try {
    const reponse = await fetch(`${DOSSIER}ombres.json?t=${Date.now()}`, { cache: 'no-store' });
    if (!reponse.ok) {
      tard = true;
      // Room for them is made before anybody rides: 90 MB at once would be felt.
      otU.carte.value ??= creeCarte(COTE);
      setTimeout(otCharge0, REPRISE_MS);
      return refuse('pas encore cuites');
    }
    const lue = (await reponse.json()) as Fiche;
    const raison = await perimees(lue);
    if (raison) return refuse(raison);
    if (lue.tuiles !== 8 || !(lue.n > 0) || lue.n & (lue.n - 1)) return refuse('illisible');
    if (otU.carte.value?.image.width !== lue.n) otU.carte.value = creeCarte(lue.n);
    otEtat.objets = lue.objets ?? 0;
    otEtat.canaux = lue.canaux === 2 ? 2 : 1;
    otEtat.raison = 'ok';
    fiche = lue;
    return true;
  } catch (e) {
    muet(e, 'ombres:tuiles');
    return refuse('illisible');
  }
}

/** Two sets of layers without content. */
function creeCarte(n: number): DataArrayTexture {
  const carte = new DataArrayTexture(null, n, n, 2 * forme.n);
  carte.format = RGFormat;
  carte.minFilter = LinearMipmapLinearFilter;
  carte.magFilter = LinearFilter;
  carte.wrapS = carte.wrapT = ClampToEdgeWrapping;
  carte.anisotropy = Math.min(8, etatVue.renderer!.capabilities.getMaxAnisotropy());
  // Room for every size of each tile; all of them come from the decoder.
  carte.mipmaps = new Array(Math.log2(n) + 1).fill(null);
  carte.source.dataReady = false;
  carte.needsUpdate = true;
  return carte;
}

function demande(x: number, z: number): void {
  if (enCours || !fiche) return;
  const cle = `${x},${z}`;
  const adresse = adresseTuileOmbre(DOSSIER, fiche, x, z, location.href);
  enCours = true;
  otLisTuile(adresse, fiche.n, fiche.canaux === 2)
    .then((niveaux) => {
      decodees.set(cle, niveaux);
      note(`lue ${cle}`);
      if (decodees.size > RESERVE) decodees.delete(decodees.keys().next().value!);
    })
    .catch((e) => {
      illisibles.add(cle);
      muet(e, 'ombres:tuile');
    })
    .finally(() => {
      enCours = false;
    });
}

const zone = new Box2();
const place = new Vector3();

/** Hands one size of a tile to the graphics card, or `BANDE` rows of it from `ligne` on. */
export function otEnvoie(
  octets: Uint8Array,
  n: number,
  niveau: number,
  couche: number,
  ligne?: number,
): void {
  const bande = new DataTexture(octets, n, n, RGFormat);
  const de = ligne ?? 0;
  zone.min.set(0, de);
  zone.max.set(n, ligne === undefined ? n : Math.min(n, ligne + BANDE));
  place.set(0, de, couche);
  etatVue.renderer!.copyTextureToTexture(bande, otU.carte.value!, zone, place, 0, niveau);
}

/** A tile that can't be read, or lies beyond the mountain, hides nothing. */
function neutre(n: number): Niveaux {
  const niveaux: Niveaux = [];
  for (let m = n; m >= 1; m /= 2) niveaux.push(new Uint8Array(2 * m * m).fill(255));
  return niveaux;
}

/** One step of the set that is being filled; true when something went to the graphics card. */
function avance({ reste }: Chantier): boolean {
  const [tuile] = reste;
  const { n, tuiles } = fiche!;
  const cle = `${tuile.x},${tuile.z}`;
  const dehors = Math.min(tuile.x, tuile.z) < 0 || Math.max(tuile.x, tuile.z) >= tuiles;
  const niveaux = decodees.get(cle) ?? (dehors || illisibles.has(cle) ? neutre(n) : null);
  if (!niveaux) {
    demande(tuile.x, tuile.z);
    return false;
  }
  otEnvoie(niveaux[0], n, 0, tuile.couche, tuile.ligne);
  note(`envoi ${cle}`);
  tuile.ligne += BANDE;
  if (tuile.ligne >= n) {
    for (let k = 1; k < niveaux.length; k++) otEnvoie(niveaux[k], n >> k, k, tuile.couche);
    reste.shift();
  }
  return true;
}

function ouvre(ax: number, az: number): Chantier {
  const base = otU.neuf.value.z === 0 ? forme.n : 0;
  const reste = forme.off.map(([dx, dz, couche]) => ({
    x: ax + dx,
    z: az + dz,
    couche: base + couche,
    ligne: 0,
  }));
  return { ax, az, base, reste };
}

/** Is the rider's own tile among those that are shown? */
function dedans(x: number, z: number): boolean {
  const { x: ax, y: az } = otU.neuf.value;
  const g = (m: number) => Math.floor((m + worldMeters / 2) / fiche!.tuile_m);
  return forme.off.some(([dx, dz]) => ax + dx === g(x) && az + dz === g(z));
}

/** Whether baked shadows serve alone. */
let seules = false;

/** Live shadows of what stands still stay until the first baked ones have faded in over them. */
function montre(on: boolean): void {
  const { vieux, part } = otU;
  part.value.y = on ? 1 : 0;
  const entieres = on && (part.value.x === 1 || vieux.value.x > -999);
  if (entieres === seules) return;
  seules = entieres;
  ombreStatiquesRetire(seules);
}

/** Seconds that the rider has been where no tile speaks. */
let attente = 0;

/** Each image: brings the tiles that the rider comes near to, and fades them in. */
export function otMaj(): void {
  const { neuf, vieux, part } = otU;
  const { x, z } = etatVue.rider.position;
  const nuit = !!fiche && reglages.ENABLE_OMBRES_TUILES && !etatJeu.ENABLE_MODE_JOUR;
  if (nuit) {
    part.value.x = clampv(part.value.x + etatVue.dtImg / FONDU_S, 0, 1);
    const [ax, az] = otAncre(OT_VOISINS, x, z, fiche!.tuile_m, worldMeters, fiche!.tuiles);
    const monte = ax === neuf.value.x && az === neuf.value.y;
    // The old set is drawn until it has faded out.
    if (monte) chantier = null;
    else if (part.value.x === 1 && (chantier?.ax !== ax || chantier.az !== az)) {
      chantier = ouvre(ax, az);
    }
    // Whoever arrives from afar finds no shadow at all: that can't wait.
    const premier = neuf.value.x === -999;
    const presse = !dedans(x, z) && !(premier && tard);
    attente = presse ? attente + etatVue.dtImg : 0;
    while (chantier?.reste.length && avance(chantier) && presse);
    if (chantier && !chantier.reste.length) {
      vieux.value.copy(neuf.value);
      neuf.value.set(chantier.ax, chantier.az, chantier.base);
      part.value.x = presse && (premier || attente < ARRIVEE_S) ? 1 : 0;
      attente = 0;
      chantier = null;
    }
  }
  montre(nuit && neuf.value.x > -999);
  otU.lugeur.value.set(x, z);
  otU.pres.value.set(...reglages.OMBRE_SOL_FONDU_M);
}
