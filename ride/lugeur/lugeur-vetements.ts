// Garments that move without bones of their own: each shifts its vertices before the skeleton
// takes them, by values that `lugeur-ballants.ts` writes in each image.
import { type Material, type Mesh, type Object3D, Vector3, Vector4 } from 'three';
import { greffe } from '../../render/scene/greffe-cle';
import { materiauxDe, pourChaqueMesh } from '../modeles/models';

export const reglages = {
  /** The jacket puffs out along its normals. */
  ENABLE_VESTE_PLAQUE: false,
};

/** In the units of the rider's model, in which he is 0.62 tall. */
export const uVetements = {
  uPomOff: { value: new Vector3() },
  uSacOff: { value: new Vector3() },
  /** How far the mittens are clenched, 0 to 1, downwards. */
  uMitGrip: { value: new Vector3() },
  uVestePlaque: { value: 0 },
};

interface Vetement {
  /** Word in the name of the garment's material. */
  mot: string;
  decale: { value: Vector3 };
  /** Share of the shift that its top and its bottom take, for its height. */
  parts: (hauteur: number) => [haut: number, bas: number];
}

/** The first word that fits counts. */
const VETEMENTS: Vetement[] = [
  { mot: 'pompon', decale: uVetements.uPomOff, parts: () => [1, 1] },
  // The straps hold its top.
  { mot: 'sac', decale: uVetements.uSacOff, parts: () => [0.35, 1] },
  { mot: 'moufle', decale: uVetements.uMitGrip, parts: (hauteur) => [0.55 * hauteur, 0] },
];
/** All else wears the same shader, and stays. */
const IMMOBILE: Vetement = { mot: '', decale: { value: new Vector3() }, parts: () => [0, 0] };

function greffeVetement(mesh: Mesh, mat: Material, { decale, parts }: Vetement): void {
  mesh.geometry.computeBoundingBox();
  const { min, max } = mesh.geometry.boundingBox!;
  const forme = new Vector4(max.y, min.y, ...parts(max.y - min.y));
  greffe(mat, 'vetement', (shader) => {
    shader.uniforms.uVetDecale = decale;
    shader.uniforms.uVetForme = { value: forme };
    shader.vertexShader = `uniform vec3 uVetDecale;
uniform vec4 uVetForme;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  float vetHaut = clamp((position.y - uVetForme.y) / max(0.0001, uVetForme.x - uVetForme.y), 0.0, 1.0);
  transformed += uVetDecale * mix(uVetForme.w, uVetForme.z, vetHaut);`,
)}`;
  });
}

function greffeVeste(mat: Material): void {
  greffe(mat, 'veste', (shader) => {
    shader.uniforms.uVestePlaque = uVetements.uVestePlaque;
    shader.vertexShader = `uniform float uVestePlaque;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  '#include <begin_vertex>\n  transformed += normal * uVestePlaque;',
)}`;
  });
}

/** Lets the garments of a rider move. After his sheen, before the edge light. */
export function habilleVetements(lugeur: Object3D): void {
  pourChaqueMesh(lugeur, (mesh) => {
    for (const mat of materiauxDe(mesh)) {
      const nom = mat.name.toLowerCase();
      greffeVetement(mesh, mat, VETEMENTS.find(({ mot }) => nom.includes(mot)) ?? IMMOBILE);
      if (reglages.ENABLE_VESTE_PLAQUE && nom.includes('veste')) greffeVeste(mat);
    }
  });
}
