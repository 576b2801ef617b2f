// The moon's edge light on rider and decor, and the light's direction as shaders need it.
import type { Camera, Material, Mesh, Object3D } from 'three';
import { etatVue } from '../../etat/etat-vue';
import { dirLumiere } from './lumiere-nuit';
import { greffeContreJour, rimU } from './lune-greffes';

export const reglages = { ENABLE_RIM_DECOR: true };

/** Puts the moon's edge light on a material; `decor` true lets it fade with distance. */
export function applyRimLune(mat: Material | null | undefined, decor = false): void {
  greffeContreJour(mat, decor, rimU);
}

function greffeMaille(o: { material?: Material | Material[] } & object): void {
  if (!(o as Mesh).isMesh || !o.material) return;
  if (Array.isArray(o.material)) for (const m of o.material) applyRimLune(m);
  else applyRimLune(o.material);
}

/** Puts the moon's edge light on the rider, as soon as he is built: later it would freeze a ride. */
export function rimLugeur(lugeur: Object3D): void {
  lugeur.traverse(greffeMaille);
}

/** Each image: turns the light's direction into view space. */
export const rimLuneMaj = (): void => rimLunePour(etatVue.camera);

/** The same for another eye, which looks at the scene next. */
export function rimLunePour({ matrixWorldInverse }: Camera): void {
  rimU.dir.value.copy(dirLumiere()).transformDirection(matrixWorldInverse);
}
