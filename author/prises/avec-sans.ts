// The same view in several states of the scene: with something and without it.
import { etatVue } from '../../etat/etat-vue';
import { photo } from '../bancs/essai';
import { decorVu } from './vues';

/**
 * Takes one picture for each name. `change(i)` sets the state of the i-th one, and its answer undoes
 * it: `photo(record)` of `essai.ts` gives such an answer. `vue` takes the picture under that name and
 * must draw it within the call; what it answers comes back in order. No image of the game comes in
 * between, time stands still for what pulses, and the camera stands where it stood.
 *
 *   avecSans((nom) => regarde(x, z, 35, 70, 22, 0, nom), ['avec', 'sans'], (i) => {
 *     const remet = photo(reglages);
 *     reglages.ENABLE_FILETS = i === 0;
 *     return remet;
 *   });
 */
export function avecSans<T>(
  vue: (nom: string) => T,
  noms: readonly string[],
  change: (i: number) => () => void,
): T[] {
  const { position, quaternion, rotation } = etatVue.camera;
  const ici = position.clone();
  const remetCamera = [position, quaternion, rotation].map(photo);
  const { now } = performance;
  const t = performance.now();
  performance.now = () => t;
  try {
    return noms.map((nom, i) => {
      const remet = change(i);
      try {
        return vue(nom);
      } finally {
        remet();
      }
    });
  } finally {
    performance.now = now;
    const partie = !ici.equals(position);
    for (const remet of remetCamera) remet();
    if (partie) decorVu();
  }
}
