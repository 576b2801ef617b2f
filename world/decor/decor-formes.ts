// What stands for decor far away: cones in place of a tree, then its picture. Their shaders know at
// which distances one form gives way to the next, so that each copy changes by itself and no wood
// ever changes at once.
import {
  BufferGeometry,
  Color,
  ConeGeometry,
  type Material,
  MeshBasicMaterial,
  PlaneGeometry,
  type Texture,
  Vector2,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { applyBrumeVallee } from '../../render/ciel/brume-vallee';
import { changeAuJour } from '../../render/ciel/mode-jour';
import { greffe } from '../../render/scene/greffe-cle';
import { BRUME_SAPIN } from '../neige/matieres-decor';

/** One mesh of a form. */
export interface Piece {
  geo: BufferGeometry;
  mat: Material;
}

/** Metres from the camera between which pictures appear; at the second, simple forms are gone. */
export const imagesU = { value: new Vector2() };

/**
 * Hides the simple forms of what is drawn whole, and of what has become a picture. Returns the
 * circle of whole models: its middle in metres from the summit, and its squared radius.
 */
export function cedeLaPlace(mat: Material, enImage: boolean): Vector3 {
  const entiers = new Vector3();
  greffe(mat, `cede${enImage}`, (shader) => {
    shader.uniforms.uEntiers = { value: entiers };
    shader.uniforms.uImages = imagesU;
    const loin = enImage ? 'distance(cdPlace, cameraPosition.xz) > uImages.y' : 'false';
    shader.vertexShader = `uniform vec3 uEntiers;
uniform vec2 uImages;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  vec2 cdPlace = instanceMatrix[3].xz;
  vec2 cdPres = cdPlace - uEntiers.xy;
  if (dot(cdPres, cdPres) < uEntiers.z || ${loin}) transformed *= 0.0;`,
)}`;
  });
  return entiers;
}

/** Material of a picture that stands upright and turns to the camera. */
export function matiereImage(map: Texture): MeshBasicMaterial {
  // The picture holds colours as the screen shows them, of a fir nearby: woods far away are darker.
  const mat = new MeshBasicMaterial({ name: 'image', map, alphaTest: 0.45, toneMapped: false });
  mat.color.setRGB(0.4, 0.45, 0.55);
  changeAuJour(mat.color, new Color(0.95, 0.97, 1));
  greffe(mat, 'image', (shader) => {
    shader.uniforms.uImages = imagesU;
    shader.vertexShader = `uniform vec2 uImages;
varying float vImPart;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  vec4 imPied = instanceMatrix[3];
  vec2 imVers = cameraPosition.xz - imPied.xz;
  float imLoin = max(length(imVers), 0.001);
  vImPart = clamp((imLoin - uImages.x) / (uImages.y - uImages.x), 0.0, 1.0);
  transformed = vec3(imVers.y * position.x, position.y * imLoin, -imVers.x * position.x) / imLoin;
  transformed *= vImPart == 0.0 ? 0.0 : length(instanceMatrix[1].xyz);
  // Whatever the heading of the tree.
  instanceMatrix = mat4(1.0);
  instanceMatrix[3] = imPied;`,
)}`;
    shader.fragmentShader = `varying float vImPart;
${shader.fragmentShader.replace(
  '#include <alphatest_fragment>',
  `#include <alphatest_fragment>
  if (vImPart < fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453)) discard;`,
)}`;
  });
  applyBrumeVallee(mat, BRUME_SAPIN);
  return mat;
}

/** Two cones for a tree of this height and width: 12 triangles. */
export function arbreSimple(hauteur: number, largeur: number): BufferGeometry {
  const cone = (rayon: number, de: number, a: number) =>
    new ConeGeometry((rayon * largeur) / 2, (a - de) * hauteur, 6, 1, true).translate(
      0,
      ((de + a) / 2) * hauteur,
      0,
    );
  return mergeGeometries([cone(0.86, 0.08, 0.72), cone(0.55, 0.42, 1)]) ?? new BufferGeometry();
}

/** Plane for a picture as wide as high, on its lower edge. */
export function planImage(hauteur: number, largeur = hauteur): BufferGeometry {
  return new PlaneGeometry(largeur, hauteur).translate(0, hauteur / 2, 0);
}
