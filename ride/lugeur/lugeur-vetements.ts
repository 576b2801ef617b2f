// Garments that move without bones of their own: each shifts its vertices before the skeleton
// takes them, by values that `lugeur-ballants.ts` writes in each image.
import { type Material, type Mesh, type Object3D, Vector3 } from 'three';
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
  /** How far the mittens are clenched, 0 to 1. */
  uMitGrip: { value: 0 },
  uVestePlaque: { value: 0 },
};

interface Vetement {
  /** Word in the name of the garment's material. */
  mot: string;
  uniforme: keyof typeof uVetements;
  type: 'vec3' | 'float';
  /** Moves `transformed`; `top` and `base` are the highest and lowest point of the garment. */
  deplace: string;
  si?: () => boolean;
}

/** The first word that fits counts. */
const VETEMENTS: Vetement[] = [
  { mot: 'pompon', uniforme: 'uPomOff', type: 'vec3', deplace: 'transformed += uPomOff;' },
  {
    mot: 'sac',
    uniforme: 'uSacOff',
    type: 'vec3',
    // The straps hold its top.
    deplace: `float bas = clamp((top - position.y) / max(0.0001, top - base), 0.0, 1.0);
  transformed += uSacOff * (0.35 + 0.65 * bas);`,
  },
  {
    mot: 'moufle',
    uniforme: 'uMitGrip',
    type: 'float',
    deplace: 'transformed.y -= (position.y - base) * 0.55 * uMitGrip;',
  },
  {
    mot: 'veste',
    uniforme: 'uVestePlaque',
    type: 'float',
    deplace: 'transformed += normal * uVestePlaque;',
    si: () => reglages.ENABLE_VESTE_PLAQUE,
  },
];

function greffeVetement(mesh: Mesh, mat: Material, v: Vetement): void {
  mesh.geometry.computeBoundingBox();
  const { min, max } = mesh.geometry.boundingBox!;
  const cotes = `float base = ${min.y.toFixed(5)}, top = ${max.y.toFixed(5)};`;
  greffe(mat, `${v.mot}:${cotes}`, (shader) => {
    shader.uniforms[v.uniforme] = uVetements[v.uniforme];
    shader.vertexShader = `uniform ${v.type} ${v.uniforme};\n${shader.vertexShader}`.replace(
      '#include <begin_vertex>',
      `#include <begin_vertex>\n  { ${cotes} ${v.deplace} }`,
    );
  });
}

/** Lets the garments of a rider move. After his sheen, before the edge light. */
export function habilleVetements(lugeur: Object3D): void {
  pourChaqueMesh(lugeur, (mesh) => {
    for (const mat of materiauxDe(mesh)) {
      const nom = mat.name.toLowerCase();
      const vetement = VETEMENTS.find((v) => nom.includes(v.mot) && v.si?.() !== false);
      if (vetement) greffeVetement(mesh, mat, vetement);
    }
  });
}
