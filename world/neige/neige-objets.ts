// Which materials of a model are snow, and which are a trunk: their names tell.
import type { Material, Texture } from 'three';

/**
 * Picture that snow on objects could show: its metres of ground, how deep it shades, and its strength.
 * Held at 0: the snow of objects is as plain as the mountain's.
 */
export const snowU = {
  tex: { value: null as Texture | null },
  texK: { value: 0 },
  texEch: { value: 1.6 },
  texMix: { value: 0 },
};

/** Takes the picture of the terrain's snow, should it have one. */
export function snowCapTexMaj(image: Texture | null): void {
  snowU.tex.value = image;
  snowU.texK.value = snowU.texMix.value = 0;
}

/** Materials that were refused thin snow or frost, with the reason; for authors. */
export const neigeSurNeige: string[] = [];

/** Common snow, at any place of the game. */
export function matiereEstNeige(mat: Material): boolean {
  return /neige|snow/i.test(mat.name);
}

/** A trunk keeps its brown and gets no snow. */
export function estTronc(mat: Material): boolean {
  return /tronc|trunk/i.test(mat.name);
}
