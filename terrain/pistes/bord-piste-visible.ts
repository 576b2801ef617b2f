// Edge of a piste as the player sees it: read from the same mask as the groomed look, or worked
// out from the width where no mask is at hand. Furniture that stands on the edge asks here.

import type { Texture } from 'three';
import { clampv, lerpv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { bordLocal, demiBande } from './pistes';

/** Level of the mask (0 to 1) at which the edge lies. */
export const PISTE_SEUIL_BORD = 0.5;
/** Levels on each side of it over which the readable look fades. */
export const PISTE_FONDU_LECTURE = 0.15;

/** A place on a piste's axis: position, unit direction and width there. */
export interface SectionPiste {
  x: number;
  z: number;
  tx: number;
  tz: number;
  w: number;
}

/** A point of the edge, `d` metres from the axis. */
export interface BordPiste {
  x: number;
  z: number;
  d: number;
}

/** Finds the edge on one side (+1 or -1) of a section; null where no edge is seen. */
export interface ChercheBord {
  (e: SectionPiste, cote: number): BordPiste | null;
  /** Groomed share at x, z metres from the summit. */
  masque(x: number, z: number): number;
}

/** Distance from the axis at which the groomed look is half gone. */
export function demiVisible(w: number): number {
  return w / 2 + bordLocal(w) / 2;
}

function aCote(e: SectionPiste, cote: number, d: number): BordPiste {
  return { x: e.x - e.tz * cote * d, z: e.z + e.tx * cote * d, d };
}

/** Middle of the soft edge on one side (+1 or -1). */
export function bordPisteGeometrique(e: SectionPiste, cote: number): BordPiste {
  return aCote(e, cote, demiVisible(e.w));
}

export interface MasquePistes {
  /** RGBA bytes, first row at the smallest z; red is the groomed share. */
  data: ArrayLike<number>;
  width: number;
  height: number;
  worldMeters?: number;
}

function creeMasque({ data, width, height, worldMeters = 5000 }: MasquePistes) {
  const rouge = (i: number, j: number): number => {
    const x = clampv(i, 0, width - 1);
    const y = clampv(j, 0, height - 1);
    return data[4 * (y * width + x)] / 255;
  };
  return (x: number, z: number): number => {
    const px = enCarte(x, worldMeters) * width - 0.5;
    const pz = enCarte(z, worldMeters) * height - 0.5;
    const i = Math.floor(px);
    const j = Math.floor(pz);
    const fx = px - i;
    const haut = rouge(i, j) * (1 - fx) + rouge(i + 1, j) * fx;
    const bas = rouge(i, j + 1) * (1 - fx) + rouge(i + 1, j + 1) * fx;
    return lerpv(haut, bas, pz - j);
  };
}

/** Finder over a copy of the piste map. */
export function creeBordPisteVisible(carte: MasquePistes): ChercheBord {
  const masque = creeMasque(carte);
  const pixel = (carte.worldMeters ?? 5000) / Math.min(carte.width, carte.height);
  const pas = pixel / 4;
  const cherche = (e: SectionPiste, cote: number): BordPiste | null => {
    const dedans = (d: number): boolean => {
      const { x, z } = aCote(e, cote, d);
      return masque(x, z) >= PISTE_SEUIL_BORD;
    };
    if (!dedans(0)) return null;
    const limite = demiBande(e.w) + 2 * pixel;
    for (let a = 0, b = pas; b <= limite + pas; a = b, b += pas) {
      if (dedans(b)) continue;
      for (let k = 0; k < 14; k++) {
        const m = (a + b) / 2;
        if (dedans(m)) a = m;
        else b = m;
      }
      return aCote(e, cote, (a + b) / 2);
    }
    // Where two pistes meet there is no edge between them.
    return null;
  };
  return Object.assign(cherche, { masque });
}

/** Finder over the piste map that the renderer draws with, once its picture has come. */
export async function bordPisteDepuisTexture(
  texture: Texture,
  worldMeters: number,
): Promise<ChercheBord> {
  const masque: MasquePistes | undefined = await texture.userData.pret;
  if (!masque) throw new Error('Carte de pistes pas encore chargée');
  return creeBordPisteVisible({ ...masque, worldMeters });
}
