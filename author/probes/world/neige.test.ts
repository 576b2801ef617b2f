/*
 * Checks that colouring the ramps' snow red can be undone. A snow mesh in the scene and a ramp
 * module in the edited objects, each with its own colour, are reddened twice, listed, then
 * restored.
 */
import { Mesh, MeshStandardMaterial } from 'three';
import { expect, test } from 'vitest';
import { editObjects, type recObjet } from '../../../etat/etat-objets';
import { etatVue } from '../../../etat/etat-vue';
import { commandes } from './neige';

test('what ramps wear turns red, and has its own colour again however often one asked', () => {
  const { tremplinNeige } = commandes;
  const [neige, module] = [0xeeeeff, 0x885522].map(
    (color) => new Mesh(undefined, new MeshStandardMaterial({ color })),
  );
  neige.name = 'neige-tremplins';
  etatVue.scene.add(neige);
  editObjects.push({ type: 'glb:Kicker.glb', root: module } as unknown as recObjet);
  const couleurs = () => [neige, module].map(({ material }) => material.color.getHex());

  // The second round matters: were red saved as the original colour then, the restoration at the
  // end would give red back.
  for (let fois = 0; fois < 2; fois++) {
    expect(tremplinNeige('matrouge')).toEqual({ materiaux: 2 });
    expect(couleurs()).toEqual([0xff0000, 0xff0000]);
  }
  expect(tremplinNeige('quoi')).toMatchObject([
    { type: 'neige', couleur: '#ff0000', touche_par_matrouge: true },
    { type: 'Kicker.glb' },
  ]);
  tremplinNeige('remets');
  expect(couleurs()).toEqual([0xeeeeff, 0x885522]);
});
