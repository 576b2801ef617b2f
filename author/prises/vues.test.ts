/*
 * Checks that `cacher` hides meshes through their layers and not just `visible`, which the game
 * may set again, and that a call without a word restores them all.
 */
import { Camera, Group, Mesh } from 'three';
import { expect, test } from 'vitest';
import { etatVue } from '../../etat/etat-vue';
import { commandes } from './vues';

test('what is hidden stays so when the game shows it anew, until all is put back', () => {
  const { cacher, _cacheDbg } = commandes;
  const [flaque, reste, fanion] = [new Mesh(), new Mesh(), new Mesh()];
  flaque.name = 'flaque';
  fanion.name = 'fanion';
  flaque.add(new Group().add(reste));
  etatVue.scene.add(new Group().add(flaque, fanion));
  const dessines = () =>
    [flaque, reste, fanion].map(
      ({ visible, layers }) => visible && layers.test(new Camera().layers),
    );

  // Case doesn't matter; the unnamed child is hidden along but not counted.
  expect(cacher('FLAQUE')).toBe(1);
  flaque.visible = true;
  expect(dessines()).toEqual([false, false, true]);
  // The first mesh is hidden already, so just the new one counts.
  expect(cacher('flaque|fanion')).toBe(1);
  expect(dessines()).toEqual([false, false, false]);
  expect(_cacheDbg).toEqual([flaque, fanion]);
  cacher();
  expect(dessines()).toEqual([true, true, true]);
  expect(_cacheDbg).toEqual([]);
});
