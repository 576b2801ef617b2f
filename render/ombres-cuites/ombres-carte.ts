// One picture of the shadows of the whole mountain, which an author's page paints in seconds. It serves
// while there are no tiles; players always have them.
import {
  DataTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  type Material,
  RGFormat,
} from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { GLSL_LUMIERE_LUNE } from '../ombres/lumiere-lune';
import { reglages as reglagesPastilles } from '../ombres/ombres-pastilles';
import { greffe } from '../scene/greffe-cle';
import { shadowEtat } from '../scene/scene';
import { greffeXZMonde } from './ombre-coordonnees';
import { type Niveaux, otLisTuile } from './ombre-tuile-fil';
import { type FicheOmbres, perimees } from './ombres-formats';
import { ombreStatiquesRetire } from './ombres-statiques';
import { otU } from './ombres-tuiles';

export const reglages = { ENABLE_OMBRES_CUITES: true };

const FICHIER = './assets/relief/img/Relief/ombres-cuites';

/** Why it doesn't serve, and its pixels along a side, for authors. */
export const ocuEtat = { raison: 'pas encore chargée', objets: 0, n: 0 };

export const ocuU = {
  uOcuMap: { value: null as DataTexture | null },
  uOcuOn: { value: 0 },
};

/** All its sizes, from whole to a single pixel. */
let niveaux: Niveaux | null = null;
let affiche = -1;

/** Which size is drawn: the whole picture, half or a quarter, as the player has chosen his shadows. */
export function ocuNiveau(): number {
  const e = shadowEtat();
  return e === 0 || e === 1 ? e : 2;
}

/** Hands over another size when the player changes his shadows. */
function relie(): void {
  if (!niveaux || affiche === ocuNiveau()) return;
  affiche = ocuNiveau();
  const n = Math.sqrt(niveaux[affiche].length / 2);
  const carte = new DataTexture(niveaux[affiche], n, n, RGFormat);
  carte.minFilter = LinearMipmapLinearFilter;
  carte.magFilter = LinearFilter;
  carte.generateMipmaps = true;
  carte.anisotropy = etatVue.renderer!.capabilities.getMaxAnisotropy();
  carte.needsUpdate = true;
  ocuU.uOcuMap.value?.dispose();
  ocuU.uOcuMap.value = carte;
}

/** Lets a ground take the picture. Only where there is one: players' snow has no texture to spare. */
export function ocuGreffe(mat: Material): void {
  if (mat.userData.ombreCarte) return;
  mat.userData.ombreCarte = true;
  greffe(mat, 'ocu', (shader) => {
    Object.assign(shader.uniforms, ocuU);
    shader.vertexShader = `varying vec2 vOcuUv;
${shader.vertexShader.replace(
  '#include <project_vertex>',
  `${greffeXZMonde('vOcuUv', { temp: '_ocuMonde', diviseur: worldMeters.toFixed(1) })}  #include <project_vertex>`,
)}`;
    shader.fragmentShader = `${GLSL_LUMIERE_LUNE}
uniform sampler2D uOcuMap;
uniform float uOcuOn;
varying vec2 vOcuUv;
${shader.fragmentShader.replace(
  '#include <lights_fragment_begin>',
  `vec2 ocuBord = abs(vOcuUv - 0.5);
  float ocuVu = texture2D(uOcuMap, vOcuUv).r;
  if (uOcuOn > 0.5 && max(ocuBord.x, ocuBord.y) < 0.5) gLuneSol = min(gLuneSol, ocuVu);
  #include <lights_fragment_begin>`,
)}`;
  });
}

/** Reads the picture, if somebody has painted one; `ocuEtat` says why it doesn't serve. */
export async function ocuCharge(): Promise<boolean> {
  const refuse = (raison: string): boolean => {
    ocuEtat.raison = raison;
    return false;
  };
  if (!reglages.ENABLE_OMBRES_CUITES || !etatVue.snowMat) return refuse('drapeau à false');
  try {
    const reponse = await fetch(`${FICHIER}.json?t=${Date.now()}`, { cache: 'no-store' });
    if (!reponse.ok) return refuse('pas encore cuite (aucun fichier)');
    const fiche = (await reponse.json()) as FicheOmbres & { n: number };
    const raison = await perimees(fiche);
    if (raison) return refuse(raison);
    const adresse = new URL(`${FICHIER}.png?t=${fiche.v ?? 0}`, location.href).href;
    niveaux = await otLisTuile(adresse, fiche.n, false);
    affiche = -1;
    relie();
    ocuGreffe(etatVue.snowMat);
    Object.assign(ocuEtat, { raison: 'ok', objets: fiche.objets ?? 0, n: fiche.n });
    return true;
  } catch (e) {
    muet(e, 'ombres:carte');
    return refuse('illisible');
  }
}

/** Each image, after the tiles: the picture serves at night, while no tile does. */
export function ocuMaj(): void {
  if (!niveaux) return;
  relie();
  const tuiles = otU.part.value.y > 0;
  const on = reglages.ENABLE_OMBRES_CUITES && !etatJeu.ENABLE_MODE_JOUR && !tuiles;
  if (on === ocuU.uOcuOn.value > 0) return;
  ocuU.uOcuOn.value = on ? 1 : 0;
  ombreStatiquesRetire(on || tuiles);
  // The picture holds the shadows of far trees, too.
  reglagesPastilles.ENABLE_DECOR_BLOBS = !on;
}
