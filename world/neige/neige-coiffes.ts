// Thin snow on what looks up, and frost on edges: a model needs to bring thick snow alone.
import { Color, type Material, MeshStandardMaterial, type Object3D } from 'three';
import { TEINTES_LUNE } from '../../render/neige/neige-matiere';
import { installeOmbrePrune } from '../../render/ombres/ombre-prune';
import { greffe } from '../../render/scene/greffe-cle';
import { materiauxDe, pourChaqueMesh } from '../../ride/modeles/models';
import { LUEUR_NEIGE, POUDREUSE } from '../../terrain/neige/neige';
import { estMatiereRocherPack } from '../../terrain/rochers/rochers-pack';
import { applySnowSparkleObjet } from './neige-eclats';
import { matiereEstNeige, neigeSurNeige } from './neige-objets';

/** Over this much more of the upward share of its normal a face goes from bare to snowy. */
const FONDU = 0.22;
/** Linear. */
const NEIGE = new Color(POUDREUSE);
/** Sky light on frost, as displayed, and how near to the edge it stays. */
const GIVRE = 'vec3(0.68, 0.6, 1.0)';
const GIVRE_FINESSE = '4.5';

function coiffe(mat: Material, force: number, seuil: number): void {
  mat.userData.coiffe = [force, seuil, seuil + FONDU];
  greffe(mat, 'coiffe', (shader) => {
    shader.uniforms.uCoiffe = { value: mat.userData.coiffe };
    shader.uniforms.uCoNeige = { value: NEIGE };
    shader.uniforms.uCoLueur = { value: LUEUR_NEIGE };
    shader.fragmentShader = `uniform vec3 uCoiffe;
uniform vec3 uCoNeige;
uniform vec3 uCoLueur;
float gCoiffe = 0.0;
${shader.fragmentShader.replace(
  '#include <emissivemap_fragment>',
  `#include <emissivemap_fragment>
  // Upward share of the normal.
  gCoiffe = dot(normalize(normal), viewMatrix[1].xyz);
  gCoiffe = uCoiffe.x * smoothstep(uCoiffe.y, uCoiffe.z, gCoiffe);
  diffuseColor.rgb = mix(diffuseColor.rgb, uCoNeige, gCoiffe);
  totalEmissiveRadiance += uCoLueur * gCoiffe;`,
)}`;
  });
  installeOmbrePrune(mat, { ...TEINTES_LUNE, part: 'gCoiffe' });
  applySnowSparkleObjet(mat, false, 'gCoiffe');
}

function givre(mat: Material, force: number): void {
  mat.userData.givre = force;
  greffe(mat, 'givre', (shader) => {
    shader.uniforms.uGivre = { value: force };
    shader.fragmentShader = `uniform float uGivre;
${shader.fragmentShader.replace(
  '#include <dithering_fragment>',
  `{
    float giBord = 1.0 - clamp(dot(normalize(normal), normalize(vViewPosition)), 0.0, 1.0);
    gl_FragColor.rgb += ${GIVRE} * pow(giBord, ${GIVRE_FINESSE}) * uGivre;
  }
  #include <dithering_fragment>`,
)}`;
  });
}

/** Calls `fait` with each material that has no `marque` yet and can take one; snow needs no snow. */
function pourChaqueNu(objet: Object3D, marque: string, fait: (mat: Material) => void): void {
  pourChaqueMesh(objet, (mesh) => {
    for (const mat of materiauxDe(mesh)) {
      const { name, userData } = mat;
      if (!(mat instanceof MeshStandardMaterial) || userData[marque]) continue;
      // Sleds sweep the wooden ramps, whose many slats would turn white at every edge.
      const bois = /^tremplin-(planches|charpente)$/i.test(name);
      if (bois || matiereEstNeige(mat)) {
        const pose = marque === 'snowCapped' ? 'calotte' : 'givre';
        neigeSurNeige.push(`${name || '?'} (${bois ? `tremplin bois, ${pose}` : pose})`);
        continue;
      }
      userData[marque] = true;
      fait(mat);
    }
  });
}

/**
 * Puts thin snow on the faces of an object that look up: `force` is how much it hides, `seuil` the
 * upward share of the normal from which it lies. The first call for a material counts.
 */
export function applySnowCaps(objet: Object3D, force = 0.5, seuil = 0.55): void {
  pourChaqueNu(objet, 'snowCapped', (mat) => {
    if (!estMatiereRocherPack(mat.name)) coiffe(mat, force, seuil);
  });
}

/** Frosts the edges of an object. The first call for a material counts. */
export function applyFrostRim(objet: Object3D, force = 0.3): void {
  pourChaqueNu(objet, 'frostPatched', (mat) => givre(mat, force));
}
