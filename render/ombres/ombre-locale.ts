// The shadow of a lamp or a fire: when it is drawn again, and what is drawn into it.
import {
  type InstancedBufferAttribute,
  type InstancedMesh,
  type LightShadow,
  type PointLight,
  Vector3,
} from 'three';

type Ombre = Pick<LightShadow, 'autoUpdate' | 'needsUpdate' | 'intensity'> & {
  map: object | null;
};

/**
 * Each image, for one light: redraws its shadow every `cadence` turns while `active`. The light
 * keeps casting when it isn't, at strength 0, so that no material recompiles.
 */
export function majOmbreLocale(ombre: Ombre, active: boolean, cadence: number, tour: number): void {
  ombre.autoUpdate = false;
  ombre.intensity = active ? 1 : 0;
  if (!ombre.map || (active && tour % Math.max(1, cadence) === 0)) ombre.needsUpdate = true;
}

const _place = new Vector3();

/** Does one copy of this batch stand within `portee` metres of `centre`? */
function approche(lot: InstancedMesh, centre: Vector3, portee: number): boolean {
  const { array } = lot.instanceMatrix;
  for (let i = 0; i < lot.count; i++) {
    _place.fromArray(array, 16 * i + 12).applyMatrix4(lot.matrixWorld);
    if (_place.distanceToSquared(centre) < portee * portee) return true;
  }
  return false;
}

/**
 * Keeps out of a lamp's shadow what only has its box in reach: a cell of woods is 350 m wide and
 * would be drawn whole, six times, for no tree near the lamp.
 */
export function ombreTriee(lumiere: PointLight): void {
  const champ = lumiere.shadow.getFrustum();
  const touche = champ.intersectsObject;
  /** Last answer for a batch, good until its copies are written anew. */
  const connus = new WeakMap<InstancedBufferAttribute, { version: number; pres: boolean }>();
  champ.intersectsObject = (objet) => {
    if (!touche.call(champ, objet)) return false;
    const lot = objet as InstancedMesh;
    if (!lot.isInstancedMesh) return true;
    const { instanceMatrix: places } = lot;
    const { version } = places;
    let connu = connus.get(places);
    if (connu?.version !== version) {
      const centre = lumiere.getWorldPosition(new Vector3());
      connu = { version, pres: approche(lot, centre, lumiere.distance) };
      connus.set(places, connu);
    }
    return connu.pres;
  };
}
