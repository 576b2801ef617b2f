// Grid of the named squares, laid on the snow by a switch. It costs no triangle and no draw call.
import { CanvasTexture, DataTexture, type Material, type Texture } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { REP_N, repereDe } from '../../commun/reperes';
import { greffe } from '../../render/scene/greffe-cle';

const COTE = 2048;

/** One clear pixel, until the grid is first shown. */
const vide = new DataTexture(new Uint8Array(4), 1, 1);
vide.needsUpdate = true;

/** Shared by all programs: a change shows at once, and nothing is compiled. */
const uRepOn = { value: 0 };
const uRepTex: { value: Texture } = { value: vide };

function reperesCanvas(): HTMLCanvasElement {
  const toile = document.createElement('canvas');
  toile.width = toile.height = COTE;
  const g = toile.getContext('2d');
  if (!g) return toile;
  const pas = COTE / REP_N;
  g.beginPath();
  for (let k = 0; k <= REP_N; k++) {
    g.moveTo(k * pas, 0);
    g.lineTo(k * pas, COTE);
    g.moveTo(0, k * pas);
    g.lineTo(COTE, k * pas);
  }
  g.lineWidth = 2;
  g.strokeStyle = 'rgb(20 30 50 / 55%)';
  g.stroke();
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  g.font = `bold ${Math.round(0.34 * pas)}px system-ui, sans-serif`;
  g.lineWidth = 0.06 * pas;
  g.strokeStyle = 'rgb(255 255 255 / 85%)';
  g.fillStyle = 'rgb(24 36 60 / 90%)';
  for (let k = 0; k < REP_N * REP_N; k++) {
    const i = (k % REP_N) + 0.5;
    const j = Math.floor(k / REP_N) + 0.5;
    const nom = repereDe(i / REP_N, j / REP_N) ?? '';
    g.strokeText(nom, i * pas, j * pas);
    g.fillText(nom, i * pas, j * pas);
  }
  return toile;
}

/** Shows or hides the grid. Its picture is drawn at the first time. */
export function montreReperes(on: boolean): void {
  if (on && uRepTex.value === vide) {
    const grille = new CanvasTexture(reperesCanvas());
    // The first row of the picture is the north, as on the map.
    grille.flipY = false;
    grille.anisotropy = 8;
    uRepTex.value = grille;
  }
  uRepOn.value = on ? 1 : 0;
}

/** Lets a snow material show the grid, over its finished colour. */
export function applyReperesShader(mat: Material): void {
  greffe(mat, 'reperes', (shader) => {
    Object.assign(shader.uniforms, { uRepOn, uRepTex });
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', '#include <common>\nvarying vec2 vRep;')
      .replace(
        '#include <begin_vertex>',
        `#include <begin_vertex>
vRep = (modelMatrix * vec4(transformed, 1.0)).xz / ${worldMeters.toFixed(1)} + 0.5;`,
      );
    shader.fragmentShader = shader.fragmentShader
      .replace(
        '#include <common>',
        '#include <common>\nuniform float uRepOn;\nuniform sampler2D uRepTex;\nvarying vec2 vRep;',
      )
      .replace(
        '#include <dithering_fragment>',
        `#include <dithering_fragment>
if (uRepOn > 0.5 && all(greaterThan(vRep, vec2(0.0))) && all(lessThan(vRep, vec2(1.0)))) {
  vec4 rep = texture2D(uRepTex, vRep);
  gl_FragColor.rgb = mix(gl_FragColor.rgb, rep.rgb, 0.85 * rep.a);
}`,
      );
  });
}
