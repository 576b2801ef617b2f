// There is one snow in the game: its colour is written here and nowhere else, and every snow
// surface follows the same matter (roughness and moon sheen) when that changes.
import { Color, type IUniform, type Material } from 'three';

/** Albedo of lit powder, sRGB: slightly blue, because the light of the night is cold. */
export const POUDREUSE = 0xdfe9ff;
/** The same powder in shade. */
export const POUDREUSE_OMBRE = 0xaebfe0;

/** Cold light that snow holds by itself, linear: without it, moonlit snow looks like sand. */
export const LUEUR_NEIGE = new Color(0.03, 0.036, 0.068);

type MatiereSuivie = Material & { roughness?: number; color?: Color; emissive?: Color };

// Until the matter is plugged in, code that asks early gets the bare snow.
let rugosite = () => 0.76;
let lustre = () => 0.62;
let plancherObjet: (() => number) | null = null;

const suivies = new Set<MatiereSuivie>();
let porte = true;

/** Plugs in where roughness, sheen and the sheen floor of objects come from. */
export function neigeMatiereSource(
  fnRough?: () => number,
  fnLustre?: () => number,
  fnPlancherObjet?: () => number,
): void {
  if (fnRough) rugosite = fnRough;
  if (fnLustre) lustre = fnLustre;
  if (fnPlancherObjet) plancherObjet = fnPlancherObjet;
}

/** Roughness of snow now. Ask each time, keep no copy. */
export function neigeRugosite(): number {
  return rugosite();
}

/** Strength of the moon sheen on snow now. Ask each time, keep no copy. */
export function neigeLustre(): number {
  return lustre();
}

/** Opens or closes the gate for light that thick snow gives back by itself; returns its state. */
export function neigeEmissifPorte(on?: boolean): boolean {
  if (on !== undefined) porte = !!on;
  return porte;
}

/** `f` while the gate is open, else 0. */
export function neigeEmissif(f: number): number {
  return porte ? f : 0;
}

/**
 * Makes a snow material follow the matter. `emissifFacteur` is the share of light that it gives
 * back by itself, for thick snow; without one it holds the common cold light.
 */
export function neigeSuit<M extends Material | null | undefined>(
  mat: M,
  emissifFacteur?: number,
): M {
  if (!mat) return mat;
  mat.userData.neigeSurface = true;
  if (emissifFacteur !== undefined) mat.userData.__neigeEmissif = Number(emissifFacteur);
  else (mat as MatiereSuivie).emissive?.copy(LUEUR_NEIGE);
  suivies.add(mat);
  return mat;
}

/** Puts the current matter on every material that follows it. Nothing is recompiled. */
export function neigeMatiereMaj() {
  const r = neigeRugosite();
  const l = neigeLustre();
  let rugueux = 0;
  let lustres = 0;
  let emissifs = 0;
  for (const mat of suivies) {
    const u = mat.userData;
    const vivant = u.moonSheenU as Record<string, IUniform<number>> | undefined;
    if (mat.roughness !== undefined) {
      mat.roughness = r;
      rugueux += 1;
    }
    u.moonSheenVal = l;
    if (vivant?.uRimStr) {
      vivant.uRimStr.value = l;
      lustres += 1;
    }
    // A floor of 0 marks surfaces that have none and must stay so.
    if (plancherObjet && u.moonSheenMin > 0) {
      u.moonSheenMin = plancherObjet();
      if (vivant?.uRimMin) vivant.uRimMin.value = u.moonSheenMin;
    }
    if (u.__neigeEmissif !== undefined && mat.emissive && mat.color) {
      mat.emissive.copy(mat.color).multiplyScalar(neigeEmissif(u.__neigeEmissif));
      emissifs += 1;
    }
  }
  return {
    matieres: suivies.size,
    rugosite: +r.toFixed(3),
    lustre: +l.toFixed(3),
    rugueux,
    lustres,
    emissifs,
    emissif_on: porte,
  };
}
