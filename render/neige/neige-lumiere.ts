// What a matte level does to the roughness of snow and to its moon sheen, and a trial of snow that is
// lit by its slope: `?neige-lumiere=essai` opens it, `=1` starts with it on. Without either nothing
// enters a program.

import { Color, type IUniform, type Material, type Vector3 } from 'three';
import { lerpv } from '../../commun/calcul';
import { panneauEssai } from '../../commun/panneau-essai';
import type { Shader } from '../scene/greffe-cle';

/** Roughness at matte level `matite` (0 to 1), between the bare and the matte value. */
export function rugositeNeige(matite: number, nue: number, mate: number): number {
  return lerpv(nue, mate, matite);
}

/** Strength of the moon sheen at matte level `matite`; `reste` is the share left at full matte. */
export function lustreNeige(matite: number, nue: number, reste: number): number {
  return nue * (1 - matite * (1 - reste));
}

export const ENABLE_NEIGE_LUMIERE = false;

/** Snow colour that the soft light of slopes gives back, and sheen left on what turns away. */
const DIFFUSION = 0.35;
const LUSTRE_MIN = 0.55;
/** The one product that the moon sheen adds to a surface. */
const LUSTRE = 'uRimCol*rim*uRimStr*gOtLum';

let disponible = false;
let direction: IUniform<Vector3> | null = null;
const neige = new Color(0);
const force = { value: 0 };
const lueur = { value: new Color(0) };
const rugueux = { value: 1 };
let coche: HTMLInputElement | null = null;

/** Once, before anything is compiled: direction to the light in view space, snow colour, address. */
export function lumiereNeigeSource(dir: IUniform<Vector3>, couleur: Color, adresse: string) {
  const demande = new URLSearchParams(adresse).get('neige-lumiere');
  disponible = ENABLE_NEIGE_LUMIERE || demande === 'essai' || demande === '1';
  direction = dir;
  neige.copy(couleur);
  return lumiereNeigeRegle(ENABLE_NEIGE_LUMIERE || demande === '1');
}

/** Switches the trial while the game runs; without an answer it only reports. */
export function lumiereNeigeRegle(on?: boolean) {
  if (typeof on === 'boolean') force.value = disponible && on ? 1 : 0;
  lueur.value.copy(neige).multiplyScalar(DIFFUSION * force.value);
  const actif = force.value > 0;
  if (coche) coche.checked = actif;
  return { disponible, actif, diffusion: DIFFUSION, lustre_minimum: LUSTRE_MIN };
}

/** The trial's part in the program key of a material with a moon sheen. */
export function cleLumiereNeige(mat: Material): string {
  return disponible && mat.userData.neigeSurface ? '|lumiere-neige' : '';
}

/** Edits the program of a snow surface, once the moon sheen stands in it. */
export function greffeLumiereNeige(mat: Material, shader: Shader): void {
  if (!disponible || !mat.userData.neigeSurface || !direction) return;
  const morceaux = shader.fragmentShader.split(LUSTRE);
  if (morceaux.length !== 2) {
    throw new Error('Neige lumière : lustre de référence introuvable ou ambigu.');
  }
  shader.uniforms.uNeigeLumForce = force;
  shader.uniforms.uNeigeLumDir = direction;
  const pente = `mix(1.0, ${LUSTRE_MIN} + ${1 - LUSTRE_MIN} * max(0.0, dot(normalize(normal), uNeigeLumDir)), uNeigeLumForce)`;
  let tete = 'uniform float uNeigeLumForce;\nuniform vec3 uNeigeLumDir;\n';
  if (mat.type === 'MeshStandardMaterial') {
    // The renderer's own light of cloth, as rough as it gets.
    tete = `#define USE_SHEEN\n${tete}`;
    shader.uniforms.sheenColor = lueur;
    shader.uniforms.sheenRoughness = rugueux;
  }
  shader.fragmentShader = tete + morceaux.join(`${LUSTRE}*${pente}`);
}

/** Adds the trial's panel when the page's address asked for it. */
export function installeEssaiLumiereNeige(): void {
  if (!disponible) return;
  coche = panneauEssai(
    {
      id: 'essai-neige-lumiere',
      titre: 'Lumière sur la neige',
      choix: ['neige-lumiere-active', 'Neige éclairée selon la pente'],
      aide: 'Décoche pour comparer avec le rendu habituel. Tu peux replier ce panneau pendant la descente.',
    },
    lumiereNeigeRegle,
  );
  lumiereNeigeRegle();
}
