// Trees and houses that people placed lie in soft shade too, where no other shadow reaches: villages
// stand beyond the baked ones, and would float over the valley.
import { Box3 } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { genre } from '../../terrain/objets/genres';
import { type Ombrage, ombresLointaines } from '../decor/decor-instancie';

/** A house throws the shade of four trees as high as itself, one in each quarter of its floor. */
const QUARTS = [
  [-0.5, -0.5],
  [0.5, -0.5],
  [-0.5, 0.5],
  [0.5, 0.5],
] as const;

const _boite = new Box3();

export function ombragesPoses(objets: readonly recObjet[]): Ombrage[] {
  return objets.flatMap(({ root, type, u, v, rotY, h, box }) => {
    if (type === 'tree') {
      const { min, max } = _boite.setFromObject(root);
      return max.y > min.y ? [{ u, v, h: max.y - min.y }] : [];
    }
    if (!box || !h || !genre(type).batiment) return [];
    const [cos, sin] = [Math.cos(rotY) / worldMeters, Math.sin(rotY) / worldMeters];
    return QUARTS.map(([a, b]) => {
      const [x, z] = [a * box.hx, b * box.hz];
      return { u: u + x * cos + z * sin, v: v - x * sin + z * cos, h };
    });
  });
}

/** To be called when all objects stand, and again when some have changed. */
export function ombragePoses(): void {
  ombresLointaines(ombragesPoses(editObjects), true);
}
