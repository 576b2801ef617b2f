// Hollows keep the cold light of the sky, crests catch the moon: the bends of the ground show
// even where its slope is even.
import { Color, type Material } from 'three';
import { changeAuJour } from '../../render/ciel/mode-jour';
import { greffe } from '../../render/scene/greffe-cle';

/**
 * What faces that stand up before the rider lose of their displayed colour: nothing by night. The sun
 * stands so high that a jump would be as white as the snow before it.
 */
const FACE = new Color(0, 0, 0);
changeAuJour(FACE, new Color().setRGB(0.34, 0.25, 0.11));

/**
 * Grafts the light of hollows and crests, before tone mapping. Near the rider it follows each
 * bump (vertex attribute `aConv`), from afar the large forms (`aGalbe`); by day it shades what rises
 * against the slope (`aContre`).
 */
export function applyCreuxNeige(mat: Material): void {
  if (mat.userData.neigeCreux) return;
  mat.userData.neigeCreux = true;
  greffe(mat, 'creux', (shader) => {
    shader.uniforms.uNcFace = { value: FACE };
    shader.vertexShader = `attribute float aConv;
attribute float aGalbe;
attribute float aContre;
varying vec3 vNcForme;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  // Beyond the slopes the cells are too wide to tell a bump.
  vNcForme = vec3(aConv * (1.0 - smoothstep(2500.0, 3000.0, length(position.xz))), aGalbe, aContre);`,
)}`;
    shader.fragmentShader = `uniform vec3 uNcFace;
varying vec3 vNcForme;
${shader.fragmentShader
  .replace(
    '#include <tonemapping_fragment>',
    `float ncLoin = length(vViewPosition);
  float ncPres = 1.0 - smoothstep(200.0, 900.0, ncLoin);
  float ncForme = 0.8 * vNcForme.x * ncPres + 0.45 * vNcForme.y;
  gl_FragColor.rgb *= mix(vec3(1.0), vec3(0.60, 0.64, 0.80), smoothstep(0.02, 0.7, -ncForme));
  gl_FragColor.rgb *= 1.0 + 0.6 * smoothstep(0.02, 0.7, ncForme);
  // Dark at the rider's feet, bright where the line goes.
  gl_FragColor.rgb *= mix(0.62, 1.0, smoothstep(7.0, 42.0, ncLoin))
    * (1.0 + 0.22 * smoothstep(30.0, 120.0, ncLoin) * (1.0 - smoothstep(260.0, 900.0, ncLoin)));
  #include <tonemapping_fragment>`,
  )
  .replace(
    '#include <fog_fragment>',
    `gl_FragColor.rgb *= 1.0 - uNcFace * smoothstep(0.05, 0.5, vNcForme.z);
  #include <fog_fragment>`,
  )}`;
  });
}
