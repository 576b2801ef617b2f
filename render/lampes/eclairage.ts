// What all warm lights share: they burn by night, and stand anew when their lamp or house has moved.
import type { Texture } from 'three';
import { etatJeu } from '../../etat/etat-jeu';
import { getSoftGlowTexture } from '../scene/textures';

export const reglages = {
  /** Light of lamps and windows on the snow. */
  ENABLE_LIGHT_POOLS: true,
  /** Beams in the air under street lamps. */
  ENABLE_LAMP_BEAM: false,
};

/** `?sans=faisceau` after the page's address shows a night without those beams, to compare. */
export function eteintPourComparer(adresse: string): void {
  const sans = new URLSearchParams(adresse).get('sans');
  if (!sans) return;
  if (sans.includes('faisceau')) reglages.ENABLE_LAMP_BEAM = false;
  console.log(`[vue] éteint pour comparer : ${sans}`);
}

/** A lamp or a house has come, moved or gone: the next image lays the lights out again. */
export const etatEclairage = { perime: false };

export function lumieresPerimees(): void {
  etatEclairage.perime = true;
}

/** Whether light lies on the snow. */
export function flaquesAllumees(): boolean {
  return reglages.ENABLE_LIGHT_POOLS && !etatJeu.ENABLE_MODE_JOUR;
}

export function glowTex(): Texture {
  return getSoftGlowTexture();
}
