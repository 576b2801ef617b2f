// Hollows keep the cold light of the sky, crests catch the moon: the bends of the ground show
// even where its slope is even.
import type { Material } from 'three';
import { greffe } from './greffe-cle';

/** Grafts the light of hollows and crests. Reads the vertex attribute `aConv`, before tone mapping. */
export function applyCreuxNeige(mat: Material): void {
  if (mat.userData.neigeCreux) return;
  mat.userData.neigeCreux = true;
  greffe(mat, 'creux', (shader) => {
    shader.vertexShader = `attribute float aConv;
varying float vNcConv;
${shader.vertexShader.replace(
  '#include <begin_vertex>',
  `#include <begin_vertex>
  // Beyond the slopes the cells are too wide to tell a hollow.
  vNcConv = aConv * (1.0 - smoothstep(2500.0, 3000.0, length(position.xz)));`,
)}`;
    shader.fragmentShader = `varying float vNcConv;
${shader.fragmentShader.replace(
  '#include <tonemapping_fragment>',
  `float ncConv = vNcConv * (1.0 - smoothstep(300.0, 1400.0, length(vViewPosition)));
  gl_FragColor.rgb *= mix(vec3(1.0), vec3(0.60, 0.74, 1.0), smoothstep(0.03, 0.6, -ncConv));
  gl_FragColor.rgb *= 1.0 + 0.4 * smoothstep(0.03, 0.6, ncConv);
  #include <tonemapping_fragment>`,
)}`;
  });
}
