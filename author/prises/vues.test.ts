import { BoxGeometry, Camera, Group, Mesh } from 'three';
import { expect, test } from 'vitest';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { trieDecor } from '../../world/decor/decor-regroupe';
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

  expect(cacher('FLAQUE')).toBe(1);
  flaque.visible = true;
  expect(dessines()).toEqual([false, false, true]);
  expect(cacher('flaque|fanion')).toBe(1);
  expect(dessines()).toEqual([false, false, false]);
  expect(_cacheDbg).toEqual([flaque, fanion]);
  cacher();
  expect(dessines()).toEqual([true, true, true]);
  expect(_cacheDbg).toEqual([]);
});

test('a placed object stays hidden though the game sorts its decor with each image', () => {
  const chalet = new Mesh(new BoxGeometry(8, 8, 8));
  chalet.position.set(0, 0, -20);
  editObjects.push({ type: 'glb:Chalets/Chalet-01.glb', root: chalet } as unknown as recObjet);
  const montre = () => {
    trieDecor(720);
    return chalet.visible;
  };

  expect(montre()).toBe(true);
  expect(commandes.cacher('chalet')).toBe(1);
  expect(montre()).toBe(false);
  commandes.cacher();
  expect(montre()).toBe(true);
});
