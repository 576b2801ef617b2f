// Trees between the camera and the rider open: near the line of sight some of their pixels are left
// out. Holes need no sorting, and keep depth and shadows as they are.
import { type Material, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { regle } from '../../commun/regle';
import { etatVue } from '../../etat/etat-vue';
import { positionMonde } from '../../render/ombres-cuites/ombre-coordonnees';
import { greffe } from '../../render/scene/greffe-cle';

export const reglages = {
  ENABLE_SAPINS_TRAVERSES: true,
  /** Radius of the opening around the line of sight, in metres. */
  TRV_RAYON_M: 2.6,
  /** Share of the pixels that are left out in its middle. */
  TRV_PERCE: 0.8,
  /** Metres before the rider at which it ends. */
  TRV_MARGE_M: 1.2,
};

/** From the sled up to the rider's chest, in metres. */
const BUSTE_M = 0.8;

/** The chest; strength, radius and margin. Closed until there is a rider to look at. */
const _trvU = { buste: { value: new Vector3() }, forme: { value: new Vector3(0, 1, 1) } };

/** Materials that open so. */
let greffes = 0;

export function applySapinsTraverses(mat: Material): void {
  greffes++;
  greffe(mat, 'traverses', (shader) => {
    shader.uniforms.uTrvBuste = _trvU.buste;
    shader.uniforms.uTrvForme = _trvU.forme;
    shader.vertexShader = `varying vec3 vTrv;
${shader.vertexShader.replace(
  '#include <project_vertex>',
  `#include <project_vertex>${positionMonde('trvMonde')}  vTrv = trvMonde.xyz;`,
)}`;
    shader.fragmentShader = `uniform vec3 uTrvBuste;
uniform vec3 uTrvForme;
varying vec3 vTrv;
${shader.fragmentShader.replace(
  '#include <clipping_planes_fragment>',
  `#include <clipping_planes_fragment>
  if (uTrvForme.x > 0.0) {
    vec3 trvAxe = uTrvBuste - cameraPosition;
    float trvL = max(length(trvAxe), 0.01);
    vec3 trvDe = vTrv - cameraPosition;
    float trvT = dot(trvDe, trvAxe) / (trvL * trvL);
    float trvD = distance(trvDe, trvT * trvAxe);
    float trvFin = 1.0 - uTrvForme.z / trvL;
    float trvPart = (1.0 - smoothstep(0.45 * uTrvForme.y, uTrvForme.y, trvD))
      * step(0.0, trvT) * (1.0 - smoothstep(trvFin - 1.0 / trvL, trvFin, trvT));
    float trvGrain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    if (trvGrain < trvPart * uTrvForme.x) discard;
  }`,
)}`;
  });
}

/** Settings to try, which hold from the next image on; answers what holds. */
export function sapinsTraversesRegle(
  o: { actif?: boolean; rayon?: number; perce?: number; marge?: number } = {},
) {
  const { ENABLE_SAPINS_TRAVERSES: actif, TRV_RAYON_M, TRV_PERCE, TRV_MARGE_M } = reglages;
  const r = regle({ actif, rayon: TRV_RAYON_M, perce: TRV_PERCE, marge: TRV_MARGE_M }, o);
  reglages.ENABLE_SAPINS_TRAVERSES = r.actif;
  reglages.TRV_RAYON_M = r.rayon;
  reglages.TRV_PERCE = r.perce;
  reglages.TRV_MARGE_M = r.marge;
  return { ...r, greffes, lugeur: _trvU.buste.value.toArray().map((m) => Math.round(10 * m) / 10) };
}

/** Each image: the opening follows the rider. */
export function sapinsTraversesMaj(): void {
  const { ENABLE_SAPINS_TRAVERSES, TRV_RAYON_M, TRV_PERCE, TRV_MARGE_M } = reglages;
  const { x, y, z } = etatVue.rider.position;
  _trvU.buste.value.set(x, y + BUSTE_M, z);
  const perce = ENABLE_SAPINS_TRAVERSES ? clampv(TRV_PERCE, 0, 1) : 0;
  _trvU.forme.value.set(perce, TRV_RAYON_M, TRV_MARGE_M);
}
