// The shadow of a lamp or a fire: when it is drawn again, and what is drawn into it.
import { type InstancedMesh, type LightShadow, type Mesh, type PointLight, Vector3 } from 'three';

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

/** What begins higher than this over a lamp, in metres, throws its shadow into the sky. */
const AU_DESSUS_M = 1.5;

const _place = new Vector3();

/** Does a copy of this batch, or a corner of this mesh, stand where it can shade what a lamp lights? */
function approche(mesh: Mesh | InstancedMesh, lampe: Vector3, portee: number): boolean {
  const { position } = mesh.geometry.attributes;
  const copies = 'isInstancedMesh' in mesh ? mesh : null;
  const n = copies?.count ?? position.count;
  for (let i = 0; i < n; i++) {
    if (copies) _place.fromArray(copies.instanceMatrix.array, 16 * i + 12);
    else _place.fromBufferAttribute(position, i);
    _place.applyMatrix4(mesh.matrixWorld);
    if (_place.y > lampe.y + AU_DESSUS_M) continue;
    if (_place.distanceToSquared(lampe) < portee * portee) return true;
  }
  return false;
}

/** Meshes smaller than this share of a lamp's reach are judged by their sphere alone. */
const PETIT = 0.5;

/**
 * Keeps out of a lamp's shadow what only has its box in reach: a cell of woods is 350 m wide and
 * would be drawn whole, six times, for no tree near the lamp. So would the snow of all kickers, and
 * the pennants that hang over a fire.
 */
export function ombreTriee(lumiere: PointLight): void {
  const champ = lumiere.shadow.getFrustum();
  const touche = champ.intersectsObject;
  /** Last answer for a mesh, good until its copies are written anew. */
  const connus = new WeakMap<object, { version: number; pres: boolean }>();
  champ.intersectsObject = (objet) => {
    if (!touche.call(champ, objet)) return false;
    const mesh = objet as Mesh | InstancedMesh;
    const copies = 'isInstancedMesh' in mesh ? mesh.instanceMatrix : null;
    if (!copies) {
      // These know their own parts, or change their shape.
      if ('isBatchedMesh' in mesh || 'isSkinnedMesh' in mesh) return true;
      const { boundingSphere } = mesh.geometry;
      if (!boundingSphere || boundingSphere.radius < PETIT * lumiere.distance) return true;
    }
    const places = copies ?? mesh.geometry;
    const version = copies?.version ?? 0;
    let connu = connus.get(places);
    if (connu?.version !== version) {
      const centre = lumiere.getWorldPosition(new Vector3());
      connu = { version, pres: approche(mesh, centre, lumiere.distance) };
      connus.set(places, connu);
    }
    return connu.pres;
  };
}
