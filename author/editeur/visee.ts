// What lies under the pointer: a point of the snow, or a placed object.
import { type Object3D, Raycaster, Vector2, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { viseSol } from './vise-sol';

const rayon = new Raycaster();
const ecran = new Vector2();

/** Aims from the camera through a point of the page, in pixels. */
export function edRayTo(x: number, y: number): Raycaster {
  const { left, top, width, height } = etatVue.renderer!.domElement.getBoundingClientRect();
  // Behind the title the canvas is out of the page, which it will fill.
  const [l, h] = [width || innerWidth, height || innerHeight];
  ecran.set(((x - left) / l) * 2 - 1, 1 - ((y - top) / h) * 2);
  rayon.setFromCamera(ecran, etatVue.camera);
  return rayon;
}

export function edHitTerrain(x: number, y: number): Vector3 | null {
  const point = new Vector3();
  return viseSol(edRayTo(x, y).ray, point) ? point : null;
}

export function edHitObject(x: number, y: number): recObjet | null {
  const debout = new Map<Object3D, recObjet>();
  // A ray doesn't know what is too small to be drawn.
  for (const rec of editObjects) if (rec.root.visible) debout.set(rec.root, rec);
  let touche: Object3D | null =
    edRayTo(x, y).intersectObjects([...debout.keys()])[0]?.object ?? null;
  while (touche && !debout.has(touche)) touche = touche.parent;
  return (touche && debout.get(touche)) ?? null;
}

/** Map point of a place in the world, short of the map's edge. */
export function edUV({ x, z }: Pick<Vector3, 'x' | 'z'>): { u: number; v: number } {
  const part = (m: number): number => clampv(enCarte(m), 0.01, 0.99);
  return { u: part(x), v: part(z) };
}
