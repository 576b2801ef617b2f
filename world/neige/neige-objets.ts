// Which materials of a model are snow, and which are a trunk: their names tell.
import type { Material } from 'three';

/** Common snow, at any place of the game. */
export function _matiereEstNeige(mat: Material): boolean {
  return /neige|snow/i.test(mat.name);
}

/** A trunk keeps its brown and gets no snow. */
export function _estTronc(mat: Material): boolean {
  return /tronc|trunk/i.test(mat.name);
}
