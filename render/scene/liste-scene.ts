// Live list of the scene's objects that pass a test. It follows additions and removals, so that
// nobody has to walk thousands of objects in each image.
import type { Event, Object3D } from 'three';

export interface ListeScene<T extends Object3D> {
  objets: Set<T>;
  /** Stops following the scene; the list is empty afterwards. */
  detruit(): void;
}

type EvenementEnfant = Event & { child: Object3D };

/** `retient` is asked once, when an object arrives. */
export function creeListeScene<T extends Object3D>(
  racine: Object3D,
  retient: (o: Object3D) => o is T,
): ListeScene<T> {
  const objets = new Set<T>();
  const suivis = new Set<Object3D>();
  const ajoute = (e: EvenementEnfant): void => inscrit(e.child);
  const retire = (e: EvenementEnfant): void => radie(e.child);

  function inscrit(o: Object3D): void {
    if (suivis.has(o)) return;
    suivis.add(o);
    if (retient(o)) objets.add(o);
    o.addEventListener('childadded', ajoute);
    o.addEventListener('childremoved', retire);
    for (const enfant of o.children) inscrit(enfant);
  }

  function radie(o: Object3D): void {
    if (!suivis.delete(o)) return;
    objets.delete(o as T);
    o.removeEventListener('childadded', ajoute);
    o.removeEventListener('childremoved', retire);
    for (const enfant of o.children) radie(enfant);
  }

  inscrit(racine);
  return { objets, detruit: () => radie(racine) };
}
