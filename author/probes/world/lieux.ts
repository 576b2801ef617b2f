// What reports on the mountain have in common: names of places, all that is drawn.
import {
  type BatchedMesh,
  Box3,
  type BufferAttribute,
  type InstancedBufferGeometry,
  type InstancedMesh,
  Matrix4,
  Vector3,
} from 'three';
import { repereDe } from '../../../commun/reperes';
import { etatVue } from '../../../etat/etat-vue';
import { padSampling } from '../../../terrain/hauteurs/sculptures';
import { capHorsEcran } from '../../prises/captures';
import { type Dessin, type Dessinable, parcourt } from '../render/parcours';

/** Name of the map square of a place, a dash outside of them all. */
export const ou = (u: number, v: number): string => repereDe(u, v) ?? '—';

/** Type of a placed object without its prefix. */
export const nomCourt = (type: string): string => type.replace(/^glb:/, '');

/** The items of a list by their key, in the order in which keys come. */
export function parCle<K, T>(liste: Iterable<T>, cle: (t: T) => K): Map<K, T[]> {
  const groupes = new Map<K, T[]>();
  for (const t of liste) {
    const groupe = groupes.get(cle(t));
    if (groupe) groupe.push(t);
    else groupes.set(cle(t), [t]);
  }
  return groupes;
}

/** How often each value comes, the most frequent first. */
export function parNombre(valeurs: Iterable<string>): Record<string, number> {
  const n = [...parCle(valeurs, (v) => v)].map(([v, tous]) => [v, tous.length] as const);
  return Object.fromEntries(n.sort(([, a], [, b]) => b - a));
}

/** What `lis` reads of the ground while it lies as it would without the level pads under houses. */
export function sansPlats<T>(lis: () => T): T {
  const { lecture } = padSampling;
  padSampling.lecture = true;
  try {
    return lis();
  } finally {
    padSampling.lecture = lecture;
  }
}

/** All that the scene draws. */
export function dessins(): Dessin[] {
  const liste: Dessin[] = [];
  parcourt(etatVue.scene, (d) => liste.push(d));
  return liste;
}

/** One thing that a drawing shows: its middle and its size along its own axes, in metres. */
export interface Piece {
  milieu: Vector3;
  taille: Vector3;
}

const _place = new Matrix4();

function pieceDe(forme: Box3, place: Matrix4): Piece {
  return {
    milieu: forme.getCenter(new Vector3()).applyMatrix4(place),
    taille: forme.getSize(new Vector3()).multiply(new Vector3().setFromMatrixScale(place)),
  };
}

/** Lights on the snow are drawn as one: each vertex knows its own. */
function* flaquesDe({ geometry, matrixWorld }: Dessinable, source: BufferAttribute) {
  const position = geometry.getAttribute('position');
  const [ici, lampe, forme] = [new Vector3(), new Vector3(), new Box3()];
  for (let k = 0; k < source.count; k++) {
    if (!lampe.equals(ici.fromBufferAttribute(source, k))) {
      if (k) yield pieceDe(forme, matrixWorld);
      forme.makeEmpty();
      lampe.copy(ici);
    }
    forme.expandByPoint(ici.fromBufferAttribute(position as BufferAttribute, k));
  }
  if (!forme.isEmpty()) yield pieceDe(forme, matrixWorld);
}

/** Glows and particles face the camera; each has its place beside the picture that all of them share. */
function* imagesDe({ geometry, matrixWorld }: Dessinable, places: BufferAttribute) {
  const { instanceCount = 0 } = geometry as Partial<InstancedBufferGeometry>;
  const tailles = geometry.getAttribute('aTaille');
  for (let i = 0; i < Math.min(places.count, instanceCount); i++) {
    // Those that wait for their turn can't be seen.
    if (places.itemSize === 4 && !places.getW(i)) continue;
    const large = tailles?.getX(i) ?? 0;
    const milieu = new Vector3().fromBufferAttribute(places, i).applyMatrix4(matrixWorld);
    yield { milieu, taille: new Vector3(large, tailles?.getY(i) ?? 0, large) };
  }
}

/** All that one drawing shows: itself, its copies, or the lights that were drawn into it. */
export function* piecesDe(objet: Dessinable): Generator<Piece> {
  const { geometry, matrixWorld } = objet;
  const places = geometry.getAttribute('aPlace') ?? geometry.getAttribute('offset');
  const source = geometry.getAttribute('aLampe') ?? geometry.getAttribute('aVitre');
  if ('isBatchedMesh' in objet) {
    const lot = objet as unknown as BatchedMesh;
    const forme = new Box3();
    for (let i = 0; i < lot.instanceCount; i++) {
      if (!lot.getVisibleAt(i) || !lot.getBoundingBoxAt(lot.getGeometryIdAt(i), forme)) continue;
      yield pieceDe(forme, lot.getMatrixAt(i, _place).premultiply(matrixWorld));
    }
  } else if (places) {
    yield* imagesDe(objet, places as BufferAttribute);
  } else if (source) {
    yield* flaquesDe(objet, source as BufferAttribute);
  } else {
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    const lot = 'isInstancedMesh' in objet ? (objet as unknown as InstancedMesh) : null;
    if (!lot) yield pieceDe(geometry.boundingBox!, matrixWorld);
    for (let i = 0; i < (lot?.count ?? 0); i++) {
      lot!.getMatrixAt(i, _place);
      yield pieceDe(geometry.boundingBox!, _place.premultiply(matrixWorld));
    }
  }
}

/** A picture of a point from `recul` metres beside it; the game's camera stays. Drawn within the call. */
export function photoDe(nom: string, cible: Vector3, recul: Vector3): Promise<boolean> {
  const camera = etatVue.camera.clone();
  camera.position.copy(cible).add(recul);
  camera.lookAt(cible);
  camera.updateMatrixWorld();
  return capHorsEcran(nom, 1280, 720, camera);
}
