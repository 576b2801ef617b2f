// The last look of trees, stones and of the snow on models. Seeded and hand-placed copies of a
// model pass through the same functions, so that they never differ.
import {
  Color,
  type Material,
  MeshLambertMaterial,
  MeshStandardMaterial,
  type Object3D,
} from 'three';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { applyContreJour } from '../../render/ciel/fil-lune';
import { greffeLustre } from '../../render/ciel/lune-greffes';
import { changeAuJour } from '../../render/ciel/mode-jour';
import { applyRimLune, reglages as reglagesRim } from '../../render/ciel/rim-lune';
import {
  applyMoonSheen,
  LUSTRE_NEIGE,
  neigeObjMin,
  TEINTES_LUNE,
} from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { greffe } from '../../render/scene/greffe-cle';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { neigeLustre, neigeRugosite, neigeSuit, POUDREUSE } from '../../terrain/neige/neige';
import {
  estMatiereRocherPack,
  habilleRocher,
  ROCHER_LUSTRE,
} from '../../terrain/rochers/rochers-pack';
import { applySapinsTraverses } from '../decor/sapins-traverses';
import { applyVentSapins } from '../decor/sapins-vent';
import { applyFrostRim, applySnowCaps } from './neige-coiffes';
import { applySnowSparkleObjet } from './neige-eclats';
import { estTronc } from './neige-objets';

/** Turns a material into the common snow of objects: its colour, its roughness, its sheen. */
export function neigeObjetMaps(mat: Material | null | undefined): void {
  if (!(mat instanceof MeshStandardMaterial)) return;
  mat.map = mat.roughnessMap = mat.metalnessMap = mat.normalMap = null;
  mat.color.set(POUDREUSE);
  mat.roughness = neigeRugosite();
  mat.metalness = 0;
  neigeSuit(mat);
  applyMoonSheen(mat, neigeLustre(), neigeObjMin());
  applySnowSparkleObjet(mat, false);
  installeOmbrePrune(mat, TEINTES_LUNE);
  applyContreJour(mat);
  mat.needsUpdate = true;
}

/** Dresses a tree or a stone that is about to stand on the mountain. */
export function decorEffects(objet: Object3D, estArbre: boolean): void {
  pourChaqueMesh(objet, (mesh) => {
    if (!estArbre) habilleRocher(mesh);
    for (const mat of materiauxDe(mesh)) {
      const pierre = estMatiereRocherPack(mat.name);
      if (pierre) matierePierre(mat);
      else if (reglagesRim.ENABLE_RIM_DECOR) applyRimLune(mat, true);
      applyBrumeVallee(mat);
      const nue = !(mat as MeshStandardMaterial).map;
      if (!pierre && !estTronc(mat) && nue) neigeObjetMaps(mat);
    }
  });
  if (estArbre) return;
  applySnowCaps(objet);
  applyFrostRim(objet);
}

/** Share of its sheen that stone keeps when it faces the camera: without it shade would be black. */
const PIERRE_MIN = 0.12;

/** Lets the edges of stone catch the moon: dark stone on snow would vanish at night. */
export function matierePierre(mat: Material): void {
  installeOmbrePrune(mat, TEINTES_LUNE);
  greffeLustre(mat, ROCHER_LUSTRE, PIERRE_MIN, LUSTRE_NEIGE);
}

/** Needles in the shade of a fir's skirts, linear. */
const AIGUILLES = new Color(0x262a3a);
changeAuJour(AIGUILLES, new Color(0x2c4a38));
/** Bark at night, linear. */
const ECORCE = new Color(0x4a4a50);
/** Lowest rim of the fir's skirts and the distance to the next, in the units of its model. */
const JUPE_BAS = 0.13;
const JUPE_PAS = 0.205;

/** Shows needles under each skirt of a fir: all white, a wood would drown in the snow behind it. */
function montreAiguilles(mat: Material): void {
  greffe(mat, 'aiguilles', (shader) => {
    shader.uniforms.uAiguilles = { value: AIGUILLES };
    shader.vertexShader = `varying float vJupe;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  vJupe = (position.y - ${JUPE_BAS}) / ${JUPE_PAS};`,
)}`;
    shader.fragmentShader = `uniform vec3 uAiguilles;
varying float vJupe;
${shader.fragmentShader.replace(
  '#include <color_fragment>',
  `#include <color_fragment>
  float aigOmbre = smoothstep(0.0, 0.36, fract(vJupe)) * (1.0 - smoothstep(4.5, 4.9, vJupe));
  // From afar the white rims would blink, and woods would be as pale as the snow.
  aigOmbre = mix(aigOmbre, 0.88, smoothstep(150.0, 900.0, length(vViewPosition)));
  diffuseColor.rgb = mix(diffuseColor.rgb, uAiguilles, aigOmbre);`,
)}`;
  });
}

/** Share of the valley's haze that hides a wood: the valley lives by its dark spots. */
export const BRUME_SAPIN = 0.35;

const sapins = new Map<string, Material>();

/** Crown of a tree. Thousands of crowns cover much of the picture: without gloss they cost less. */
function feuillage(mat: MeshStandardMaterial): Material {
  const { name, color, map, side, flatShading } = mat;
  const couronne = new MeshLambertMaterial({ name, color, map, side, flatShading });
  if (map) return couronne;
  montreAiguilles(couronne);
  applySnowSparkleObjet(couronne, true);
  applyMoonSheen(neigeSuit(couronne), neigeLustre(), neigeObjMin());
  installeOmbrePrune(couronne, TEINTES_LUNE);
  // Steep sides see little of the moon: the full glow of flat snow would turn them green.
  couronne.emissive.multiplyScalar(0.3);
  return couronne;
}

/** Bark without the moon's orange, which is kept for lamps and fires. Once a material. */
export function ecorceDeNuit(mat: Material): void {
  if (mat.userData.ecorceDeNuit) return;
  mat.userData.ecorceDeNuit = true;
  installeOmbrePrune(mat, TEINTES_LUNE);
  if (mat instanceof MeshStandardMaterial) mat.color.lerp(ECORCE, 0.7);
}

/** The same bark, wind and all, in a material of its own. */
function memeEcorce(mat: Material): Material {
  const ecorce = mat.clone();
  ecorce.onBeforeCompile = mat.onBeforeCompile;
  const cle = mat.customProgramCacheKey();
  ecorce.customProgramCacheKey = () => cle;
  return ecorce;
}

/**
 * Material that a tree wears in place of its model's own; the same one for all its copies. Seeded
 * trees have materials of their own: one that they shared with placed trees, which are drawn in another
 * way, would be prepared anew at each change between the two, several times in an image.
 */
export function sapinMatiere(mat: Material, seme = false): Material {
  const couronne = mat instanceof MeshStandardMaterial && !estTronc(mat);
  const cle = seme ? `${mat.uuid} seme` : mat.uuid;
  let sapin = sapins.get(cle);
  if (sapin) return sapin;
  if (seme && !couronne) {
    sapin = memeEcorce(sapinMatiere(mat));
    sapins.set(cle, sapin);
    return sapin;
  }
  sapin = couronne ? feuillage(mat) : mat;
  if (estTronc(mat)) ecorceDeNuit(sapin);
  if (reglagesRim.ENABLE_RIM_DECOR) applyRimLune(sapin, true);
  applyBrumeVallee(sapin, BRUME_SAPIN);
  // First the wind: trees open where it has moved them.
  applyVentSapins(sapin);
  applySapinsTraverses(sapin);
  sapins.set(cle, sapin);
  sapins.set(sapin.uuid, sapin);
  return sapin;
}
