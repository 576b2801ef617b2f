// Shapes of the flakes: small clusters of their own size, turn and length, where they are large
// enough to be seen; soft dots far away.
import type { PointsMaterial } from 'three';
import { greffe } from '../../render/scene/greffe-cle';
import { LIGNE_DESSIN, LIGNE_TAILLE } from './flocons-traits';

export const reglages = { ENABLE_FLOCONS_ASPECT: true };

/** Smallest size factor, range of sizes, smallest opacity factor. */
const ASPECT = Object.freeze([0.65, 0.7, 0.75] as const);

/**
 * Mixes a whole number into a fraction from 0 up to but not including 1. The top 24 bits are kept
 * because a float holds them exactly.
 */
const HASARD = /* glsl */ `
uniform float uFlAspect;
varying vec4 vFlAspect;
float flHasard(uint h) {
  h = (h ^ (h >> 16)) * 2246822507u;
  h = (h ^ (h >> 13)) * 3266489909u;
  h ^= h >> 16;
  return float(h >> 8) / 16777216.0;
}
`;

/**
 * The draws depend on the vertex number alone, so a flake keeps its look from image to image. `w`
 * keeps the size before scaling, for the fragment shader. Numbers from `ASPECT` are pasted in as
 * text and need a decimal point, or GLSL would take them for integers.
 */
const TAILLE = /* glsl */ `
uint flN = uint(gl_VertexID);
vFlAspect = vec4(flHasard(flN + 19u), flHasard(flN + 371u), flHasard(flN + 839u), gl_PointSize);
if (uFlAspect > 0.5) gl_PointSize *= ${ASPECT[0]} + ${ASPECT[1]} * vFlAspect.x;
${LIGNE_TAILLE}
`;

/**
 * Taking the smaller distance to two centres joins two blobs into one cluster. Up to 1.5 pixels a
 * flake is a round dot, from 4 on a full cluster, and at 2.75 half of each. `flQ` and `vFlPart`
 * must already be in scope where this is inserted.
 */
const DESSIN = /* glsl */ `
if (uFlAspect > 0.5) {
  float flA = vFlAspect.y * 6.2831853;
  vec2 flP = mat2(cos(flA), sin(flA), -sin(flA), cos(flA)) * flQ;
  flP.x *= 1.0 + 0.45 * vFlAspect.z;
  float flForme = min(
    length(flP - vec2(-0.055, 0.015)),
    length((flP - vec2(0.075, -0.04)) * vec2(1.15, 1.0))
  );
  float flR = mix(length(flQ), flForme, smoothstep(1.5, 4.0, vFlAspect.w));
  float flBord = max(0.10, fwidth(flR));
  diffuseColor.a *= (1.0 - smoothstep(0.20 - flBord, 0.43 + flBord, flR))
    * mix(${ASPECT[2]}, 1.0, vFlAspect.z) * sqrt(max(0.15, vFlPart));
} else {
  ${LIGNE_DESSIN}
}
`;

/** Fails loudly when the streaks aren't there: the flakes would be drawn wrong without a word. */
function remplace(code: string, ligne: string, par: string): string {
  // Exactly two parts mean that the line occurs once. Joining also inserts the new code literally,
  // where `replace` would interpret `$` signs.
  const parts = code.split(ligne);
  if (parts.length !== 2) {
    throw new Error('Aspect des flocons : greffe des traînées absente ou ambiguë.');
  }
  return parts.join(par);
}

/**
 * `adresse` is the page's query: `?flocons=essai` starts with the round flakes and a box to compare
 * them, `?flocons=soignes` with the shapes and that box.
 */
export function creeAspectFlocons(
  mat: PointsMaterial,
  { compatible = true, adresse = '' }: { compatible?: boolean; adresse?: string } = {},
) {
  const choix = new URLSearchParams(adresse).get('flocons');
  const essai = choix === 'essai' || choix === 'soignes';
  // The query makes the shapes available even when the setting is off, but never on an
  // incompatible renderer. With `essai` they are available yet start switched off.
  const disponible = compatible && (reglages.ENABLE_FLOCONS_ASPECT || essai);
  const porte = { value: disponible && choix !== 'essai' ? 1 : 0 };
  let case_: HTMLInputElement | null = null;

  if (disponible) {
    // The lines of the streaks must already be in the shader when this runs, otherwise `remplace`
    // throws.
    greffe(mat, 'flocons-aspect', (shader) => {
      // The uniform is the `porte` object itself, so a later change of its value needs no new
      // compilation.
      shader.uniforms.uFlAspect = porte;
      shader.vertexShader = remplace(shader.vertexShader, LIGNE_TAILLE, TAILLE).replace(
        '#include <common>',
        `#include <common>\n${HASARD}`,
      );
      shader.fragmentShader = remplace(shader.fragmentShader, LIGNE_DESSIN, DESSIN).replace(
        '#include <common>',
        '#include <common>\nuniform float uFlAspect;\nvarying vec4 vFlAspect;',
      );
    });
  }

  // Without an argument it only reports the state. Switching on has no effect while the shapes are
  // unavailable. Setting `checked` from code fires no `change` event, so the box and this function
  // don't call each other in a loop.
  const regle = (on?: boolean) => {
    if (typeof on === 'boolean') {
      porte.value = disponible && on ? 1 : 0;
      if (case_) case_.checked = porte.value === 1;
    }
    const tailles = [ASPECT[0], ASPECT[0] + ASPECT[1]];
    return { disponible, actif: porte.value === 1, tailles };
  };

  const installe = (): void => {
    if (!essai) return;
    const boite = document.createElement('details');
    boite.open = true;
    boite.style.cssText =
      'position:fixed;left:16px;bottom:180px;max-width:280px;z-index:1000;padding:10px 12px;' +
      'border-radius:8px;background:#101a30e6;color:#fff;font:13px/1.4 system-ui';
    boite.innerHTML =
      '<summary>Aspect des flocons</summary><label><input type="checkbox"> Flocons plus variés</label><p></p>';
    boite.querySelector('p')!.textContent = compatible
      ? 'Tailles et formes variées, traînées plus légères. Décoche pour retrouver les anciens flocons.'
      : 'Cette comparaison nécessite le rendu WebGL du jeu.';
    case_ = boite.querySelector('input')!;
    // An incompatible renderer still gets the box, locked and with a text that says why.
    case_.disabled = !compatible;
    case_.checked = porte.value === 1;
    case_.addEventListener('change', () => regle(case_?.checked));
    document.body.append(boite);
  };

  return { regle, installe };
}
