/*
 * Checks that ContoursColores.maj lays a shell at the world place of the sled's mesh and moves it
 * along at the next call.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial } from 'three';
import { expect, test } from 'vitest';
import { etatVue } from '../../etat/etat-vue';
import { ContoursColores } from './contours-coques';

test('an outline stands where its thing does, and follows it', () => {
  const luge = new Group().add(new Mesh(new BoxGeometry(), new MeshBasicMaterial()));
  etatVue.scene.add(luge);
  const contours = new ContoursColores();
  for (const x of [300, 310]) {
    luge.position.x = x;
    contours.maj({ luge, decor: [] }, 1, 1);
    const coque = etatVue.scene.children.find((o) => o.userData.contourColore);
    // As the game's scene does: nobody is forced.
    coque?.updateMatrixWorld();
    // Element 12 is the world x; it is renewed here because maj sets matrixWorldNeedsUpdate.
    expect(coque?.matrixWorld.elements[12]).toBe(x);
  }
});
