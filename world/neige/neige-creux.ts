// Hollows keep the cold light of the sky, crests catch the moon: the bends of the ground show
// even where its slope is even.
import type { Material } from 'three';
import { greffe } from '../../render/scene/greffe-cle';

/**
 * Grafts the light of hollows and crests, before tone mapping. Near the rider it follows each
 * bump (vertex attribute `aConv`), from afar the large forms (`aGalbe`).
 */
export function applyCreuxNeige(mat: Material): void {
  if (mat.userData.neigeCreux) return;
  mat.userData.neigeCreux = true;
  greffe(mat, 'creux', (shader) => {
    shader.vertexShader = `attribute float aConv;
attribute float aGalbe;
varying vec2 vNcForme;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  // Beyond the slopes the cells are too wide to tell a bump.
  vNcForme = vec2(aConv * (1.0 - smoothstep(2500.0, 3000.0, length(position.xz))), aGalbe);`,
)}`;
    shader.fragmentShader = `varying vec2 vNcForme;
${shader.fragmentShader.replace(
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
)}`;
  });
}
