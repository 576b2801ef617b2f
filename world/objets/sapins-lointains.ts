// Trees that people placed are objects of their own, and too many to be drawn from across the mountain.
// Far away the picture of the seeded ones stands for them, or villages and refuges would lose theirs.
import { Box3 } from 'three';
import { editObjects } from '../../etat/etat-objets';
import { imagesDeSapins } from '../decor/decor-gabarits';

const _boite = new Box3();

/** To be called when all objects stand, and again when some have changed. Without seeded trees it waits. */
export function sapinsEnImage(): void {
  const sapins = editObjects.filter(({ type }) => type === 'tree');
  const debout = sapins.map(({ root }) => {
    const { min, max } = _boite.setFromObject(root);
    return { x: root.position.x, y: min.y, z: root.position.z, h: Math.max(1, max.y - min.y) };
  });
  const enImage = imagesDeSapins(debout);
  for (const rec of sapins) rec.enImage = enImage;
}
