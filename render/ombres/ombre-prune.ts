// Snow that turns away from the light, or lies in a baked shadow, deepens towards plum, and what
// faces the moon brightens a little. Both only multiply the lit colour.
import { type IUniform, type Material, Vector3 } from 'three';
import { clampv, smooth } from '../../commun/calcul';
import { greffe } from '../../world/neige/greffe-cle';
import { GLSL_LUMIERE_OMBRE } from '../ciel/lune-greffes';

export const OMBRE_PRUNE_DEFAUT = 1;

/** Cosines to the light and shares of baked light over which the tint fades out. */
const SEUILS = { faceBas: 0.3, faceHaut: 0.95, ombreBasse: 0.58, ombreHaute: 0.98 };
/** The most that the tint may ever apply. */
const PLAFOND = 1;

interface Etat {
  uActif: IUniform<number>;
  uIntensite: IUniform<number>;
}

interface Options {
  /** What shade is multiplied by at full strength, linear; and what faces the light. */
  couleur: Vector3;
  eclat?: Vector3;
  /** Live uniform of the direction to the light, in view space. */
  direction: IUniform<Vector3>;
  actif?: boolean;
  intensite?: number;
}

/** 0 to 1; anything but a finite number gives the default. */
export function intensiteOmbrePrune(v: unknown): number {
  return typeof v === 'number' && Number.isFinite(v) ? clampv(v, 0, 1) : OMBRE_PRUNE_DEFAUT;
}

/** The shader's mask: cosine to the light and share of baked light in, 0 (untouched) to 1 out. */
export function masqueOmbrePrune(faceLumiere: number, lumiereOmbre = 1): number {
  return Math.max(
    1 - smooth(SEUILS.faceBas, SEUILS.faceHaut, faceLumiere || 0),
    1 - smooth(SEUILS.ombreBasse, SEUILS.ombreHaute, lumiereOmbre || 0),
  );
}

const nombre = (x: number) => x.toFixed(4);

const TEL_QUEL = new Vector3(1, 1, 1);

/** Puts the tint on a material, once. It hooks in between lighting and tone mapping. */
export function installeOmbrePrune(
  mat: Material,
  { couleur, eclat = TEL_QUEL, direction, actif = true, intensite = OMBRE_PRUNE_DEFAUT }: Options,
): void {
  if (mat.userData.ombrePrune) return;
  const etat: Etat = {
    uActif: { value: actif ? 1 : 0 },
    uIntensite: { value: intensiteOmbrePrune(intensite) },
  };
  mat.userData.ombrePrune = etat;
  greffe(mat, 'ombrePrune', (shader) => {
    shader.uniforms.uOpActif = etat.uActif;
    shader.uniforms.uOpIntensite = etat.uIntensite;
    shader.uniforms.uOpCouleur = { value: couleur };
    shader.uniforms.uOpEclat = { value: eclat };
    shader.uniforms.uOpDir = direction;
    shader.fragmentShader = `${GLSL_LUMIERE_OMBRE}uniform float uOpActif;
uniform float uOpIntensite;
uniform vec3 uOpCouleur;
uniform vec3 uOpEclat;
uniform vec3 uOpDir;
${shader.fragmentShader.replace(
  '#include <tonemapping_fragment>',
  `if (uOpActif > 0.5 && uOpIntensite > 0.001) {
    float opFace = 1.0 - smoothstep(${nombre(SEUILS.faceBas)}, ${nombre(SEUILS.faceHaut)}, dot(normalize(normal), normalize(uOpDir)));
    float opOmbre = 1.0 - smoothstep(${nombre(SEUILS.ombreBasse)}, ${nombre(SEUILS.ombreHaute)}, gOtLum);
    float opK = min(${nombre(PLAFOND)}, max(opFace, opOmbre) * uOpIntensite);
    gl_FragColor.rgb *= mix(uOpEclat, uOpCouleur, opK);
  }
  #include <tonemapping_fragment>`,
)}`;
  });
}

/** Switches the tint of one material (boolean), or sets its strength (number). */
export function regleOmbrePrune(mat: Material, o: boolean | number): void {
  const etat = mat.userData.ombrePrune as Etat | undefined;
  if (!etat) return;
  if (typeof o === 'boolean') etat.uActif.value = o ? 1 : 0;
  else etat.uIntensite.value = intensiteOmbrePrune(o);
}
