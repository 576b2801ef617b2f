// The colour of snow by night. Moon and sky light it in orange and lavender; three tints turn that
// into blue snow, violet where it turns from the moon, plum in cast shadow. They multiply the light
// of moon and sky alone: what a lamp adds stays warm.
import { type IUniform, type Material, Vector3 } from 'three';
import { clampv, smooth } from '../../commun/calcul';
import { GLSL_LUMIERE_OMBRE } from '../ciel/lune-greffes';
import { greffe } from '../scene/greffe-cle';
import { GLSL_LUMIERE_LUNE } from './lumiere-lune';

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
  /** What turns from the light is multiplied by at full strength, linear. */
  couleur: Vector3;
  /** The same for what faces it, and for what a shadow hides from it. */
  eclat?: Vector3;
  ombre?: Vector3;
  /** Live uniform of the direction to the light, in view space. */
  direction: IUniform<Vector3>;
  actif?: boolean;
  intensite?: number;
  /** GLSL: share of the fragment that is snow; the whole surface when absent. */
  part?: string;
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
  {
    couleur,
    eclat = TEL_QUEL,
    ombre = couleur,
    direction,
    actif = true,
    intensite = OMBRE_PRUNE_DEFAUT,
    part = '1.0',
  }: Options,
): void {
  if (mat.userData.ombrePrune) return;
  const etat: Etat = {
    uActif: { value: actif ? 1 : 0 },
    uIntensite: { value: intensiteOmbrePrune(intensite) },
  };
  mat.userData.ombrePrune = etat;
  greffe(mat, `ombrePrune${part}`, (shader) => {
    shader.uniforms.uOpActif = etat.uActif;
    shader.uniforms.uOpIntensite = etat.uIntensite;
    shader.uniforms.uOpCouleur = { value: couleur };
    shader.uniforms.uOpEclat = { value: eclat };
    shader.uniforms.uOpOmbre = { value: ombre };
    shader.uniforms.uOpDir = direction;
    shader.fragmentShader = `${GLSL_LUMIERE_OMBRE}${GLSL_LUMIERE_LUNE}uniform float uOpActif;
uniform float uOpIntensite;
uniform vec3 uOpCouleur;
uniform vec3 uOpEclat;
uniform vec3 uOpOmbre;
uniform vec3 uOpDir;
${shader.fragmentShader.replace(
  '#include <tonemapping_fragment>',
  `if (uOpActif > 0.5 && uOpIntensite > 0.001) {
    float opFace = 1.0 - smoothstep(${nombre(SEUILS.faceBas)}, ${nombre(SEUILS.faceHaut)}, dot(normalize(normal), normalize(uOpDir)));
    float opOmbre = 1.0 - smoothstep(${nombre(SEUILS.ombreBasse)}, ${nombre(SEUILS.ombreHaute)}, min(gOtLum, gLuneVue));
    vec3 opTeinte = mix(uOpEclat, uOpCouleur, min(${nombre(PLAFOND)}, opFace * uOpIntensite));
    // What turns from the light is dark already: a shadow must not brighten it.
    opTeinte = mix(opTeinte, min(opTeinte, uOpOmbre), min(${nombre(PLAFOND)}, opOmbre * uOpIntensite));
    // The surface keeps its own colour, the light loses its.
    vec3 opMatiere = max(diffuseColor.rgb, vec3(0.01));
    float opLumiere = dot((gl_FragColor.rgb - gLampes) / opMatiere, vec3(0.3, 0.5, 0.2));
    gl_FragColor.rgb = mix(gl_FragColor.rgb, gLampes + opMatiere * opLumiere * opTeinte, ${part});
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
