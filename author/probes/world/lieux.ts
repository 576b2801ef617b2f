// What reports on the mountain have in common: names of places, all that is drawn.
import type { Vector3 } from 'three';
import { repereDe } from '../../../commun/reperes';
import { etatVue } from '../../../etat/etat-vue';
import { _padSampling } from '../../../terrain/hauteurs/sculptures';
import { _capHorsEcran } from '../../prises/captures';
import { type Dessin, parcourt } from '../render/parcours';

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
  const { lecture } = _padSampling;
  _padSampling.lecture = true;
  try {
    return lis();
  } finally {
    _padSampling.lecture = lecture;
  }
}

/** All that the scene draws. */
export function dessins(): Dessin[] {
  const liste: Dessin[] = [];
  parcourt(etatVue.scene, (d) => liste.push(d));
  return liste;
}

/** A picture of a point from `recul` metres beside it; the game's camera stays. Drawn within the call. */
export function photoDe(nom: string, cible: Vector3, recul: Vector3): Promise<boolean> {
  const camera = etatVue.camera.clone();
  camera.position.copy(cible).add(recul);
  camera.lookAt(cible);
  camera.updateMatrixWorld();
  return _capHorsEcran(nom, 1280, 720, camera);
}
